/*
 * Declares the object that owns a session's thread, its buffer of received bytes and its stream.
 * The owner feeds it with receive(), asks it to end with stop() and may destroy it without a long
 * wait once isOver() is true.
 */
#pragma once

#include "../relay/CameraStream.h"

#include <Wendal/P2PClient.h>

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <thread>

class RelayMessage;

namespace testbed {

class RelayServer;

// The camera's end of one peer-to-peer session, served on a thread of its own until this object ends.
class PeerViewer
{
public:
    // Starts the thread at once, so requests can be served before the constructor returns.
    PeerViewer(RelayServer &server, KESHP2P::_KESHP2PClient transport, KESHP2P::_p2pSessionId session,
               const KESHP2P::_channelInfo &channel);
    ~PeerViewer();

    const std::string channelId;
    const std::string camera;
    const std::string clientId;

    // Any thread may call these.
    void receive(std::string_view bytes);
    // Only asks for the end; the destructor also waits for it.
    void stop();
    // Moves the due time of each package still to come.
    void setMediaDelay(std::chrono::milliseconds delay) { m_mediaDelay = delay; }
    bool isOver() const { return m_isOver; }
    bool isPlaying() const { return m_isPlaying; }

private:
    void serve();
    std::optional<std::string> waitForFrame();
    void handle(const std::string &body);
    void startPlaying(const std::string &parameters);
    // Needs a stream: m_stream must hold a value.
    CameraStream::Clock::time_point nextPackageDue() const { return m_stream->nextDue() + m_mediaDelay.load(); }
    void sendDuePackages();
    void write(const RelayMessage &message, std::string_view trailer = {});

    RelayServer &m_server;
    KESHP2P::_KESHP2PClient m_transport;
    KESHP2P::_p2pSessionId m_session;
    // Used by the serving thread only, hence without a lock.
    std::optional<CameraStream> m_stream;
    bool m_isLive = false;
    std::atomic<std::chrono::milliseconds> m_mediaDelay{};
    std::atomic<bool> m_isPlaying{false};
    // Set by stop(), or by write() when sending fails.
    std::atomic<bool> m_isStopping{false};
    std::atomic<bool> m_isOver{false};

    std::mutex m_mutex; // guards m_received
    std::condition_variable m_changed;
    std::string m_received;
    // Declared last, so that the other members exist before the thread starts.
    std::thread m_thread;
};

} // namespace testbed
