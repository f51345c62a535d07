/*
 * Decodes several clips at once, one thread for each, at the pace of the frames' own times, and
 * discards the pictures. decodeInRealTime starts the threads and returns when all of them have
 * decoded the given seconds of video.
 */
#include <Footage/BareDecoding.h>

#include <Footage/Footage.h>

extern "C" {
#include <libavcodec/avcodec.h>
}

#include <thread>

namespace footage {
namespace {

using Clock = std::chrono::steady_clock;

void decode(const Clip &clip, int seconds, Clock::time_point start)
{
    AVCodecContext *decoder = avcodec_alloc_context3(avcodec_find_decoder(AV_CODEC_ID_H264));
    avcodec_open2(decoder, nullptr, nullptr);
    AVPacket *packet = av_packet_alloc();
    AVFrame *frame = av_frame_alloc();
    for (int index = 0; index < seconds * framesPerSecond; ++index) {
        // The wait is for an absolute time, so the time spent decoding does not add up as delay: a
        // late thread does not sleep until it has caught up.
        std::this_thread::sleep_until(start + std::chrono::milliseconds(clip.timeOf(index)));
        const std::string &data = clip.frameAt(index).data;
        av_new_packet(packet, int(data.size()));
        data.copy(reinterpret_cast<char *>(packet->data), data.size());
        avcodec_send_packet(decoder, packet);
        avcodec_receive_frame(decoder, frame);
        av_packet_unref(packet);
    }
    av_frame_free(&frame);
    av_packet_free(&packet);
    avcodec_free_context(&decoder);
}

} // namespace

void decodeInRealTime(int clipCount, int seconds)
{
    std::vector<std::thread> threads;
    // video runs on the calling thread and returns a reference to a cached clip that is never
    // freed, so std::cref stays valid.
    for (int i = 0; i < clipCount; ++i)
        threads.emplace_back(decode, std::cref(video(Scene(i % sceneCount))), seconds,
                             Clock::now() + std::chrono::milliseconds(i));
    for (std::thread &thread : threads)
        thread.join();
}

} // namespace footage
