/*
 * Switches the sound on and off while the video keeps its clock. Blocks leave audioQueue_ either
 * through the device's callback or through the drain thread, and both set the audio time in
 * sync_clock_. AudioPlay() moves from the drain to the device, AudioStop() back again.
 * GiveUpSound() does the latter when the device hangs.
 */
#include "ffPlayer.h"

#include <SDL_audio.h>

#include <algorithm>
#include <utility>

void ffPlayer::SetVolume(int volume)
{
    logger_.WriteLog("%s() is:%d", "ffPlayer::SetVolume", volume);
    // SDL's full volume is 128, so 200 is stored as 128.
    volume_ = std::clamp(volume, 0, SDL_MIX_MAXVOLUME);
}

int ffPlayer::AudioPlay()
{
    constexpr char function[] = "ffPlayer::AudioPlay";
    if (!run_flag_) {
        logger_.WriteLog("%s() 播放器没有启动，不能开启声音！", function);
        ReportStatus(JX_STATUS_NOT_RUNNING);
        return -1;
    }
    if (sdl_audio_playing_) {
        logger_.WriteLog("%s() 声音已是打开状态，无需重复打开！", function);
        ReportStatus(JX_STATUS_SOUND_ON);
        return 1;
    }
    if (!HasAudio()) {
        logger_.WriteLog("%s() 媒体不包含音频！", function);
        ReportStatus(JX_STATUS_NO_AUDIO);
        // The camera's sound may have been switched on since. A restart would end a recording, and is tried once: it
        // may find no sound either.
        if (!m_isPlayback && demuxer_.HasLateSound()) {
            task_manager_.Push({TaskType::Restart, [this] {
                                    // Checked again when the task runs, as a restart or a
                                    // recording may have come in between.
                                    if (HasAudio() || m_restartsInARow > 0 || demuxer_.IsRecording())
                                        return;
                                    // restart() asks only for sound that was playing, and here
                                    // none was. The wish is therefore set for this one restart and
                                    // then put back.
                                    const bool neededAudio = std::exchange(need_play_audio_, true);
                                    restart();
                                    need_play_audio_ = neededAudio;
                                }});
        }
        return JX_STATUS_NO_AUDIO;
    }

    const auto &format = aDecoder_.GetOutputFormat();
    // A stream whose picture size is still unknown was not opened as far as its sound.
    if (format.sampleRate < 0 && !m_isPlayback) {
        logger_.WriteLog("声音参数出错，需要重新播放!");
        task_manager_.Push({TaskType::Restart, [this] { restart(); }});
    }
    logger_.WriteLog("送给SDL的采样率:%d, 声道数:%d", format.sampleRate, format.channels);
    const std::string error =
        m_soundDevice.Open(format.sampleRate, format.channels, format.samplesPerBlock,
                           [this](uint8_t *stream, int size) { sdl_audio_callback(stream, size); });
    if (!error.empty()) {
        logger_.WriteLog("SDL_OpenAudio() 音频设备打开失败: %s ", error.c_str());
        ChangeStatus(JX_STATUS_SOUND_FAILED);
        return 0;
    }
    // The drain ends only once the device is open, so after a failed open it still empties the
    // queue.
    audio_consume_thread_.Stop();
    m_restartsInARow = 0;
    sdl_audio_playing_ = true;
    logger_.WriteLog("音频设备打开成功...");
    ReportStatus(JX_STATUS_SOUND_ON);
    return 1;
}

void ffPlayer::AudioStop()
{
    if (!sdl_audio_playing_)
        return logger_.WriteLog("无需关闭音频设备！");
    // The device must be closed before the drain starts, or both would take blocks from the queue
    // at once.
    m_soundDevice.Close();
    sdl_audio_playing_ = false;
    logger_.WriteLog("关闭音频设备！");
    StartDrain();
}

void ffPlayer::GiveUpSound()
{
    // A pause is no stall: the callback still comes and merely leaves its buffer silent.
    if (!sdl_audio_playing_ || !m_soundDevice.IsStalled())
        return;
    AudioStop();
    ReportStatus(JX_STATUS_SOUND_FAILED);
}

void ffPlayer::sdl_audio_callback(uint8_t *stream, int length)
{
    // Never waits, as SDL needs the buffer in time. With no block the silence stays and the audio
    // time stands still.
    const std::optional<PlayerFrame> block = paused_ ? std::nullopt : audioQueue_.TryPop();
    if (!block)
        return;
    // The device was opened with the decoder's block size, so one block fills one buffer. A
    // shorter block leaves silence at the end, a longer one is cut.
    const size_t size = std::min(size_t(length), block->pcm.size() * sizeof(int16_t));
    // Mixing into silence amounts to scaling the block by the volume.
    SDL_MixAudioFormat(stream, reinterpret_cast<const uint8_t *>(block->pcm.data()), AUDIO_S16SYS, Uint32(size),
                       volume_);
    sync_clock_.SetAudioTime(block->pts);
    if (m_soundLog.HasPassed())
        logger_.WriteLog("%s() 音频缓冲时长:%3.2lf, 音频队列大小:%zu， 音量:%d", "sdl_audio_callback",
                         BufferedAudioSeconds(), audioQueue_.Size(), volume_.load());
}

// A block has about a thousand samples.
double ffPlayer::BufferedAudioSeconds() const
{
    return audioQueue_.Size() * 1000 / aDecoder_.GetFrameRate();
}

void ffPlayer::StartDrain()
{
    if (!run_flag_ || !HasAudio())
        return;
    audio_consume_thread_.Start("player drain", [this] { audio_consume(); });
    // A drain started during a pause must wait too, or it would use up the queued sound and move
    // the clock on.
    audio_consume_thread_.SetPaused(paused_);
}

// Takes the blocks at the pace of a sound device, so that the video has a clock while nothing is heard.
void ffPlayer::audio_consume()
{
    constexpr auto maxWait = 500ms;
    const auto &format = aDecoder_.GetOutputFormat();
    Clock::time_point due;
    Interval statusLog(5s);
    while (audio_consume_thread_.WaitWhilePaused()) {
        // The wait is short so that a stop or pause is noticed even when no sound arrives.
        const std::optional<PlayerFrame> block = audioQueue_.TryPop(100ms);
        if (!block)
            continue;
        sync_clock_.SetAudioTime(block->pts);
        if (statusLog.HasPassed())
            logger_.WriteLog("%s() 音频缓冲时长:%3.2lf，音频队列大小:%zu", "ffPlayer::audio_consume",
                             BufferedAudioSeconds(), audioQueue_.Size());
        // 2048 values in 2 channels at 48000 Hz last 21.3 ms, or half that at double speed.
        const std::chrono::duration<double> length(double(block->pcm.size()) / format.channels / format.sampleRate /
                                                   play_speed_);
        const auto step = std::min<Clock::duration>(std::chrono::duration_cast<Clock::duration>(length), maxWait);
        const Clock::time_point now = Clock::now();
        // At most one block of delay is made up. With blocks of 20 ms, a due time 5 ms ago gives a
        // sleep of 15 ms; one 100 ms ago, or the unset one at the start, gives none, and the count
        // begins anew from now.
        due = std::max(due, now - step) + step;
        audio_consume_thread_.SleepFor(due - now);
    }
}
