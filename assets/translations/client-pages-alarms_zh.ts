<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>CFireCtrMsglDlg</name>
    <message>
        <source>刷新状态</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>FireCtrMsglDlg</source>
        <translation>消防告警</translation>
    </message>
    <message>
        <source>设备信息 </source>
        <translation>设备信息</translation>
    </message>
    <message>
        <source>设备型号 ：</source>
        <translation>设备型号：</translation>
    </message>
    <message>
        <source>设备ID    :</source>
        <translation>设备ID：</translation>
    </message>
    <message>
        <source>设备状态 ：</source>
        <translation>设备状态：</translation>
    </message>
    <message>
        <source>设备电压 ：</source>
        <translation>设备电压：</translation>
    </message>
    <message>
        <source>信号强度 ：</source>
        <translation>信号强度：</translation>
    </message>
    <message>
        <source>托管信息</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>共享者      ：</source>
        <translation>共享者：</translation>
    </message>
    <message>
        <source>设备位置   ：</source>
        <translation>设备位置：</translation>
    </message>
    <message>
        <source>紧急联系人：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>告警信息</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>收起</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>关闭当前页</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>CHideFireCtrMsglDlg</name>
    <message>
        <source>FireCtrMsglDlg</source>
        <translation>消防告警</translation>
    </message>
    <message>
        <source>展开</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>CPopMsgTipsDlg</name>
    <message>
        <source>前往查看</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>告警提示</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Service error</source>
        <translation>服务异常</translation>
    </message>
</context>
<context>
    <name>CloseAllButton</name>
    <message>
        <source>Close all (%1)</source>
        <translation>全部关闭 (%1)</translation>
    </message>
</context>
<context>
    <name>DlgVideoPlay</name>
    <message>
        <source>Turn on the sound</source>
        <translation>打开声音</translation>
    </message>
    <message>
        <source>Turn off the sound</source>
        <translation>关闭声音</translation>
    </message>
</context>
<context>
    <name>FireAlarmInfos</name>
    <message>
        <source>button alarm</source>
        <translation>按键告警</translation>
    </message>
    <message>
        <source>查看告警信息</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>正常</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>未知</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>被拆</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>欠压</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>告警信息</source>
        <translation>告警时间</translation>
    </message>
    <message>
        <source>告警内容</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The sensor&apos;s details could not be loaded</source>
        <translation>传感器信息加载失败</translation>
    </message>
</context>
<context>
    <name>JxSuspectAlertDlg</name>
    <message>
        <source>high altitude parabolic alarm</source>
        <translation>高空抛物告警</translation>
    </message>
    <message>
        <source>violations found</source>
        <translation>发现违规行为</translation>
    </message>
    <message>
        <source>family care alarm</source>
        <translation>亲情看护告警</translation>
    </message>
    <message>
        <source>*Nursing time period:</source>
        <translation>*看护时段：</translation>
    </message>
    <message>
        <source>*capture device:</source>
        <translation>*抓拍设备：</translation>
    </message>
    <message>
        <source>suspected strangers found</source>
        <translation>发现疑似陌生人员</translation>
    </message>
    <message>
        <source>health code abnormal alarm</source>
        <translation>健康码异常告警</translation>
    </message>
    <message>
        <source>suspected person found</source>
        <translation>发现可疑人员</translation>
    </message>
    <message>
        <source>*last occurrence:</source>
        <translation>*最近出现时间：</translation>
    </message>
    <message>
        <source>*recent capture device:</source>
        <translation>*最近抓拍设备：</translation>
    </message>
    <message>
        <source>The poll task is in process,are you sure to stop current task to switch menu ?</source>
        <translation>轮巡任务正在进行中，确定要停止当前任务并切换菜单吗？</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>getting data...</source>
        <translation>正在获取数据...</translation>
    </message>
    <message>
        <source>告警弹窗</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>查看设备回放</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>face capture</source>
        <translation>人脸抓拍</translation>
    </message>
    <message>
        <source>相似度</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>bottom library photos</source>
        <translation>底库照片</translation>
    </message>
    <message>
        <source>您管理区域的摄像机，在看护时段内，未检测到人，请注意！</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>健康码状态异常</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtAddBtn</name>
    <message>
        <source> + 添加告警手机号</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtAlarmList</name>
    <message>
        <source>告警列表</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>begin date time.</source>
        <translation>开始时间</translation>
    </message>
    <message>
        <source>end date time.</source>
        <translation>结束时间</translation>
    </message>
    <message>
        <source>搜索</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>批量下载</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>跳转</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>更多</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>取消</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>确定</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>输入页码</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>AllEvents</source>
        <translation>全部事件</translation>
    </message>
    <message>
        <source>MotionDetection</source>
        <translation>移动侦测</translation>
    </message>
    <message>
        <source>SoundDetection</source>
        <translation>声音侦测</translation>
    </message>
    <message>
        <source>FaceAlarm</source>
        <translation>人脸告警</translation>
    </message>
    <message>
        <source>LingerAlarm</source>
        <translation>逗留告警</translation>
    </message>
    <message>
        <source>RegionalInvasion</source>
        <translation>区域入侵</translation>
    </message>
    <message>
        <source>HighParabolic</source>
        <translation>高空抛物</translation>
    </message>
    <message>
        <source>KeyAlarm</source>
        <translation>按键告警</translation>
    </message>
    <message>
        <source>VehicleDetection</source>
        <translation>车辆检测</translation>
    </message>
    <message>
        <source>NoMaskDetect</source>
        <translation>未戴口罩</translation>
    </message>
    <message>
        <source>KitchenHatDetect</source>
        <translation>未戴厨师帽</translation>
    </message>
    <message>
        <source>KitchenClothesDetect</source>
        <translation>未穿厨师服</translation>
    </message>
    <message>
        <source>ElectromobileEvent</source>
        <translation>电动车告警</translation>
    </message>
    <message>
        <source>BicycleEvent</source>
        <translation>自行车告警</translation>
    </message>
    <message>
        <source>AlarmList</source>
        <translation>告警列表</translation>
    </message>
    <message>
        <source>MessageList</source>
        <translation>消息列表</translation>
    </message>
    <message>
        <source>Data loading...</source>
        <translation>数据加载中...</translation>
    </message>
    <message>
        <source>暂无数据</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The alarms could not be loaded</source>
        <translation>告警加载失败</translation>
    </message>
    <message>
        <source>Older alarms could not be loaded</source>
        <translation>更早的告警加载失败</translation>
    </message>
    <message>
        <source>file path edit</source>
        <translation>文件保存路径</translation>
    </message>
