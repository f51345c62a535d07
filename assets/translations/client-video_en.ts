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
        <source>The snapshot could not be saved</source>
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
        <source>Up to 4 hours, in the time zone of the device</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The start must be before the end</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The period must not exceed 4 hours</source>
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
</context>
</TS>
