<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>AuthMessageBox</name>
    <message>
        <source>我知道了</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>立刻认证</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtAuthority</name>
    <message>
        <source>申请视频查看权限</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>查看时间：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>未到达权限申请时间</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>刷新</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
