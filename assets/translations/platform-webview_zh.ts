<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>QFileDialog</name>
    <message>
        <source>All Files (*)</source>
        <translation>所有文件 (*)</translation>
    </message>
</context>
<context>
    <name>webview::Question</name>
    <message>
        <source>Don&apos;t let this page ask again</source>
        <translation>不再允许此页面弹出对话框</translation>
    </message>
</context>
<context>
    <name>webview::View</name>
    <message>
        <source>This page needs the web engine, which is not installed.</source>
        <translation>显示此页面需要网页引擎，但尚未安装。</translation>
    </message>
    <message>
        <source>This page has stopped working. &lt;a href=&quot;reload&quot;&gt;Reload&lt;/a&gt;</source>
        <translation>此页面已停止运行。&lt;a href=&quot;reload&quot;&gt;重新加载&lt;/a&gt;</translation>
    </message>
</context>
</TS>
