#pragma once

#include "relay/SessionContext.h"

namespace KESH {

// Turns the client's wish to play or stop into the commands that the relay needs, again after every reconnect.
// Thread-safe.
class PlaybackControl
{
public:
    explicit PlaybackControl(const SessionContext &session);

    // Live view unless `deviceTime` is above 0.
    void start(long long deviceTime, const std::string &requestId);
    void stop();
    // The relay reported an error. False when nothing was playing.
    bool endByRelay();
    void connectionEnded();

    bool isRequested() const;
    bool isStartSent() const;
    bool wasEndedByRelay() const { return m_wasEndedByRelay; }
    // True once after each start.
    bool takeLiveCountReport() { return m_shouldReportLiveCount.exchange(false); }

    // The start, live-count or stop command that is due; empty when none is.
    std::string nextMessage();

private:
    const SessionContext &m_session;
    std::atomic<bool> m_wasEndedByRelay{false};
    std::atomic<bool> m_shouldReportLiveCount{false};

    mutable std::mutex m_mutex; // guards all below
    bool m_bStartPlayback = false;
    bool m_isStartSent = false;
    bool m_hasNewParameters = false;
    bool m_isLiveCountRequested = false;
    std::string m_parameters;
    std::string m_requestId;
};

} // namespace KESH
