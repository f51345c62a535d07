#pragma once

#include "MediaInput.h"

#include <vector>

// Copies the packets of an input into a file, whose extension selects the container. Results are FFmpeg's.
class MediaOutput
{
public:
    enum Step { CreateContext, CreateStream, CopyParameters, OpenFile, WriteHeader };

    MediaOutput() = default;
    MediaOutput(const MediaOutput &) = delete;
    ~MediaOutput() { Finish(); }

    // An MP4 file with fragments can be played, but for its last seconds, even if it is never finished.
    int Open(const std::string &path, const AVFormatContext &input, bool includesAudio, bool hasFragments = false);

    // Where Open has failed.
    Step FailedStep() const { return m_step; }
    std::string FailureText() const;

    bool Includes(int inputStream) const;

    // `offset`, in the input stream's time base, is subtracted from the packet's times.
    int Write(const AVPacket &packet, int64_t offset = 0);

    // Whether the file could not be written, as on a full disk. A packet that the format refuses is only left out.
    bool HasWriteError() const { return m_context && m_context->pb && m_context->pb->error < 0; }

    // Writes the trailer and closes the file.
    int Finish();

private:
    struct Mapping
    {
        AVStream *stream = nullptr; // null when the input stream is left out
        AVRational inputTimeBase{};
    };

    std::string m_path;
    AVFormatContext *m_context = nullptr;
    std::vector<Mapping> stream_mapping_;
    Step m_step = CreateContext;
    bool m_hasHeader = false;
};
