/*
 * Reads samples from recordings and playlists, with RawDemuxer for raw files and through
 * libavformat for the rest. FileDemuxer::open picks by the first byte and the name, and gives null
 * when no track is found. For libavformat, packets become samples in readSample and wait in the
 * queue m_read until placeFrames knows the times of the frames; next takes them from its front. A
 * seek repositions or reopens the file, clears that queue, and where needed reads ahead to the
 * right key frame. URLs and playlists get their bytes through an InputOpener, whose streams
 * StreamContext wraps for FFmpeg.
 */
#include <PlatformMedia/FileDemuxer.h>

#include "Playlist.h"

#include <PlatformMedia/AnnexB.h>
#include <PlatformMedia/Ffmpeg.h>
#include <PlatformMedia/RawDemuxer.h>

extern "C" {
#include <libavcodec/bsf.h>
#include <libavformat/avformat.h>
#include <libavutil/avstring.h>
#include <libavutil/display.h>
}

#include <algorithm>
#include <cmath>
#include <deque>
#include <filesystem>
#include <fstream>
#include <set>
#include <utility>

namespace media {
namespace {

constexpr AVRational milliseconds{1, 1000};

// Raw files have no index: opening reads the file once, and seeking reads it from its start.
class RawFileDemuxer : public FileDemuxer
{
public:
    RawFileDemuxer(std::ifstream file, const std::function<bool()> &isInterrupted)
        : m_file(std::move(file)), m_isInterrupted(isInterrupted)
    {
        // The first pass collects what a raw file does not list: the formats, the key frame times,
        // and the end of the last frame as the duration.
        while (const std::optional<Sample> sample = read()) {
            m_largestSize = std::max(m_largestSize, sample->data->size());
            if (sample->kind == Sample::Audio && !m_audioFormat)
                m_audioFormat = sample->format;
            if (sample->kind != Sample::Video)
                continue;
            if (!m_videoFormat)
                m_videoFormat = sample->format;
            if (sample->isKey)
                m_keyFrameTimes.push_back(sample->time);
            m_gapLength += sample->gap;
            m_duration = sample->end();
        }
        // A pass that was broken off has incomplete times, so the formats are dropped and
        // withTracks turns the demuxer into null.
        if (isInterrupted && isInterrupted())
            m_videoFormat = m_audioFormat = nullptr;
        rewind();
    }

    std::optional<Sample> next() override
    {
        // After a seek the file is parsed from its start again, and samples before the chosen key
        // frame are skipped here.
        std::optional<Sample> sample = read();
        while (sample && sample->time < m_start)
            sample = read();
        return sample;
    }

    bool seek(int64_t time) override
    {
        // The times must rise for this search. With key frames at 0, 2000 and 4000, a seek to 3000
        // finds 4000 as the later one and starts at 2000; a time before the first key frame starts
        // at 0.
        const auto later = std::upper_bound(m_keyFrameTimes.begin(), m_keyFrameTimes.end(), time);
        m_start = later == m_keyFrameTimes.begin() ? 0 : later[-1];
        rewind();
        return true;
    }

    std::shared_ptr<const Format> announcedAudio() const override { return m_demuxer->audioFormat(); }

private:
    void rewind()
    {
        // Reading to the end has set the fail bit, with which seekg would do nothing. The new
        // parser forgets the bytes that the old one still held.
        m_file.clear();
        m_file.seekg(0);
        m_demuxer.emplace(RawDemuxer::RawFile);
    }

    std::optional<Sample> read()
    {
        for (;;) {
            if (std::optional<Sample> sample = m_demuxer->next())
                return sample;
            uint8_t block[32768];
            if (m_isInterrupted && m_isInterrupted())
                return {};
            // A short last block sets the fail bit, but gcount still tells how much came. End,
            // read error and interruption look the same to the caller.
            if (m_file.read(reinterpret_cast<char *>(block), sizeof block).gcount() == 0)
                return {};
            m_demuxer->append(block, m_file.gcount());
        }
    }

