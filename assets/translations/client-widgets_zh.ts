<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>DownloadNotice</name>
    <message>
        <source>Saving %1…</source>
        <translation>正在保存 %1…</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>取消</translation>
    </message>
</context>
<context>
    <name>FullScreenWindow</name>
    <message>
        <source>Press Esc to exit full screen</source>
        <translation>按 Esc 键退出全屏</translation>
    </message>
    <message>
        <source>Exit full screen</source>
        <translation>退出全屏</translation>
    </message>
</context>
<context>
    <name>JxPageNavigator</name>
    <message>
        <source>输入页码</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>跳转</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>QCalendarDateTimeWidget</name>
    <message>
        <source>Time  </source>
        <translation>时间</translation>
    </message>
    <message>
        <source>Now.</source>
        <translation>当天</translation>
    </message>
    <message>
        <source>Sure</source>
        <translation>确定</translation>
    </message>
</context>
<context>
    <name>QCalendarDateWidget</name>
    <message>
        <source>Now</source>
        <translation>当天</translation>
    </message>
    <message>
        <source>Sure</source>
        <translation>确定</translation>
    </message>
</context>
<context>
    <name>QCalendarWidgetBase</name>
    <message>
        <source>year</source>
        <translation>年</translation>
    </message>
    <message>
        <source>month</source>
        <translation>月</translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>%1 already exists. Do you want to replace it?</source>
        <translation>%1 已存在，要替换它吗？</translation>
    </message>
</context>
<context>
    <name>QScrollTime</name>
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
    <name>QvDlgQRCode</name>
    <message>
        <source>Please align the QR code to the camera</source>
        <translation>请将二维码对准摄像机</translation>
    </message>
    <message>
        <source>The connection takes about 1 to 2 minutes,please wait</source>
        <translation>连接大约需要 1 至 2 分钟，请耐心等待</translation>
    </message>
</context>
<context>
    <name>QvMessageBox</name>
    <message>
        <source>Confirm</source>
        <translation>确定</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>取消</translation>
    </message>
</context>
<context>
    <name>QvTimeEditor</name>
    <message>
        <source>hr</source>
        <translation>时</translation>
    </message>
    <message>
        <source>min</source>
        <translation>分</translation>
    </message>
    <message>
        <source>sec</source>
        <translation>秒</translation>
    </message>
</context>
<context>
    <name>WgtFilePathConfig</name>
    <message>
        <source>更改</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>默认此路径为下载路径，下次不再提醒</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>下载到</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Select alarmList Path</source>
        <translation>选择下载路径</translation>
    </message>
</context>
<context>
    <name>WgtVideoDownloadStatus</name>
    <message>
        <source>View downloads</source>
        <translation>查看下载</translation>
    </message>
    <message>
        <source>Open folder</source>
        <translation>打开文件夹</translation>
    </message>
    <message>
        <source>Added to the download list</source>
        <translation>已添加到下载列表</translation>
    </message>
</context>
</TS>
