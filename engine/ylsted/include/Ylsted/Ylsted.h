#pragma once

#include <Ylsted/RawDataDownloadParam.h>

#include <Ardley/Atomic.h>
#include <Ardley/VoskLog.h>

#include <functional>
#include <memory>
#include <thread>

namespace vosk {

class VoskGildry;
class VoskRawDataDownload;

enum DownloadMessageType : std::int32_t {
    DOWNLOAD_MESSAGE_UNKNOWN = 0,
    DOWNLOAD_MESSAGE_ERROR = 1,               // value: -1 or the muxer's code; text: the reason, if known
    DOWNLOAD_MESSAGE_COMPLETED = 2,           // files: the MP4 files
    DOWNLOAD_MESSAGE_RAW_PROGRESS = 3,        // value: per cent
    DOWNLOAD_MESSAGE_CONVERSION_PROGRESS = 4, // value: per cent
};

struct VoskMessage
{
    std::int32_t type = 0;
    std::int64_t value = 0;
    std::int64_t value2 = 0;
    std::string text = {};
    std::vector<std::string> files = {};
};

using MessageCallback = std::function<int(const VoskMessage &)>;

// Downloads a time range of one device's cloud recording: first its raw files, which can be paused and resumed even
// after a restart, then their conversion to MP4. The caller serialises its calls. The callback runs on the downloader's
// threads and must not call Pause, Stop or Clean, which wait for these.
class YLSTED_API Ylsted
{
public:
    Ylsted();
    virtual ~Ylsted();

    // Also sets up the engine's log. -1 without an output folder.
    int Init(const RawDataDownloadParam &task, const MessageCallback &callback, LogLevel level, LogFunction log);
    void SetCallback(const MessageCallback &callback);

    // Starts or resumes. The object stays started after the task has ended, until Pause or Stop.
    int Start();

    // Both keep the files for the next Start. Stop returns -1 when not started.
    int Pause();
    int Stop();

    // Stops, and deletes the download file and the task file.
    int Clean();
    static int Clean(const RawDataDownloadParam &task);

    // Bytes per second.
    unsigned GetDownloadSpeed();

    // A task whose files cannot be used has errorCode -1.
    static std::vector<RawDataDownloadParam> GetUnfinishedTasks(std::string directory);

private:
    int rawdata_dowload_callback(const RawDataDownloadParam &progress);
    int gildry_callback(const VoskMessage &message);
    void startConversion(const RawDataDownloadParam &downloaded);
    void stopThreads();
    void send(const VoskMessage &message);

    std::unique_ptr<VoskGildry> m_conversion;
    std::unique_ptr<VoskRawDataDownload> m_download;
    RawDataDownloadParam param; // belongs to the downloader's threads while they run
    Guarded<MessageCallback> m_callback;
    std::string m_outputFile;
    std::thread m_worker;
    bool m_isStarted = false;
};

} // namespace vosk