    std::ifstream m_file;
    const std::function<bool()> m_isInterrupted;
    std::optional<RawDemuxer> m_demuxer{RawDemuxer::RawFile};
    std::vector<int64_t> m_keyFrameTimes;
    int64_t m_start = 0;
};

// Lets FFmpeg read an InputStream.
class StreamContext
{
public:
    // The context takes over the stream once it is made; otherwise the unique_ptr deletes the
    // stream and the buffer is freed here. A null stream gives null.
    static AVIOContext *make(std::unique_ptr<InputStream> stream)
    {
        auto *buffer = stream ? static_cast<uint8_t *>(av_malloc(bufferSize)) : nullptr;
        AVIOContext *context =
            buffer ? avio_alloc_context(buffer, bufferSize, 0, stream.get(), read, nullptr, seek) : nullptr;
        if (context) {
            context->seekable = stream->isSeekable() ? AVIO_SEEKABLE_NORMAL : 0;
            stream.release();
        } else {
            av_free(buffer);
        }
        return context;
    }

    static void free(AVIOContext *context)
    {
        if (!context)
            return;
        delete static_cast<InputStream *>(context->opaque);
        // FFmpeg may have replaced the buffer that make allocated, so the one now in the context
        // is freed.
        av_freep(&context->buffer);
        avio_context_free(&context);
    }

private:
    static constexpr int bufferSize = 32768;

    static int read(void *stream, uint8_t *buffer, int capacity)
    {
        const int size = static_cast<InputStream *>(stream)->read(buffer, capacity);
        // FFmpeg wants an error code at the end of the data, not 0.
        return size > 0 ? size : size == 0 ? AVERROR_EOF : AVERROR(EIO);
    }

    static int64_t seek(void *opaque, int64_t position, int whence)
    {
        auto *stream = static_cast<InputStream *>(opaque);
        const int64_t size = whence == SEEK_SET ? 0 : stream->size();
        // AVSEEK_SIZE asks for the length and moves nothing; a negative size means that it is
        // unknown. Apart from this, only absolute positions are served.
        if (whence == AVSEEK_SIZE)
            return size < 0 ? AVERROR(ENOSYS) : size;
        return whence == SEEK_SET && stream->seek(position) ? position : AVERROR(EIO);
    }
};

// FFmpeg's callbacks hold `this`, so the object must stay at its address, and an InputOpener
// passed by reference must outlive it. m_read keeps the order of reading, so sound behind a frame
// without a time waits with it.
class ContainerDemuxer : public FileDemuxer
{
public:
    explicit ContainerDemuxer(const std::string &path)
    {
        AVDictionary *options = nullptr;
        av_dict_set(&options, "protocol_whitelist", "file", 0); // a playlist must not reach the network
        // With the prefix, a path that contains a colon is not taken for the name of a protocol.
        open("file:" + path, nullptr, &options);
    }

    ContainerDemuxer(const std::string &url, InputOpener &opener) : m_opener(&opener), m_url(url)
    {
        keepUrlsOutOfLog();
        openUrl();
    }

    ContainerDemuxer(const std::string &url, std::unique_ptr<InputOpener> opener) : ContainerDemuxer(url, *opener)
    {
        // The opener itself does not move, so m_opener stays valid. The destructor closes the
        // streams before this member is destroyed.
        m_ownOpener = std::move(opener);
    }

    ~ContainerDemuxer() override { close(); }

    std::optional<Sample> next() override
    {
        for (;;) {
            // At the end of the file readSample gives the waiting frames their times, so the loop
            // can stop and the rest is still handed out.
            while (m_read.empty() || m_read.front().time == notPlaced) {
                if (!readSample())
                    break;
            }
            if (m_read.empty())
                return {};
            Sample sample = std::move(m_read.front());
            m_read.pop_front();
            if (sample.kind == Sample::Video || sample.end() > m_soundStart)
                return sample;
        }
    }

    // The stream of a playlist is its text.
    bool isSeekable() const override { return !m_stream || m_isPlaylist || m_stream->seekable; }

