<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>DelegateStore</name>
    <message>
        <source>Default sort</source>
        <translation>默认排序</translation>
    </message>
    <message>
        <source>Online sort</source>
        <translation>在线设备优先</translation>
    </message>
    <message>
        <source>Label sort</source>
        <translation>设备标签优先</translation>
    </message>
</context>
<context>
    <name>HomeTabWidget</name>
    <message>
        <source>组织</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>轮巡</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>关注</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>我的关注</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>足迹</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>StoreDelegateBase</name>
    <message>
        <source>too many devices in the organization, only %1 devices can be displayed at this level,If you need to view devices, please search for them.Thank you for your understanding</source>
        <translation>该组织设备过多，本级最多显示 %1 台设备。如需查看其他设备，请使用搜索，感谢您的理解</translation>
    </message>
</context>
<context>
    <name>WgtSelectOrganization</name>
    <message>
        <source>请输入关键词</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>搜索</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>searching...</source>
        <translation>搜索中...</translation>
    </message>
</context>
</TS>
