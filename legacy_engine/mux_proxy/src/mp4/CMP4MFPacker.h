#pragma once

#include "CMFPacker.h"
#include "CTrackBox.h"
#include "UserDataBoxes.h"

namespace mp4 {

const char *GetPackerVersion();

// Writes an MP4 file. Samples go to the file as they arrive, the movie box follows at the end.
//
// The order of calls: EstimateHeaderSize and SetFileType when wanted, Open, SetAudioConfig, SetVideoConfig,
// AddMovieHeader, the samples in the order in which the file is to have them, Close.
class CMP4MFPacker final : public CMFPacker
{
public:
    // `options` are those of BoxStyle. With `isFixedRate`, video has 90000 ticks a second and parameter sets are
    // stored once.
    explicit CMP4MFPacker(bool isMsnv = false, std::string title = {}, bool isFixedRate = false, int options = 0);

    int Open(const char *path) override;
    int Close() override;
    int SetAuxInfo(const AuxInfo *info) override;
    int SetVideoConfig(const VideoParam &config) override;
    int SetAudioConfig(const AudioParam &config) override;
    int WriteVideoSample(const uint8_t *data, int length, bool isSync, double showingTime,
                         double decodingTime) override;
    int SetOmitLastDuration(bool omits) override;
    int WriteVideoSampleEx(const uint8_t *data, int length, bool isSync, double duration,
                           double compositionOffset) override;
    int WriteAudioSample(const uint8_t *data, int length, double time) override;
    int SetCopyright(const char *text, int length) override;
    int SetFileType(uint32_t majorBrand, uint32_t minorVersion, const uint32_t *brands, int count) override;
    // Counts with BoxStyle::FrontLayout only.
    int EstimateHeaderSize(unsigned duration, const VideoParam *video, const AudioParam *audio) override;

    // Whether Open has created the file, rather than emptied one that was there.
    bool hasNewFile() const { return m_file.isNew(); }

    void AddMovieHeader(const CameraInfo *camera = nullptr, const CameraInfo *stillCamera = nullptr);

private:
    template <typename Config>
    int addTrack(CTrackBox **track, uint32_t handler, uint32_t entryType, const Config &config, uint32_t timescale);
    int writeStart();
    int writeMovie();
    void placeTracks();

    const BoxStyle m_style;
    const bool m_isFixedRate;
    OutputFile m_file;
    CMediaDataBox m_media;
    CFileTypeBox m_fileType;
    CUuidBox m_profile; // for MSNV
    uint64_t m_profilePosition = 0;
    CMovieBox m_movie;
    CMovieHeaderBox *m_movieHeader = nullptr;
    CTrackBox *m_video = nullptr;
    CTrackBox *m_audio = nullptr;
    uint32_t m_videoTimescale = 0;
    uint32_t m_audioTimescale = 0;
    std::string m_copyright;

    uint64_t m_frontPosition = 0; // of the movie box with FrontLayout
    uint32_t m_frontSize = 0;
};

} // namespace mp4
