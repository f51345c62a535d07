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
    <name>DownloadRequest</name>
    <message>
        <source>Download failed, user does not have this permission</source>
        <translation>下载失败，用户无该权限</translation>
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
    <name>WgtAlreadySave</name>
    <message>
        <source>Saved successfully</source>
        <translation>已保存到本地相册</translation>
    </message>
    <message>
        <source>Open</source>
        <translation>打开</translation>
    </message>
</context>
<context>
    <name>WgtDownloadAlreadySave</name>
    <message>
        <source>Video saved to local album</source>
        <translation>已保存到本地相册</translation>
    </message>
    <message>
        <source>Open</source>
        <translation>打开</translation>
    </message>
</context>
<context>
    <name>WgtFocusZoom</name>
    <message>
        <source>变焦</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>聚焦</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>复位</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtPlaybackControl</name>
    <message>
        <source>时间轴缩放</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Date Selection</source>
        <translation>日期选择</translation>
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
        <source>The connection was lost, and the talk has ended</source>
        <translation>连接已中断，对讲已结束</translation>
    </message>
    <message>
        <source>The recording has ended: the disk is full or cannot be written</source>
        <translation>录像已停止：磁盘已满或无法写入</translation>
    </message>
    <message>
        <source>The recording could not be saved</source>
        <translation>录像保存失败</translation>
    </message>
    <message>
        <source>No video was recorded</source>
        <translation>未录到任何视频</translation>
    </message>
    <message>
        <source>The snapshot could not be saved</source>
        <translation>截图保存失败</translation>
    </message>
    <message>
        <source>The events of this day could not be loaded</source>
        <translation>当天的事件加载失败</translation>
    </message>
</context>
<context>
    <name>WgtVideoControl</name>
    <message>
        <source>HD</source>
        <translation>高清</translation>
    </message>
    <message>
        <source>清晰度</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Live</source>
        <translation>直播</translation>
    </message>
    <message>
        <source>Playback</source>
        <translation>回放</translation>
    </message>
    <message>
        <source>Polling Internal</source>
        <translation>时间间隔</translation>
    </message>
    <message>
        <source>Pause Polling</source>
        <translation>暂停轮巡</translation>
    </message>
    <message>
        <source>Pause poll</source>
        <translation>暂停轮巡</translation>
    </message>
    <message>
        <source>Continue poll</source>
        <translation>继续轮巡</translation>
    </message>
    <message>
        <source>Previous  page</source>
        <translation>上一屏</translation>
    </message>
    <message>
        <source>Next page</source>
        <translation>下一屏</translation>
    </message>
    <message>
        <source>停止</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>暂停</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Replay</source>
        <translation>重播</translation>
    </message>
    <message>
        <source>截图</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>录像</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>音量</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>对讲</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>下载</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>告警</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>智能</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>调焦</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>销控</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>云台</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>更多</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>1x</source>
        <translation>1x</translation>
    </message>
    <message>
        <source>Cloud playback</source>
        <translation>云端</translation>
    </message>
    <message>
        <source>Stop Polling</source>
        <translation>退出轮巡</translation>
    </message>
    <message>
        <source>Stop All</source>
        <translation>全部停止</translation>
    </message>
    <message>
        <source>全屏</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>切换分屏</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Switch success.</source>
        <translation>切换成功。</translation>
    </message>
    <message>
        <source>The quality could not be changed, please try again</source>
        <translation>清晰度切换失败，请重试</translation>
    </message>
    <message>
        <source>Please select a device one the left</source>
        <translation>请在左侧选择设备进行查看</translation>
    </message>
    <message>
        <source>Pause</source>
        <translation>暂停</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>Downloading, please record later</source>
        <translation>正在下载中，请稍后录制</translation>
    </message>
    <message>
        <source>Record at least %1 seconds</source>
        <translation>视频录制最短时间为%1秒钟</translation>
    </message>
    <message>
        <source>Recording, please download later</source>
        <translation>正在录制中，请稍后下载</translation>
    </message>
    <message>
        <source>hasYuncun is false order it first</source>
        <translation>云存套餐已到期，请先订购云存套餐</translation>
    </message>
    <message>
        <source>Alarm has been stopped</source>
        <translation>已经触发消控</translation>
    </message>
    <message>
        <source>Alarm stop failed</source>
        <translation>触发消控失败</translation>
    </message>
    <message>
        <source>The poll task is in process,are you sure to stop current task.</source>
        <translation>轮巡任务进行中，您确定要停止当前任务？</translation>
    </message>
    <message>
        <source>%1s</source>
        <translation>%1s</translation>
    </message>
    <message>
        <source>No microphone was found</source>
        <translation>未检测到麦克风</translation>
    </message>
    <message>
        <source>Talk could not be started. The camera may be busy</source>
        <translation>无法开始对讲，设备可能正忙</translation>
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
        <source>Up to %1 hours, in the time zone of the device</source>
        <translation>最长%1小时，以设备所在时区为准</translation>
    </message>
    <message>
        <source>The start must be before the end</source>
        <translation>开始时间必须早于结束时间</translation>
    </message>
    <message>
        <source>The period must not exceed %1 hours</source>
        <translation>时间段不能超过%1小时</translation>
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
    <message>
        <source>Waiting until the cloud has this recording…</source>
        <translation>云端还没有这段录像，正在等待…</translation>
    </message>
</context>
</TS>
