/*
 * Devices are sorted by family into lists of ids, which are then split into requests to the
 * families' services. The requests run either on threads that the caller waits for, or on thread
 * pools that repeat failed ones after growing pauses. Each request writes its results into the
 * device registry under the guard, so nothing is written after a sign-out. Once the first round of
 * requests has ended, the devices are no longer marked as awaiting a state. All devices must be
 * added before the query is run or started, as the lists are split at that moment.
 */
#include "core/managers/OnlineStateQuery.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GBApi.pb.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "core/QvDataCore.h"
#include "core/devices/JxDeviceState.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Background.h"

#include <PlatformOs/Threads.h>
#include <Tervain/Logger.h>

namespace {

constexpr int parallelRequests = 8; // to one service
constexpr int shareIdsPerRequest = 50;
// The pause doubles from 10 s while it is at most 1800 s: 10, 20, 40 and so on up to 1280 s. The
// next would be 2560 s, so a service that keeps failing is asked nine times, with pauses of 2550 s
// in total.
constexpr std::chrono::seconds firstPause(10), longestPause(30 * 60);

QSharedPointer<DeviceInfo> deviceOf(const QString &deviceId)
{
    return DeviceMgr::Instance()->GetDevice(deviceId);
}

} // namespace

// Each device enters `m_deviceIds`, even one whose family has no case below, so that endWait
// clears its mark although no service is asked about it.
void OnlineStateQuery::add(int family, const QString &deviceId, const QString &shareId, const QString &jxId)
{
    m_deviceIds.append(deviceId);
    switch (family) {
    case DEVICE_FACTORY_OWN:
        m_shareIds.append(shareId);
        break;
    case DEVICE_FACTORY_GB:
        m_nationalStandardIds.append(deviceId);
        break;
    case DEVICE_FACTORY_CRESK:
        m_creskIds.append(deviceId);
        break;
    case DEVICE_FACTORY_JX:
        m_jxIds.append(jxId);
        // If two devices share an id of this kind, the first one added gets the state.
        if (!m_deviceIdByJxId.contains(jxId))
            m_deviceIdByJxId.insert(jxId, deviceId);
        break;
    }
}

// Each request takes the query as an argument instead of capturing `this`, because start() runs it
// on a copy that may outlive this object. For 120 share ids, `first` is 0, 50 and 100, which gives
// three requests.
std::vector<std::pair<int, OnlineStateQuery::Request>> OnlineStateQuery::requests() const
{
    std::vector<std::pair<int, Request>> requests;
    // The facade sends so many ids at a time, and does not tell when one of several such requests has failed.
    for (int first = 0; first < m_shareIds.size(); first += shareIdsPerRequest) {
        requests.emplace_back(DEVICE_FACTORY_OWN,
                              [=](const OnlineStateQuery &query) { return query.askOwnService(first); });
    }
    if (!m_creskIds.isEmpty())
        requests.emplace_back(DEVICE_FACTORY_CRESK, &OnlineStateQuery::askCresk);
    if (!m_jxIds.isEmpty())
        requests.emplace_back(DEVICE_FACTORY_JX, &OnlineStateQuery::askJx);
    // This service takes one camera at a time, which would take long for a large branch.
    const int parts = qMin(parallelRequests, m_nationalStandardIds.size());
    // Each part takes every `parts`-th camera. With 20 cameras there are 8 parts, and part 3 asks
    // for the indices 3, 11 and 19. With 3 cameras there are 3 parts, and with none no request is
    // made.
    for (int part = 0; part < parts; ++part) {
        requests.emplace_back(DEVICE_FACTORY_GB,
                              [=](const OnlineStateQuery &query) { return query.askNationalStandard(part, parts); });
    }
    return requests;
}

void OnlineStateQuery::run() const
{
    std::vector<std::thread> threads;
    // `ask` is copied into the thread's function, because the list of requests is gone when the
    // loop ends, while the threads still run. Capturing `this` is possible as they are joined
    // below. The answers are ignored: nothing is repeated here.
    for (const auto &[family, ask] : requests())
        threads.push_back(os::startThread("online states", [this, ask = ask] { ask(*this); }));
    for (std::thread &thread : threads)
        thread.join();
    endWait();
}

void OnlineStateQuery::start(ServiceThreads &threads, const std::function<void()> &onStates) const
{
    const auto all = requests();
    // With nothing to ask, the caller is still told once, on its own thread, and the loop below
    // does nothing.
    if (all.empty()) {
        endWait();
        onStates();
    }
    // Counts the requests whose first attempt has not ended. It reaches 0 exactly once;
    // repetitions take it below 0, so they do not end the wait again.
    const auto running = std::make_shared<std::atomic<int>>(int(all.size()));
    for (const auto &[family, request] : all) {
        // The wait ends inside the request, before startRequest calls `onStates`, so the last call
        // of the first round already shows unanswered devices as offline.
        const Request ask = [running, request = request](const OnlineStateQuery &query) {
            const bool isAnswered = request(query);
            if (--*running == 0) // a repetition comes later
                query.endWait();
            return isAnswered;
        };
        threads[family].setMaxThreadCount(parallelRequests); // these wait for the network, not for a processor core
        startRequest(threads[family], ask, onStates, firstPause);
    }
}

