<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
<context>
    <name>AlarmLinkNotice</name>
    <message>
        <source>Alarms are received again. Some may have been missed.</source>
        <translation>已恢复接收告警，期间的告警可能有遗漏。</translation>
    </message>
    <message>
        <source>No alarms can be received at the moment. The connection is being restored.</source>
        <translation>暂时无法接收告警，正在恢复连接。</translation>
    </message>
</context>
<context>
    <name>AuthMessageBox</name>
    <message>
        <source>我知道了</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>立刻认证</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>CTitleWidget</name>
    <message>
        <source>Restore</source>
        <translation>还原</translation>
    </message>
    <message>
        <source>Maximize</source>
        <translation>最大化</translation>
    </message>
    <message>
        <source>DORVIK</source>
        <translation>DORVIK</translation>
    </message>
    <message>
        <source>Logining...</source>
        <translation>正在登录…</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>Are you sure to log out?</source>
        <translation>确定要退出登录吗？</translation>
    </message>
    <message>
        <source>Logoutting,please wait</source>
        <translation>正在退出，请稍候</translation>
    </message>
    <message>
        <source>Account is logged in on other devices</source>
        <translation>账号已在其他设备登录</translation>
    </message>
    <message>
        <source>Your session has ended. Please log in again</source>
        <translation>登录已过期，请重新登录</translation>
    </message>
    <message>
        <source>The organization has been modified. Please log in again</source>
        <translation>组织信息已变更，请重新登录</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>Account has been deleted.</source>
        <translation>账号已被删除。</translation>
    </message>
    <message>
        <source>User deleted</source>
        <translation>用户已被删除</translation>
    </message>
    <message>
        <source>Are you sure to exit?</source>
        <translation>确定要退出程序吗？</translation>
    </message>
    <message>
        <source>You don&apos;t have smart speaker permission at present.Please contact your superior administrator to open it</source>
        <translation>您暂无智能喇叭权限，请联系上级管理员开通</translation>
    </message>
    <message>
        <source>The smart speaker service is not responding. Please try again later</source>
        <translation>智能喇叭服务无响应，请稍后重试</translation>
    </message>
    <message>
        <source>merrowdale</source>
        <translation>总览</translation>
    </message>
    <message>
        <source>quorvale</source>
        <translation>数字乡村</translation>
    </message>
    <message>
        <source>tovrin</source>
        <translation>区域专区</translation>
    </message>
    <message>
        <source>data big screen</source>
        <translation>数据大屏</translation>
    </message>
    <message>
        <source>monitor</source>
        <translation>视频监控</translation>
    </message>
    <message>
        <source>person store</source>
        <translation>人员组织</translation>
    </message>
    <message>
        <source>Offline alarm</source>
        <translation>离线告警</translation>
    </message>
    <message>
        <source>face monitoring</source>
        <translation>人脸布控</translation>
    </message>
    <message>
        <source>alarm center</source>
        <translation>告警中心</translation>
    </message>
    <message>
        <source>smart horn</source>
        <translation>智能喇叭</translation>
    </message>
    <message>
        <source>app store</source>
        <translation>应用中心</translation>
    </message>
    <message>
        <source>emergency publicity</source>
        <translation>应急宣传</translation>
    </message>
    <message>
        <source>more</source>
        <translation>更多</translation>
    </message>
    <message>
        <source>UserManual</source>
        <translation>使用指南</translation>
    </message>
    <message>
        <source>请登录</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Minimize</source>
        <translation>最小化</translation>
    </message>
    <message>
        <source>Close</source>
        <translation>关闭</translation>
    </message>
    <message>
        <source>The recording was not saved completely, please save it again</source>
        <translation>录像未能完整保存，请重新保存</translation>
    </message>
    <message>
        <source>Alarms waiting: %1</source>
        <translation>待查看的告警：%1</translation>
    </message>
    <message>
        <source>Face photos are still being added</source>
        <translation>人脸照片仍在添加中</translation>
    </message>
</context>
<context>
    <name>ClientWidget</name>
    <message>
        <source>ClientWidget</source>
        <translation>Dorvik</translation>
    </message>
</context>
<context>
    <name>FeedBackMenuWgt</name>
    <message>
        <source>Feedback</source>
        <translation>意见反馈</translation>
    </message>
    <message>
        <source>Account Logout</source>
        <translation>退出登录</translation>
    </message>
