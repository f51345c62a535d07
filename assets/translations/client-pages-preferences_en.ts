<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>WgtAbout</name>
    <message>
        <source>关于</source>
        <translation>About</translation>
    </message>
    <message>
        <source>Copyright © Dorvik. All rights reserved.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Version %1</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtChangeLanguage</name>
    <message>
        <source>切换语言</source>
        <translation>Switch language</translation>
    </message>
    <message>
        <source>重启后生效</source>
        <translation>Effective after the client restarts</translation>
    </message>
    <message>
        <source>语言</source>
        <translation>Language</translation>
    </message>
    <message>
        <source>取消</source>
        <translation>Cancel</translation>
    </message>
    <message>
        <source>确定</source>
        <translation>OK</translation>
    </message>
</context>
<context>
    <name>WgtCheckUpdate</name>
    <message>
        <source>Did not find update.</source>
        <translation>No updates found</translation>
    </message>
    <message>
        <source>检查更新</source>
        <translation>Check for updates</translation>
    </message>
    <message>
        <source>Sure</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>current version</source>
        <translation>Current version</translation>
    </message>
</context>
<context>
    <name>WgtPathConfig</name>
    <message>
        <source>设置</source>
        <translation>Settings</translation>
    </message>
    <message>
        <source>remind</source>
        <translation>Notice</translation>
    </message>
    <message>
        <source>Failed to switch ai threshold</source>
        <translation>The similarity could not be changed.</translation>
    </message>
    <message>
        <source>Select Record Path</source>
        <translation>Choose the folder for recordings</translation>
    </message>
    <message>
        <source>Select Capture Path</source>
        <translation>Choose the folder for snapshots</translation>
    </message>
    <message>
        <source>This folder cannot be written to. Please choose another one.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>please enter an integer between 1 and %1</source>
        <translation>Please enter an integer between 1 and %1</translation>
    </message>
    <message>
        <source>更改</source>
        <translation>Change</translation>
    </message>
    <message>
        <source>更改</source>
        <comment>saves what was typed</comment>
        <translation>Save</translation>
    </message>
    <message>
        <source>打开文件位置</source>
        <translation>Open folder</translation>
    </message>
    <message>
        <source>录像存储路径</source>
        <translation>Recordings folder</translation>
    </message>
    <message>
        <source>本地录像在电脑中的存储位置</source>
        <translation>Where recordings are stored on this computer</translation>
    </message>
    <message>
        <source>拍照存储路径</source>
        <translation>Snapshots folder</translation>
    </message>
    <message>
        <source>本地抓拍图片在电脑中存储的位置</source>
        <translation>Where snapshots are stored on this computer</translation>
    </message>
    <message>
        <source>Log Path</source>
        <translation>Log folder</translation>
    </message>
    <message>
        <source>Log location in the computer</source>
        <translation>Where logs are stored on this computer</translation>
    </message>
    <message>
        <source>store dev number</source>
        <translation>Device limit</translation>
    </message>
    <message>
        <source>Total number of devices allowed to be displayed by the organization</source>
        <translation>The most devices that are listed for one branch</translation>
    </message>
    <message>
        <source>软件名称  </source>
        <translation>Software name</translation>
    </message>
    <message>
        <source>设备信息画面常驻</source>
        <translation>Device information on video</translation>
    </message>
    <message>
        <source>常驻</source>
        <translation>Always</translation>
    </message>
    <message>
        <source>不常驻画面</source>
        <translation>On hover</translation>
    </message>
    <message>
        <source>画面显示设备经纬度</source>
        <translation>Device coordinates on video</translation>
    </message>
    <message>
        <source>显示</source>
        <translation>Show</translation>
    </message>
    <message>
        <source>不显示</source>
        <translation>Hide</translation>
    </message>
    <message>
        <source>告警弹窗</source>
        <translation>Alarm pop-ups</translation>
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
        <source>人脸识别相似度</source>
        <translation>Face recognition similarity</translation>
    </message>
    <message>
        <source>高</source>
        <translation>High</translation>
    </message>
    <message>
        <source>中</source>
        <translation>Medium</translation>
    </message>
    <message>
        <source>低</source>
        <translation>Low</translation>
    </message>
    <message>
        <source>应用过载保护</source>
        <translation>Overload protection</translation>
    </message>
    <message>
        <source>请填写定制化软件名称</source>
        <translation>Enter a name for the title bar</translation>
    </message>
    <message>
        <source>name only supports Chinese characters, letters and numbers, please re-enter</source>
        <translation>The name may only contain Chinese characters, letters and digits.</translation>
    </message>
    <message>
        <source>Modification in progress, please wait</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>modify failed, please try again</source>
        <translation>The name could not be changed, please try again.</translation>
    </message>
    <message>
        <source>Auditing...</source>
        <translation>Checking the name…</translation>
    </message>
    <message>
        <source>modify succeed</source>
        <translation>The name has been changed.</translation>
    </message>
    <message>
        <source>input content involves politics</source>
        <translation>The name was rejected as political.</translation>
    </message>
    <message>
        <source>input content involves black</source>
        <translation>The name was rejected as related to crime.</translation>
    </message>
    <message>
        <source>input content involves yellow</source>
        <translation>The name was rejected as obscene.</translation>
    </message>
    <message>
        <source>input content involves swindle</source>
        <translation>The name was rejected as fraudulent.</translation>
    </message>
    <message>
        <source>input content involves advertisement</source>
        <translation>The name was rejected as advertising.</translation>
    </message>
    <message>
        <source>input content involves Illegal</source>
        <translation>The name was rejected as unlawful.</translation>
    </message>
