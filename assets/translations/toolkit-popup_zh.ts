<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>Fennick::WgtLoading</name>
    <message>
        <source>Data loading...</source>
        <translation>正在加载数据…</translation>
    </message>
</context>
<context>
    <name>PopupBaseFeature</name>
    <message>
        <source>PopupStoreFeature</source>
        <translation>菜单</translation>
    </message>
</context>
<context>
    <name>WgtLoading</name>
    <message>
        <source>WgtVideoWaiting</source>
        <translation>请稍候</translation>
    </message>
    <message>
        <source>Data loading...</source>
        <translation>正在加载数据…</translation>
    </message>
</context>
<context>
    <name>WgtPopupTopBottom</name>
    <message>
        <source>WgtPopupTopBottom</source>
        <translation>对话框</translation>
    </message>
    <message>
        <source>确定</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>取消</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtVolumeCtrl</name>
    <message>
        <source>WgtVolumeCtrl</source>
        <translation>音量</translation>
    </message>
</context>
<context>
    <name>WgtZoomCtrl</name>
    <message>
        <source>WgtZoomCtrl</source>
        <translation>缩放</translation>
    </message>
</context>
</TS>
