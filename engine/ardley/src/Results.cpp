#include <Ardley/Results.h>

#include <utility>

namespace vosk {

int toClientCode(int result)
{
    static constexpr std::pair<int, int> codes[] = {
        {VERR_INVALID_PARAM, 60010},
        {VERR_UNSUPPORTED, 60011},
        {VERR_NETWORK_CONNECT, 60004},
        {VERR_TCPBUFFER, 60012},
        {VERR_STREAM_CONFIG, 60013},
        {VERR_DATA_FORMAT, 60014},
        {VERR_PLAYBACK_SOURCE, 60017},
        {VERR_LIVE_SOURCE, 60017},
        {VERR_DATA_SOURCE, 60021},
        {VERR_PLAYER_NOT_INIT, 60022},
        {VERR_RECV_TIMEOUT, 60007},
        {VERR_P2P_TIMEOUT, 60018},
        {VERR_SOURCE_SEEK_FAILED, 60006},
        {VERR_SOURCE_OPEN_FAILED, 60005},
        {VERR_MEDIACODEC_DECODE, Vosk_PLAYER_MESSAGE_DECODE_ERROR},
        {VERR_MEDIACODEC_UNSUPPORT, CLIENT_ERROR_CODEC_UNSUPPORTED},
        {VERR_VIDEOCODEC_UNSUPPORT, Vosk_PLAYER_MESSAGE_VIDEO_UNSUPPORTED},
        {VERR_MEDIACODEC_NO_MEMORY, Vosk_PLAYER_MESSAGE_DECODER_NO_MEMORY},
        {VERR_DISPLAY_INIT, 60016},
        {VERR_AUDIO_NOT_INIT, 28682},
    };
    for (const auto &[engine, client] : codes) {
        if (engine == result)
            return client;
    }
    return result;
}

} // namespace vosk
