/*
 * Runs the life of a play: Start() checks the window, StartPlay() opens the stream and starts the
 * threads, and Stop_Play() takes everything down again. The demuxer hands its packets to
 * OnPacket(), which passes them to the decoders. run_flag_ stays set from just before the open
 * until Stop_Play(), even when the open fails, so another Start() needs a stop first. Status codes
 * reach the owner through ReportStatus(), while a stall is also noted in m_hasStalled.
 */
#include "ffPlayer.h"

#include <Zeddon/Zeddon.h>

#include <algorithm>
#include <filesystem>

using namespace av_player_sdk::ffmpeg;

namespace {

constexpr int maxWindowLength = 5000;
constexpr int maxRestartsInARow = 3;
constexpr int64_t maxProbeFactor = 625;
constexpr size_t maxQueuedVideoPackets = 94;
constexpr size_t maxQueuedAudioPackets = 30;
constexpr size_t maxQueuedAudioBlocks = 64;

std::string SafeFileName(std::string name)
{
    // The byte must be unsigned: as a signed char, each byte of a Chinese device name would be
    // below ' ' and be replaced.
    std::replace_if(
        name.begin(), name.end(), [](uint8_t c) { return c == '/' || c == '\\' || c < ' '; }, '_');
    return name;
}

} // namespace

ffPlayer::ffPlayer(JxPlayerLog &log, TaskQueueManager &tasks) : logger_(log), task_manager_(tasks)
{
    logger_.WriteLog("创建了一个播放器:%p", static_cast<void *>(this));
}

void ffPlayer::RegisterCallback(JxPlayerCallback callback, void *user)
{
    // A null callback is refused, and the one registered before stays.
    if (!callback)
        return logger_.WriteLog("%s() callback 为空", "ffPlayer::RegisterCallback");
    const std::lock_guard lock(m_callbackMutex);
    report_callback_ = callback;
    externDataHandle_ = user;
}

void ffPlayer::ReportStatus(int code)
{
    // The pair is copied under the lock and the lock released before the call, so the callback may
    // itself register another one without a deadlock.
    std::unique_lock callbackLock(m_callbackMutex);
    const JxPlayerCallback callback = report_callback_;
    void *const user = externDataHandle_;
    callbackLock.unlock();
    if (!callback)
        return logger_.WriteLog("播放器内部状态通知:%d", code);

    logger_.WriteLog("回调状态:%d, externDataHandle_:%p", code, user);
    // The queue stays locked during the callback, so the task can't become outdated halfway. A
    // task that is no longer the current one reports nothing.
    if (const auto queueLock = task_manager_.LockIfCurrent()) {
        logger_.WriteLog("任务队列加锁");
        callback(code, user);
        logger_.WriteLog("任务队列释放锁");
    } else {
        logger_.WriteLog("当前执行的任务不是最新，状态不上报：%d", code);
    }
}

void ffPlayer::ChangeStatus(int code)
{
    // Stored before the report, so that a callback which asks GetPlayerStatus() gets the new code.
    player_status = code;
    ReportStatus(code);
}

void ffPlayer::SetUserInfoAndDevInfo(const Identity &identity)
{
    constexpr char function[] = "ffPlayer::SetUserInfoAndDevInfo";
    m_identity = identity;
    m_key.reset();
    if (!identity.isEncrypted)
        return logger_.WriteLog("%s() 码流被设置为非加密视频，跳过ZEDDON模块的初始化。", function);

    // The key is kept even if its start fails: that is only logged here, and the open still
    // receives the key.
    m_key = MakeKey();
    if (m_key->StartResult() != ZEDDON_OK) {
        logger_.WriteLog("解密库初始化失败:zeddon_init_async return error %d", m_key->StartResult());
        logger_.WriteLog("userId_:[%s]", identity.userId.c_str());
        logger_.WriteLog("macId_:[%s]", identity.macId.c_str());
        logger_.WriteLog("ext_param_str_:[%s]", m_key->Request().c_str());
    }
    logger_.WriteLog("%s() deviceName:%s, deviceId:[%s]", function, identity.deviceName.c_str(),
                     identity.macId.c_str());
}

std::shared_ptr<StreamKey> ffPlayer::MakeKey()
{
    return std::make_shared<StreamKey>(m_identity.userId, m_identity.macId, m_identity.deviceId, m_identity.token,
                                       [this](const std::string &line) { logger_.WriteLog("%s", line.c_str()); });
}

