<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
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
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
