<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>AlarmLinkNotice</name>
    <message>
        <source>Alarms are received again. Some may have been missed.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>No alarms can be received at the moment. The connection is being restored.</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>AuthMessageBox</name>
    <message>
        <source>我知道了</source>
        <translation>Got it</translation>
    </message>
    <message>
        <source>立刻认证</source>
        <translation>Certify now</translation>
    </message>
</context>
<context>
    <name>CTitleWidget</name>
    <message>
        <source>Restore</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Maximize</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>DORVIK</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Logining...</source>
        <translation>Signing in…</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>Notice</translation>
    </message>
    <message>
        <source>Are you sure to log out?</source>
        <translation>Do you want to sign out?</translation>
    </message>
    <message>
        <source>Logoutting,please wait</source>
        <translation>Signing out…</translation>
    </message>
    <message>
        <source>Account is logged in on other devices</source>
        <translation>Your account has signed in on another device.</translation>
    </message>
    <message>
        <source>Your session has ended. Please log in again</source>
        <translation>Your session has ended. Please sign in again.</translation>
    </message>
    <message>
        <source>The organization has been modified. Please log in again</source>
        <translation>The organisation has changed. Please sign in again.</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>Account has been deleted.</source>
        <translation>Your account has been deleted.</translation>
    </message>
    <message>
        <source>User deleted</source>
        <translation>This user no longer exists.</translation>
    </message>
    <message>
        <source>Are you sure to exit?</source>
        <translation>Do you want to quit?</translation>
    </message>
    <message>
        <source>You don&apos;t have smart speaker permission at present.Please contact your superior administrator to open it</source>
        <translation>You may not use the smart speaker. Please ask your administrator for access.</translation>
    </message>
    <message>
        <source>The smart speaker service is not responding. Please try again later</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>merrowdale</source>
        <translation>Overview</translation>
    </message>
    <message>
        <source>quorvale</source>
        <translation>Village</translation>
    </message>
    <message>
        <source>tovrin</source>
        <translation>Region</translation>
    </message>
    <message>
        <source>data big screen</source>
        <translation>Screens</translation>
    </message>
    <message>
        <source>monitor</source>
        <translation>Monitor</translation>
    </message>
    <message>
        <source>person store</source>
        <translation>Staff</translation>
    </message>
    <message>
        <source>Offline alarm</source>
        <translation>Offline</translation>
    </message>
    <message>
        <source>face monitoring</source>
        <translation>Faces</translation>
    </message>
    <message>
        <source>alarm center</source>
        <translation>Alarms</translation>
    </message>
    <message>
        <source>smart horn</source>
        <translation>Speaker</translation>
    </message>
    <message>
        <source>app store</source>
        <translation>Apps</translation>
    </message>
    <message>
        <source>emergency publicity</source>
        <translation>Publicity</translation>
    </message>
    <message>
        <source>more</source>
        <translation>More</translation>
    </message>
    <message>
        <source>UserManual</source>
        <translation>User guide</translation>
    </message>
    <message>
        <source>请登录</source>
        <translation>Sign in</translation>
    </message>
    <message>
        <source>Minimize</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Close</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The recording was not saved completely, please save it again</source>
        <translation>The recording was not saved completely. Please save it again.</translation>
    </message>
    <message>
        <source>Alarms waiting: %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Face photos are still being added</source>
        <translation type="unfinished"></translation>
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
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Account Logout</source>
        <translation>Sign out</translation>
    </message>
</context>
<context>
    <name>LoginForm</name>
    <message>
        <source>欢迎登录</source>
        <translation>Welcome</translation>
    </message>
    <message>
        <source>登录</source>
        <translation>Sign in</translation>
    </message>
    <message>
        <source>Version number:</source>
        <translation>Version: </translation>
    </message>
    <message>
        <source>请输入手机号码</source>
        <translation>Enter your phone number</translation>
    </message>
    <message>
        <source>手机号码</source>
        <translation>Phone number</translation>
    </message>
    <message>
        <source>password</source>
        <translation>Password</translation>
    </message>
    <message>
        <source>Verification code</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please enter your password</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please enter the verification code</source>
        <translation>Enter the code</translation>
    </message>
    <message>
        <source>发送验证码</source>
        <translation>Send code</translation>
    </message>
    <message>
        <source>登录即代表同意</source>
        <translation>I accept the</translation>
    </message>
    <message>
        <source>隐私政策</source>
        <translation>Privacy Policy</translation>
    </message>
    <message>
        <source>和</source>
        <translation>and</translation>
    </message>
    <message>
        <source>管理员义务告知</source>
        <translation>Admin Duties</translation>
    </message>
    <message>
        <source>The verification code was sent successfully</source>
        <translation>The code has been sent</translation>
    </message>
