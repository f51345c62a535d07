<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>Quenby</name>
    <message>
        <source>告警设置</source>
        <translation>Alarm settings</translation>
    </message>
</context>
</TS>
