// The loop that reads and writes the frames of one connection, and the choice of what to send next.

#include "relay/TCPBufferManager.h"

#include "protocol/Builders.h"
#include "protocol/FrameReader.h"

#include <poll.h>

#include <cstring>
#include <utility>

namespace KESH {

namespace {

constexpr Millis writeTimeout = 15000;

// Work for the loop wakes it, so these only bound how late its timers fire: the keep-alive, or an upload's pacing.
constexpr Millis idleWait = 1000;
constexpr Millis uploadWait = 51;

// A relay that never pauses must not keep the loop from writing and from seeing the stop flag.
constexpr int readsPerPass = 256;

} // namespace

int TCPBufferManager::NonBlockingSSLReadWriteProc()
{
    using Transfer = RelayLink::Transfer;
    SESSION_LOG(m_session, " enter into %s!\n", __func__);
    FrameReader reader(m_headLength);
    m_keepAlive = KeepAlive(GetTickMs());
    m_isPongOwed = false;
    std::string outgoing;
    Millis writeStart = 0;

    while (m_isLinkEnabled && !m_session.isStopping()) {
        m_locator.dropReconnectRequest();
        if (m_locator.isAddressUpdated()) {
            SESSION_LOG(m_session, " relayip changed, reconnect quickly.\n");
            break;
        }
        short events = POLLIN;
        bool hasMore = false;
        if (const int error = readFrames(reader, events, hasMore))
            return error;

        if (const auto reason = m_media.takeReconnect()) {
            m_hasFallenBehind = m_hasFallenBehind || reason == transport::DelayWatch::SlowLine;
            SESSION_LOG(m_session, " live video fell behind, reconnect quickly.\n");
            return ERR_FELL_BEHIND;
        }

        // Only a stream that plays, or one that stopped in the middle of a frame, can fall silent.
        if (!reader.isInBody() && !m_playback.isStartSent())
            m_keepAlive.frameReceived(GetTickMs());

        if (outgoing.empty()) {
            if (const int error = CheckCanWrite(outgoing)) {
                SESSION_LOG(m_session, " check can write error!\n");
                return error;
            }
            writeStart = GetTickMs();
        } else if (GetTickMs() - writeStart > writeTimeout) {
            SESSION_LOG(m_session, " cannot write package with time %lld...\n", GetTickMs() - writeStart);
            return ERR_WRITE_TIMEOUT;
        }
        if (!outgoing.empty()) {
            const Transfer written = m_link.write(outgoing);
            if (written.outcome == Transfer::Closed || written.outcome == Transfer::Failed) {
                SESSION_LOG(m_session, " Some other error!\n");
                return ERR_WRITE;
            }
            if (written.outcome == Transfer::WantWrite)
                events |= POLLOUT;
            if (outgoing.erase(0, written.count).empty())
                m_messages.finishFrame(true);
            hasMore |= written.outcome == Transfer::Done;
        }
        if (hasMore)
            continue;

        const bool isUploading = m_logUpload.isRunning() || m_talk.isSendingFile();
        if (m_session.wait(isUploading ? uploadWait : idleWait, m_link.socket(), events) < 0) {
            SESSION_LOG(m_session, " errno %d, error msg: %s, will return.\n", errno, std::strerror(errno));
            return ERR_SOCKET_WAIT;
        }
    }
    return 0;
}

// Reads until the link has nothing more (adding what it waits for to `events`) or this pass has had its share.
int TCPBufferManager::readFrames(FrameReader &reader, short &events, bool &hasMore)
{
    using Transfer = RelayLink::Transfer;
    for (int i = 0; i < readsPerPass && !m_session.isStopping(); ++i) {
        const Transfer received = m_link.read(reader.place(), reader.missing());
        switch (received.outcome) {
        case Transfer::WantWrite:
            events |= POLLOUT;
            return 0;
        case Transfer::WantRead:
            return 0;
        case Transfer::Closed:
            SESSION_LOG(m_session, " SSL_ERROR_ZERO_RETURN, return value: %d\n", received.tlsError);
            return ERR_CLOSED_BY_RELAY;
        case Transfer::Failed:
            SESSION_LOG(m_session, " Some other error! return value:[%d] errno %d\n", received.tlsError,
                        m_link.systemError());
            return ERR_READ;
        case Transfer::Done:
            break;
        }
        const FrameReader::Result result = reader.commit(received.count);
        if (result == FrameReader::FrameTooLong) {
            SESSION_LOG(m_session, " m_s2cl is %zu!\n", reader.announcedLength());
            return ERR_BAD_FRAME;
        }
        // A bad frame is dropped: the stream is still in step.
        if (result == FrameReader::FrameComplete && CheckRead(reader.body()) != 0)
            SESSION_LOG(m_session, " check read error!\n");
    }
    hasMore = true;
    return 0;
}

// Leaves `frame` empty when nothing is to be sent.
int TCPBufferManager::CheckCanWrite(std::string &frame)
{
    std::string message;
    if (std::exchange(m_isPongOwed, false)) {
        SESSION_LOG(m_session, " send pong package\n");
        message = MakePong();
    } else {
        switch (m_keepAlive.check(GetTickMs())) {
        case KeepAlive::Dead:
            SESSION_LOG(m_session, " cannot receive pong package in 15s\n");
            return ERR_NO_PONG;
        case KeepAlive::AwaitPong:
            // An idle link is never found dead, but it must not hold back a playback.
            return m_playback.isRequested() && !m_playback.isStartSent() ? ERR_NO_PONG : 0;
        case KeepAlive::SendPing:
            SESSION_LOG(m_session, " send ping package\n");
            message = MakePing();
            break;
        case KeepAlive::Alive:
            frame = m_messages.nextFrame(m_headLength);
            if (frame.empty())
                message = nextMessage();
            break;
        }
    }
    if (message.empty())
        return 0;
    frame = MakeFrame(message, m_headLength).value_or("");
    return frame.empty() ? ERR_ENCODE : 0;
}

std::string TCPBufferManager::nextMessage()
{
    if (std::string message = m_playback.nextMessage(); !message.empty())
        return message;
    if (const std::optional<CLiveThumbInfo::Request> request = m_thumbnails.TakeRequest()) {
        SESSION_LOG(m_session, " send get live thumbnail package %d, reqid:%s\n", CLIENT_THUMBNAIL,
                    request->requestId.c_str());
        return SetClientCmd(*m_session.params(), CLIENT_THUMBNAIL, {}, request->requestId,
                            {request->width, request->height});
    }
    if (std::string message = m_talk.nextMessage(); !message.empty())
        return message;
    if (std::string message = m_queries.nextMessage(); !message.empty())
        return message;
    return m_logUpload.WriteLogFile();
}

} // namespace KESH