</context>
<context>
    <name>Orvane</name>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>The poll task is in process,are you sure to stop current task to switch menu</source>
        <translation>A polling plan is running. Do you want to stop it and go on?</translation>
    </message>
    <message>
        <source>DORVIK</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Word file(*.docx *.doc)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Excel file(*.xlsx *.xls)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>PDF file(*.pdf)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Image file(*.jpg *.jpeg *.png)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>All file(*)</source>
        <translation>All files(*)</translation>
    </message>
    <message>
        <source>addPool</source>
        <translation>New polling plan</translation>
    </message>
    <message>
        <source>editPool</source>
        <translation>Edit polling plan</translation>
    </message>
    <message>
        <source>Select Path</source>
        <translation>Save as</translation>
    </message>
    <message>
        <source>getting data...</source>
        <translation>Loading…</translation>
    </message>
    <message>
        <source>Download success!</source>
        <translation>Download complete</translation>
    </message>
    <message>
        <source>Download fail!</source>
        <translation>Download failed</translation>
    </message>
    <message>
        <source>You don&apos;t have pension permission yet. Please go to the app store to open a smart pension account before using it</source>
        <translation>You have no access to elderly care yet. Please open an account for it in the application centre.</translation>
    </message>
    <message>
        <source>network error..</source>
        <translation>Network error</translation>
    </message>
    <message>
        <source>network error...</source>
        <translation>Network error</translation>
    </message>
    <message>
        <source>You are not advised to continue the operation. If you still want to perform the operation, disable the overload protection function in the Settings.&lt;br&gt; &lt;font color=&quot;#FF0000&quot;&gt;Your computer has reached its maximum capacity&lt;/font&gt;</source>
        <translation>No further video is started. To go on anyway, turn off overload protection in the settings.&lt;br&gt; &lt;font color=&quot;#FF0000&quot;&gt;Your computer has reached its maximum capacity&lt;/font&gt;</translation>
    </message>
    <message>
        <source>Continuing the operation may affect the use experience or other issues. Do not continue? &lt;br&gt; &lt;font color=&quot;#FF0000&quot;&gt;Your computer has reached its maximum capacity&lt;/font&gt;</source>
        <translation>Another video may make the others stutter. Do you want to go on?&lt;br&gt; &lt;font color=&quot;#FF0000&quot;&gt;Your computer has reached its maximum capacity&lt;/font&gt;</translation>
    </message>
    <message>
        <source>Tips</source>
        <translation>Notice</translation>
    </message>
    <message>
        <source>Please configure coordinates</source>
        <translation>Please set the coordinates first</translation>
    </message>
    <message>
        <source>The experience time has expired. Please return to the live broadcast page to apply for permission</source>
        <translation>The trial has ended. Please apply for access on the live view page.</translation>
    </message>
    <message>
        <source>Please return to the live broadcast page to apply for permission</source>
        <translation>Please apply for access on the live view page.</translation>
    </message>
    <message>
        <source>Recordings are not part of the trial</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Server error</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Service error</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The 1-minute trial has ended. If you want to continue watching, please apply for permission to view the video</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>您提交的视频查看权限仍在审核中，感谢您的理解</source>
        <translation>Your application for video access is still under review.</translation>
    </message>
    <message>
        <source>您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解</source>
        <translation>Your organisation&apos;s certification is still under review. You will get video access as soon as it is approved.</translation>
    </message>
    <message>
        <source>组织认证仍在审核中，请您等待审核通过后再提交视频查看权限申请，感谢您的理解和配合</source>
        <translation>Your organisation&apos;s certification is still under review. Please apply for video access once it is approved.</translation>
    </message>
    <message>
        <source>立刻认证</source>
        <translation>Certify now</translation>
    </message>
    <message>
        <source>尊敬的组织管理员，您好！为了您的隐私安全，请您于%1%2</source>
        <translation>To protect your privacy, please act by %1%2</translation>
    </message>
    <message>
        <source>前完成Telvarra企业邮箱认证，若逾期未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。</source>
        <translation>: certify your Telvarra company e-mail address. Otherwise Telvarra5GQuorvill cannot be used after that date.</translation>
    </message>
    <message>
        <source>尊敬的组织管理员，您好！为了您的隐私安全，请您完成Telvarra企业邮箱认证，若未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。</source>
        <translation>To protect your privacy, please certify your Telvarra company e-mail address. Telvarra5GQuorvill cannot be used without it.</translation>
    </message>
    <message>
        <source>请完成企业邮箱认证</source>
        <translation>Please certify your company e-mail</translation>
    </message>
    <message>
        <source>尊敬的管理员，您好！为了您的隐私安全，请您于%1%2</source>
        <translation>To protect your privacy, please act by %1%2</translation>
    </message>
    <message>
        <source>前完成组织认证，若逾期未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。</source>
        <translation>: certify your organisation. Otherwise Telvarra5GQuorvill cannot be used after that date.</translation>
    </message>
    <message>
        <source>尊敬的管理员，您好！为了您的隐私安全，请您完成组织认证，若未认证将无法使用Telvarra5GQuorvill，感谢您的理解与配合。</source>
        <translation>To protect your privacy, please certify your organisation. Telvarra5GQuorvill cannot be used without it.</translation>
    </message>
    <message>
        <source>请完成组织认证</source>
        <translation>Please certify your organisation</translation>
    </message>
    <message>
        <source>尊敬的管理员，您好！为保障其他客户分享到组织的视频得到合理的使用与合法的保障，根据相关法律规定，需进行组织认证请您先完成组织认证，组织认证通过后会自动为您开通视频查看权限，感谢您的理解与配合。</source>
        <translation>The law requires your organisation to be certified, so that video that other customers share with it is used properly. You will get video access as soon as the certification is approved.</translation>
    </message>
    <message>
        <source>提示</source>
        <translation>Notice</translation>
    </message>
    <message>
        <source>您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解。</source>
        <translation>Your organisation&apos;s certification is still under review. You will get video access as soon as it is approved.</translation>
    </message>
    <message>
        <source>尊敬的管理员，您好！为保障其他客户分享到组织的视频得到合理的使用与合法的保障，根据相关法律规定，需进行组织认证。请您先完成组织认证，组织认证通过后会自动为您开通视频查看权限，感谢您的理解与配合。</source>
        <translation>The law requires your organisation to be certified, so that video that other customers share with it is used properly. You will get video access as soon as the certification is approved.</translation>
    </message>
    <message>
        <source>Close</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Loading…</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Tips</source>
        <translation>Notice</translation>
    </message>
    <message>
        <source>Initialization failed. Please check computer network and time</source>
        <translation>Initialization failed. Please check this computer&apos;s network and time.</translation>
    </message>
    <message>
        <source>The system time does not match the web time. Please modify your pc system time!</source>
        <translation>This computer&apos;s clock differs from the network time. Please correct it, or video may not work.</translation>
    </message>
