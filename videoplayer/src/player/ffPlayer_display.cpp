#include "ffPlayer.h"

#include "Snapshot.h"

#include <algorithm>
#include <utility>

namespace {

constexpr auto repaintInterval = 200ms;
constexpr uint64_t framesBeforeDropping = 15;
constexpr int maxLateInARow = 4;
constexpr size_t minSnapshotPathLength = 6;
constexpr size_t maxPacketsOfFragment = 750; // half a minute of video

} // namespace

bool ffPlayer::AttachWindow(uintptr_t window)
{
    if (m_window) {
        logger_.WriteLog("窗口已绑定，无需再次调用 %s()", "ffPlayer::AttachWindow");
    } else if (!window) {
        logger_.WriteLog("Window ID is NULL.");
    } else {
        hWnd_ = window;
        m_window = display::VideoWindow::attach(window);
        const display::Size size = m_window ? m_window->size() : display::Size();
        logger_.WriteLog(m_window ? "创建window成功,宽:%d,高:%d" : "创建Renderer失败,宽:%d,高:%d", size.width,
                         size.height);
    }
    ReportStatus(m_window ? JX_STATUS_WINDOW_BOUND : JX_STATUS_WINDOW_FAILED);
    return bool(m_window);
}

void ffPlayer::DisplayZoom(float scale)
{
    if (!run_flag_)
        logger_.WriteLog("%s() 播放器没有启动，不能执行缩放任务！", "ffPlayer::DisplayZoom");
    else if (m_viewport.Zoom(scale, m_window->size()))
        m_window->redraw();
    else
        logger_.WriteLog("%s() do nothing, return.", "ffPlayer::DisplayZoom");
}

void ffPlayer::DisplayMove(int x1, int y1, int x2, int y2)
{
    if (!run_flag_)
        logger_.WriteLog("%s() 播放器没有启动，不能调用DisplayMove()", "ffPlayer::DisplayMove");
    else if (m_viewport.Move(int64_t(x2) - x1, int64_t(y2) - y1, m_window->size()))
        m_window->redraw();
}

void ffPlayer::TakeSnapshot(const std::string &path)
{
    if (path.size() < minSnapshotPathLength)
        return logger_.WriteLog("截图的文件名似乎不正确:[%s]", path.c_str());
    const std::lock_guard lock(m_snapshotMutex);
    snapshot_path_ = path;
}

void ffPlayer::SavePendingSnapshot(const PlayerFrame &frame)
{
    std::unique_lock lock(m_snapshotMutex);
    const std::string path = std::exchange(snapshot_path_, {});
    lock.unlock();
    if (path.empty())
        return;
    const auto image = media::rotateFrame(*frame.image, m_viewport.Rotation());
    const display::Size size =
        m_viewport.ShownSize({media::shownWidthOf(*frame.image), frame.image->height}, m_window->size());
    logger_.WriteLog("%s() 截图大小:%dx%d", "ffPlayer::EncodeYUVToPicture", size.width, size.height);
    logger_.WriteLog(image && EncodeYUVToPicture(path, *image, size) ? "%s() Successful." : "%s() Failed.",
                     "ffPlayer::EncodeYUVToPicture");
}

void ffPlayer::play_video_function()
{
    PlayerFrame last_frame_;
    Interval statusLog(5s), soundCheck(1s);
    bool skipsNext = false;
    double step = 0;
    while (play_video_thread_.IsRunning()) {
        // The queue of a stalled sound device fills up, and would soon hold up the whole stream.
        if (soundCheck.HasPassed() && sdl_audio_playing_ && m_soundDevice.IsStalled())
            task_manager_.Push({TaskType::SoundOff, [this] { GiveUpSound(); }});
        // A pause takes effect once there is a frame to show, if any has been received.
        const bool isPaused = paused_ && (last_frame_.image || vDecoder_.QueuedPackets() == 0);
        if (isPaused || (m_decodedFrames.empty() && !DecodeWhenDue(last_frame_, step))) {
            if (last_frame_.image) {
                SavePendingSnapshot(last_frame_);
                m_window->redraw();
            }
            if (isPaused || vDecoder_.HasEnded())
                play_video_thread_.SleepFor(repaintInterval / 4);
            if (catch_up_) // it has caught up with all there is
                AcceptDelay();
            sync_clock_.ResetWall();
            continue;
        }
        if (m_decodedFrames.empty())
            continue;
        PlayerFrame frame = std::move(m_decodedFrames.front());
        m_decodedFrames.pop_front();
        if (!frame.image) {
            logger_.WriteLog("视频渲染结束了!");
            demuxer_.SetAllShown();
            ChangeStatus(JX_STATUS_ENDED);
            continue;
        }
        if (statusLog.HasPassed())
            logger_.WriteLog("%s(), 视频缓冲帧数:%zu, 是否追帧:%s, 播放速度:%3.2f", "ffPlayer::play_video_function",
                             vDecoder_.QueuedPackets(), catch_up_ ? "是" : "否", play_speed_.load());

        // Above normal speed, every second frame is left out.
        if (std::exchange(skipsNext, false) && play_speed_ > 1)
            continue;
        if (last_frame_.image)
            step = frame.pts - last_frame_.pts;
        else
            sync_clock_.ResetWall();
        if (!last_frame_.image || WaitUntilDue(frame.pts, step / play_speed_)) {
            Present(frame);
            WatchDelay(frame.pts, step);
            skipsNext = true;
        }
        last_frame_ = std::move(frame);
    }
}

