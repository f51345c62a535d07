#include "UserDataBoxes.h"

#include "PackerError.h"

namespace mp4 {
namespace {

constexpr uint8_t uuidTail[] = {0x21, 0xD2, 0x4F, 0xCE, 0xBB, 0x88, 0x69, 0x5C, 0xFA, 0xC9, 0xC7, 0x40};

void writeCamera(BoxWriter &out, const CameraInfo &info)
{
    out.text("CAMI").u16(uint16_t(info.width)).u16(uint16_t(info.height));
}

// Two frames at 90000 ticks a second: 30 frames a second give 6000, and an unknown rate gives 0.
uint32_t ticksOfTwoFrames(const CameraInfo &info)
{
    return info.frameRate > 0 ? uint32_t(90000 / info.frameRate * 2) : 0;
}

// Three letters of 5 bits, counted from a = 1: 21, 14 and 4.
constexpr uint16_t language = 0x55C4; // "und"

// `size` includes this header of 10 bytes.
void writeMetadataHeader(BoxWriter &out, size_t size, uint16_t type, uint16_t languageCode, uint16_t encoding)
{
    out.u16(uint16_t(size)).u32(type).u16(languageCode).u16(encoding);
}

// Writes one 16-bit unit for each char, so the callers can count on twice the length of the text.
void writeUtf16(BoxWriter &out, const std::string &text)
{
    for (const char character : text)
        out.u16(uint16_t(int8_t(character)));
}

} // namespace

int CCopyrightBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        out.u32(0).u16(0x7FFF);
        if (m_text.empty())
            out.u8(0);
        else
            out.text(m_text);
    });
    return 0;
}

int CUDTA_CAMERA::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        out.box(code("\xA9inf"), [&] { out.text("2006-00-01").u8(0).u8(0xFF); });
        // The size of the block, itself included: 4 bytes, 8 from writeCamera and six numbers of
        // 4.
        out.u32(36);
        writeCamera(out, m_info);
        out.u32(0x01030F00).u32(4).u32(ticksOfTwoFrames(m_info)).u32(180000).u32(0).u32(0x181);
    });
    return 0;
}

int CUDAT_STILLCAM::PackBoxData(BoxWriter &out)
{
    // Refused before anything is written, so no half box is left in the output.
    if (m_copyright.empty())
        return InvalidArgument;
    out.box(m_type, [&] {
        const std::string format = "Digital Camera";
        // The literal is split because the "f" would otherwise count as a digit of the hexadecimal
        // escape.
        out.box(code("\xA9"
                     "fmt"),
                [&] { out.u16(uint16_t(format.size())).u16(0).text(format); });
        // The padding to an even length is not part of the stated length: 7 characters are
        // followed by one zero byte.
        out.box(code("\xA9inf"),
                [&] { out.u16(uint16_t(m_copyright.size())).u16(0).text(m_copyright).zeros(m_copyright.size() % 2); });
        // As for the video camera, but with seven numbers: 4 + 8 + 28.
        out.u32(40);
        writeCamera(out, m_info);
        out.u32(0x01000064).u32(4).u32(ticksOfTwoFrames(m_info)).u32(180000).u32(7500000).u32(4500000).u32(1);
    });
    return 0;
}

int CUuidBox::PackBoxData(BoxWriter &out)
{
    // The only part that varies; the picture size and the sound are the same for every file.
    const uint32_t videoBitRate = isSlow ? 0x000EFC28 : 0x001DF851;
    out.box(m_type, [&] {
        // The name and the tail make up the 16 bytes of the identifier. The 3 counts the profiles
        // that follow.
        out.text("PROF").bytes(uuidTail, sizeof uuidTail).u32(0).u32(3);
        out.box(code("FPRF"), [&] { out.zeros(12); });
        out.box(code("APRF"),
                [&] { out.u32(0).u32(2).text("mp4a").u32(0x20F).u32(0).u32(64).u32(64).u32(24000).u32(2); });
        out.box(code("VPRF"), [&] {
            out.u32(0).u32(1).text("mp4v").u32(0x103).u32(0).u32(768).u32(768);
            out.u32(videoBitRate).u32(videoBitRate).u16(320).u16(240).u32(0x10001);
        });
    });
    return 0;
}

int CMovieUuidBox::PackBoxData(BoxWriter &out)
{
    static const std::string encoder = "Vosk MPEG-4 Encoder", date = "2006/03/10 13:16:04.";
    out.box(m_type, [&] {
        out.text("USMT").bytes(uuidTail, sizeof uuidTail);
        out.box(code("MTDT"), [&] {
            // The number of records below.
            out.u16(4);
            writeMetadataHeader(out, 12, 0xB, language, 0);
            out.u16(0x21C);
            // The header's 10 bytes, two for each character and two for the closing zero: 50 for
            // these 19 characters.
            writeMetadataHeader(out, 2 * encoder.size() + 12, 4, 0x15C7, 1);
            writeUtf16(out, encoder);
            out.u16(0);
            writeMetadataHeader(out, 2 * m_title.size() + 12, 1, 0x2A0E, 1);
            writeUtf16(out, m_title);
            out.u16(0);
            // The date has no closing zero, hence 10 rather than 12.
            writeMetadataHeader(out, 2 * date.size() + 10, 3, language, 1);
            writeUtf16(out, date);
        });
    });
    return 0;
}

int CTrackUuidBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        out.text("USMT").bytes(uuidTail, sizeof uuidTail);
        out.box(code("MTDT"), [&] {
            out.u16(1);
            // 10 bytes of header and two numbers of 4.
            writeMetadataHeader(out, 18, 0xA, language, 0);
            out.u32(1).u32(0);
        });
    });
    return 0;
}

} // namespace mp4