// Devices about which nobody has told anything count as offline now.
void OnlineStateQuery::endWait() const
{
    m_guard.ifWanted([&] {
        for (const QString &deviceId : m_deviceIds)
            deviceOf(deviceId)->isStateAwaited = false;
    });
}

// Without a repetition, the devices would pass for offline until the operator opens their branch again.
void OnlineStateQuery::startRequest(QThreadPool &threads, const Request &ask, const std::function<void()> &onStates,
                                    std::chrono::seconds pause) const
{
    // The task owns a copy of the query, so the caller may drop its own at once. The pools are
    // held by reference and must outlive the tasks and the pending repetitions.
    const auto task = [=, &threads, query = *this] {
        os::prepareThread("online states");
        if (!query.m_guard.isWanted())
            return;
        const bool isAnswered = ask(query);
        // Called after a failure too, since the attempt may have ended the wait or stored part of
        // the states.
        onStates();
        if (!isAnswered && pause <= longestPause)
            runAfter(pause, query.m_guard, [=, &threads] { query.startRequest(threads, ask, onStates, 2 * pause); });
    };
    // The pool takes higher numbers first. A copy keeps the number of its query, so a repetition
    // does not overtake newer queries.
    threads.start(task, m_number);
}

// Asks for the cameras `first`, `first + step` and so on, one at a time, and stores each state at
// once. If the result is false, the whole part is asked again, including cameras that had an
// answer.
bool OnlineStateQuery::askNationalStandard(int first, int step) const
{
    bool isAnswered = true;
    for (int i = first; i < m_nationalStandardIds.size(); i += step) {
        const QString &deviceId = m_nationalStandardIds[i];
        iot::gb::GBDeviceStatusReq request;
        iot::gb::GBDeviceStatusResp response;
        request.mutable_data()->set_accessid(deviceId.toStdString());
        const int status = CRestApiInterface::Instance()->GBDeviceStatus(request, response);
        if (status == iot::NotSent || !m_guard.isWanted()) // the other cameras would wait as long
            return false;
        // An error that the service itself has sent counts as an answer: the camera keeps its
        // state, and this alone causes no repetition.
        isAnswered = isAnswered && isResponse(status);
        if (status != 0)
            continue;
        m_guard.ifWanted([&] {
            const QSharedPointer<DeviceInfo> device = deviceOf(deviceId);
            device->onlineStatus = response.data().online() == "ONLINE";
            device->deviceStatus = 1;
        });
    }
    return isAnswered;
}

bool OnlineStateQuery::askCresk() const
{
    std::map<QString, int> states;
    if (JxNetManager::Instance()->fetchCreskDeviceStatus(m_creskIds, &states) != 0)
        return false;
    // Devices that the answer does not mention keep their state.
    m_guard.ifWanted([&] {
        for (const auto &[deviceId, state] : states)
            deviceOf(deviceId)->onlineStatus = state == 1;
    });
    return true;
}

bool OnlineStateQuery::askJx() const
{
    // The regions are fetched first, as the next request asks for the states by region.
    JxNetManager::Instance()->fetchCameraCurrentRegions(m_jxIds);
    if (!m_guard.isWanted())
        return false;
    QJsonObject states;
    const int status = JxNetManager::Instance()->fetchDevicesStatusByRegion(m_jxIds, states);
    // States are stored before the status counts, so a partial answer is kept even if the request
    // is repeated. Ids that were not asked for are skipped.
    m_guard.ifWanted([&] {
        for (auto entry = states.constBegin(); entry != states.constEnd(); ++entry) {
            if (m_deviceIdByJxId.contains(entry.key()))
                storeJxState(entry.value().toString(), *deviceOf(m_deviceIdByJxId.value(entry.key())));
        }
    });
    return status == 0;
}

// The last group may be shorter: of 120 ids, `first` = 100 takes the remaining 20. An empty list
// counts as a failure only if at least one share id in the group is not blank.
bool OnlineStateQuery::askOwnService(int first) const
{
    const QStringList shareIds = m_shareIds.mid(first, shareIdsPerRequest);
    const QvDataCore &core = *QvDataCore::Instance();
    iot::api::DeviceListByShareIdReq request;
    iot::api::DeviceListResp response;
    request.set_accesskey(core.GetVirtualProductKey().toStdString());
    request.set_token(core.GetVirtualToken().toStdString());
    for (const QString &shareId : shareIds)
        request.add_shareids(shareId.toStdString());
    if (const int status = CRestApiInterface::Instance()->DeviceListByShareId(request, response); status != 0) {
        Log::error(m_logName, "{} CRestApiInterface::Instance()->DeviceListByShareId error, ret is {}", __LINE__,
                   status);
        return false;
    }
    m_guard.ifWanted([&] {
        for (const iot::api::DeviceInfoItem &item : response.data()) {
            deviceOf(QString::fromStdString(item.deviceid()))->onlineStatus = item.onlinestatus() == "available";
            qv::CacheDeviceIdPk(item.deviceid().c_str(), item.productkey().c_str());
        }
    });
    // The facade reports no failure. The owner's cameras have no share, and are not listed.
    return !response.data().empty() || shareIds.join("").isEmpty();
}