</context>
<context>
    <name>LoginForm</name>
    <message>
        <source>欢迎登录</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>登录</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Version number:</source>
        <translation>版本号：</translation>
    </message>
    <message>
        <source>请输入手机号码</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>手机号码</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>password</source>
        <translation>密码</translation>
    </message>
    <message>
        <source>Verification code</source>
        <translation>验证码</translation>
    </message>
    <message>
        <source>Please enter your password</source>
        <translation>请输入密码</translation>
    </message>
    <message>
        <source>Please enter the verification code</source>
        <translation>请输入验证码</translation>
    </message>
    <message>
        <source>发送验证码</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>登录即代表同意</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>隐私政策</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>和</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>管理员义务告知</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The verification code was sent successfully</source>
        <translation>验证码发送成功</translation>
    </message>
</context>
<context>
    <name>Orvane</name>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>The poll task is in process,are you sure to stop current task to switch menu</source>
        <translation>轮巡任务正在进行，确定停止当前任务并切换吗？</translation>
    </message>
    <message>
        <source>DORVIK</source>
        <translation>DORVIK</translation>
    </message>
    <message>
        <source>Word file(*.docx *.doc)</source>
        <translation>Word 文件(*.docx *.doc)</translation>
    </message>
    <message>
        <source>Excel file(*.xlsx *.xls)</source>
        <translation>Excel 文件(*.xlsx *.xls)</translation>
    </message>
    <message>
        <source>PDF file(*.pdf)</source>
        <translation>PDF 文件(*.pdf)</translation>
    </message>
    <message>
        <source>Image file(*.jpg *.jpeg *.png)</source>
        <translation>图片文件(*.jpg *.jpeg *.png)</translation>
    </message>
    <message>
        <source>All file(*)</source>
        <translation>所有文件(*)</translation>
    </message>
    <message>
        <source>addPool</source>
        <translation>添加轮巡</translation>
    </message>
    <message>
        <source>editPool</source>
        <translation>编辑轮巡</translation>
    </message>
    <message>
        <source>Select Path</source>
        <translation>选择路径</translation>
    </message>
    <message>
        <source>getting data...</source>
        <translation>正在获取数据…</translation>
    </message>
    <message>
        <source>Download success!</source>
        <translation>下载成功！</translation>
    </message>
    <message>
        <source>Download fail!</source>
        <translation>下载失败！</translation>
    </message>
    <message>
        <source>You don&apos;t have pension permission yet. Please go to the app store to open a smart pension account before using it</source>
        <translation>您暂无养老权限，请先前往应用中心开通智慧养老账号</translation>
    </message>
    <message>
        <source>network error..</source>
        <translation>网络错误</translation>
    </message>
    <message>
        <source>network error...</source>
        <translation>网络错误</translation>
    </message>
    <message>
        <source>You are not advised to continue the operation. If you still want to perform the operation, disable the overload protection function in the Settings.&lt;br&gt; &lt;font color=&quot;#FF0000&quot;&gt;Your computer has reached its maximum capacity&lt;/font&gt;</source>
        <translation>不建议继续操作。如仍需操作，请在设置中关闭过载保护功能。&lt;br&gt; &lt;font color=&quot;#FF0000&quot;&gt;您的电脑性能已达上限&lt;/font&gt;</translation>
    </message>
    <message>
        <source>Continuing the operation may affect the use experience or other issues. Do not continue? &lt;br&gt; &lt;font color=&quot;#FF0000&quot;&gt;Your computer has reached its maximum capacity&lt;/font&gt;</source>
        <translation>继续操作可能会影响使用体验或出现其他问题，是否继续？&lt;br&gt; &lt;font color=&quot;#FF0000&quot;&gt;您的电脑性能已达上限&lt;/font&gt;</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>Please configure coordinates</source>
        <translation>请配置坐标</translation>
    </message>
    <message>
        <source>The experience time has expired. Please return to the live broadcast page to apply for permission</source>
        <translation>体验时间已结束，请返回直播页面申请权限</translation>
    </message>
    <message>
        <source>Please return to the live broadcast page to apply for permission</source>
        <translation>请返回直播页面申请权限</translation>
    </message>
    <message>
        <source>Recordings are not part of the trial</source>
        <translation>试看期间无法观看录像</translation>
    </message>
    <message>
        <source>Server error</source>
        <translation>服务器错误</translation>
    </message>
    <message>
        <source>Service error</source>
        <translation>服务异常</translation>
    </message>
    <message>
        <source>The 1-minute trial has ended. If you want to continue watching, please apply for permission to view the video</source>
        <translation>1分钟试看已结束，如需继续观看，请申请视频查看权限</translation>
    </message>
    <message>
        <source>您提交的视频查看权限仍在审核中，感谢您的理解</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>组织认证仍在审核中，请您等待审核通过后再提交视频查看权限申请，感谢您的理解和配合</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>立刻认证</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>尊敬的组织管理员，您好！为了您的隐私安全，请您于%1%2</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>前完成Telvarra企业邮箱认证，若逾期未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>尊敬的组织管理员，您好！为了您的隐私安全，请您完成Telvarra企业邮箱认证，若未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请完成企业邮箱认证</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>尊敬的管理员，您好！为了您的隐私安全，请您于%1%2</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>前完成组织认证，若逾期未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>尊敬的管理员，您好！为了您的隐私安全，请您完成组织认证，若未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>请完成组织认证</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>尊敬的管理员，您好！为保障其他客户分享到组织的视频得到合理的使用与合法的保障，根据相关法律规定，需进行组织认证请您先完成组织认证，组织认证通过后会自动为您开通视频查看权限，感谢您的理解与配合。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>提示</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>尊敬的管理员，您好！为保障其他客户分享到组织的视频得到合理的使用与合法的保障，根据相关法律规定，需进行组织认证。请您先完成组织认证，组织认证通过后会自动为您开通视频查看权限，感谢您的理解与配合。</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Close</source>
        <translation>关闭</translation>
    </message>
    <message>
        <source>Loading…</source>
        <translation>加载中…</translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Tips</source>
        <translation>提示</translation>
    </message>
    <message>
        <source>Initialization failed. Please check computer network and time</source>
        <translation>初始化失败，请检查电脑网络和电脑时间</translation>
    </message>
    <message>
        <source>The system time does not match the web time. Please modify your pc system time!</source>
        <translation>您好，系统监测到您电脑的系统时间与实际时间不符，可能会造成视频监控功能无法正常使用，建议您修改电脑系统时间，谢谢配合！</translation>
    </message>
