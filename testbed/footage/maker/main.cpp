// make-footage NAME FOLDER: renders and encodes the scene NAME, or with "sound" the audio clips.

#include "ClipFile.h"
#include "MarkCells.h"
#include "Renderer.h"
#include "Sound.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>

using namespace footage;

namespace {

void save(const Clip &clip, const std::string &path)
{
    if (!saveClip(clip, path))
        throw std::runtime_error(path + " cannot be written");
}

// Writes the bits of the mark as bright and dark cells along the bottom edge, lowest bit at the
// left. The cells grow with the frame by a whole factor; a frame narrower than mark::frameWidth
// would get a factor of 0 and no mark.
void drawMark(AVFrame &frame, Scene scene, int number)
{
    const int scale = frame.width / mark::frameWidth, cellWidth = mark::cellWidth * scale;
    const unsigned cells = mark::cells(unsigned(scene), number);
    for (int y = frame.height - mark::cellHeight * scale; y < frame.height; ++y) {
        for (int cell = 0; cell < mark::cellCount; ++cell)
            std::memset(frame.data[0] + y * frame.linesize[0] + cell * cellWidth,
                        cells >> cell & 1 ? mark::brightLuma : mark::darkLuma, cellWidth);
        // Colour planes have half the resolution, and 128 is neutral in them, so the cells come
        // out grey whatever was rendered beneath.
        for (const int plane : {1, 2})
            std::memset(frame.data[plane] + y / 2 * frame.linesize[plane], 128, mark::cellCount * cellWidth / 2);
    }
}

// Averages blocks of 2 by 2 in each plane, so `large` must be at least twice as wide and high as
// `small`. Rows are found through linesize, which may exceed the width.
void halve(const AVFrame &large, AVFrame &small)
{
    for (int plane = 0; plane < 3; ++plane) {
        const int shift = plane == 0 ? 0 : 1, width = small.width >> shift;
        for (int y = 0; y < small.height >> shift; ++y) {
            const uint8_t *upper = large.data[plane] + 2 * y * large.linesize[plane];
            const uint8_t *lower = upper + large.linesize[plane];
            uint8_t *row = small.data[plane] + y * small.linesize[plane];
            // Adding 2 rounds to nearest: 10, 10, 11 and 11 add up to 42 and give 11 instead of
            // 10.
            for (int x = 0; x < width; ++x)
                row[x] = uint8_t((upper[2 * x] + upper[2 * x + 1] + lower[2 * x] + lower[2 * x + 1] + 2) / 4);
        }
    }
}

void saveStill(AVFrame &frame, const std::string &path)
{
    const AVCodec *encoder = avcodec_find_encoder(AV_CODEC_ID_MJPEG);
    const Owned<AVCodecContext> context(avcodec_alloc_context3(encoder));
    context->width = frame.width;
    context->height = frame.height;
    context->pix_fmt = AV_PIX_FMT_YUV420P;
    context->strict_std_compliance = FF_COMPLIANCE_UNOFFICIAL; // for video levels
    context->time_base = {1, framesPerSecond};
    // Equal limits pin the quantiser, so the quality does not depend on a bit rate.
    context->qmin = context->qmax = 4;
    const Owned<AVPacket> packet(av_packet_alloc());
    // The steps run in order and stop at the first failure, so the file is opened only once there
    // is a picture. One MJPEG packet is a complete JPEG file.
    if (avcodec_open2(context.get(), encoder, nullptr) < 0 || avcodec_send_frame(context.get(), &frame) < 0 ||
        avcodec_receive_packet(context.get(), packet.get()) < 0 ||
        !std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char *>(packet->data), packet->size))
        throw std::runtime_error(path + " cannot be written");
}

// Renders each picture once, at high quality, and feeds it to all encoders. The order within a
// round matters: the mark has to be drawn before halving to appear in both sizes, and the still is
// taken from the finished small picture.
void makeScene(Scene scene, const std::string &folder)
{
    struct Output
    {
        Quality quality;
        VideoCodec codec;
        // Built from the two members above, which must stay declared before it, as members are
        // initialised in that order.
        VideoEncoder encoder{quality, codec};
    };
    std::vector<Output> outputs;
    for (const Quality quality : {Quality::Standard, Quality::High}) {
        outputs.push_back({quality, VideoCodec::H264});
        // H.265 costs several times as much as everything else together.
        if (scene == Scene::CarPark || scene == Scene::Yard)
            outputs.push_back({quality, VideoCodec::H265});
    }

    const SceneDescription description = describe(scene);
    Renderer renderer(description);
    const Owned<AVFrame> large = makeFrame(Quality::High), small = makeFrame(Quality::Standard);
    for (int number = 0; number < framesPerLoop; ++number) {
        // The phase stops one step short of 1, which would show the same moment as 0 and make the
        // loop stall for a frame.
        renderer.render(float(number) / framesPerLoop, *large);
        drawMark(*large, scene, number);
        halve(*large, *small);
        if (number == 0)
            saveStill(*small, folder + stillFileName(scene));
        for (Output &output : outputs)
            output.encoder.add(output.quality == Quality::High ? *large : *small);
    }
    // Files are written only after the last picture, when `finish` hands over the whole clip.
    for (Output &output : outputs)
        save(output.encoder.finish(), folder + fileName(scene, output.quality, output.codec));
}

// Creates the folder before looking at the name, so it exists even if the name turns out to be
// unknown. "sound" is tested first and therefore cannot serve as the name of a scene.
void make(const std::string &name, const std::string &folder)
{
    std::filesystem::create_directories(folder);
    if (name == "sound") {
        for (const AudioCodec codec : {AudioCodec::Aac, AudioCodec::G711A})
            save(makeSound(codec), folder + fileName(codec));
        return;
    }
    for (int scene = 0; scene < sceneCount; ++scene) {
        if (name == nameOf(Scene(scene)))
            return makeScene(Scene(scene), folder);
    }
    throw std::runtime_error("there is no scene " + name);
}

} // namespace

// Exits with 2 for wrong usage, 1 when making the footage fails and 0 otherwise.
int main(int argc, char **argv)
{
    if (argc != 3) {
        std::cerr << "usage: make-footage NAME FOLDER\n";
        return 2;
    }
    av_log_set_level(AV_LOG_ERROR);
    try {
        // The slash is needed because file names are simply appended to the folder.
        make(argv[1], std::string(argv[2]) + "/");
    } catch (const std::exception &problem) {
        std::cerr << "make-footage: " << problem.what() << '\n';
        return 1;
    }
}
