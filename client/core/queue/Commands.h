#pragma once

#include <QStringList>
#include <QVariantMap>

// The records of the data core's command queue; CGetDeviceInfo carries them out. Any thread may push one:
//
//     QvDataCore::Instance()->PushContext(commands::deviceStatus(deviceId, true), false);
//
// Nothing is reported back, a failed command is not repeated, and a sign-out drops those that still wait. Six run at a
// time, so they may finish out of order. Usage reports go on to a ReportQueue, as nobody waits for them. Times are
// "yyyy-MM-dd hh:mm:ss".
namespace commands {

// Refreshes the record of one device, and its thumbnail if it has none.
QVariantMap deviceStatus(const QString &deviceId, bool needThumbnail, const QString &branchId = {});

// Refreshes the online states of devices, then notifies the model that asked.
QVariantMap devicesStatus(const QStringList &deviceIds, const QString &branchId = {}, void *model = nullptr);

// Usage reports; see also UsageRecording.h. Durations are in milliseconds.
QVariantMap recordEvent(const QString &eventId, qint64 duration, const QString &deviceId, const QString &orgId);
QVariantMap generalRecordEvent(const QString &eventId, const QString &userId, qint64 duration, const QString &extra);
QVariantMap commitPlayRecord(const QString &deviceId, const QString &startTime, const QString &endTime);
QVariantMap playRecordCommitNew(const QString &eventId, const QString &deviceId, const QString &startTime,
                                const QString &endTime);
QVariantMap commitDownLoadRecord(const QString &deviceId, const QVariant &startTime, const QVariant &endTime);

// Stores which device a window shows, and enters it in the play history. The main window pushes it to the front.
QVariantMap generalStorePreviewScene(const QString &deviceId, int windowIndex);

// Stores the user's split-screen mode. Pushed to the front.
QVariantMap generalStoreUserInfo(const QString &userName, int splitMode);

} // namespace commands
