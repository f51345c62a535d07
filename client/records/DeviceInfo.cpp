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
    copy.nationalStandard = type == DEVICE_FACTORY_GB;
    return copy;
}

bool DeviceInfo::IsLanAuthorized() const
{
    const auto record = m_deviceRecord.lock();
    return record->lanValid && record->lan.lanCredentialSet;
}

QDateTime DeviceInfo::clockTime(qint64 time) const
{
    const QDateTime here = QDateTime::fromMSecsSinceEpoch(time);
    // Family 2 names its recordings in the computer's local time.
    if (type == DEVICE_FACTORY_CRESK)
        return here.toOffsetFromUtc(here.offsetFromUtc());
    const auto record = m_deviceRecord.lock();
    return here.toOffsetFromUtc((record->detail.channelDefault * 60 + record->detail.offsetMinutes) * 60);
}

void DeviceInfo::setDeviceName(const char *text)
{
    const auto record = m_deviceRecord.lock();
    setText(record->detail.deviceName, text);
    name = QString::fromUtf8(text);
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
    if (QByteArray(text) == record->detail.token)
        return;
    setText(record->detail.token, text);
    record->detailValid = 0;
    token = QString::fromUtf8(text);
}

void DeviceInfo::setTokenForShareId(const char *forShareId, const char *text)
{
    const auto record = m_deviceRecord.lock();
    if (QByteArray(forShareId) != record->detail.shareId)
        return;
    setText(record->detail.token, text);
    token = QString::fromUtf8(text);
}

void DeviceInfo::setDetail(const QvDeviceDetailInfo &detail, const QvDeviceAccessInfo &access)
{
    const auto record = m_deviceRecord.lock();
    record->detail = detail;
    record->access = access;
    record->detailValid = 1;
    detailTime = QDeadlineTimer::current().deadline();
    talkSupported = access.talk != 0;
    ebikeDetection = access.ebikeDetect != 0;
}
