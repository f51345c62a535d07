#pragma once

#include "CodecBoxes.h"

namespace mp4 {

struct AudioEntry
{
    uint16_t channels = 0; // 0: not told here
    uint16_t sampleSize = 0;
    uint32_t sampleRate = 0; // 16.16
};

struct VideoEntry
{
    uint16_t width = 0;
    uint16_t height = 0;
};

// How the blocks of an ADPCM track are built.
struct AdpcmFormat
{
    uint16_t channels = 0;
    uint32_t sampleRate = 0;
    uint32_t bytesPerSecond = 0;
    uint16_t blockAlign = 0;
    uint16_t bitsPerSample = 0;
    uint16_t extraSize = 0;
    uint16_t samplesPerBlock = 0;
    std::vector<uint16_t> coefficients; // pairs; MS ADPCM only
};

// Describes the samples of a track: their type, their format, and what their decoder needs.
class CSampleDescriptionBox final : public CContainerBox
{
public:
    CSampleDescriptionBox(const BoxStyle &style, uint32_t entryType);
    int InitBoxData(uint32_t handler, uint32_t entryType) override;
    int PackBoxData(BoxWriter &out) override;

    uint32_t entryType() const { return m_entryType; }

    AudioEntry audio;
    VideoEntry video;
    AdpcmFormat adpcm;

    // The boxes that the type of entry has; the others are null.
    CESDBox *esds = nullptr;
    CAVCConfigurationBox *avcC = nullptr;
    CAVCConfigurationBox *mvcC = nullptr;
    CHEVCConfigurationBox *hvcC = nullptr;
    CAMRSpecificBox *damr = nullptr;

private:
    void writeAudioEntry(BoxWriter &out) const;
    void writeVideoEntry(BoxWriter &out) const;
    void writeAdpcmFormat(BoxWriter &out) const;

    const uint32_t m_entryType;
};

constexpr uint32_t imaAdpcm = code("ms\x00\x11");
constexpr uint32_t msAdpcm = code("ms\x00\x02");

} // namespace mp4