    bool seek(int64_t time) override
    {
        if (!isSeekable())
            return false;
        if (m_hasTimeLines) { // only the playlist tells which segment belongs to the time
            if (!seekFile(time))
                return false;
            if (m_video)
                readToKeyFrame(time);
            return true;
        }
        // Without an index FFmpeg finds any frame, and in a playlist the key frame that follows. So this looks for the
        // right one from some way back.
        const bool hasIndex = m_file && !(m_file->iformat->flags & AVFMT_TS_DISCONT);
        constexpr int64_t usualDistance = 2000; // of key frames
        // A seek to 5000 without an index tries 3000, then 1000, then a point at or before the
        // start; there it takes what comes, even without a key frame. With an index one try is
        // enough, as FFmpeg knows the key frames itself.
        for (int64_t distance = hasIndex ? 0 : usualDistance;; distance *= 2) {
            // A playlist knows no time before its start. Elsewhere the first frames may be decoded earlier.
            if (!seekFile(m_isPlaylist ? std::max<int64_t>(0, time - distance) : time - distance))
                return false;
            if (hasIndex || !m_video || readToKeyFrame(time) || distance >= time)
                return true;
        }
    }

private:
    // Placed times are 0 or more, so -1 cannot be mistaken for one.
    static constexpr int64_t notPlaced = -1;
    static constexpr size_t longestReordering = 16; // of both codecs
    static constexpr int maxSoundAhead = 500;       // it may go on after the last frame

    void openUrl()
    {
        m_file = avformat_alloc_context();
        // m_stream keeps its own pointer because FFmpeg does not close a stream that the caller
        // supplied.
        if (!m_file || !(m_stream = m_file->pb = openStream(m_url)))
            return;
        m_file->opaque = m_file->interrupt_callback.opaque = this;
        m_file->interrupt_callback.callback = [](void *self) {
            return int(static_cast<ContainerDemuxer *>(self)->m_opener->isInterrupted());
        };
        m_file->io_open = [](AVFormatContext *file, AVIOContext **context, const char *nested, int, AVDictionary **) {
            *context = static_cast<ContainerDemuxer *>(file->opaque)->openStream(nested);
            return *context ? 0 : AVERROR(EIO);
        };
        // The counterpart of io_open: FFmpeg's own closing would not delete the InputStream behind
        // the context.
        m_file->io_close2 = [](AVFormatContext *, AVIOContext *context) {
            StreamContext::free(context);
            return 0;
        };

        AVDictionary *options = nullptr;
        if (m_isPlaylist) // these two would expect FFmpeg's own connections
            av_dict_parse_string(&options, "http_persistent=0:http_multiple=0", "=", ":", 0);
        open(m_url, m_isPlaylist ? av_find_input_format("hls") : nullptr, &options);
    }

    AVIOContext *openStream(const std::string &url)
    {
        std::unique_ptr<InputStream> stream = m_opener->open(url);
        if (stream && (isPlaylist(url) || beginsPlaylist(*stream))) {
            m_isPlaylist = true; // only playlists refer to others
            const std::optional<std::string> playlist = readPlaylist(*stream);
            // The flags stay set once a playlist has raised them, because seekFile must know them
            // before the text is read anew.
            m_hasFragments |= playlist && hasFragments(*playlist);
            m_hasTimeLines |= playlist && hasTimeLines(*playlist);
            const bool isCut = m_hasFragments || m_hasTimeLines;
            stream = playlist ? makeStream(isCut ? playlistFrom(*playlist, m_skippedTime, m_firstSegment) : *playlist)
                              : nullptr;
        }
        return StreamContext::make(std::move(stream));
    }

    void close()
    {
        av_bsf_free(&m_toAnnexB);
        // The file goes before its stream, since closing it ends the nested streams through
        // io_close2 and may still use this one. m_video and m_audio point into the file and must
        // not outlive it.
        avformat_close_input(&m_file);
        StreamContext::free(std::exchange(m_stream, nullptr));
        m_video = m_audio = nullptr;
    }

    // Opens the playlist at a segment.
    bool openAgain(int64_t time)
    {
        // open overwrites both values with those of the shortened playlist.
        const int64_t origin = m_origin, duration = m_duration;
        close();
        m_skippedTime = time;
        openUrl();
        // With time lines the stamps of a segment may count anew. If the segment at 60000 has
        // stamps from 5000, m_origin becomes -55000 and toTime turns 5000 into 60000. Otherwise
        // the first origin still holds.
        m_origin = m_hasTimeLines ? m_origin - m_firstSegment : origin;
        m_duration = duration;
        return m_video || m_audio;
    }

