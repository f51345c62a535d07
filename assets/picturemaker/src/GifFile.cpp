/*
 * Turns equally sized frames into the bytes of one GIF. The pixels are read twice: first to gather
 * a palette from all frames, then to map each pixel to its index, so the palette must be complete
 * before a frame is written. The indexes of a frame are compressed with LZW into codes of 9 to 12
 * bits, which are packed into bytes and cut into blocks.
 */
#include "GifFile.h"

#include <QHash>

namespace {

constexpr int colourBits = 8;
constexpr int colourCount = 1 << colourBits;
constexpr int transparentIndex = 0;

// Maps every pixel to one palette shared by all frames. When there are too many colours, similar ones are merged, in
// coarser steps until they fit.
class ColourTable
{
public:
    ColourTable(const QVector<QImage> &frames, const QColor &ground) : m_ground(ground.rgb())
    {
        // Each step drops one more low bit of the three channels: 0xff, 0xfe, 0xfc and so on. It
        // ends at 0xc0 at the latest, where only 4 * 4 * 4 = 64 colours are possible.
        while (!fill(frames))
            m_mask = (m_mask << 1) & 0xff;
    }

    int index(QRgb pixel) const { return qAlpha(pixel) < 32 ? transparentIndex : m_indexes.value(opaque(pixel)); }

    QByteArray bytes() const
    {
        QByteArray bytes(colourCount * 3, '\0');
        for (auto colour = m_indexes.begin(); colour != m_indexes.end(); ++colour) {
            bytes[colour.value() * 3] = char(qRed(colour.key()));
            bytes[colour.value() * 3 + 1] = char(qGreen(colour.key()));
            bytes[colour.value() * 3 + 2] = char(qBlue(colour.key()));
        }
        return bytes;
    }

private:
    bool fill(const QVector<QImage> &frames)
    {
        m_indexes.clear();
        for (const QImage &frame : frames) {
            for (int y = 0; y < frame.height(); ++y) {
                for (int x = 0; x < frame.width(); ++x) {
                    const QRgb pixel = frame.pixel(x, y);
                    // Numbers start at 1, because 0 is kept for transparent pixels. That leaves
                    // 255 colours, hence the strict comparison below.
                    if (qAlpha(pixel) >= 32 && !m_indexes.contains(opaque(pixel)))
                        m_indexes.insert(opaque(pixel), m_indexes.size() + 1);
                }
            }
        }
        return m_indexes.size() < colourCount;
    }

    QRgb opaque(QRgb pixel) const
    {
        // With alpha 128, black on a white ground gives (0 * 128 + 255 * 127) / 255 = 127, and 126
        // once the mask is 0xfe.
        const auto mixed = [&](int colour, int ground) {
            return ((colour * qAlpha(pixel) + ground * (255 - qAlpha(pixel))) / 255) & m_mask;
        };
        return qRgb(mixed(qRed(pixel), qRed(m_ground)), mixed(qGreen(pixel), qGreen(m_ground)),
                    mixed(qBlue(pixel), qBlue(m_ground)));
    }

    QHash<QRgb, int> m_indexes;
    QRgb m_ground;
    int m_mask = 0xff;
};

// Writes codes of growing width, lowest bit first, in the blocks of at most 255 bytes that the format wants.
class CodeStream
{
public:
    void write(int code, int width)
    {
        m_bits |= quint32(code) << m_count;
        for (m_count += width; m_count >= 8; m_count -= 8, m_bits >>= 8)
            m_bytes += char(m_bits & 0xff);
    }

    QByteArray blocks()
    {
        write(0, 7); // flushes the last bits
        QByteArray blocks;
        for (int start = 0; start < m_bytes.size(); start += 255) {
            const QByteArray block = m_bytes.mid(start, 255);
            blocks += char(block.size()) + block;
        }
        return blocks + '\0';
    }

private:
    QByteArray m_bytes;
    quint32 m_bits = 0;
    int m_count = 0;
};

// LZW: writes the code of the longest known sequence and learns that sequence plus the next index.
// The input 1 1 1 1 gives 256 (clear), 1, 258 (for 1 1), 1 and 257 (end). The input must not be
// empty.
QByteArray compressed(const QByteArray &indexes)
{
    constexpr int clear = colourCount;
    constexpr int end = clear + 1;
    constexpr int lastCode = 4095;

    CodeStream stream;
    QHash<int, int> codes; // of a known sequence and the index behind it
    int next = end + 1;
    int width = colourBits + 1;
    // `next` is compared before the new entry is added, since a decoder learns each entry one code
    // later. Widening at another moment would put it out of step.
    const auto write = [&](int code) {
        stream.write(code, width);
        if (next == 1 << width)
            ++width;
    };
    write(clear);
    int sequence = quint8(indexes[0]);
    for (int i = 1; i < indexes.size(); ++i) {
        const int index = quint8(indexes[i]);
        const int longer = sequence << colourBits | index;
        if (codes.contains(longer)) {
            sequence = codes.value(longer);
            continue;
        }
        write(sequence);
        sequence = index;
        codes.insert(longer, next++);
        // 4095 is the largest code of 12 bits, so the table starts afresh. The clear code still
        // goes out in the old width, and `sequence` becomes the first code of the new table.
        if (next > lastCode) {
            write(clear);
            codes.clear();
            next = end + 1;
            width = colourBits + 1;
        }
    }
    write(sequence);
    write(end);
    return stream.blocks();
}

QByteArray number(int value)
{
    return QByteArray(1, char(value & 0xff)) + char(value >> 8);
}

} // namespace

// `frames` must not be empty, and the size of the first is written for all of them.
QByteArray encodeGif(const QVector<QImage> &frames, int milliseconds, bool repeats, const QColor &ground)
{
    const ColourTable colours(frames, ground);
    const QByteArray size = number(frames[0].width()) + number(frames[0].height());
    QByteArray gif = "GIF89a" + size + char(0xf0 | (colourBits - 1)) + QByteArray(2, '\0') + colours.bytes();
    // The length is given because the string holds zero bytes. The loop count 0 means endless;
    // without this block the animation plays once.
    if (repeats)
        gif += QByteArray("\x21\xff\x0bNETSCAPE2.0\x03\x01\0\0\0", 19);
    for (const QImage &frame : frames) {
        QByteArray indexes;
        for (int y = 0; y < frame.height(); ++y) {
            for (int x = 0; x < frame.width(); ++x)
                indexes += char(colours.index(frame.pixel(x, y)));
        }
        // Each frame is cleared before the next, or the old one would show through transparent
        // pixels. The delay counts in hundredths of a second: 80 ms become 8.
        constexpr char clearAfterwardsAndTransparent = 0x09;
        gif += QByteArray("\x21\xf9\x04") + clearAfterwardsAndTransparent + number(milliseconds / 10) +
               char(transparentIndex) + '\0';
        gif += ',' + QByteArray(4, '\0') + size + '\0' + char(colourBits) + compressed(indexes);
    }
    return gif + ';';
}