</context>
<context>
    <name>Quorvale</name>
    <message>
        <source>QuorvaleHome</source>
        <translation>乡村首页</translation>
    </message>
    <message>
        <source>TarrowbyManage</source>
        <translation>乡村管理</translation>
    </message>
</context>
<context>
    <name>QvApplication</name>
    <message>
        <source>System error, please check the computer networking status</source>
        <translation>系统错误，请检查电脑的联网状态</translation>
    </message>
</context>
<context>
    <name>WgtAuthority</name>
    <message>
        <source>申请视频查看权限</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>查看时间：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>未到达权限申请时间</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>刷新</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtBigScreenSetting</name>
    <message>
        <source>BigScreen</source>
        <translation>数据大屏</translation>
    </message>
    <message>
        <source>DangJianScreen</source>
        <translation>党建大屏</translation>
    </message>
    <message>
        <source>OldScreen</source>
        <translation>养老大屏</translation>
    </message>
    <message>
        <source>ModelEdit</source>
        <translation>模块编辑</translation>
    </message>
    <message>
        <source>GovernancePicture</source>
        <translation>治理一张图</translation>
    </message>
    <message>
        <source>FireCtrScreen</source>
        <translation>消防大屏</translation>
    </message>
</context>
<context>
    <name>WgtFeedBackNavigation</name>
    <message>
        <source>Feedback</source>
        <translation>意见反馈</translation>
    </message>
