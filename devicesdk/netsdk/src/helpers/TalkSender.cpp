#include "helpers/TalkSender.h"

namespace netsdk {

TalkSender::TalkSender(std::uint32_t queueSize) : m_queue(queueSize) {}

bool TalkSender::start(std::function<void(const std::int16_t *)> send)
{
    const auto sendBlocks = [this, send = std::move(send)] {
        std::int16_t block[blockSampleCount];
        while (m_thread.isRunning()) {
            m_queue.waitFor(sizeof block, m_thread.isRunning());
            if (m_queue.takeBytes(block, sizeof block))
                send(block);
        }
    };
    return m_thread.start(sendBlocks, [this] { m_queue.wake(); });
}

bool TalkSender::stop()
{
    const bool hasStopped = m_thread.stop();
    m_queue.clear();
    return hasStopped;
}

void TalkSender::put(const void *samples, int length)
{
    if (m_thread.isActive() && length > 0)
        m_queue.putBytes({static_cast<const char *>(samples), std::size_t(length)});
}

} // namespace netsdk
