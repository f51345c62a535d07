#pragma once

#include "TavVDemuxer.h"

#include <Jorvale/VoskMuxer.h>
#include <Ylsted/Ylsted.h>

namespace vosk {

// A task's second phase: converts the download file to MP4 on its own thread. A change of the video configuration
// begins a further file, and so does the first sound. A conversion that fails or is destroyed before its end deletes
// what it has written.
class VoskGildry final : public IVoskMuxerCallback
{
public:
    enum MessageType { Failed = 0, Progress = 1, Completed = 2 };

    struct Parameters
    {
        std::string inputFile;
        std::string outputFile;
        MessageCallback callback;
        std::uint64_t duration = 0; // ms
        bool withWaterMark = false;
        std::int64_t waterMarkStartTime = 0;
        std::string fontPath;
        std::vector<RawDataItem> rawList;
    };

    explicit VoskGildry(Parameters parameters);
    ~VoskGildry();

    // 0, or -1 after a Failed message.
    int Init();
    void Start();

private:
    void Loop();
    void sendKeyFrame(TavPacket frame);
    void send(TavPacket packet);
    void startMuxer(const std::string &file);
    void fail(int code);

    void onError(int code, const std::string &text) override;
    void onCompleted(int code, const std::string &file) override;
    void onProgressUpdate(std::uint64_t milliseconds) override;
    void onMediaFormatChanged(const std::string &) override {}

    const Parameters m_parameters;
    std::atomic<bool> m_isRunning{false};
    std::thread m_thread;

    // Used by the loop's thread.
    TavVDemuxer m_demuxer;
    std::unique_ptr<VoskMuxer> m_muxer;
    std::optional<media::Bytes> m_videoConfig;
    bool m_hasSound = false; // the current file
    std::vector<std::string> m_files;
    int m_nextFileNumber = 1;

    // Used by the muxer's thread, and by the loop's between two muxers.
    std::uint64_t m_finishedDuration = 0;
    std::uint64_t m_totalDuration = 0;
    int m_lastPercent = -1;
};

} // namespace vosk
