#pragma once

#include <Jorvale/Export.h>
#include <Jorvale/TavPacket.h>

#include <cstdarg>
#include <memory>
#include <string>

namespace vosk {

enum MuxerError : int {
    MUXER_ERROR_INIT = 60602,
    MUXER_ERROR_INVALID_PARAM = 60605,
    MUXER_ERROR_WRITE = 60606,
    MUXER_ERROR_FILTER = 60607,
    MUXER_ERROR_FONT_PATH = 60608,
};

class IVoskMuxerCallback
{
public:
    // Called on the thread that found the error.
    virtual void onError(int code, const std::string &text) = 0;
    // Called by VoskMuxer::stop: 0 with the file's name, MUXER_ERROR_WRITE with the name of a file that is incomplete,
    // or MUXER_ERROR_INIT with an empty name when none was written.
    virtual void onCompleted(int code, const std::string &file) = 0;
    // Called on the muxing thread with the media time written so far.
    virtual void onProgressUpdate(std::uint64_t milliseconds) = 0;
    virtual void onMediaFormatChanged(const std::string &text) = 0;

protected:
    ~IVoskMuxerCallback() = default;
};

// Writes compressed frames to one MP4 file, on a thread of its own. The file begins with the first video key frame;
// the configuration packets must come before it.
class JORVALE_API VoskMuxer
{
public:
    // `path` is the file when it ends with ".mp4", else its folder. The last four arguments are ignored.
    VoskMuxer(const std::string &path, TavCodecID videoCodec, TavCodecID audioCodec, bool withWaterMark,
              std::int64_t waterMarkStartTime, const std::string &fontPath, unsigned sampleRate = 8000,
              unsigned channels = 1, bool hasAudio = true, bool hasVideo = true);
    ~VoskMuxer();

    // Called before start(), it lets the file be played even if it is never finished, as after a crash or on a full
    // disk. Only the last seconds are missing then.
    void write_fragments();

    // Called before start(), it leaves sections without video in the file: the picture stands still for as long.
    void keep_gaps();

    int start();
    // Writes what is queued, closes the file and calls onCompleted.
    int stop();
    // Copies the packet. Blocks while 300 packets wait.
    int send_packet(TavPacketType type, std::uint64_t pts, int is_sync, const std::uint8_t *data, unsigned size);
    int send_packet(std::shared_ptr<TavPacket> packet);
    const char *outfile_name() const;
    void set_callback(IVoskMuxerCallback *callback);

    static void av_log_callback(void *context, int level, const char *format, va_list arguments);

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};

} // namespace vosk
