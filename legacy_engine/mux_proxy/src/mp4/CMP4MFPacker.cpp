/*
 * Builds an MP4 file from samples: Open writes the file type and starts the media, samples go to
 * their tracks, and Close writes the movie box that describes them. The movie lands behind the
 * media or, with FrontLayout, in room reserved ahead of them. SetFileType and EstimateHeaderSize
 * shape what Open writes, so they must come before it, and a track must be configured before its
 * first sample. The movie box owns the tracks; m_video and m_audio only point to them.
 */
#include "CMP4MFPacker.h"

#include <algorithm>

namespace mp4 {
namespace {

constexpr uint32_t defaultTimescale = 90000;
constexpr uint32_t longMovieTimescale = 1000;
constexpr uint32_t defaultFrontSize = 20 * 1024 * 1024;

// 0 for an unknown codec.
uint32_t entryTypeOf(const VideoParam &config)
{
    switch (config.dwCodec) {
    case VideoParam::Mpeg4:
        return code("mp4v");
    // Both kinds share one entry type; addTrack passes the difference on through the style.
    case VideoParam::H264:
    case VideoParam::H264MultiView:
        return code("avc1");
    case VideoParam::H263:
        return code("s263");
    case VideoParam::MotionJpeg:
        return code("jpeg");
    case VideoParam::H265:
        return code("hvc1");
    default:
        return 0;
    }
}

uint32_t entryTypeOf(const AudioParam &config)
{
    switch (config.dwCodec) {
    case AudioParam::Aac:
        return code("mp4a");
    case AudioParam::AmrNarrowBand:
        return code("samr");
    case AudioParam::Mp3:
        return code("mp3a");
    case AudioParam::ImaAdpcm:
        return imaAdpcm;
    case AudioParam::Uncompressed:
        return code("raw ");
    case AudioParam::G711U:
        return code("ulaw");
    case AudioParam::MsAdpcm:
        return msAdpcm;
    case AudioParam::PcmBigEndian:
        return code("twos");
    case AudioParam::PcmLittleEndian:
        return code("sowt");
    case AudioParam::G711A:
        return code("alaw");
    default:
        return 0;
    }
}

bool write(OutputFile &file, uint64_t position, const BoxWriter &boxes)
{
    return file.write(position, boxes.data().data(), boxes.data().size());
}

} // namespace

const char *GetPackerVersion()
{
    return "1.0.0.8308";
}

// m_style must be declared ahead of the boxes, which are built from it. AddChild inserts at the
// front, so the title box, added here, ends up behind all boxes added later.
CMP4MFPacker::CMP4MFPacker(bool isMsnv, std::string title, bool isFixedRate, int options)
    : m_style{isMsnv, options}
    , m_isFixedRate(isFixedRate)
    , m_media(m_file, !(options & BoxStyle::LocalTime))
    , m_fileType(m_style)
    , m_profile(m_style)
    , m_movie(m_style)
{
    if (isMsnv)
        m_movie.AddChild(std::make_unique<CMovieUuidBox>(m_style, std::move(title)));
}

int CMP4MFPacker::Open(const char *path)
{
    if (!path)
        return InvalidArgument;
    if (!m_file.create(path))
        return CreatingFailed;
    const int result = writeStart();
    if (result)
        m_file.close();
    return result;
}

int CMP4MFPacker::writeStart()
{
    BoxWriter boxes;
    m_fileType.PackBoxData(boxes);
    // Remembered so that writeMovie can overwrite the profile box that is written here.
    m_profilePosition = boxes.data().size();
    if (m_style.isMsnv)
        m_profile.PackBoxData(boxes);
    if (!write(m_file, 0, boxes))
        return FileTypeFailed;
    uint64_t position = boxes.data().size();
    if (m_style.options & BoxStyle::FrontLayout) {
        m_frontPosition = position;
        // From here on this is the room really reserved, and writeMovie checks the movie against
        // it, so it must not change while the file is open. With 28 bytes ahead and the default
        // size, the media begin at 20971548.
        m_frontSize = m_frontSize ? m_frontSize : defaultFrontSize;
        position += m_frontSize;
    }
    return m_media.open(position) ? 0 : MediaDataFailed;
}

template <typename Config>
int CMP4MFPacker::addTrack(CTrackBox **track, uint32_t handler, uint32_t entryType, const Config &config,
                           uint32_t timescale)
{
    BoxStyle style = m_style;
    // The handler is tested too, because audio codecs have numbers of their own that might equal
    // H264MultiView.
    style.isMultiView = handler == code("vide") && config.dwCodec == VideoParam::H264MultiView;
    const bool dropsRepeatedSets = m_isFixedRate || (m_style.options & BoxStyle::DropsRepeatedSets);
    auto added = std::make_unique<CTrackBox>(style, m_media, dropsRepeatedSets);
    // The track joins the movie only after this succeeds. On failure it is discarded and *track
    // keeps its value.
    if (const int result = added->InitBoxData(handler, entryType))
        return result;
    added->configure(config, timescale);
    *track = &m_movie.AddChild(std::move(added));
    return 0;
}

int CMP4MFPacker::SetVideoConfig(const VideoParam &config)
{
    const uint32_t entryType = entryTypeOf(config);
    if (!entryType)
        return InvalidArgument;
    // The interval counts ms: 40 gives 25 pictures and 25000 ticks a second, so that a picture
    // lasts 1000 ticks. Rates below one tick a second are raised to 1.
    const double frameRate = config.frameInterval > 0 ? 1000 / config.frameInterval : 0;
    if (m_isFixedRate || (m_style.options & BoxStyle::DropsRepeatedSets))
        m_videoTimescale = defaultTimescale;
    else if (m_style.options & BoxStyle::LocalTime)
        m_videoTimescale = 30000;
    else
        m_videoTimescale = frameRate > 0 ? std::max(uint32_t(frameRate * 1000), 1u) : defaultTimescale;
    // The track can have other ticks than the movie: SlicesOnly is one of the DropsRepeatedSets
    // bits, so the movie then counts 90000 a second and the track 30000.
    const uint32_t mediaTimescale = m_style.options & BoxStyle::SlicesOnly ? 30000 : m_videoTimescale;
    return addTrack(&m_video, code("vide"), entryType, config, mediaTimescale);
}

int CMP4MFPacker::SetAudioConfig(const AudioParam &config)
{
    const uint32_t entryType = entryTypeOf(config);
    if (!entryType)
        return InvalidArgument;
    m_audioTimescale = config.dwSampleRate > 0 ? uint32_t(config.dwSampleRate) : defaultTimescale;
    return addTrack(&m_audio, code("soun"), entryType, config, m_audioTimescale);
}

int CMP4MFPacker::SetAuxInfo(const AuxInfo *info)
{
    return info ? 0 : InvalidArgument;
}

int CMP4MFPacker::SetOmitLastDuration(bool omits)
{
    if (!m_video)
        return NoTrack;
    m_video->omitsLastDuration = omits;
    return 0;
}

int CMP4MFPacker::SetCopyright(const char *text, int length)
{
    if (!text || length < 1)
        return InvalidArgument;
    m_copyright.assign(text, size_t(length));
    return 0;
}

int CMP4MFPacker::SetFileType(uint32_t majorBrand, uint32_t minorVersion, const uint32_t *brands, int count)
{
    m_fileType.SetFileType(majorBrand, minorVersion, brands, count);
    return 0;
}

// The text of SetCopyright counts only if it was set before. A result of 0 makes Open reserve the
// default size.
int CMP4MFPacker::EstimateHeaderSize(unsigned duration, const VideoParam *video, const AudioParam *audio)
{
    constexpr unsigned longestRecording = 10800000;
    duration = duration ? duration : longestRecording;
    uint64_t size = m_copyright.size();
    if (video) {
        const auto frames = uint64_t(duration / (video->frameInterval > 0 ? video->frameInterval : 16.67));
        // A minute at 40 ms a picture has 1500 pictures: 42000 + 200 + 512 = 42712 bytes.
        size += 28 * frames + 4 * frames / 30 + 512;
    }
    if (audio) {
        const double rate = audio->dwSampleRate > 0 ? audio->dwSampleRate : 48000;
        const uint64_t bitRate = audio->averageRate > 0 ? uint64_t(audio->averageRate) : 192000;
        // Whole seconds times bytes a second: a minute at 192000 bits gives 60 * 24000 / 1000 =
        // 1440.
        const uint64_t kilobytes = duration / 1000 * (bitRate / 8) / 1000;
        const uint32_t type = entryTypeOf(*audio);
        // An AAC frame holds 1024 samples, so a minute at 48000 a second has 2812 whole frames.
        // With 24 to spare and 20 bytes each that makes 56720.
        if (type == code("mp4a"))
            size += (uint64_t(duration / (1024 / rate * 1000)) + 24) * 20;
        else if (type == code("mp3a") || type == code("samr"))
            size += 24 * kilobytes + 452 + (8 * kilobytes / 2 + 16);
        else
            size += 20 * kilobytes + 476;
    }
    m_frontSize = uint32_t(std::min<uint64_t>(size, INT32_MAX));
    return 0;
}

// Belongs after the track configuration and SetCopyright: the header is added last to be written
// first, and a track added later would come ahead of it.
void CMP4MFPacker::AddMovieHeader(const CameraInfo *camera, const CameraInfo *stillCamera)
{
    if (camera)
        m_movie.AddChild(std::make_unique<CUDTA_CAMERA>(m_style, *camera));
    if (stillCamera)
        m_movie.AddChild(std::make_unique<CUDAT_STILLCAM>(m_style, *stillCamera, m_copyright));
    m_movieHeader = &m_movie.AddChild(std::make_unique<CMovieHeaderBox>(m_style));
}

int CMP4MFPacker::WriteVideoSample(const uint8_t *data, int length, bool isSync, double showingTime,
                                   double decodingTime)
{
    return m_video ? m_video->AddSample(decodingTime, showingTime, isSync, data, length) : NoTrack;
}

int CMP4MFPacker::WriteVideoSampleEx(const uint8_t *data, int length, bool isSync, double duration,
                                     double compositionOffset)
{
    return m_video ? m_video->AddSampleEx(duration, compositionOffset, isSync, data, length) : NoTrack;
}

int CMP4MFPacker::WriteAudioSample(const uint8_t *data, int length, double time)
{
    // Sound is not reordered, so one time serves for decoding and showing.
    return m_audio ? m_audio->AddSample(time, time, false, data, length) : NoTrack;
}

// Closes the file even when finishing it failed. A failure to close replaces the earlier result.
int CMP4MFPacker::Close()
{
    if (!m_file.isOpen())
        return FileError;
    const int result = m_media.finish() ? writeMovie() : MediaDataFailed;
    return m_file.close() ? result : ClosingFailed;
}

int CMP4MFPacker::writeMovie()
{
    if ((!m_video || m_video->isEmpty()) && (!m_audio || m_audio->isEmpty()))
        return MovieFailed;
    // Must come before packing, as it sets the durations and offset sizes that the boxes write.
    placeTracks();
    BoxWriter movie;
    if (const int result = m_movie.PackBoxData(movie))
        return result == InvalidArgument ? MovieFailed : result;
    uint64_t end = m_media.end();
    uint64_t position = end;
    if (m_style.options & BoxStyle::FrontLayout) {
        const size_t size = movie.data().size();
        // The 8 bytes are the header of a free box that fills the rest of the room. With 1000
        // bytes reserved and a movie of 900, its size is 100 and it ends where the media begin.
        if (size + 8 > m_frontSize)
            return MovieFailed;
        position = m_frontPosition;
        movie.u32(uint32_t(m_frontSize - size)).text("free");
    } else {
        end += movie.data().size();
    }
    if (!write(m_file, position, movie))
        return MovieFailed;

    // Open wrote this box before there were samples. It is overwritten in place, so its length
    // must stay the same.
    if (m_style.isMsnv && m_video && m_video->frameRate() < 20) {
        m_profile.isSlow = true;
        BoxWriter profile;
        m_profile.PackBoxData(profile);
        if (!write(m_file, m_profilePosition, profile))
            return FileError;
    }
    if (m_copyright.empty())
        return 0;
    CUserDataBox userData(m_style);
    userData.AddChild(std::make_unique<CCopyrightBox>(m_style, m_copyright));
    BoxWriter copyright;
    userData.PackBoxData(copyright);
    return write(m_file, end, copyright) ? 0 : CopyrightFailed;
}

// Gives the movie and its tracks their place on a common time line.
void CMP4MFPacker::placeTracks()
{
    // Both tracks are finished before a span is read below. A last offset beyond 32 bits gives
    // both of them 64-bit offsets.
    for (CTrackBox *track : {m_video, m_audio}) {
        if (track) {
            track->finish();
            track->setHas64BitOffsets(m_media.lastOffset() > UINT32_MAX);
        }
    }
    const double videoSpan = m_video ? m_video->span() : 0, audioSpan = m_audio ? m_audio->span() : 0;
    // The longer track sets the movie's duration, unless one of the three MovieFollowsVideo bits
    // lets the video decide even when it is shorter.
    const bool followsVideo = m_video && (videoSpan >= audioSpan || (m_style.options & BoxStyle::MovieFollowsVideo));
    uint32_t timescale = followsVideo ? m_videoTimescale : m_audio ? m_audioTimescale : defaultTimescale;
    // Players show no more than what the movie's durations can tell: with 90000 ticks a second that is half a day.
    if (std::max(videoSpan, audioSpan) * timescale / unitsPerSecond > UINT32_MAX)
        timescale = longMovieTimescale;
    // Converted after the time scale is settled: 32 bits hold 47721 seconds at 90000 ticks, but
    // over 49 days at 1000.
    const uint32_t duration = toTicks(followsVideo ? videoSpan : audioSpan, timescale);
    if (m_movieHeader) {
        m_movieHeader->timescale = timescale;
        m_movieHeader->duration = duration;
    }
    if (m_video) {
        const uint32_t ticks = toTicks(videoSpan, timescale);
        m_video->setDurations(0, ticks, ticks);
    }
    if (m_audio) {
        // With LocalTime, sound in a movie that follows the video gets the movie's duration
        // instead of its own span.
        const uint32_t ticks =
            m_style.options & BoxStyle::LocalTime && followsVideo ? duration : toTicks(audioSpan, timescale);
        // Half a tick is added for rounding: at 1000 ticks a second, 5000 units of 100 ns.
        const uint32_t start = toTicks(m_audio->firstTime() + unitsPerSecond / timescale / 2, timescale);
        m_audio->setDurations(start, ticks, ticks);
    }
}

} // namespace mp4
