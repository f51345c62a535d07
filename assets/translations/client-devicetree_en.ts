<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>DelegateFollow</name>
    <message>
        <source>List Mode</source>
        <translation>List view</translation>
    </message>
    <message>
        <source>Card Mode</source>
        <translation>Card view</translation>
    </message>
</context>
<context>
    <name>DelegateStore</name>
    <message>
        <source>Default sort</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Online sort</source>
        <translation>Online devices first</translation>
    </message>
    <message>
        <source>Label sort</source>
        <translation>Sort by label</translation>
    </message>
</context>
<context>
    <name>DlgDistributionNetwork</name>
    <message>
        <source>Generate QR Code</source>
        <translation>Show QR code</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Only supports 2.4G WIFI</source>
        <translation>Only 2.4 GHz Wi-Fi is supported</translation>
    </message>
    <message>
        <source>Scanning Distribution Network</source>
        <translation>Connect a camera to Wi-Fi</translation>
    </message>
    <message>
        <source>Wifi name</source>
        <translation>Wi-Fi name</translation>
    </message>
    <message>
        <source>Wifi password</source>
        <translation>Wi-Fi password</translation>
    </message>
    <message>
        <source>Wife name is empty</source>
        <translation>The Wi-Fi name is empty</translation>
    </message>
    <message>
        <source>Wifi password is empty</source>
        <translation>The Wi-Fi password is empty</translation>
    </message>
</context>
<context>
    <name>FmNoItems</name>
    <message>
        <source>You have not add polling task</source>
        <translation>You have no polling plan yet</translation>
    </message>
    <message>
        <source>Add</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>HomeTabWidget</name>
    <message>
        <source>组织</source>
        <translation>Cameras</translation>
    </message>
    <message>
        <source>轮巡</source>
        <translation>Polling</translation>
    </message>
    <message>
        <source>关注</source>
        <translation>Followed</translation>
    </message>
    <message>
        <source>我的关注</source>
        <translation>Cameras that I follow</translation>
    </message>
    <message>
        <source>足迹</source>
        <translation>History</translation>
    </message>
</context>
<context>
    <name>PopupDeviceFeature</name>
    <message>
        <source>View Playback</source>
        <translation>View playback</translation>
    </message>
    <message>
        <source>Follow Device</source>
        <translation>Follow device</translation>
    </message>
    <message>
        <source>Remove device</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Configure coordinates</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Offline alarm</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Add alarm</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Device Setting</source>
        <translation>Device settings</translation>
    </message>
    <message>
        <source>Alarm Subscribe</source>
        <translation>Subscribe to alarms</translation>
    </message>
    <message>
        <source>Device Label</source>
        <translation>Device labels</translation>
    </message>
    <message>
        <source>Setting</source>
        <translation>Settings</translation>
    </message>
    <message>
        <source>Unfollow device</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Follow device</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Modify offline alarm</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Add offline alarm</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Device Following...</source>
        <translation>Saving…</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>Please confirm</translation>
    </message>
    <message>
        <source>Are You Sure To Remove Device?</source>
        <translation>Do you want to remove this device?</translation>
    </message>
    <message>
        <source>Removing...</source>
        <translation>Removing…</translation>
    </message>
    <message>
        <source>The change could not be saved, please try again</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The device could not be removed, please try again</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>PopupDeviceLabelFeature</name>
    <message>
        <source>Only the labels created by the current level organization can be canceled, and the labels of other organizations cannot be canceled</source>
        <translation>Only labels that your own organisation has created can be removed</translation>
    </message>
    <message>
        <source>Use up to %1 labels</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Use up to %1 labels per device</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The labels could not be loaded</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Data loading...</source>
        <translation>Loading…</translation>
    </message>
</context>
<context>
    <name>PopupDeviceListFeature</name>
    <message>
        <source>Reload Device List</source>
        <translation>Reload device list</translation>
    </message>
    <message>
        <source>Configure coordinates</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>PopupDeviceSortFeature</name>
    <message>
        <source>默认排序</source>
        <translation>Default order</translation>
    </message>
    <message>
        <source>在线设备优先</source>
        <translation>Online devices first</translation>
    </message>
    <message>
        <source>设备标签优先</source>
        <translation>Labelled devices first</translation>
    </message>
