#pragma once

#include "PackerConfig.h"
#include "SampleDescription.h"

#include <PlatformMedia/AnnexB.h>

namespace mp4 {

// Takes out of a track's samples what belongs into its sample description, and brings H.264 and H.265 into the form
// that MP4 files store: the length of each unit in front of it instead of a start code.
class CodecCapture
{
public:
    CodecCapture(CSampleDescriptionBox &description, int options, bool dropsRepeatedSets)
        : m_description(description), m_options(options), m_dropsRepeatedSets(dropsRepeatedSets)
    {
    }

    // Reads the decoder's configuration. Returns how many bytes of the sample are headers that the file does not store.
    int CaptureFirstSample(const AudioParam &config, const uint8_t *data, int size);

    // `isSync` tells whether decoding can begin here. 0 or a PackerError.
    int ConvertAccessUnit(const uint8_t *data, int size, bool &isSync);

    // The last access unit. Empty when it held nothing but parameter sets.
    const ByteArray &converted() const { return m_converted; }

private:
    bool captureAvc(const media::NalUnit &unit, int type);
    bool captureHevc(const media::NalUnit &unit, int type);
    void takeSize(const media::NalUnit &sequenceSet);

    CSampleDescriptionBox &m_description;
    const int m_options; // of BoxStyle
    const bool m_dropsRepeatedSets;
    bool m_hasSize = false; // from a sequence parameter set
    ByteArray m_converted;
};

} // namespace mp4
