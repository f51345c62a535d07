#include "talk/TalkFile.h"

#include "common/Log.h"
#include "protocol/Framing.h"

#include <Corvane/Types.h>

#include <cstring>

namespace KESH {

namespace {

constexpr Millis longestLead = 5000;
constexpr std::size_t timesSize = 8;
constexpr std::size_t largestChunk = largestSentFrame - 1024;

std::uint32_t littleEndian(const std::string &bytes, std::size_t offset)
{
    std::uint32_t value;
    std::memcpy(&value, bytes.data() + offset, sizeof value);
    return value;
}

} // namespace

bool TalkFile::open(const std::string &path)
{
    m_firstChunkTime = m_durationSent = 0;
    return m_file.open(path, "audio");
}

bool TalkFile::isChunkDue(Millis now) const
{
    return isOpen() && (m_firstChunkTime == 0 || m_durationSent < now - m_firstChunkTime + longestLead);
}

TalkFile::Chunk TalkFile::readChunk(Millis now)
{
    Chunk chunk;
    while (!chunk.end && chunk.audio.duration <= TalkPackageBuffer::fullDuration &&
           chunk.audio.bytes.size() <= TalkPackageBuffer::largestPacket)
        chunk.end = appendRecord(chunk.audio);
    if (chunk.end)
        close();
    if (m_firstChunkTime == 0)
        m_firstChunkTime = now;
    m_durationSent += chunk.audio.duration;
    return chunk;
}

std::optional<int> TalkFile::appendRecord(TalkPackageBuffer::Audio &audio)
{
    const std::string lengthField = m_file.read(4);
    if (lengthField.size() < 4)
        return 0;
    const std::size_t length = littleEndian(lengthField, 0);
    if (length <= timesSize) {
        CORVANE_LOG("might exception, size %zu is too small\n", length);
        return ERR_BAD_AUDIO_FILE;
    }
    if (audio.bytes.size() + length > largestChunk) {
        CORVANE_LOG("might exception, size %zu:%zu, in len %zu, need close file\n", audio.bytes.size(), length,
                    largestSentFrame);
        return ERR_BAD_AUDIO_FILE;
    }
    const std::string record = m_file.read(length);
    if (record.size() < length) {
        CORVANE_LOG("not enough data\n");
        return ERR_BAD_AUDIO_FILE;
    }
    const auto span = static_cast<std::int32_t>(littleEndian(record, 4));
    if (span < 0) {
        CORVANE_LOG("might exception, span %d\n", span);
        return ERR_BAD_AUDIO_FILE;
    }
    if (audio.bytes.empty())
        audio.startTime = littleEndian(record, 0);
    audio.bytes.append(record, timesSize);
    audio.duration += span;
    return std::nullopt;
}

} // namespace KESH
