#include "helpers/AudioDecoder.h"

#include <vector>

namespace netsdk {

AudioDecoder::AudioDecoder(std::uint32_t queueSize, std::uint32_t longestRecord)
    : m_longestRecord(longestRecord), m_queue(queueSize)
{
}

bool AudioDecoder::start(std::function<void()> prepare, std::function<void(std::string_view)> decode)
{
    const auto decodeRecords = [this, prepare = std::move(prepare), decode = std::move(decode)] {
        std::vector<char> record(m_longestRecord);
        prepare();
        while (m_thread.isRunning()) {
            m_queue.waitFor(1, m_thread.isRunning());
            const std::uint32_t length = m_queue.takeRecord(record.data(), m_longestRecord);
            if (length > 0 && length <= m_longestRecord)
                decode({record.data(), length});
        }
    };
    return m_thread.start(decodeRecords, [this] { m_queue.wake(); });
}

bool AudioDecoder::stop()
{
    const bool hasStopped = m_thread.stop();
    m_queue.clear();
    return hasStopped;
}

void AudioDecoder::put(std::initializer_list<std::string_view> parts)
{
    if (m_thread.isActive())
        m_queue.putRecord(parts);
}

} // namespace netsdk
