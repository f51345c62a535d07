#include "MessageThread.h"

#include <PlatformOs/Threads.h>

namespace vosk {
namespace {

void deliver(const GildryMessage &message, ICaddowCallback &callback)
{
    switch (message.msgtype) {
    case GildryMessage::Progress:
        return callback.onProgress(message.progress, message.completed);
    case GildryMessage::FileCompleted:
        return callback.onFilePath(message.sFilePath.c_str());
    case GildryMessage::Error:
        return callback.ErrorCallback(message.errorNo);
    case GildryMessage::Information:
        return callback.InfoCallback(message.infoCode, message.infoJson);
    }
}

} // namespace

MessageThread::MessageThread()
    : m_thread(os::startThread("mp4 messages", [queue = m_queue] { DispatchGildryMessage(*queue); }))
{
}

void MessageThread::stop()
{
    if (!m_thread.joinable())
        return;
    VOSK_TRACE("CGildry::~CGildry() exit msg thread begin \r\n");
    {
        const std::lock_guard lock(m_queue->mutex);
        m_queue->isEnding = true;
    }
    m_queue->changed.notify_one();
    if (m_thread.get_id() == std::this_thread::get_id())
        m_thread.detach();
    else
        m_thread.join();
    VOSK_TRACE("CGildry::~CGildry() exit msg thread end \r\n");
}

void MessageThread::post(GildryMessage message)
{
    const std::lock_guard lock(m_queue->mutex);
    m_queue->messages.push_back(std::move(message));
    m_queue->changed.notify_one();
}

void MessageThread::DispatchGildryMessage(Queue &queue)
{
    for (;;) {
        std::unique_lock lock(queue.mutex);
        queue.changed.wait(lock, [&] { return queue.isEnding || !queue.messages.empty(); });
        if (queue.isEnding)
            return;
        const GildryMessage message = std::move(queue.messages.front());
        queue.messages.pop_front();
        lock.unlock();

        VOSK_TRACE(
            "[Gildry] CGildry::DispatchGildryMessage statusinfo:{\"msgtype\":%d,\"progress\":%d,\"completed\":%d,"
            "\"sFilePath\":\"%s\",\"errorNo\":%d,\"infoCode\":%d,\"infoJson\":\"%s\"}\r\n",
            message.msgtype, message.progress, message.completed, message.sFilePath.c_str(), message.errorNo,
            message.infoCode, message.infoJson.c_str());
        if (ICaddowCallback *callback = queue.callback)
            deliver(message, *callback);
    }
}

} // namespace vosk
