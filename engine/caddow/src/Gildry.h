#pragma once

#include "MessageThread.h"

#include <Ardley/Results.h>
#include <Jorvale/VoskMuxer.h>
#include <Quillan/QuillanSplitter.h>

#include <optional>

namespace vosk {

// The converter's engine: its worker thread reads the source's frames in time order and feeds them to a muxer. Results
// are those of <Ardley/Results.h>. The output settings are made before Open.
class CGildry final : public IVoskMuxerCallback
{
public:
    CGildry();
    ~CGildry();

    // Gildry.cpp
    int Open(const char *url, int with_water_marker);
    int Close();
    int SetConfig(unsigned id, void *value);
    int GetDuration(unsigned *duration) const;
    int SetMp4FileLength(float seconds);
    int SetMp4Path(const char *path);
    int SwitchDataSource(const char *url);
    int PushMediaData(const std::uint8_t *data, unsigned length);
    void SetGildryCallback(ICaddowCallback *callback) { m_messages.setCallback(callback); }
    void StopMessages() { m_messages.stop(); }

private:
    struct Track
    {
        bool isPresent = false;
        bool hasEnded = false;
        bool isWaiting = false; // the source had no frame at the last read
        std::uint32_t lastTime = 0;
        std::uint32_t lastSpan = 0;
        std::vector<std::uint8_t> buffer;

        bool isOpen() const { return isPresent && !hasEnded; }
    };

    static int SpliterCallback(const SourceMessage *message, std::int64_t engine);
    void postError(int code);

    // Gildry_worker.cpp
    void Executing(IQuillanSplitter &source);
    int DoQuery(IQuillanSplitter &source, std::uint32_t &state);
    int DoInit(IQuillanSplitter &source);
    int InitMp4Mux(IQuillanSplitter &source);
    void UninitMp4Mux();
    bool DoRecord(IQuillanSplitter &source);
    int copyFrame(IQuillanSplitter &source, Track &track);
    bool isFileLongEnough(IQuillanSplitter &source);

    void onError(int code, const std::string &) override;
    void onCompleted(int code, const std::string &file) override;
    void onProgressUpdate(std::uint64_t milliseconds) override;
    void onMediaFormatChanged(const std::string &) override {}

    MessageThread m_messages;
    GlobalConfiger m_config;
    std::string m_outputPath;
    std::string m_baseName;
    std::optional<std::uint32_t> m_fileLength; // ms
    std::int64_t m_waterMarkStartTime = 0;     // used when the source gives none
    bool m_withWaterMark = false;

    Guarded<std::shared_ptr<IQuillanSplitter>> m_source;
    std::mutex m_sourceMutex; // serialises the calls to the source, except PushMediaData
    std::atomic<std::int64_t> m_duration{-1};
    std::atomic<int> m_lastError{0};
    std::atomic<bool> m_hasFailed{false};

    std::thread m_worker;
    std::mutex m_waitMutex; // only for the wait on m_stopped
    std::condition_variable m_stopped;
    std::atomic<bool> m_isStoppedByUser{false};

    // Used by the worker. The muxer's thread reads the start and writes the progress.
    std::unique_ptr<VoskMuxer> m_muxer;
    Track m_audio, m_video;
    long m_fileIndex = 0;
    std::uint32_t m_fileStart = 0;
    int m_progress = 0;
    bool m_hasDataEnded = false;
    bool m_hasWrittenFile = false;
};

} // namespace vosk
