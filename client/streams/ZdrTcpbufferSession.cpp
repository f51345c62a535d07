/*
 * Carries one device's stream from creation to destruction, together with its relay lookups and
 * national-standard subscriptions. connect() creates the stream and registers the callbacks,
 * startStreaming() configures and starts it, and disConnect() undoes both. A relay request arrives
 * in the internal callback and goes to the cloud or, for a national-standard device, to a new
 * wake-up. m_streamMutex puts connecting, starting and stopping in sequence; m_stateMutex guards
 * what callbacks and workers share, and is taken after the former where both are needed.
 */
#include "streams/ZdrTcpbufferSession.h"

#include "streams/PlayerLog.h"
#include "streams/PlayerModuleConfig.h"
#include "streams/RelayLookup.h"

#include <Corvane/Corvane.h>
#include <StreamDelay/DelayWatch.h>

#include <QJsonDocument>
#include <QJsonValue>

using namespace KESH;

namespace {

constexpr int commonFlags = FLAG_CHECK_HANDLES | FLAG_OPTION_5 | FLAG_OPTION_6 | FLAG_MESSAGE_STREAM | FLAG_P2P;
constexpr int cloudFlags = commonFlags | FLAG_LOOKUP;
constexpr int accessPointFlags = commonFlags | FLAG_AP_MODE;
// Stops the build when a change to a flag, here or in the library, alters the combined value.
static_assert(cloudFlags == 4710 && accessPointFlags == 12900);

} // namespace

ZdrTcpbufferSession::ZdrTcpbufferSession(const ZdrSessionParam &param, GbIds gbIds)
    : sessionParam(param), m_gbIds(std::move(gbIds)), m_isPeerToPeer(param.apMode)
{
}

ZdrTcpbufferSession::~ZdrTcpbufferSession()
{
    // The stream has to go before the members do, since its callbacks carry a plain pointer to
    // this session.
    disConnect();
    uninitAudioBuffer();
}

std::string ZdrTcpbufferSession::linkType() const
{
    return m_isPeerToPeer ? "P2P" : "relay";
}

GbIds ZdrTcpbufferSession::gbIds() const
{
    // Returns a shared pointer, so the caller can go on reading these ids while another thread
    // sets new ones.
    const std::lock_guard lock(m_stateMutex);
    return m_gbIds;
}

void ZdrTcpbufferSession::setGbIds(GbIds ids)
{
    const std::lock_guard lock(m_stateMutex);
    m_gbIds = std::move(ids);
}

int ZdrTcpbufferSession::connect()
{
    constexpr char logName[] = "ZdrTcpbufferSession::connect";
    // disConnect() and stopStreaming() lock this mutex again on the same thread, so it has to be a
    // recursive one.
    const std::lock_guard streamLock(m_streamMutex);
    const GbIds ids = gbIds();
    if (handle())
        disConnect();
    // The ids outrank the device's own values. After a wake-up they are the newest subscription,
    // so a reconnect goes to the relay it named.
    if (ids) {
        sessionParam.deviceId = ids->subscribeId;
        sessionParam.cloudToken = ids->subscribeToken;
        sessionParam.serverHost = ids->wanRelayIp;
        sessionParam.serverPort = ids->sslRelayPort;
        sessionParam.serverHostV6 = ids->wanRelayIpV6;
    }
    choosePolicies();

    _TCPBufferConnectParam block{};
    _tagtsParam creation{&block, nullptr, sizeof block, 0};
    // A block that cannot be built is treated like a failed creation: no stream and no lookup.
    void *const stream = BuildConnectBlock(&block, &sessionParam)
                             ? KQ_player_ts_create(&creation, sessionParam.apMode ? accessPointFlags : cloudFlags)
                             : nullptr;
    {
        const std::lock_guard lock(m_stateMutex);
        blockDeviceId = block.deviceid;
        // Set before the internal callback is registered below, so that the first relay request
        // already finds it. The subscription is recorded even without a stream, because it still
        // has to be stopped.
        m_lookup = stream ? std::make_shared<RelayLookup>(stream) : nullptr;
        if (ids)
            m_openSubscriptions.push_back(ids);
    }
    if (!stream) {
        PlayerLog::error(logName, "connectTcpbuffer : false");
        return 0;
    }
    PlayerLog::info(logName, "connectTcpbuffer : true");
    mTCPBufferHandle = stream;
    // Callbacks recover the session from this pointer, so it is set before they are registered.
    KQ_player_set_cbuser(stream, this);
    KQ_player_set_common_callback(stream, CommonCallBack, 0);
    KQ_player_set_internal_callback(stream, TcpBufferInternalCallBack);
    KQ_player_set_type_callback(stream, TypeCallBack);
    return 0;
}

