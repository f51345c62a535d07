<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>DetectionPage</name>
    <message>
        <source>Switch failed. Please try again later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>Please confirm</translation>
    </message>
    <message>
        <source>There is currently a detection area. Do you want to redraw it?</source>
        <translation>There is already a detection zone. Do you want to redraw it?</translation>
    </message>
    <message>
        <source>Are you sure to delete the selected area?</source>
        <translation>Delete the selected zone?</translation>
    </message>
    <message>
        <source>successfully to save</source>
        <translation>Saved</translation>
    </message>
    <message>
        <source>Failed to save. Please try again later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Failed to save. The picture area is out of range, please edit again</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Some detection areas are beyond the picture, please redraw</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>提示：区域框绘制请务必绘制凸多边形</source>
        <translation>Tip: always draw zones as convex polygons</translation>
    </message>
    <message>
        <source>保存</source>
        <translation>Save</translation>
    </message>
    <message>
        <source>The detection area cannot be deleted and stays on the device</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>KitchenPageBase</name>
    <message>
        <source>检测区域绘制</source>
        <translation>Draw zone</translation>
    </message>
    <message>
        <source>删除</source>
        <translation>Delete</translation>
    </message>
    <message>
        <source>检测区域设置</source>
        <translation>Detection zone</translation>
    </message>
    <message>
        <source>参数设置</source>
        <translation>Parameters</translation>
    </message>
</context>
<context>
    <name>ThrownObjectPageBase</name>
    <message>
        <source>删除楼层</source>
        <translation>Delete floor</translation>
    </message>
    <message>
        <source>高空抛物功能</source>
        <translation>Thrown-object detection</translation>
    </message>
    <message>
        <source>检测线绘制</source>
        <translation>Draw line</translation>
    </message>
    <message>
        <source>检测区域设置</source>
        <translation>Detection zone</translation>
    </message>
    <message>
        <source>区域框绘制</source>
        <translation>Draw zone</translation>
    </message>
    <message>
        <source>删除</source>
        <translation>Delete</translation>
    </message>
    <message>
        <source>屏蔽区域设置</source>
        <translation>Shield zones</translation>
    </message>
    <message>
        <source>楼层设置</source>
        <translation>Floors</translation>
    </message>
    <message>
        <source>其他设置</source>
        <translation>Other settings</translation>
    </message>
    <message>
        <source>The number of current floors exceeds the limit</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Are you sure to delete the selected floor?</source>
        <translation>Delete the selected floor?</translation>
    </message>
    <message>
        <source>please enter a number in the range of 1-100</source>
        <translation>Enter a number from 1 to 100</translation>
    </message>
    <message>
        <source>层</source>
        <translation>floor</translation>
    </message>
    <message>
        <source>楼层编辑：</source>
        <translation>Floor number:</translation>
    </message>
    <message>
        <source>添加楼层</source>
        <translation>Add floor</translation>
    </message>
    <message>
        <source>低</source>
        <translation>Low</translation>
    </message>
    <message>
        <source>中低</source>
        <translation>Fairly low</translation>
    </message>
    <message>
        <source>中</source>
        <translation>Medium</translation>
    </message>
    <message>
        <source>中高</source>
        <translation>Fairly high</translation>
    </message>
    <message>
        <source>高</source>
        <translation>High</translation>
    </message>
    <message>
        <source>灵敏度越高检测到的高空物体越小</source>
        <translation>The higher the sensitivity, the smaller the objects that are detected</translation>
    </message>
    <message>
        <source>告警灵敏度设置</source>
        <translation>Alarm sensitivity</translation>
    </message>
    <message>
        <source>关闭</source>
        <translation>Off</translation>
    </message>
    <message>
        <source>打开</source>
        <translation>On</translation>
    </message>
    <message>
        <source>告警弹窗推送</source>
        <translation>Alarm pop-ups</translation>
    </message>
    <message>
        <source>There is currently a detection line. Do you want to redraw it?</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtAlertSetting</name>
    <message>
        <source>Switch failed</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>getting setting info.</source>
        <translation>Loading settings…</translation>
    </message>
    <message>
        <source>警戒功能</source>
        <translation>Perimeter alert</translation>
    </message>
    <message>
        <source>警戒区域</source>
        <translation>Area</translation>
    </message>
    <message>
        <source>时间设置</source>
        <translation>Period</translation>
    </message>
    <message>
        <source>告警设置</source>
        <translation>Voice and light</translation>
    </message>
    <message>
        <source>恢复画面区域</source>
        <translation>Whole picture</translation>
    </message>
    <message>
        <source>选中区域被入侵将会发出告警</source>
        <translation>An alarm is raised when somebody enters the area</translation>
    </message>
    <message>
        <source>星期一</source>
        <translation>Monday</translation>
    </message>
    <message>
        <source>星期二</source>
        <translation>Tuesday</translation>
    </message>
    <message>
        <source>星期三</source>
        <translation>Wednesday</translation>
    </message>
    <message>
        <source>星期四</source>
        <translation>Thursday</translation>
    </message>
    <message>
        <source>星期五</source>
        <translation>Friday</translation>
    </message>
    <message>
        <source>星期六</source>
        <translation>Saturday</translation>
    </message>
    <message>
        <source>星期日</source>
        <translation>Sunday</translation>
    </message>
    <message>
        <source>告警时段</source>
        <translation>Alarm period</translation>
    </message>
    <message>
        <source>星期:</source>
        <translation>Days:</translation>
    </message>
    <message>
        <source>时间：</source>
        <translation>Time:</translation>
    </message>
    <message>
        <source>声音告警</source>
        <translation>Voice</translation>
    </message>
    <message>
        <source>重复次数:</source>
        <translation>Repetitions:</translation>
    </message>
    <message>
        <source>语音播报:</source>
        <translation>Announcement:</translation>
    </message>
    <message>
        <source>声音设置:</source>
        <translation>Volume:</translation>
    </message>
    <message>
        <source>灯光告警</source>
        <translation>Light</translation>
    </message>
    <message>
        <source>闪烁时长:</source>
        <translation>Flashes for:</translation>
    </message>
    <message>
        <source>秒</source>
        <translation>seconds</translation>
    </message>
