#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

// The receivers of what arrives through the websocket session. They run on a thread of the stream buffer, except the
// Wi-Fi switch listeners. The last argument is the value given at the registration.

using RelayEventCallback = void (*)(const char *message, void *user);
using XmppResponseListener = void (*)(int response, const char *deviceId, const char *message, int responseRequest,
                                      int responseSubRequest, std::int64_t cmdId, void *user);
// `action`: 0 deleted, 1 added, 4 online, 5 offline.
using DeviceActionListener = void (*)(const char *deviceId, int action, void *user);
using DeviceEventListener = void (*)(const char *deviceId, int event, void *user);
using WifiSwitchListener = void (*)(const char *deviceId, const char *ssid, int, void *user);
using NotifyReasonCallback = void (*)(int reason, void *user);
using SmbNotifyCallback = void (*)(std::string code, std::string reason, std::string tokens, std::string userName,
                                   std::string type, std::string userId, std::string extendInfo, std::string time,
                                   void *user);
using DevNotifyCallback = void (*)(int action, int value, void *user);

// Function pointers with their user values, in the order of registration. Thread-safe.
template <typename Function>
class Listeners
{
public:
    // Returns the new number of listeners.
    int add(Function function, void *user)
    {
        const std::lock_guard lock(m_mutex);
        if (function)
            m_entries.emplace_back(function, user);
        return static_cast<int>(m_entries.size());
    }

    // Replaces all listeners; null leaves none.
    void set(Function function, void *user)
    {
        const std::lock_guard lock(m_mutex);
        m_entries.assign(function ? 1 : 0, {function, user});
    }

    // Returns whether there was a listener.
    template <typename... Args>
    bool call(const Args &...args) const
    {
        std::unique_lock lock(m_mutex);
        const auto entries = m_entries;
        lock.unlock();
        for (const auto &[function, user] : entries)
            function(args..., user);
        return !entries.empty();
    }

private:
    mutable std::mutex m_mutex; // guards m_entries
    std::vector<std::pair<Function, void *>> m_entries;
};
