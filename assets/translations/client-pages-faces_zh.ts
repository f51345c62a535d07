<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>AbnormalFaceBaseLibraryWgt</name>
    <message>
        <source>Black list Library</source>
        <translation>黑名单库</translation>
    </message>
    <message>
        <source>White list Library</source>
        <translation>白名单库</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>关闭</translation>
    </message>
    <message>
        <source>Open</source>
        <translation>打开</translation>
    </message>
    <message>
        <source>黑名单底库</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>白名单底库</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>监测记录</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>High</source>
        <translation>高</translation>
    </message>
    <message>
        <source>Mid</source>
        <translation>中</translation>
    </message>
    <message>
        <source>Low</source>
        <translation>低</translation>
    </message>
    <message>
        <source>启用底库类型</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>健康码检测</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>人脸识别相似度</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>currentPrimission</source>
        <translation>当前权限：仅查看</translation>
    </message>
    <message>
        <source>remind</source>
        <translation>提醒</translation>
    </message>
    <message>
        <source>Enabling white list library will automatically close blacklist library</source>
        <translation>启用“白名单库”将自动关闭“黑名单库”</translation>
    </message>
    <message>
        <source>Enabling blacklist library will automatically close white list library</source>
        <translation>启用“黑名单库”将自动关闭“白名单库”</translation>
    </message>
    <message>
        <source>Switch to base library succeeded</source>
        <translation>切换底库成功</translation>
    </message>
    <message>
        <source>Switch to base library failed</source>
        <translation>切换底库失败</translation>
    </message>
    <message>
        <source>Failed to switch health code</source>
        <translation>切换健康码开关失败</translation>
    </message>
    <message>
        <source>Failed to switch ai threshold</source>
        <translation>切换相似度失败</translation>
    </message>
</context>
<context>
    <name>FaceAlertDlg</name>
    <message>
        <source>抓拍时间：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>抓拍设备：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>相似度</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>人脸抓拍</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>抓拍照片属性：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>底库照片</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>底库照片名称：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>suspected strangers found</source>
        <translation>发现疑似陌生人员</translation>
    </message>
    <message>
        <source>identified persons in the white list</source>
        <translation>白名单已识别人员</translation>
    </message>
    <message>
        <source>suspected person</source>
        <translation>可疑人员</translation>
    </message>
</context>
<context>
    <name>FaceBaseLibraryWgt</name>
    <message>
        <source>Data loading...</source>
        <translation>数据加载中...</translation>
    </message>
    <message>
        <source>search...</source>
        <translation>搜索中...</translation>
    </message>
    <message>
        <source>currently there is no face in the base database, please upload face photos first</source>
        <translation>当前底库暂无人脸，请先上传人脸照片</translation>
    </message>
    <message>
        <source>no data temporarily</source>
        <translation>暂无数据</translation>
    </message>
    <message>
        <source>You do not have permission to see this library</source>
        <translation>用户无权限查看该底库</translation>
    </message>
    <message>
        <source>error9208</source>
        <translation>已达分类数量上限</translation>
    </message>
    <message>
        <source>error9209</source>
        <translation>名称相同</translation>
    </message>
    <message>
        <source>errorOther</source>
        <translation>添加类型失败</translation>
    </message>
    <message>
        <source>添加自定义类型“%1”成功</source>
        <translation>添加自定义类型“%1”成功。</translation>
    </message>
    <message>
        <source>Photos added: %1.</source>
        <translation>已添加照片：%1。</translation>
    </message>
    <message>
        <source>Photos not added: %1.</source>
        <translation>未能添加照片：%1。</translation>
    </message>
    <message>
        <source>Cannot select none</source>
        <translation>请至少选择一张人脸图片</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>Are you sure to delete select face picture?</source>
        <translation>确认删除已选中的人脸照片？</translation>
    </message>
    <message>
        <source>Delete failure</source>
        <translation>删除失败</translation>
    </message>
    <message>
        <source>Please select a category first.</source>
        <translation>请先选择一个类目</translation>
    </message>
    <message>
        <source>Are you sure to delete this type?</source>
        <translation>删除分组后将无法恢复，确认删除该分组？</translation>
    </message>
    <message>
        <source>PersonInfo edit</source>
        <translation>信息编辑</translation>
    </message>
    <message>
        <source>Modify failure</source>
        <translation>修改失败</translation>
    </message>
    <message>
        <source>点击选择组织</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>删除当前底库</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>二维码导入人脸底库</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请输入关键词</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>搜索</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>新增人脸照片</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>删除人脸照片</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>FaceDlgQRCode</name>
    <message>
        <source>保存</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Open Image</source>
        <translation>保存图片</translation>
    </message>
    <message>
        <source>Image Files (*.png *.jpg *.bmp)</source>
        <translation>图片文件 (*.png *.jpg *.bmp)</translation>
    </message>
    <message>
        <source>The image could not be saved</source>
        <translation>图片保存失败</translation>
    </message>
</context>
<context>
    <name>FaceItem</name>
    <message>
        <source>信息修改</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>FaceManagerCenter</name>
    <message>
        <source>China</source>
        <translation>中国</translation>
    </message>
