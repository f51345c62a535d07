<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>WgtAddTurnoffSchedule</name>
    <message>
        <source>All day Close</source>
        <translation>Off all day</translation>
    </message>
    <message>
        <source>Sun.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Mon.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Tue.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Wed.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Thu.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Fri.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Sat.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Add Turnoff Schedule</source>
        <translation>Turn-off schedule</translation>
    </message>
    <message>
        <source>Close Time</source>
        <translation>Turn off at</translation>
    </message>
    <message>
        <source>Open Time</source>
        <translation>Turn on at</translation>
    </message>
    <message>
        <source>Repeate</source>
        <translation>Repeat</translation>
    </message>
    <message>
        <source>Save</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please choose at least one day</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtBaseSetting</name>
    <message>
        <source>Edit Name</source>
        <translation>Rename</translation>
    </message>
    <message>
        <source>Save</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Name is empty</source>
        <translation>Please enter a name</translation>
    </message>
    <message>
        <source>Camera Name</source>
        <translation>Camera name</translation>
    </message>
    <message>
        <source>Detail</source>
        <translation>Details</translation>
    </message>
    <message>
        <source>CameraDetail</source>
        <translation>Camera details</translation>
    </message>
    <message>
        <source>设备时区</source>
        <translation>Time zone</translation>
    </message>
    <message>
        <source>Camera Status</source>
        <translation>Camera</translation>
    </message>
    <message>
        <source>HD Video</source>
        <translation>HD video</translation>
    </message>
    <message>
        <source>Camera Sound</source>
        <translation>Sound</translation>
    </message>
    <message>
        <source>Status Light</source>
        <translation>Status light</translation>
    </message>
    <message>
        <source>Night Vision</source>
        <translation>Night vision</translation>
    </message>
    <message>
        <source>Image rotate 180</source>
        <translation>Rotate by 180°</translation>
    </message>
    <message>
        <source>Wifi-Fi Network</source>
        <translation>Wi-Fi network</translation>
    </message>
    <message>
        <source>Auto</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Open</source>
        <translation>On</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>Off</translation>
    </message>
    <message>
        <source>Your camera will turned off at the set time</source>
        <translation>The camera turns off at the set times</translation>
    </message>
    <message>
        <source>Create Schedule</source>
        <translation>Add schedule</translation>
    </message>
    <message>
        <source>Turnoff Schedules</source>
        <translation>Turn-off schedules</translation>
    </message>
    <message>
        <source>Restart Device</source>
        <translation>Restart device</translation>
    </message>
    <message>
        <source>Delete Device</source>
        <translation>Delete device</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>Are you sure to restart this device?</source>
        <translation>Restart this device?</translation>
    </message>
    <message>
        <source>Rebootting device...</source>
        <translation>Restarting the device…</translation>
    </message>
    <message>
        <source>This will delete the videos recorded by this camera. Sure to delete?</source>
        <translation>This also deletes the videos that this camera has recorded. Delete it?</translation>
    </message>
    <message>
        <source>Deleting device...</source>
        <translation>Deleting the device…</translation>
    </message>
    <message>
        <source>Restart device success,the setting page will be close</source>
        <translation>The device is restarting. The settings will close</translation>
    </message>
    <message>
        <source>Restart device fail</source>
        <translation>The device could not be restarted</translation>
    </message>
    <message>
        <source>Delete device success,the setting page will be close</source>
        <translation>The device was deleted. The settings will close</translation>
    </message>
    <message>
        <source>Delete device fail</source>
        <translation>The device could not be deleted</translation>
    </message>
</context>
<context>
    <name>WgtBaseSettingNew</name>
    <message>
        <source>Modify name</source>
        <translation>Rename</translation>
    </message>
    <message>
        <source>Save</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Name is empty</source>
        <translation>Please enter a name</translation>
    </message>
    <message>
        <source>复制</source>
        <translation>Copy</translation>
    </message>
    <message>
        <source>设备详情:</source>
        <translation>Device details</translation>
    </message>
    <message>
        <source>嵌入式应用程序:</source>
        <translation>Embedded app:</translation>
    </message>
    <message>
        <source>设备名称</source>
        <translation>Device name</translation>
    </message>
    <message>
        <source>设备类型：</source>
        <translation>Device type:</translation>
    </message>
    <message>
        <source>MAC地址:</source>
        <translation>MAC address:</translation>
    </message>
    <message>
        <source>设备ID:</source>
        <translation>Device ID:</translation>
    </message>
    <message>
        <source>固件:</source>
        <translation>Firmware:</translation>
    </message>
    <message>
        <source>device location:</source>
        <translation>Location:</translation>
    </message>
    <message>
        <source>Failed to obtain the organization path!</source>
        <translation>The branch&apos;s location could not be loaded</translation>
    </message>
