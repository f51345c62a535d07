<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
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
        <source>Sign out</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Your session has ended. Please sign in again.</source>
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
        <translation>Initialization failed. Please check this computer's network and time.</translation>
    </message>
    <message>
        <source>The system time does not match the web time. Please modify your pc system time!</source>
        <translation>This computer's clock differs from the network time. Please correct it, or video may not work.</translation>
    </message>
</context>
<context>
    <name>QvApplication</name>
    <message>
        <source>System error, please check the computer networking status</source>
        <translation>No connection. Please check this computer's network.</translation>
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
        <translation>No connection. Please check this computer's network.</translation>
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
        <translation>No connection. Please check this computer's network.</translation>
    </message>
</context>
</TS>
