/*
 * Asks the services about a device and turns their replies into a LiveSource, Recordings or a
 * number of days. Requests for recordings and events branch on the type in the device's record:
 * the own family goes through MgrNetPavro, the others through JxNetManager or SearchJxEventWorker.
 * An own-family record first passes through completeRecordOf(), since the lists need its token and
 * cloud id. PlayService has no members; what calls share is the device records and the session
 * guard in prepareRegion().
 */
#include "PlayService.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "core/QvDataCore.h"
#include "core/devices/DeviceStatusHelper.h"
#include "core/managers/MgrNetPavro.h"
#include "core/managers/SearchJxEventWorker.h"
#include "core/models/AlarmQueries.h"
#include "globals/TimelineEvents.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "streams/KnownRelays.h"
#include "streams/RelayLookup.h"

#include <Brannock/CurlConnection.h>
#include <Brannock/RequestTimeLimit.h>

#include <QDateTime>
#include <QDeadlineTimer>
#include <QJsonDocument>

namespace {

constexpr int secondFamilyStorageDays = 7;
// One hour, measured on the clock of QDeadlineTimer, which does not follow changes of the
// computer's time.
constexpr qint64 longestDetailAge = 3600 * 1000; // milliseconds
constexpr std::chrono::seconds longestPreparation(10);

QSharedPointer<DeviceInfo> recordOf(const QString &deviceId)
{
    return DeviceMgr::Instance()->GetDevice(deviceId);
}

int failureReason(const DeviceStatusHelper &helper)
{
    int playStatus = 0;
    QVariant reason;
    helper.getStatus(playStatus, reason);
    return reason.toInt();
}

// The record of an own-family device, with what the requests for its recordings and events need.
Qv_DEVICE_INFO completeRecordOf(const QString &deviceId)
{
    const auto device = recordOf(deviceId);
    // A device that has not been watched live has no token yet. Its recordings exist even if it is offline.
    if (!device->GetDeviceInfoPtr()->detailValid)
        DeviceStatusHelper().getDeviceDetailInfo(deviceId);
    // A camera that was found by a search has no cloud id yet.
    const QString cloudId = cloudIdOf(device->GetDeviceInfo());
    if (!cloudId.isEmpty())
        device->setCloudId(cloudId.toUtf8());
    // Copied only now, so that it includes the details and the cloud id that the steps above may
    // have added.
    return device->GetDeviceInfo();
}

// False after a failure.
bool loadOwnEvents(const Qv_DEVICE_INFO &device, qint64 start, qint64 end, std::vector<SPECIFIC_REGION> &events)
{
    MgrNetPavro lists;
    const int status = lists.EventList(&device, start, end);
    // Events in the list are added even when the status tells of a failure, so a caller can
    // receive some of them together with false.
    for (const auto &item : lists.GetEventListData().event_list())
        events.push_back({item.start_time(), item.end_time(), item.event_type(), 0, {}, 0});
    return status == 0;
}

Recordings loadOwnRecordings(const Qv_DEVICE_INFO &device, qint64 start, qint64 end)
{
    MgrNetPavro lists;
    Recordings found;
    // Keeps a failed request apart from an empty period, which gives status 0 and no sections.
    if (lists.SectionList(&device, start, end) != 0)
        return {PLAY_ERROR_RECORDINGS_UNAVAILABLE, {}, {}};
    for (const auto &item : lists.GetSectionListData().section_list())
        found.sections.push_back({item.start_time(), item.end_time(), 0, 0, {}, 0});
    return found;
}

// Clips are listed by the computer's local day, and the device's day may reach into two of those.
int listCloudClips(const QString &deviceId, qint64 start, qint64 end, std::vector<JxTimeSection> &clips)
{
    // For a period from 20:00 on Monday to 20:00 on Tuesday, local time, this asks for both days.
    // A period that ends exactly at midnight does not ask for the day that begins then.
    for (QDate day = QDateTime::fromMSecsSinceEpoch(start).date(); day.startOfDay().toMSecsSinceEpoch() < end;
         day = day.addDays(1)) {
        std::vector<JxTimeSection> ofDay;
        const qint64 dayStart = day.startOfDay().toMSecsSinceEpoch();
        if (const int result = JxNetManager::Instance()->fetchCreskGetCloudState(deviceId, dayStart, end, &ofDay))
            return result;
        // Keeps clips that overlap the period, without trimming them. For 1000 to 2000, a clip
        // from 900 to 1100 stays whole, and one from 900 to 1000 is dropped.
        std::copy_if(ofDay.begin(), ofDay.end(), std::back_inserter(clips),
                     [&](const JxTimeSection &clip) { return clip.startTime < end && start < clip.endTime; });
    }
    return 0;
}

Recordings loadSecondFamilyRecordings(const QString &deviceId, int family, qint64 start, qint64 end)
{
    JxNetManager *service = JxNetManager::Instance();
    std::vector<JxTimeSection> sections;
    const int result = family == DEVICE_FACTORY_JX ? service->fetchLiveChannel(deviceId, start, end, sections)
                                                   : listCloudClips(deviceId, start, end, sections);
    if (result != 0)
        return {PLAY_ERROR_RECORDINGS_UNAVAILABLE, {}, {}};
    Recordings found;
    for (const JxTimeSection &section : sections)
        found.sections.push_back({section.startTime, section.endTime, section.eventKind, 0, section.url, 0});
    return found;
}

// Relays are looked up at a service of the camera's region, whose host only the details of a camera tell. Reads those
// of one camera in each session, which leaves connections to that service.
void prepareRegion()
{
    // Needs no lock, as prepareConnections() is for the GUI thread only. It is not renewed when no
    // own-family camera is online, so the next call tries again.
    static std::optional<RequestGuard> session; // the last one in which this was done
    if (session && session->isWanted())
        return;
    for (const auto &device : DeviceMgr::Instance()->GetDevices()) {
        if (device->getType() != DEVICE_FACTORY_OWN || !device->isOnline())
            continue;
        // Set before the worker starts, so that further calls in this session return at once while
        // it is still busy.
        session.emplace();
        // The worker has its own copies of the id and the guard, because the static one may be
        // replaced meanwhile. It tests the guard again, as the session may have ended before it
        // runs.
        return RelayLookup::runOnWorker([id = QString(device->GetDeviceInfo().deviceId), guard = *session] {
            const RequestTimeLimit limit(longestPreparation);
            if (guard.isWanted())
                PlayService().refreshDevice(id, false);
        });
    }
}

} // namespace