void ZdrTcpbufferSession::choosePolicies()
{
    constexpr char logName[] = "ZdrTcpbufferSession::connect";
    livePolicyText = sessionParam.livePolicy;
    PlayerLog::info(logName, "live play auto-policy : {}", livePolicyText);
    // A device without this ability leaves sdPlaybackPolicyText as it was.
    if (sessionParam.hasSdPlaybackPolicy) {
        const std::string &policy = sessionParam.sdPlaybackPolicy;
        PlayerLog::info(logName, "sd playback sessionInfo_Policy : {}, Default_Policy : {} .", policy,
                        defaultP2pOption);
        sdPlaybackPolicyText = policy.empty() ? defaultP2pOption : policy;
    }
    PlayerLog::info(logName, "sd playback auto-policy : {}", sdPlaybackPolicyText);
}

void ZdrTcpbufferSession::disConnect()
{
    constexpr char logName[] = "ZdrTcpbufferSession::disConnect";
    const std::lock_guard streamLock(m_streamMutex);
    std::unique_lock lock(m_stateMutex);
    // With m_lookup empty, adoptSubscription() turns down a wake-up that is still running, and the
    // worker then stops that subscription itself.
    const std::shared_ptr<RelayLookup> lookup = std::move(m_lookup);
    const std::string clientId = blockDeviceId;
    lock.unlock();
    // Comes before the stream is destroyed, and without the state lock, because close() may have
    // to wait for a reply that is being handed over.
    if (lookup)
        lookup->close();

    endAudioTalking(); // a player may hold the session for long after its removal
    stopStreaming();
    // The exchange clears the handle first, so a repeated call, such as the destructor's, finds
    // nothing left to destroy.
    if (void *const stream = mTCPBufferHandle.exchange(nullptr)) {
        PlayerLog::info(logName, "##$$ device id:{},KQ_player_ts_destroy start", clientId);
        KQ_player_ts_destroy(stream);
        PlayerLog::info(logName, "##$$ device id:{},KQ_player_ts_destroy end", clientId);
    }
    m_isPeerToPeer = sessionParam.apMode;
}

void ZdrTcpbufferSession::startStreaming(const ZdrStreamRequest &request)
{
    const std::lock_guard streamLock(m_streamMutex);
    {
        // Stored before connect(), because the lookups of the new stream read the period to choose
        // between live and playback.
        const std::lock_guard lock(m_stateMutex);
        m_gbRecordings = request.gbRecordings;
    }
    // With ids, each start builds a new stream; other devices use the one they already have.
    if (gbIds())
        connect();
    void *const stream = handle();
    if (!stream)
        return;

    streamingFlag = true;
    KQ_player_set_callback(stream, StatusCallBack);
    KQ_player_set_type_callback(stream, TypeCallBack);
    KQ_player_set_config(stream, CONFIG_LIVE_STRATEGY, livePolicyText.data());
    KQ_player_set_config(stream, CONFIG_PLAYBACK_STRATEGY, sdPlaybackPolicyText.data());
    // A start time of 0 without recordings means live and sets the limit from DelayWatch; a
    // playback passes "0".
    const bool isLive = request.startTime == 0 && !request.gbRecordings;
    std::string longestDelay = std::to_string(isLive ? transport::DelayWatch::liveLimit : 0);
    KQ_player_set_config(stream, CONFIG_LONGEST_DELAY, longestDelay.data());
    KQ_player_start_playback(stream, true, request.startTime, request.channelMode, request.extraParam.c_str(),
                             request.param.empty() ? nullptr : request.param.c_str());
}

// Ends playback and the subscriptions but keeps the stream, so startStreaming() can follow without
// a new connection for devices without ids.
void ZdrTcpbufferSession::stopStreaming()
{
    const std::lock_guard streamLock(m_streamMutex);
    stopSubscriptions();
    if (void *const stream = handle())
        KQ_player_start_playback(stream, false, 0, CHANNEL_MODE_RELAY, nullptr, nullptr);
    streamingFlag = false;
}

