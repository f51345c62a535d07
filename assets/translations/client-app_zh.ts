<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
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
        <source>Sign out</source>
        <translation>退出登录</translation>
    </message>
    <message>
        <source>Your session has ended. Please sign in again.</source>
        <translation>登录已失效，请重新登录</translation>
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
    <name>QvApplication</name>
    <message>
        <source>System error, please check the computer networking status</source>
        <translation>系统错误，请检查电脑的联网状态</translation>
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
        <translation>验证码错误</translation>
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
</context>
</TS>