</context>
<context>
    <name>WgtLogin</name>
    <message>
        <source>DORVIK</source>
        <translation>DORVIK</translation>
    </message>
    <message>
        <source>Please enter your cell phone number</source>
        <translation>请输入手机号</translation>
    </message>
    <message>
        <source>Please input the correct mobile phone number</source>
        <translation>请输入正确的手机号码</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>警告</translation>
    </message>
    <message>
        <source>Network connection failed, please check the network connection status of the computer</source>
        <translation>网络连接失败，请检查电脑的网络连接状态</translation>
    </message>
    <message>
        <source>Network exception. Please try again later</source>
        <translation>网络请求异常，请稍后再试</translation>
    </message>
    <message>
        <source>param invalid</source>
        <translation>请输入正确的手机号</translation>
    </message>
    <message>
        <source>send verifyCode error</source>
        <translation>发送验证码错误</translation>
    </message>
    <message>
        <source>verifyCode check error</source>
        <translation>验证码不存在或无效，请重新输入</translation>
    </message>
    <message>
        <source>verifyCode expired</source>
        <translation>验证码已过期</translation>
    </message>
    <message>
        <source>send verifyCode failed! Permanent VerifyCode existed</source>
        <translation>请使用测试验证码</translation>
    </message>
    <message>
        <source>verifyCode send frequently</source>
        <translation>验证码发送频繁</translation>
    </message>
    <message>
        <source>verifyCode error over limit</source>
        <translation>验证码试错超限，十分钟后再试</translation>
    </message>
    <message>
        <source>verifyCode in valid period</source>
        <translation>验证码在有效期内</translation>
    </message>
    <message>
        <source>verification code input error exceeds five times, please try again in ten minutes</source>
        <translation>验证码输入错误超过五次，请十分钟后再试</translation>
    </message>
    <message>
        <source>do not support client type</source>
        <translation>客户端类型无法支持</translation>
    </message>
    <message>
        <source>do not support client version</source>
        <translation>客户端版本不支持</translation>
    </message>
    <message>
        <source>user forbidden</source>
        <translation>用户已禁用</translation>
    </message>
    <message>
        <source>user error, not partner user</source>
        <translation>当前用户不是第三方用户</translation>
    </message>
    <message>
        <source>organization do not exist</source>
        <translation>机构不存在</translation>
    </message>
    <message>
        <source>user do not exist</source>
        <translation>无法发送验证码</translation>
    </message>
    <message>
        <source>You can only get a CAPTCHA once per minute. Please try again later</source>
        <translation>您每分钟只能获得一次验证码。请稍后再试</translation>
    </message>
    <message>
        <source>How many seconds after</source>
        <translation>秒后</translation>
    </message>
    <message>
        <source>To obtain</source>
        <translation>重新获取</translation>
    </message>
    <message>
        <source>Get the verification code</source>
        <translation>获取验证码</translation>
    </message>
    <message>
        <source>network exception. Please try again later</source>
        <translation>网络请求异常，请稍后再试</translation>
    </message>
    <message>
        <source>verifyCode expired2</source>
        <translation>验证码已过期</translation>
    </message>
    <message>
        <source>verifyCode error over limit2</source>
        <translation>验证码试错超限，十分钟后再试</translation>
    </message>
    <message>
        <source>user  not exist or wrong password</source>
        <translation>手机号码、密码或验证码错误</translation>
    </message>
    <message>
        <source>Please enter your password</source>
        <translation>请输入密码</translation>
    </message>
    <message>
        <source>Please enter the verification code</source>
        <translation>请输入验证码</translation>
    </message>
    <message>
        <source>network connection failed, please check the network connection status of the computer</source>
        <translation>网络连接失败，请检查电脑的网络连接状态</translation>
    </message>
    <message>
        <source>Logining...</source>
        <translation>正在登录…</translation>
    </message>
</context>
<context>
    <name>WgtScreenshotEntranceTip</name>
    <message>
        <source>下次不再提示</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>截图/录像存储路径在：</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>更多__设置</source>
        <translation>更多 › 设置</translation>
    </message>
    <message>
        <source>中查看</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtSetting</name>
    <message>
        <source>UserManual</source>
        <translation>使用指南</translation>
    </message>
    <message>
        <source>RecordDown</source>
        <translation>下载中心</translation>
    </message>
    <message>
        <source>CheckUpdate</source>
        <translation>检查更新</translation>
    </message>
    <message>
        <source>Setting</source>
        <translation>设置</translation>
    </message>
    <message>
        <source>About</source>
        <translation>关于</translation>
    </message>
    <message>
        <source>ChgLanguage</source>
        <translation>切换语言</translation>
    </message>
    <message>
        <source>OpenHome</source>
        <translation>进入官网</translation>
    </message>
    <message>
        <source>OtherExplain</source>
        <translation>其他说明</translation>
    </message>
    <message>
        <source>This application has different display effects with different screen resolutions and different zoom layouts. It is recommended to adjust the screen resolution to 1080p, which has the best effect.</source>
        <translation>本应用使用不同屏幕分辨率和不同缩放布局展示效果不同，建议将屏幕分辨率调整为：1080P，效果最佳</translation>
    </message>
</context>
</TS>
