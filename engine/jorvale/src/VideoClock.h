#pragma once

#include <cstdint>

namespace vosk {

// Gives the frames their times in the file, in milliseconds: from 0 at the first key frame, always increasing, and
// without the blank sections of the recording.
class VideoClock
{
public:
    explicit VideoClock(std::uint64_t firstKeyFrameTime)
        : m_firstKeyFrameTime(firstKeyFrameTime), video_pts_offset_(firstKeyFrameTime)
    {
    }

    void parse_gop_duration(std::uint64_t keyFrameTime);
    std::int64_t get_pkt_pts(std::uint64_t curr_video_pts, bool isKey);

    // What is subtracted from the times of both tracks.
    std::uint64_t offset() const { return video_pts_offset_; }
    std::uint64_t progress() const { return m_progress; }
    // Whether a video frame at this time would begin after a blank section.
    bool isAfterBlankSection(std::uint64_t time) const { return time > prev_video_pts + blankThreshold(); }

private:
    std::uint64_t blankThreshold() const;

    const std::uint64_t m_firstKeyFrameTime;
    std::uint64_t video_pts_offset_;
    std::uint64_t prev_video_pts = 0;
    std::uint64_t gop_duration_ = 0;
    std::uint64_t m_progress = 0;
};

} // namespace vosk
