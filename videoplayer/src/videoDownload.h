/*
 * Declares a downloader that runs one copy at a time on its own worker and publishes its progress
 * through atomics. Stop, which the destructor calls too, ends the copy before the members it uses
 * go away.
 */
#pragma once

#include "pipeline/MediaOutput.h"

#include <Glimmet/IJxDownload.h>

// The implementation of IJxDownload. One thread starts and stops it; any thread may read its progress.
class videoDownload
{
public:
    videoDownload(const std::string &userId, const std::string &macId, const std::string &deviceId,
                  const std::string &token);
    ~videoDownload() { Stop(); }

    int Start(const std::string &url, const std::string &path);
    void Stop() { m_copier.Stop(); }

    int GetValue1() const { return m_speed; }
    int GetValue2() const { return m_position; }
    int64_t GetValue3() const { return m_duration; }
    void SetCallback(JxDownloadCallback callback);

private:
    // These return 0 or FFmpeg's error.
    int Download(const std::string &url, const std::string &path);
    int CopyPackets(MediaInput &input, MediaOutput &output);

    bool HasTimedOut() const;
    void Report(JxDownloadResult result) const;

    const std::shared_ptr<StreamKey> m_key;
    // Read by the worker and by Start, and possibly replaced meanwhile by SetCallback.
    std::atomic<JxDownloadCallback> m_callback{nullptr};
    std::atomic<int> m_speed{0};
    std::atomic<int> m_position{0};
    std::atomic<int64_t> m_duration{0};
    Clock::time_point m_lastPacketTime;
    // Declared last and so destroyed first, while the members that its thread uses still exist.
    Worker m_copier;
};