    bool seekInFile(int64_t time)
    {
        const AVStream *stream = m_video ? m_video : m_audio;
        if (!stream)
            return false;
        const int64_t target = av_rescale_q(time + m_origin, milliseconds, stream->time_base);
        if (av_seek_frame(m_file, stream->index, target, AVSEEK_FLAG_BACKWARD) >= 0)
            return true;
        // The start of a playlist isn't found when sound has segments of its own and begins before the pictures.
        return m_isPlaylist && time == 0 && !(m_file->ctx_flags & AVFMTCTX_UNSEEKABLE) && openAgain(time);
    }

    bool seekFile(int64_t time)
    {
        if (!(m_hasFragments || m_hasTimeLines ? openAgain(time) : seekInFile(time)))
            return false;
        // What is reset from here on belongs to the old position. INT64_MIN keeps the first frame
        // after a seek from looking like a stream that begins anew.
        if (m_toAnnexB)
            av_bsf_flush(m_toAnnexB);
        m_nextTime[0] = m_nextTime[1] = time;
        m_read.clear();
        m_showingTimes.clear();
        m_decodingTime = INT64_MIN;
        m_lastFrameTime = m_soundStart = 0;
        return true;
    }

    // Drops what comes before the last key frame at or before `time`. False when there is no such key frame.
    bool readToKeyFrame(int64_t time)
    {
        bool isFound = false;
        int64_t lastTime = 0;
        for (size_t checked = 0;; ++checked) {
            while (checked == m_read.size() || m_read[checked].time == notPlaced) {
                if (!readSample())
                    return isFound;
            }
            const Sample &sample = m_read[checked];
            // A frame past the time ends the search, and so does a time that falls, as the stream
            // has then begun anew.
            if (sample.kind == Sample::Video &&
                (sample.time > time || sample.time < std::exchange(lastTime, sample.time)))
                return isFound;
            if (!sample.isKey)
                continue;
            m_soundStart = sample.time;
            // The key frame becomes entry 0 and the search goes on with entry 1, in case a later
            // one fits better. With key frames at 1000, 3000 and 5000, a search for 4000 ends with
            // the one at 3000 in front. `sample` is invalid after the erase.
            m_read.erase(m_read.begin(), m_read.begin() + ptrdiff_t(checked));
            checked = 0;
            isFound = true;
        }
    }

    void open(const std::string &url, const AVInputFormat *format, AVDictionary **options)
    {
        // On failure avformat_open_input frees the context and sets m_file to null.
        const int result = avformat_open_input(&m_file, url.c_str(), format, options);
        av_dict_free(options);
        if (result < 0 || findStreamInfo(m_file) < 0)
            return;

        openVideo();
        openAudio();
        if (m_file->start_time != AV_NOPTS_VALUE)
            m_origin = m_file->start_time / 1000;
        m_duration = std::max<int64_t>(0, m_file->duration / 1000);
        findLargestSize();
    }

    // Only an MP4 file that is not fragmented lists all its samples.
    void findLargestSize()
    {
        for (AVStream *stream : {m_video, m_audio}) {
            const int count = stream ? avformat_index_get_entries_count(stream) : 0;
            if (stream && (stream->nb_frames == 0 || count < stream->nb_frames)) {
                m_largestSize = 0;
                return;
            }
            for (int i = 0; i < count; ++i)
                m_largestSize = std::max<size_t>(m_largestSize, avformat_index_get_entry(stream, i)->size);
        }
        // The Annex B filter can put the parameter sets in front of a key frame, which makes it
        // larger than listed.
        if (m_videoFormat)
            m_largestSize += m_videoFormat->config.size();
    }

