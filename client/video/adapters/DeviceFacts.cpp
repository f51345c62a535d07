/*
 * Copies what a video window needs from a device's record into a plain DeviceFacts value, and
 * writes single values back to the record. It also names time zones and builds the file names of
 * snapshots and recordings. captureFileStem joins these parts: zoneInFileName adds a zone where
 * the clocks differ, and fitIntoFileName shortens the device name to the space that is left.
 */
#include "DeviceFacts.h"

#include "records/DeviceMgr.h"

#include <Brannock/QvLocalConfig.h>
#include <Gorrin/StringUtil.h>

namespace {

QSharedPointer<DeviceInfo> recordOf(const QString &deviceId)
{
    return DeviceMgr::Instance()->GetDevice(deviceId);
}

// "UTC+8" or "UTC-3:30".
QString zoneName(int utcOffset)
{
    // The sign is set aside first: -12600 seconds give 210 minutes, hence 3 hours and 30 minutes,
    // and "UTC-3:30".
    const int minutes = qAbs(utcOffset) / 60;
    const QString hours = QString("UTC%1%2").arg(utcOffset < 0 ? "-" : "+").arg(minutes / 60);
    return minutes % 60 == 0 ? hours : hours + QString::asprintf(":%02d", minutes % 60);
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
    facts.utcOffset = device->clockTime(QDateTime::currentMSecsSinceEpoch()).offsetFromUtc();
    // Any other stored type leaves the default, the cloud time line.
    if (device->GetDeviceInfoPtr()->detail.timelineType == VIEW_TIMELINE_SD_CARD)
        facts.timelineType = VIEW_TIMELINE_SD_CARD;
    facts.latitude = device->latitude;
    facts.longitude = device->longitude;
    return facts;
}

qint64 startOfDay(QDateTime time, QDate date)
{
    // Changing date and time keeps the zone of `time`, so midnight on a UTC+8 clock is 16:00 UTC
    // of the day before.
    time.setDate(date);
    time.setTime({0, 0});
    return time.toMSecsSinceEpoch();
}

void storeTimelineType(const QString &deviceId, VIEW_TIMELINE_TYPE_E type)
{
    recordOf(deviceId)->GetDeviceInfoPtr()->detail.timelineType = type;
}

void storeVideoQuality(const QString &deviceId, VIDEO_QUALITY quality)
{
    recordOf(deviceId)->videoQuality = quality;
}

void storePlayStartTime(const QString &deviceId)
{
    recordOf(deviceId)->playStartTime = QDateTime::currentMSecsSinceEpoch();
}

void storeOnline(const QString &deviceId)
{
    recordOf(deviceId)->onlineStatus = 1;
}

QString foreignZoneOf(const QDateTime &time)
{
    const int offset = time.offsetFromUtc();
    // Compares the offsets at that very moment, so summer time counts and zones with equal offsets
    // are not foreign.
    return offset == time.toLocalTime().offsetFromUtc() ? QString() : zoneName(offset);
}

QString zoneInFileName(const QString &deviceId, qint64 time)
{
    const int offset = QDateTime::fromMSecsSinceEpoch(time).offsetFromUtc();
    const bool isOnTimeline = recordOf(deviceId)->clockTime(time).offsetFromUtc() == offset;
    // Windows allows no colon in file names, so an offset of 19800 seconds gives "-UTC+5_30".
    return isOnTimeline ? QString() : '-' + zoneName(offset).replace(':', '_');
}

QString fitIntoFileName(const QString &name, const QString &rest)
{
    constexpr int longestFileName = 255; // bytes
    // Ten characters and the terminating null, 11 bytes. A `rest` of 30 bytes leaves 255 - 11 - 30
    // = 214 for the name.
    constexpr int reserved = sizeof "_99999.mp4";
    return Gorrin::StringUtil::cutToBytes(name, longestFileName - reserved - rest.toUtf8().size());
}

QString captureFileStem(const QString &deviceId)
{
    const auto device = recordOf(deviceId);
    QString name = device->getDeviceName();
    Gorrin::StringUtil::stringRemoveSpecialCharacters(name);
    const QString id = QString::number(device->getCameraId()) + '-';
    // Read once, so that the time and its zone belong to the same moment. The time text comes
    // before the name is cut, because its length counts.
    const QDateTime now = QDateTime::currentDateTime();
    const QString time = now.toString("-yyyy_MM_dd-HH_mm_ss_zzz") + zoneInFileName(deviceId, now.toMSecsSinceEpoch());
    return id + fitIntoFileName(name.remove(' '), id + time) + time;
}

QString recordFolder()
{
    return QString::fromStdString(localConfigInstance()->GetRecordPath());
}

QString captureFolder()
{
    return QString::fromStdString(localConfigInstance()->GetCapturePath());
}
