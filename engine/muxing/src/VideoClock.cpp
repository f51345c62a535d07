/*
 * Turns recording times into file times. `parse_gop_duration` measures the distance between key
 * frames, `blankThreshold` derives from it how long a pause may last, and `get_pkt_pts` cuts
 * longer pauses out by raising the offset it subtracts.
 */
#include "VideoClock.h"

#include <Muxing/Log.h>

#include <algorithm>
#include <cinttypes>

namespace muxing {

constexpr uint64_t minGopDuration = 1000;

void VideoClock::parse_gop_duration(uint64_t keyFrameTime)
{
    // While the value is below the shortest allowed, each later key frame measures again, still
    // from the first one.
    if (gop_duration_ >= m_shortestGop || keyFrameTime <= m_firstKeyFrameTime)
        return;
    gop_duration_ = keyFrameTime - m_firstKeyFrameTime;
    if (gop_duration_ > m_longestGop) {
        MUXER_LOG("Warn: gop_duraion_ is invalid, make it as min gop duration!\n");
        gop_duration_ = minGopDuration;
    }
    MUXER_LOG("Info: update gop_duration_ = %" PRIu64, gop_duration_);
}

uint64_t VideoClock::blankThreshold() const
{
    // Key frames 2000 ms apart allow a pause of 3000 ms.
    return m_keepsGaps ? UINT32_MAX : std::max(gop_duration_, minGopDuration) * 3 / 2;
}

int64_t VideoClock::get_pkt_pts(uint64_t curr_video_pts, bool isKey)
{
    MUXER_LOG("start [curr_video_pts=%" PRIu64 ", prev_video_pts=%" PRIu64 "]\n", curr_video_pts, prev_video_pts);
    uint64_t time = 0, delta = 0;
    if (curr_video_pts > prev_video_pts) {
        delta = prev_video_pts ? curr_video_pts - prev_video_pts : 0;
        time = prev_video_pts = curr_video_pts;
    } else if (prev_video_pts != 0) {
        // A repeated or earlier time is moved to 1 ms after the previous one.
        time = ++prev_video_pts;
        delta = 1;
    } else {
        prev_video_pts = 1; // 0 stands for "no frame yet"
    }

    if (delta <= blankThreshold()) {
        MUXER_LOG("Info: check blank section, gop_duration * 3 / 2 = %" PRIu64 "\n", blankThreshold());
    } else {
        MUXER_LOG("Info: skipping the blank section, pts=%" PRIu64 ", is_sync=%d\n", curr_video_pts, isKey);
        if (!isKey)
            MUXER_LOG("Error: skipping the blank section, but the first frame is not keyframe!\n");
        // The frame then follows 1 ms after the previous one: from 6000 to 16000 delta is 10000,
        // and the offset grows by 9999.
        video_pts_offset_ += delta - 1;
        delta = 1;
    }
    MUXER_LOG("mid [video_pts_offset=%" PRIu64 ", delta=%" PRIu64 "]\n", video_pts_offset_, delta);
    m_progress += delta;
    MUXER_LOG("end [curr_video_pts=%" PRIu64 ", pts=%" PRIu64 "]\n", curr_video_pts, time - video_pts_offset_);
    return int64_t(time - video_pts_offset_);
}

} // namespace muxing
