/*
 * Forwards construction to the m_muxer member, turning a null font path into an empty string and
 * dropping the last four arguments.
 */
#include <Gildry/TavMp4Muxer.h>

namespace vosk {

TavMp4Muxer::TavMp4Muxer(const char *path, TavCodecID video, TavCodecID audio, unsigned log_level, bool transcoding,
                         std::int64_t start_time, const char *font_path, unsigned, unsigned, bool, bool)
    : m_muxer(path, video, audio, log_level, transcoding, start_time, font_path ? font_path : "")
{
}

TavMp4Muxer::~TavMp4Muxer() = default;

} // namespace vosk
