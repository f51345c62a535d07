// The session thread's outer loop: lookup, connection, connect exchange, and what follows the end of a connection.

#include "relay/TCPBufferManager.h"

#include "common/CInfoReport.h"
#include "common/Strings.h"
#include "p2p/P2PChannelMgr.h"
#include "protocol/Builders.h"

#include <RelayMessage.pb.h>

namespace KESH {

namespace {

constexpr Millis exchangeTimeout = 10000;
constexpr std::size_t largestResponse = 65535;
constexpr int reportedFailuresInARow = 2;

TcpBufferError errorForResult(unsigned result)
{
    switch (result) {
    case 2001:
    case 16007:
        return ERR_RELAY_2001;
    case 2008:
        return ERR_RELAY_2008;
    case 2009:
        return ERR_RELAY_2009;
    case 2011:
        return ERR_RELAY_2011;
    case 2014:
        return ERR_RELAY_2014;
    default:
        return ERR_REFUSED;
    }
}

} // namespace

void TCPBufferManager::loopRelayProc()
{
    SESSION_LOG(m_session, "start__\n");
    while (!m_session.isStopping()) {
        reportTalkStatus(TALK_UNKNOWN);
        NonBlockingReadWriteProc();
        m_playback.connectionEnded();
        reportTalkStatus(TALK_UNKNOWN);
        m_link.ShutDownConnect();
        m_isConnected = false;
        m_session.DealwithCommonCallback(COMMON_LINK, 0);
        m_talk.connectionEnded();
        m_logUpload.connectionEnded();
        m_locator.waitBeforeReconnect();
    }
    SESSION_LOG(m_session, "end_\n");
}

void TCPBufferManager::reportTalkStatus(TalkStatus status)
{
    if (m_media.hasBuffer())
        m_session.DealWithCallback(status);
}

void TCPBufferManager::NonBlockingReadWriteProc()
{
    if (const int result = m_session.has(FLAG_LOOKUP) ? m_locator.ConnectLookupServer() : 0) {
        // Readers see a failed lookup, but not one that has yet to be possible.
        if (result != -1)
            m_error = result;
        m_locator.attemptFailed();
        return;
    }
    const RelayAddress address = m_locator.beginAttempt();
    SESSION_LOG(m_session, " will connect to %s:%d\n", address.ipv4.c_str(), address.port);
    SESSION_LOG(m_session, " the connect server clear text is %d\n", m_session.has(FLAG_CLEAR_TEXT));
    if (!ConnectServer(address)) {
        m_locator.attemptFailed();
        return;
    }

    m_error = 0;
    m_isConnected = true;
    m_isLinkEnabled = true;
    m_locator.attemptSucceeded();
    m_media.connectionStarted();
    m_talk.connectionStarted(m_playback.isRequested());
    if (!m_session.has(FLAG_OWN_DEVICE))
        m_queries.askForFeatures();
    m_session.DealwithCommonCallback(COMMON_LINK, 1);
    if (m_session.has(FLAG_WEBSOCKET)) {
        if (const std::optional<P2PCacheMsg> cached = P2PChannelMgr::GetInstance().GetCacheP2PMsg())
            SendP2PMessage(cached->toId, cached->type, cached->payload, 0, {});
    }

    const int reason = NonBlockingSSLReadWriteProc();
    m_messages.finishFrame(false);
    if (reason == ERR_FELL_BEHIND)
        m_locator.TryReconnect();
    else if (reason != 0)
        m_error = reason;
    reportConnection(JsonObject({{"action", "disconnect"}, {"reason", reason}}), address.port);
}

bool TCPBufferManager::ConnectServer(const RelayAddress &address)
{
    // When the attempt started, and when each of its three stages was complete.
    std::vector<Millis> times{GetTickMs()};
    int error = m_link.connect(address);
    if (error != 0)
        SESSION_LOG(m_session, "connect relay %s:%d failed, error:%d.\n", address.ipv4.c_str(), address.port, error);
    if (error == 0) {
        times.push_back(GetTickMs());
        if (!m_session.has(FLAG_CLEAR_TEXT))
            error = m_link.BuildSslConnectToServer(m_session.params()->certificatepath, address);
        if (error != 0)
            SESSION_LOG(m_session, "SSL connect %s:%d failed, error:%d.\n", address.ipv4.c_str(), address.port, error);
    }
    if (error == 0) {
        times.push_back(GetTickMs());
        error = InteractWithServer();
    }

    const char *peer = m_link.connectedAddress().c_str();
    const Millis now = GetTickMs();
    const int channelNo = m_session.params()->channelno;
    if (error != 0) {
        SESSION_LOG(m_session, "connect server[%s:%d] failed, error=%d\n", peer, address.port, error);
        if (!address.mayBeOutdated) // else readers wait for the lookup
            m_error = error;
        if (m_failedConnects < reportedFailuresInARow) {
            ++m_failedConnects;
            reportConnection(JsonObject({{"action", "connect_fail"},
                                         {"reason", error},
                                         {"stage", static_cast<int>(times.size()) - 1},
                                         {"channelno", channelNo},
                                         {"cost", JsonInt64(now - times[0])}}),
                             address.port);
        }
        return false;
    }
    SESSION_LOG(m_session, "connect server[%s:%d] succcess\n", peer, address.port);
    m_failedConnects = 0;
    reportConnection(JsonObject({{"action", "connect"},
                                 {"tcpcondur", JsonInt64(times[1] - times[0])},
                                 {"sslcondur", JsonInt64(times[2] - times[1])},
                                 {"requestdur", JsonInt64(now - times[2])},
                                 {"total", JsonInt64(now - times[0])},
                                 {"channelno", channelNo}}),
                     address.port);
    return true;
}

void TCPBufferManager::reportConnection(Json::Value report, int port) const
{
    report["peerid"] = m_session.params()->dstdeviceid;
    report["relayip"] = m_link.connectedAddress();
    report["port"] = port;
    if (const int error = m_link.systemError()) {
        report["errno"] = error;
        report["errstr"] = std::strerror(error);
    }
    CInfoReport::GetInstance().ReportStatisitcs(report);
}

int TCPBufferManager::InteractWithServer()
{
    const Millis start = GetTickMs(), deadline = start + exchangeTimeout;
    const auto failure = [&](const char *step, TcpBufferError error) {
        SESSION_LOG(m_session, "cannot %s, with time %lld!\n", step, GetTickMs() - start);
        return error;
    };
    const auto isOutOfTime = [&](const char *step) {
        const Millis left = deadline - GetTickMs();
        if (left <= 0)
            SESSION_LOG(m_session, "%s left timeout is %lld!\n", step, left);
        return left <= 0;
    };

    m_headLength = defaultHeadLength;
    const std::optional<std::string> request =
        MakeFrame(SetRelayMessageRequestCmd(*m_session.params(), m_session.flags()));
    if (!request)
        return ERR_ENCODE;
    if (!m_link.NonBlockingSSLWrite(*request, deadline))
        return failure("send request info", ERR_WRITE);

    SESSION_LOG(m_session, "receive and parse response info...\n");
    std::string response(defaultHeadLength, '\0');
    if (isOutOfTime("read response info size"))
        return ERR_EXCHANGE_TIMEOUT;
    if (!m_link.NonBlockingSSLRead(response.data(), response.size(), deadline))
        return failure("receive response info size", ERR_READ);
    const std::size_t length = ReadBigEndian(response, 0, defaultHeadLength);
    if (length == 0 || length > largestResponse)
        return failure("receive response info", ERR_READ);
    response.resize(length);
    if (isOutOfTime("read response info"))
        return ERR_EXCHANGE_TIMEOUT;
    if (!m_link.NonBlockingSSLRead(response.data(), length, deadline))
        return failure("receive response info", ERR_READ);
    return ParseConnectServerResponseInfo(response);
}

int TCPBufferManager::ParseConnectServerResponseInfo(std::string_view body)
{
    SESSION_LOG(m_session, "parse the response info...\n");
    RelayMessage message;
    DecodeLenient(body, message);
    if (!message.has_response()) {
        SESSION_LOG(m_session, "no response in protobuf msg!!!\n");
        return ERR_READ;
    }
    const Response &response = message.response();
    if (response.result() != 0) {
        SESSION_LOG(m_session, "the result is %u, error code is %u!\n", response.result(), response.error_code());
        if (response.result() == 16007)
            m_session.DealWithTypeCallback(NOTIFY_ERROR_16007, 0);
        return errorForResult(response.result());
    }

    SESSION_LOG(m_session, "start read data thread.\n");
    if (response.has_head_len()) {
        if (response.head_len() != 2 && response.head_len() != 4) {
            SESSION_LOG(m_session, "head_len %u.\n", response.head_len());
            return ERR_HEAD_LENGTH;
        }
        m_headLength = response.head_len();
    }
    if (response.has_check_network()) {
        m_bCheckNetwork = response.check_network();
        SESSION_LOG(m_session, "m_bCheckNetwork %d.\n", m_bCheckNetwork);
    }
    const Millis now = GetCurrentTimeMs();
    const Millis serverTime = std::max(std::strtoll(response.server_time().c_str(), nullptr, 10), 0LL);
    SESSION_LOG(m_session, "and delta of system and server time is %lld, %lld:%s, head_len %zu, LATENCYIDX %lld.\n",
                now - serverTime, now, response.server_time().c_str(), m_headLength, now);
    return 0;
}

} // namespace KESH
