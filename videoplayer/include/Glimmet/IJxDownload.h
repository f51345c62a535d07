#pragma once

#include <Glimmet/Export.h>

#include <cstdint>

enum JxDownloadResult {
    JX_DOWNLOAD_DONE = 0, // also after a stop
    JX_DOWNLOAD_FAILED = 1,
    JX_DOWNLOAD_SETUP_FAILED = 2, // JX_DOWNLOAD_FAILED follows, unless Start itself has failed
    JX_DOWNLOAD_BUSY = 3
};

// `user` is always 0 and `text` empty. It must not start, stop or delete the downloader.
using JxDownloadCallback = void (*)(int result, int user, const void *text);

// Copies a recording into a local file on a thread of its own, and decrypts protected video on the way.
class GLIMMET_API IJxDownload
{
public:
    static IJxDownload *CreateDownloader(const char *userId, const char *macId, const char *deviceId,
                                         const char *token);
    virtual ~IJxDownload();

    // -10 while a download runs, -1 for a path that is too short, else 0.
    virtual int Start(const char *url, const char *path) = 0;

    // Returns when the file is complete.
    virtual void Stop() = 0;

    virtual int GetValue1() = 0;          // speed in bytes per second
    virtual int GetValue2() = 0;          // position in seconds
    virtual std::int64_t GetValue3() = 0; // duration in seconds

    virtual void SetCallback(JxDownloadCallback callback) = 0;
};
