/*
 * Answers a stream's requests for a relay address away from the thread that asks. start() parses
 * the request, a pool worker runs the resolver, and send() passes the result to the stream.
 * close() clears the stream pointer under the mutex that send() holds during its call, so a reply
 * under way finishes first and later ones are dropped. A refused relay list can lead to a new
 * token and a reconnect instead of a reply.
 */
#include "streams/RelayLookup.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/LookupApi.pb.h"
#include "cloudapi/transport/MessageJson.h"
#include "core/devices/DeviceToken.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "streams/GbSubscription.h"
#include "streams/KnownRelays.h"
#include "streams/PlayerLog.h"
#include "streams/PrettyJson.h"

#include <Brannock/AbortableRequests.h>
#include <Corvane/Corvane.h>
#include <PlatformOs/Threads.h>

#include <QThreadPool>

namespace {

constexpr int invalidTokenFlag = 32005;
constexpr int assignRefused = -1000;
constexpr int listRefused = -1001;
constexpr int unreadableRequest = -1;
constexpr int portOfLookupReply = -1;
constexpr int parallelLookups = 16;
constexpr std::chrono::minutes renewalPause{1};

// Created on first use and never deleted, so no static destructor waits for the workers;
// waitForAll() does that on request.
QThreadPool &workers()
{
    static QThreadPool *const pool = [] {
        auto *created = new QThreadPool;
        created->setMaxThreadCount(parallelLookups);
        return created;
    }();
    return *pool;
}

std::string makeReply(int code, const std::string &data)
{
    return toPrettyJson(cereal::make_nvp("sdkCode", code), cereal::make_nvp("sdkData", data));
}

bool read(const QJsonValue &value, std::string &field)
{
    field = value.toString().toStdString();
    return value.isString() || value.isNull() || value.isUndefined();
}

// toInt() gives 0 for a number that is not whole, so 2.5 fails the comparison with 0 and is
// rejected, while 3.0 is accepted as 3. Null and missing members pass as 0.
bool read(const QJsonValue &value, int &field)
{
    field = value.toInt();
    return (value.isDouble() && value.toDouble() == field) || value.isNull() || value.isUndefined();
}

std::string assignRelay(const ZdrRelayRequest &request)
{
    iot::api::AssignRelayIpReq message;
    message.set_jsonobject(toPrettyJson(cereal::make_nvp("token", request.token),
                                        cereal::make_nvp("deviceid", request.deviceId),
                                        cereal::make_nvp("channelName", request.channelName)));
    std::string body;
    CRestApiInterface::Instance()->AssignRelayIp(message, body);
    return body;
}

// Other lookup types get an empty body, which askCloud() still wraps in a reply.
std::string fetchRelays(int type, const ZdrRelayRequest &request)
{
    return type == KESH::LOOKUP_ASSIGN ? assignRelay(request)
           : type == KESH::LOOKUP_LIST ? knownrelays::request(request)
                                       : std::string();
}

} // namespace

std::optional<ZdrRelayRequest> ZdrRelayRequest::parse(const char *json)
{
    const QJsonDocument document = QJsonDocument::fromJson(json);
    ZdrRelayRequest request;
    // The object check must come first: members of any other document read as undefined, which
    // read() accepts.
    if (document.isObject() && read(document["channelname"], request.channelName) &&
        read(document["channelno"], request.channelNo) && read(document["deviceid"], request.deviceId) &&
        read(document["shareid"], request.shareId) && read(document["streamname"], request.streamName) &&
        read(document["timeout"], request.timeout) && read(document["token"], request.token))
        return request;
    return std::nullopt;
}

void RelayLookup::start(int type, const char *json)
{
    start(json, [this, type](const ZdrRelayRequest &request) {
        // Lasts for this one resolver call; its predicate turns true once close() has run.
        const AbortableRequests requests([this] { return !isOpen(); });
        bool isRefused = false;
        const std::string reply = askCloud(type, request, isRefused);
        // After a renewal the empty string keeps send() silent, because the reconnect brings a new
        // request. Without a renewal the refusal itself is sent.
        return isRefused && renewToken(request) ? std::string() : reply;
    });
}

