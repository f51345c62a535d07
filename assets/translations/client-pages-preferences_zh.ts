<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>WgtAbout</name>
    <message>
        <source>关于</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Copyright © Dorvik. All rights reserved.</source>
        <translation>© Dorvik 版权所有</translation>
    </message>
    <message>
        <source>Version %1</source>
        <translation>版本 %1</translation>
    </message>
</context>
<context>
    <name>WgtChangeLanguage</name>
    <message>
        <source>切换语言</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>重启后生效</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>语言</source>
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
</context>
<context>
    <name>WgtCheckUpdate</name>
    <message>
        <source>Did not find update.</source>
        <translation>没有发现更新</translation>
    </message>
    <message>
        <source>检查更新</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Sure</source>
        <translation>确定</translation>
    </message>
    <message>
        <source>current version</source>
        <translation>当前版本</translation>
    </message>
</context>
<context>
    <name>WgtPathConfig</name>
    <message>
        <source>设置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>remind</source>
        <translation>提醒</translation>
    </message>
    <message>
        <source>Failed to switch ai threshold</source>
        <translation>切换相似度失败</translation>
    </message>
    <message>
        <source>Select Record Path</source>
        <translation>选择录像存储路径</translation>
    </message>
    <message>
        <source>Select Capture Path</source>
        <translation>选择抓拍图片存储路径</translation>
    </message>
    <message>
        <source>This folder cannot be written to. Please choose another one.</source>
        <translation>该文件夹不可写入，请重新选择</translation>
    </message>
    <message>
        <source>please enter an integer between 1 and %1</source>
        <translation>请输入1到%1之间的整数</translation>
    </message>
    <message>
        <source>更改</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>更改</source>
        <comment>saves what was typed</comment>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>打开文件位置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>录像存储路径</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>本地录像在电脑中的存储位置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>拍照存储路径</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>本地抓拍图片在电脑中存储的位置</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Log Path</source>
        <translation>日志存储路径</translation>
    </message>
    <message>
        <source>Log location in the computer</source>
        <translation>本地日志在电脑中存储的位置</translation>
    </message>
    <message>
        <source>store dev number</source>
        <translation>单组织设备数</translation>
    </message>
    <message>
        <source>Total number of devices allowed to be displayed by the organization</source>
        <translation>每级组织展示的设备最大数</translation>
    </message>
    <message>
        <source>软件名称  </source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>设备信息画面常驻</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>常驻</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>不常驻画面</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>画面显示设备经纬度</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>显示</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>不显示</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>告警弹窗</source>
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
        <source>人脸识别相似度</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>高</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>中</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>低</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>应用过载保护</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请填写定制化软件名称</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>name only supports Chinese characters, letters and numbers, please re-enter</source>
        <translation>名称仅支持汉字、字母和数字，请重新输入</translation>
    </message>
    <message>
        <source>Modification in progress, please wait</source>
        <translation>修改中，请等待</translation>
    </message>
    <message>
        <source>modify failed, please try again</source>
        <translation>修改失败，请重试</translation>
    </message>
    <message>
        <source>Auditing...</source>
        <translation>审核中...</translation>
    </message>
    <message>
        <source>modify succeed</source>
        <translation>修改成功</translation>
    </message>
    <message>
        <source>input content involves politics</source>
        <translation>输入内容涉政</translation>
    </message>
    <message>
        <source>input content involves black</source>
        <translation>输入内容涉黑</translation>
    </message>
    <message>
        <source>input content involves yellow</source>
        <translation>输入内容涉黄</translation>
    </message>
    <message>
        <source>input content involves swindle</source>
        <translation>输入内容涉嫌诈骗</translation>
    </message>
    <message>
        <source>input content involves advertisement</source>
        <translation>输入内容涉嫌广告</translation>
    </message>
    <message>
        <source>input content involves Illegal</source>
        <translation>输入内容涉不合法</translation>
    </message>
</context>
<context>
    <name>WgtUpdateDetail</name>
    <message>
        <source>检查更新</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>当前版本</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>发现新版本</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>更新内容</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Update later</source>
        <translation>稍后更新</translation>
    </message>
    <message>
        <source>Update now</source>
        <translation>立即更新</translation>
    </message>
    <message>
        <source>The network is abnormal, please check the computer&apos;s networking status.</source>
        <translation>网络异常，请检查电脑的联网状态。</translation>
    </message>
    <message>
        <source>The installation package is not a valid update and was deleted.</source>
        <translation>安装包无效，已删除。</translation>
    </message>
    <message>
        <source>Failed to download installation package.</source>
        <translation>下载安装包失败！</translation>
    </message>
    <message>
        <source>Tip</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>The installation package  downloaded complete. Do you want to start updating?</source>
        <translation>安装包下载成功，是否开始更新？</translation>
    </message>
    <message>
        <source>The installer could not be started.</source>
        <translation>安装程序启动失败。</translation>
    </message>
</context>
<context>
    <name>WgtUpdateDetailLowerRight</name>
    <message>
        <source>Version Upgrade Reminder</source>
        <translation>系统升级提醒</translation>
    </message>
    <message>
        <source>Next time remind</source>
        <translation>下次提醒</translation>
    </message>
    <message>
        <source>Update now</source>
        <translation>立即更新</translation>
    </message>
    <message>
        <source>The latest version detected is %1, the current version is %2, please upgrade!</source>
        <translation>检测到最新的版本为 %1，当前版本为 %2，请升级！</translation>
    </message>
</context>
<context>
    <name>WgtUpdateManager</name>
    <message>
        <source>Version %1 is available. Your administrator can install it.</source>
        <translation>发现新版本 %1，请联系管理员安装。</translation>
    </message>
</context>
<context>
    <name>WgtUpdateProgress</name>
    <message>
        <source>版本更新</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>新版本下载中</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtUpdateProgressLowerRight</name>
    <message>
        <source>Close</source>
        <translation>关闭</translation>
    </message>
    <message>
        <source>Re-download</source>
        <translation>重新下载</translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#19ABFF&quot;&gt;Update package downloading, do not close the software!&lt;/font&gt;</source>
        <translation>&lt;font color=&quot;#19ABFF&quot;&gt;更新包下载中，请勿关闭软件！&lt;/font&gt;</translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#00D166&quot;&gt;The update package is downloaded successfully and will be automatically installed for you&lt;/font&gt;</source>
        <translation>&lt;font color=&quot;#00D166&quot;&gt;更新包下载成功，将为您自动安装&lt;/font&gt;</translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#F84714&quot;&gt;This file is not a valid update and was deleted.&lt;/font&gt;</source>
        <translation>&lt;font color=&quot;#F84714&quot;&gt;更新包无效，已删除。&lt;/font&gt;</translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#F84714&quot;&gt;The installer could not be started.&lt;/font&gt;</source>
        <translation>&lt;font color=&quot;#F84714&quot;&gt;安装程序启动失败。&lt;/font&gt;</translation>
    </message>
    <message>
        <source>&lt;font color=&quot;#F84714&quot;&gt;Failed to download the update package, please try again!&lt;/font&gt;</source>
        <translation>&lt;font color=&quot;#F84714&quot;&gt;更新包下载失败，请重新尝试！&lt;/font&gt;</translation>
    </message>
</context>
</TS>
