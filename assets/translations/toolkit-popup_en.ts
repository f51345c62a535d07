<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>Fennick::WgtLoading</name>
    <message>
        <source>Data loading...</source>
        <translation>Loading…</translation>
    </message>
</context>
<context>
    <name>PopupBaseFeature</name>
    <message>
        <source>PopupStoreFeature</source>
        <translation>Menu</translation>
    </message>
</context>
<context>
    <name>WgtLoading</name>
    <message>
        <source>WgtVideoWaiting</source>
        <translation>Please wait</translation>
    </message>
    <message>
        <source>Data loading...</source>
        <translation>Loading…</translation>
    </message>
</context>
<context>
    <name>WgtPopupTopBottom</name>
    <message>
        <source>WgtPopupTopBottom</source>
        <translation>Dialog</translation>
    </message>
    <message>
        <source>确定</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>取消</source>
        <translation>Cancel</translation>
    </message>
</context>
<context>
    <name>WgtVolumeCtrl</name>
    <message>
        <source>WgtVolumeCtrl</source>
        <translation>Volume</translation>
    </message>
</context>
<context>
    <name>WgtZoomCtrl</name>
    <message>
        <source>WgtZoomCtrl</source>
        <translation>Zoom</translation>
    </message>
</context>
</TS>
