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

    int Open(const std::string &path, const AVFormatContext &input, bool includesAudio);

    // Where Open has failed.
    Step FailedStep() const { return m_step; }
    std::string FailureText() const;

    bool Includes(int inputStream) const;

    // `offset`, in the input stream's time base, is subtracted from the packet's times.
    int Write(const AVPacket &packet, int64_t offset = 0);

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