// Decodes a packet when its frame is probably due: `step` after the last one. False when there was no packet.
bool ffPlayer::DecodeWhenDue(const PlayerFrame &last, double step)
{
    if (last.image && vDecoder_.QueuedPackets() > 0) {
        const double delay = DelayOf(last.pts + step, step / play_speed_);
        if (delay > 0 && !play_video_thread_.SleepFor(std::chrono::duration<double>(delay)))
            return false;
    }
    // A file may hold all pictures of a fragment in front of their sound, or behind it. The player must not wait for
    // what comes after the packets that fill a queue.
    const bool mayReadAhead = HasAudio() && (m_isPlayback || m_isLiveHls);
    if (mayReadAhead && audioQueue_.Size() == 0)
        vDecoder_.MakeRoom(maxPacketsOfFragment);
    if (mayReadAhead && vDecoder_.QueuedPackets() == 0)
        aDecoder_.MakeRoom(maxPacketsOfFragment);
    return vDecoder_.DecodeNext(repaintInterval);
}

// How long to wait before showing a frame, or 0 or less when it is late. `step` is its distance from the previous one,
// at the current speed.
double ffPlayer::DelayOf(double time, double step)
{
    // There is no sound that the video could catch up with.
    if (!HasAudio() && HasFallenBehind())
        return 0;
    const bool followsSound = audioQueue_.Size() > 0;
    if (!followsSound)
        sync_clock_.SetAudioTime(time);
    const double delay = sync_clock_.ComputeDelay(time, step);

    // A gap in the time stamps is not waited for.
    const double frameDuration = 1 / vDecoder_.GetFrameRate();
    return delay >= 1 || (delay >= 0.1 && play_speed_ >= 1) ? std::min(frameDuration, delay) : delay;
}

// False for a frame that is to be dropped.
bool ffPlayer::WaitUntilDue(double time, double step)
{
    const double delay = DelayOf(time, step);

    // Lateness is made up for only while newer frames are waiting, and by dropping only once the next one is due.
    const bool canCatchUp =
        frames_shown_ >= framesBeforeDropping && vDecoder_.QueuedPackets() > 0 && late_count_ < maxLateInARow;
    sync_clock_.ResetWall(delay > 0 || canCatchUp ? delay : 0);
    if (canCatchUp && step > 0 && delay < -step) {
        ++late_count_;
        logger_.WriteLog("视频迟了, 丢一帧");
        return false;
    }
    late_count_ = 0;
    return delay <= 0 || play_video_thread_.SleepFor(std::chrono::duration<double>(delay));
}

void ffPlayer::Present(const PlayerFrame &frame)
{
    demuxer_.SetShownTime(frame.pts);
    SavePendingSnapshot(frame);
    const auto layout = [this, shownWidth = media::shownWidthOf(*frame.image)](display::Size image,
                                                                               display::Size window) {
        return m_viewport.LayoutFor(image, shownWidth, window);
    };
    if (!m_window->show(*frame.image, layout))
        return logger_.WriteLog("渲染视频帧失败");

    play_time_ms_ = int(std::clamp<double>(demuxer_.PositionOf(frame.pts) * 1000, 0, std::numeric_limits<int>::max()));
    const bool hasStalled = m_hasStalled.exchange(false);
    if (++frames_shown_ == 1) {
        logger_.WriteLog("从Play开始到第一帧显示，花费时间%d毫秒！", MillisecondsBetween(m_startTime, Clock::now()));
        if (!paused_)
            ChangeStatus(JX_STATUS_PLAYING);
    } else if (hasStalled && !paused_) {
        ChangeStatus(JX_STATUS_RECOVERED);
    }
}
