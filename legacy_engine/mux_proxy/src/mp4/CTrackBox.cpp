/*
 * Builds one track. Each sample passes through store, which strips or converts it, appends it to
 * the media data and enters its place and size in the tables; AddSample or AddSampleEx then adds
 * its timing. InitBoxData has to come first, since it sets the pointers and the capture that the
 * rest uses untested, then configure, whose timescale turns times into ticks. After the last
 * sample, finish closes the open duration and fills the headers, and only then are the tables
 * ready to be packed.
 */
#include "CTrackBox.h"

#include "PackerError.h"
#include "UserDataBoxes.h"

#include <algorithm>
#include <cmath>

namespace mp4 {

// Half a second, 5000000 units, gives 45000 ticks at a timescale of 90000. Fractions are cut off,
// and a negative time becomes 0.
uint32_t toTicks(double time, uint32_t timescale)
{
    return uint32_t(std::clamp<double>(time * timescale / unitsPerSecond, 0, UINT32_MAX));
}

int CTrackBox::InitBoxData(uint32_t handler, uint32_t entryType)
{
    if (m_style.isMsnv)
        AddChild(std::make_unique<CTrackUuidBox>(m_style));
    const CMediaBox &media = AddChild(std::make_unique<CMediaBox>(m_style));
    m_edits = &AddChild(std::make_unique<CEditBox>(m_style));
    m_header = &AddChild(std::make_unique<CTrackHeaderBox>(m_style));
    // The media box adds its own children, "mdhd" among them, in its InitBoxData, so the lookups
    // below have to wait for this call.
    if (const int result = CContainerBox::InitBoxData(handler, entryType))
        return result;
    m_mediaHeader = static_cast<CMediaHeaderBox *>(media.FindChild(nullptr, code("mdhd")));
    m_tables = &media.sampleTable();
    // From chunk 1 on, each chunk holds one sample. This is why store adds an offset for each
    // sample; combineFrames replaces the entry for uncompressed sound.
    m_tables->chunks->AddEntry(1, 1);
    m_capture.emplace(*m_tables->description, m_style.options, m_dropsRepeatedSets);
    return 0;
}

void CTrackBox::configure(const VideoParam &config, uint32_t timescale)
{
    // The id also tells the kind of track: finish and combineFrames take 1 for video and 2 for
    // audio.
    m_header->trackId = 1;
    m_mediaHeader->timescale = timescale;
    m_tables->description->video = {uint16_t(config.dwWidth), uint16_t(config.dwHeight)};
}

void CTrackBox::configure(const AudioParam &config, uint32_t timescale)
{
    m_header->trackId = 2;
    m_mediaHeader->timescale = timescale;
    m_audio = config;

    CSampleDescriptionBox &description = *m_tables->description;
    const uint32_t type = description.entryType();
    const bool isG711 = type == code("ulaw") || type == code("alaw");
    // The box holds the rate as 16.16 fixed point: 8000 becomes 0x1F400000.
    description.audio.sampleRate = timescale << 16;
    description.audio.sampleSize = isG711 ? 8 : uint16_t(config.dwBitsPerSample);
    if (isG711 || type == code("raw ") || type == code("twos") || type == code("sowt"))
        description.audio.channels = uint16_t(config.dwChannels);
    if (type != imaAdpcm && type != msAdpcm)
        return;

    AdpcmFormat &format = description.adpcm;
    format.channels = uint16_t(config.dwChannels);
    format.sampleRate = uint32_t(config.dwSampleRate);
    format.bytesPerSecond = uint32_t(config.averageRate);
    format.blockAlign = uint16_t(config.blockAlign);
    format.bitsPerSample = uint16_t(config.dwBitsPerSample);
    format.extraSize = uint16_t(config.extraSize);
    // extraSize counts bytes, the array is indexed by elements. The first value is the number of
    // samples in a block; for msAdpcm the second is the number of coefficient pairs. With 16
    // values and 7 pairs, the 14 values behind the first two are copied; the minimum keeps a
    // larger pair count from reading past the end.
    const int extraCount = config.extraData ? config.extraSize / int(sizeof *config.extraData) : 0;
    if (extraCount > 0)
        format.samplesPerBlock = config.extraData[0];
    if (type == msAdpcm && extraCount > 1)
        format.coefficients.assign(config.extraData + 2,
                                   config.extraData + 2 + std::min(2 * config.extraData[1], extraCount - 2));
}

int CTrackBox::AddSample(double decodingTime, double showingTime, bool isSync, const uint8_t *data, int length)
{
    if (const int result = store(data, length, isSync))
        return result;

    // The tables change only when the sample is in the file: else all later ones would be shown at a wrong time.
    if (m_sampleCount > 1) {
        // The sample count includes the new sample, so what is measured here is the duration of
        // the one before it. A decoding time that runs backwards counts as 0.
        const double elapsed = std::max(decodingTime - m_lastDecodingTime, 0.0);
        // A sample from AddSampleEx already has its entry; a second one would shift all that
        // follow.
        if (!m_lastHasDuration)
            m_tables->durations->AddDuration(1, toDuration(elapsed));
        m_durations += elapsed;
    }
    m_lastDecodingTime = decodingTime;
    m_lastHasDuration = false;

    // A picture shown 400000 units after its decoding gets 3600 ticks at a timescale of 90000. The
    // offset may be negative.
    const auto offset = int32_t(std::lround((showingTime - decodingTime) * m_mediaHeader->timescale / unitsPerSecond));
    CCompositionOffsetBox &offsets = *m_tables->compositionOffsets;
    // The table stays empty as long as no sample needs an offset. When the third sample is the
    // first to need one, the two before it get zeros, because entries apply to samples in order.
    // From then on zeros are entered too.
    if (!m_style.isMsnv && m_tables->description->entryType() != code("jpeg") && (offset != 0 || !offsets.isEmpty())) {
        if (offsets.isEmpty() && m_sampleCount > 1)
            offsets.AddOffset(m_sampleCount - 1, 0);
        offsets.AddOffset(1, offset);
    }
    if (!m_firstTime)
        m_firstTime = showingTime;
    // Samples arrive in decoding order, so showing times can jump back; the maximum keeps the
    // latest one.
    m_span = std::max(m_span, showingTime - *m_firstTime);
    return 0;
}

int CTrackBox::AddSampleEx(double duration, double compositionOffset, bool isSync, const uint8_t *data, int length)
{
    if (const int result = store(data, length, isSync))
        return result;
    m_tables->durations->AddDuration(1, toDuration(duration));
    // Keeps the next AddSample and finish from adding another duration for this sample.
    m_lastHasDuration = true;
    if (!m_style.isMsnv && m_tables->description->entryType() != code("jpeg")) {
        const double offset = compositionOffset * m_mediaHeader->timescale / unitsPerSecond;
        m_tables->compositionOffsets->AddOffset(1, int32_t(std::lround(offset)));
    }
    m_durations += duration;
    // Here the span follows from the sum of the durations. No first time is recorded, so firstTime
    // stays 0 for a track filled only this way.
    m_span = m_durations + compositionOffset;
    return 0;
}

int CTrackBox::store(const uint8_t *data, int length, bool isSync)
{
    if (!data || length < 1)
        return InvalidArgument;
    const uint32_t type = m_tables->description->entryType();
    int headerSize = m_headerSize;
    // Runs again until a sample has been stored. An "mp4v" sample of headers alone leaves its
    // configuration behind and ends as EmptySample, and the next sample is again treated as the
    // first. Only "mp4a" keeps the header size for later samples.
    if (m_sampleCount == 0) {
        headerSize = m_capture->CaptureFirstSample(m_audio, data, length);
        m_headerSize = type == code("mp4a") ? headerSize : 0;
    }
    if (length <= headerSize)
        return EmptySample;
    const uint8_t *bytes = data + headerSize;
    size_t size = size_t(length - headerSize);
    if (type == code("avc1") || type == code("hvc1")) {
        // Takes the whole sample, as the header size is 0 for these types. It also replaces the
        // caller's isSync with what the units show.
        if (const int result = m_capture->ConvertAccessUnit(data, length, isSync))
            return result;
        bytes = m_capture->converted().data();
        size = m_capture->converted().size();
        if (size == 0)
            return EmptySample;
    }

    uint64_t offset = 0;
    if (!m_media.append(bytes, size, offset))
        return FileError;
    // Counts and tables change only after append has succeeded, so that they keep describing the
    // same samples. The increment comes before AddSync because sample numbers begin at 1.
    ++m_sampleCount;
    m_byteCount += size;
    m_tables->offsets->AddOffset(offset);
    m_tables->sizes->AddSize(uint32_t(size));
    const bool isLocalJpeg = type == code("jpeg") && (m_style.options & BoxStyle::LocalTime);
    if (isSync && m_tables->syncSamples && !isLocalJpeg)
        m_tables->syncSamples->AddSync(m_sampleCount);
    return 0;
}

// Rounds so that the sum of all durations stays exact.
uint32_t CTrackBox::toDuration(double time)
{
    // At a timescale of 1000, a duration of 333667 units is 33.3667 ticks: 33 are written and
    // 0.3667 is carried. The next one comes to 33.7334, so 34 are written and the carry is
    // -0.2666.
    const double exact = time * m_mediaHeader->timescale / unitsPerSecond + m_carry;
    const double rounded = std::clamp<double>(std::floor(exact + 0.5), 0, UINT32_MAX);
    m_carry = exact - rounded;
    return uint32_t(rounded);
}

int CTrackBox::frameRate() const
{
    return m_durations > 0 ? int(m_sampleCount * unitsPerSecond / m_durations) : 0;
}

void CTrackBox::finish()
{
    const uint32_t timescale = m_mediaHeader->timescale;
    if (m_sampleCount > 0 && !omitsLastDuration && !m_lastHasDuration) {
        constexpr double loneSampleDuration = unitsPerSecond / 25; // players do not show a picture without duration
        // Three samples at 0, 400000 and 800000 have two known durations with the sum 800000, so
        // the last sample gets their average, 400000.
        const double average = m_sampleCount > 1 ? m_durations / (m_sampleCount - 1) : loneSampleDuration;
        m_tables->durations->AddDuration(1, toDuration(average));
        m_durations += average;
        m_span += average;
    }
    // Needs the span with the last duration in it: 16000 bytes in one second give 128000 bits a
    // second.
    if (CESDBox *const esds = m_tables->description->esds; esds && m_span > 0)
        esds->averageBitRate = uint32_t(std::min<double>(m_byteCount * 8 * unitsPerSecond / m_span, UINT32_MAX));
    m_mediaHeader->duration = uint64_t(m_durations * timescale / unitsPerSecond);
    if (m_header->trackId == 1) {
        m_header->width = m_tables->description->video.width;
        m_header->height = m_tables->description->video.height;
    }
    combineFrames();
}

// Players expect a sample for each moment of uncompressed sound, not for each block that was recorded.
void CTrackBox::combineFrames()
{
    const uint32_t type = m_tables->description->entryType();
    if (m_header->trackId != 2 || type == code("mp4a") || type == code("mp3a") || type == code("samr"))
        return;
    const uint32_t framesPerBlock = std::max<uint32_t>(m_tables->description->adpcm.samplesPerBlock, 1);
    const uint32_t blockAlign = uint32_t(std::max(m_audio.blockAlign, 1));
    const std::vector<uint32_t> &sizes = m_tables->sizes->sizes();
    m_tables->chunks->clear();
    uint32_t frameCount = 0;
    for (size_t i = 0; i < sizes.size(); ++i) {
        // A recorded block of 1600 bytes with a blockAlign of 2 holds 800 frames, as
        // samplesPerBlock counts as at least 1. For ADPCM, 1024 bytes with a blockAlign of 256 and
        // 505 samples per block give 4 * 505 = 2020 frames.
        const uint32_t frames = sizes[i] / blockAlign * framesPerBlock;
        // Each recorded block remains a chunk, so the offsets stay valid. An entry applies until
        // the next one, so blocks of equal size share it.
        if (i == 0 || sizes[i] != sizes[i - 1])
            m_tables->chunks->AddEntry(uint32_t(i + 1), frames);
        frameCount += frames;
    }
    // Has to follow the loop, which reads the sizes through a reference into this table.
    m_tables->sizes->setUniform(1, frameCount);
    m_tables->durations->clear();
    m_tables->durations->AddDuration(frameCount, 1);
}

int CTrackBox::PackBoxData(BoxWriter &out)
{
    return isEmpty() ? 0 : CContainerBox::PackBoxData(out);
}

void CTrackBox::setDurations(uint32_t emptyDuration, uint32_t mediaDuration, uint32_t trackDuration)
{
    m_edits->emptyDuration = emptyDuration;
    m_edits->mediaDuration = mediaDuration;
    m_header->duration = trackDuration;
}

} // namespace mp4
