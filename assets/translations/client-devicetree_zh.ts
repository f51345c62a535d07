<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>DelegateFollow</name>
    <message>
        <source>List Mode</source>
        <translation>列表模式</translation>
    </message>
    <message>
        <source>Card Mode</source>
        <translation>卡片模式</translation>
    </message>
</context>
<context>
    <name>DelegateStore</name>
    <message>
        <source>Default sort</source>
        <translation>默认排序</translation>
    </message>
    <message>
        <source>Online sort</source>
        <translation>在线设备优先</translation>
    </message>
    <message>
        <source>Label sort</source>
        <translation>设备标签优先</translation>
    </message>
</context>
<context>
    <name>DlgDistributionNetwork</name>
    <message>
        <source>Generate QR Code</source>
        <translation>生成二维码</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>取消</translation>
    </message>
    <message>
        <source>Only supports 2.4G WIFI</source>
        <translation>仅支持 2.4G Wi-Fi</translation>
    </message>
    <message>
        <source>Scanning Distribution Network</source>
        <translation>扫码配网</translation>
    </message>
    <message>
        <source>Wifi name</source>
        <translation>Wi-Fi 名称</translation>
    </message>
    <message>
        <source>Wifi password</source>
        <translation>Wi-Fi 密码</translation>
    </message>
    <message>
        <source>Wife name is empty</source>
        <translation>Wi-Fi 名称不能为空</translation>
    </message>
    <message>
        <source>Wifi password is empty</source>
        <translation>Wi-Fi 密码不能为空</translation>
    </message>
</context>
<context>
    <name>FmNoItems</name>
    <message>
        <source>You have not add polling task</source>
        <translation>您还没有添加轮巡任务</translation>
    </message>
    <message>
        <source>Add</source>
        <translation>添加</translation>
    </message>
</context>
<context>
    <name>HomeTabWidget</name>
    <message>
        <source>组织</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>轮巡</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>关注</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>我的关注</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>足迹</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>PopupDeviceFeature</name>
    <message>
        <source>View Playback</source>
        <translation>查看回放</translation>
    </message>
    <message>
        <source>Follow Device</source>
        <translation>关注设备</translation>
    </message>
    <message>
        <source>Remove device</source>
        <translation>移除设备</translation>
    </message>
    <message>
        <source>Configure coordinates</source>
        <translation>配置坐标</translation>
    </message>
    <message>
        <source>Offline alarm</source>
        <translation>离线告警</translation>
    </message>
    <message>
        <source>Add alarm</source>
        <translation>添加告警</translation>
    </message>
    <message>
        <source>Device Setting</source>
        <translation>设备设置</translation>
    </message>
    <message>
        <source>Alarm Subscribe</source>
        <translation>告警订阅</translation>
    </message>
    <message>
        <source>Device Label</source>
        <translation>设备标签</translation>
    </message>
    <message>
        <source>Setting</source>
        <translation>设置</translation>
    </message>
    <message>
        <source>Unfollow device</source>
        <translation>取消关注</translation>
    </message>
    <message>
        <source>Follow device</source>
        <translation>关注设备</translation>
    </message>
    <message>
        <source>Modify offline alarm</source>
        <translation>调整离线告警</translation>
    </message>
    <message>
        <source>Add offline alarm</source>
        <translation>添加离线告警</translation>
    </message>
    <message>
        <source>Device Following...</source>
        <translation>设置中...</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>Are You Sure To Remove Device?</source>
        <translation>确认要删除设备吗？</translation>
    </message>
    <message>
        <source>Removing...</source>
        <translation>移除中...</translation>
    </message>
    <message>
        <source>The change could not be saved, please try again</source>
        <translation>保存失败，请重试</translation>
    </message>
    <message>
        <source>The device could not be removed, please try again</source>
        <translation>移除设备失败，请重试</translation>
    </message>
</context>
<context>
    <name>PopupDeviceLabelFeature</name>
    <message>
        <source>Only the labels created by the current level organization can be canceled, and the labels of other organizations cannot be canceled</source>
        <translation>只能取消本级组织创建的标签，其他组织的标签不可取消</translation>
    </message>
    <message>
        <source>Use up to %1 labels</source>
        <translation>最多使用%1个标签</translation>
    </message>
    <message>
        <source>Use up to %1 labels per device</source>
        <translation>每台设备最多使用%1个标签</translation>
    </message>
    <message>
        <source>The labels could not be loaded</source>
        <translation>标签加载失败</translation>
    </message>
    <message>
        <source>Data loading...</source>
        <translation>数据加载中...</translation>
    </message>
