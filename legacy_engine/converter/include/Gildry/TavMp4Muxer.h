/*
 * Forwards each call unchanged to a VoskMuxer held by value, so the rules of that class for
 * threads, order of calls and lifetime hold here too.
 */
#pragma once

#include <Gildry/VoskMuxer.h>

namespace vosk {

// VoskMuxer, constructed from plain texts. A null font path stands for none.
class GILDRY_API TavMp4Muxer
{
public:
    TavMp4Muxer(const char *path, TavCodecID video, TavCodecID audio, unsigned log_level, bool transcoding,
                std::int64_t start_time, const char *font_path, unsigned sample_rate = 8000, unsigned channels = 1,
                bool has_audio = true, bool has_video = true);
    virtual ~TavMp4Muxer();

    int start() { return m_muxer.start(); }
    int stop() { return m_muxer.stop(); }
    // Blocks while the muxer's queue is full. The data is copied, so the caller may reuse its
    // buffer afterwards.
    int send_packet(TavPacketType type, std::uint64_t pts, int is_sync, const unsigned char *data, unsigned length)
    {
        return m_muxer.send_packet(type, pts, is_sync, data, length);
    }
    void set_callback(IVoskMuxerCallback *callback) { m_muxer.set_callback(callback); }
    // Points into m_muxer: the next start or stop, or the end of this object, makes it invalid.
    const char *outfile_name() const { return m_muxer.outfile_name(); }

private:
    VoskMuxer m_muxer;
};

} // namespace vosk
