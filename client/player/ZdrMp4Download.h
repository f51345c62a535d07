#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace vosk {
struct RawDataDownloadParam;
}

// The cloud recording of one own-family device over at most 30 minutes. Times are in milliseconds since the epoch.
struct ZdrMp4DownloadTask
{
    static constexpr std::int64_t maxLength = 30 * 60 * 1000;

    std::string ToString() const; // without the token

    std::string deviceId;
    std::string cloudDid;
    std::string token;
    std::string downloadPath; // the folder of the MP4 file and of the downloader's working files
    std::string name;         // the MP4 file is "<name>-<start>-<end>.mp4"
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
    std::int32_t progress = 0;                                 // per cent, of an unfinished task
    std::shared_ptr<vosk::RawDataDownloadParam> downloadParam; // null for a new task
};

using TaskInfo = ZdrMp4DownloadTask;

// Called on the downloader's threads, or within a failing Start. It must not call Start, Stop or Clean.
class ZdrMp4DownloadCallback
{
public:
    virtual void OnDownloadError(int code, const std::string &message) = 0;
    virtual void OnDownloadCompleted(int code, const std::vector<std::string> &files) = 0;
    virtual void OnDownloadProgress(int percent) = 0;
    virtual void OnDownloadState(int percent) = 0; // of the conversion to MP4

protected:
    ~ZdrMp4DownloadCallback() = default;
};

// Downloads a task to an MP4 file. Any thread may call it. Start blocks for a request, Stop and Clean until the
// downloader's threads have ended. Results are 0 for success.
class ZdrMp4Download
{
public:
    // Start returns it, and does not call back, when the service could not be reached. It can be called again.
    static constexpr int NoResponse = -2;

    // `callback` may be null, and must outlive the download.
    static std::shared_ptr<ZdrMp4Download> Create(const ZdrMp4DownloadTask &task, ZdrMp4DownloadCallback *callback);

    // Their token, folder and name are empty.
    static std::vector<ZdrMp4DownloadTask> GetUnfinishedTasks(const std::string &folder);
    static int CleanUnfinishedTasks(const std::string &folder);
    static int CleanTask(const ZdrMp4DownloadTask &task);

    virtual int Clean() = 0;            // stops, and deletes the working files
    virtual int GetDownloadSpeed() = 0; // bytes per second; -1 before the first start
    virtual int Start() = 0;            // also resumes
    virtual int Stop() = 0;

protected:
    ~ZdrMp4Download() = default;
};

namespace qv {

// Replaces what InitializePlayerEnv has set.
void SetDownloadServiceTexts(const std::string &accessKey, const std::string &signingSecret,
                             const std::string &certificateFile);

} // namespace qv
