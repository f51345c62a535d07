#pragma once

#include "Source.h"

#include <PlatformMedia/FileDemuxer.h>

#include <functional>
#include <mutex>

namespace quillan {

// A local file, read on the threads of its callers.
class FileSource : public Source
{
public:
    explicit FileSource(std::unique_ptr<media::FileDemuxer> file) : m_file(std::move(file)) {}

    std::optional<Tracks> tracks() override { return Tracks{m_file->videoFormat(), m_file->audioFormat()}; }
    int64_t duration() const override { return m_file->duration(); }
    size_t nextSize(Sample::Kind kind) override;
    int read(Sample::Kind kind, Sample &sample) override;
    int64_t position() override;
    int nextKeyFrame(uint32_t &time) override;
    int seek(uint32_t &time) override;

private:
    // Reads on until the condition holds. False at the end of the file, or when too much is queued.
    bool fillUntil(const std::function<bool()> &condition);
    const Sample *peek(Sample::Kind kind);
    const Sample *peekMainTrack() { return peek(m_file->videoFormat() ? Sample::Video : Sample::Audio); }

    const std::unique_ptr<media::FileDemuxer> m_file;
    std::mutex m_mutex; // guards the file's read position and what follows
    SampleQueue m_queue;
    bool m_hasEnded = false;
};

} // namespace quillan
