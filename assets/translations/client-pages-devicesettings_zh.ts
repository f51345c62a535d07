<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>WgtAddTurnoffSchedule</name>
    <message>
        <source>All day Close</source>
        <translation>全天关闭</translation>
    </message>
    <message>
        <source>Sun.</source>
        <translation>周日</translation>
    </message>
    <message>
        <source>Mon.</source>
        <translation>周一</translation>
    </message>
    <message>
        <source>Tue.</source>
        <translation>周二</translation>
    </message>
    <message>
        <source>Wed.</source>
        <translation>周三</translation>
    </message>
    <message>
        <source>Thu.</source>
        <translation>周四</translation>
    </message>
    <message>
        <source>Fri.</source>
        <translation>周五</translation>
    </message>
    <message>
        <source>Sat.</source>
        <translation>周六</translation>
    </message>
    <message>
        <source>Add Turnoff Schedule</source>
        <translation>添加定时关闭</translation>
    </message>
    <message>
        <source>Close Time</source>
        <translation>关闭时间</translation>
    </message>
    <message>
        <source>Open Time</source>
        <translation>开启时间</translation>
    </message>
    <message>
        <source>Repeate</source>
        <translation>重复</translation>
    </message>
    <message>
        <source>Save</source>
        <translation>保存</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>取消</translation>
    </message>
    <message>
        <source>Please choose at least one day</source>
        <translation>请至少选择一天</translation>
    </message>
</context>
<context>
    <name>WgtBaseSetting</name>
    <message>
        <source>Edit Name</source>
        <translation>修改名称</translation>
    </message>
    <message>
        <source>Save</source>
        <translation>保存</translation>
    </message>
    <message>
        <source>Name is empty</source>
        <translation>名称不能为空</translation>
    </message>
    <message>
        <source>Camera Name</source>
        <translation>摄像机名称</translation>
    </message>
    <message>
        <source>Detail</source>
        <translation>详情</translation>
    </message>
    <message>
        <source>CameraDetail</source>
        <translation>摄像机详情</translation>
    </message>
    <message>
        <source>设备时区</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Camera Status</source>
        <translation>摄像机状态</translation>
    </message>
    <message>
        <source>HD Video</source>
        <translation>高清视频</translation>
    </message>
    <message>
        <source>Camera Sound</source>
        <translation>摄像机声音</translation>
    </message>
    <message>
        <source>Status Light</source>
        <translation>状态指示灯</translation>
    </message>
    <message>
        <source>Night Vision</source>
        <translation>夜视</translation>
    </message>
    <message>
        <source>Image rotate 180</source>
        <translation>画面旋转180°</translation>
    </message>
    <message>
        <source>Wifi-Fi Network</source>
        <translation>Wi-Fi网络</translation>
    </message>
    <message>
        <source>Auto</source>
        <translation>自动</translation>
    </message>
    <message>
        <source>Open</source>
        <translation>开启</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>关闭</translation>
    </message>
    <message>
        <source>Your camera will turned off at the set time</source>
        <translation>摄像机将在设定的时间关闭</translation>
    </message>
    <message>
        <source>Create Schedule</source>
        <translation>新建定时</translation>
    </message>
    <message>
        <source>Turnoff Schedules</source>
        <translation>定时关闭</translation>
    </message>
    <message>
        <source>Restart Device</source>
        <translation>重启设备</translation>
    </message>
    <message>
        <source>Delete Device</source>
        <translation>删除设备</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>Are you sure to restart this device?</source>
        <translation>确定要重启该设备吗？</translation>
    </message>
    <message>
        <source>Rebootting device...</source>
        <translation>正在重启设备…</translation>
    </message>
    <message>
        <source>This will delete the videos recorded by this camera. Sure to delete?</source>
        <translation>该摄像机录制的视频将被一并删除，确定要删除吗？</translation>
    </message>
    <message>
        <source>Deleting device...</source>
        <translation>正在删除设备…</translation>
    </message>
    <message>
        <source>Restart device success,the setting page will be close</source>
        <translation>设备重启成功，设置页面即将关闭</translation>
    </message>
    <message>
        <source>Restart device fail</source>
        <translation>设备重启失败</translation>
    </message>
    <message>
        <source>Delete device success,the setting page will be close</source>
        <translation>设备删除成功，设置页面即将关闭</translation>
    </message>
    <message>
        <source>Delete device fail</source>
        <translation>设备删除失败</translation>
    </message>
