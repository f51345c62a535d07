#pragma once

#include <Ardley/IOssory.h>
#include <Ossory/OssoryCallback.h>

#include <atomic>
#include <mutex>
#include <thread>

namespace vosk {

// Delivers a player's statuses to the client, in order and on a thread of its own, so that the client may answer them
// with any call, even one that ends this dispatcher.
class StatusDispatcher
{
public:
    ~StatusDispatcher();

    void setCallback(IOssoryCallback *callback) { *m_callback = callback; }
    IOssoryCallback *callback() const { return *m_callback; }

    // Does nothing while the thread is running.
    void start(int playerIndex);
    // Drops what is queued, and waits for a delivery that is under way on another thread.
    void stop();
    // Before a "stopped" status is delivered, the engine that it came from is closed.
    void post(PlayerStatusData status, std::weak_ptr<IOssory> engine);

private:
    struct Queue;

    // Shared with the thread, which outlives this object when a delivery destroys the player.
    const std::shared_ptr<std::atomic<IOssoryCallback *>> m_callback =
        std::make_shared<std::atomic<IOssoryCallback *>>();

    std::mutex m_mutex; // guards what follows
    std::shared_ptr<Queue> m_queue;
    std::thread m_thread;
};

} // namespace vosk
