#pragma once

#include "RecentPackets.h"
#include "Recorder.h"

#include <StreamDelay/DelayWatch.h>

#include <cmath>
#include <filesystem>

namespace av_player_sdk::ffmpeg {

enum MediaKind { Video = 0, Audio = 1 };
enum StreamMode { NotOpened = -1, OpenFailed = 0, AudioOnly = 1, VideoOnly = 2, AudioAndVideo = 3 };

class DemuxerEvent
{
public:
    // May block, which holds up the reading.
    virtual void OnPacket(Packet packet, MediaKind kind) = 0;
    // The end of a recording. Live streams have none.
    virtual void DuxEnd() = 0;
    virtual void OnDemuxStatus(int code) = 0;

protected:
    ~DemuxerEvent() = default;
};

// Opens a URL and reads its packets on a thread of its own. It connects again only when the line of a live stream has
// fallen behind, and joins the files of a recording. The player's command thread calls it.
class Demuxer
{
public:
    struct Options
    {
        bool isPlayback = false;
        int64_t probeSize = 0;
        int64_t maxAnalyzeDuration = 0;
        std::shared_ptr<StreamKey> key; // null for a plain stream
    };

    struct NextFile
    {
        std::string url;
        double position = 0; // of its first frame, in seconds
        std::shared_ptr<StreamKey> key;
    };

    // `stopRequest` ends a blocked open or read from any thread.
    Demuxer(JxPlayerLog &log, DemuxerEvent &receiver, const std::atomic<bool> &stopRequest);
    ~Demuxer() { Close(); }

    StreamMode Open(const std::string &url, const Options &options);
    void Start();
    void PauseRead() { m_reader.SetPaused(true); }
    void ResumeRead() { m_reader.SetPaused(false); }

    // The recording goes on with this file when the present one has been read. Reports JX_STATUS_NEXT then.
    void SetNext(NextFile next);

    // Live video of the old quality is not worth waiting for. Any thread may call it.
    void QualityChanged() { m_isQualityNew = true; }

    // Also finishes a recording. The receiver must no longer block.
    void Close();

    // From a successful Open until Start.
    const AVStream &GetStream(MediaKind kind) const;
    bool IsSegmented() const { return m_input->IsSegmented(); }

    // Whether a stream that had no sound when it was opened has some now.
    bool HasLateSound() const { return m_hasLateSound; }

    // Clockwise, in degrees.
    double GetRotate() const { return rotate_; }
    // The position in the recording that belongs to a frame's time, in seconds. Any thread may call it.
    double PositionOf(double time);

    // The render thread tells the time of each frame that it shows, in seconds, and the end of the video.
    void SetShownTime(double time) { m_shownTime = time; }
    void SetAllShown();

    // A recording of a playback or of HLS begins with the last key frame that was shown, others with the next one.
    // 0, or -9 when nothing is being played, -10 during a recording, -1 after a failure.
    int StartRecord(const std::string &path);
    void StopRecord();
    bool IsRecording();

private:
    // False when another attempt may succeed.
    bool TryToOpen(const std::string &url, const Options &options, int attempt);
    StreamMode ChooseStreams();
    bool IsStopped() const { return stop_request_ || m_isClosing; }
    bool CheckTimeout();
    void demux_function();
    void FollowDelay(const AVPacket &packet);
    void OpenNewest();
    void TakeNewest();
    void OpenInBackground(const std::string &url, std::shared_ptr<StreamKey> key);
    void OpenNext();
    bool TakeNext();
    void JoinFiles(AVPacket &packet);
    void BeginFile(double time);
    static void AddHeader(AVPacket &packet, const AVCodecParameters &video);
    bool FitsDecoders(AVPacket &packet);
    void Dispatch(Packet packet);
    void Remember(const AVPacket &packet);
    bool FollowHeader(const AVPacket &packet);
    std::unique_ptr<Recorder> OpenRecorder() const;

    JxPlayerLog &m_log;
    DemuxerEvent &dux_event_;
    const std::atomic<bool> &stop_request_;
    std::atomic<bool> m_isClosing{false};

    std::unique_ptr<MediaInput> m_input;
    bool m_isPlayback = false;
    bool m_isOpening = false;
    bool m_hasOpenTimedOut = false;
    Clock::time_point open_start_time_, last_read_start_;
    int video_index_ = -1;
    int audio_index_ = -1;
    std::atomic<bool> m_hasLateSound{false};
    double rotate_ = 0;
    AVRational m_videoTimeBase{};
    std::atomic<double> m_shownTime{-INFINITY};

    std::mutex m_recorderMutex; // guards the next members
    std::unique_ptr<Recorder> m_recorder;
    RecentPackets m_recentPackets; // all with the header of m_layout
    std::filesystem::path m_recordPath;
    int m_recordedFiles = 0; // before the current one
    // A copy of the input's streams, which FFmpeg changes while it reads.
    std::unique_ptr<AVFormatContext, decltype(&avformat_free_context)> m_layout{nullptr, avformat_free_context};

    // For recordings, whose files become one stream. Times are in seconds.
    struct FileStart
    {
        double time; // in that stream
        double position;
    };
    std::mutex m_filesMutex;            // guards the next two
    std::optional<NextFile> m_next;     // until it is opened
    std::vector<FileStart> m_files;     // that have been read
    double m_newPosition = 0;           // the reading thread's, like the next three
    bool m_isFileNew = true;            // the present one has not given a frame yet
    std::optional<int64_t> m_timeShift; // of its times, in microseconds; unknown before its first packet
    int64_t m_readUntil = 0;            // in microseconds

    // The next connection, of a live stream or to the next file.
    std::unique_ptr<MediaInput> m_newest; // the opening thread's, until the flag says that it is complete
    std::atomic<bool> m_hasNewest{false};
    Clock::time_point m_newestTime;

    // For live streams.
    std::string m_url;
    std::shared_ptr<StreamKey> m_key;
    std::atomic<bool> m_isQualityNew{false};
    transport::DelayWatch m_delay; // the reading thread's, like the next two
    AVCodecID m_replacedCodec = AV_CODEC_ID_NONE;
    bool m_needsHeader = false; // the next video packet has to bring the one of the new connection

    Worker m_reader;
    Worker m_opener;
};

} // namespace av_player_sdk::ffmpeg