</context>
<context>
    <name>FaceRecordDelegate</name>
    <message>
        <source>White list Library</source>
        <translation>白名单库</translation>
    </message>
    <message>
        <source>Black list Library</source>
        <translation>黑名单库</translation>
    </message>
    <message>
        <source>delete</source>
        <translation>删除</translation>
    </message>
    <message>
        <source>showDetail</source>
        <translation>查看详情</translation>
    </message>
</context>
<context>
    <name>FaceRecordWgt</name>
    <message>
        <source>year</source>
        <translation>年</translation>
    </message>
    <message>
        <source>month</source>
        <translation>月</translation>
    </message>
    <message>
        <source>day</source>
        <translation>日</translation>
    </message>
    <message>
        <source>Data loading...</source>
        <translation>数据加载中...</translation>
    </message>
    <message>
        <source>searching...</source>
        <translation>搜索中...</translation>
    </message>
    <message>
        <source>Download failed, user does not have this permission</source>
        <translation>下载失败，用户无该权限</translation>
    </message>
    <message>
        <source>底库类目</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot select none</source>
        <translation>请至少选择一条监测记录</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>Are you sure to delete those records?</source>
        <translation>确认删除已选中的监测记录？</translation>
    </message>
    <message>
        <source>deleting...</source>
        <translation>删除中...</translation>
    </message>
    <message>
        <source>delete failed</source>
        <translation>删除失败</translation>
    </message>
    <message>
        <source>Save download file to:</source>
        <translation>保存文件到</translation>
    </message>
    <message>
        <source>recordFileName</source>
        <translation>异常人员监测记录</translation>
    </message>
    <message>
        <source>Files (*.xls)</source>
        <translation>文件 (*.xls)</translation>
    </message>
    <message>
        <source>Download failed, error code (%1)</source>
        <translation>下载失败，错误码(%1)</translation>
    </message>
    <message>
        <source>no data temporarily</source>
        <translation>暂无数据</translation>
    </message>
    <message>
        <source>Time</source>
        <translation>抓拍时间</translation>
    </message>
    <message>
        <source>Device</source>
        <translation>抓拍设备</translation>
    </message>
    <message>
        <source>SnapPic</source>
        <translation>抓拍照片</translation>
    </message>
    <message>
        <source>OriPic</source>
        <translation>底库照片</translation>
    </message>
    <message>
        <source>name</source>
        <translation>底库照片名称</translation>
    </message>
    <message>
        <source>BaseType</source>
        <translation>底库类型</translation>
    </message>
    <message>
        <source>TypeName</source>
        <translation>底库类目</translation>
    </message>
    <message>
        <source>Similarity</source>
        <translation>相似度</translation>
    </message>
    <message>
        <source>Operation</source>
        <translation>操作</translation>
    </message>
    <message>
        <source>请输入照片名称搜索</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Base library type</source>
        <translation>底库类型</translation>
    </message>
    <message>
        <source>White list Library</source>
        <translation>白名单库</translation>
    </message>
    <message>
        <source>Black list Library</source>
        <translation>黑名单库</translation>
    </message>
    <message>
        <source>query criteria</source>
        <translation>查询条件</translation>
    </message>
    <message>
        <source>unidentified person</source>
        <translation>未识别人员</translation>
    </message>
    <message>
        <source>identified person</source>
        <translation>已识别人员</translation>
    </message>
    <message>
        <source>搜索</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>导出当前记录</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>删除记录</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Saved successfully</source>
        <translation>保存成功</translation>
    </message>
</context>
<context>
    <name>ModifyPersonInfoWgt</name>
    <message>
        <source>姓名：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请输入姓名</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>手机号：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请输入手机号</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>身份证号：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请输入身份证号</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Net break</source>
        <translation>网络请求超时，请检查网络</translation>
    </message>
</context>
<context>
    <name>WgtAddAbnormalFace</name>
    <message>
        <source>确定</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>异常人员底库</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>必须上传正脸照、五官无遮挡，照片分辨率不低于150*200支持jpg、png格式。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>+上传文件</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请输入自定义分类名称</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>已上传：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>人员分类</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>取消</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Definition</source>
        <translation>自定义</translation>
    </message>
    <message>
        <source>Select a face photo</source>
        <translation>选择人脸照片</translation>
    </message>
    <message>
        <source>SizeTooBig</source>
        <translation>图片文件过大，文件大小需不超过2M</translation>
    </message>
    <message>
        <source>The resolution is too high; at most 50 million pixels are allowed</source>
        <translation>图片分辨率过高，需不超过5000万像素</translation>
    </message>
    <message>
        <source>ResolutionTooLow</source>
        <translation>图片分辨率过低，分辨率需不低于150*200</translation>
    </message>
    <message>
        <source>etc</source>
        <translation>等</translation>
    </message>
    <message>
        <source>images</source>
        <translation>张照片</translation>
    </message>
    <message>
        <source>Upload files conditions</source>
        <translation>必须上传正脸照、五官无遮挡，照片分辨率不低于150*200支持jpg、png格式。</translation>
    </message>
    <message>
        <source>Please enter a custom classification name</source>
        <translation>请输入自定义分类名称</translation>
    </message>
    <message>
        <source>Duplicate custom classification name, Please reenter</source>
        <translation>自定义分类名称重复，请重新输入</translation>
    </message>
    <message>
        <source>The file is damaged or not an image</source>
        <translation>文件已损坏或不是图片</translation>
    </message>
</context>
</TS>
