// Records half an hour of a camera's stream, through the library and with FFmpeg's own muxer.

#include <Footage/Footage.h>
#include <Holvane/Holvane.h>

#include <benchmark/benchmark.h>

extern "C" {
#include <libavformat/avformat.h>
}

#include <filesystem>
#include <unistd.h>

using namespace kesh;
using footage::Clip;

namespace {

// In ms: 30 * 60 * 1000.
constexpr uint32_t duration = 1800000;

const Clip &video()
{
    return footage::video(footage::Scene::Yard, footage::Quality::High);
}

const Clip &sound()
{
    return footage::audio(footage::AudioCodec::Aac);
}

// Calls `write` with each frame and its time.
template <typename Write>
void play(Write write)
{
    uint64_t videoIndex = 0, soundIndex = 0;
    for (;;) {
        // Merges both clips by time, with the picture first when the times are equal.
        const bool isVideo = video().timeOf(videoIndex) <= sound().timeOf(soundIndex);
        const Clip &clip = isVideo ? video() : sound();
        const uint64_t index = isVideo ? videoIndex++ : soundIndex++;
        // The chosen frame is the earlier of the two, so once it reaches the end, the other clip
        // has nothing left before the end either.
        if (clip.timeOf(index) >= duration)
            return;
        write(isVideo, clip.frameAt(index), uint32_t(clip.timeOf(index)));
    }
}

const uint8_t *bytesOf(const std::string &data)
{
    return reinterpret_cast<const uint8_t *>(data.data());
}

void recordThroughLibrary(const char *path)
{
    void *const recorder = KQ_mp4mux_proxy_init();
    // A copy of the record, whose function is then called directly, as a camera would do.
    const StreamDataCallback stream = *KQ_mp4mux_proxy_getcb(recorder);
    const auto push = [&](bool isVideo, const std::string &data, bool isKey, uint32_t time) {
        RecorderCBData packet{isVideo, bytesOf(data), uint32_t(data.size()), isKey, time, 0};
        stream.function(&packet, stream.user);
    };
    KQ_mp4mux_proxy_set_av_type(recorder, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
    KQ_mp4mux_proxy_setlibrary(recorder, path);
    // The library expects the parameter sets as the first packet and the audio configuration as
    // the second, before any media.
    push(true, video().config, false, 0);
    push(false, sound().config, false, 0);
    KQ_mp4mux_proxy_startrecord(recorder);
    play([&](bool isVideo, const footage::Frame &frame, uint32_t time) {
        push(isVideo, frame.data, frame.isKey, time);
    });
    KQ_mp4mux_proxy_stoprecord(recorder);
    KQ_mp4mux_proxy_uninit(recorder);
}

// The yardstick: the same frames, written by FFmpeg alone with as little around it as possible.
void recordPlainly(const char *path)
{
    AVFormatContext *file = nullptr;
    avformat_alloc_output_context2(&file, nullptr, "mp4", path);
    // The order of this list fixes the stream numbers: 0 for the pictures, 1 for the sound. The
    // packets below rely on it.
    for (const Clip *clip : {&video(), &sound()}) {
        AVCodecParameters &parameters = *avformat_new_stream(file, nullptr)->codecpar;
        const bool isVideo = clip == &video();
        parameters.codec_type = isVideo ? AVMEDIA_TYPE_VIDEO : AVMEDIA_TYPE_AUDIO;
        parameters.codec_id = isVideo ? AV_CODEC_ID_H264 : AV_CODEC_ID_AAC;
        parameters.width = clip->width;
        parameters.height = clip->height;
        parameters.sample_rate = isVideo ? 0 : 16000;
        parameters.frame_size = isVideo ? 0 : 1024;
        av_channel_layout_default(&parameters.ch_layout, isVideo ? 0 : 1);
        parameters.extradata_size = int(clip->config.size());
        // FFmpeg frees this buffer together with the stream, so it has to come from its own
        // allocator. The zeroed padding is there for parsers that read past the end.
        parameters.extradata = static_cast<uint8_t *>(av_mallocz(clip->config.size() + AV_INPUT_BUFFER_PADDING_SIZE));
        clip->config.copy(reinterpret_cast<char *>(parameters.extradata), clip->config.size());
    }
    avio_open(&file->pb, path, AVIO_FLAG_WRITE);
    if (avformat_write_header(file, nullptr) < 0)
        std::abort();
    AVPacket *packet = av_packet_alloc();
    play([&](bool isVideo, const footage::Frame &frame, uint32_t time) {
        av_new_packet(packet, int(frame.data.size()));
        frame.data.copy(reinterpret_cast<char *>(packet->data), frame.data.size());
        packet->stream_index = isVideo ? 0 : 1;
        // Each AAC frame counts as a key frame; of the pictures only the real ones do.
        packet->flags = frame.isKey || !isVideo ? AV_PKT_FLAG_KEY : 0;
        // Equal times are right only for streams whose pictures are stored in display order.
        packet->pts = packet->dts = time;
        packet->duration = frame.duration;
        // Writing the header may change a stream's time base, so it is read here and not assumed.
        // In a base of 1/16000, 64 ms become 1024.
        av_packet_rescale_ts(packet, {1, 1000}, file->streams[packet->stream_index]->time_base);
        // Takes over the packet's data and leaves the packet blank, so the next frame can reuse
        // it.
        av_interleaved_write_frame(file, packet);
    });
    av_packet_free(&packet);
    // Writes the index of the MP4, without which it cannot be played, so the file must still be
    // open.
    av_write_trailer(file);
    avio_closep(&file->pb);
    avformat_free_context(file);
}

void measure(benchmark::State &state, void (*record)(const char *path))
{
    // The process id keeps benchmarks that run at the same time from sharing a file.
    const std::string path = std::filesystem::temp_directory_path() / ("holvane-" + std::to_string(getpid()) + ".mp4");
    record(path.c_str()); // loads the clips and the libraries
    for (auto _ : state)
        record(path.c_str());
    // Each round overwrites the file, so this is the size of a single recording, in units of
    // 1000000 bytes.
    state.counters["MB"] = double(std::filesystem::file_size(path)) / 1000000;
    std::filesystem::remove(path);
}

BENCHMARK_CAPTURE(measure, plain, recordPlainly)->Name("record/plain")->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(measure, ours, recordThroughLibrary)
    ->Name("record/ours")
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);

} // namespace
