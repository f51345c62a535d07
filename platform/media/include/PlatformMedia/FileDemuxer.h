#pragma once

#include <PlatformMedia/InputStream.h>
#include <PlatformMedia/Sample.h>

#include <functional>

namespace media {

// Reads the samples of a raw file, or of the main video and audio track of any container that FFmpeg knows.
// Video comes as Annex B, with its decoding times.
class PLATFORMMEDIA_API FileDemuxer
{
public:
    // Null when the file cannot be read or has neither track. To open a raw file is to read it once, and a seek reads
    // it from its start. That takes a while for a large one, and ends when `isInterrupted` says so. So does the wait
    // for more of a playlist that has no end yet.
    static std::unique_ptr<FileDemuxer> open(const std::string &path, const std::function<bool()> &isInterrupted = {});

    // The same for a container elsewhere, and for an HLS playlist. `opener` must outlive the demuxer.
    static std::unique_ptr<FileDemuxer> open(const std::string &url, InputOpener &opener);
    virtual ~FileDemuxer() = default;

    // Nothing at the end of the file.
    virtual std::optional<Sample> next() = 0;

    // Goes on with the key frame at or before `time`.
    virtual bool seek(int64_t time) = 0;
    // False for a container whose stream can only be read on.
    virtual bool isSeekable() const { return true; }

    // Null for a missing track. Raw files may change their formats later on.
    const std::shared_ptr<const Format> &videoFormat() const { return m_videoFormat; }
    const std::shared_ptr<const Format> &audioFormat() const { return m_audioFormat; }
    int64_t duration() const { return m_duration; }
    // What Sample::gap adds up to.
    int64_t gapLength() const { return m_gapLength; }

    // The audio format that the file has announced for what follows. Only raw files announce one without having sound.
    virtual std::shared_ptr<const Format> announcedAudio() const { return m_audioFormat; }

    // The size of the largest sample; 0 when the file does not tell.
    size_t largestSize() const { return m_largestSize; }

    // Whether the samples have ended early.
    bool isDamaged() const { return m_isDamaged; }

protected:
    std::shared_ptr<const Format> m_videoFormat, m_audioFormat;
    int64_t m_duration = 0;
    int64_t m_gapLength = 0;
    size_t m_largestSize = 0;
    bool m_isDamaged = false;
};

} // namespace media