</context>
<context>
    <name>PopupFollowFeature</name>
    <message>
        <source>Add Group</source>
        <translation>Add group</translation>
    </message>
    <message>
        <source>Play Group</source>
        <translation>Play the group</translation>
    </message>
    <message>
        <source>Manage Device</source>
        <translation>Devices</translation>
    </message>
</context>
<context>
    <name>PopupMessageBox</name>
    <message>
        <source>Are You Sure To Remove Device?</source>
        <translation>Do you want to remove this device?</translation>
    </message>
    <message>
        <source>PopupMessageBox</source>
        <translation>Remove device</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>OK </source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>PopupPollingFeature</name>
    <message>
        <source>Polling in group</source>
        <translation>Poll all cameras</translation>
    </message>
    <message>
        <source>Modify polling</source>
        <translation>Edit plan</translation>
    </message>
    <message>
        <source>Delete polling</source>
        <translation>Delete plan</translation>
    </message>
    <message>
        <source>On line polling</source>
        <translation>Poll online cameras</translation>
    </message>
    <message>
        <source>None of the cameras can be polled now</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Task not end,Please try again later</source>
        <translation>The cameras are still switching. Please try again later.</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan and start a new Loop plan?</source>
        <translation>Stop the running polling plan and start a new one?</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan task and delete the Loop plan?</source>
        <translation>Stop the running polling plan and delete this one?</translation>
    </message>
    <message>
        <source>Delete poll</source>
        <translation>Delete plan</translation>
    </message>
    <message>
        <source>Whether to delete the Loop plan?</source>
        <translation>Delete this polling plan?</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan task and modify the Loop plan?</source>
        <translation>Stop the running polling plan and edit this one?</translation>
    </message>
    <message>
        <source>The polling task could not be deleted, please try again</source>
        <translation>The polling plan could not be deleted, please try again</translation>
    </message>
    <message>
        <source>Deleting…</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>PopupStoreFeature</name>
    <message>
        <source>Reload StoreInfo</source>
        <translation>Reload branch</translation>
    </message>
    <message>
        <source>Configure coordinates</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Show OnlineDeviceFirst</source>
        <translation>Sort devices</translation>
    </message>
    <message>
        <source>One Key Poll</source>
        <translation>Poll this branch</translation>
    </message>
    <message>
        <source>Device Label</source>
        <translation>Device labels</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan and start a new Loop plan?</source>
        <translation>Stop the running polling plan and start a new one?</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>No device in current store, cannot poll.</source>
        <translation>This branch has no cameras of its own to poll.</translation>
    </message>
    <message>
        <source>Add poll failed, please try again.</source>
        <translation>The polling plan could not be saved. Please try again.</translation>
    </message>
    <message>
        <source>The device in current store were added to poll success, please check in poll page.</source>
        <translation>The cameras of this branch are now a plan on the polling page.</translation>
    </message>
    <message>
        <source>Start polling the devices in current store.</source>
        <translation>Polling of this branch&apos;s cameras is about to start.</translation>
    </message>
    <message>
        <source>Connect a camera to Wi-Fi</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>StoreDelegateBase</name>
    <message>
        <source>too many devices in the organization, only %1 devices can be displayed at this level,If you need to view devices, please search for them.Thank you for your understanding</source>
        <translation>This branch has too many devices: only %1 are listed. Please search for the others.</translation>
    </message>
</context>
<context>
    <name>StoreNodes</name>
    <message>
        <source>The service does not respond. Please try again later.</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtDeviceLabel</name>
    <message>
        <source>Use up to %1 labels device</source>
        <translation>Use up to %1 labels per device</translation>
    </message>
    <message>
        <source>Currently up to %1 labels are used</source>
        <translation>There can be at most %1 labels</translation>
    </message>
    <message>
        <source>Current name used, Please re-enter</source>
        <translation>This name is taken. Please choose another.</translation>
    </message>
    <message>
        <source>Select up to %1 devices</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>农村用户</source>
        <translation>Rural user</translation>
    </message>
    <message>
        <source>沿街商铺</source>
        <translation>Street shop</translation>
    </message>
    <message>
        <source>社区</source>
        <translation>Community</translation>
    </message>
    <message>
        <source>乡村公共场所</source>
        <translation>Village public place</translation>
    </message>
    <message>
        <source>标签类型</source>
        <translation>Labels</translation>
    </message>
    <message>
        <source>选择设备</source>
        <translation>Devices</translation>
    </message>
    <message>
        <source>设备标签</source>
        <translation>Device labels</translation>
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
        <source>custom label</source>
        <translation>New label</translation>
    </message>
    <message>
        <source>Please enter a custom theme</source>
        <translation>Name of the label</translation>
    </message>
    <message>
        <source>Determine</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>cancel</source>
        <translation>Cancel</translation>
    </message>
    <message>
        <source>+ 添加</source>
        <translation>+ Add</translation>
    </message>
    <message>
        <source>已选设备</source>
        <translation>Selected devices</translation>
    </message>
    <message>
        <source>- 删除</source>
        <translation>− Remove</translation>
    </message>
    <message>
        <source>Are you sure to delete this tag?</source>
        <translation>Delete this label?</translation>
    </message>
    <message>
        <source>confirm</source>
        <translation>Delete</translation>
    </message>
    <message>
        <source>The change could not be saved, please try again</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtFollowMune</name>
    <message>
        <source>Unfollow device</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Device UnFollowing...</source>
        <translation>Unfollowing…</translation>
    </message>
    <message>
        <source>The change could not be saved, please try again</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtHistory</name>
    <message>
        <source>No play record yet</source>
        <translation>Nothing played yet</translation>
    </message>
