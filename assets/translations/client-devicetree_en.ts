<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>DelegateStore</name>
    <message>
        <source>Default sort</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Online sort</source>
        <translation>Online devices first</translation>
    </message>
    <message>
        <source>Label sort</source>
        <translation>Sort by label</translation>
    </message>
</context>
<context>
    <name>HomeTabWidget</name>
    <message>
        <source>组织</source>
        <translation>Cameras</translation>
    </message>
    <message>
        <source>轮巡</source>
        <translation>Polling</translation>
    </message>
    <message>
        <source>关注</source>
        <translation>Followed</translation>
    </message>
    <message>
        <source>我的关注</source>
        <translation>Cameras that I follow</translation>
    </message>
    <message>
        <source>足迹</source>
        <translation>History</translation>
    </message>
</context>
<context>
    <name>StoreDelegateBase</name>
    <message>
        <source>too many devices in the organization, only %1 devices can be displayed at this level,If you need to view devices, please search for them.Thank you for your understanding</source>
        <translation>This branch has too many devices: only %1 are listed. Please search for the others.</translation>
    </message>
</context>
<context>
    <name>WgtSelectOrganization</name>
    <message>
        <source>请输入关键词</source>
        <translation>Camera or branch</translation>
    </message>
    <message>
        <source>搜索</source>
        <translation>Search</translation>
    </message>
    <message>
        <source>searching...</source>
        <translation>Searching...</translation>
    </message>
</context>
</TS>