</context>
<context>
    <name>WgtUpdateDetail</name>
    <message>
        <source>检查更新</source>
        <translation>Check for updates</translation>
    </message>
    <message>
        <source>当前版本</source>
        <translation>Current version</translation>
    </message>
    <message>
        <source>发现新版本</source>
        <translation>New version</translation>
    </message>
    <message>
        <source>更新内容</source>
        <translation>What is new</translation>
    </message>
    <message>
        <source>Update later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Update now</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The network is abnormal, please check the computer&apos;s networking status.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The installation package is not a valid update and was deleted.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Failed to download installation package.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Tip</source>
        <translation>Notice</translation>
    </message>
    <message>
        <source>The installation package  downloaded complete. Do you want to start updating?</source>
        <translation>The update has been downloaded. Install it now?</translation>
    </message>
    <message>
        <source>The installer could not be started.</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtUpdateDetailLowerRight</name>
    <message>
        <source>Version Upgrade Reminder</source>
        <translation>Update available</translation>
    </message>
    <message>
        <source>Next time remind</source>
        <translation>Remind me later</translation>
    </message>
    <message>
        <source>Update now</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The latest version detected is %1, the current version is %2, please upgrade!</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtUpdateManager</name>
    <message>
        <source>Version %1 is available. Your administrator can install it.</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtUpdateProgress</name>
    <message>
        <source>版本更新</source>
        <translation>Updating</translation>
    </message>
    <message>
        <source>新版本下载中</source>
        <translation>Downloading the new version</translation>
    </message>
</context>
<context>
    <name>WgtUpdateProgressLowerRight</name>
    <message>
        <source>Close</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Re-download</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#19ABFF&quot;&gt;Update package downloading, do not close the software!&lt;/font&gt;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#00D166&quot;&gt;The update package is downloaded successfully and will be automatically installed for you&lt;/font&gt;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#F84714&quot;&gt;This file is not a valid update and was deleted.&lt;/font&gt;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#F84714&quot;&gt;The installer could not be started.&lt;/font&gt;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#F84714&quot;&gt;Failed to download the update package, please try again!&lt;/font&gt;</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