</context>
<context>
    <name>WgtBrightKitchen</name>
    <message>
        <source>white</source>
        <translation>White</translation>
    </message>
    <message>
        <source>black</source>
        <translation>Black</translation>
    </message>
    <message>
        <source>red</source>
        <translation>Red</translation>
    </message>
    <message>
        <source>blue</source>
        <translation>Blue</translation>
    </message>
    <message>
        <source>green</source>
        <translation>Green</translation>
    </message>
    <message>
        <source>阳光厨房功能</source>
        <translation>Kitchen hygiene</translation>
    </message>
    <message>
        <source>口罩</source>
        <translation>Mask</translation>
    </message>
    <message>
        <source>帽子</source>
        <translation>Hat</translation>
    </message>
    <message>
        <source>衣服颜色</source>
        <translation>Clothes colour</translation>
    </message>
    <message>
        <source>灵敏度：</source>
        <translation>Sensitivity:</translation>
    </message>
    <message>
        <source>检测类型：</source>
        <translation>Checks:</translation>
    </message>
</context>
<context>
    <name>WgtCloudBrightKitchen</name>
    <message>
        <source>云端阳光厨房</source>
        <translation>Cloud kitchen hygiene</translation>
    </message>
    <message>
        <source>检测类型：</source>
        <translation>Checks:</translation>
    </message>
    <message>
        <source>厨师服</source>
        <translation>Uniform</translation>
    </message>
    <message>
        <source>厨师帽</source>
        <translation>Chef&apos;s hat</translation>
    </message>
    <message>
        <source>口罩</source>
        <translation>Mask</translation>
    </message>
    <message>
        <source>抽烟</source>
        <translation>Smoking</translation>
    </message>
    <message>
        <source>玩手机</source>
        <translation>Phone use</translation>
    </message>
    <message>
        <source>垃圾桶未盖</source>
        <translation>Uncovered bin</translation>
    </message>
    <message>
        <source>厨师服颜色：</source>
        <translation>Uniform colours:</translation>
    </message>
    <message>
        <source>白</source>
        <translation>White</translation>
    </message>
    <message>
        <source>黑</source>
        <translation>Black</translation>
    </message>
    <message>
        <source>灰</source>
        <translation>Grey</translation>
    </message>
    <message>
        <source>红</source>
        <translation>Red</translation>
    </message>
    <message>
        <source>橙</source>
        <translation>Orange</translation>
    </message>
    <message>
        <source>黄</source>
        <translation>Yellow</translation>
    </message>
    <message>
        <source>绿</source>
        <translation>Green</translation>
    </message>
    <message>
        <source>深蓝</source>
        <translation>Dark blue</translation>
    </message>
    <message>
        <source>浅蓝</source>
        <translation>Light blue</translation>
    </message>
    <message>
        <source>紫</source>
        <translation>Purple</translation>
    </message>
    <message>
        <source>粉</source>
        <translation>Pink</translation>
    </message>
    <message>
        <source>棕</source>
        <translation>Brown</translation>
    </message>
