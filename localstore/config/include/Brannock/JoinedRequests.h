#pragma once

#include <Brannock/AbortableRequests.h>

#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

// Threads that want the same response at the same time share one request:
//
//     static JoinedRequests<std::string> requests;
//     return requests.get(deviceId, [&] { return fetchToken(deviceId); }).value_or("");
//
// There is no response for a thread that gives up while it waits for that of another one. When the thread that has sent
// it gives up (see AbortableRequests), one of the others sends it again.
template <typename Response>
class JoinedRequests
{
public:
    template <typename Request>
    std::optional<Response> get(const std::string &key, const Request &request)
    {
        constexpr std::chrono::milliseconds checkInterval(50);
        const auto start = AbortableRequests::Clock::now();
        std::unique_lock lock(m_mutex);
        while (const std::shared_ptr<Running> other = m_running[key]) {
            if (m_changed.wait_for(lock, checkInterval, [&] { return other->isOver; }) && other->response)
                return *other->response;
            lock.unlock();
            if (AbortableRequests::areUnwanted(start))
                return std::nullopt;
            lock.lock();
        }
        const auto own = m_running[key] = std::make_shared<Running>();
        lock.unlock();
        Response response = request();
        const bool hasGivenUp = AbortableRequests::areUnwanted(start);
        lock.lock();
        if (!hasGivenUp)
            own->response = response;
        own->isOver = true;
        m_running.erase(key);
        m_changed.notify_all();
        return response;
    }

private:
    struct Running
    {
        bool isOver = false;
        std::optional<Response> response; // nothing when its sender gave up
    };

    std::mutex m_mutex; // guards the members below, and what they point to
    std::condition_variable m_changed;
    std::map<std::string, std::shared_ptr<Running>> m_running;
};
