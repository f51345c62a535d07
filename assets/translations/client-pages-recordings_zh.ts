<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>ModelStore</name>
    <message>
        <source>no results found...</source>
        <translation>没有找到相关的结果...</translation>
    </message>
</context>
<context>
    <name>QtTableDelegate</name>
    <message>
        <source>下载完成</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>转码失败</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>磁盘已满</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>下载失败</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>等待下载</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>已暂停</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>转码进度</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>正在准备下载</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>下载速率</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>剩余时间</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>暂停</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>开始</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>删除</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>查看文件</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>优先下载</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>QtTableModel</name>
    <message>
        <source>确认删除该下载？</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>A download has been completed meanwhile and was not deleted</source>
        <translation>有下载在此期间已完成，未被删除</translation>
    </message>
</context>
<context>
    <name>WgtPlayBack</name>
    <message>
        <source>Added to the download list</source>
        <translation>已添加到下载列表</translation>
    </message>
</context>
<context>
    <name>WgtPlayBackNoService</name>
    <message>
        <source>购买云套餐，即可查看实时报警小视频</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtRecordDown</name>
    <message>
        <source>No downloads</source>
        <translation>暂无下载</translation>
    </message>
    <message>
        <source>Some downloads could not be loaded. Please open this page again later</source>
        <translation>部分下载任务加载失败，请稍后重新打开此页面</translation>
    </message>
    <message>
        <source>磁盘已满，录像下载失败</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>录像下载失败，可在下载列表中重新开始</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>文件名</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>状态</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>操作</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The recordings of this device cannot be downloaded</source>
        <translation>该设备的录像不支持下载</translation>
    </message>
    <message>
        <source>所选时间段无录像</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The download could not be saved</source>
        <translation>下载任务保存失败</translation>
    </message>
    <message>
        <source>下载列表加载中......</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>下载中</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>已完成</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>全部暂停</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>全部开始</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>全部删除</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>搜索</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请输入关键词</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The recording is in the download list already</source>
        <translation>该录像已在下载列表中</translation>
    </message>
</context>
</TS>