</context>
<context>
    <name>Quorvale</name>
    <message>
        <source>QuorvaleHome</source>
        <translation>Village home</translation>
    </message>
    <message>
        <source>TarrowbyManage</source>
        <translation>Village management</translation>
    </message>
</context>
<context>
    <name>QvApplication</name>
    <message>
        <source>System error, please check the computer networking status</source>
        <translation>No connection. Please check this computer&apos;s network.</translation>
    </message>
</context>
<context>
    <name>WgtAuthority</name>
    <message>
        <source>申请视频查看权限</source>
        <translation>Apply for video access</translation>
    </message>
    <message>
        <source>查看时间：</source>
        <translation>Access begins:</translation>
    </message>
    <message>
        <source>未到达权限申请时间</source>
        <translation>Your access has not begun yet</translation>
    </message>
    <message>
        <source>刷新</source>
        <translation>Refresh</translation>
    </message>
    <message>
        <source>您提交的组织认证仍在审核中，审核通过后自动为您开通视频查看权限，感谢您的理解</source>
        <translation>Your organisation&apos;s certification is still under review. You will get video access as soon as it is approved.</translation>
    </message>
</context>
<context>
    <name>WgtBigScreenSetting</name>
    <message>
        <source>BigScreen</source>
        <translation>Data screen</translation>
    </message>
    <message>
        <source>DangJianScreen</source>
        <translation>Party affairs</translation>
    </message>
    <message>
        <source>OldScreen</source>
        <translation>Elderly care</translation>
    </message>
    <message>
        <source>ModelEdit</source>
        <translation>Edit modules</translation>
    </message>
    <message>
        <source>GovernancePicture</source>
        <translation>Governance map</translation>
    </message>
    <message>
        <source>FireCtrScreen</source>
        <translation>Fire control</translation>
    </message>
