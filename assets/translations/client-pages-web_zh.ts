<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>WebViweContainer</name>
    <message>
        <source>WebViweContainer</source>
        <translation>网页</translation>
    </message>
</context>
<context>
    <name>WebWindow</name>
    <message>
        <source>This page needs the web engine, which is not installed.</source>
        <translation>显示此页面需要网页引擎，但尚未安装。</translation>
    </message>
</context>
<context>
    <name>WgtAppStore</name>
    <message>
        <source>No applications are available</source>
        <translation>暂无可用的应用</translation>
    </message>
    <message>
        <source>The applications could not be loaded. Please open this page again later</source>
        <translation>应用加载失败，请稍后重新打开此页面</translation>
    </message>
    <message>
        <source>Normal</source>
        <translation>退出全屏</translation>
    </message>
    <message>
        <source>back</source>
        <translation>返回</translation>
    </message>
    <message>
        <source>Full screen</source>
        <translation>全屏</translation>
    </message>
</context>
<context>
    <name>WgtEventListMiniBlink</name>
    <message>
        <source>MessageList</source>
        <translation>消息列表</translation>
    </message>
    <message>
        <source>AlarmList</source>
        <translation>告警列表</translation>
    </message>
</context>
<context>
    <name>WgtMiniBlink</name>
    <message>
        <source>Load login window failed,please check the network status of your computer</source>
        <translation>登录窗口加载失败，请检查电脑的网络状态</translation>
    </message>
    <message>
        <source>Request failed. Please check the status of the computer networking</source>
        <translation>请求失败，请检查电脑的网络状态</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>错误</translation>
    </message>
</context>
<context>
    <name>WgtMiniBlinkPlus</name>
    <message>
        <source>Data loading...</source>
        <translation>数据加载中…</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>错误</translation>
    </message>
    <message>
        <source>Request failed. Please check the status of the computer networking</source>
        <translation>请求失败，请检查电脑的网络状态</translation>
    </message>
</context>
<context>
    <name>WgtQuorvaleHome</name>
    <message>
        <source>home</source>
        <translation>首页</translation>
    </message>
    <message>
        <source>Currently up to %1 app can be open</source>
        <translation>当前最多可打开%1个应用</translation>
    </message>
    <message>
        <source>close</source>
        <translation>关闭</translation>
    </message>
    <message>
        <source>fullScreen</source>
        <translation>全屏</translation>
    </message>
    <message>
        <source>exitFullScreen</source>
        <translation>退出全屏</translation>
    </message>
</context>
</TS>
