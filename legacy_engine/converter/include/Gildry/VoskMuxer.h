#pragma once

#include <Gildry/Export.h>
#include <Gildry/TavPacket.h>

#include <cstdarg>
#include <memory>
#include <string>

namespace vosk {

enum MuxerError : int {
    MUXER_ERROR_INIT = 110001,          // a configuration or the output was refused, or nothing was written
    MUXER_ERROR_INVALID_PARAM = 110004, // no data, or a key frame that cannot be decoded
    MUXER_ERROR_WRITE = 110005,         // the file cannot be created, or is incomplete
    MUXER_ERROR_FILTER = 110006,        // the watermark cannot be drawn
    MUXER_ERROR_FONT_PATH = 110007,     // the watermark has no font
};

// Strings are never null, and valid during the call. The receiver must not start, stop or destroy the muxer.
class IVoskMuxerCallback
{
public:
    // Called on the thread that finds the error: the muxing thread or the one that sends a packet.
    virtual void onError(int code, const char *text) = 0;

    // Called by stop(): with 0 and the file, with MUXER_ERROR_WRITE and a file that is incomplete, or with an error
    // and "" when nothing was written.
    virtual void onCompleted(int code, const char *file) = 0;

    // Called on the muxing thread with the media time written so far.
    virtual void onProgressUpdate(std::uint64_t milliseconds) = 0;

    virtual void onMediaFormatChanged(const char *text) = 0; // not called yet

protected:
    ~IVoskMuxerCallback() = default;
};

// Writes compressed frames to one MP4 file, on a thread of its own. Any thread may send packets; one starts, stops and
// asks for the file's name.
//
// The configurations come first, then the frames. The file begins with the first video key frame, at time 0, and gaps
// in the recording are closed. Audio that is not AAC is encoded as AAC.
class GILDRY_API VoskMuxer
{
public:
    // `path` is a folder, or a file name that ends with ".mp4"; the current time in milliseconds becomes the name or
    // its end. `log_level`: 0 for no log, 1 for information, more for details.
    //
    // `transcoding` draws the local time into the pictures: `start_time`, in milliseconds since 1970, is that of the
    // pts 0. The last four arguments are ignored.
    VoskMuxer(const std::string &path, TavCodecID video, TavCodecID audio, unsigned log_level, bool transcoding,
              std::int64_t start_time, const std::string &font_path, unsigned sample_rate = 8000, unsigned channels = 1,
              bool has_audio = true, bool has_video = true);
    virtual ~VoskMuxer();

    // 0, or -1 when it runs already. After a stop, a new file begins.
    int start();

    // Writes what is queued and closes the file. -1 when it does not run.
    int stop();

    // Copies the data. Blocks while 300 packets wait to be written. 0, also for frames that are dropped because no key
    // frame has come yet or the muxer does not run.
    int send_packet(TavPacketType type, std::uint64_t pts, int is_sync, const unsigned char *data, unsigned length);
    int send_packet(std::shared_ptr<TavPacket> packet);

    // The callback stays the caller's. Set it before start().
    void set_callback(IVoskMuxerCallback *callback);

    // "" after a stop that wrote nothing. Valid until the next start, stop or the muxer's end.
    const char *outfile_name() const;

    // Writes "[tag] function text" to VoskLog.
    [[gnu::format(printf, 3, 4)]] static void log(const char *tag, const char *function, const char *format, ...);

    // For av_log_set_callback.
    static void av_log_callback(void *context, int level, const char *format, va_list arguments);

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};

} // namespace vosk
