/*
 * Keeps the record of one device behind a lock and hands out copies of it. The setters change the
 * record under the lock and mirror some values in plain members. A new device token makes the
 * detail invalid until setDetail() stores a fresh one.
 */
#include "records/DeviceInfo.h"

#include <Pennock/TextField.h>

#include <QDeadlineTimer>

DeviceInfo::DeviceInfo(const QString &deviceId, QObject *parent) : QObject(parent)
{
    setText(m_deviceRecord->deviceId, deviceId.toUtf8());
}

Qv_DEVICE_INFO DeviceInfo::GetDeviceInfo() const
{
    Qv_DEVICE_INFO copy = *m_deviceRecord;
    // Derived from type at every call, so the value stored in the record does not count.
    copy.nationalStandard = type == DEVICE_FACTORY_GB;
    return copy;
}

bool DeviceInfo::IsLanAuthorized() const
{
    return m_deviceRecord->lan.key[0] != '\0';
}

QDateTime DeviceInfo::clockTime(qint64 time) const
{
    const QDateTime here = QDateTime::fromMSecsSinceEpoch(time);
    // Family 2 names its recordings in the computer's local time.
    if (type == DEVICE_FACTORY_CRESK)
        return here;
    const auto record = m_deviceRecord.lock();
    // A reference into the record, so the lock must be held until the result has been computed.
    const QTimeZone &zone = record->detail.timeZone;
    // Without a valid zone the fixed offset applies: 480 minutes become 28800 seconds, or UTC+8.
    return zone.isValid() ? here.toTimeZone(zone) : here.toOffsetFromUtc(record->detail.utcOffsetMinutes * 60);
}

void DeviceInfo::setCloudId(const char *text)
{
    const auto record = m_deviceRecord.lock();
    setText(record->detail.cloudId, text);
    cloudId = QString::fromUtf8(text);
}

void DeviceInfo::setShareId(const char *text)
{
    const auto record = m_deviceRecord.lock();
    setText(record->detail.shareId, text);
    shareId = QString::fromUtf8(text);
}

void DeviceInfo::setDeviceToken(const char *text)
{
    const auto record = m_deviceRecord.lock();
    // Setting the same token again must not make a valid detail invalid.
    if (QByteArray(text) == record->detail.token)
        return;
    setText(record->detail.token, text);
    record->detailValid = false;
    token = QString::fromUtf8(text);
}

void DeviceInfo::setTokenForShareId(const char *forShareId, const char *text)
{
    const auto record = m_deviceRecord.lock();
    // Drops a token that belongs to another share than the current one. Unlike setDeviceToken(),
    // this leaves detailValid as it is.
    if (QByteArray(forShareId) != record->detail.shareId)
        return;
    setText(record->detail.token, text);
    token = QString::fromUtf8(text);
}

void DeviceInfo::setDetail(const QvDeviceDetailInfo &detail, const QvDeviceAbilities &abilities)
{
    const auto record = m_deviceRecord.lock();
    // Replaces the detail as a whole, including its token, ids and time zone.
    record->detail = detail;
    record->abilities = abilities;
    record->detailValid = true;
    // A monotonic time in milliseconds, so the age of the detail does not jump when the computer's
    // clock is changed.
    detailTime = QDeadlineTimer::current().deadline();
    talkSupported = abilities.talk;
    ebikeDetection = abilities.ebikeDetect;
}
