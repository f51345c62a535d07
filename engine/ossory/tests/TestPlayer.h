/*
 * Lets a test drive an engine player and read back what it reports. open makes the object its own
 * callback and starts an asynchronous prepare; the callbacks then append to lists under one mutex,
 * from which test code takes copies. waitFor reads the statuses through a cursor that only moves
 * forwards, so it returns a status at most once and the order of the waits matters.
 */
#pragma once

#include <Ossory/Ossory.h>
#include <Testbed/Eventually.h>

#include <algorithm>
#include <condition_variable>
#include <functional>

using testbed::eventually;

// A player that starts when it is ready, as the client does, and keeps what it reports.
// DORVIK_ENGINE_TRACE=1 in the environment shows the engine's log.
class TestPlayer : public vosk::COssory, private vosk::IOssoryCallback
{
public:
    explicit TestPlayer(std::uintptr_t window, vosk::IExternalCorvaneIo *io = nullptr) : COssory(1)
    {
        CreatePlayer(reinterpret_cast<vosk::WindowHandle>(window), vosk::LogLevel::error, nullptr);
        SetCorvaneIo(io);
    }
    // Members are destroyed after this body, so a callback that arrives during DestroyPlayer still
    // finds the mutex and the lists.
    ~TestPlayer() override { DestroyPlayer(); }

    int open(const std::string &url)
    {
        // Set before the prepare, so that no early status is missed.
        SetMediaPlayerCallback(this);
        return PrepareAsync(url.c_str());
    }

    // The next status of this kind; those before it are passed over. Of kind 0 when none comes.
    vosk::PlayerStatusData waitFor(vosk::PlayerStatus kind)
    {
        std::unique_lock lock(m_mutex);
        const auto isFound = [&] {
            while (m_passed < m_statuses.size()) {
                if (m_statuses[m_passed++].wParam == kind)
                    return true;
            }
            return false;
        };
        // The predicate is tested before the first sleep, so a status that is already kept returns
        // at once. isFound has stepped past its match, hence the - 1: with kinds 1, 2, 3 kept, a
        // wait for 2 leaves m_passed at 2 and returns index 1, and a later wait for 1 starts at
        // index 2.
        return m_changed.wait_for(lock, std::chrono::seconds(40), isFound) ? m_statuses[m_passed - 1]
                                                                           : vosk::PlayerStatusData();
    }

    // Makes waitFor pass over everything that has been reported so far.
    void skipStatuses()
    {
        std::lock_guard lock(m_mutex);
        m_passed = m_statuses.size();
    }

    std::vector<int> kinds()
    {
        std::vector<int> all;
        for (const vosk::PlayerStatusData &status : copy(m_statuses))
            all.push_back(status.wParam);
        return all;
    }
    std::vector<vosk::Mp4RecordCallbackData> recordEvents() { return copy(m_recordEvents); }
    std::vector<std::string> documents() { return copy(m_documents); }

    int recordedTime()
    {
        std::lock_guard lock(m_mutex);
        return m_recordEvents.empty() ? 0 : m_recordEvents.back().dwProgress;
    }

    std::atomic<bool> startsWhenReady{true};
    std::function<void(const vosk::PlayerStatusData &)> onStatus; // set before open

private:
    template <typename T>
    std::vector<T> copy(const std::vector<T> &list)
    {
        std::lock_guard lock(m_mutex);
        return list;
    }

    template <typename T>
    void keep(std::vector<T> &list, const T &item)
    {
        std::lock_guard lock(m_mutex);
        list.push_back(item);
        m_changed.notify_all();
    }

    void onPlayerStatus(const vosk::PlayerStatusData &status) override
    {
        // Start and onStatus run without m_mutex, so a handler may call kinds. The status is kept
        // last: when waitFor returns it, both calls are done.
        if (status.wParam == vosk::PLAYER_STATUS_READY && startsWhenReady)
            Start();
        if (onStatus)
            onStatus(status);
        keep(m_statuses, status);
    }
    void onMp4Record(vosk::Mp4RecordCallbackData *data) override { keep(m_recordEvents, *data); }
    void onDataCollection(vosk::DataCollectionData *data) override { keep<std::string>(m_documents, data->szJson); }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::vector<vosk::PlayerStatusData> m_statuses;
    std::size_t m_passed = 0;
    std::vector<vosk::Mp4RecordCallbackData> m_recordEvents;
    std::vector<std::string> m_documents;
};
