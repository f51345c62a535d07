/*
 * Writes a live stream to a file through MediaOutput, dropping packets until one arrives with
 * which a decoder can begin. For each stream, StartOf fixes the input time that becomes 0 in the
 * file, and WriteRecordPacket passes it on and tracks where the file ends. After FollowConnection,
 * new starts are derived from that end and the time elapsed, so that the file's times keep rising.
 */
#include "Recorder.h"

#include <PlatformMedia/AnnexB.h>

namespace {

constexpr int64_t longestInterleaving = 5 * AV_TIME_BASE;
constexpr int64_t frameDuration = 40'000;

bool HasSpsPps(const AVPacket &packet)
{
    bool hasSps = false, hasPps = false;
    for (const media::NalUnit &unit : media::splitNalUnits(packet.data, packet.size)) {
        hasSps |= unit.type(media::H264) == media::H264Sps;
        hasPps |= unit.type(media::H264) == media::H264Pps;
    }
    return hasSps && hasPps;
}

} // namespace

std::unique_ptr<Recorder> Recorder::Create(const std::string &path, const AVFormatContext &input, int videoIndex,
                                           int audioIndex, JxPlayerLog &log)
{
    std::unique_ptr<Recorder> recorder(new Recorder(path, log));
    if (recorder->m_output.Open(path, input, audioIndex >= 0, true) < 0) {
        constexpr int stepNumbers[] = {1059, 1100, 1107, 1121, 1129};
        log.WriteLog("%s", recorder->m_output.FailureText().c_str());
        log.WriteLog("开始视频录制 出错了, Line:%d", stepNumbers[recorder->m_output.FailedStep()]);
        // Keeps the destructor's Finish from logging a stop and removing the path. The destructor
        // of m_output still closes what was opened.
        recorder->m_isFinished = true;
        return nullptr;
    }
    if (videoIndex >= 0) {
        const AVCodecParameters &video = *input.streams[videoIndex]->codecpar;
        recorder->m_videoIndex = videoIndex;
        recorder->video_codec_id_ = video.codec_id;
        recorder->m_hasParameterSets = video.extradata_size > 0;
    }
    return recorder;
}

bool Recorder::Finish()
{
    // A repeated call, such as the destructor's, does nothing and returns true, even if the first
    // one failed.
    if (std::exchange(m_isFinished, true))
        return true;
    if (!record_started_)
        m_log.WriteLog("没有发现sps和pps数据，视频录制强制结束。");
    m_log.WriteLog("停止视频录制 关闭文件");
    const int result = m_output.Finish();
    if (!record_started_) {
        std::remove(m_path.c_str()); // no player could open it
        return true;
    }
    if (result < 0)
        m_log.WriteLog("Error occurred: %s", ErrorText(result).c_str());
    return result >= 0;
}

bool Recorder::CanStartWith(const AVPacket &packet) const
{
    const bool isVideo = packet.stream_index == m_videoIndex, isKey = packet.flags & AV_PKT_FLAG_KEY;
    // H.264 needs parameter sets, from the stream's header or from the packet itself. With other
    // codecs than H.264 and H.265, or without video, any packet will do.
    if (video_codec_id_ == AV_CODEC_ID_H264)
        return isVideo && ((m_hasParameterSets && isKey) || HasSpsPps(packet));
    return video_codec_id_ != AV_CODEC_ID_HEVC || (isVideo && isKey);
}

bool Recorder::WriteRecordPacket(const AVPacket &packet)
{
    record_started_ = record_started_ || CanStartWith(packet);
    if (!record_started_ || !m_output.Includes(packet.stream_index))
        return true;
    const std::optional<int64_t> time = m_output.TimeOf(packet);
    const int64_t start = time ? StartOf(packet.stream_index, *time) : 0;
    if (time && *time < start && !m_output.HasPacketsOf(packet.stream_index))
        return true; // sound from before the first frame, which some containers put behind it
    if (m_output.Write(packet, start) < 0)
        m_log.WriteLog("av_interleaved_write_frame is error ");
    // Read after Write, which updates the clock change. A time of 12,000,000 with a start of
    // 10,000,000 and no change ends at 2,040,000.
    if (time)
        m_end = std::max(m_end, *time - start - m_output.ClockChangeOf(packet.stream_index) + frameDuration);
    return !m_output.HasWriteError();
}

void Recorder::FollowConnection()
{
    m_starts.clear();
    m_output.ForgetClock();
}

// Sound and video keep their distance, unless the camera gives them different clocks. Some cameras send their first
// sound long after the first frame.
int64_t Recorder::StartOf(int stream, int64_t time)
{
    if (m_starts.empty()) {
        const Clock::time_point now = Clock::now();
        if (m_end == 0)
            m_startTime = now;
        const auto elapsed = std::chrono::duration_cast<std::chrono::microseconds>(now - m_startTime);
        // If the file ends at 20 s, 26 s have elapsed and the new connection begins at 3 s, the
        // start is -23 s and the packet lands at 26 s. The maximum prevents an overlap when the
        // file is ahead of real time.
        m_firstStart = time - std::max<int64_t>(m_end, elapsed.count());
        m_lastTime = time;
    }
    const bool hasSameClock = std::abs(time - m_lastTime) < longestInterleaving;
    // With a first start of 10 s and a last time of 12 s, sound at 100 s gets the start 98 s, and
    // so lands at 2 s like the last packet.
    const int64_t start = m_firstStart + (hasSameClock ? 0 : time - m_lastTime);
    m_lastTime = time;
    // An existing start is kept, so only a stream's first packet decides.
    return m_starts.emplace(stream, start).first->second;
}