</context>
<context>
    <name>WgtAlarmSubscribe</name>
    <message>
        <source>SENSOR</source>
        <translation>传感器告警</translation>
    </message>
    <message>
        <source>elevatorElectricCarAlarm</source>
        <translation>电瓶车事件</translation>
    </message>
    <message>
        <source>LIFT_BIKE</source>
        <translation>自行车事件</translation>
    </message>
    <message>
        <source>VOICE</source>
        <translation>声音侦测</translation>
    </message>
    <message>
        <source>MOVE_DETECTION</source>
        <translation>移动侦测</translation>
    </message>
    <message>
        <source>MoveDetection</source>
        <translation>移动侦测</translation>
    </message>
    <message>
        <source>PEOPLE</source>
        <translation>人形移动</translation>
    </message>
    <message>
        <source>AREA_INVADE</source>
        <translation>区域入侵</translation>
    </message>
    <message>
        <source>LOW_BATTERY</source>
        <translation>门铃低电量</translation>
    </message>
    <message>
        <source>FACE</source>
        <translation>人脸事件</translation>
    </message>
    <message>
        <source>faceDetectAlarm</source>
        <translation>异常人脸检测告警</translation>
    </message>
    <message>
        <source>LOCK_DOORBELL</source>
        <translation>按门铃事件</translation>
    </message>
    <message>
        <source>PIR</source>
        <translation>门铃移动侦测</translation>
    </message>
    <message>
        <source>LOCK_PRY</source>
        <translation>门铃被拆</translation>
    </message>
    <message>
        <source>highThrowAlarm</source>
        <translation>高空抛物</translation>
    </message>
    <message>
        <source>LIFT_CAR</source>
        <translation>车辆识别</translation>
    </message>
    <message>
        <source>FACIAL_MASK</source>
        <translation>未佩戴口罩</translation>
    </message>
    <message>
        <source>KITCHEN_MASK</source>
        <translation>口罩异常</translation>
    </message>
    <message>
        <source>watchout</source>
        <translation>亲情看护告警</translation>
    </message>
    <message>
        <source>STATE</source>
        <translation>在线离线事件</translation>
    </message>
    <message>
        <source>The alarm types could not be loaded.</source>
        <translation>告警类型加载失败</translation>
    </message>
    <message>
        <source>WgtAlarmSubcribe</source>
        <translation>告警订阅</translation>
    </message>
    <message>
        <source>Alarm subscribe</source>
        <translation>告警订阅</translation>
    </message>
    <message>
        <source>告警类型</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>pc弹窗</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>暂不设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>保存设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>若您订阅后未收到告警弹窗，可能存在如下原因：
1. 订阅设备不支持所选告警类型的功能；
2. 用户在HallowkinAPP对应功能是关闭状态；
3. 设备离线、休眠、网络不稳定等原因。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>温馨提示</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>off</source>
        <translation>关闭</translation>
    </message>
    <message>
        <source>on</source>
        <translation>打开</translation>
    </message>
    <message>
        <source>Save success</source>
        <translation>保存成功</translation>
    </message>
    <message>
        <source>Save failed</source>
        <translation>保存失败</translation>
    </message>
    <message>
        <source>Saving…</source>
        <translation>正在保存…</translation>
    </message>
</context>
<context>
    <name>WgtConfig</name>
    <message>
        <source>删除</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请输入手机号</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>非管理版本用户，请重新输入</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>手机号重复，请重新输入</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtOfflineAlarmSet</name>
    <message>
        <source> 告警设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source> 保存设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source> 短信告警</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source> + 添加告警时间段</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source> 删除</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source> 告警时段</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source> 告警手机号</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source> 暂不设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>failed to load</source>
        <translation>加载失败</translation>
    </message>
    <message>
        <source>The warning period overlaps</source>
        <translation>告警时段有重叠</translation>
    </message>
    <message>
        <source>The start time of the alarm period is greater than the end time</source>
        <translation>告警时段开始时间大于结束时间</translation>
    </message>
    <message>
        <source>failed to save</source>
        <translation>保存失败</translation>
    </message>
    <message>
        <source>successfully to save</source>
        <translation>保存成功</translation>
    </message>
    <message>
        <source>Saving…</source>
        <translation>正在保存…</translation>
    </message>
</context>
</TS>
