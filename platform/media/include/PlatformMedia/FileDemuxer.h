#pragma once

#include <PlatformMedia/Sample.h>

#include <string>

namespace media {

// Reads the samples of a raw file, or of the main video and audio track of any container that FFmpeg knows.
// Video comes as Annex B, with its decoding times.
class PLATFORMMEDIA_API FileDemuxer
{
public:
    // Null when the file cannot be read or has neither track.
    static std::unique_ptr<FileDemuxer> open(const std::string &path);
    virtual ~FileDemuxer() = default;

    // Nothing at the end of the file.
    virtual std::optional<Sample> next() = 0;

    // Goes on with the key frame at or before `time`.
    virtual bool seek(int64_t time) = 0;

    // Null for a missing track. Raw files may change their formats later on.
    const std::shared_ptr<const Format> &videoFormat() const { return m_videoFormat; }
    const std::shared_ptr<const Format> &audioFormat() const { return m_audioFormat; }
    int64_t duration() const { return m_duration; }

protected:
    std::shared_ptr<const Format> m_videoFormat, m_audioFormat;
    int64_t m_duration = 0;
};

} // namespace media
