/*
 * Turns calls on the player interface into tasks that one thread runs in order against m_player.
 * Most commands copy their arguments into a closure, queue it and return at once, so their result
 * says at most that the task was accepted. The getters, SetKeepAspect and QualityChanged bypass
 * the queue and work on the caller's thread. Destruction closes the queue, joins the thread and
 * only then stops the player.
 */
#include "player/ffPlayer.h"

namespace {

constexpr int shortUrlError = 3;

// Gives each queued closure its own text, as the caller's buffer may be gone when the task runs.
// Null becomes an empty string.
std::string Copy(const char *text)
{
    return text ? text : "";
}

// Queues each command for the one thread that operates the playback object.
class MediaPlayer : public IJxPlayer
{
public:
    MediaPlayer() : m_thread(os::startThread("player tasks", [this] { RunTasks(); })) {}

    ~MediaPlayer() override
    {
        // Tasks that still wait are dropped, and the join waits for the one that is running. After
        // it no task can touch m_player, so Stop may be called from this thread.
        m_tasks.Close();
        m_thread.join();
        m_player.Stop();
    }

    int BindWindow(int window) override
    {
        // The step through uint32_t prevents sign extension: on a 64-bit platform -1 becomes
        // 0xFFFFFFFF and not sixteen F digits.
        QueueSelfLogging(TaskType::BindWindow, "：绑定窗口句柄", [this, handle = uintptr_t(uint32_t(window))] {
            m_log.WriteLog("执行任务：绑定窗口句柄%p", reinterpret_cast<void *>(handle));
            m_player.AttachWindow(handle);
        });
        // Also 1 when the queue has refused the task; the refusal then shows only in the log.
        return 1;
    }

    int StartPlay(const char *url, bool playback, bool audio) override
    {
        // Checked before queueing, so a bad address is reported at once and leaves the current
        // playback alone. Null counts as length 0.
        if (Copy(url).size() < ffPlayer::minUrlLength) {
            m_log.WriteLog("任务入队列失败，类型：开始播放, 原因：播放的视频流地址不正确");
            m_lastError = shortUrlError;
            return 0;
        }
        // The init capture puts a copy in place of the raw pointer, while [=] brings in `this` and
        // the two flags.
        QueueSelfLogging(TaskType::Start, "：开始播放", [=, url = Copy(url)] {
            m_log.WriteLog("执行任务：播放");
            m_player.Start(url, playback, audio);
        });
        return 1;
    }

    void StopPlay() override
    {
        // Push raises the stop request while it queues this, so a start that is running can notice
        // it before the task has its turn.
        Queue(TaskType::Stop, "停止播放", [this] { m_player.Stop(); });
    }

    void MuteSound() override
    {
        Queue(TaskType::SoundOff, "关闭声音", [this] { m_player.AudioStop(); });
    }

    int UnmuteSound() override
    {
        Queue(TaskType::SoundOn, "开启声音", [this] { m_player.AudioPlay(); });
        return 1;
    }

    bool IsSoundOn() override
    {
        m_log.WriteLog("获取状态，类型：播放音频状态");
        return m_player.IsAudioPlaying();
    }

    int StartRecord(const char *path) override
    {
        Queue(TaskType::StartRecord, "开始录制", [this, path = Copy(path)] { m_player.StartRecordVideo(path); });
        // This is 0 whether or not the task was accepted.
        return 0;
    }

    void StopRecord() override
    {
        Queue(TaskType::StopRecord, "停止录制", [this] { m_player.StopRecordVideo(); });
    }

    bool SetLogPath(const char *path) override
    {
        Queue(TaskType::SetLogPath, "设置日志路径", [this, path = Copy(path)] { m_player.SetLogPath(path); });
        return true;
    }

    void StopLog() override
    {
        // Runs after the commands queued before it, so the lines they log while running come ahead
        // of the stop. Lines logged later wait in memory until the log is started again.
        Queue(TaskType::StopLog, "停止写日志", [this] { m_log.StopLog(); });
    }

    bool Snapshot(const char *path) override
    {
        return Queue(TaskType::Snapshot, "截图", [this, path = Copy(path)] { m_player.TakeSnapshot(path); });
    }

    void SetVolume(int volume) override
    {
        Queue(TaskType::SetVolume, "设置音量", [=] { m_player.SetVolume(volume); });
    }

    int GetVolume() override { return m_player.GetVolume(); }

    bool SetPlaySpeed(float speed) override
    {
        return Queue(TaskType::SetSpeed, "设置播放速度", [=] { m_player.SetPlaySpeed(speed); });
    }

