#pragma once

#include "StreamKey.h"

#include <PlatformMedia/Ffmpeg.h>

extern "C" {
#include <libavformat/avformat.h>
}

#include <deque>

using Packet = media::Owned<AVPacket>;

std::string ErrorText(int error);

// An FFmpeg input that verifies TLS servers, can be interrupted, and decrypts its video. Results are FFmpeg's.
// One thread at a time uses it.
class MediaInput
{
public:
    // Besides FFmpeg's errors.
    static constexpr int noKeyError = FFERRTAG('N', 'K', 'E', 'Y');
    static constexpr int rejectedError = FFERRTAG('R', 'K', 'E', 'Y');

    // `isInterrupted` is polled while a call blocks. `key` is null for a plain stream.
    MediaInput(std::function<bool()> isInterrupted, std::function<bool()> isStopped, std::shared_ptr<StreamKey> key);
    ~MediaInput();
    MediaInput(const MediaInput &) = delete;

    int Open(const std::string &url);
    int FindStreamInfo();
    // After noKeyError and rejectedError, `packet` is the one that could not be decrypted.
    int Read(Packet &packet);

    // Valid after a successful Open.
    AVFormatContext &Context() const { return *m_context; }

    // Whether the stream arrives in segments of several seconds.
    bool IsSegmented() const;

    // Only HasGap may be called afterwards.
    void Close();

    // Whether a segment was refused or has broken off, as far as it is closed. FFmpeg goes on with the next one.
    bool HasGap() const { return m_hasGap; }

    // The first video stream, or -1.
    int VideoIndex() const;

private:
    static int OpenNested(AVFormatContext *context, AVIOContext **io, const char *url, int flags,
                          AVDictionary **options);
    static int CloseNested(AVFormatContext *context, AVIOContext *io);
    bool IsInterrupted() const { return m_isStopped() || m_isInterrupted(); }
    bool FindHost(const char *url);
    bool MaySucceedLater(int result, const char *url);
    int ReadAndDecrypt(Packet &packet);
    int FindSizeOfProtectedVideo(AVCodecParameters &video);

    const std::function<bool()> m_isInterrupted;
    const std::function<bool()> m_isStopped;
    const std::shared_ptr<StreamKey> m_key;
    AVFormatContext *m_context = nullptr;
    decltype(AVFormatContext::io_open) m_defaultOpen = nullptr;
    decltype(AVFormatContext::io_close2) m_defaultClose = nullptr;
    std::string m_knownHost;
    std::string m_failingUrl; // the server responds with an error, since `m_failingSince`
    Clock::time_point m_failingSince;
    bool m_hasGap = false;
    std::deque<Packet> m_readAhead;
    bool m_lacksKey = false; // the last key frame was protected, and so is what depends on it
};
