#pragma once

#include "streams/GbSubscription.h"
#include "streams/ZdrSessionParam.h"

#include <Corvane/Types.h>

#include <atomic>
#include <mutex>
#include <vector>

class RelayLookup;

// What a session is to play.
struct ZdrStreamRequest
{
    KESH::EuChannelMode channelMode = KESH::CHANNEL_MODE_RELAY;
    std::int64_t startTime = 0; // milliseconds since the epoch; 0 for live view
    std::string param;
    std::string extraParam;
};

// One stream of one camera in the stream buffer: live view or memory-card playback, and the queries and messages that
// travel on the same link. Always held by a shared_ptr (see ZdrSessionManager). Any thread may call it.
class ZdrTcpbufferSession : public std::enable_shared_from_this<ZdrTcpbufferSession>
{
public:
    ZdrTcpbufferSession(const ZdrSessionParam &param, GbIds gbIds);
    ~ZdrTcpbufferSession();

    // Creates the stream. Always returns 0; handle() shows the outcome.
    int connect();
    void disConnect();

    // The stream of a national-standard device is created anew for each start.
    void startStreaming(const ZdrStreamRequest &request);
    void stopStreaming();
    bool isIdle() const { return !streamingFlag; }

    // Null while there is no stream.
    void *handle() const { return mTCPBufferHandle; }
    // "relay" or "P2P".
    std::string linkType() const;

    // Null for other devices than national-standard ones.
    GbIds gbIds() const;
    void setGbIds(GbIds ids);

    // These three return 0 without a stream.
    long readData(unsigned char *buffer, int capacity);
    std::int64_t getDeviceTime();
    int preSetupP2PChannel();

    void updateApModeParam(const ZdrSessionParam &apParam);

    // Blocks for up to 10 s. The stream buffer's result, or -1 without a stream. Release `out` with
    // KQ_player_release_timeline_list.
    int getSdCardSectionList(std::int64_t startTime, std::int64_t endTime, const std::string &requestId,
                             KESH::_TCP_OUTTIMELINEPARAM *out);

    // PLACEHOLDER: the other services: talk, card information, thumbnails, relayed messages.
    int endAudioTalking() { return 0; }
    int uninitAudioBuffer() { return 0; }

    // Fills a zeroed block. False when a value does not fit its field.
    static bool BuildConnectBlock(KESH::_TCPBufferConnectParam *block, const ZdrSessionParam *param);

private:
    static void TcpBufferInternalCallBack(int type, char *json, void *user);
    static void TypeCallBack(int type, int subtype, void *data, unsigned char *bytes, void *user);
    static void CommonCallBack(char *, void *) {}
    static void StatusCallBack(int, void *, void *) {}

    static void deriveApKeys(const ZdrSessionParam &param);
    void choosePolicies();
    void lookUpGbRelay(RelayLookup &lookup, const char *json);
    bool adoptSubscription(const GbIds &ids, const RelayLookup *lookup);
    void stopSubscriptions();

    // Serialises connecting, starting, stopping and disconnecting, and guards the members down to the next mutex. The
    // stream's callbacks never take it: it is held while the stream is destroyed, which waits for them.
    std::recursive_mutex m_streamMutex;
    ZdrSessionParam sessionParam;
    std::string sdPlaybackPolicyText;
    std::string livePolicyText;

    mutable std::mutex m_stateMutex; // guards the following five
    GbIds m_gbIds;
    std::vector<GbIds> m_openSubscriptions; // those of the current stream, until they are stopped
    std::shared_ptr<RelayLookup> m_lookup;
    std::int64_t playbackStartTime = 0;
    std::string blockDeviceId; // this client's id on the relay

    std::atomic<void *> mTCPBufferHandle{nullptr};
    std::atomic<bool> streamingFlag{false};
    std::atomic<bool> m_isPeerToPeer;
};