</context>
<context>
    <name>WgtDetectInfo</name>
    <message>
        <source>layer</source>
        <translation>F</translation>
    </message>
    <message>
        <source>please enter a number in the range of 0-100</source>
        <translation>Enter a number from 0 to 100</translation>
    </message>
    <message>
        <source>告警置信度设置</source>
        <translation>Alarm confidence</translation>
    </message>
    <message>
        <source>屏蔽区域数量已经超过%1个，如需重新绘制请删除屏蔽区域</source>
        <translation>There are already %1 shield zones. Delete one to draw another</translation>
    </message>
    <message>
        <source>Failed to modify. Please try again later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>detection area out of bounds</source>
        <translation>A detection zone is out of bounds. </translation>
    </message>
    <message>
        <source>Shielded area out of bounds</source>
        <translation>A shield zone is out of bounds. </translation>
    </message>
    <message>
        <source>Detection line out of bounds</source>
        <translation>The detection line is out of bounds. </translation>
    </message>
    <message>
        <source>failed to save</source>
        <translation>Failed to save. </translation>
    </message>
</context>
<context>
    <name>WgtEbikeSetting</name>
    <message>
        <source>区域框绘制</source>
        <translation>Draw zone</translation>
    </message>
    <message>
        <source>电瓶车</source>
        <translation>E-bikes</translation>
    </message>
    <message>
        <source>自行车</source>
        <translation>Bicycles</translation>
    </message>
    <message>
        <source>删除</source>
        <translation>Delete</translation>
    </message>
    <message>
        <source>检测区域设置</source>
        <translation>Detection zone</translation>
    </message>
    <message>
        <source>其他设置</source>
        <translation>Other settings</translation>
    </message>
    <message>
        <source>Checked to save</source>
        <translation>Save to apply this selection</translation>
    </message>
    <message>
        <source>please enter a number in the range of 1-100</source>
        <translation>Enter a number from 1 to 100</translation>
    </message>
    <message>
        <source>摄像头名称  ：</source>
        <translation>Camera:</translation>
    </message>
    <message>
        <source>检测灵敏度  ：</source>
        <translation>Sensitivity:</translation>
    </message>
    <message>
        <source>请填写1~100的整数</source>
        <translation>A whole number from 1 to 100</translation>
    </message>
    <message>
        <source>报警目标配置：</source>
        <translation>Alarm targets:</translation>
    </message>
    <message>
        <source>声光告警开关：</source>
        <translation>Sound and light:</translation>
    </message>
    <message>
        <source>开</source>
        <translation>On</translation>
    </message>
    <message>
        <source>关</source>
        <translation>Off</translation>
    </message>
    <message>
        <source>Sensitivity setting is not within 1-100!</source>
        <translation>The sensitivity must be from 1 to 100</translation>
    </message>
    <message>
        <source>alarm target setting, neither checked</source>
        <translation>Select at least one alarm target</translation>
    </message>
</context>
<context>
    <name>WgtHighThrowDetect</name>
    <message>
        <source>layer</source>
        <translation>F</translation>
    </message>
    <message>
        <source>Shielding area out of bounds</source>
        <translation>A shield zone is out of bounds and was not saved</translation>
    </message>
    <message>
        <source>A maximum of %1 detection zones can be set</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>A maximum of %1 shield zones can be set</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
