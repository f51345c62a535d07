#pragma once

#include "common/Clock.h"
#include "relay/UploadFile.h"
#include "talk/TalkPackageBuffer.h"

#include <optional>

namespace KESH {

// A prepared voice message. Its records are little-endian: the length of the rest, a start time, a duration, audio.
class TalkFile
{
public:
    struct Chunk
    {
        TalkPackageBuffer::Audio audio;
        // Set when the file ended and was closed: 0, or ERR_BAD_AUDIO_FILE.
        std::optional<int> end;
    };

    bool open(const std::string &path);
    void close() { m_file.close(); }
    bool isOpen() const { return m_file.isOpen(); }
    long long size() const { return m_file.size(); }
    long long offset() const { return m_file.offset(); }

    // The upload stays at most five seconds ahead of real time.
    bool isChunkDue(Millis now) const;
    // Joins the next records to about 300 ms.
    Chunk readChunk(Millis now);

private:
    std::optional<int> appendRecord(TalkPackageBuffer::Audio &audio);

    UploadFile m_file;
    Millis m_firstChunkTime = 0;
    Millis m_durationSent = 0;
};

} // namespace KESH
