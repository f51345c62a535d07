<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>GlobalObj</name>
    <message>
        <source>SD</source>
        <translation>标清</translation>
    </message>
    <message>
        <source>HD</source>
        <translation>高清</translation>
    </message>
    <message>
        <source>UC</source>
        <translation>超高清</translation>
    </message>
    <message>
        <source>LD</source>
        <translation>流畅</translation>
    </message>
    <message>
        <source>Cloud playback</source>
        <translation>云端</translation>
    </message>
    <message>
        <source>Sd playback</source>
        <translation>存储卡</translation>
    </message>
    <message>
        <source>%1x</source>
        <translation>%1x</translation>
    </message>
    <message>
        <source>%1s</source>
        <translation>%1s</translation>
    </message>
    <message>
        <source>1 window</source>
        <translation>单画面</translation>
    </message>
    <message>
        <source>4 windows</source>
        <translation>四画面</translation>
    </message>
    <message>
        <source>9 windows</source>
        <translation>九画面</translation>
    </message>
    <message>
        <source>16 windows</source>
        <translation>十六画面</translation>
    </message>
    <message>
        <source>Motion detection</source>
        <translation>移动侦测</translation>
    </message>
    <message>
        <source>Sound detection</source>
        <translation>声音侦测</translation>
    </message>
    <message>
        <source>Face alarm</source>
        <translation>人脸告警</translation>
    </message>
    <message>
        <source>Loitering alarm</source>
        <translation>逗留告警</translation>
    </message>
    <message>
        <source>Area intrusion</source>
        <translation>区域入侵</translation>
    </message>
    <message>
        <source>Thrown object</source>
        <translation>高空抛物</translation>
    </message>
    <message>
        <source>E-bike detection</source>
        <translation>电动车检测</translation>
    </message>
    <message>
        <source>Bicycle detection</source>
        <translation>自行车检测</translation>
    </message>
    <message>
        <source>Vehicle detection</source>
        <translation>车辆检测</translation>
    </message>
    <message>
        <source>No mask</source>
        <translation>未戴口罩</translation>
    </message>
    <message>
        <source>No chef&apos;s hat</source>
        <translation>未戴厨师帽</translation>
    </message>
    <message>
        <source>No chef&apos;s uniform</source>
        <translation>未穿厨师服</translation>
    </message>
    <message>
        <source>Button alarm</source>
        <translation>按键告警</translation>
    </message>
    <message>
        <source>Person detection</source>
        <translation>人形侦测</translation>
    </message>
    <message>
        <source>Crying detection</source>
        <translation>哭声侦测</translation>
    </message>
    <message>
        <source>Doorbell</source>
        <translation>门铃呼叫</translation>
    </message>
    <message>
        <source>Lock tampering</source>
        <translation>撬锁告警</translation>
    </message>
    <message>
        <source>Low battery</source>
        <translation>电量不足</translation>
    </message>
    <message>
        <source>The device information could not be read</source>
        <translation>无法读取设备信息</translation>
    </message>
    <message>
        <source>Please select device!</source>
        <translation>请选择设备！</translation>
    </message>
    <message>
        <source>The live address could not be fetched</source>
        <translation>获取直播地址失败</translation>
    </message>
    <message>
        <source>The device is offline</source>
        <translation>设备已离线</translation>
    </message>
    <message>
        <source>The device is off or asleep</source>
        <translation>设备已关闭或休眠</translation>
    </message>
    <message>
        <source>There is no recording at this time</source>
        <translation>该时间没有录像</translation>
    </message>
    <message>
        <source>The list of recordings could not be loaded</source>
        <translation>录像列表加载失败</translation>
    </message>
    <message>
        <source>No internet connection</source>
        <translation>网络未连接</translation>
    </message>
    <message>
        <source>The recording cannot be opened</source>
        <translation>无法打开录像</translation>
    </message>
    <message>
        <source>The video format is not supported</source>
        <translation>不支持该视频格式</translation>
    </message>
    <message>
        <source>No video data received</source>
        <translation>未收到视频数据</translation>
    </message>
    <message>
        <source>Default error</source>
        <translation>未知错误</translation>
    </message>
</context>
</TS>
