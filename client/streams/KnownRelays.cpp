/*
 * Keeps the last usable relay response of each device and finds the address in it. request() and
 * prepare() go through the same JoinedRequests under the device id, and what ask() gets from the
 * cloud is stored for find(). A response fetched by prepare() is marked as new, so that one later
 * request() can take it without asking again. The mutex guards the stored responses and is not
 * held while the cloud is asked.
 */
#include "streams/KnownRelays.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/LookupApi.pb.h"
#include "records/Qv_DEVICE_INFO.h"
#include "streams/RelayLookup.h"

#include <Brannock/JoinedRequests.h>
#include <Brannock/RequestTimeLimit.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <map>
#include <mutex>
#include <utility>

namespace knownrelays {

namespace {

constexpr std::size_t mostDevices = 10000;
constexpr std::chrono::seconds longestPreparation(10);

// The whole text is kept, not just the address, because request() has to return it as the cloud
// sent it.
struct Response
{
    std::string text;
    bool isNew = false; // requested by prepare(), and not used yet
};

struct Memory
{
    JoinedRequests<std::string> requests;

    std::mutex mutex;                          // guards the responses
    std::map<std::string, Response> responses; // of the last successful requests, by device
};

Memory &memory()
{
    static auto *const memory = new Memory; // lookups may still run at exit
    return *memory;
}

// Null when there is none. The caller has locked the mutex.
Response *responseFor(const std::string &deviceId)
{
    const auto found = memory().responses.find(deviceId);
    return found == memory().responses.end() ? nullptr : &found->second;
}

// The entry that the stream buffer would choose.
Address addressIn(const std::string &response)
{
    const QJsonObject list = QJsonDocument::fromJson(response.c_str()).object();
    // Through QVariant, a number and a numeric string are both understood. A missing flag counts
    // as 0, and text that isn't JSON ends as an empty address since it has no list.
    if (list["failflag"].toVariant().toInt() != 0)
        return {};
    for (const QJsonValue &relay : list["iplist"].toArray()) {
        // The port is expected as a string. A JSON number would give an empty string here, thus
        // port 0 and no address.
        const Address address{relay["relayhost"].toString().toStdString(), relay["publicIpV6"].toString().toStdString(),
                              relay["relayport"].toString().toInt()};
        // The first entry of this channel decides: if its port is unusable, later ones aren't
        // tried.
        if (relay["channelname"].toString() == relayChannel)
            return address.port > 0 ? address : Address();
    }
    return {};
}

// Stores the response only if it contains an address, but returns it in either case. The caller
// must not hold the mutex, which is locked here after the request.
std::string ask(const ZdrRelayRequest &request, bool isPreparation)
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
    // A simple bound on memory: at 10000 devices all responses are dropped, which costs no more
    // than new lookups.
    if (memory().responses.size() >= mostDevices)
        memory().responses.clear();
    if (isUsable)
        memory().responses[request.deviceId] = {response, isPreparation};
    else
        memory().responses.erase(request.deviceId);
    return response;
}

} // namespace

Address find(const std::string &deviceId)
{
    const std::lock_guard lock(memory().mutex);
    Response *const response = responseFor(deviceId);
    if (!response)
        return {};
    // The address is in use from now on. Should the stream still call request() later, it needs a
    // fresh response and not this one again.
    response->isNew = false;
    return addressIn(response->text);
}

void forget(const std::string &deviceId)
{
    const std::lock_guard lock(memory().mutex);
    memory().responses.erase(deviceId);
}

std::string request(const ZdrRelayRequest &request)
{
    const auto response = memory().requests.get(request.deviceId, [&] {
        {
            // The lock covers the copying of the text, since the entry may be erased once it is
            // released. It has to end before ask(), which locks the same mutex.
            const std::lock_guard lock(memory().mutex);
            // The exchange takes the mark away, so a second request asks the cloud.
            if (Response *const response = responseFor(request.deviceId);
                response && std::exchange(response->isNew, false))
                return response->text;
        }
        return ask(request, false);
    });
    return response.value_or("");
}

void prepare(const Qv_DEVICE_INFO &device)
{
    ZdrRelayRequest request;
    request.deviceId = device.deviceId;
    request.token = device.detail.token;
    request.shareId = device.detail.shareId;
    {
        const std::lock_guard lock(memory().mutex);
        if (responseFor(request.deviceId))
            return;
    }
    // The request is captured by value, because `device` may be gone when the worker starts.
    RelayLookup::runOnWorker([request] {
        const RequestTimeLimit limit(longestPreparation);
        memory().requests.get(request.deviceId, [&] {
            {
                const std::lock_guard lock(memory().mutex);
                if (const Response *const response = responseFor(request.deviceId)) // a stream was faster
                    return response->text;
            }
            return ask(request, true);
        });
    });
}

} // namespace knownrelays
