#include "streams/KnownRelays.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/LookupApi.pb.h"
#include "records/Qv_DEVICE_INFO.h"
#include "streams/RelayLookup.h"

#include <Brannock/RequestTimeLimit.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <condition_variable>
#include <map>
#include <mutex>
#include <set>

namespace knownrelays {

namespace {

using Clock = AbortableRequests::Clock;

constexpr std::size_t mostDevices = 10000;
constexpr std::chrono::seconds longestPreparation(10);
constexpr std::chrono::milliseconds checkInterval(50);

struct Memory
{
    std::mutex mutex; // guards the members below
    std::condition_variable hasResponse;
    std::map<std::string, std::string> responses; // of the last successful requests, by device
    std::set<std::string> prepared;               // devices for which a request is on its way
};

Memory &memory()
{
    static auto *const memory = new Memory; // lookups may still run at exit
    return *memory;
}

// The entry that the stream buffer would choose.
Address addressIn(const std::string &response)
{
    const QJsonObject list = QJsonDocument::fromJson(response.c_str()).object();
    if (list["failflag"].toVariant().toInt() != 0)
        return {};
    for (const QJsonValue &relay : list["iplist"].toArray()) {
        const Address address{relay["relayhost"].toString().toStdString(), relay["publicIpV6"].toString().toStdString(),
                              relay["relayport"].toString().toInt()};
        if (relay["channelname"].toString() == relayChannel)
            return address.port > 0 ? address : Address();
    }
    return {};
}

std::string ask(const ZdrRelayRequest &request)
{
    iot::api::RelayIplistReq message;
    message.set_channelname(request.channelName);
    message.set_deviceid(request.deviceId);
    message.set_token(request.token);
    message.set_shareid(request.shareId);
    std::string response;
    CRestApiInterface::Instance()->GetRelayIplist(message, response);
    const bool isUsable = !addressIn(response).host.empty();
    const std::lock_guard lock(memory().mutex);
    if (memory().responses.size() >= mostDevices)
        memory().responses.clear();
    if (isUsable)
        memory().responses[request.deviceId] = response;
    else
        memory().responses.erase(request.deviceId);
    return response;
}

} // namespace

Address find(const std::string &deviceId)
{
    const std::lock_guard lock(memory().mutex);
    const auto response = memory().responses.find(deviceId);
    return response == memory().responses.end() ? Address() : addressIn(response->second);
}

std::string request(const ZdrRelayRequest &request)
{
    const auto start = Clock::now();
    std::unique_lock lock(memory().mutex);
    if (memory().prepared.count(request.deviceId) > 0) {
        while (!memory().hasResponse.wait_for(lock, checkInterval,
                                              [&] { return memory().prepared.count(request.deviceId) == 0; })) {
            if (AbortableRequests::areUnwanted(start))
                return {};
        }
        if (const auto response = memory().responses.find(request.deviceId); response != memory().responses.end())
            return response->second;
    }
    lock.unlock();
    return ask(request);
}

void prepare(const Qv_DEVICE_INFO &device)
{
    ZdrRelayRequest request;
    request.deviceId = device.deviceId;
    request.token = device.detail.token;
    request.shareId = device.detail.shareId;
    {
        const std::lock_guard lock(memory().mutex);
        if (memory().responses.count(request.deviceId) > 0 || !memory().prepared.insert(request.deviceId).second)
            return;
    }
    RelayLookup::runOnWorker([request] {
        {
            const RequestTimeLimit limit(longestPreparation);
            ask(request);
        }
        const std::lock_guard lock(memory().mutex);
        memory().prepared.erase(request.deviceId);
        memory().hasResponse.notify_all();
    });
}

} // namespace knownrelays
