#pragma once

#include <Gildry/TavPacket.h>
#include <Ketterby/Records.h>

// The muxer's names for what the source parser reports. Cameras whose codec is unknown send H.264 and G.711.
inline vosk::TavCodecID toVideoCodec(uint32_t codec)
{
    return codec == WJ2_CODEC_HEVC ? vosk::TAV_CODEC_HEVC : vosk::TAV_CODEC_H264;
}

inline vosk::TavCodecID toAudioCodec(uint32_t codec)
{
    switch (codec) {
    case WJ2_CODEC_AAC:
    case WJ2_CODEC_G711U:
    case WJ2_CODEC_G726:
    case WJ2_CODEC_PCM:
        return vosk::TavCodecID(codec);
    default:
        return vosk::TAV_CODEC_G711A;
    }
}
