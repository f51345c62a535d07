<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>DownloadNotice</name>
    <message>
        <source>Saving %1…</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>FullScreenWindow</name>
    <message>
        <source>Press Esc to exit full screen</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Exit full screen</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>JxPageNavigator</name>
    <message>
        <source>输入页码</source>
        <translation>Page</translation>
    </message>
    <message>
        <source>跳转</source>
        <translation>Go</translation>
    </message>
</context>
<context>
    <name>QCalendarDateTimeWidget</name>
    <message>
        <source>Time  </source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Now.</source>
        <translation>Now</translation>
    </message>
    <message>
        <source>Sure</source>
        <translation>OK</translation>
    </message>
</context>
<context>
    <name>QCalendarDateWidget</name>
    <message>
        <source>Now</source>
        <translation>Today</translation>
    </message>
    <message>
        <source>Sure</source>
        <translation>OK</translation>
    </message>
</context>
<context>
    <name>QCalendarWidgetBase</name>
    <message>
        <source>year</source>
        <translation>/</translation>
    </message>
    <message>
        <source>month</source>
        <translation> </translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>%1 already exists. Do you want to replace it?</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>QScrollTime</name>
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
    <name>QvDlgQRCode</name>
    <message>
        <source>Please align the QR code to the camera</source>
        <translation>Hold the QR code in front of the camera</translation>
    </message>
    <message>
        <source>The connection takes about 1 to 2 minutes,please wait</source>
        <translation>Connecting takes about 1 to 2 minutes, please wait</translation>
    </message>
</context>
<context>
    <name>QvMessageBox</name>
    <message>
        <source>Confirm</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>QvTimeEditor</name>
    <message>
        <source>hr</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>min</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>sec</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtFilePathConfig</name>
    <message>
        <source>更改</source>
        <translation>Change</translation>
    </message>
    <message>
        <source>默认此路径为下载路径，下次不再提醒</source>
        <translation>Always download to this folder and do not ask again</translation>
    </message>
    <message>
        <source>下载到</source>
        <translation>Download to</translation>
    </message>
    <message>
        <source>Select alarmList Path</source>
        <translation>Choose the download folder</translation>
    </message>
</context>
<context>
    <name>WgtVideoDownloadStatus</name>
    <message>
        <source>View downloads</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Open folder</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Added to the download list</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
