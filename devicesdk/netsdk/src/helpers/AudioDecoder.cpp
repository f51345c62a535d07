#include "helpers/AudioDecoder.h"

#include "protocol/Alaw.h"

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

void decodeTimedAlaw(std::string_view record, MediaQueue &pcm)
{
    constexpr std::size_t timeSize = sizeof(std::int64_t);
    const std::string_view coded = record.substr(timeSize);
    std::vector<std::int16_t> samples(coded.size());
    alaw_decode_buffer(samples.data(), reinterpret_cast<const std::uint8_t *>(coded.data()),
                       std::uint16_t(coded.size()));
    pcm.putRecord({record.substr(0, timeSize),
                   {reinterpret_cast<const char *>(samples.data()), samples.size() * sizeof samples[0]}});
}

} // namespace netsdk