    // False at the end of the file.
    bool readSample()
    {
        if (!m_file)
            return false;
        const Owned<AVPacket> packet(av_packet_alloc());
        int result = 0;
        for (; packet && (result = av_read_frame(m_file, packet.get())) == 0; av_packet_unref(packet.get())) {
            const AVStream *stream = m_file->streams[packet->stream_index];
            const bool isVideo = stream == m_video;
            if ((!isVideo && stream != m_audio) || packet->size == 0 || (isVideo && !convertToAnnexB(*packet)))
                continue;

            Sample sample;
            sample.kind = isVideo ? Sample::Video : Sample::Audio;
            sample.isKey = isVideo && packet->flags & AV_PKT_FLAG_KEY;
            // An unknown duration is 0 and becomes 1 ms, so that a sample has some length.
            sample.duration =
                std::clamp<int64_t>(av_rescale_q(packet->duration, stream->time_base, milliseconds), 1, 60000);
            const int64_t stamp = isVideo && packet->pts != AV_NOPTS_VALUE ? packet->pts : packet->dts;
            int64_t &nextTime = m_nextTime[isVideo];
            // A packet without a stamp begins where the last one of its track ended.
            const int64_t time = stamp == AV_NOPTS_VALUE ? nextTime : toTime(stamp, *stream);
            nextTime = time + sample.duration;
            Bytes data(packet->data, packet->data + packet->size);
            if (!isVideo)
                simplifySound(data);
            else if (sample.isKey)
                updateVideoFormat(data);
            sample.data = std::make_shared<Bytes>(std::move(data));
            // updateVideoFormat has run by now, so a key frame already carries the format it
            // brings.
            sample.format = isVideo ? m_currentVideoFormat : m_audioFormat;
            sample.time = isVideo ? notPlaced : std::max<int64_t>(0, time);
            const int64_t decodingTime = packet->dts == AV_NOPTS_VALUE ? m_decodingTime : toTime(packet->dts, *stream);
            // Decoding times rise within a stream. When one falls, the frames still waiting get
            // their times before the new frame joins them, and m_lastFrameTime returns to 0 so
            // that times may start over.
            if (isVideo && decodingTime < m_decodingTime) { // the stream begins anew
                placeFrames(0);
                m_lastFrameTime = m_soundStart = 0;
            }
            m_read.push_back(std::move(sample));
            if (isVideo) {
                m_showingTimes.insert(time);
                m_decodingTime = decodingTime;
            }
            m_soundCount = isVideo ? 0 : m_soundCount + 1;
            // When 500 sound samples have come without a frame, the pictures may have ended, and
            // the waiting frames get their times without further reading.
            placeFrames(m_soundCount < maxSoundAhead ? longestReordering : 0);
            return true;
        }
        placeFrames(0);
        m_isDamaged = result == AVERROR_INVALIDDATA || isCutOff();
        return false;
    }

    // Frames come in the order of decoding. Each gets the next time at which one is shown: their times rise, and stay
    // in step with the sound whatever the frame rate. A frame that is still to come is shown after it is decoded. All
    // but `maxWaiting` frames get their time at once.
    void placeFrames(size_t maxWaiting)
    {
        auto frame = m_read.begin();
        // m_showingTimes holds one entry per frame without a time, so find_if finds one. Frames
        // read with the stamps 0, 120, 40, 80 and decoding times -80, -40, 0, 40 place 0 at the
        // third and 40 at the fourth; in reading order they end as 0, 40, 80, 120.
        while (!m_showingTimes.empty() &&
               (*m_showingTimes.begin() <= m_decodingTime || m_showingTimes.size() > maxWaiting)) {
            frame = std::find_if(frame, m_read.end(), [](const Sample &sample) { return sample.time == notPlaced; });
            frame->time = m_lastFrameTime = std::max(m_lastFrameTime, *m_showingTimes.begin());
            m_showingTimes.erase(m_showingTimes.begin());
        }
    }

    // An MP4 file lists its samples, and FFmpeg takes a missing one for its end.
    bool isCutOff() const
    {
        // FFmpeg calls this format by a list of names, mp4 among them. A size of 0 or less is
        // unknown and does not count as cut off.
        const int64_t size = av_match_name("mp4", m_file->iformat->name) ? avio_size(m_file->pb) : 0;
        const auto isMissing = [size](AVStream *stream) {
            const int count = stream ? avformat_index_get_entries_count(stream) : 0;
            const AVIndexEntry *last = count > 0 ? avformat_index_get_entry(stream, count - 1) : nullptr;
            // A last sample at 9000000 with 50000 bytes is missing from a file of 9020000 bytes.
            return last && last->pos + last->size > size;
        };
        return size > 0 && (isMissing(m_video) || isMissing(m_audio));
    }

