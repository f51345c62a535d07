<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>AbnormalFaceBaseLibraryWgt</name>
    <message>
        <source>Black list Library</source>
        <translation>Black list</translation>
    </message>
    <message>
        <source>White list Library</source>
        <translation>White list</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>Off</translation>
    </message>
    <message>
        <source>Open</source>
        <translation>On</translation>
    </message>
    <message>
        <source>黑名单底库</source>
        <translation>Black list</translation>
    </message>
    <message>
        <source>白名单底库</source>
        <translation>White list</translation>
    </message>
    <message>
        <source>监测记录</source>
        <translation>Records</translation>
    </message>
    <message>
        <source>High</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Mid</source>
        <translation>Medium</translation>
    </message>
    <message>
        <source>Low</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>启用底库类型</source>
        <translation>Library in use</translation>
    </message>
    <message>
        <source>健康码检测</source>
        <translation>Health code check</translation>
    </message>
    <message>
        <source>人脸识别相似度</source>
        <translation>Face similarity</translation>
    </message>
    <message>
        <source>currentPrimission</source>
        <translation>(view only)</translation>
    </message>
    <message>
        <source>remind</source>
        <translation>Notice</translation>
    </message>
    <message>
        <source>Enabling white list library will automatically close blacklist library</source>
        <translation>Enabling the white list disables the black list.</translation>
    </message>
    <message>
        <source>Enabling blacklist library will automatically close white list library</source>
        <translation>Enabling the black list disables the white list.</translation>
    </message>
    <message>
        <source>Switch to base library succeeded</source>
        <translation>The library was switched.</translation>
    </message>
    <message>
        <source>Switch to base library failed</source>
        <translation>The library could not be switched.</translation>
    </message>
    <message>
        <source>Failed to switch health code</source>
        <translation>The health code check could not be switched.</translation>
    </message>
    <message>
        <source>Failed to switch ai threshold</source>
        <translation>The similarity could not be changed.</translation>
    </message>
</context>
<context>
    <name>FaceAlertDlg</name>
    <message>
        <source>抓拍时间：</source>
        <translation>Time:</translation>
    </message>
    <message>
        <source>抓拍设备：</source>
        <translation>Device:</translation>
    </message>
    <message>
        <source>相似度</source>
        <translation>Similarity</translation>
    </message>
    <message>
        <source>人脸抓拍</source>
        <translation>Snapshot</translation>
    </message>
    <message>
        <source>抓拍照片属性：</source>
        <translation>File:</translation>
    </message>
    <message>
        <source>底库照片</source>
        <translation>Library photo</translation>
    </message>
    <message>
        <source>底库照片名称：</source>
        <translation>Name:</translation>
    </message>
    <message>
        <source>suspected strangers found</source>
        <translation>Possible stranger</translation>
    </message>
    <message>
        <source>identified persons in the white list</source>
        <translation>Person on the white list</translation>
    </message>
    <message>
        <source>suspected person</source>
        <translation>Suspected person</translation>
    </message>
