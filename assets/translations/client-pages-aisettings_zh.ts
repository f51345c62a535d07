<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>DetectionPage</name>
    <message>
        <source>Switch failed. Please try again later</source>
        <translation>切换失败，请稍后重试</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>There is currently a detection area. Do you want to redraw it?</source>
        <translation>当前已存在检测区域，是否重新绘制？</translation>
    </message>
    <message>
        <source>Are you sure to delete the selected area?</source>
        <translation>确定删除选中的区域吗？</translation>
    </message>
    <message>
        <source>successfully to save</source>
        <translation>保存成功</translation>
    </message>
    <message>
        <source>Failed to save. Please try again later</source>
        <translation>保存失败，请稍后重试</translation>
    </message>
    <message>
        <source>Failed to save. The picture area is out of range, please edit again</source>
        <translation>保存失败，区域超出画面范围，请重新编辑</translation>
    </message>
    <message>
        <source>Some detection areas are beyond the picture, please redraw</source>
        <translation>部分检测区域超出画面，请重新绘制</translation>
    </message>
    <message>
        <source>提示：区域框绘制请务必绘制凸多边形</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>保存</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The detection area cannot be deleted and stays on the device</source>
        <translation>检测区域无法删除，仍保留在设备上</translation>
    </message>
</context>
<context>
    <name>KitchenPageBase</name>
    <message>
        <source>检测区域绘制</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>删除</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>检测区域设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>参数设置</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>ThrownObjectPageBase</name>
    <message>
        <source>删除楼层</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>高空抛物功能</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>检测线绘制</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>检测区域设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>区域框绘制</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>删除</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>屏蔽区域设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>楼层设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>其他设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The number of current floors exceeds the limit</source>
        <translation>楼层数量已达上限</translation>
    </message>
    <message>
        <source>Are you sure to delete the selected floor?</source>
        <translation>确定删除选中的楼层吗？</translation>
    </message>
    <message>
        <source>please enter a number in the range of 1-100</source>
        <translation>请输入1-100之间的数字</translation>
    </message>
    <message>
        <source>层</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>楼层编辑：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>添加楼层</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>低</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>中低</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>中</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>中高</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>高</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>灵敏度越高检测到的高空物体越小</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>告警灵敏度设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>关闭</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>打开</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>告警弹窗推送</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>There is currently a detection line. Do you want to redraw it?</source>
        <translation>当前已存在检测线，是否重新绘制？</translation>
    </message>
</context>
<context>
    <name>WgtAlertSetting</name>
    <message>
        <source>Switch failed</source>
        <translation>切换失败</translation>
    </message>
    <message>
        <source>getting setting info.</source>
        <translation>正在获取设置信息…</translation>
    </message>
    <message>
        <source>警戒功能</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>警戒区域</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>时间设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>告警设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>恢复画面区域</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>选中区域被入侵将会发出告警</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>星期一</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>星期二</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>星期三</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>星期四</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>星期五</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>星期六</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>星期日</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>告警时段</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>星期:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>时间：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>声音告警</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>重复次数:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>语音播报:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>声音设置:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>灯光告警</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>闪烁时长:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>秒</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtBrightKitchen</name>
    <message>
        <source>white</source>
        <translation>白色</translation>
    </message>
    <message>
        <source>black</source>
        <translation>黑色</translation>
    </message>
    <message>
        <source>red</source>
        <translation>红色</translation>
    </message>
    <message>
        <source>blue</source>
        <translation>蓝色</translation>
    </message>
    <message>
        <source>green</source>
        <translation>绿色</translation>
    </message>
    <message>
        <source>阳光厨房功能</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>口罩</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>帽子</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>衣服颜色</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>灵敏度：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>检测类型：</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtCloudBrightKitchen</name>
    <message>
        <source>云端阳光厨房</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>检测类型：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>厨师服</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>厨师帽</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>口罩</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>抽烟</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>玩手机</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>垃圾桶未盖</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>厨师服颜色：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>白</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>黑</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>灰</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>红</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>橙</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>黄</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>绿</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>深蓝</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>浅蓝</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>紫</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>粉</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>棕</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtDetectInfo</name>
    <message>
        <source>layer</source>
        <translation>层</translation>
    </message>
    <message>
        <source>please enter a number in the range of 0-100</source>
        <translation>请输入0-100之间的数字</translation>
    </message>
    <message>
        <source>告警置信度设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>屏蔽区域数量已经超过%1个，如需重新绘制请删除屏蔽区域</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Failed to modify. Please try again later</source>
        <translation>修改失败，请稍后重试</translation>
    </message>
    <message>
        <source>detection area out of bounds</source>
        <translation>检测区域越界。</translation>
    </message>
    <message>
        <source>Shielded area out of bounds</source>
        <translation>屏蔽区域越界。</translation>
    </message>
    <message>
        <source>Detection line out of bounds</source>
        <translation>检测线越界。</translation>
    </message>
    <message>
        <source>failed to save</source>
        <translation>保存失败：</translation>
    </message>
</context>
<context>
    <name>WgtEbikeSetting</name>
    <message>
        <source>区域框绘制</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>电瓶车</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>自行车</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>删除</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>检测区域设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>其他设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Checked to save</source>
        <translation>勾选后请保存</translation>
    </message>
    <message>
        <source>please enter a number in the range of 1-100</source>
        <translation>请输入1-100之间的数字</translation>
    </message>
    <message>
        <source>摄像头名称  ：</source>
        <translation>摄像头名称：</translation>
    </message>
    <message>
        <source>检测灵敏度  ：</source>
        <translation>检测灵敏度：</translation>
    </message>
    <message>
        <source>请填写1~100的整数</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>报警目标配置：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>声光告警开关：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>开</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>关</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Sensitivity setting is not within 1-100!</source>
        <translation>灵敏度必须在1-100之间！</translation>
    </message>
    <message>
        <source>alarm target setting, neither checked</source>
        <translation>请至少勾选一个报警目标</translation>
    </message>
</context>
<context>
    <name>WgtHighThrowDetect</name>
    <message>
        <source>layer</source>
        <translation>层</translation>
    </message>
    <message>
        <source>Shielding area out of bounds</source>
        <translation>屏蔽区域越界，未保存该区域</translation>
    </message>
    <message>
        <source>A maximum of %1 detection zones can be set</source>
        <translation>最多可设置%1个检测区域</translation>
    </message>
    <message>
        <source>A maximum of %1 shield zones can be set</source>
        <translation>最多可设置%1个屏蔽区域</translation>
    </message>
</context>
</TS>