    AVStream *findStream(AVMediaType type) const
    {
        const int index = av_find_best_stream(m_file, type, -1, -1, nullptr, 0);
        const bool isTrack = index >= 0 && !(m_file->streams[index]->disposition & AV_DISPOSITION_ATTACHED_PIC);
        return isTrack ? m_file->streams[index] : nullptr;
    }

    void openVideo()
    {
        m_video = findStream(AVMEDIA_TYPE_VIDEO);
        if (!m_video)
            return;
        const AVCodecParameters *parameters = m_video->codecpar;
        Format format;
        format.codec = toCodecCode(parameters->codec_id);
        format.width = parameters->width;
        format.height = parameters->height;
        if (const uint8_t *matrix = av_stream_get_side_data(m_video, AV_PKT_DATA_DISPLAYMATRIX, nullptr)) {
            const double angle = av_display_rotation_get(reinterpret_cast<const int32_t *>(matrix));
            // FFmpeg measures counterclockwise: 90 gives -1, which & 3 makes 3, so 270 clockwise.
            // A matrix without a usable rotation gives NaN and counts as 0.
            format.rotation = std::isfinite(angle) ? int(std::lround(-angle / 90) & 3) * 90 : 0;
        }

        const char *filter = format.codec == Hevc ? "hevc_mp4toannexb" : "h264_mp4toannexb";
        // par_in must be filled before av_bsf_init, and par_out is valid after it, with extradata
        // in Annex B form. Without a filter the packets stay as they are.
        if (format.codec != NoCodec && av_bsf_alloc(av_bsf_get_by_name(filter), &m_toAnnexB) == 0) {
            if (avcodec_parameters_copy(m_toAnnexB->par_in, parameters) < 0 || av_bsf_init(m_toAnnexB) < 0)
                av_bsf_free(&m_toAnnexB);
            else
                parameters = m_toAnnexB->par_out;
        }
        format.config =
            parameterSetsOf(format.codec, {parameters->extradata, parameters->extradata + parameters->extradata_size});
        m_videoFormat = m_currentVideoFormat = std::make_shared<Format>(format);
    }

    void openAudio()
    {
        m_audio = findStream(AVMEDIA_TYPE_AUDIO);
        if (!m_audio)
            return;
        const AVCodecParameters &parameters = *m_audio->codecpar;
        // simplifySound swaps the bytes, so big-endian samples can be announced as plain Pcm.
        const uint32_t codec = parameters.codec_id == AV_CODEC_ID_PCM_S16BE ? Pcm : toCodecCode(parameters.codec_id);
        Format format = makeAudioFormat(codec, parameters.sample_rate, parameters.ch_layout.nb_channels);
        if (format.codec == Aac && parameters.extradata_size >= 2) {
            const Bytes config(parameters.extradata, parameters.extradata + parameters.extradata_size);
            const std::optional<Format> described = parseAudioConfig(Aac, config);
            format.config = described ? described->config : Bytes(config.begin(), config.begin() + 2);
        }
        m_audioFormat = std::make_shared<Format>(format);
    }

    // The second byte tells the length of an ADTS header: FF F1 has no checksum and 7 bytes, FF F0
    // has one and 9. An odd last byte of PCM is not swapped.
    void simplifySound(Bytes &data) const
    {
        // A transport stream has an ADTS header in front of each AAC frame; a bare frame cannot begin like one.
        if (m_audioFormat->codec == Aac && data.size() > 9 && data[0] == 0xFF && (data[1] & 0xF6) == 0xF0)
            data.erase(data.begin(), data.begin() + (data[1] & 1 ? 7 : 9));
        if (m_audio->codecpar->codec_id == AV_CODEC_ID_PCM_S16BE) {
            for (size_t i = 1; i < data.size(); i += 2)
                std::swap(data[i - 1], data[i]);
        }
    }