</context>
<context>
    <name>PopupDeviceListFeature</name>
    <message>
        <source>Reload Device List</source>
        <translation>重新加载设备列表</translation>
    </message>
    <message>
        <source>Configure coordinates</source>
        <translation>配置坐标</translation>
    </message>
</context>
<context>
    <name>PopupDeviceSortFeature</name>
    <message>
        <source>默认排序</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>在线设备优先</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>设备标签优先</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>PopupFollowFeature</name>
    <message>
        <source>Add Group</source>
        <translation>添加分组</translation>
    </message>
    <message>
        <source>Play Group</source>
        <translation>播放该分组</translation>
    </message>
    <message>
        <source>Manage Device</source>
        <translation>设备管理</translation>
    </message>
</context>
<context>
    <name>PopupMessageBox</name>
    <message>
        <source>Are You Sure To Remove Device?</source>
        <translation>确认要删除设备吗？</translation>
    </message>
    <message>
        <source>PopupMessageBox</source>
        <translation>确认删除设备</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>取消</translation>
    </message>
    <message>
        <source>OK </source>
        <translation>确定</translation>
    </message>
</context>
<context>
    <name>PopupPollingFeature</name>
    <message>
        <source>Polling in group</source>
        <translation>组内轮巡</translation>
    </message>
    <message>
        <source>Modify polling</source>
        <translation>修改轮巡</translation>
    </message>
    <message>
        <source>Delete polling</source>
        <translation>删除轮巡</translation>
    </message>
    <message>
        <source>On line polling</source>
        <translation>在线设备轮巡</translation>
    </message>
    <message>
        <source>None of the cameras can be polled now</source>
        <translation>当前没有可轮巡的摄像机</translation>
    </message>
    <message>
        <source>Task not end,Please try again later</source>
        <translation>任务尚未结束，请稍后再试</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan and start a new Loop plan?</source>
        <translation>是否停止当前轮巡计划并开始新的轮巡计划？</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan task and delete the Loop plan?</source>
        <translation>是否停止当前轮巡任务并删除该轮巡计划？</translation>
    </message>
    <message>
        <source>Delete poll</source>
        <translation>删除轮巡</translation>
    </message>
    <message>
        <source>Whether to delete the Loop plan?</source>
        <translation>是否删除该轮巡计划？</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan task and modify the Loop plan?</source>
        <translation>是否停止当前轮巡任务并修改该轮巡计划？</translation>
    </message>
    <message>
        <source>The polling task could not be deleted, please try again</source>
        <translation>删除轮巡失败，请重试</translation>
    </message>
    <message>
        <source>Deleting…</source>
        <translation>正在删除…</translation>
    </message>
</context>
<context>
    <name>PopupStoreFeature</name>
    <message>
        <source>Reload StoreInfo</source>
        <translation>重新加载组织信息</translation>
    </message>
    <message>
        <source>Configure coordinates</source>
        <translation>配置坐标</translation>
    </message>
    <message>
        <source>Show OnlineDeviceFirst</source>
        <translation>设备排序</translation>
    </message>
    <message>
        <source>One Key Poll</source>
        <translation>一键轮巡</translation>
    </message>
    <message>
        <source>Device Label</source>
        <translation>设备标签</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan and start a new Loop plan?</source>
        <translation>是否停止当前轮巡计划并开始新的轮巡计划？</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>No device in current store, cannot poll.</source>
        <translation>当前组织下没有设备，无法轮巡。</translation>
    </message>
    <message>
        <source>Add poll failed, please try again.</source>
        <translation>添加轮巡失败，请重试。</translation>
    </message>
    <message>
        <source>The device in current store were added to poll success, please check in poll page.</source>
        <translation>当前组织的设备已添加到轮巡，请在轮巡页面查看。</translation>
    </message>
    <message>
        <source>Start polling the devices in current store.</source>
        <translation>开始轮巡当前组织的设备。</translation>
    </message>
    <message>
        <source>Connect a camera to Wi-Fi</source>
        <translation>扫码配网</translation>
    </message>
</context>
<context>
    <name>StoreDelegateBase</name>
    <message>
        <source>too many devices in the organization, only %1 devices can be displayed at this level,If you need to view devices, please search for them.Thank you for your understanding</source>
        <translation>该组织设备过多，本级最多显示 %1 台设备。如需查看其他设备，请使用搜索，感谢您的理解</translation>
    </message>
</context>
<context>
    <name>StoreNodes</name>
    <message>
        <source>The service does not respond. Please try again later.</source>
        <translation>服务无响应，请稍后重试。</translation>
    </message>
