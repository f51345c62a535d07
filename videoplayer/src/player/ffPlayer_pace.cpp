#include "ffPlayer.h"

#include <algorithm>
#include <limits>
#include <utility>

// Pause and speed for playback; catching up for live view.

namespace {

constexpr float minSpeed = 0.25f, maxSpeed = 4;
constexpr float minThreshold = 0.4f, maxThreshold = 2;
constexpr double maxAddedDelay = 2, maxStep = 2;

} // namespace

void ffPlayer::PausePlay()
{
    if (!m_isPlayback || !run_flag_)
        return logger_.WriteLog("暂停播放仅支持回放类型！");
    if (paused_)
        return logger_.WriteLog("目前已经是暂停播放状态！");
    demuxer_.PauseRead();
    m_audioDecodingThread.SetPaused(true);
    audio_consume_thread_.SetPaused(true);
    paused_ = true;
    ChangeStatus(JX_STATUS_PAUSED);
}

void ffPlayer::ResumePlay()
{
    if (!paused_)
        return logger_.WriteLog("目前不是暂停状态，无需调用ResumePlay()！");
    // Reported first: the render thread may reach the end at once.
    ChangeStatus(JX_STATUS_PLAYING);
    paused_ = false;
    audio_consume_thread_.SetPaused(false);
    m_audioDecodingThread.SetPaused(false);
    demuxer_.ResumeRead();
}

void ffPlayer::SetPlaySpeed(float speed)
{
    if (!m_isPlayback)
        return logger_.WriteLog("非云回放的情况下，不支持变速播放！");
    if (std::isnan(speed))
        return;

    if (speed != 1) {
        if (sound_before_speed_ == NothingSaved)
            sound_before_speed_ = sdl_audio_playing_ ? SoundWasOn : SoundWasOff;
        logger_.WriteLog("变速播放之前的声音状态:%d", sound_before_speed_);
        if (sdl_audio_playing_)
            AudioStop();
    } else if (play_speed_.exchange(1) != 1) {
        logger_.WriteLog("恢复到1倍速播放，之前的声音状态为:%d", sound_before_speed_);
        if (std::exchange(sound_before_speed_, NothingSaved) != SoundWasOff)
            AudioPlay();
    }

    play_speed_ = std::clamp(speed, minSpeed, maxSpeed);
    if (speed > maxSpeed)
        logger_.WriteLog("播放速度不能超过4.0，本次将设置为4.0");
    else if (speed < minSpeed)
        logger_.WriteLog("播放速度不能小于0.25，本次将设置为0.25");
    else
        logger_.WriteLog("播放速度设置为 :%3.2f", speed);
}

void ffPlayer::SetAccelerThreshold(float seconds)
{
    logger_.WriteLog("SetAccelerThreshold input:%f", seconds);
    if (!std::isnan(seconds))
        acceler_threshold_ = std::clamp(seconds, minThreshold, maxThreshold);
    logger_.WriteLog("SetAccelerThreshold set to:%f", acceler_threshold_.load());
}

// Whether more live video is waiting than the threshold allows.
bool ffPlayer::HasFallenBehind() const
{
    return catch_up_ && vDecoder_.QueuedSeconds() > 1.2 * acceler_threshold_;
}

// A segment of HLS arrives at once, and skipping through it would only lengthen the wait for the next. So live HLS
// makes up only for what interruptions have added to its delay. `step` is the distance from the previous frame.
void ffPlayer::WatchDelay(double time, double step)
{
    if (!m_isLiveHls)
        return;
    const double delay = std::chrono::duration<double>(Clock::now().time_since_epoch()).count() - time;
    const bool isContinuous = step >= 0 && step < maxStep;
    m_usualDelay = isContinuous ? std::min(m_usualDelay, delay) : delay;
    catch_up_ = delay > m_usualDelay + maxAddedDelay;
}

// The next frame sets the usual delay of live HLS anew.
void ffPlayer::AcceptDelay()
{
    m_usualDelay = std::numeric_limits<double>::infinity();
    if (m_isLiveHls)
        catch_up_ = false;
}

void ffPlayer::OnVideoFrame(PlayerFrame frame)
{
    m_decodedFrames.push_back(std::move(frame));
}

void ffPlayer::OnAudioFrame(PlayerFrame block)
{
    const double bufferedSeconds = BufferedAudioSeconds();
    audioQueue_.Push(std::move(block));
    if (catch_up_ && bufferedSeconds > acceler_threshold_) {
        audioQueue_.TryPop();
        audioQueue_.TryPop();
    }
}
