/*
 * Tests the clips by decoding them, scaling the pictures to a window's size and reading the mark
 * in each. marksOf does this work, and expectNumberedFrames compares its result with the expected
 * scene, numbers and key frames. The other tests check the large video's bit rate, the length of
 * the sound and a video file made with ffmpeg.
 */
#include <Footage/FrameMark.h>

#include "Encoder.h"

extern "C" {
#include <libswscale/swscale.h>
}

#include <gtest/gtest.h>

using namespace footage;

namespace {

// Decodes the clip and reads the mark of each frame as it would appear in a window of this size.
std::vector<std::optional<FrameMark>> marksOf(const Clip &clip, int width, int height)
{
    const AVCodec *codec =
        avcodec_find_decoder(clip.codec == MKBETAG('h', 'e', 'v', 'c') ? AV_CODEC_ID_HEVC : AV_CODEC_ID_H264);
    const Owned<AVCodecContext> decoder(avcodec_alloc_context3(codec));
    avcodec_open2(decoder.get(), codec, nullptr);
    const std::unique_ptr<SwsContext, void (*)(SwsContext *)> scaler(
        sws_getContext(clip.width, clip.height, AV_PIX_FMT_YUV420P, width, height, AV_PIX_FMT_BGRA, SWS_AREA, nullptr,
                       nullptr, nullptr),
        sws_freeContext);
    // Rows are 16 pixels longer than the picture, so readMark has to use the row size it is given
    // rather than the width.
    const int strides[4] = {(width + 16) * 4};
    std::vector<uint8_t> pixels(size_t(strides[0]) * height);
    uint8_t *const planes[4] = {pixels.data()};

    std::vector<std::optional<FrameMark>> marks;
    const Owned<AVFrame> decoded(av_frame_alloc());
    for (const Frame &frame : clip.frames) {
        const Owned<AVPacket> packet(av_packet_alloc());
        av_new_packet(packet.get(), int(frame.data.size()));
        frame.data.copy(reinterpret_cast<char *>(packet->data), frame.data.size());
        avcodec_send_packet(decoder.get(), packet.get());
        // Each packet should give its frame at once. The decoder is not drained at the end, so
        // frames that it holds back are missing from the result, and the callers' checks of the
        // count fail.
        if (avcodec_receive_frame(decoder.get(), decoded.get()) == 0) {
            sws_scale(scaler.get(), decoded->data, decoded->linesize, 0, clip.height, planes, strides);
            marks.push_back(readMark(pixels.data(), width, height, strides[0]));
        }
    }
    return marks;
}

void expectNumberedFrames(const Clip &clip, Scene scene, int width, int height)
{
    const auto marks = marksOf(clip, width, height);
    // Stops here on a wrong count, as the loop below would otherwise read past the end.
    ASSERT_EQ(marks.size(), size_t(framesPerLoop));
    for (int number = 0; number < framesPerLoop; ++number) {
        ASSERT_TRUE(marks[number]) << "scene " << int(scene) << ", frame " << number;
        EXPECT_EQ(marks[number]->number, number);
        EXPECT_EQ(marks[number]->scene, scene);
        EXPECT_EQ(clip.frames[number].isKey, number % framesPerGop == 0);
    }
}

} // namespace

TEST(Footage, EveryFrameShowsItsSceneAndNumberEvenInASmallWindow)
{
    // At width 160 a cell of the mark is only 2 pixels wide.
    for (int scene = 0; scene < sceneCount; ++scene)
        expectNumberedFrames(video(Scene(scene)), Scene(scene), 160, 90);
    // These windows differ from the video in shape too, so width and height are scaled by
    // different factors.
    expectNumberedFrames(video(Scene::Shop, Quality::High), Scene::Shop, 213, 131);
    expectNumberedFrames(video(Scene::Yard, Quality::High, VideoCodec::H265), Scene::Yard, 500, 400);
}

TEST(Footage, EncodesOtherScenesAsH265OnDemand)
{
    expectNumberedFrames(video(Scene::Till, Quality::Standard, VideoCodec::H265), Scene::Till, 320, 180);
}

TEST(Footage, LargeVideoIsLikeThatOfRealCameras)
{
    const Clip &clip = video(Scene::Entrance, Quality::FullHd);
    const auto marks = marksOf(clip, 480, 270);
    ASSERT_EQ(marks.size(), 200u);
    EXPECT_EQ(clip.duration, loopDuration);
    size_t bytes = 0;
    for (int i = 0; i < 200; ++i) {
        bytes += clip.frames[i].data.size();
        EXPECT_EQ(clip.frames[i].isKey, i % 50 == 0);
        ASSERT_TRUE(marks[i]) << i;
        // The large clip has 25 frames per second, made from a slower one. If that has 15, frame 2
        // at 80 ms shows number 2 * 15 / 25 = 1, which began at 66 ms.
        EXPECT_EQ(marks[i]->number, i * framesPerSecond / 25);
    }
    // Bytes times 8, divided by whole seconds. An enlarged picture without noise would need far
    // fewer bits.
    EXPECT_GT(bytes * 8 / (clip.duration / 1000), 1'500'000u) << "bits per second";
}

TEST(Footage, SoundIsAsLongAsTheVideo)
{
    for (const AudioCodec codec : {AudioCodec::Aac, AudioCodec::G711A}) {
        const Clip &clip = audio(codec);
        // The sound must fill the loop exactly, or it would drift from the video with each round.
        // The product assumes that all frames last as long as the first.
        EXPECT_EQ(clip.frames.size() * clip.frames[0].duration, loopDuration);
        // One millisecond into the second round belongs to that round's first frame, which begins
        // exactly at the loop's duration.
        EXPECT_EQ(clip.timeOf(clip.indexAt(loopDuration + 1)), loopDuration);
    }
}

TEST(Footage, TakesAVideoFileOfAnyFormat)
{
    const std::string path = std::string(getenv("HOME")) + "/own.avi";
    ASSERT_EQ(system(("ffmpeg -v error -f lavfi -i testsrc=d=2:r=25:s=320x240 " + path).c_str()), 0);
    const Clip *clip = videoFromFile(path);
    ASSERT_TRUE(clip);
    // 2 seconds at 25 frames per second are 50 pictures, of which 30 remain at 15 per second.
    EXPECT_EQ(marksOf(*clip, 160, 90).size(), 30u);
    // A file that cannot be opened gives a null pointer, not an exception.
    EXPECT_FALSE(videoFromFile(path + ".missing"));
}
