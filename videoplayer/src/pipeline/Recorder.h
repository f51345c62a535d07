#pragma once

#include "JxPlayerLog.h"
#include "MediaOutput.h"

#include <map>

// Records the packets of a playing stream, from the first key frame that it gets. That frame has the time 0 in the
// file.
class Recorder
{
public:
    // Null when the file cannot be made.
    static std::unique_ptr<Recorder> Create(const std::string &path, const AVFormatContext &input, int videoIndex,
                                            int audioIndex, JxPlayerLog &log);
    ~Recorder() { Finish(); }

    // These return false when the file cannot be written, as on a full disk. A recording without a frame leaves no
    // file.
    bool WriteRecordPacket(const AVPacket &packet);
    bool Finish();

    // The packets that follow come from another connection, whose times begin anew. What was skipped between the two
    // stays in the file as a picture that stands still.
    void FollowConnection();

    // Whether there has been a frame.
    bool HasStarted() const { return record_started_; }

private:
    Recorder(std::string path, JxPlayerLog &log) : m_path(std::move(path)), m_log(log) {}
    bool CanStartWith(const AVPacket &packet) const;
    int64_t StartOf(int stream, int64_t time);

    const std::string m_path;
    JxPlayerLog &m_log;
    MediaOutput m_output;
    int m_videoIndex = -1;
    AVCodecID video_codec_id_ = AV_CODEC_ID_NONE;
    bool m_hasParameterSets = false; // in the stream's header
    bool record_started_ = false;
    bool m_isFinished = false;
    Clock::time_point m_startTime; // when the first packet was written
    int64_t m_end = 0;             // of the file, in microseconds, as the next three
    int64_t m_firstStart = 0;
    int64_t m_lastTime = 0;          // of any stream
    std::map<int, int64_t> m_starts; // by stream
};
