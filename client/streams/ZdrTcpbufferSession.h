#pragma once

#include "streams/GbSubscription.h"
#include "streams/ZdrSessionParam.h"

#include <Corvane/Types.h>

#include <atomic>
#include <mutex>
#include <optional>
#include <vector>

class PlayedAudio;
class RelayLookup;

// Milliseconds since the epoch.
struct ZdrPeriod
{
    std::int64_t start = 0, end = 0;
};

// What a session is to play.
struct ZdrStreamRequest
{
    KESH::EuChannelMode channelMode = KESH::CHANNEL_MODE_RELAY;
    std::int64_t startTime = 0; // milliseconds since the epoch; 0 for live view
    std::string param;
    std::string extraParam;
    // The recordings for which a national-standard device is woken, also where they arrive like live video.
    std::optional<ZdrPeriod> gbRecordings = {};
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

    // The camera sends another quality from now on. A live view that is late goes on with that.
    void qualityChanged();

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

    // These block for up to 15 s and 10 s, and return 0 or -1. The image is freed with releaseThumbnailBuffer.
    int getSdCardInfo(KESH::SDCardInfo_t *info);
    int getThumbnail(unsigned char **buffer, int *length);
    int releaseThumbnailBuffer(unsigned char **buffer);

    // App messages to the camera. They wait until the message is written, and are false only without a stream.
    bool sendXmppMessage(int timeoutMs, const std::string &deviceId, const std::string &message);
    // A move or step that cannot be sent at once is dropped.
    bool sendPtzMessage(int kind, int value, const std::string &deviceId);
    bool sendHdVideoMessage(int highDefinition, const std::string &deviceId);

    // Prepares talk, once. `outputHandle`, unless null, is the player's audio output whose echo is removed.
    bool initAudioBuffer(int talkChannelMode, void *outputHandle);
    void uninitAudioBuffer();
    bool checkAudioBuffer(); // whether talk is prepared
    // Only a relay link reports whether the camera accepts talk.
    bool beginAudioTalking(bool skipResultCheck);
    bool endAudioTalking();
    // Whether the talk has lost its microphone.
    bool isMicrophoneUnplugged();
    // Whether the camera talks with another client. Only a relay link tells.
    bool isCameraBusy() const { return m_isCameraBusy && !m_isPeerToPeer; }
    long getAudioLevel();

    // Fills a zeroed block. False when a value does not fit its field.
    static bool BuildConnectBlock(KESH::_TCPBufferConnectParam *block, const ZdrSessionParam *param);

private:
    static void TcpBufferInternalCallBack(int type, char *json, void *user);
    static void TypeCallBack(int type, int subtype, void *data, unsigned char *bytes, void *user);
    static void CommonCallBack(char *, void *) {}
    static void StatusCallBack(int talkStatus, void *, void *user);

    // The stream buffer's result: 0 when the message has been sent.
    std::optional<int> relayMessage(int timeoutMs, const std::string &deviceId, const std::string &message);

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
    std::optional<ZdrPeriod> m_gbRecordings; // nothing in live view
    std::string blockDeviceId;               // this client's id on the relay

    std::mutex m_talkMutex; // serialises the talk operations and guards the following two
    void *_hAudioBuffer = nullptr;
    std::shared_ptr<PlayedAudio> audioOutputHandle;

    std::atomic<void *> mTCPBufferHandle{nullptr};
    std::atomic<bool> streamingFlag{false};
    std::atomic<bool> m_isPeerToPeer;
    std::atomic<bool> m_isCameraBusy{false};
};
