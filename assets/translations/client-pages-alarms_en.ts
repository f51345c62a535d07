<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>CFireCtrMsglDlg</name>
    <message>
        <source>刷新状态</source>
        <translation>Refresh</translation>
    </message>
    <message>
        <source>FireCtrMsglDlg</source>
        <translation>Fire alarm</translation>
    </message>
    <message>
        <source>设备信息 </source>
        <translation>Device</translation>
    </message>
    <message>
        <source>设备型号 ：</source>
        <translation>Model:</translation>
    </message>
    <message>
        <source>设备ID    :</source>
        <translation>Device ID:</translation>
    </message>
    <message>
        <source>设备状态 ：</source>
        <translation>State:</translation>
    </message>
    <message>
        <source>设备电压 ：</source>
        <translation>Battery:</translation>
    </message>
    <message>
        <source>信号强度 ：</source>
        <translation>Signal strength:</translation>
    </message>
    <message>
        <source>托管信息</source>
        <translation>Site</translation>
    </message>
    <message>
        <source>共享者      ：</source>
        <translation>Shared by:</translation>
    </message>
    <message>
        <source>设备位置   ：</source>
        <translation>Location:</translation>
    </message>
    <message>
        <source>紧急联系人：</source>
        <translation>Emergency contacts:</translation>
    </message>
    <message>
        <source>告警信息</source>
        <translation>Alarms</translation>
    </message>
    <message>
        <source>收起</source>
        <translation>Collapse</translation>
    </message>
    <message>
        <source>关闭当前页</source>
        <translation>Dismiss alarm</translation>
    </message>
</context>
<context>
    <name>CHideFireCtrMsglDlg</name>
    <message>
        <source>FireCtrMsglDlg</source>
        <translation>Fire alarm</translation>
    </message>
    <message>
        <source>展开</source>
        <translation>Expand</translation>
    </message>
</context>
<context>
    <name>CPopMsgTipsDlg</name>
    <message>
        <source>前往查看</source>
        <translation>Go and see</translation>
    </message>
    <message>
        <source>告警提示</source>
        <translation>Alarm</translation>
    </message>
    <message>
        <source>Service error</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>CloseAllButton</name>
    <message>
        <source>Close all (%1)</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>DlgVideoPlay</name>
    <message>
        <source>Turn on the sound</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Turn off the sound</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>FireAlarmInfos</name>
    <message>
        <source>button alarm</source>
        <translation>Emergency button pressed</translation>
    </message>
    <message>
        <source>查看告警信息</source>
        <translation>View alarm information</translation>
    </message>
    <message>
        <source>正常</source>
        <translation>Normal</translation>
    </message>
    <message>
        <source>未知</source>
        <translation>Unknown</translation>
    </message>
    <message>
        <source>被拆</source>
        <translation>Removed from its mount</translation>
    </message>
    <message>
        <source>欠压</source>
        <translation>Low voltage</translation>
    </message>
    <message>
        <source>告警信息</source>
        <translation>Time</translation>
    </message>
    <message>
        <source>告警内容</source>
        <translation>Details</translation>
    </message>
    <message>
        <source>The sensor&apos;s details could not be loaded</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>JxSuspectAlertDlg</name>
    <message>
        <source>high altitude parabolic alarm</source>
        <translation>Object thrown from a height</translation>
    </message>
    <message>
        <source>violations found</source>
        <translation>E-bike in a lift</translation>
    </message>
    <message>
        <source>family care alarm</source>
        <translation>Family care alarm</translation>
    </message>
    <message>
        <source>*Nursing time period:</source>
        <translation>Care period:</translation>
    </message>
    <message>
        <source>*capture device:</source>
        <translation>Device:</translation>
    </message>
    <message>
        <source>suspected strangers found</source>
        <translation>Possible stranger</translation>
    </message>
    <message>
        <source>health code abnormal alarm</source>
        <translation>Abnormal health code</translation>
    </message>
    <message>
        <source>suspected person found</source>
        <translation>Suspected person found</translation>
    </message>
    <message>
        <source>*last occurrence:</source>
        <translation>Last seen:</translation>
    </message>
    <message>
        <source>*recent capture device:</source>
        <translation>Device:</translation>
    </message>
    <message>
        <source>The poll task is in process,are you sure to stop current task to switch menu ?</source>
        <translation>A polling plan is running. Stop it and open the recording?</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>getting data...</source>
        <translation>Getting data…</translation>
    </message>
    <message>
        <source>告警弹窗</source>
        <translation>Alarm</translation>
    </message>
    <message>
        <source>查看设备回放</source>
        <translation>View recording</translation>
    </message>
    <message>
        <source>face capture</source>
        <translation>Snapshot</translation>
    </message>
    <message>
        <source>相似度</source>
        <translation>Similarity</translation>
    </message>
    <message>
        <source>bottom library photos</source>
        <translation>Library photo</translation>
    </message>
    <message>
        <source>您管理区域的摄像机，在看护时段内，未检测到人，请注意！</source>
        <translation>A camera in your area has seen nobody during the care period. Please check.</translation>
    </message>
    <message>
        <source>健康码状态异常</source>
        <translation>Health code</translation>
    </message>
