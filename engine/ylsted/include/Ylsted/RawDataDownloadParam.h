#pragma once

#include <Ylsted/Export.h>

#include <cstdint>
#include <cstdio>
#include <map>
#include <string>
#include <vector>

// Times are milliseconds since 1970.
namespace vosk {

// The part of the timeline that one region's cloud service holds.
struct RawDataRegion
{
    std::string urlBase;
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
};

// One raw file. The task file holds these bytes as they are.
struct RawDataItem
{
    std::int64_t rawId = 0;
    char urlBase[400] = {}; // ends with "/"
    char fileMark[400] = {};
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
    std::int32_t bcc = 0; // XOR of the bytes before it
    std::int32_t reserved = 0;
};

// A download task: what the client asks for, and how far it has got.
//
// The raw files are stored back to back in the download file, "+start+end+deviceId+cloudDid+number". The task file
// beside it holds currentIndex, the low half of filePos, the number of raw files, and their RawDataItems.
struct YLSTED_API RawDataDownloadParam
{
    static constexpr char taskFileSuffix[] = ".voskrawdataconfig";
    enum ErrorCode : std::int32_t { NoError = 0, Failed = -1, WillRetry = -2 };

    RawDataDownloadParam() = default;
    explicit RawDataDownloadParam(std::string taskFile);

    // The share of the raw files that are complete, in per cent.
    unsigned getProgress() const;
    void setError(std::string text);

    // These return 0, or -1 with the reason in errorMsg.

    // Also sorts the regions and removes the empty ones.
    int checkValid();
    // Loads a task and changes neither of its files, so that the task may be running. Damaged content resets the
    // progress and is no failure.
    // Credentials, folders, regions and the name are not in the file.
    int read(std::string taskFile);
    // Rewrites the progress at the start of the task file.
    int save(std::FILE *taskFile);
    // Rewrites the whole task file.
    int saveRawDataParam(std::FILE *taskFile);

    std::string cloudDid; // decimal
    std::string deviceId;
    std::string accessKey;
    std::string userToken;
    std::string secretKey;
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
    std::map<std::string, std::string> headers;
    std::int32_t currentIndex = 0; // the number of complete raw files
    std::string tmpPath;           // the folder of the two files below
    std::string caFile;
    std::string configFileName; // the task file
    std::string saveFileName;   // the download file
    std::string outPath;
    std::string outFileName; // without ".mp4"; empty: made of `name` and the times
    std::string name;
    std::int32_t waterMark = 0;
    std::string fontPath;
    std::int32_t timeout = 15;  // seconds, for connecting and for a stalled transfer
    std::int32_t maxRetry = -1; // -1: no limit
    std::int32_t httpCode = 0;  // 510 also stands for a JSON response
    std::int32_t errorCode = NoError;
    std::string errorMsg;
    std::int32_t contentLength = 0;
    std::int64_t filePos = 0; // the size of the complete raw files
    std::int32_t recvSize = 0;
    std::int32_t maxRawCount = 1000000;
    std::vector<RawDataRegion> regions;
    std::vector<RawDataItem> rawList;

private:
    int fail(const char *text);
    const char *readName(const std::string &downloadFile);
    const char *readContent(std::FILE *taskFile, std::FILE *downloadFile);
    static std::int64_t getBcc(const void *data, int length);
    void clear();
};

} // namespace vosk