</context>
<context>
    <name>WgtDeviceLabel</name>
    <message>
        <source>Use up to %1 labels device</source>
        <translation>每台设备最多使用%1个标签</translation>
    </message>
    <message>
        <source>Currently up to %1 labels are used</source>
        <translation>目前最多使用%1个标签</translation>
    </message>
    <message>
        <source>Current name used, Please re-enter</source>
        <translation>当前名称已使用，请重新输入</translation>
    </message>
    <message>
        <source>Select up to %1 devices</source>
        <translation>最多可选择%1台设备</translation>
    </message>
    <message>
        <source>农村用户</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>沿街商铺</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>社区</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>乡村公共场所</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>标签类型</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>选择设备</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>设备标签</source>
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
        <source>custom label</source>
        <translation>自定义标签</translation>
    </message>
    <message>
        <source>Please enter a custom theme</source>
        <translation>请输入自定义名称</translation>
    </message>
    <message>
        <source>Determine</source>
        <translation>确定</translation>
    </message>
    <message>
        <source>cancel</source>
        <translation>取消</translation>
    </message>
    <message>
        <source>+ 添加</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>已选设备</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>- 删除</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Are you sure to delete this tag?</source>
        <translation>确定删除该标签？</translation>
    </message>
    <message>
        <source>confirm</source>
        <translation>确定</translation>
    </message>
    <message>
        <source>The change could not be saved, please try again</source>
        <translation>保存失败，请重试</translation>
    </message>
</context>
<context>
    <name>WgtFollowMune</name>
    <message>
        <source>Unfollow device</source>
        <translation>取消关注</translation>
    </message>
    <message>
        <source>Device UnFollowing...</source>
        <translation>取消关注中...</translation>
    </message>
    <message>
        <source>The change could not be saved, please try again</source>
        <translation>保存失败，请重试</translation>
    </message>
</context>
<context>
    <name>WgtHistory</name>
    <message>
        <source>No play record yet</source>
        <translation>还没有播放记录</translation>
    </message>
</context>
<context>
    <name>WgtPollTask</name>
    <message>
        <source>Data loading...</source>
        <translation>数据加载中...</translation>
    </message>
    <message>
        <source>The polling task could not be loaded, please try again</source>
        <translation>轮巡任务加载失败，请重试</translation>
    </message>
    <message>
        <source>Add poll failed, please try again</source>
        <translation>添加轮巡失败，请重试</translation>
    </message>
    <message>
        <source>Change poll failed, please try again</source>
        <translation>修改轮巡失败，请重试</translation>
    </message>
    <message>
        <source>name is null, You must enter a name</source>
        <translation>请输入轮巡主题</translation>
    </message>
    <message>
        <source>poll task name already used, You need to reenter a name, Or directly modify the poll</source>
        <translation>轮巡主题已存在，请重新输入，或直接修改该轮巡</translation>
    </message>
    <message>
        <source>poll task name already used, You need to reenter a name.</source>
        <translation>轮巡主题已存在，请重新输入</translation>
    </message>
    <message>
        <source>No device add, You must add at least one device</source>
        <translation>请至少添加一个设备</translation>
    </message>
    <message>
        <source>Data save...</source>
        <translation>数据保存中...</translation>
    </message>
    <message>
        <source>Add poll success</source>
        <translation>添加轮巡成功</translation>
    </message>
    <message>
        <source>Change poll success</source>
        <translation>修改轮巡成功</translation>
    </message>
    <message>
        <source>添加轮巡</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please enter a theme</source>
        <translation>请输入轮巡主题</translation>
    </message>
    <message>
        <source>轮巡主题</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>选择设备</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>取消</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>确认</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>待轮巡设备</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>+ 添加</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>全选</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>已选设备</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>- 删除</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Select up to %1 devices</source>
        <translation>最多可选择%1台设备</translation>
    </message>
</context>
<context>
    <name>WgtPollingTask</name>
    <message>
        <source>You haven&apos;t configured a Loop plan yet!</source>
        <translation>您还没有配置轮巡计划！</translation>
    </message>
    <message>
        <source>Add polling</source>
        <translation>添加轮巡</translation>
    </message>
    <message>
        <source>Sensor and non mobile channel equipment rounds are not supported.</source>
        <translation>暂不支持传感器及非移动渠道设备的轮巡。</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan and configure a new one?</source>
        <translation>是否停止当前轮巡计划并配置新的计划？</translation>
    </message>
</context>
<context>
    <name>WgtSelectOrganization</name>
    <message>
        <source>请输入关键词</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>搜索</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>searching...</source>
        <translation>搜索中...</translation>
    </message>
</context>
</TS>