</context>
<context>
    <name>WgtPollTask</name>
    <message>
        <source>Data loading...</source>
        <translation>Loading…</translation>
    </message>
    <message>
        <source>The polling task could not be loaded, please try again</source>
        <translation>The polling plan could not be loaded, please try again</translation>
    </message>
    <message>
        <source>Add poll failed, please try again</source>
        <translation>The polling plan could not be added, please try again</translation>
    </message>
    <message>
        <source>Change poll failed, please try again</source>
        <translation>The polling plan could not be changed, please try again</translation>
    </message>
    <message>
        <source>name is null, You must enter a name</source>
        <translation>Please enter a name</translation>
    </message>
    <message>
        <source>poll task name already used, You need to reenter a name, Or directly modify the poll</source>
        <translation>This name is in use. Enter another one, or edit that plan.</translation>
    </message>
    <message>
        <source>poll task name already used, You need to reenter a name.</source>
        <translation>This name is in use. Please enter another one.</translation>
    </message>
    <message>
        <source>No device add, You must add at least one device</source>
        <translation>Please add at least one device</translation>
    </message>
    <message>
        <source>Data save...</source>
        <translation>Saving…</translation>
    </message>
    <message>
        <source>Add poll success</source>
        <translation>The polling plan has been added</translation>
    </message>
    <message>
        <source>Change poll success</source>
        <translation>The polling plan has been changed</translation>
    </message>
    <message>
        <source>添加轮巡</source>
        <translation>New polling plan</translation>
    </message>
    <message>
        <source>Please enter a theme</source>
        <translation>Please enter a name</translation>
    </message>
    <message>
        <source>轮巡主题</source>
        <translation>Name</translation>
    </message>
    <message>
        <source>选择设备</source>
        <translation>Devices</translation>
    </message>
    <message>
        <source>取消</source>
        <translation>Cancel</translation>
    </message>
    <message>
        <source>确认</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>待轮巡设备</source>
        <translation>Available devices</translation>
    </message>
    <message>
        <source>+ 添加</source>
        <translation>+ Add</translation>
    </message>
    <message>
        <source>全选</source>
        <translation>Select all</translation>
    </message>
    <message>
        <source>已选设备</source>
        <translation>Selected devices</translation>
    </message>
    <message>
        <source>- 删除</source>
        <translation>- Remove</translation>
    </message>
    <message>
        <source>Select up to %1 devices</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtPollingTask</name>
    <message>
        <source>You haven&apos;t configured a Loop plan yet!</source>
        <translation>You have no polling plan yet</translation>
    </message>
    <message>
        <source>Add polling</source>
        <translation>Add a plan</translation>
    </message>
    <message>
        <source>Sensor and non mobile channel equipment rounds are not supported.</source>
        <translation>Sensors and devices outside the mobile channel cannot be polled.</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>Whether to stop the current Loop plan and configure a new one?</source>
        <translation>Stop the running polling plan and set up a new one?</translation>
    </message>
</context>
<context>
    <name>WgtSelectOrganization</name>
    <message>
        <source>请输入关键词</source>
        <translation>Camera or branch</translation>
    </message>
    <message>
        <source>搜索</source>
        <translation>Search</translation>
    </message>
    <message>
        <source>searching...</source>
        <translation>Searching…</translation>
    </message>
</context>
</TS>
