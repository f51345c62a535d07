#include "talk/TalkPackageBuffer.h"

#include "common/Log.h"

#include <algorithm>

namespace KESH {

namespace {

constexpr std::size_t queuedPackets = 15;
constexpr std::uint64_t longestDuration = 300;

} // namespace

std::string EncodeFormatToWJ2(const TalkFormat &format)
{
    static const char *const tags[] = {" caa", " 627", "a117", "u117"};
    static const int rates[] = {96000, 88200, 64000, 48000, 44100, 32000, 24000,
                                22050, 16000, 12000, 11025, 8000,  7350};

    std::string config(10, '\0');
    if (format.encodeFormat >= 0 && format.encodeFormat < static_cast<int>(std::size(tags)))
        config.replace(4, 4, tags[format.encodeFormat]);
    else
        CORVANE_LOG("invalid encode format:%d.\n", format.encodeFormat);

    // The last two bytes are an AAC AudioSpecificConfig whose object type is 0.
    const int *rate = std::find(std::begin(rates), std::end(rates), format.sampleRate);
    const unsigned index = rate != std::end(rates) ? rate - rates : 15;
    config[8] = static_cast<char>(index >> 1);
    config[9] = static_cast<char>(index << 7 | static_cast<unsigned>(format.channels) << 3);
    return config;
}

TalkPackageBuffer::TalkPackageBuffer()
{
    m_queue.Init(largestPacket + BlockPool::packetOverhead, queuedPackets);
}

void TalkPackageBuffer::SetAudio(std::string_view frame, std::uint32_t timestamp, std::uint32_t duration)
{
    if (frame.empty())
        return;
    if (m_held.bytes.size() + frame.size() > largestPacket ||
        std::uint64_t{m_held.duration} + duration > longestDuration)
        WriteAudioBuffer();
    if (frame.size() > largestPacket)
        return;
    if (m_held.bytes.empty())
        m_held.startTime = timestamp;
    m_held.bytes += frame;
    m_held.duration += duration;
    if (m_held.duration > fullDuration)
        WriteAudioBuffer();
}

void TalkPackageBuffer::WriteAudioBuffer()
{
    if (m_held.bytes.empty())
        return;
    CORVANE_LOG("Audio package, start time %u, duration is %u, size %zu is buffered.\n", m_held.startTime,
                m_held.duration, m_held.bytes.size());
    m_queue.Push(m_queue.AllocPacket(m_held.bytes, m_held.startTime, m_held.startTime + m_held.duration));
    m_held.bytes.clear();
    m_held.duration = 0;
}

TalkPackageBuffer::Audio TalkPackageBuffer::pop()
{
    Packet packet = m_queue.Pop();
    Audio audio{std::string(packet.data), packet.tags[0], packet.tags[1] - packet.tags[0]};
    m_queue.FreePacket(packet);
    return audio;
}

void TalkPackageBuffer::reset()
{
    dropQueued();
    m_held = {};
}

} // namespace KESH