void PlayService::prepareConnections()
{
    for (const std::string &url : CRestApiInterface::Instance()->PlayServices())
        PrepareConnection(url);
    prepareRegion();
}

bool PlayService::lookUpIfUnknown(const QString &deviceId)
{
    const auto device = recordOf(deviceId);
    // An empty id or a known family is true without a request. Only a device of unset family is
    // asked for.
    return deviceId.isEmpty() || device->getType() != DEVICE_FACTORY_UNSET ||
           QvDataCore::Instance()->RequestCameraInfoBySerialNos(deviceId, device->getBranchId(), DEVICE_FACTORY_UNSET);
}

void PlayService::readMissingDetails(const QString &deviceId)
{
    DeviceStatusHelper::readMissingDetails(deviceId);
}

LiveSource PlayService::refreshDevice(const QString &deviceId, bool skipQuery)
{
    if (!lookUpIfUnknown(deviceId))
        return {PLAY_ERROR_SERVICE_FAILED, {}};
    const auto device = recordOf(deviceId);
    DeviceStatusHelper helper;
    helper.setSkipRemoteQuery(skipQuery);
    // Set before the details are requested, which is when the helper can use it. It holds the
    // record, so that this stays alive as long as the callback.
    helper.setTokenCallback([device] { knownrelays::prepare(device->GetDeviceInfo()); });
    LiveSource source;
    source.status = helper.getDeviceDetailInfo(deviceId);
    // An own-family device can get a status without any response from its service; the other
    // families always count as answered.
    source.isFromService = device->getType() != DEVICE_FACTORY_OWN || helper.hasResponse();
    source.quality = VIDEO_QUALITY(device->videoQuality.load());
    // Replaces the general status with the particular reason, for this family only.
    if (source.status == DeviceStatusHelper::NotUsable && device->getType() == DEVICE_FACTORY_JX)
        source.status = failureReason(helper);
    if (source.status != 0)
        return source;

    if (device->getType() == DEVICE_FACTORY_JX) {
        // A skipped query needs a separate request for the address. The address is taken over even
        // if that fails, so callers must look at the status first.
        if (skipQuery)
            source.status = helper.refreshJxVideoUrl(deviceId);
        else
            source.quality = VIDEO_QUALITY(helper.getVideoQuality());
        helper.getVideoUrl(source.url);
    } else if (device->getType() == DEVICE_FACTORY_CRESK) {
        // A reply without an address is a failure too. The record's online state then decides
        // which error the window gets.
        if (JxNetManager::Instance()->fetchCreskLiveAddress(deviceId, &source.url) != 0 || source.url.isEmpty())
            source.status = device->isOnline() ? PLAY_ERROR_NO_LIVE_ADDRESS : PLAY_ERROR_OFFLINE;
    }
    return source;
}

