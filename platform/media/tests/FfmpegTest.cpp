/*
 * Tests the FFmpeg helpers with pictures made in memory. Two tests fill in or label raw frames,
 * then compare the colours after conversion for a JPEG and the matrix after a rotation. The third
 * gives a decoder nothing but a JPEG header, because the size stated there is enough to see
 * whether it accepts the picture.
 */
#include <PlatformMedia/Ffmpeg.h>

#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <vector>

namespace {

// The header of a JPEG file with one component, with enough behind it to be taken seriously.
std::vector<uint8_t> jpegHeader(int width, int height)
{
    // Sizes stand in the header with the high byte first, and the height before the width: 1920
    // becomes 7 and 128.
    const auto high = [](int value) { return uint8_t(value >> 8); };
    const auto low = [](int value) { return uint8_t(value); };
    std::vector<uint8_t> bytes = {0xFF,        0xD8,        0xFF,       0xC0, 0, 11,   8, high(height),
                                  low(height), high(width), low(width), 1,    1, 0x11, 0};
    bytes.resize(1 << 20);
    return bytes;
}

} // namespace

TEST(Ffmpeg, AJpegHasTheColoursOfAnHdFrame)
{
    // Both triples are the same red, about 200, 30, 30 in RGB, with the BT.709 matrix. The first
    // has limited range, where luma 73 means (73 - 16) * 255 / 219 = 66, and the second has full
    // range. A JPEG uses BT.601 in full range, so both must end as 81, 99, 213.
    for (const auto &[format, values] :
         {std::pair(AV_PIX_FMT_YUV420P, std::array{73, 111, 202}), {AV_PIX_FMT_YUVJ420P, {66, 109, 213}}}) {
        const auto frame = media::makeVideoFrame(format, 1920, 1080);
        frame->colorspace = AVCOL_SPC_BT709;
        for (int plane = 0; plane < 3; ++plane)
            std::memset(frame->data[plane], values[plane], size_t(frame->linesize[plane]) * (plane ? 540 : 1080));
        // The odd size checks the rounding: 641 columns of luma need 321 of chroma, and the last
        // one must be filled too.
        for (const auto &[width, height] : {std::pair(1920, 1080), {641, 361}}) {
            const auto image = media::convertForJpeg(*frame, width, height);
            ASSERT_TRUE(image);
            EXPECT_EQ(std::pair(image->width, image->height), std::pair(width, height));
            for (int plane = 0; plane < 3; ++plane) {
                const int lastColumn = (plane ? (width + 1) / 2 : width) - 1;
                for (const int x : {0, lastColumn})
                    EXPECT_NEAR(image->data[plane][image->linesize[plane] * 99 + x], (std::array{81, 99, 213}[plane]),
                                2)
                        << "format " << format << ", plane " << plane << ", width " << width << ", column " << x;
            }
        }
    }
}

TEST(Ffmpeg, ARotatedFrameKeepsItsMatrix)
{
    // Rotation turns 960x540 into 540x960. A matrix guessed from the new size could differ from
    // the one before, so the first case names none and the second names one.
    for (const auto &[height, colorspace] : {std::pair(540, AVCOL_SPC_UNSPECIFIED), {1080, AVCOL_SPC_SMPTE170M}}) {
        const auto frame = media::makeVideoFrame(AV_PIX_FMT_YUV420P, 960, height);
        frame->colorspace = colorspace;
        const auto rotated = media::rotateFrame(*frame, 90);
        ASSERT_TRUE(rotated);
        EXPECT_EQ(media::matrixOf(*rotated), media::matrixOf(*frame)) << height;
    }
}

TEST(Ffmpeg, DecodersRefuseLargerPicturesThanAnyCameraSends)
{
    const struct
    {
        // A decodedWidth of 0 means that the decoder refused the size. The limit lies between
        // about 36 and 134 million pixels.
        int width, height, decodedWidth;
    } cases[] = {{640, 480, 640}, {8192, 4352, 8192}, {16384, 8192, 0}};
    for (const auto &item : cases) {
        const AVCodec *codec = avcodec_find_decoder(AV_CODEC_ID_MJPEG);
        const media::Owned<AVCodecContext> decoder = media::makeContext(codec);
        ASSERT_EQ(avcodec_open2(decoder.get(), codec, nullptr), 0);
        const std::vector<uint8_t> bytes = jpegHeader(item.width, item.height);
        const media::Owned<AVPacket> packet = media::makePacket(bytes.data(), bytes.size());
        // The result is not checked, since there is no real picture behind the header. The width
        // tells what was accepted.
        avcodec_send_packet(decoder.get(), packet.get());
        EXPECT_EQ(decoder->width, item.decodedWidth) << item.width;
    }
}
