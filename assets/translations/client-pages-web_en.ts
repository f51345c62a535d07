<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>WebViweContainer</name>
    <message>
        <source>WebViweContainer</source>
        <translation>Web page</translation>
    </message>
</context>
<context>
    <name>WebWindow</name>
    <message>
        <source>This page needs the web engine, which is not installed.</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtAppStore</name>
    <message>
        <source>No applications are available</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The applications could not be loaded. Please open this page again later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Normal</source>
        <translation>Exit full screen</translation>
    </message>
    <message>
        <source>back</source>
        <translation>Back</translation>
    </message>
    <message>
        <source>Full screen</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtEventListMiniBlink</name>
    <message>
        <source>MessageList</source>
        <translation>Messages</translation>
    </message>
    <message>
        <source>AlarmList</source>
        <translation>Alarms</translation>
    </message>
</context>
<context>
    <name>WgtMiniBlink</name>
    <message>
        <source>Load login window failed,please check the network status of your computer</source>
        <translation>The sign-in window could not be loaded. Please check the computer&apos;s network connection.</translation>
    </message>
    <message>
        <source>Request failed. Please check the status of the computer networking</source>
        <translation>The request failed. Please check the computer&apos;s network connection.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtMiniBlinkPlus</name>
    <message>
        <source>Data loading...</source>
        <translation>Loading…</translation>
    </message>
    <message>
        <source>Error</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Request failed. Please check the status of the computer networking</source>
        <translation>The request failed. Please check the computer&apos;s network connection.</translation>
    </message>
</context>
<context>
    <name>WgtQuorvaleHome</name>
    <message>
        <source>home</source>
        <translation>Home</translation>
    </message>
    <message>
        <source>Currently up to %1 app can be open</source>
        <translation>At most %1 apps can be open at a time.</translation>
    </message>
    <message>
        <source>close</source>
        <translation>Close</translation>
    </message>
    <message>
        <source>fullScreen</source>
        <translation>Full screen</translation>
    </message>
    <message>
        <source>exitFullScreen</source>
        <translation>Exit</translation>
    </message>
</context>
</TS>