</context>
<context>
    <name>FaceBaseLibraryWgt</name>
    <message>
        <source>Data loading...</source>
        <translation>Loading…</translation>
    </message>
    <message>
        <source>search...</source>
        <translation>Searching…</translation>
    </message>
    <message>
        <source>currently there is no face in the base database, please upload face photos first</source>
        <translation>There are no faces here yet. Please add photos first.</translation>
    </message>
    <message>
        <source>no data temporarily</source>
        <translation>Nothing found</translation>
    </message>
    <message>
        <source>You do not have permission to see this library</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>error9208</source>
        <translation>No more categories can be added</translation>
    </message>
    <message>
        <source>error9209</source>
        <translation> exists already</translation>
    </message>
    <message>
        <source>errorOther</source>
        <translation>The category could not be added</translation>
    </message>
    <message>
        <source>添加自定义类型“%1”成功</source>
        <translation>Category “%1” created.</translation>
    </message>
    <message>
        <source>Photos added: %1.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Photos not added: %1.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot select none</source>
        <translation>Please select at least one photo</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>Notice</translation>
    </message>
    <message>
        <source>Are you sure to delete select face picture?</source>
        <translation>Delete the selected photos?</translation>
    </message>
    <message>
        <source>Delete failure</source>
        <translation>Deleting failed</translation>
    </message>
    <message>
        <source>Please select a category first.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Are you sure to delete this type?</source>
        <translation>Delete this category? It cannot be restored.</translation>
    </message>
    <message>
        <source>PersonInfo edit</source>
        <translation>Edit person</translation>
    </message>
    <message>
        <source>Modify failure</source>
        <translation>The change could not be saved</translation>
    </message>
    <message>
        <source>点击选择组织</source>
        <translation>Choose a category</translation>
    </message>
    <message>
        <source>删除当前底库</source>
        <translation>Delete category</translation>
    </message>
    <message>
        <source>二维码导入人脸底库</source>
        <translation>Import by QR code</translation>
    </message>
    <message>
        <source>请输入关键词</source>
        <translation>Name</translation>
    </message>
    <message>
        <source>搜索</source>
        <translation>Search</translation>
    </message>
    <message>
        <source>新增人脸照片</source>
        <translation>Add photos</translation>
    </message>
    <message>
        <source>删除人脸照片</source>
        <translation>Delete photos</translation>
    </message>
</context>
<context>
    <name>FaceDlgQRCode</name>
    <message>
        <source>保存</source>
        <translation>Save</translation>
    </message>
    <message>
        <source>Open Image</source>
        <translation>Save image</translation>
    </message>
    <message>
        <source>Image Files (*.png *.jpg *.bmp)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The image could not be saved</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>FaceItem</name>
    <message>
        <source>信息修改</source>
        <translation>Edit</translation>
    </message>
</context>
<context>
    <name>FaceManagerCenter</name>
    <message>
        <source>China</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>FaceRecordDelegate</name>
    <message>
        <source>White list Library</source>
        <translation>White list</translation>
    </message>
    <message>
        <source>Black list Library</source>
        <translation>Black list</translation>
    </message>
    <message>
        <source>delete</source>
        <translation>Delete</translation>
    </message>
    <message>
        <source>showDetail</source>
        <translation>Details</translation>
    </message>
