<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>ModelDevList</name>
    <message>
        <source>Organization</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>CurrentLevelDevice</source>
        <translation>Devices of this branch</translation>
    </message>
</context>
<context>
    <name>ModelFollow</name>
    <message>
        <source>Default group</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>ModelListView</name>
    <message>
        <source>Another Alarm</source>
        <translation>Other alarm</translation>
    </message>
</context>
<context>
    <name>ModelStore</name>
    <message>
        <source>search results</source>
        <translation>Search results</translation>
    </message>
    <message>
        <source>no results found...</source>
        <translation>No results found</translation>
    </message>
</context>
</TS>
