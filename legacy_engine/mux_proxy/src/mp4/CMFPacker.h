#pragma once

#include "PackerConfig.h"
#include "PackerError.h"

namespace mp4 {

// Writes a media file with a video track, an audio track or both. Times count 100 ns. Functions return 0 or a
// PackerError.
class CMFPacker
{
public:
    CMFPacker() = default;
    CMFPacker(const CMFPacker &) = delete;
    virtual ~CMFPacker() = default;

    virtual int Open(const char *path) = 0;
    // Finishes the file and closes it, also when something fails.
    virtual int Close() = 0;

    virtual int SetAuxInfo(const AuxInfo *info) = 0;
    virtual int SetVideoConfig(const VideoParam &config) = 0;
    virtual int SetAudioConfig(const AudioParam &config) = 0;

    virtual int WriteVideoSample(const uint8_t *data, int length, bool isSync, double showingTime,
                                 double decodingTime) = 0;
    // The last picture then counts as shown for no time.
    virtual int SetOmitLastDuration(bool omits) = 0;
    // For samples that bring their duration.
    virtual int WriteVideoSampleEx(const uint8_t *data, int length, bool isSync, double duration,
                                   double compositionOffset) = 0;
    virtual int WriteAudioSample(const uint8_t *data, int length, double time) = 0;

    // Formats without a place for these ignore them.
    virtual int SetCopyright(const char *, int) { return 0; }
    virtual int SetFileType(uint32_t /*majorBrand*/, uint32_t /*minorVersion*/, const uint32_t * /*brands*/, int)
    {
        return 0;
    }

    // How much room the file will need ahead of the media. The duration counts ms; a track that is null is not there.
    virtual int EstimateHeaderSize(unsigned duration, const VideoParam *video, const AudioParam *audio) = 0;
};

} // namespace mp4