    // The key frames of a stream may bring new parameter sets, and with them a new picture size.
    void updateVideoFormat(const Bytes &keyFrame)
    {
        Bytes sets = parameterSetsOf(m_videoFormat->codec, keyFrame);
        if (!m_toAnnexB || sets.empty())
            return;
        // The first sets are used only when the container gave none; later ones are compared with
        // those of the key frame before. A change makes a new Format, so samples already queued
        // keep theirs.
        if (m_parameterSets.empty() ? m_videoFormat->config.empty() : sets != m_parameterSets) {
            Format format = makeVideoFormat(m_videoFormat->codec, sets, keyFrame);
            format.rotation = m_videoFormat->rotation;
            m_currentVideoFormat = std::make_shared<Format>(std::move(format));
        }
        m_parameterSets = std::move(sets);
    }

    bool convertToAnnexB(AVPacket &packet)
    {
        // The filter takes the packet's data over and hands its output back in the same packet.
        return !m_toAnnexB ||
               (av_bsf_send_packet(m_toAnnexB, &packet) == 0 && av_bsf_receive_packet(m_toAnnexB, &packet) == 0);
    }

    int64_t toTime(int64_t stamp, const AVStream &stream) const
    {
        // 2^48 ms are some 8900 years. The limit keeps broken stamps from overflowing when the
        // origin is taken off or a duration added.
        constexpr int64_t limit = int64_t(1) << 48;
        return std::clamp(av_rescale_q(stamp, stream.time_base, milliseconds), -limit, limit) - m_origin;
    }

    std::unique_ptr<InputOpener> m_ownOpener;
    InputOpener *const m_opener = nullptr;
    const std::string m_url;
    bool m_isPlaylist = false;
    bool m_hasFragments = false, m_hasTimeLines = false; // see the functions of these names
    int64_t m_skippedTime = 0;                           // at the start of the playlist
    int64_t m_firstSegment = 0;                          // when it begins
    AVIOContext *m_stream = nullptr;
    AVFormatContext *m_file = nullptr;
    AVStream *m_video = nullptr, *m_audio = nullptr;
    AVBSFContext *m_toAnnexB = nullptr;
    std::shared_ptr<const Format> m_currentVideoFormat;
    Bytes m_parameterSets; // of the last key frame
    // The stamp, in milliseconds, that counts as time 0.
    int64_t m_origin = 0;
    int64_t m_nextTime[2] = {}; // audio, video: for packets without a time

    // What was read ahead: the time of a frame is only known when those that are shown before it have come.
    std::deque<Sample> m_read;
    std::multiset<int64_t> m_showingTimes;
    int64_t m_decodingTime = INT64_MIN; // of the last frame
    int64_t m_lastFrameTime = 0;
    int m_soundCount = 0;     // since the last frame
    int64_t m_soundStart = 0; // after a seek: the sound of a segment may come behind all of its frames
};

// The constructors report no failure; a file that could not be opened shows by having no formats.
std::unique_ptr<FileDemuxer> withTracks(std::unique_ptr<FileDemuxer> demuxer)
{
    return demuxer->videoFormat() || demuxer->audioFormat() ? std::move(demuxer) : nullptr;
}

} // namespace

std::unique_ptr<FileDemuxer> FileDemuxer::open(const std::string &path, const std::function<bool()> &isInterrupted)
{
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error))
        return {};
    std::ifstream file(path, std::ios::binary);
    // peek leaves the byte in the stream, so the raw parser still gets the file from its start.
    const int firstByte = file.peek();
    std::unique_ptr<FileDemuxer> demuxer;
    if (firstByte >= RawHeader::AudioFrame && firstByte <= RawHeader::Utc)
        demuxer = std::make_unique<RawFileDemuxer>(std::move(file), isInterrupted);
    else if (isPlaylist(path))
        demuxer = std::make_unique<ContainerDemuxer>("file:" + path, localFiles(isInterrupted));
    else
        demuxer = std::make_unique<ContainerDemuxer>(path);
    return withTracks(std::move(demuxer));
}

std::unique_ptr<FileDemuxer> FileDemuxer::open(const std::string &url, InputOpener &opener)
{
    return withTracks(std::make_unique<ContainerDemuxer>(url, opener));
}

} // namespace media
