#include "DeviceFacts.h"

#include "records/DeviceMgr.h"

#include <Brannock/QvLocalConfig.h>
#include <Gorrin/StringUtil.h>

#include <QDateTime>

namespace {

QSharedPointer<DeviceInfo> recordOf(const QString &deviceId)
{
    return DeviceMgr::GetInstance()->GetDevice(deviceId);
}

} // namespace

DeviceFacts deviceFacts(const QString &deviceId)
{
    DeviceFacts facts;
    if (deviceId.isEmpty())
        return facts;
    const auto device = recordOf(deviceId);
    facts.name = device->getDeviceName();
    facts.family = device->getType();
    facts.isAwake = device->isOnline() && !device->sleepStatus;
    facts.utcOffsetHours = device->GetDeviceInfoPtr()->detail.channelDefault;
    if (device->GetDeviceInfoPtr()->detail.sourceMode == VIEW_TIMELINE_SD_CARD)
        facts.timelineType = VIEW_TIMELINE_SD_CARD;
    facts.latitude = device->latitude;
    facts.longitude = device->longitude;
    return facts;
}

void storeTimelineType(const QString &deviceId, VIEW_TIMELINE_TYPE_E type)
{
    recordOf(deviceId)->GetDeviceInfoPtr()->detail.sourceMode = type;
}

void storeVideoQuality(const QString &deviceId, VIDEO_QUALITY quality)
{
    recordOf(deviceId)->videoQuality = quality;
}

void storePlayStartTime(const QString &deviceId)
{
    recordOf(deviceId)->playStartTime = QDateTime::currentMSecsSinceEpoch();
}

QString captureFileStem(const QString &deviceId)
{
    const auto device = recordOf(deviceId);
    QString name = device->getDeviceName();
    Gorrin::StringUtil::stringRemoveSpecialCharacters(name);
    return QStringLiteral("%1-%2-%3")
        .arg(QString::number(device->getCameraId()), name.remove(' '),
             QDateTime::currentDateTime().toString("yyyy_MM_dd-HH_mm_ss_zzz"));
}

QString recordFolder()
{
    return QString::fromStdString(localConfigInstance()->GetRecordPath());
}