</context>
<context>
    <name>WgtButtonSwitch</name>
    <message>
        <source>Basic Setting</source>
        <translation>General</translation>
    </message>
    <message>
        <source>OSD设置</source>
        <translation>On-screen text</translation>
    </message>
    <message>
        <source>高空抛物设置</source>
        <translation>Thrown objects</translation>
    </message>
    <message>
        <source>电瓶车检测设置</source>
        <translation>E-bikes</translation>
    </message>
    <message>
        <source>阳光厨房</source>
        <translation>Kitchen</translation>
    </message>
    <message>
        <source>云端阳光厨房</source>
        <translation>Cloud kitchen</translation>
    </message>
    <message>
        <source>Passenger flow statistics</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>警戒设置</source>
        <translation>Perimeter alert</translation>
    </message>
    <message>
        <source>存储卡</source>
        <translation>Memory card</translation>
    </message>
</context>
<context>
    <name>WgtCameraDetail</name>
    <message>
        <source>Camera Detail</source>
        <translation>Camera details</translation>
    </message>
    <message>
        <source>Camera type:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Mac address:</source>
        <translation>MAC address:</translation>
    </message>
    <message>
        <source>Device ID:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Firmware:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Embedded app:</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtCameraInfoEditAlert</name>
    <message>
        <source>取消</source>
        <translation>Cancel</translation>
    </message>
    <message>
        <source>保存并应用</source>
        <translation>Save and apply</translation>
    </message>
    <message>
        <source>编辑视频展示信息</source>
        <translation>Edit the on-screen text</translation>
    </message>
    <message>
        <source>Please enter the content</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>展示内容     </source>
        <translation>Text     </translation>
    </message>
    <message>
        <source>Display location    lower left quarter</source>
        <translation>Position: lower left corner</translation>
    </message>
    <message>
        <source>Display location    lower right quarter</source>
        <translation>Position: lower right corner</translation>
    </message>
    <message>
        <source>*温馨提示：</source>
        <translation>* Please note:</translation>
    </message>
    <message>
        <source>1. 最多输入%1个字符，不支持换行。</source>
        <translation>1. Up to %1 characters, without spaces or line breaks.</translation>
    </message>
    <message>
        <source>1. 最多输入%1个字符，支持换行。</source>
        <translation>1. Up to %1 characters. Line breaks are allowed.</translation>
    </message>
    <message>
        <source>2. 因设备配置不同，建议输入汉字不超过15个，否则可能会出现展示不全的情况。</source>
        <translation>2. Some cameras cut off more than 15 Chinese characters.</translation>
    </message>
    <message>
        <source>2. 因设备配置不同，建议每行输入汉字不超过15个，不超过5行，否则可能会出现展示不全的情况。</source>
        <translation>2. Some cameras cut off more than 5 lines of 15 Chinese characters.</translation>
    </message>
    <message>
        <source>3. 因设备配置不同，建议不要输入特殊字符，否则可能会出现不展示或保存失败的情况。</source>
        <translation>3. Some cameras cannot show or save special characters.</translation>
    </message>
    <message>
        <source>感谢您的理解！</source>
        <translation>Thank you for your understanding!</translation>
    </message>
</context>
<context>
    <name>WgtOsdSetting</name>
    <message>
        <source>Video Show Info</source>
        <translation>Text shown in the video</translation>
    </message>
    <message>
        <source>Location</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Content</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Operation</source>
        <translation>Action</translation>
    </message>
    <message>
        <source>LeftBottom</source>
        <translation>Lower left</translation>
    </message>
    <message>
        <source>RightBottom</source>
        <translation>Lower right</translation>
    </message>
    <message>
        <source>edit</source>
        <translation>Edit</translation>
    </message>
    <message>
        <source>temporary no content.</source>
        <translation>No text</translation>
    </message>
    <message>
        <source>temporary no content</source>
        <translation>No text</translation>
    </message>
    <message>
        <source>Failed to save settings, Please check whether there are special characters such as %&amp;, It is recommended to delete and try again</source>
        <translation>The text could not be saved. If it holds special characters such as % or &amp;, remove them and try again</translation>
    </message>
