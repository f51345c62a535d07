#include "Portraits.h"

extern "C" {
#include <libavcodec/avcodec.h>
}

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <random>
#include <stdexcept>
#include <vector>

namespace testbed::portraits {

namespace {

struct Colour
{
    float red, green, blue;

    Colour(std::uint32_t rgb) : red(rgb >> 16), green(rgb >> 8 & 0xFF), blue(rgb & 0xFF) {}
    Colour(float red, float green, float blue) : red(red), green(green), blue(blue) {}

    Colour mixedWith(const Colour &other, float share) const
    {
        return {red + (other.red - red) * share, green + (other.green - green) * share,
                blue + (other.blue - blue) * share};
    }
    Colour darker(float share) const { return mixedWith(0x000000, share); }
};

// An image on which anti-aliased ellipses are drawn, in coordinates that setView() maps to pixels.
class Canvas
{
public:
    Canvas(int width, int height, Colour top, Colour bottom) : m_width(width), m_height(height)
    {
        for (int row = 0; row < height; ++row)
            m_pixels.insert(m_pixels.end(), width, top.mixedWith(bottom, float(row) / height));
    }

    // The origin lies at the top, `shift` pixels right of the middle.
    void setView(float scale, float shift)
    {
        m_scale = scale;
        m_originX = m_width / 2.f + shift;
    }

    // Only the part between `top` and `bottom` is drawn.
    void ellipse(float x, float y, float radiusX, float radiusY, Colour colour, float top = 0, float bottom = 1000)
    {
        const float centreX = m_originX + x * m_scale, centreY = y * m_scale;
        const float a = radiusX * m_scale, b = radiusY * m_scale;
        const int firstRow = std::max({0, int(centreY - b - 1), int(top * m_scale)});
        const int endRow = std::min({m_height, int(centreY + b + 2), int(bottom * m_scale)});
        const int firstColumn = std::max(0, int(centreX - a - 1)), endColumn = std::min(m_width, int(centreX + a + 2));
        for (int row = firstRow; row < endRow; ++row) {
            for (int column = firstColumn; column < endColumn; ++column) {
                const float u = (column - centreX) / a, v = (row - centreY) / b;
                const float slope = 2 * std::sqrt(u * u / (a * a) + v * v / (b * b)) + 1e-6f;
                const float distanceToEdge = (1 - u * u - v * v) / slope;
                Colour &pixel = m_pixels[row * m_width + column];
                pixel = pixel.mixedWith(colour, std::clamp(distanceToEdge + 0.5f, 0.f, 1.f));
            }
        }
    }

    void tint(Colour colour, float share)
    {
        for (Colour &pixel : m_pixels)
            pixel = pixel.mixedWith(colour, share);
    }

    std::string jpeg() const;

private:
    void copyTo(AVFrame &frame) const;

    int m_width, m_height;
    float m_scale = 1, m_originX = 0;
    std::vector<Colour> m_pixels;
};

void Canvas::copyTo(AVFrame &frame) const
{
    const auto byte = [](float value) { return std::uint8_t(std::clamp(value, 0.f, 255.f)); };
    for (int row = 0; row < m_height; ++row) {
        for (int column = 0; column < m_width; ++column) {
            const Colour &pixel = m_pixels[row * m_width + column];
            const float luma = 0.299f * pixel.red + 0.587f * pixel.green + 0.114f * pixel.blue;
            frame.data[0][row * frame.linesize[0] + column] = byte(luma);
            frame.data[1][row * frame.linesize[1] + column] = byte(128 + 0.564f * (pixel.blue - luma));
            frame.data[2][row * frame.linesize[2] + column] = byte(128 + 0.713f * (pixel.red - luma));
        }
    }
}

std::string Canvas::jpeg() const
{
    AVCodecContext *encoder = avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_MJPEG));
    AVFrame *frame = av_frame_alloc();
    AVPacket *packet = av_packet_alloc();
    frame->width = encoder->width = m_width;
    frame->height = encoder->height = m_height;
    frame->format = encoder->pix_fmt = AV_PIX_FMT_YUVJ444P;
    frame->quality = 2 * FF_QP2LAMBDA;
    encoder->flags |= AV_CODEC_FLAG_QSCALE;
    encoder->time_base = {1, 1};

    std::string file;
    if (avcodec_open2(encoder, nullptr, nullptr) == 0 && av_frame_get_buffer(frame, 0) == 0) {
        copyTo(*frame);
        if (avcodec_send_frame(encoder, frame) == 0 && avcodec_receive_packet(encoder, packet) == 0)
            file.assign(packet->data, packet->data + packet->size);
    }
    av_packet_free(&packet);
    av_frame_free(&frame);
    avcodec_free_context(&encoder);
    if (file.empty())
        throw std::runtime_error("FFmpeg cannot encode JPEG");
    return file;
}

template <std::size_t count>
Colour pick(std::mt19937 &random, const std::uint32_t (&colours)[count])
{
    return colours[random() % count];
}

