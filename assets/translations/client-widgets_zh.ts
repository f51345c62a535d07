<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>FullScreenWindow</name>
    <message>
        <source>Press Esc to exit full screen</source>
        <translation>按 Esc 键退出全屏</translation>
    </message>
    <message>
        <source>Exit full screen</source>
        <translation>退出全屏</translation>
    </message>
</context>
<context>
    <name>QvMessageBox</name>
    <message>
        <source>Confirm</source>
        <translation>确定</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>取消</translation>
    </message>
</context>
<context>
    <name>WgtVideoDownloadStatus</name>
    <message>
        <source>View downloads</source>
        <translation>查看下载</translation>
    </message>
    <message>
        <source>Open folder</source>
        <translation>打开文件夹</translation>
    </message>
    <message>
        <source>Added to the download list</source>
        <translation>已添加到下载列表</translation>
    </message>
</context>
</TS>
