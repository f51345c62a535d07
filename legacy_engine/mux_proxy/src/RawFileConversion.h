#pragma once

#include "Memory.h"
#include "TrackWriter.h"

#include <PlatformMedia/RawPacket.h>
#include <PlatformMedia/RecordingClock.h>

#include <cstdio>
#include <functional>
#include <map>

// Turns a raw stream file with H.264 and AAC into an MP4 file.
class RawFileConversion
{
public:
    using ProgressCallback = std::function<void(int percentage)>;
    RawFileConversion(std::string destination, ProgressCallback onProgress);

    // Returns whether the source was converted to its end. `isCancelled` is asked before each record; when it ends the
    // conversion, no file remains.
    bool run(const char *source, const std::function<bool()> &isCancelled);

private:
    enum class Step { Continue, End, Failure };

    Step readRecord(std::FILE *source);
    Step convertRecord(const media::RawHeader &header);
    void reportProgress(size_t byteCount);
    bool readVideoConfig(const media::Bytes &config, uint32_t audioCodec);
    bool readAudioConfig(const media::Bytes &config);
    Step convertPicture(const media::RawHeader &header);
    void passStaticPeriod(const media::RawHeader &header);
    void findPauses(std::FILE *source, const std::function<bool()> &isCancelled);
    int64_t placeRecord(const media::RawHeader &header);

    const std::string m_destination;
    const ProgressCallback m_onProgress;
    const MemoryBlock m_buffer; // of the current record's payload

    uint64_t m_consumed = 0;
    uint32_t m_fileSize = 0; // as the file tells; 0 when it does not
    int m_percentage = -1;

    bool m_hasVideoConfig = false;
    bool m_awaitsAudioConfig = false;
    TrackWriter::Format m_format;
    std::unique_ptr<TrackWriter> m_writer; // null before the first picture
    std::optional<media::RecordingClock> m_clock;
    // The times to which that of the pictures jumps ahead. After a pause, with how long before the sound may come back;
    // 0 when the camera's clock was changed.
    std::map<uint32_t, uint32_t> m_jumps;
};
