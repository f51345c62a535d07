#pragma once

#include "CodecCapture.h"
#include "MediaData.h"
#include "MovieBoxes.h"
#include "SampleTables.h"

#include <optional>

namespace mp4 {

// The packer's times are doubles that count 100 ns.
constexpr double unitsPerSecond = 10000000;

// As many ticks of a timescale as `time` holds, at most what the file can tell.
uint32_t toTicks(double time, uint32_t timescale);

// A track: it stores its samples in the file and keeps their tables.
class CTrackBox final : public CContainerBox
{
public:
    CTrackBox(const BoxStyle &style, CMediaDataBox &media, bool dropsRepeatedSets)
        : CContainerBox(code("trak"), style), m_media(media), m_dropsRepeatedSets(dropsRepeatedSets)
    {
    }
    int InitBoxData(uint32_t handler, uint32_t entryType) override;
    void configure(const VideoParam &config, uint32_t timescale);
    void configure(const AudioParam &config, uint32_t timescale);

    // Each sample lasts until the next one. A failure leaves the track as it was.
    int AddSample(double decodingTime, double showingTime, bool isSync, const uint8_t *data, int length);

    // For samples that bring their duration.
    int AddSampleEx(double duration, double compositionOffset, bool isSync, const uint8_t *data, int length);

    bool isEmpty() const { return m_sampleCount == 0; }

    // Comes after the last sample.
    void finish();

    // A track without samples is left out: some players refuse files that have one.
    int PackBoxData(BoxWriter &out) override;

    // How long the track shows something, after finish.
    double span() const { return m_span; }
    double firstTime() const { return m_firstTime.value_or(0); }
    int frameRate() const;

    void setDurations(uint32_t emptyDuration, uint32_t mediaDuration, uint32_t trackDuration);
    void setHas64BitOffsets(bool has64Bits) { m_tables->offsets->has64Bits = has64Bits; }

    bool omitsLastDuration = false;

private:
    int store(const uint8_t *data, int length, bool isSync);
    uint32_t toDuration(double time);
    void combineFrames();

    CMediaDataBox &m_media;
    const bool m_dropsRepeatedSets;
    CTrackHeaderBox *m_header = nullptr;
    CEditBox *m_edits = nullptr;
    CMediaHeaderBox *m_mediaHeader = nullptr;
    CSampleTableBox *m_tables = nullptr;
    std::optional<CodecCapture> m_capture;
    AudioParam m_audio;

    int m_headerSize = 0; // of each AAC sample
    uint32_t m_sampleCount = 0;
    uint64_t m_byteCount = 0;
    double m_durations = 0; // their sum
    double m_span = 0;
    std::optional<double> m_firstTime;
    double m_lastDecodingTime = 0;
    double m_carry = 0; // the part of a tick that the last duration left over
    bool m_lastHasDuration = false;
};

} // namespace mp4