    bool SetCatchUpThreshold(float seconds) override
    {
        return Queue(TaskType::SetCatchUpThreshold, "设置追帧阈值", [=] { m_player.SetAccelerThreshold(seconds); });
    }

    bool SetUserInfoAndDevInfo(const char *userId, const char *macId, const char *deviceName, const char *deviceId,
                               const char *token, int encrypted) override
    {
        // Built here and captured by value, so the task does not depend on the caller's strings.
        // Only the low byte of `encrypted` counts: 1 and 257 give true, 256 gives false.
        const ffPlayer::Identity identity{Copy(userId),   Copy(macId), Copy(deviceName),
                                          Copy(deviceId), Copy(token), (encrypted & 0xFF) != 0};
        return Queue(TaskType::SetUserInfo, "设置用户信息", [=] { m_player.SetUserInfoAndDevInfo(identity); });
    }

    void SetKeepAspect(bool keep) override { m_player.SetKeepAspect(keep); }
    void QualityChanged() override { m_player.QualityChanged(); }

    void SetNext(const char *url, int position) override
    {
        Queue(TaskType::SetNext, "设置下一个文件", [=, url = Copy(url)] { m_player.SetNext(url, position); });
    }

    int GetPlayState() override { return m_player.GetPlayerStatus(); }
    int GetCurrentTime() override { return m_player.GetPlayTime(); }

    void Pause() override
    {
        QueueSelfLogging(TaskType::Pause, ": 暂停播放", [this] {
            m_log.WriteLog("执行任务：暂停播放");
            m_player.PausePlay();
        });
    }

    void Resume() override
    {
        QueueSelfLogging(TaskType::Resume, ": 恢复播放", [this] {
            m_log.WriteLog("执行任务：恢复播放");
            m_player.ResumePlay();
        });
    }

    void Zoom(float scale, int x, int y) override
    {
        QueueSelfLogging(TaskType::Zoom, "：缩放", [=] {
            m_log.WriteLog("执行任务：渲染缩放:%d, %d, %f", x, y, scale);
            m_player.DisplayZoom(scale);
        });
    }

    void Drag(int x1, int y1, int x2, int y2) override
    {
        QueueSelfLogging(TaskType::Drag, "：拖动", [=] {
            m_log.WriteLog("执行任务：渲染移动:(%d, %d)->(%d, %d)", x1, y1, x2, y2);
            m_player.DisplayMove(x1, y1, x2, y2);
        });
    }

    bool RegisterCallback(JxPlayerCallback callback, void *user) override
    {
        return Queue(TaskType::RegisterCallback, "注册回调", [=] { m_player.RegisterCallback(callback, user); });
    }

    // Stays 0 until StartPlay refuses an address. It is atomic, as the interface may be called
    // from several threads.
    int GetLastError() override { return m_lastError; }

private:
    bool Queue(TaskType type, const std::string &name, std::function<void()> command)
    {
        // The name is captured by value because the wrapper outlives this call. The wrapper logs
        // first and then runs the command, so the log shows which command was under way.
        return QueueSelfLogging(type, "：" + name, [this, name, command = std::move(command)] {
            m_log.WriteLog("执行任务：%s", name.c_str());
            command();
        });
    }

    // For a command that writes its own log line when it runs. `label` begins with its colon.
    bool QueueSelfLogging(TaskType type, const std::string &label, std::function<void()> command)
    {
        // Logged before the push, as the task thread may run the command and write its line before
        // Push returns.
        m_log.WriteLog("任务入队列，类型%s", label.c_str());
        const bool isAccepted = m_tasks.Push({type, std::move(command)});
        if (!isAccepted)
            m_log.WriteLog("任务入队列失败");
        return isAccepted;
    }

    void RunTasks()
    {
        m_log.WriteLog("播放任务线程启动.");
        // Pop gives nothing once the queue is closed, which ends the loop. Each round has its own
        // `task`, so a finished closure and its copies are freed before the next wait.
        while (const std::optional<TaskContext> task = m_tasks.Pop())
            task->run();
        m_log.WriteLog("播放任务线程退出.");
    }

    // The order of these members matters: the queue refers to the log, and the player to both, so
    // they are built after what they use and destroyed before it.
    JxPlayerLog m_log;
    TaskQueueManager m_tasks{m_log};
    ffPlayer m_player{m_log, m_tasks};
    std::atomic<int> m_lastError{0};
    // Declared last, so everything that RunTasks uses is built before the thread starts.
    std::thread m_thread;
};

} // namespace

IJxPlayer::~IJxPlayer() = default;

IJxPlayer *IJxPlayer::CreatePlayer()
try {
    return new MediaPlayer;
} catch (const std::exception &) {
    return nullptr;
}
