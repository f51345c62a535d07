#pragma once

#include <atomic>
#include <chrono>
#include <list>
#include <mutex>
#include <thread>

namespace testbed {

// Makes clients seem far away: their bytes travel for a while in each direction.
class Distance
{
public:
    Distance();
    ~Distance(); // ends the connections that go through here

    // For connections that are accepted from now on.
    void set(std::chrono::milliseconds oneWay) { m_oneWay = oneWay; }

    // Takes the socket of an accepted connection, and returns the one to serve in its place.
    int lengthen(int client);

private:
    class Line;

    void carryBytes();

    std::atomic<std::chrono::milliseconds> m_oneWay{};
    const int m_wakeEvent;
    std::mutex m_mutex; // guards m_new and m_isEnding
    std::list<Line> m_new;
    bool m_isEnding = false;
    std::thread m_thread;
};

} // namespace testbed
