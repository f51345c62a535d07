#include "base/messageQueue.h"

#include "base/clock.h"
#include "base/log.h"
#include "net/physicalSocketServer.h"

#include <algorithm>
#include <climits>
#include <set>

namespace KESHBase {

namespace {

const int timeSensitiveLimitMs = 10;
// A queue that is never empty still reads its sockets this often.
const int socketServiceIntervalMs = 10;

struct messageQueueManager
{
    static messageQueueManager &instance()
    {
        static auto *manager = new messageQueueManager; // never destroyed: static handlers use it at exit
        return *manager;
    }

    std::mutex lock; // guards `queues`; taken before any queue's lock
    std::set<messageQueue *> queues;
};

} // namespace

messageHandler::~messageHandler()
{
    std::list<message> removed;
    auto &manager = messageQueueManager::instance();
    const std::lock_guard lock(manager.lock);
    for (messageQueue *queue : manager.queues)
        queue->unlink(this, anyMessageId, removed);
}

messageQueue::messageQueue(socketServer *server)
    : m_ownServer(server ? nullptr : std::make_unique<physicalSocketServer>())
    , m_socketServer(server ? *server : *m_ownServer)
{
}

messageQueue::~messageQueue()
{
    quit();
    leaveRegistry();
    clear(nullptr);
}

void messageQueue::enterRegistry()
{
    std::call_once(m_registered, [this] {
        auto &manager = messageQueueManager::instance();
        const std::lock_guard lock(manager.lock);
        manager.queues.insert(this);
    });
}

void messageQueue::leaveRegistry()
{
    std::call_once(m_registered, [] {});
    auto &manager = messageQueueManager::instance();
    const std::lock_guard lock(manager.lock);
    manager.queues.erase(this);
}

void messageQueue::quit()
{
    {
        const std::lock_guard lock(m_lock);
        m_quitting = true;
    }
    m_socketServer.wakeUp();
}

bool messageQueue::get(message &out, int waitMs)
{
    const std::int64_t start = nowMs();
    if (start - m_socketsServedAt > socketServiceIntervalMs) {
        m_socketServer.wait(0, true);
        m_socketsServedAt = nowMs();
    }
    for (bool hasWaited = false;; hasWaited = true) {
        // Read first: whatever was queued before the quit is then found below.
        const bool quitting = m_quitting;
        receiveSends();
        const std::int64_t now = nowMs();
        while (takeDueMessage(out, now)) {
            if (out.timeStamp != 0 && now > out.timeStamp) {
                P2P_LOG(WARNING, "id: %u delay: %lu(ms)", out.messageId,
                        static_cast<unsigned long>(now - out.timeStamp + timeSensitiveLimitMs));
            }
            if (out.messageId != disposeMessageId)
                return true;
            out = {};
        }

        const int remaining = static_cast<int>(std::max<std::int64_t>(0, start + waitMs - now));
        if (quitting || (waitMs != kForever && remaining == 0 && hasWaited))
            return false;
        int delay = getDelay();
        if (waitMs != kForever && (delay == kForever || remaining < delay))
            delay = remaining;
        m_socketServer.wait(delay, true);
        m_socketsServedAt = nowMs();
    }
}

bool messageQueue::takeDueMessage(message &out, std::int64_t now)
{
    out = {};
    const std::lock_guard lock(m_lock);
    while (!m_delayedMessages.empty() && m_delayedMessages.begin()->first <= now) {
        const auto due = m_delayedMessages.begin();
        auto indexed = m_delayedByHandler.lower_bound(due->second.handler);
        while (indexed->second != due)
            ++indexed;
        m_delayedByHandler.erase(indexed);
        m_messages.push_back(std::move(m_delayedMessages.extract(due).mapped()));
    }
    if (m_messages.empty())
        return false;
    out = std::move(m_messages.front());
    m_messages.pop_front();
    return true;
}

const message *messageQueue::peek(int waitMs)
{
    message next;
    if (!get(next, waitMs))
        return nullptr;
    const std::lock_guard lock(m_lock);
    return &m_messages.emplace_front(std::move(next));
}

void messageQueue::dispatch(message *msg)
{
    if (msg->handler)
        msg->handler->onMessage(msg);
}

void messageQueue::post(messageHandler *handler, std::uint32_t messageId, std::unique_ptr<messageData> data,
                        bool timeSensitive)
{
    enterRegistry();
    {
        const std::lock_guard lock(m_lock);
        if (m_quitting)
            return;
        m_messages.push_back({handler, messageId, std::move(data), timeSensitive ? nowMs() + timeSensitiveLimitMs : 0});
    }
    notify();
}

void messageQueue::postDelayed(std::int64_t delayMs, messageHandler *handler, std::uint32_t messageId,
                               std::unique_ptr<messageData> data)
{
    enterRegistry();
    {
        const std::lock_guard lock(m_lock);
        if (m_quitting)
            return;
        const auto added = m_delayedMessages.emplace(nowMs() + delayMs, message{handler, messageId, std::move(data)});
        m_delayedByHandler.emplace(handler, added);
    }
    notify();
}

void messageQueue::notify()
{
    if (isCurrent())
        m_socketServer.interrupt();
    else
        m_socketServer.wakeUp();
}

void messageQueue::clear(const messageHandler *handler, std::uint32_t messageId)
{
    std::list<message> removed;
    unlink(handler, messageId, removed);
}

void messageQueue::unlink(const messageHandler *handler, std::uint32_t messageId, std::list<message> &removed)
{
    const std::lock_guard lock(m_lock);
    for (auto next = m_messages.begin(); next != m_messages.end();) {
        const auto current = next++;
        if (current->matches(handler, messageId))
            removed.splice(removed.end(), m_messages, current);
    }
    auto [next, end] = handler ? m_delayedByHandler.equal_range(handler)
                               : std::pair(m_delayedByHandler.begin(), m_delayedByHandler.end());
    while (next != end) {
        const auto current = next++;
        if (current->second->second.matches(handler, messageId)) {
            removed.push_back(std::move(m_delayedMessages.extract(current->second).mapped()));
            m_delayedByHandler.erase(current);
        }
    }
}

int messageQueue::getDelay()
{
    const std::lock_guard lock(m_lock);
    if (!m_messages.empty())
        return 0;
    if (m_delayedMessages.empty())
        return kForever;
    return static_cast<int>(std::clamp<std::int64_t>(m_delayedMessages.begin()->first - nowMs(), 0, INT_MAX));
}

} // namespace KESHBase
