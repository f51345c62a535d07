/*
 * Cuts H.264 and HEVC streams at their start codes and derives a video format from them. One pass
 * over the bytes yields units that point into the caller's buffer, so they last only as long as it
 * does. Collecting parameter sets builds on that pass. The picture size comes from FFmpeg's
 * parser, without decoding a frame.
 */
#include <PlatformMedia/AnnexB.h>

#include <PlatformMedia/Ffmpeg.h>

#include <cstring>

namespace media {

std::vector<NalUnit> splitNalUnits(const uint8_t *data, size_t size)
{
    const uint8_t *const end = data + size;
    // Four times as fast as a search for all three bytes.
    const auto findStartCode = [&](const uint8_t *from) {
        while (end - from >= 3) {
            const auto *last = static_cast<const uint8_t *>(memchr(from + 2, 1, end - from - 2));
            if (!last)
                break;
            if (last[-1] == 0 && last[-2] == 0)
                return last - 2;
            // The next search looks from `from + 2`, which is now the byte right after this 1.
            from = last - 1;
        }
        return end;
    };
    std::vector<NalUnit> units;
    for (const uint8_t *code = findStartCode(data); code != end;) {
        const uint8_t *const first = code + 3;
        const uint8_t *last = code = findStartCode(first);
        // In 00 00 00 01 65 80 00 00 00 01 41 the first unit starts at index 4 and the next code
        // is found at 7. Dropping the zero at 6 leaves 65 80.
        while (last > first && last[-1] == 0) // the first byte of a four-byte start code
            --last;
        if (last > first)
            units.push_back({first, size_t(last - first)});
    }
    return units;
}

void appendUnit(Bytes &stream, const NalUnit &unit)
{
    stream.insert(stream.end(), {0, 0, 0, 1});
    stream.insert(stream.end(), unit.data, unit.data + unit.size);
}

Bytes parameterSetsOf(uint32_t codec, const Bytes &frame)
{
    Bytes sets;
    for (const NalUnit &unit : splitNalUnits(frame.data(), frame.size())) {
        if (unit.isParameterSet(codec))
            appendUnit(sets, unit);
    }
    return sets;
}

Format makeVideoFormat(uint32_t codec, const Bytes &parameterSets, const Bytes &keyFrame)
{
    Format format;
    format.codec = codec;
    format.config = parameterSets;

    const AVCodecID id = toCodecId(codec);
    const Owned<AVCodecContext> context = makeContext(avcodec_find_decoder(id));
    const std::unique_ptr<AVCodecParserContext, void (*)(AVCodecParserContext *)> parser(av_parser_init(id),
                                                                                         av_parser_close);
    // The caller then gets the codec and the parameter sets with a size of 0 x 0.
    if (!context || !parser || (codec != H264 && codec != Hevc))
        return format;

    Bytes input = parameterSets;
    input.insert(input.end(), keyFrame.begin(), keyFrame.end());
    const int inputSize = int(input.size());
    // `inputSize` is taken before this, so the parser may read into the zeros but does not count
    // them as data.
    input.resize(input.size() + AV_INPUT_BUFFER_PADDING_SIZE);
    uint8_t *output = nullptr;
    int outputSize = 0;
    // The input is one whole picture. Without the flag the parser would look for the start of the
    // next one first.
    parser->flags |= PARSER_FLAG_COMPLETE_FRAMES;
    av_parser_parse2(parser.get(), context.get(), &output, &outputSize, input.data(), inputSize, 0, 0, 0);
    format.width = parser->width;
    format.height = parser->height;
    return format;
}

} // namespace media
