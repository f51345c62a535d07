#pragma once

#include "MediaInput.h"

#include <PlatformMedia/Fragments.h>

#include <optional>
#include <vector>

// Copies the packets of an input into a file, whose extension selects the container. Results are FFmpeg's.
class MediaOutput
{
public:
    enum Step { CreateContext, CreateStream, CopyParameters, OpenFile, WriteHeader };

    MediaOutput() = default;
    MediaOutput(const MediaOutput &) = delete;
    ~MediaOutput() { Finish(); }

    // About fragments, see PlatformMedia/Fragments.h.
    int Open(const std::string &path, const AVFormatContext &input, bool includesAudio, bool hasFragments = false);

    // Where Open has failed.
    Step FailedStep() const { return m_step; }
    std::string FailureText() const;

    bool Includes(int inputStream) const;
    bool HasPacketsOf(int inputStream) const { return stream_mapping_[inputStream].lastTime.has_value(); }

    // By how much the camera has set its clock since the stream's first packet, in microseconds.
    int64_t ClockChangeOf(int inputStream) const { return stream_mapping_[inputStream].clockChange; }

    // In microseconds. Nothing when the packet has no time.
    std::optional<int64_t> TimeOf(const AVPacket &packet) const;

    // `start` becomes time 0 of the file. When the camera sets its clock, the file's times go on as before.
    int Write(const AVPacket &packet, int64_t start = 0);

    // The next packets have other times than those so far. Their `start` must fit.
    void ForgetClock();

    // Whether the file could not be written, as on a full disk. A packet that the format refuses is only left out.
    bool HasWriteError() const { return m_context && m_context->pb && m_context->pb->error < 0; }

    // Writes the trailer and closes the file.
    int Finish();

private:
    struct Mapping
    {
        AVStream *stream = nullptr; // null when the input stream is left out
        AVRational inputTimeBase{};
        media::Owned<AVBSFContext> filter; // null when the packets are written as they are
        std::optional<int64_t> lastTime;   // by the first clock, in microseconds
        int64_t clockChange = 0;           // since the first packet, in microseconds
    };

    int64_t FollowClock(Mapping &mapping, int64_t time);

    std::string m_path;
    AVFormatContext *m_context = nullptr;
    std::optional<media::Fragments> m_fragments;
    std::vector<Mapping> stream_mapping_;
    int64_t m_clockChange = 0; // the newest of all streams
    Step m_step = CreateContext;
    bool m_hasHeader = false;
};
