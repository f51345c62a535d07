<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>ModelStore</name>
    <message>
        <source>no results found...</source>
        <translation>No results found</translation>
    </message>
</context>
<context>
    <name>QtTableDelegate</name>
    <message>
        <source>下载完成</source>
        <translation>Downloaded</translation>
    </message>
    <message>
        <source>转码失败</source>
        <translation>Conversion failed</translation>
    </message>
    <message>
        <source>磁盘已满</source>
        <translation>The disk is full</translation>
    </message>
    <message>
        <source>下载失败</source>
        <translation>Download failed</translation>
    </message>
    <message>
        <source>等待下载</source>
        <translation>Waiting</translation>
    </message>
    <message>
        <source>已暂停</source>
        <translation>Paused</translation>
    </message>
    <message>
        <source>转码进度</source>
        <translation>Converting</translation>
    </message>
    <message>
        <source>正在准备下载</source>
        <translation>Preparing the download</translation>
    </message>
    <message>
        <source>下载速率</source>
        <translation>Speed</translation>
    </message>
    <message>
        <source>剩余时间</source>
        <translation>Time left</translation>
    </message>
    <message>
        <source>暂停</source>
        <translation>Pause</translation>
    </message>
    <message>
        <source>开始</source>
        <translation>Start</translation>
    </message>
    <message>
        <source>删除</source>
        <translation>Delete</translation>
    </message>
    <message>
        <source>查看文件</source>
        <translation>Show file</translation>
    </message>
    <message>
        <source>优先下载</source>
        <translation>Download next</translation>
    </message>
</context>
<context>
    <name>QtTableModel</name>
    <message>
        <source>确认删除该下载？</source>
        <translation>Delete the download and its files?</translation>
    </message>
    <message>
        <source>A download has been completed meanwhile and was not deleted</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtPlayBack</name>
    <message>
        <source>Added to the download list</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtPlayBackNoService</name>
    <message>
        <source>购买云套餐，即可查看实时报警小视频</source>
        <translation>Buy a cloud plan to watch the clips of alarms</translation>
    </message>
</context>
<context>
    <name>WgtRecordDown</name>
    <message>
        <source>No downloads</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Some downloads could not be loaded. Please open this page again later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>磁盘已满，录像下载失败</source>
        <translation>The disk is full. A recording could not be downloaded.</translation>
    </message>
    <message>
        <source>录像下载失败，可在下载列表中重新开始</source>
        <translation>A recording could not be downloaded. It can be started again in the list of downloads.</translation>
    </message>
    <message>
        <source>文件名</source>
        <translation>File name</translation>
    </message>
    <message>
        <source>状态</source>
        <translation>Status</translation>
    </message>
    <message>
        <source>操作</source>
        <translation>Actions</translation>
    </message>
    <message>
        <source>The recordings of this device cannot be downloaded</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>所选时间段无录像</source>
        <translation>There is no recording in this period</translation>
    </message>
    <message>
        <source>The download could not be saved</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>下载列表加载中......</source>
        <translation>Loading the downloads…</translation>
    </message>
    <message>
        <source>下载中</source>
        <translation>Downloading</translation>
    </message>
    <message>
        <source>已完成</source>
        <translation>Completed</translation>
    </message>
    <message>
        <source>全部暂停</source>
        <translation>Pause selected</translation>
    </message>
    <message>
        <source>全部开始</source>
        <translation>Start selected</translation>
    </message>
    <message>
        <source>全部删除</source>
        <translation>Delete selected</translation>
    </message>
    <message>
        <source>搜索</source>
        <translation>Search</translation>
    </message>
    <message>
        <source>请输入关键词</source>
        <translation>Enter a keyword</translation>
    </message>
    <message>
        <source>The recording is in the download list already</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