// Keeps the folder of log_path_ and replaces its last part; a path without '/' is used as it is.
// "/logs/x" and a device "Cam/1" give a name in /logs/ that begins with "JxPlayer-Cam_1-[".
std::string ffPlayer::MakeLogFileName() const
{
    const size_t separator = log_path_.rfind('/');
    if (separator == log_path_.npos)
        return log_path_;
    return log_path_.substr(0, separator + 1) +
           SafeFileName("JxPlayer-" + m_identity.deviceName + "-[" + m_identity.macId + "]-") +
           (m_isPlayback ? "回放" : "直播");
}

bool ffPlayer::Start(const std::string &url, bool cloudPlayback, bool needAudio)
{
    logger_.WriteLog("调用Start()");
    if (run_flag_) {
        logger_.WriteLog("run_flag_ is true, 需要先停止才能再播放！");
        ReportStatus(JX_STATUS_START_FAILED);
        return false;
    }
    // Only ever adds the wish for sound: a start without needAudio leaves an earlier wish in
    // place.
    need_play_audio_ |= needAudio;
    m_isPlayback = cloudPlayback;
    logger_.WriteLog(cloudPlayback ? "%s 播放类型:1, 云回放" : "%s 播放类型:2, 直播", m_identity.deviceName.c_str());
    if (!log_path_.empty())
        logger_.StartLog(MakeLogFileName());

    if (!hWnd_)
        logger_.WriteLog(
            "Start()之前没有调用AttachWindow()，并且此时窗口句柄hWnd_为空，SDK内部也不能绑定窗口，所以此次调用失败！");
    // Stop_Play() releases the window but leaves hWnd_, so a restart attaches to the same handle
    // again here.
    const bool isStarted = hWnd_ && (m_window || AttachWindow(hWnd_)) && StartPlay(url);
    logger_.WriteLog("结束StartPlay()，返回:%s", isStarted ? "true" : "false");
    if (!isStarted)
        ReportStatus(JX_STATUS_START_FAILED);
    return isStarted;
}

void ffPlayer::SetNext(const std::string &url, int position)
{
    // A key of its own, as both files are read at the same time. The kit has fetched it already.
    if (run_flag_ && m_isPlayback)
        demuxer_.SetNext({url, position / 1000.0, m_key ? MakeKey() : nullptr});
}

bool ffPlayer::StartPlay(const std::string &url)
{
    const std::string name = m_identity.deviceName;
    logger_.WriteLog("%s >>>>>>>>>>>>>>>>>> Start Player >>>>>>>>>>>>>>>>>>", name.c_str());
    m_startTime = Clock::now();
    if (m_key && name.empty()) {
        logger_.WriteLog("加密视频，请先调用SetUserInfoAndDevInfo()接口，设置正确的用户信息及设备信息。");
        return false;
    }
    const display::Size size = m_window->size();
    if (size.isEmpty() || size.width > maxWindowLength || size.height > maxWindowLength) {
        logger_.WriteLog("width[%d] or height[%d] seems incorrectly!", size.width, size.height);
        return false;
    }

    url_ = url;
    // Must be set before the open: Stop_Play() does nothing without it, and so could not clear up
    // after an open that failed halfway.
    run_flag_ = true;
    paused_ = false;
    frames_shown_ = 0;
    play_time_ms_ = late_count_ = 0;
    switch (open_ffmpeg()) {
    case OpenResult::Failed:
        logger_.WriteLog("open_ffmpeg() failed, player will be stoped.");
        player_status = JX_STATUS_RETRY;
        return false;
    // Counts as a started play, though no thread runs yet. The owner is told to retry, and the
    // next open probes further.
    case OpenResult::SizeUnknown:
        logger_.WriteLog("open_ffmpeg() return 1, player需要重试。");
        ChangeStatus(JX_STATUS_RETRY);
        return true;
    case OpenResult::Opened:
        break;
    }
    const Clock::time_point openedTime = Clock::now();
    logger_.WriteLog("%s 媒体打开，花费时间%d毫秒！", name.c_str(), MillisecondsBetween(m_startTime, openedTime));
    if (catch_up_)
        logger_.WriteLog("开启追帧播放，追帧阈值为:%3.1f秒", acceler_threshold_.load());

    if (need_play_audio_ && HasAudio())
        AudioPlay();
    // Also reached when AudioPlay() could not open the device. Something has to take the blocks,
    // or the bounded audioQueue_ would fill up and hold the audio decoding thread.
    if (!sdl_audio_playing_)
        StartDrain();
    if (stream_mode_ != AudioOnly)
        play_video_thread_.Start("player render", [this] { play_video_function(); });
    logger_.WriteLog("%s 渲染初始化，花费时间%d毫秒！", name.c_str(), MillisecondsBetween(openedTime, Clock::now()));
    logger_.WriteLog("%s 整个开始播放，花费时间%d毫秒！", name.c_str(), MillisecondsBetween(m_startTime, Clock::now()));
    logger_.WriteLog("播放%s的调用已经成功执行！是否开启追帧模式:%s", PrintableUrl(url).c_str(),
                     catch_up_ ? "是" : "否");
    logger_.WriteLog("%s <<<<<<<<<<<<<<<<<< End of Start Player <<<<<<<<<<<<<<<<<<", name.c_str());
    return true;
}

