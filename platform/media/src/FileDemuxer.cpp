#include <PlatformMedia/FileDemuxer.h>

#include <PlatformMedia/AnnexB.h>
#include <PlatformMedia/Ffmpeg.h>
#include <PlatformMedia/RawDemuxer.h>

extern "C" {
#include <libavcodec/bsf.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
}

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>

namespace media {
namespace {

constexpr AVRational milliseconds{1, 1000};

// Raw files have no index: opening reads the file once, and seeking reads it from its start.
class RawFileDemuxer : public FileDemuxer
{
public:
    explicit RawFileDemuxer(std::ifstream file) : m_file(std::move(file))
    {
        while (const std::optional<Sample> sample = read()) {
            if (sample->kind == Sample::Audio && !m_audioFormat)
                m_audioFormat = sample->format;
            if (sample->kind != Sample::Video)
                continue;
            if (!m_videoFormat)
                m_videoFormat = sample->format;
            if (sample->isKey)
                m_keyFrameTimes.push_back(sample->time);
            m_duration = sample->end();
        }
        rewind();
    }

    std::optional<Sample> next() override
    {
        std::optional<Sample> sample = read();
        while (sample && sample->time < m_start)
            sample = read();
        return sample;
    }

    bool seek(int64_t time) override
    {
        const auto later = std::upper_bound(m_keyFrameTimes.begin(), m_keyFrameTimes.end(), time);
        m_start = later == m_keyFrameTimes.begin() ? 0 : later[-1];
        rewind();
        return true;
    }

private:
    void rewind()
    {
        m_file.clear();
        m_file.seekg(0);
        m_demuxer = RawDemuxer(RawDemuxer::RawFile);
    }

    std::optional<Sample> read()
    {
        for (;;) {
            if (std::optional<Sample> sample = m_demuxer.next())
                return sample;
            uint8_t block[32768];
            if (m_file.read(reinterpret_cast<char *>(block), sizeof block).gcount() == 0)
                return {};
            m_demuxer.append(block, m_file.gcount());
        }
    }

    std::ifstream m_file;
    RawDemuxer m_demuxer{RawDemuxer::RawFile};
    std::vector<int64_t> m_keyFrameTimes;
    int64_t m_start = 0;
};

class ContainerDemuxer : public FileDemuxer
{
public:
    explicit ContainerDemuxer(const std::string &path)
    {
        AVDictionary *options = nullptr;
        av_dict_set(&options, "protocol_whitelist", "file", 0); // a playlist must not reach the network
        const int result = avformat_open_input(&m_file, ("file:" + path).c_str(), nullptr, &options);
        av_dict_free(&options);
        if (result < 0 || avformat_find_stream_info(m_file, nullptr) < 0)
            return;

        openVideo();
        openAudio();
        if (m_file->start_time != AV_NOPTS_VALUE)
            m_origin = m_file->start_time / 1000;
        m_duration = std::max<int64_t>(0, m_file->duration / 1000);
    }

    ~ContainerDemuxer() override
    {
        av_bsf_free(&m_toAnnexB);
        avformat_close_input(&m_file);
    }

    std::optional<Sample> next() override
    {
        const Owned<AVPacket> packet(av_packet_alloc());
        for (; packet && av_read_frame(m_file, packet.get()) == 0; av_packet_unref(packet.get())) {
            const AVStream *stream = m_file->streams[packet->stream_index];
            const bool isVideo = stream == m_video;
            if ((!isVideo && stream != m_audio) || packet->size == 0 || (isVideo && !convertToAnnexB(*packet)))
                continue;

            Sample sample;
            sample.kind = isVideo ? Sample::Video : Sample::Audio;
            sample.isKey = isVideo && packet->flags & AV_PKT_FLAG_KEY;
            int64_t &nextTime = m_nextTime[isVideo];
            sample.time = packet->dts == AV_NOPTS_VALUE ? nextTime : toTime(packet->dts, *stream);
            sample.duration =
                std::clamp<int64_t>(av_rescale_q(packet->duration, stream->time_base, milliseconds), 1, 60000);
            sample.data = std::make_shared<Bytes>(packet->data, packet->data + packet->size);
            sample.format = isVideo ? m_videoFormat : m_audioFormat;
            nextTime = sample.end();
            return sample;
        }
        return {};
    }