</context>
<context>
    <name>WgtBaseSettingNew</name>
    <message>
        <source>Modify name</source>
        <translation>修改名称</translation>
    </message>
    <message>
        <source>Save</source>
        <translation>保存</translation>
    </message>
    <message>
        <source>Name is empty</source>
        <translation>名称不能为空</translation>
    </message>
    <message>
        <source>复制</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>设备详情:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>嵌入式应用程序:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>设备名称</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>设备类型：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>MAC地址:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>设备ID:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>固件:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>device location:</source>
        <translation>设备位置:</translation>
    </message>
    <message>
        <source>Failed to obtain the organization path!</source>
        <translation>获取组织路径失败！</translation>
    </message>
</context>
<context>
    <name>WgtButtonSwitch</name>
    <message>
        <source>Basic Setting</source>
        <translation>基本设置</translation>
    </message>
    <message>
        <source>OSD设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>高空抛物设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>电瓶车检测设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>阳光厨房</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>云端阳光厨房</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Passenger flow statistics</source>
        <translation>客流统计</translation>
    </message>
    <message>
        <source>警戒设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>存储卡</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtCameraDetail</name>
    <message>
        <source>Camera Detail</source>
        <translation>摄像机详情</translation>
    </message>
    <message>
        <source>Camera type:</source>
        <translation>设备类型:</translation>
    </message>
    <message>
        <source>Mac address:</source>
        <translation>MAC地址:</translation>
    </message>
    <message>
        <source>Device ID:</source>
        <translation>设备ID:</translation>
    </message>
    <message>
        <source>Firmware:</source>
        <translation>固件:</translation>
    </message>
    <message>
        <source>Embedded app:</source>
        <translation>嵌入式应用程序:</translation>
    </message>
</context>
<context>
    <name>WgtCameraInfoEditAlert</name>
    <message>
        <source>取消</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>保存并应用</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>编辑视频展示信息</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please enter the content</source>
        <translation>请输入内容</translation>
    </message>
    <message>
        <source>展示内容     </source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Display location    lower left quarter</source>
        <translation>展示位置     左下角</translation>
    </message>
    <message>
        <source>Display location    lower right quarter</source>
        <translation>展示位置     右下角</translation>
    </message>
    <message>
        <source>*温馨提示：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>1. 最多输入%1个字符，不支持换行。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>1. 最多输入%1个字符，支持换行。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>2. 因设备配置不同，建议输入汉字不超过15个，否则可能会出现展示不全的情况。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>2. 因设备配置不同，建议每行输入汉字不超过15个，不超过5行，否则可能会出现展示不全的情况。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>3. 因设备配置不同，建议不要输入特殊字符，否则可能会出现不展示或保存失败的情况。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>感谢您的理解！</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtOsdSetting</name>
    <message>
        <source>Video Show Info</source>
        <translation>视频展示信息</translation>
    </message>
    <message>
        <source>Location</source>
        <translation>位置</translation>
    </message>
    <message>
        <source>Content</source>
        <translation>内容</translation>
    </message>
    <message>
        <source>Operation</source>
        <translation>操作</translation>
    </message>
    <message>
        <source>LeftBottom</source>
        <translation>左下角</translation>
    </message>
    <message>
        <source>RightBottom</source>
        <translation>右下角</translation>
    </message>
    <message>
        <source>edit</source>
        <translation>编辑</translation>
    </message>
    <message>
        <source>temporary no content.</source>
        <translation>暂无内容</translation>
    </message>
    <message>
        <source>temporary no content</source>
        <translation>暂无内容</translation>
    </message>
    <message>
        <source>Failed to save settings, Please check whether there are special characters such as %&amp;, It is recommended to delete and try again</source>
        <translation>保存设置失败，请检查是否含有%&amp;等特殊字符，建议删除后重试</translation>
    </message>