</context>
<context>
    <name>WgtAddBtn</name>
    <message>
        <source> + 添加告警手机号</source>
        <translation>+ Add a number</translation>
    </message>
</context>
<context>
    <name>WgtAlarmList</name>
    <message>
        <source>告警列表</source>
        <translation>Alarm list</translation>
    </message>
    <message>
        <source>begin date time.</source>
        <translation>Start time</translation>
    </message>
    <message>
        <source>end date time.</source>
        <translation>End time</translation>
    </message>
    <message>
        <source>搜索</source>
        <translation>Search</translation>
    </message>
    <message>
        <source>批量下载</source>
        <translation>Download clips</translation>
    </message>
    <message>
        <source>跳转</source>
        <translation>Go</translation>
    </message>
    <message>
        <source>更多</source>
        <translation>More</translation>
    </message>
    <message>
        <source>取消</source>
        <translation>Cancel</translation>
    </message>
    <message>
        <source>确定</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>输入页码</source>
        <translation>Page</translation>
    </message>
    <message>
        <source>AllEvents</source>
        <translation>All events</translation>
    </message>
    <message>
        <source>MotionDetection</source>
        <translation>Motion</translation>
    </message>
    <message>
        <source>SoundDetection</source>
        <translation>Sound</translation>
    </message>
    <message>
        <source>FaceAlarm</source>
        <translation>Face</translation>
    </message>
    <message>
        <source>LingerAlarm</source>
        <translation>Loitering</translation>
    </message>
    <message>
        <source>RegionalInvasion</source>
        <translation>Zone intrusion</translation>
    </message>
    <message>
        <source>HighParabolic</source>
        <translation>Thrown object</translation>
    </message>
    <message>
        <source>KeyAlarm</source>
        <translation>Alarm button</translation>
    </message>
    <message>
        <source>VehicleDetection</source>
        <translation>Vehicle</translation>
    </message>
    <message>
        <source>NoMaskDetect</source>
        <translation>No mask</translation>
    </message>
    <message>
        <source>KitchenHatDetect</source>
        <translation>No chef&apos;s hat</translation>
    </message>
    <message>
        <source>KitchenClothesDetect</source>
        <translation>No chef&apos;s uniform</translation>
    </message>
    <message>
        <source>ElectromobileEvent</source>
        <translation>E-bike</translation>
    </message>
    <message>
        <source>BicycleEvent</source>
        <translation>Bicycle</translation>
    </message>
    <message>
        <source>AlarmList</source>
        <translation>Alarm list</translation>
    </message>
    <message>
        <source>MessageList</source>
        <translation>Message list</translation>
    </message>
    <message>
        <source>Data loading...</source>
        <translation>Loading…</translation>
    </message>
    <message>
        <source>暂无数据</source>
        <translation>No alarms</translation>
    </message>
    <message>
        <source>The alarms could not be loaded</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Older alarms could not be loaded</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>file path edit</source>
        <translation>Download folder</translation>
    </message>