std::optional<LiveSource> PlayService::knownSource(const QString &deviceId)
{
    const auto device = recordOf(deviceId);
    if (!DeviceStatusHelper::wasUsable(*device))
        return std::nullopt;
    // Made from the record alone: it has no address and is marked as not coming from the service.
    return LiveSource{0, {}, VIDEO_QUALITY(device->videoQuality.load()), false};
}

void PlayService::keepLiveAddress(const QString &deviceId)
{
    // The second request is made only if the first one fails, and the caller does not learn the
    // outcome.
    const auto keep = [&] { return JxNetManager::Instance()->keepLiveAddress(deviceId) == 0; };
    keep() || keep(); // the stream would end before the next one
}

Recordings PlayService::loadCloudRecordings(const QString &deviceId, qint64 start, qint64 end)
{
    const int family = recordOf(deviceId)->getType();
    return isOwnFamily(family) ? loadOwnRecordings(completeRecordOf(deviceId), start, end)
                               : loadSecondFamilyRecordings(deviceId, family, start, end);
}

Recordings PlayService::searchEvents(const QString &deviceId, qint64 start, qint64 end)
{
    Recordings found;
    if (isOwnFamily(recordOf(deviceId)->getType())) {
        const bool isDone = loadOwnEvents(completeRecordOf(deviceId), start, end, found.events);
        // After a failure, a plan of 7 days sets the flag, while 0 days or an unknown plan (-1)
        // leaves it false.
        found.lacksEvents = !isDone && cloudStorageDays(deviceId) > 0; // the service may refuse a camera without a plan
        return found;
    }
    found.lacksEvents =
        !SearchJxEventWorker::searchJxEventList(deviceId, start, end, g_timelineEventFilter, &found.events);
    return found;
}

int PlayService::cloudStorageDays(const QString &deviceId)
{
    const auto device = recordOf(deviceId);
    if (isOwnFamily(device->getType())) {
        if (!device->GetDeviceInfoPtr()->detailValid)
            return -1;
        // A live view may have run for weeks since the details were read, and the plan been renewed.
        if (QDeadlineTimer::current().deadline() - device->detailTime > longestDetailAge) {
            // Keeps the caller from waiting long. Whatever the outcome, the days are then read
            // from the record.
            const RequestTimeLimit limit(std::chrono::seconds(5));
            DeviceStatusHelper().getDeviceDetailInfo(deviceId);
        }
        return device->GetDeviceInfoPtr()->detail.cloudStorageDays;
    }

    if (device->getType() != DEVICE_FACTORY_JX)
        return -1; // nothing tells how long family 2 keeps its recordings
    QString reply;
    if (JxNetManager::Instance()->fetchCameraCloudStorage({deviceId}, &reply) != 0)
        return -1;
    // Accepts the status as a number or a text. A missing field gives an empty text and so 0 days,
    // while a failed request has already returned -1.
    const QJsonValue status = QJsonDocument::fromJson(reply.toUtf8())["data"][0]["status"];
    return status.toVariant().toString() == "1" ? secondFamilyStorageDays : 0;
}