// Opens the demuxer first, since the decoders need its streams, and starts it last, when both
// decoders can take packets. Each failure returns at once and leaves the clearing up to
// Stop_Play().
ffPlayer::OpenResult ffPlayer::open_ffmpeg()
{
    const auto fail = [this](const char *step) {
        logger_.WriteLog("%s failure!", step);
        return OpenResult::Failed;
    };
    stream_mode_ = demuxer_.Open(url_, {m_isPlayback, probe_size_ * 1000, analyze_duration_ * 100, m_key});
    logger_.WriteLog("open demux return value:%d", stream_mode_);
    if (stream_mode_ == OpenFailed)
        return fail("demuxer_.Open()");
    m_isLiveHls = !m_isPlayback && demuxer_.IsSegmented();
    // Only a live stream that isn't HLS may catch up; HLS comes in segments, and a playback has no
    // live edge to follow.
    catch_up_ = !m_isPlayback && !m_isLiveHls;
    AcceptDelay();

    if (stream_mode_ != AudioOnly) {
        const AVStream &video = demuxer_.GetStream(Video);
        if (!vDecoder_.Open(video))
            return fail("vDecoder_.Open()");
        if (video.codecpar->width == 0 || video.codecpar->height == 0) {
            logger_.WriteLog("宽高解析错误，播放失败！");
            // The duration starts at 1,000,000, which equals AV_TIME_BASE. Four opens without a
            // size raise it by 5, 25, 125 and 625 times; after that both limits stay. They are
            // members, so the next open uses the raised values.
            if (analyze_duration_ < maxProbeFactor * AV_TIME_BASE) {
                probe_size_ *= 5;
                analyze_duration_ *= 5;
            }
            return OpenResult::SizeUnknown;
        }
        std::error_code error;
        // A local file keeps its aspect whatever the setting. With the error code, a URL that is
        // no valid path gives false instead of an exception.
        m_viewport.Reset(m_keepsAspect || std::filesystem::is_regular_file(url_, error), demuxer_.GetRotate());
        vDecoder_.Start(maxQueuedVideoPackets);
    }

    if (HasAudio()) {
        if (!aDecoder_.Open(demuxer_.GetStream(Audio)))
            return fail("aDecoder_.Open()");
        if (aDecoder_.GetOutputFormat().samplesPerBlock >= 1) {
            audioQueue_.Open(maxQueuedAudioBlocks);
            aDecoder_.Start(maxQueuedAudioPackets);
            m_audioDecodingThread.Start("player audio", [this] {
                while (m_audioDecodingThread.WaitWhilePaused() && !aDecoder_.HasEnded())
                    aDecoder_.DecodeNext(1s);
            });
        } else if (stream_mode_ == AudioOnly) {
            // Sound that can't be converted is fatal only when there is nothing else to play.
            // Otherwise the mode becomes VideoOnly, so that HasAudio() is false from here on and
            // neither the device nor the drain is started.
            return fail("aDecoder_.SetSwr()");
        } else {
            stream_mode_ = VideoOnly;
        }
    }
    demuxer_.Start();
    return OpenResult::Opened;
}

bool ffPlayer::HasAudio() const
{
    return stream_mode_ == AudioOnly || stream_mode_ == AudioAndVideo;
}

void ffPlayer::Stop()
{
    logger_.WriteLog("进入了Stop()");
    // The owner's own stop gives the next play its full number of restarts.
    m_restartsInARow = 0;
    if (Stop_Play())
        ChangeStatus(JX_STATUS_STOPPED);
    // Needed as well when no play was running, since Stop_Play() then returns before it releases
    // an attached window.
    m_window.reset();
    logger_.StopLog();
}