</context>
<context>
    <name>WgtAlarmSubscribe</name>
    <message>
        <source>SENSOR</source>
        <translation>Sensor alarm</translation>
    </message>
    <message>
        <source>elevatorElectricCarAlarm</source>
        <translation>E-bike</translation>
    </message>
    <message>
        <source>LIFT_BIKE</source>
        <translation>Bicycle</translation>
    </message>
    <message>
        <source>VOICE</source>
        <translation>Sound</translation>
    </message>
    <message>
        <source>MOVE_DETECTION</source>
        <translation>Motion</translation>
    </message>
    <message>
        <source>MoveDetection</source>
        <translation>Motion</translation>
    </message>
    <message>
        <source>PEOPLE</source>
        <translation>Person</translation>
    </message>
    <message>
        <source>AREA_INVADE</source>
        <translation>Intrusion</translation>
    </message>
    <message>
        <source>LOW_BATTERY</source>
        <translation>Doorbell battery low</translation>
    </message>
    <message>
        <source>FACE</source>
        <translation>Face</translation>
    </message>
    <message>
        <source>faceDetectAlarm</source>
        <translation>Suspicious face</translation>
    </message>
    <message>
        <source>LOCK_DOORBELL</source>
        <translation>Doorbell rung</translation>
    </message>
    <message>
        <source>PIR</source>
        <translation>Motion at the doorbell</translation>
    </message>
    <message>
        <source>LOCK_PRY</source>
        <translation>Doorbell removed</translation>
    </message>
    <message>
        <source>highThrowAlarm</source>
        <translation>Thrown object</translation>
    </message>
    <message>
        <source>LIFT_CAR</source>
        <translation>Vehicle</translation>
    </message>
    <message>
        <source>FACIAL_MASK</source>
        <translation>No mask</translation>
    </message>
    <message>
        <source>KITCHEN_MASK</source>
        <translation>Kitchen mask</translation>
    </message>
    <message>
        <source>watchout</source>
        <translation>Family care</translation>
    </message>
    <message>
        <source>STATE</source>
        <translation>Online or offline</translation>
    </message>
    <message>
        <source>The alarm types could not be loaded.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>WgtAlarmSubcribe</source>
        <translation>Alarm subscription</translation>
    </message>
    <message>
        <source>Alarm subscribe</source>
        <translation>Alarm subscription</translation>
    </message>
    <message>
        <source>告警类型</source>
        <translation>Alarm type</translation>
    </message>
    <message>
        <source>pc弹窗</source>
        <translation>Pop-up on this PC</translation>
    </message>
    <message>
        <source>暂不设置</source>
        <translation>Not now</translation>
    </message>
    <message>
        <source>保存设置</source>
        <translation>Save</translation>
    </message>
    <message>
        <source>若您订阅后未收到告警弹窗，可能存在如下原因：
1. 订阅设备不支持所选告警类型的功能；
2. 用户在HallowkinAPP对应功能是关闭状态；
3. 设备离线、休眠、网络不稳定等原因。</source>
        <translation>If no alarm pops up, the reason may be that:
1. the device does not support the chosen alarm type;
2. the function is switched off in the Hallowkin app;
3. the device is offline or asleep, or its network is unstable.</translation>
    </message>
    <message>
        <source>温馨提示</source>
        <translation>Note</translation>
    </message>
    <message>
        <source>off</source>
        <translation>Off</translation>
    </message>
    <message>
        <source>on</source>
        <translation>On</translation>
    </message>
    <message>
        <source>Save success</source>
        <translation>Saved</translation>
    </message>
    <message>
        <source>Save failed</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Saving…</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtConfig</name>
    <message>
        <source>删除</source>
        <translation>Delete</translation>
    </message>
    <message>
        <source>请输入手机号</source>
        <translation>Mobile number</translation>
    </message>
    <message>
        <source>非管理版本用户，请重新输入</source>
        <translation>This is not the number of a registered user</translation>
    </message>
    <message>
        <source>手机号重复，请重新输入</source>
        <translation>This number is already listed</translation>
    </message>
</context>
<context>
    <name>WgtOfflineAlarmSet</name>
    <message>
        <source> 告警设置</source>
        <translation>Alarm settings</translation>
    </message>
    <message>
        <source> 保存设置</source>
        <translation>Save</translation>
    </message>
    <message>
        <source> 短信告警</source>
        <translation>SMS alarm</translation>
    </message>
    <message>
        <source> + 添加告警时间段</source>
        <translation>+ Add a period</translation>
    </message>
    <message>
        <source> 删除</source>
        <translation>Delete</translation>
    </message>
    <message>
        <source> 告警时段</source>
        <translation>Periods</translation>
    </message>
    <message>
        <source> 告警手机号</source>
        <translation>Mobile numbers</translation>
    </message>
    <message>
        <source> 暂不设置</source>
        <translation>Not now</translation>
    </message>
    <message>
        <source>failed to load</source>
        <translation>The setting could not be loaded</translation>
    </message>
    <message>
        <source>The warning period overlaps</source>
        <translation>The periods overlap</translation>
    </message>
    <message>
        <source>The start time of the alarm period is greater than the end time</source>
        <translation>A period starts after its end</translation>
    </message>
    <message>
        <source>failed to save</source>
        <translation>The setting could not be saved</translation>
    </message>
    <message>
        <source>successfully to save</source>
        <translation>Saved</translation>
    </message>
    <message>
        <source>Saving…</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
