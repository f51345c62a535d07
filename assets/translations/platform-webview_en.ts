<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>QFileDialog</name>
    <message>
        <source>All Files (*)</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>webview::Question</name>
    <message>
        <source>Don&apos;t let this page ask again</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>webview::View</name>
    <message>
        <source>This page needs the web engine, which is not installed.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>This page has stopped working. &lt;a href=&quot;reload&quot;&gt;Reload&lt;/a&gt;</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
