/*
 * Keeps the waiting reports in a list and starts one pool task for each place in it. A task is not
 * tied to a report: it sends whichever is the oldest when it runs.
 */
#include "core/queue/ReportQueue.h"

#include <PlatformOs/Threads.h>

namespace {

constexpr int threadCount = 4;

} // namespace

ReportQueue::ReportQueue()
{
    m_threads.setMaxThreadCount(threadCount);
}

void ReportQueue::add(std::function<void()> send)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_waiting.push_back(std::move(send));
    // With 1000 waiting, a new report makes 1001, so the oldest goes and its task serves the new
    // one; no further task is needed.
    if (m_waiting.size() > longest)
        m_waiting.pop_front(); // the new report gets its turn
    else
        m_threads.start([this] { sendNext(); });
}

void ReportQueue::sendNext()
{
    os::prepareThread("usage reports");
    std::function<void()> send;
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (m_waiting.empty())
            return;
        send = std::move(m_waiting.front());
        m_waiting.pop_front();
    }
    // Sent without the lock, so that a slow service does not block add().
    send();
}

void ReportQueue::stop()
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        // Tasks that are already started find the list empty and return.
        m_waiting.clear();
    }
    m_threads.waitForDone();
}
