<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>DialogPanel</name>
    <message>
        <source>Cancel</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>DownloadRequest</name>
    <message>
        <source>Download failed, user does not have this permission</source>
        <translation>You do not have permission to download recordings</translation>
    </message>
</context>
<context>
    <name>LayoutEditor</name>
    <message>
        <source>Custom layout</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Save</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Name</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Rows</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Columns</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Drag over cells to merge them. Click a merged window to split it.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Windows: %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Enter a name for the layout</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The layout could not be saved</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>LayoutTile</name>
    <message>
        <source>New layout</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>PopupVideoFeature</name>
    <message>
        <source>Stop</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Full screen</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Turn off sound</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Setting</source>
        <translation>Settings</translation>
    </message>
    <message>
        <source>Turn on voice</source>
        <translation>Turn on sound</translation>
    </message>
    <message>
        <source>Turn off voice</source>
        <translation>Turn off sound</translation>
    </message>
    <message>
        <source>Exist full screen</source>
        <translation>Exit full screen</translation>
    </message>
</context>
<context>
    <name>ProxyCheckDownloadStatus</name>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>Exit playback will terminate the download task, are you sure to continue?</source>
        <translation>Leaving playback ends the download. Do you want to continue?</translation>
    </message>
</context>
<context>
    <name>VideoCover</name>
    <message>
        <source>Retry</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtAlreadySave</name>
    <message>
        <source>Saved successfully</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Open</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtDownloadAlreadySave</name>
    <message>
        <source>Video saved to local album</source>
        <translation>Exported to local album</translation>
    </message>
    <message>
        <source>Open</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtFocusZoom</name>
    <message>
        <source>变焦</source>
        <translation>Zoom</translation>
    </message>
    <message>
        <source>聚焦</source>
        <translation>Focus</translation>
    </message>
    <message>
        <source>复位</source>
        <translation>Reset</translation>
    </message>
</context>
<context>
    <name>WgtPlaybackControl</name>
    <message>
        <source>时间轴缩放</source>
        <translation>Timeline zoom</translation>
    </message>
    <message>
        <source>Date Selection</source>
        <translation>Choose a date</translation>
    </message>
</context>
<context>
    <name>WgtSplitCustomScreenMode</name>
    <message>
        <source>Standard layouts</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Custom layouts</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Edit</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Delete</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Layout %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Delete the layout &quot;%1&quot;?</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Delete layout</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The layout could not be deleted</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtVideoArea</name>
    <message>
        <source>The connection was lost, and the talk has ended</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The recording has ended: the disk is full or cannot be written</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The recording could not be saved</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>No video was recorded</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The snapshot could not be saved</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The events of this day could not be loaded</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtVideoControl</name>
    <message>
        <source>HD</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>清晰度</source>
        <translation>Picture quality</translation>
    </message>
    <message>
        <source>Live</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Playback</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Polling Internal</source>
        <translation>Interval</translation>
    </message>
    <message>
        <source>Pause Polling</source>
        <translation>Pause</translation>
    </message>
    <message>
        <source>Pause poll</source>
        <translation>Pause</translation>
    </message>
    <message>
        <source>Continue poll</source>
        <translation>Continue</translation>
    </message>
    <message>
        <source>Previous  page</source>
        <translation>Previous</translation>
    </message>
    <message>
        <source>Next page</source>
        <translation>Next</translation>
    </message>
    <message>
        <source>停止</source>
        <translation>Stop</translation>
    </message>
    <message>
        <source>暂停</source>
        <translation>Pause</translation>
    </message>
    <message>
        <source>Replay</source>
        <translation>Resume</translation>
    </message>
    <message>
        <source>截图</source>
        <translation>Snapshot</translation>
    </message>
    <message>
        <source>录像</source>
        <translation>Record</translation>
    </message>
    <message>
        <source>音量</source>
        <translation>Volume</translation>
    </message>
    <message>
        <source>对讲</source>
        <translation>Talk</translation>
    </message>
    <message>
        <source>下载</source>
        <translation>Download</translation>
    </message>
    <message>
        <source>告警</source>
        <translation>Alarms</translation>
    </message>
    <message>
        <source>智能</source>
        <translation>Smart</translation>
    </message>
    <message>
        <source>调焦</source>
        <translation>Lens</translation>
    </message>
    <message>
        <source>销控</source>
        <translation>Silence</translation>
    </message>
    <message>
        <source>云台</source>
        <translation>PTZ</translation>
    </message>
    <message>
        <source>更多</source>
        <translation>More</translation>
    </message>
    <message>
        <source>1x</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cloud playback</source>
        <translation>Cloud</translation>
    </message>
    <message>
        <source>Stop Polling</source>
        <translation>Stop polling</translation>
    </message>
    <message>
        <source>Stop All</source>
        <translation>Stop all</translation>
    </message>
    <message>
        <source>全屏</source>
        <translation>Full screen</translation>
    </message>
    <message>
        <source>切换分屏</source>
        <translation>Change the layout</translation>
    </message>
    <message>
        <source>Switch success.</source>
        <translation>Quality changed.</translation>
    </message>
    <message>
        <source>The quality could not be changed, please try again</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please select a device one the left</source>
        <translation>Select a device</translation>
    </message>
    <message>
        <source>Pause</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>Downloading, please record later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Record at least %1 seconds</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Recording, please download later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>hasYuncun is false order it first</source>
        <translation>The cloud storage plan has expired. Please order one first.</translation>
    </message>
    <message>
        <source>Alarm has been stopped</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Alarm stop failed</source>
        <translation>The alarm could not be stopped</translation>
    </message>
    <message>
        <source>The poll task is in process,are you sure to stop current task.</source>
        <translation>A polling plan is running. Do you want to stop it?</translation>
    </message>
    <message>
        <source>%1s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>No microphone was found</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Talk could not be started. The camera may be busy</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtVideoDownload</name>
    <message>
        <source>Download recording</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Download</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Browse…</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Start time</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>End time</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Save to</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Up to %1 hours, in the time zone of the device</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The start must be before the end</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The period must not exceed %1 hours</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The end must not be in the future</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Files cannot be saved to this folder</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>No device is being played back</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtVideoItem</name>
    <message>
        <source>Reconnecting…</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Buffering…</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Loading…</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Double-click a device or drag it here</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Playback has ended</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Latitude %1, longitude %2</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Waiting until the cloud has this recording…</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