bool ffPlayer::Stop_Play()
{
    if (!run_flag_) {
        logger_.WriteLog("播放器未启动，无需调用Stop()");
        return false;
    }
    const char *const name = m_identity.deviceName.c_str();
    logger_.WriteLog("%s ================== Start Stop Player =======================", name);
    // Cleared first, because AudioStop() below calls StartDrain(), which would start the drain
    // thread again during a running play.
    run_flag_ = false;

    // No thread can be joined while it waits for room in a queue.
    play_video_thread_.RequestStop();
    audio_consume_thread_.RequestStop();
    m_audioDecodingThread.RequestStop();
    vDecoder_.ForceConsume();
    aDecoder_.ForceConsume();
    audioQueue_.Close();

    // The threads that use the decoders and the queue end before these are closed. The demuxer
    // goes before the decoders, as it still pushes packets into them.
    play_video_thread_.Stop();
    m_audioDecodingThread.Stop();
    audio_consume_thread_.Stop();
    AudioStop();
    demuxer_.Close();
    vDecoder_.Close();
    aDecoder_.Close();
    m_decodedFrames.clear();
    m_window.reset();

    logger_.WriteLog("frames_shown_:%llu", static_cast<unsigned long long>(frames_shown_));
    // Pause, speed and a snapshot not yet taken belong to this play and must not carry over to the
    // next.
    paused_ = false;
    play_speed_ = 1;
    sound_before_speed_ = NothingSaved;
    snapshot_path_.clear();
    logger_.WriteLog("%s ================== End of Stop Player =======================", name);
    return true;
}

void ffPlayer::restart()
{
    // Three restarts in a row go through and the fourth is ignored. Stop() and a successful
    // AudioPlay() set the count back to 0.
    if (!run_flag_ || ++m_restartsInARow > maxRestartsInARow)
        return;
    logger_.WriteLog("%s 开始重新播放", m_identity.deviceName.c_str());
    // Read before Stop_Play(), which closes the device and clears the flag.
    const bool hadSound = sdl_audio_playing_;
    Stop_Play();
    Start(std::string(url_), m_isPlayback, hadSound);
    logger_.WriteLog("%s 完成重新播放", m_identity.deviceName.c_str());
}

int ffPlayer::StartRecordVideo(const std::string &path)
{
    if (!run_flag_) {
        logger_.WriteLog("%s() 播放器没有启动，不能录制视频！", "ffPlayer::StartRecordVideo");
        ReportStatus(JX_STATUS_RECORDING_FAILED);
        return 0;
    }
    const int result = demuxer_.StartRecord(path);
    ReportStatus(result == 0 ? JX_STATUS_RECORDING : JX_STATUS_RECORDING_FAILED);
    return result;
}

void ffPlayer::StopRecordVideo()
{
    if (run_flag_)
        demuxer_.StopRecord();
    else
        logger_.WriteLog("%s() 播放器没有启动，不能停止录制视频！", "ffPlayer::StopRecordVideo");
}

void ffPlayer::OnPacket(Packet packet, MediaKind kind)
{
    // PushPacket() lets a full queue slow the demuxer down. A direct live view can't wait like
    // that, and skips to a key frame instead.
    if (kind == Audio)
        aDecoder_.PushPacket(std::move(packet));
    else if (m_isPlayback || m_isLiveHls) // HLS arrives faster than it is shown
        vDecoder_.PushPacket(std::move(packet));
    else
        vDecoder_.PushLivePacket(std::move(packet));
}

void ffPlayer::DuxEnd()
{
    // The null packet goes in behind the last real one, so packets still queued are decoded before
    // the end is noticed.
    vDecoder_.PushPacket(nullptr);
    aDecoder_.PushPacket(nullptr);
}

void ffPlayer::OnDemuxStatus(int code)
{
    // Only reported: unlike OnVideoStatus(), this leaves player_status as it was.
    ReportStatus(code);
    if (code == JX_STATUS_TIMEOUT)
        m_hasStalled = true; // after the report, which the recovery must not overtake
}

// The render thread reports the end, after the last frame.
void ffPlayer::OnVideoStatus(int code)
{
    // An empty frame marks the end and queues behind the frames still to be shown.
    if (code == JX_STATUS_ENDED)
        return m_decodedFrames.push_back({});
    ChangeStatus(code);
    m_hasStalled = true;
}
