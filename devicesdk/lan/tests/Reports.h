#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

// What the callbacks have reported, oldest first.
class Reports
{
public:
    void add(std::string report)
    {
        const std::lock_guard lock(m_lock);
        m_reports.push_back(std::move(report));
        m_changed.notify_all();
    }

    // Fewer when they do not come.
    std::vector<std::string> take(std::size_t count)
    {
        std::unique_lock lock(m_lock);
        m_changed.wait_for(lock, std::chrono::seconds(20), [&] { return m_reports.size() >= count; });
        return std::exchange(m_reports, {});
    }

private:
    std::mutex m_lock;
    std::condition_variable m_changed;
    std::vector<std::string> m_reports;
};

inline void reportCamera(const char *text, const char *sender, void *reports)
{
    static_cast<Reports *>(reports)->add(std::string(sender) + " " + text);
}

inline void reportNotice(const char *mac, const char *sender, const char *key2, const char *iv2, int status, int passwd,
                         int netstatus, void *reports)
{
    static_cast<Reports *>(reports)->add(std::string(mac) + "|" + sender + "|" + key2 + "|" + iv2 + "|" +
                                         std::to_string(status) + std::to_string(passwd) + std::to_string(netstatus));
}
