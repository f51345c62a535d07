/*
 * Builds the maps that go on the data core's command queue. In each, `type` names the command and
 * the other keys hold its arguments, unchecked. The keys are a contract with the code that carries
 * the commands out, so a key renamed here has to be renamed there too, odd spellings included.
 */
#include "core/queue/Commands.h"

namespace commands {

QVariantMap deviceStatus(const QString &deviceId, bool needThumbnail, const QString &branchId)
{
    QVariantMap command{{"type", "DeviceStatus"}, {"deviceId", deviceId}, {"needThumbnail", needThumbnail}};
    // Without a branch id the key is left out altogether, so a reader finds no entry rather than
    // an empty one.
    if (!branchId.isEmpty())
        command["branchId"] = branchId;
    return command;
}

QVariantMap devicesStatus(const QStringList &deviceIds, const QString &branchId, void *model)
{
    // The pointer travels as a plain number, and a null model as 0. The map does not keep the
    // model alive, so the number may outlast it.
    QVariantMap command{
        {"type", "devicesStatus"}, {"deviceIds", deviceIds}, {"object", qulonglong(reinterpret_cast<quintptr>(model))}};
    if (!branchId.isEmpty())
        command["branchId"] = branchId;
    return command;
}

QVariantMap recordEvent(const QString &eventId, qint64 duration, const QString &deviceId, const QString &orgId)
{
    return {{"type", "recordEvent"},
            {"eventId", eventId},
            {"eventDuration", duration},
            {"deviceId", deviceId},
            {"orgId", orgId}};
}

QVariantMap generalRecordEvent(const QString &eventId, const QString &userId, qint64 duration, const QString &extra)
{
    return {{"type", "generalRecordEvent"},
            {"eventId", eventId},
            {"userId", userId},
            {"eventDuration", duration},
            {"extra", extra}};
}

QVariantMap commitPlayRecord(const QString &deviceId, const QString &startTime, const QString &endTime)
{
    return {{"type", "commitPlayRecord"}, {"deviceId", deviceId}, {"startTime", startTime}, {"endTime", endTime}};
}

QVariantMap playRecordCommitNew(const QString &eventId, const QString &deviceId, const QString &startTime,
                                const QString &endTime)
{
    return {{"type", "playRecordCommitNew"},
            {"eventId", eventId},
            {"deviceId", deviceId},
            {"startTime", startTime},
            {"endTime", endTime}};
}

QVariantMap commitDownLoadRecord(const QString &deviceId, const QVariant &startTime, const QVariant &endTime)
{
    // The times stay the variants that the caller passed; nothing here turns them into text.
    return {{"type", "commitDownLoadRecord"}, {"deviceId", deviceId}, {"startTime", startTime}, {"endTime", endTime}};
}

QVariantMap generalStorePreviewScene(const QString &deviceId, int windowIndex)
{
    // The key is `windIndex`, unlike the parameter's name.
    return {{"type", "generalStorePreviewScene"}, {"deviceId", deviceId}, {"windIndex", windowIndex}};
}

QVariantMap generalStoreUserInfo(const QString &userName, int splitMode)
{
    // The key is `spliteMode`, spelled differently from the parameter.
    return {{"type", "generalStoreUserInfo"}, {"userName", userName}, {"spliteMode", splitMode}};
}

} // namespace commands