// A token ends some time after it was given out, which only matters once the relay is lost. Gives the stream a new one,
// with which it asks again at once.
bool RelayLookup::renewToken(const ZdrRelayRequest &refused)
{
    {
        // The next renewal time is claimed before the token is fetched, so parallel refusals do
        // not fetch twice, and a failed fetch also uses up the pause. The lock is released for the
        // fetch because close() and send() need it.
        const std::lock_guard lock(m_mutex);
        const auto now = std::chrono::steady_clock::now();
        if (now < m_nextRenewal)
            return false;
        m_nextRenewal = now + renewalPause;
    }
    const QString deviceId = QString::fromStdString(refused.deviceId);
    const std::string token =
        fetchDeviceToken(deviceId, *DeviceMgr::Instance()->GetDevice(deviceId)).token.value_or("");
    const std::lock_guard lock(m_mutex);
    // close() may have run during the fetch, so the stream is checked again. The lock is then kept
    // through both calls, which stops the owner from destroying the stream between them.
    if (!m_stream || token.empty() || token == refused.token)
        return false;
    std::string update =
        toPrettyJson(cereal::make_nvp("dstdeviceid", refused.deviceId), cereal::make_nvp("cloudtoken", token));
    KESH::KQ_player_set_config(m_stream, KESH::CONFIG_CONNECT_PARAM, update.data());
    KESH::KQ_player_tryreconnect(m_stream);
    return true;
}

void RelayLookup::start(const char *json, Resolver resolver)
{
    // Parsing happens before the function returns, so `json` need not outlive the call. The shared
    // pointer keeps this object alive until the task has run, even if the session has let go of
    // it.
    runOnWorker([self = shared_from_this(), request = ZdrRelayRequest::parse(json), resolver = std::move(resolver)] {
        if (!request) {
            PlayerLog::error("RelayLookup::start", "the relay request cannot be read");
            self->send(makeReply(unreadableRequest, {}));
        } else if (self->isOpen()) {
            // Reached only if the stream was still open when the worker got to it; a lookup closed
            // while queued costs no request.
            self->send(resolver(*request));
        }
    });
}

void RelayLookup::runOnWorker(std::function<void()> task)
{
    workers().start([task = std::move(task)] {
        os::prepareThread("relay lookup");
        task();
    });
}

bool RelayLookup::isOpen()
{
    const std::lock_guard lock(m_mutex);
    return m_stream != nullptr;
}

void RelayLookup::send(const std::string &reply)
{
    const std::lock_guard lock(m_mutex);
    if (m_stream && !reply.empty())
        KESH::KQ_player_update_relay_address(m_stream, reply.c_str(), portOfLookupReply);
}

void RelayLookup::close()
{
    const std::lock_guard lock(m_mutex);
    m_stream = nullptr;
}

std::string RelayLookup::askCloud(int type, const ZdrRelayRequest &request, bool &isRefused)
{
    const std::string body = fetchRelays(type, request);
    const int failFlag = GetJsonInt(JsonObjectFromString(QString::fromStdString(body)), "failflag");
    // Any nonzero flag on a list counts as refused, but only an invalid token changes the code:
    // flag 32005 gives -1001 for a list and -1000 for an assignment, while other flags give 0 and
    // are left to the body.
    isRefused = type == KESH::LOOKUP_LIST && failFlag != 0;
    const int codeOfInvalidToken = type == KESH::LOOKUP_ASSIGN ? assignRefused : listRefused;
    return makeReply(failFlag == invalidTokenFlag ? codeOfInvalidToken : 0, body);
}

std::string RelayLookup::replyFor(const GBDeviceExt &ids, const std::string &clientId)
{
    // The stream buffer rejects a list that lacks any of these members, even the empty ones.
    iot::api::RelayIplistResp list;
    list.set_failflag("0");
    list.set_failmsg("");
    list.set_username("");
    iot::api::RelayIpItem &relay = *list.add_iplist();
    relay.set_deviceid(clientId);
    relay.set_publicip(ids.wanRelayIp);
    relay.set_privateip("");
    relay.set_relayhost(ids.wanRelayIp);
    relay.set_relayport(std::to_string(ids.sslRelayPort));
    relay.set_channelno("");
    relay.set_channelname(relayChannel);
    relay.set_publicipv6(ids.wanRelayIpV6);
    return makeReply(0, ProtoToJson(list, true));
}

void RelayLookup::waitForAll()
{
    workers().waitForDone();
}