void ZdrTcpbufferSession::qualityChanged()
{
    if (void *const stream = handle())
        KQ_player_set_config(stream, CONFIG_NEW_QUALITY, nullptr);
}

void ZdrTcpbufferSession::stopSubscriptions()
{
    std::unique_lock lock(m_stateMutex);
    // Emptying the list under the lock gives each entry to one caller only, and the stop requests
    // run without the lock.
    const std::vector<GbIds> subscriptions = std::exchange(m_openSubscriptions, {});
    lock.unlock();
    gbstream::stopAll(subscriptions);
}

void ZdrTcpbufferSession::TcpBufferInternalCallBack(int type, char *json, void *user)
{
    auto *const session = static_cast<ZdrTcpbufferSession *>(user);
    if (!session)
        return;
    std::unique_lock lock(session->m_stateMutex);
    // The copy keeps the lookup alive if disConnect() lets go of it now. The lock must be released
    // before lookUpGbRelay(), which takes it again.
    const std::shared_ptr<RelayLookup> lookup = session->m_lookup;
    const bool isGbDevice = session->m_gbIds != nullptr;
    lock.unlock();
    if (lookup && isGbDevice)
        session->lookUpGbRelay(*lookup, json);
    else if (lookup)
        lookup->start(type, json);
}

// The relay of a national-standard device is the one that a new wake-up names.
void ZdrTcpbufferSession::lookUpGbRelay(RelayLookup &lookup, const char *json)
{
    const std::int64_t pictureTime = getDeviceTime();
    std::unique_lock lock(m_stateMutex);
    // Only this copy is changed. For recordings from 1000 to 2000 and a picture at 1500, the
    // wake-up asks for 1500 to 2000; a picture time of 0 leaves the start at 1000.
    std::optional<ZdrPeriod> recordings = m_gbRecordings;
    // A playback that loses its relay goes on where it was.
    if (recordings && pictureTime > recordings->start && pictureTime < recordings->end)
        recordings->start = pictureTime;
    // The weak pointer lets the session end during a slow wake-up. The plain `lookup` pointer
    // serves only for comparison, and the worker keeps its object alive, so the address cannot be
    // reused meanwhile.
    auto resolve = [session = weak_from_this(), lookup = &lookup, accessId = m_gbIds->accessId, recordings,
                    clientId = blockDeviceId](const ZdrRelayRequest &) -> std::string {
        const GbIds ids = recordings ? gbstream::wakePlayback(accessId, recordings->start, recordings->end)
                                     : gbstream::wakeLive(accessId);
        if (!ids) {
            PlayerLog::error("TcpBufferInternalCallBack", "gb wakeup failed");
            return {};
        }
        const auto self = session.lock();
        // Nobody else knows the new subscription at this point, so it is stopped here if the
        // session or its stream is gone.
        if (!self || !self->adoptSubscription(ids, lookup)) {
            gbstream::stop(*ids);
            return {};
        }
        // Without an IPv4 address the request stays unanswered, but the adopted subscription
        // remains listed and ends with the others.
        return ids->wanRelayIp.empty() ? std::string() : RelayLookup::replyFor(*ids, clientId);
    };
    lock.unlock();
    lookup.start(json, std::move(resolve));
}

// False when the stream that asked has been destroyed meanwhile.
bool ZdrTcpbufferSession::adoptSubscription(const GbIds &ids, const RelayLookup *lookup)
{
    const std::lock_guard lock(m_stateMutex);
    if (m_lookup.get() != lookup)
        return false;
    // The next connect() starts from these ids, and the next wake-up uses their accessId.
    m_gbIds = ids;
    m_openSubscriptions.push_back(ids);
    return true;
}

// For other types `user` may be a session that no longer exists: statistics go to the callback that was set last.
void ZdrTcpbufferSession::TypeCallBack(int type, int, void *data, unsigned char *, void *user)
{
    if (type != NOTIFY_LINK_SWITCH || !data || !user)
        return;
    const QJsonDocument report = QJsonDocument::fromJson(static_cast<const char *>(data));
    // Anything except "relay" counts as peer-to-peer, including a report without "mode2".
    static_cast<ZdrTcpbufferSession *>(user)->m_isPeerToPeer = report["mode2"].toString() != "relay";
}
