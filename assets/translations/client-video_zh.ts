<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>DialogPanel</name>
    <message>
        <source>Cancel</source>
        <translation>取消</translation>
    </message>
</context>
<context>
    <name>LayoutEditor</name>
    <message>
        <source>Custom layout</source>
        <translation>自定义分屏</translation>
    </message>
    <message>
        <source>Save</source>
        <translation>保存</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>名称</translation>
    </message>
    <message>
        <source>Rows</source>
        <translation>行数</translation>
    </message>
    <message>
        <source>Columns</source>
        <translation>列数</translation>
    </message>
    <message>
        <source>Drag over cells to merge them. Click a merged window to split it.</source>
        <translation>拖动鼠标合并单元格，单击已合并的窗口可将其拆分。</translation>
    </message>
    <message>
        <source>Windows: %1</source>
        <translation>窗口数：%1</translation>
    </message>
    <message>
        <source>Enter a name for the layout</source>
        <translation>请输入布局名称</translation>
    </message>
    <message>
        <source>The layout could not be saved</source>
        <translation>布局保存失败</translation>
    </message>
</context>
<context>
    <name>LayoutTile</name>
    <message>
        <source>New layout</source>
        <translation>新建布局</translation>
    </message>
</context>
<context>
    <name>PopupVideoFeature</name>
    <message>
        <source>Stop</source>
        <translation>停止</translation>
    </message>
    <message>
        <source>Full screen</source>
        <translation>全屏</translation>
    </message>
    <message>
        <source>Turn off sound</source>
        <translation>关闭声音</translation>
    </message>
    <message>
        <source>Setting</source>
        <translation>设置</translation>
    </message>
    <message>
        <source>Turn on voice</source>
        <translation>打开声音</translation>
    </message>
    <message>
        <source>Turn off voice</source>
        <translation>关闭声音</translation>
    </message>
    <message>
        <source>Exist full screen</source>
        <translation>退出全屏</translation>
    </message>
</context>
<context>
    <name>ProxyCheckDownloadStatus</name>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>Exit playback will terminate the download task, are you sure to continue?</source>
        <translation>退出回放将终止下载任务，确定要继续吗？</translation>
    </message>
</context>
<context>
    <name>VideoCover</name>
    <message>
        <source>Retry</source>
        <translation>重试</translation>
    </message>
</context>
<context>
    <name>WgtSplitCustomScreenMode</name>
    <message>
        <source>Standard layouts</source>
        <translation>标准分屏</translation>
    </message>
    <message>
        <source>Custom layouts</source>
        <translation>自定义分屏</translation>
    </message>
    <message>
        <source>Edit</source>
        <translation>编辑</translation>
    </message>
    <message>
        <source>Delete</source>
        <translation>删除</translation>
    </message>
    <message>
        <source>Layout %1</source>
        <translation>布局%1</translation>
    </message>
    <message>
        <source>Delete the layout &quot;%1&quot;?</source>
        <translation>确定删除布局“%1”吗？</translation>
    </message>
    <message>
        <source>Delete layout</source>
        <translation>删除布局</translation>
    </message>
    <message>
        <source>The layout could not be deleted</source>
        <translation>布局删除失败</translation>
    </message>
</context>
<context>
    <name>WgtVideoArea</name>
    <message>
        <source>The snapshot could not be saved</source>
        <translation>截图保存失败</translation>
    </message>
</context>
<context>
    <name>WgtVideoDownload</name>
    <message>
        <source>Download recording</source>
        <translation>下载录像</translation>
    </message>
    <message>
        <source>Download</source>
        <translation>下载</translation>
    </message>
    <message>
        <source>Browse…</source>
        <translation>浏览…</translation>
    </message>
    <message>
        <source>Start time</source>
        <translation>开始时间</translation>
    </message>
    <message>
        <source>End time</source>
        <translation>结束时间</translation>
    </message>
    <message>
        <source>Save to</source>
        <translation>保存到</translation>
    </message>
    <message>
        <source>Up to 4 hours, in the time zone of the device</source>
        <translation>最长4小时，以设备所在时区为准</translation>
    </message>
    <message>
        <source>The start must be before the end</source>
        <translation>开始时间必须早于结束时间</translation>
    </message>
    <message>
        <source>The period must not exceed 4 hours</source>
        <translation>时间段不能超过4小时</translation>
    </message>
    <message>
        <source>The end must not be in the future</source>
        <translation>结束时间不能晚于当前时间</translation>
    </message>
    <message>
        <source>Files cannot be saved to this folder</source>
        <translation>无法保存到该文件夹</translation>
    </message>
    <message>
        <source>No device is being played back</source>
        <translation>当前没有正在回放的设备</translation>
    </message>
</context>
<context>
    <name>WgtVideoItem</name>
    <message>
        <source>Reconnecting…</source>
        <translation>正在重连…</translation>
    </message>
    <message>
        <source>Buffering…</source>
        <translation>正在缓冲…</translation>
    </message>
    <message>
        <source>Loading…</source>
        <translation>正在加载…</translation>
    </message>
    <message>
        <source>Double-click a device or drag it here</source>
        <translation>双击设备或将设备拖到此处</translation>
    </message>
    <message>
        <source>Playback has ended</source>
        <translation>回放已结束</translation>
    </message>
    <message>
        <source>Latitude %1, longitude %2</source>
        <translation>纬度 %1，经度 %2</translation>
    </message>
</context>
</TS>
