#pragma once

#include <Caddow/Caddow.h>

#include <condition_variable>
#include <deque>
#include <thread>

namespace vosk {

struct GildryMessage
{
    enum Type { Progress = 1, FileCompleted = 2, Error = 3, Information = 4 };

    Type msgtype;
    int progress = 0;
    int completed = 0;
    std::string sFilePath = {};
    int errorNo = 0;
    int infoCode = 0;
    std::string infoJson = {};
};

// Delivers the converter's messages to its callback, in order. Thread-safe.
class MessageThread
{
public:
    MessageThread();
    ~MessageThread() { stop(); }

    void setCallback(ICaddowCallback *callback) { m_queue->callback = callback; }
    void post(GildryMessage message);
    // Drops what is still queued and waits for a running callback, unless it is called from that. One caller at a time.
    void stop();

private:
    struct Queue
    {
        std::atomic<ICaddowCallback *> callback{nullptr};
        std::mutex mutex; // guards the members below
        std::condition_variable changed;
        std::deque<GildryMessage> messages;
        bool isEnding = false;
    };

    static void DispatchGildryMessage(Queue &queue);

    const std::shared_ptr<Queue> m_queue = std::make_shared<Queue>();
    std::thread m_thread;
};

} // namespace vosk
