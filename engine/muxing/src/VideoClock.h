#pragma once

#include <Muxing/Mp4Muxer.h>

namespace muxing {

// Gives the frames their times in the file, in milliseconds: from 0 at the first key frame, always increasing, and
// without the blank sections of the recording unless `keepsGaps` is set.
class VideoClock
{
public:
    VideoClock(uint64_t firstKeyFrameTime, const Settings &settings, bool keepsGaps)
        : m_firstKeyFrameTime(firstKeyFrameTime)
        , m_shortestGop(settings.shortestGop)
        , m_longestGop(settings.longestGop)
        , m_keepsGaps(keepsGaps)
        , video_pts_offset_(firstKeyFrameTime)
    {
    }

    void parse_gop_duration(uint64_t keyFrameTime);
    int64_t get_pkt_pts(uint64_t curr_video_pts, bool isKey);

    // What is subtracted from the times of both tracks.
    uint64_t offset() const { return video_pts_offset_; }
    uint64_t progress() const { return m_progress; }
    // Whether a video frame at this time would begin after a blank section.
    bool isAfterBlankSection(uint64_t time) const { return time > prev_video_pts + blankThreshold(); }

private:
    uint64_t blankThreshold() const;

    uint64_t m_firstKeyFrameTime;
    uint64_t m_shortestGop, m_longestGop;
    bool m_keepsGaps;
    uint64_t video_pts_offset_;
    uint64_t prev_video_pts = 0;
    uint64_t gop_duration_ = 0;
    uint64_t m_progress = 0;
};

} // namespace muxing
