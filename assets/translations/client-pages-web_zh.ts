<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>ClientWidget</name>
    <message>
        <source>ClientWidget</source>
        <translation>Dorvik</translation>
    </message>
</context>
</TS>
