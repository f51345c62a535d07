#pragma once

#include "common/Clock.h"
#include "common/ConnectParams.h"
#include "common/Json.h"
#include "common/Log.h"
#include "common/StreamCallbacks.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>

// A log line that starts with the name of the session.
#define SESSION_LOG(session, format, ...) CORVANE_LOG("%s" format, (session).logPrefix().c_str(), ##__VA_ARGS__)

namespace KESH {

// What all parts of one relay session share: its options, its connection record, the stop flag, the way to wake its
// thread, and the notifications to the client. Thread-safe.
class SessionContext
{
public:
    SessionContext(std::uint32_t flags, const StreamCallbacks &callbacks);
    ~SessionContext();

    std::uint32_t flags() const { return m_flags; }
    bool has(CreationFlag flag) const { return m_flags & flag; }
    // Whether the stream carries application messages.
    bool isMessageStream() const;

    // A snapshot: later changes do not touch it.
    std::shared_ptr<const ConnectParams> params() const;
    void changeParams(const std::function<void(ConnectParams &)> &change);
    std::string logPrefix() const;

    bool isStopping() const { return m_isStopping; }
    void stop();

    // False when the process had no descriptor left for it.
    bool canWake() const { return m_wakeEvent >= 0; }
    // Ends the session thread's current or next wait(). Call it after leaving work for that thread.
    void wake() const;
    // Waits for poll() `events` on a socket, or only for wake() with -1. Returns the events that occurred, 0 after a
    // wake-up or the time-out, -1 on an error.
    int wait(Millis timeout, int socket = -1, short events = 0) const;

    // The functions below call the client: hold no lock.
    const StreamCallbacks &callbacks() const { return m_callbacks; }
    // "deviceid" and "channelno", as most notifications start.
    Json::Value identity() const;
    void DealWithCallback(TalkStatus status) const;
    void DealWithTypeCallback(NotificationType type, int subtype, const Json::Value &data = {},
                              const char *bytes = nullptr) const;
    void DealwithCommonCallback(CommonMessageType type, const Json::Value &data = {},
                                const Json::Value &data2 = {}) const;
    // Sends `json` as it is. False when there is no type callback.
    bool notify(NotificationType type, int subtype, const Json::Value &json, const char *bytes = nullptr) const;
    void notifyProgress(NotificationType type, long long size, long long offset) const;

private:
    const std::uint32_t m_flags;
    const StreamCallbacks &m_callbacks;
    const int m_wakeEvent;
    std::atomic<bool> m_isStopping{false};

    mutable std::mutex m_mutex; // guards m_params
    std::shared_ptr<const ConnectParams> m_params = std::make_shared<ConnectParams>();
};

} // namespace KESH
