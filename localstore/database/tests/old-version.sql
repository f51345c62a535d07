-- A database as the first version left it. Its live view had one user, and passwords lay in it as they are.
CREATE TABLE UserInfo (id Integer PRIMARY KEY autoincrement, user_name varchar(108) NOT NULL, phone_num varchar(16) NOT NULL, email varchar(108) NOT NULL, user_id varchar(108) NOT NULL, pass_word varchar(108) NOT NULL, auto_login Integer NOT NULL);
CREATE TABLE AlarmMessage (id Integer PRIMARY KEY autoincrement, alarm_type Integer NOT NULL, hasService Integer NOT NULL, user_id varchar(108) NOT NULL, event_id varchar(48) NOT NULL, device_name varchar(108) NOT NULL, device_id varchar(108) NOT NULL, start_datetime TIMESTAMP NOT NULL, end_datetime TIMESTAMP NOT NULL, url varchar(256) NOT NULL);
CREATE TABLE HistoryInfo (id Integer PRIMARY KEY autoincrement, user_id varchar(256) NOT NULL, device_name varchar(512) NOT NULL, device_id varchar(256) NOT NULL, brandId varchar(256) NOT NULL, date_time varchar(24) NOT NULL, url varchar(256) NOT NULL);
CREATE TABLE ShowLatitudeTable (user_id varchar(108) NOT NULL PRIMARY KEY, show Integer NOT NULL);
CREATE TABLE DeviceInfoStayStatusTable (user_id varchar(108) NOT NULL PRIMARY KEY, stay Integer NOT NULL);
CREATE TABLE [PlayDeviceInfo] ([windowIndex] INTEGER NOT NULL, [deviceId] TEXT NOT NULL, [brandId] TEXT NOT NULL, [productType] INTEGER NOT NULL, [splitMode] INTEGER NOT NULL, [currentSplitMode] INTEGER NOT NULL, [IsAudioPlaying] INTEGER NOT NULL, CONSTRAINT [PK_PlayDeviceInfo] PRIMARY KEY ([windowIndex]));
CREATE TABLE TaskRecordDown (userId text NOT NULL, taskName text NOT NULL, brandId text NOT NULL, deviceId text NOT NULL, deviceName text NOT NULL, startTime text NOT NULL, endTime text NOT NULL, dirPath text NOT NULL, productType bigint NULL, status bigint DEFAULT (0) NOT NULL, updatetime text DEFAULT (datetime('now','localtime')) NOT NULL, PRIMARY KEY (userId, taskName));
CREATE TABLE AlarmPopStatusTable (user_id varchar(108) NOT NULL PRIMARY KEY, status Integer NOT NULL);

INSERT INTO UserInfo VALUES (7, 'ann', '13800000000', 'ann@example.org', 'u-1', 'c2VjcmV0IQ==', 4);
INSERT INTO AlarmMessage VALUES (1, 3, 1, 'u-1', 'e-1', 'Door', 'd-1', '2999-01-01 08:00:00', '2999-01-01 08:00:30', '');
INSERT INTO HistoryInfo VALUES (5, 'u-1', 'Tür 门', 'd-1', 'b-1', '', 'share-1');
INSERT INTO ShowLatitudeTable VALUES ('u-1', 0);
INSERT INTO DeviceInfoStayStatusTable VALUES ('u-1', 1);
INSERT INTO PlayDeviceInfo VALUES (0, 'd-1', 'b-1', 1, 4, 4, -1), (3, 'd-2', 'b-1', 1, 4, 4, -1);
INSERT INTO TaskRecordDown VALUES ('u-1', 'morning', 'b-1', 'd-1', 'Door', '20230101080000000', '20230101090000000', '/srv', NULL, 10, '2023-01-01 10:00:00');
INSERT INTO AlarmPopStatusTable VALUES ('u-1', 0);