</context>
<context>
    <name>WgtPassengerFlowSetting</name>
    <message>
        <source>开启</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>关闭</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>确定</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>取消</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>Are you sure you want to save the settings?</source>
        <translation>确定保存设置吗？</translation>
    </message>
    <message>
        <source>Start time can not bigger than end time!</source>
        <translation>开始时间不能晚于结束时间！</translation>
    </message>
    <message>
        <source>客流统计</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>开始统计时间</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>结束统计时间</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtScheduleItem</name>
    <message>
        <source>EveryDay</source>
        <translation>每天</translation>
    </message>
    <message>
        <source>Sun</source>
        <translation>周日</translation>
    </message>
    <message>
        <source>Mon</source>
        <translation>周一</translation>
    </message>
    <message>
        <source>Tue</source>
        <translation>周二</translation>
    </message>
    <message>
        <source>Wed</source>
        <translation>周三</translation>
    </message>
    <message>
        <source>Thu</source>
        <translation>周四</translation>
    </message>
    <message>
        <source>Fri</source>
        <translation>周五</translation>
    </message>
    <message>
        <source>Sat</source>
        <translation>周六</translation>
    </message>
    <message>
        <source>,</source>
        <translation>、</translation>
    </message>
</context>
<context>
    <name>WgtSettingsMain</name>
    <message>
        <source>Settings</source>
        <translation>设置</translation>
    </message>
    <message>
        <source>Cloud sunshine kitchen pull configuration failed</source>
        <translation>云端阳光厨房配置获取失败</translation>
    </message>
    <message>
        <source>Some settings could not be loaded. Please open them again later</source>
        <translation>部分设置获取失败，请稍后重新打开</translation>
    </message>
    <message>
        <source>Update setting fail</source>
        <translation>设置更新失败</translation>
    </message>
    <message>
        <source>Update settings failed!</source>
        <translation>设置更新失败！</translation>
    </message>
    <message>
        <source>Update setting succeed!</source>
        <translation>设置更新成功！</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>The device was deleted successfully and the configuration page is about to close!</source>
        <translation>设备已删除，设置页面即将关闭！</translation>
    </message>
    <message>
        <source>getting setting info.</source>
        <translation>正在获取设置信息…</translation>
    </message>
</context>
<context>
    <name>WgtStorageSetting</name>
    <message>
        <source>可用</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>不录制</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>事件录制</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>全天录制</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>系统未监测到存储卡，请确认是否插入存储卡，或重新拔插存储卡</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>存储卡容量</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>存储卡录制模式</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>保存</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>格式化存储卡</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>存储卡状态</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please waitting...</source>
        <translation>请稍候…</translation>
    </message>
    <message>
        <source>Format SD card successfully!</source>
        <translation>存储卡格式化成功！</translation>
    </message>
    <message>
        <source>Failed to format SD card!</source>
        <translation>存储卡格式化失败！</translation>
    </message>
    <message>
        <source>Available</source>
        <translation>可用</translation>
    </message>
    <message>
        <source>Unavailable</source>
        <translation>不可用</translation>
    </message>
    <message>
        <source>Total space:</source>
        <translation>总容量：</translation>
    </message>
    <message>
        <source>GB</source>
        <translation>GB</translation>
    </message>
    <message>
        <source>  </source>
        <translation>  </translation>
    </message>
    <message>
        <source>Remaining space:</source>
        <translation>剩余容量：</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>Format function can not be used when camera is offline</source>
        <translation>摄像机离线时无法格式化</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>Are you sure you want to format the memory card?</source>
        <translation>确定要格式化存储卡吗？</translation>
    </message>
    <message>
        <source>Are you sure you want to change the record model?</source>
        <translation>确定要更改录制模式吗？</translation>
    </message>
</context>
</TS>
