#pragma once

#include "helpers/Threads.h"

#include <cstddef>

namespace netsdk {

// Reads one channel of a peer-to-peer session on a thread of its own. Any other thread may start and stop it.
class ChannelReader
{
public:
    // The name is the thread's.
    explicit ChannelReader(std::string name) : m_thread(std::move(name)) {}
    ~ChannelReader() { stop(); }

    // Switches the channel on and calls `work` on the thread, unless it reads this channel already. When it reads
    // another one, it leaves that. Returns false when the channel cannot be used.
    bool start(int session, int channel, std::function<void()> work);

    // Also switches the channel off. Returns whether there was a thread.
    bool stop();

    // The rest is for `work`.
    bool isRunning() const { return m_thread.isRunning(); }

    // Waits for all the bytes. Returns false when the channel has ended or the thread is being stopped.
    bool read(void *destination, std::size_t length);

    // Returns earlier when the thread is being stopped.
    void sleep(int milliseconds) { m_thread.sleep(milliseconds); }

private:
    std::mutex m_owners; // held while one of them starts or stops the thread
    Worker m_thread;
    int m_session = 0; // these two only change while no thread runs
    int m_channel = 0;
};

} // namespace netsdk