// On an area of 300x400.
void drawPerson(Canvas &canvas, int face)
{
    enum Hairstyle { Short, Long, Bob, Bun, Bearded, HairstyleCount };
    std::mt19937 random(face);
    const Colour skin = pick(random, {0xF7D9C0, 0xF0C8A0, 0xE8B88E, 0xD19A6E, 0xA9714B, 0xF3D0B0});
    const Colour hair = pick(random, {0x23201F, 0x2E2622, 0x4A3325, 0x7A4E2D, 0xB9894A, 0x8E9094});
    const Colour clothes = pick(random, {0x3F6FA8, 0xB8503F, 0x3E7F68, 0x39404D, 0xD29B3C, 0x7D5A96, 0x5B93A6});
    const float width = 66 + random() % 11, smile = 5 + random() % 9, parting = random() % 2 ? 1 : -1;
    const bool hasGlasses = random() % 4 == 0;
    const int hairstyle = face % HairstyleCount;

    if (hairstyle == Long)
        canvas.ellipse(0, 215, width + 26, 150, hair);
    else if (hairstyle == Bob)
        canvas.ellipse(0, 180, width + 24, 116, hair, 0, 256);
    else if (hairstyle == Bun)
        canvas.ellipse(0, 62, 32, 28, hair);
    canvas.ellipse(0, 150, width + 9, 84, hair);
    canvas.ellipse(0, 420, 142, 128, clothes);
    canvas.ellipse(0, 298, 44, 40, clothes.mixedWith(0xFFFFFF, 0.7f), 292);
    canvas.ellipse(0, 272, 32, 54, skin.darker(0.12f));
    for (const float side : {-1, 1})
        canvas.ellipse(side * width, 184, 11, 18, skin.darker(0.06f));
    canvas.ellipse(0, 178, width, 92, skin);
    if (hairstyle == Bearded) {
        canvas.ellipse(0, 180, width + 1, 98, hair, 190);
        canvas.ellipse(0, 178, width - 5, 38, skin, 180);
        canvas.ellipse(0, 232, 27, 16, skin);
    }
    canvas.ellipse(parting * 16, 106, width - 16, 31, hair);
    canvas.ellipse(-parting * 42, 114, width - 44, 25, hair);

    for (const float side : {-1, 1}) {
        if (hasGlasses) {
            canvas.ellipse(side * 29, 178, 25, 20, 0x30343C);
            canvas.ellipse(side * 29, 178, 22, 17, skin.mixedWith(0xFFFFFF, 0.25f));
            canvas.ellipse(0, 174, 7, 2, 0x30343C);
        }
        canvas.ellipse(side * 29, 153, 16, 3.5, hair);
        canvas.ellipse(side * 29, 177, 12, 7.5, 0xFFFFFF);
        canvas.ellipse(side * 29, 177, 6.5, 7, 0x33261F);
        canvas.ellipse(side * 29 + 2, 174.5, 2, 2, 0xFFFFFF);
    }
    canvas.ellipse(0, 204, 10, 7, skin.darker(0.14f));
    canvas.ellipse(0, 200, 8, 7, skin);
    canvas.ellipse(0, 228, 20, smile, 0xA8483F, 228);
    canvas.ellipse(0, 228, 15, smile / 3, 0xFFFFFF, 228);
}

} // namespace

std::string photo(int face)
{
    std::mt19937 random(face + 1000);
    const Colour background = pick(random, {0xD6E6F5, 0xE4E9EE, 0xDDEDE4, 0xF3E8DA, 0xE6E0F2});
    Canvas canvas(300, 400, background, background.darker(0.08f));
    canvas.setView(1, 0);
    drawPerson(canvas, face);
    return canvas.jpeg();
}

std::string snapshot(int face, int sighting)
{
    std::mt19937 random(sighting);
    const Colour wall = pick(random, {0xB9B0A2, 0x8FA39A, 0xA7A9AD, 0xB59C80});
    Canvas canvas(180, 240, wall, wall.darker(0.4f));
    canvas.setView(0.62f + random() % 10 / 100.f, float(random() % 31) - 15);
    canvas.ellipse(-130, 60, 60, 140, wall.mixedWith(0xFFFFFF, 0.35f));
    drawPerson(canvas, face);
    canvas.tint(0x50584E, 0.2f);
    return canvas.jpeg();
}

std::string healthCode()
{
    constexpr int dots = 15, pitch = 14;
    std::mt19937 random;
    Canvas canvas(240, 240, 0xFFFFFF, 0xFFFFFF);
    canvas.setView(1, 0);
    for (int dot = 0; dot < dots * dots; ++dot) {
        if (random() % 5 < 3)
            canvas.ellipse((dot % dots - dots / 2) * pitch, 120 + (dot / dots - dots / 2) * pitch, 7, 7, 0xD9362B);
    }
    return canvas.jpeg();
}

} // namespace testbed::portraits