</context>
<context>
    <name>FaceRecordWgt</name>
    <message>
        <source>year</source>
        <translation>-</translation>
    </message>
    <message>
        <source>month</source>
        <translation>-</translation>
    </message>
    <message>
        <source>day</source>
        <translation> </translation>
    </message>
    <message>
        <source>Data loading...</source>
        <translation>Loading…</translation>
    </message>
    <message>
        <source>searching...</source>
        <translation>Searching…</translation>
    </message>
    <message>
        <source>Download failed, user does not have this permission</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>底库类目</source>
        <translation>Category</translation>
    </message>
    <message>
        <source>Cannot select none</source>
        <translation>Please select at least one record</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>Notice</translation>
    </message>
    <message>
        <source>Are you sure to delete those records?</source>
        <translation>Delete the selected records?</translation>
    </message>
    <message>
        <source>deleting...</source>
        <translation>Deleting…</translation>
    </message>
    <message>
        <source>delete failed</source>
        <translation>Deleting failed</translation>
    </message>
    <message>
        <source>Save download file to:</source>
        <translation>Export records</translation>
    </message>
    <message>
        <source>recordFileName</source>
        <translation>Recognition records</translation>
    </message>
    <message>
        <source>Files (*.xls)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Download failed, error code (%1)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>no data temporarily</source>
        <translation>Nothing found</translation>
    </message>
    <message>
        <source>Time</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Device</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>SnapPic</source>
        <translation>Snapshot</translation>
    </message>
    <message>
        <source>OriPic</source>
        <translation>Library photo</translation>
    </message>
    <message>
        <source>name</source>
        <translation>Name</translation>
    </message>
    <message>
        <source>BaseType</source>
        <translation>Library</translation>
    </message>
    <message>
        <source>TypeName</source>
        <translation>Category</translation>
    </message>
    <message>
        <source>Similarity</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Operation</source>
        <translation>Actions</translation>
    </message>
    <message>
        <source>请输入照片名称搜索</source>
        <translation>Name</translation>
    </message>
    <message>
        <source>Base library type</source>
        <translation>Both lists</translation>
    </message>
    <message>
        <source>White list Library</source>
        <translation>White list</translation>
    </message>
    <message>
        <source>Black list Library</source>
        <translation>Black list</translation>
    </message>
    <message>
        <source>query criteria</source>
        <translation>Everybody</translation>
    </message>
    <message>
        <source>unidentified person</source>
        <translation>Unidentified</translation>
    </message>
    <message>
        <source>identified person</source>
        <translation>Identified</translation>
    </message>
    <message>
        <source>搜索</source>
        <translation>Search</translation>
    </message>
    <message>
        <source>导出当前记录</source>
        <translation>Export</translation>
    </message>
    <message>
        <source>删除记录</source>
        <translation>Delete records</translation>
    </message>
    <message>
        <source>Saved successfully</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>ModifyPersonInfoWgt</name>
    <message>
        <source>姓名：</source>
        <translation>Name:</translation>
    </message>
    <message>
        <source>请输入姓名</source>
        <translation>Enter the name</translation>
    </message>
    <message>
        <source>手机号：</source>
        <translation>Mobile:</translation>
    </message>
    <message>
        <source>请输入手机号</source>
        <translation>Enter the mobile number</translation>
    </message>
    <message>
        <source>身份证号：</source>
        <translation>ID number:</translation>
    </message>
    <message>
        <source>请输入身份证号</source>
        <translation>Enter the identity card number</translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Net break</source>
        <translation>The request failed. Please check the network.</translation>
    </message>
</context>
<context>
    <name>WgtAddAbnormalFace</name>
    <message>
        <source>确定</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>异常人员底库</source>
        <translation>Face photos</translation>
    </message>
    <message>
        <source>必须上传正脸照、五官无遮挡，照片分辨率不低于150*200支持jpg、png格式。</source>
        <translation>Photos must show the whole face from the front. JPG or PNG, at least 150 × 200 pixels.</translation>
    </message>
    <message>
        <source>+上传文件</source>
        <translation>+ Choose files</translation>
    </message>
    <message>
        <source>请输入自定义分类名称</source>
        <translation>Name of the new category</translation>
    </message>
    <message>
        <source>已上传：</source>
        <translation>Files:</translation>
    </message>
    <message>
        <source>人员分类</source>
        <translation>Category</translation>
    </message>
    <message>
        <source>取消</source>
        <translation>Cancel</translation>
    </message>
    <message>
        <source>Definition</source>
        <translation>New category…</translation>
    </message>
    <message>
        <source>Select a face photo</source>
        <translation>Select face photos</translation>
    </message>
    <message>
        <source>SizeTooBig</source>
        <translation>The file is too large; at most 2 MB are allowed</translation>
    </message>
    <message>
        <source>The resolution is too high; at most 50 million pixels are allowed</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>ResolutionTooLow</source>
        <translation>The resolution is too low; at least 150 × 200 pixels are needed</translation>
    </message>
    <message>
        <source>etc</source>
        <translation>… </translation>
    </message>
    <message>
        <source>images</source>
        <translation> photos in all</translation>
    </message>
    <message>
        <source>Upload files conditions</source>
        <translation>Files that do not meet the requirements are left out.</translation>
    </message>
    <message>
        <source>Please enter a custom classification name</source>
        <translation>Please enter a name for the new category</translation>
    </message>
    <message>
        <source>Duplicate custom classification name, Please reenter</source>
        <translation>A category of that name exists. Please enter another.</translation>
    </message>
    <message>
        <source>The file is damaged or not an image</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
