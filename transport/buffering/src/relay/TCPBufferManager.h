#pragma once

#include "accesspoint/ApModeManager.h"
#include "common/CLiveThumbInfo.h"
#include "protocol/Framing.h"
#include "relay/DeviceQueries.h"
#include "relay/KeepAlive.h"
#include "relay/LogUpload.h"
#include "relay/MediaReceiver.h"
#include "relay/MessageSender.h"
#include "relay/PlaybackControl.h"
#include "relay/RelayLink.h"
#include "talk/TalkSender.h"

#include <thread>

class MessageCmd;
class ServerCmd;

namespace KESH {

class FrameReader;

// The relay session of one stream. Its thread looks the relay up, connects, exchanges frames until the connection ends,
// waits and starts again. Other threads leave work with its parts (messages, queries, talk, ...) and wake it; it asks
// them in turn for the next frame to send, and hands them what it receives.
class TCPBufferManager
{
public:
    TCPBufferManager(std::uint32_t flags, SessionOwner &owner, const StreamCallbacks &callbacks);
    ~TCPBufferManager();

    // Checks the record and starts the thread. 0 or -1.
    int StartBuffer(const ConnectParams &params);
    // Ends every wait and the thread. No callback runs afterwards.
    void Stop();

    void StartPlayback(bool start, long long deviceTime, const char *requestId);
    // Bytes copied, or the session's TcpBufferError.
    int ReadData(unsigned char *buffer, int capacity);

    int SetNetworkStatus(bool isUp);
    int SetFlowInfo(const char *text, int length);
    int UpdateAPModeParam(const _APModeUpdateParam *param);
    int SendP2PMessage(const std::string &peerId, int signalType, const std::string &text, int channelNo,
                       const std::string &requestId);
    int faceInfoReport(const char *json, const char *image, int length);

    const SessionContext &context() const { return m_session; }
    RelayLocator &locator() { return m_locator; }
    MediaReceiver &media() { return m_media; }
    MessageSender &messages() { return m_messages; }
    DeviceQueries &queries() { return m_queries; }
    TalkSender &talk() { return m_talk; }
    LogUpload &logUpload() { return m_logUpload; }
    CLiveThumbInfo &thumbnails() { return m_thumbnails; }

    // Decodes and dispatches the body of one received frame: 0 or a TcpBufferError. For the session thread.
    int CheckRead(std::string_view body);

private:
    // TCPBufferManager.cpp
    void PrintConnectParams(const ConnectParams &params) const;
    bool IsClientAuthInfoValid(const ConnectParams &params) const;
    bool IsShareInfoValid(const ConnectParams &params) const;
    int checkRecord(const ConnectParams &params) const;
    void runAccessPointLink();
    void onAccessPointMessage(ApModeManager::MessageKind kind, const Json::Value &message);

    // TCPBufferManager_connect.cpp
    void loopRelayProc();
    void NonBlockingReadWriteProc();
    bool ConnectServer(const RelayAddress &address);
    int InteractWithServer();
    int ParseConnectServerResponseInfo(std::string_view body);
    void reportConnection(Json::Value report, int port) const;
    void reportTalkStatus(TalkStatus status);

    // TCPBufferManager_io.cpp
    int NonBlockingSSLReadWriteProc();
    int readFrames(FrameReader &reader, short &events, bool &hasMore);
    int CheckCanWrite(std::string &frame);
    std::string nextMessage();

    // TCPBufferManager_dispatch.cpp
    int DealWithMediaPackage(const MediaPackage &package);
    void DealWithRelayMessageServerCmd(const ServerCmd &command);
    void DealWithRelayMessageMessageCmd(const MessageCmd &command);
    void handleFaceRegistration(const ServerCmd &command);
    void handleAppReply(const std::string &text);
    void HandleMsg(const ServerCmd &command, Json::Value json, const char *logLabel);
    void ParseIPCmdData(std::string_view payload);
    bool isWaitingForFirstKeyFrame() const;

    SessionContext m_session;
    RelayLocator m_locator{m_session};
    PlaybackControl m_playback{m_session};
    MediaReceiver m_media;
    MessageSender m_messages{m_session};
    DeviceQueries m_queries{m_session, m_messages.list()};
    TalkSender m_talk{m_session};
    LogUpload m_logUpload{m_session};
    CLiveThumbInfo m_thumbnails;
    ApModeManager m_accessPoint;

    // What readers get in place of data, from a failure until the next connection; 0 otherwise.
    std::atomic<int> m_error{0};
    std::atomic<bool> m_hasFallenBehind{false}; // until a reader knows; the new connection may be there before
    std::atomic<bool> m_isConnected{false};
    std::atomic<bool> m_isLinkEnabled{true};

    // These belong to the session thread.
    RelayLink m_link{m_session, m_locator};
    std::size_t m_headLength = defaultHeadLength;
    KeepAlive m_keepAlive;
    bool m_isPongOwed = false;
    bool m_bCheckNetwork = false;
    int m_failedConnects = 0;
    std::unique_ptr<RelayMessage> m_received; // reused, so that a frame needs no allocation

    std::thread m_thread;
};

} // namespace KESH