</context>
<context>
    <name>WgtFeedBackNavigation</name>
    <message>
        <source>Feedback</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtLogin</name>
    <message>
        <source>DORVIK</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please enter your cell phone number</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please input the correct mobile phone number</source>
        <translation>Please enter a phone number of 11 digits</translation>
    </message>
    <message>
        <source>Warn</source>
        <translation>Warning</translation>
    </message>
    <message>
        <source>Network connection failed, please check the network connection status of the computer</source>
        <translation>No connection. Please check this computer&apos;s network.</translation>
    </message>
    <message>
        <source>Network exception. Please try again later</source>
        <translation>The request failed. Please try again later.</translation>
    </message>
    <message>
        <source>param invalid</source>
        <translation>Please enter a valid phone number</translation>
    </message>
    <message>
        <source>send verifyCode error</source>
        <translation>The code could not be sent</translation>
    </message>
    <message>
        <source>verifyCode check error</source>
        <translation>The code is wrong or no longer valid</translation>
    </message>
    <message>
        <source>verifyCode expired</source>
        <translation>The code has expired</translation>
    </message>
    <message>
        <source>send verifyCode failed! Permanent VerifyCode existed</source>
        <translation>Please use your test code</translation>
    </message>
    <message>
        <source>verifyCode send frequently</source>
        <translation>Too many codes have been requested</translation>
    </message>
    <message>
        <source>verifyCode error over limit</source>
        <translation>Too many wrong codes. Try again in ten minutes.</translation>
    </message>
    <message>
        <source>verifyCode in valid period</source>
        <translation>The last code is still valid</translation>
    </message>
    <message>
        <source>verification code input error exceeds five times, please try again in ten minutes</source>
        <translation>More than five wrong codes. Try again in ten minutes.</translation>
    </message>
    <message>
        <source>do not support client type</source>
        <translation>This type of client is not supported</translation>
    </message>
    <message>
        <source>do not support client version</source>
        <translation>This version of the client is not supported</translation>
    </message>
    <message>
        <source>user forbidden</source>
        <translation>This account is disabled</translation>
    </message>
    <message>
        <source>user error, not partner user</source>
        <translation>This is not a partner account</translation>
    </message>
    <message>
        <source>organization do not exist</source>
        <translation>The organisation does not exist</translation>
    </message>
    <message>
        <source>user do not exist</source>
        <translation>No code can be sent to this number</translation>
    </message>
    <message>
        <source>You can only get a CAPTCHA once per minute. Please try again later</source>
        <translation>Only one code is sent per minute. Please try again later.</translation>
    </message>
    <message>
        <source>How many seconds after</source>
        <translation> s </translation>
    </message>
    <message>
        <source>To obtain</source>
        <translation>to resend</translation>
    </message>
    <message>
        <source>Get the verification code</source>
        <translation>Send code</translation>
    </message>
    <message>
        <source>network exception. Please try again later</source>
        <translation>The request failed. Please try again later.</translation>
    </message>
    <message>
        <source>verifyCode expired2</source>
        <translation>The code has expired</translation>
    </message>
    <message>
        <source>verifyCode error over limit2</source>
        <translation>Too many wrong codes. Try again in ten minutes.</translation>
    </message>
    <message>
        <source>user  not exist or wrong password</source>
        <translation>The phone number, password or code is wrong</translation>
    </message>
    <message>
        <source>Please enter your password</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please enter the verification code</source>
        <translation>Enter the code</translation>
    </message>
    <message>
        <source>network connection failed, please check the network connection status of the computer</source>
        <translation>No connection. Please check this computer&apos;s network.</translation>
    </message>
    <message>
        <source>Logining...</source>
        <translation>Signing in…</translation>
    </message>
</context>
<context>
    <name>WgtScreenshotEntranceTip</name>
    <message>
        <source>下次不再提示</source>
        <translation>Do not show this again</translation>
    </message>
    <message>
        <source>截图/录像存储路径在：</source>
        <translation>Screenshots and recordings: see</translation>
    </message>
    <message>
        <source>更多__设置</source>
        <translation>More › Settings</translation>
    </message>
    <message>
        <source>中查看</source>
        <translation>for the folders</translation>
    </message>
</context>
<context>
    <name>WgtSetting</name>
    <message>
        <source>UserManual</source>
        <translation>User guide</translation>
    </message>
    <message>
        <source>RecordDown</source>
        <translation>Downloads</translation>
    </message>
    <message>
        <source>CheckUpdate</source>
        <translation>Check for updates</translation>
    </message>
    <message>
        <source>Setting</source>
        <translation>Settings</translation>
    </message>
    <message>
        <source>About</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>ChgLanguage</source>
        <translation>Language</translation>
    </message>
    <message>
        <source>OpenHome</source>
        <translation>Web site</translation>
    </message>
    <message>
        <source>OtherExplain</source>
        <translation>Display note</translation>
    </message>
    <message>
        <source>This application has different display effects with different screen resolutions and different zoom layouts. It is recommended to adjust the screen resolution to 1080p, which has the best effect.</source>
        <translation>Windows look a little different at other screen resolutions and scalings. 1920×1080 is recommended.</translation>
    </message>
</context>
</TS>