</context>
<context>
    <name>WgtPassengerFlowSetting</name>
    <message>
        <source>开启</source>
        <translation>On</translation>
    </message>
    <message>
        <source>关闭</source>
        <translation>Off</translation>
    </message>
    <message>
        <source>确定</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>取消</source>
        <translation>Cancel</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>Please confirm</translation>
    </message>
    <message>
        <source>Are you sure you want to save the settings?</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Start time can not bigger than end time!</source>
        <translation>The start time must not be later than the end time</translation>
    </message>
    <message>
        <source>客流统计</source>
        <translation>Passenger flow statistics</translation>
    </message>
    <message>
        <source>开始统计时间</source>
        <translation>Counting starts at</translation>
    </message>
    <message>
        <source>结束统计时间</source>
        <translation>Counting ends at</translation>
    </message>
</context>
<context>
    <name>WgtScheduleItem</name>
    <message>
        <source>EveryDay</source>
        <translation>Every day</translation>
    </message>
    <message>
        <source>Sun</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Mon</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Tue</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Wed</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Thu</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Fri</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Sat</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>,</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtSettingsMain</name>
    <message>
        <source>Settings</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cloud sunshine kitchen pull configuration failed</source>
        <translation>The cloud kitchen settings could not be loaded</translation>
    </message>
    <message>
        <source>Some settings could not be loaded. Please open them again later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Update setting fail</source>
        <translation>The setting could not be changed</translation>
    </message>
    <message>
        <source>Update settings failed!</source>
        <translation>The settings could not be changed</translation>
    </message>
    <message>
        <source>Update setting succeed!</source>
        <translation>The settings were changed</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>The device was deleted successfully and the configuration page is about to close!</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>getting setting info.</source>
        <translation>Loading settings…</translation>
    </message>
</context>
<context>
    <name>WgtStorageSetting</name>
    <message>
        <source>可用</source>
        <translation>Available</translation>
    </message>
    <message>
        <source>不录制</source>
        <translation>No recording</translation>
    </message>
    <message>
        <source>事件录制</source>
        <translation>Record events</translation>
    </message>
    <message>
        <source>全天录制</source>
        <translation>Record all day</translation>
    </message>
    <message>
        <source>系统未监测到存储卡，请确认是否插入存储卡，或重新拔插存储卡</source>
        <translation>No memory card was found. Insert one, or take it out and insert it again.</translation>
    </message>
    <message>
        <source>存储卡容量</source>
        <translation>Capacity</translation>
    </message>
    <message>
        <source>存储卡录制模式</source>
        <translation>Recording mode</translation>
    </message>
    <message>
        <source>保存</source>
        <translation>Save</translation>
    </message>
    <message>
        <source>格式化存储卡</source>
        <translation>Format the card</translation>
    </message>
    <message>
        <source>存储卡状态</source>
        <translation>Memory card</translation>
    </message>
    <message>
        <source>Please waitting...</source>
        <translation>Please wait…</translation>
    </message>
    <message>
        <source>Format SD card successfully!</source>
        <translation>The memory card was formatted</translation>
    </message>
    <message>
        <source>Failed to format SD card!</source>
        <translation>The memory card could not be formatted</translation>
    </message>
    <message>
        <source>Available</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Unavailable</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Total space:</source>
        <translation>Total: </translation>
    </message>
    <message>
        <source>GB</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>  </source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Remaining space:</source>
        <translation>Free: </translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>Format function can not be used when camera is offline</source>
        <translation>The card cannot be formatted while the camera is offline</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>Please confirm</translation>
    </message>
    <message>
        <source>Are you sure you want to format the memory card?</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Are you sure you want to change the record model?</source>
        <translation>Are you sure you want to change the recording mode?</translation>
    </message>
</context>
</TS>
