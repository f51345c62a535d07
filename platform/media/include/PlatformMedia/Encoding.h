#pragma once

#include <PlatformMedia/Ffmpeg.h>

#include <functional>
#include <string>

// What the users of FFmpeg's encoders share.
namespace media {

using PacketWriter = std::function<void(AVPacket &packet)>;

// Calls `write` for each packet that the encoder has ready. False after an error.
PLATFORMMEDIA_API bool receivePackets(AVCodecContext &encoder, const PacketWriter &write);

enum class JpegStep { FindEncoder, CreateContext, OpenEncoder, SendFrame, ReceivePacket };

// The JPEG file of a frame with the format AV_PIX_FMT_YUVJ420P. Empty after a failure; `failedStep` then says where it
// arose.
PLATFORMMEDIA_API std::string encodeJpeg(AVFrame &frame, JpegStep *failedStep = nullptr);

} // namespace media