    bool seek(int64_t time) override
    {
        const AVStream *stream = m_video ? m_video : m_audio;
        const int64_t target = av_rescale_q(time + m_origin, milliseconds, stream->time_base);
        if (av_seek_frame(m_file, stream->index, target, AVSEEK_FLAG_BACKWARD) < 0)
            return false;
        if (m_toAnnexB)
            av_bsf_flush(m_toAnnexB);
        m_nextTime[0] = m_nextTime[1] = time;
        return true;
    }

private:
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
        if (const uint8_t *matrix = av_stream_get_side_data(m_video, AV_PKT_DATA_DISPLAYMATRIX, nullptr))
            format.rotation =
                int(-std::lround(av_display_rotation_get(reinterpret_cast<const int32_t *>(matrix)) / 90) & 3) * 90;

        const char *filter = format.codec == Hevc ? "hevc_mp4toannexb" : "h264_mp4toannexb";
        if (format.codec != NoCodec && av_bsf_alloc(av_bsf_get_by_name(filter), &m_toAnnexB) == 0) {
            if (avcodec_parameters_copy(m_toAnnexB->par_in, parameters) < 0 || av_bsf_init(m_toAnnexB) < 0)
                av_bsf_free(&m_toAnnexB);
            else
                parameters = m_toAnnexB->par_out;
        }
        format.config =
            parameterSetsOf(format.codec, {parameters->extradata, parameters->extradata + parameters->extradata_size});
        m_videoFormat = std::make_shared<Format>(format);
    }

    void openAudio()
    {
        m_audio = findStream(AVMEDIA_TYPE_AUDIO);
        if (!m_audio)
            return;
        const AVCodecParameters &parameters = *m_audio->codecpar;
        Format format =
            makeAudioFormat(toCodecCode(parameters.codec_id), parameters.sample_rate, parameters.ch_layout.nb_channels);
        if (format.codec == Aac && parameters.extradata_size >= 2)
            format.config.assign(parameters.extradata, parameters.extradata + 2);
        m_audioFormat = std::make_shared<Format>(format);
    }

    bool convertToAnnexB(AVPacket &packet)
    {
        return !m_toAnnexB ||
               (av_bsf_send_packet(m_toAnnexB, &packet) == 0 && av_bsf_receive_packet(m_toAnnexB, &packet) == 0);
    }

    int64_t toTime(int64_t stamp, const AVStream &stream) const
    {
        constexpr int64_t limit = int64_t(1) << 48;
        const int64_t time = std::clamp(av_rescale_q(stamp, stream.time_base, milliseconds), -limit, limit);
        return std::max<int64_t>(0, time - m_origin);
    }

    AVFormatContext *m_file = nullptr;
    AVStream *m_video = nullptr, *m_audio = nullptr;
    AVBSFContext *m_toAnnexB = nullptr;
    int64_t m_origin = 0;
    int64_t m_nextTime[2] = {}; // audio, video: for packets without a time
};

} // namespace

std::unique_ptr<FileDemuxer> FileDemuxer::open(const std::string &path)
{
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error))
        return {};
    std::ifstream file(path, std::ios::binary);
    const int firstByte = file.peek();
    std::unique_ptr<FileDemuxer> demuxer;
    if (firstByte >= RawHeader::AudioFrame && firstByte <= RawHeader::Utc)
        demuxer = std::make_unique<RawFileDemuxer>(std::move(file));
    else
        demuxer = std::make_unique<ContainerDemuxer>(path);
    if (!demuxer->videoFormat() && !demuxer->audioFormat())
        return {};
    return demuxer;
}

} // namespace media
