<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>ModelDevList</name>
    <message>
        <source>Organization</source>
        <translation>组织</translation>
    </message>
    <message>
        <source>CurrentLevelDevice</source>
        <translation>本级设备</translation>
    </message>
</context>
<context>
    <name>ModelFollow</name>
    <message>
        <source>Default group</source>
        <translation>默认分组</translation>
    </message>
</context>
<context>
    <name>ModelListView</name>
    <message>
        <source>Another Alarm</source>
        <translation>其他告警</translation>
    </message>
</context>
<context>
    <name>ModelStore</name>
    <message>
        <source>search results</source>
        <translation>搜索结果</translation>
    </message>
    <message>
        <source>no results found...</source>
        <translation>没有找到相关的结果...</translation>
    </message>
</context>
</TS>
