/*
 * Keeps two things apart: what the client wants, set by start(), stop() and endByRelay(), and what
 * the current connection has been told, held in m_isStartSent. nextMessage() compares them and
 * returns one command per call, so it has to be called until it gives an empty string. After
 * connectionEnded() a wish to play that still stands makes it return the start command again, with
 * the stored parameters and request id.
 */
#include "relay/PlaybackControl.h"

#include "protocol/Builders.h"

#include <climits>

namespace KESH {

PlaybackControl::PlaybackControl(const SessionContext &session) : m_session(session) {}

void PlaybackControl::start(long long deviceTime, const std::string &requestId)
{
    constexpr long long span = 600;
    const std::lock_guard lock(m_mutex);
    m_requestId = requestId;
    m_parameters.clear();
    if (deviceTime > 0) {
        // The min keeps the sum from overflowing: 1000 gives an end of 1600, and times within 600
        // of LLONG_MAX end at LLONG_MAX.
        m_parameters = JsonObject({{"hd_sd", 1},
                                   {"start_time", JsonInt64(deviceTime)},
                                   {"end_time", JsonInt64(std::min(deviceTime, LLONG_MAX - span) + span)}})
                           .toStyledString();
        SESSION_LOG(m_session, "playback msg is %s\n", m_parameters.c_str());
    }
    m_hasNewParameters = true;
    m_bStartPlayback = true;
    m_wasEndedByRelay = false;
    m_shouldReportLiveCount = true;
}

void PlaybackControl::stop()
{
    const std::lock_guard lock(m_mutex);
    m_bStartPlayback = false;
    m_wasEndedByRelay = false;
}

bool PlaybackControl::endByRelay()
{
    const std::lock_guard lock(m_mutex);
    if (!m_bStartPlayback)
        return false;
    // m_isStartSent is left as it is, so nextMessage() still returns a stop command if this
    // connection got a start.
    m_bStartPlayback = false;
    m_wasEndedByRelay = true;
    return true;
}

void PlaybackControl::connectionEnded()
{
    const std::lock_guard lock(m_mutex);
    m_isStartSent = false;
}

bool PlaybackControl::isRequested() const
{
    const std::lock_guard lock(m_mutex);
    return m_bStartPlayback;
}

bool PlaybackControl::isStartSent() const
{
    const std::lock_guard lock(m_mutex);
    return m_isStartSent;
}

std::string PlaybackControl::nextMessage()
{
    const std::lock_guard lock(m_mutex);
    if (m_bStartPlayback && (!m_isStartSent || m_hasNewParameters)) {
        if (!m_parameters.empty())
            SESSION_LOG(m_session, "playback with pbparam %s\n", m_parameters.c_str());
        SESSION_LOG(m_session, " send start playback package\n");
        m_hasNewParameters = false;
        m_isStartSent = true;
        // Each start command is followed by a new request for the live count, on a later call.
        m_isLiveCountRequested = false;
        return SetClientCmd(*m_session.params(), CLIENT_START, m_parameters, m_requestId);
    }
    if (m_bStartPlayback && !m_isLiveCountRequested) {
        SESSION_LOG(m_session, "send msg to get live count \n");
        m_isLiveCountRequested = true;
        return SetClientCmd(*m_session.params(), CLIENT_APP_MESSAGE, R"({"live_count":1})", m_requestId);
    }
    if (!m_bStartPlayback && m_isStartSent) {
        SESSION_LOG(m_session, " send stop playback package\n");
        m_isStartSent = false;
        return SetClientCmd(*m_session.params(), CLIENT_STOP, {}, m_requestId);
    }
    return {};
}

} // namespace KESH
