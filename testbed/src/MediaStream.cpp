/*
 * Turns H.264 and AAC footage into FLV, MP4 or transport streams, written by libavformat straight
 * into an HTTP response, and makes the HLS playlists that point to pieces of video. mediaStream()
 * only prepares a reply; when the server calls its `stream`, sendMedia() takes frames of both
 * clips in the order of their times and passes them to a Muxer, whose output callback writes to
 * the body. Once the client has left, the failed write comes back through the muxer and ends the
 * loop.
 */
#include "MediaStream.h"

#include "Texts.h"

#include <Testbed/Protection.h>

extern "C" {
#include <libavformat/avformat.h>
}

#include <cstring>

namespace testbed {

namespace {

constexpr std::int64_t timeBeforeFault = 2000;

// Cameras leave the beginning of a slice readable.
constexpr size_t plainSliceBytes = 32;

std::vector<std::string> nalUnitsOf(const std::string &annexB)
{
    const std::string startCode("\0\0\1", 3);
    std::vector<std::string> units;
    for (size_t at = annexB.find(startCode); at != annexB.npos;) {
        const size_t start = at + startCode.size();
        at = annexB.find(startCode, start);
        std::string unit = annexB.substr(start, at - start);
        // A start code of four bytes is found by its last three, which leaves its first zero at
        // the end of the previous unit. So 00 00 01 67 42 00 00 00 01 68 gives 67 42 and 68.
        unit.erase(unit.find_last_not_of('\0') + 1);
        units.push_back(std::move(unit));
    }
    return units;
}

std::string avcConfiguration(const std::string &parameterSets)
{
    const std::vector<std::string> units = nalUnitsOf(parameterSets);
    const std::string &sps = units.at(0), &pps = units.at(1);
    // The decoder configuration that MP4 and FLV need. FF announces length prefixes of four bytes,
    // as writeVideo() makes them, and E1 a single SPS. The SPS has to be the first unit and the
    // PPS the second; with fewer units at() throws std::out_of_range.
    return "\1" + sps.substr(1, 3) + "\xFF\xE1" + bigEndian(sps.size(), 2) + sps + "\1" + bigEndian(pps.size(), 2) +
           pps;
}

// Writes H.264 and AAC into a response.
class Muxer
{
public:
    Muxer(Container container, const footage::Clip &video, const footage::Clip *audio, ResponseBody &body)
        : m_usesStartCodes(container == Container::TransportStream)
    {
        const char *name = m_usesStartCodes ? "mpegts" : container == Container::Flv ? "flv" : "mp4";
        avformat_alloc_output_context2(&m_output, nullptr, name, nullptr);
        constexpr int bufferSize = 32 * 1024;
        m_output->pb = avio_alloc_context(
            static_cast<uint8_t *>(av_malloc(bufferSize)), bufferSize, 1, &body, nullptr,
            [](void *target, uint8_t *data, int size) {
                return static_cast<ResponseBody *>(target)->write({data, data + size}) ? size : AVERROR(EPIPE);
            },
            nullptr);
        // Sends each packet on at once, so that live pictures don't wait for a full buffer.
        m_output->flush_packets = 1;

        AVCodecParameters &picture = addStream(AVMEDIA_TYPE_VIDEO, AV_CODEC_ID_H264,
                                               m_usesStartCodes ? video.config : avcConfiguration(video.config));
        picture.width = video.width;
        picture.height = video.height;
        m_output->streams[0]->avg_frame_rate = {int(video.frames.size() * 1000), int(video.duration)};
        if (audio) {
            AVCodecParameters &sound = addStream(AVMEDIA_TYPE_AUDIO, AV_CODEC_ID_AAC, audio->config);
            sound.sample_rate = 16000;
            sound.frame_size = 1024;
            av_channel_layout_default(&sound.ch_layout, 1);
        }
        AVDictionary *options = nullptr;
        // The output can't seek, so nothing may be filled in afterwards: FLV goes without duration
        // and size, and MP4 comes in fragments after an empty index. Options of another format
        // stay unused in the dictionary.
        av_dict_parse_string(&options, "flvflags=no_duration_filesize:movflags=frag_keyframe+empty_moov", "=", ":", 0);
        m_isOpen = avformat_write_header(m_output, &options) >= 0;
        av_dict_free(&options);
    }

    ~Muxer()
    {
        // A trailer is only allowed after a header that succeeded. The buffer is then freed
        // through the context, as libavformat may have replaced the first one.
        if (m_isOpen)
            av_write_trailer(m_output);
        av_freep(&m_output->pb->buffer);
        avio_context_free(&m_output->pb);
        avformat_free_context(m_output);
    }

    // Encrypts the slices for `protectedSerial`, unless that is empty. A length prefix counts the plain bytes.
    bool writeVideo(const footage::Frame &frame, std::int64_t time, const std::string &protectedSerial)
    {
        std::string data;
        for (std::string &unit : nalUnitsOf(frame.data)) {
            data += bigEndian(m_usesStartCodes ? 1 : unit.size(), 4);
            // Types 1 to 5 are slices, and parameter sets stay readable: 0x65 gives 5, a slice of
            // a key picture, and 0x67 gives 7, an SPS.
            const bool isSlice = (unit[0] & 31) <= 5;
            if (isSlice && !protectedSerial.empty() && unit.size() > plainSliceBytes)
                unit = unit.substr(0, plainSliceBytes) + encryptSegment(protectedSerial, unit.substr(plainSliceBytes));
            data += unit;
        }
        return write(0, {data, 0, frame.duration, frame.isKey}, time);
    }

    // The packet only borrows the bytes of `frame`, which is a copy that lives until the packet is
    // written. Times are converted from milliseconds to the unit of the stream: at 90 kHz, 40
    // becomes 3600.
    bool write(int stream, footage::Frame frame, std::int64_t time)
    {
        AVPacket *packet = av_packet_alloc();
        packet->data = reinterpret_cast<uint8_t *>(frame.data.data());
        packet->size = int(frame.data.size());
        packet->stream_index = stream;
        packet->pts = packet->dts = time;
        packet->duration = frame.duration;
        packet->flags = frame.isKey || stream > 0 ? AV_PKT_FLAG_KEY : 0;
        av_packet_rescale_ts(packet, {1, 1000}, m_output->streams[stream]->time_base);
        const bool isWritten = m_isOpen && av_write_frame(m_output, packet) >= 0;
        av_packet_free(&packet);
        return isWritten;
    }

private:
    AVCodecParameters &addStream(AVMediaType type, AVCodecID codec, const std::string &config)
    {
        AVCodecParameters &parameters = *avformat_new_stream(m_output, nullptr)->codecpar;
        parameters.codec_type = type;
        parameters.codec_id = codec;
        // Comes from libavutil's allocator because the format context frees it, and ends in the
        // zeroed padding that FFmpeg's parsers require.
        parameters.extradata = static_cast<uint8_t *>(av_mallocz(config.size() + AV_INPUT_BUFFER_PADDING_SIZE));
        parameters.extradata_size = int(config.size());
        std::memcpy(parameters.extradata, config.data(), config.size());
        return parameters;
    }

    const bool m_usesStartCodes;
    AVFormatContext *m_output = nullptr;
    bool m_isOpen = false;
};

// Waits as long as the stream is paused. False when nobody has kept it alive.
bool isKept(const StreamLease &lease, ResponseBody &body)
{
    while (lease.isPaused && now() < lease.end && body.waitFor(std::chrono::milliseconds(100)))
        ;
    return now() < lease.end;
}

void sendMedia(const CameraMedia &media, bool isProtected, Container container, MediaSpan span,
               std::optional<Fault> fault, ResponseBody &body)
{
    using footage::Quality;
    const bool isLive = span.end == 0;
    const Quality quality = isLive ? media.liveQuality : Quality::Standard;
    const footage::Clip *video = &media.video(quality);
    const footage::Clip *audio = media.audioCodec == "none" ? nullptr : &footage::audio(footage::AudioCodec::Aac);

    // Pieces of a playlist start at key frames and have the times of one continuous stream.
    const bool isPiece = container == Container::TransportStream;
    uint64_t videoIndex = video->keyIndexAt(span.start + media.phase);
    const std::int64_t first = video->timeOf(videoIndex), length = span.end - span.start;
    const std::int64_t timeZero = isPiece ? 0 : first;
    uint64_t audioIndex = audio ? audio->indexAt(first - 1) + 1 : 0;
    // The first key frame can lie before the wanted start. If 600 ms are between them, a live
    // stream sends those 600 ms at once and goes on in real time.
    auto started = std::chrono::steady_clock::now() - std::chrono::milliseconds(span.start + media.phase - first);

    Muxer muxer(container, *video, audio, body);
    for (bool isOpen = true; isOpen;) {
        const bool isVideoNext = !audio || video->timeOf(videoIndex) <= audio->timeOf(audioIndex);
        const std::int64_t time = isVideoNext ? video->timeOf(videoIndex) : audio->timeOf(audioIndex);
        // Live frames wait until they are due. Recordings go as fast as the client reads, until
        // `length` is reached.
        if (isLive ? !body.waitUntil(started + std::chrono::milliseconds(time - first)) : time - first >= length)
            return;
        if (span.lease && !isKept(*span.lease, body))
            return;
        // Waits for a key frame later than timeBeforeFault: with one every 2000 ms, that is the
        // one at 4000. After a change of size, decoding can only go on from a key frame.
        if (fault && isVideoNext && video->frameAt(videoIndex).isKey && time - first > timeBeforeFault) {
            if (fault->kind == Fault::CutOff)
                return body.cutOff();
            // `started` stays as it was, so the overdue live frames follow in a burst. Late moves
            // it instead, which delays everything that follows.
            if (fault->kind == Fault::Stall)
                body.waitFor(std::chrono::milliseconds(fault->value));
            if (fault->kind == Fault::Late)
                started += std::chrono::milliseconds(fault->value);
            if (fault->kind == Fault::Resize) {
                video = &media.video(quality == Quality::Standard ? Quality::High : Quality::Standard);
                videoIndex = video->keyIndexAt(time); // the frame rate may differ
            }
            fault.reset();
        }
        isOpen = isVideoNext ? muxer.writeVideo(video->frameAt(videoIndex++), time - timeZero,
                                                isProtected ? media.deviceId : "")
                             : muxer.write(1, audio->frameAt(audioIndex++), time - timeZero);
    }
}

} // namespace

Reply mediaStream(State &state, const Json &camera, Container container, MediaSpan span)
{
    CameraMedia media(state, camera);
    // The Muxer declares its video as H.264, whatever the camera's own codec.
    media.codec = footage::VideoCodec::H264;
    const bool isProtected = camera.value("/configuration/channels/0/video_encoding/encrypt"_json_pointer, false);
    Reply reply;
    reply.type = container == Container::Flv ? "video/x-flv" : container == Container::Mp4 ? "video/mp4" : "video/mp2t";
    // Holds copies, because it runs after this function has returned.
    reply.stream = [=](ResponseBody &body, const std::optional<Fault> &fault) {
        sendMedia(media, isProtected, container, span, fault, body);
    };
    return reply;
}

Reply playlist(Call &call, const std::string &serial, std::int64_t start, std::int64_t end, int pieceSeconds,
               bool isLive)
{
    const std::string seconds = std::to_string(pieceSeconds);
    // The pieces of a live playlist keep the caller's token, while each playlist of a recording
    // opens a session of its own.
    const std::string query = "?seconds=" + seconds + "&token=" +
                              (isLive ? text(call.fields, "token") : call.state.sessions.open("live/" + serial).token);
    Reply reply;
    reply.type = "application/vnd.apple.mpegurl";
    // The sequence number follows from the time, so a live playlist can move on without
    // renumbering its pieces: with 5 seconds, a start of 1000 gives 200, and 1005 gives 201.
    // `pieceSeconds` must not be 0.
    reply.body = "#EXTM3U\n#EXT-X-TARGETDURATION:" + seconds +
                 "\n#EXT-X-MEDIA-SEQUENCE:" + std::to_string(start / pieceSeconds) + "\n";
    // From 100 to 110 with 4 seconds, the pieces begin at 100, 104 and 108, so the last one can
    // run past `end`.
    for (std::int64_t time = start; time < end; time += pieceSeconds)
        reply.body += "#EXTINF:" + seconds + ",\n/pieces/" + serial + "/" + std::to_string(time) + ".ts" + query + "\n";
    // Without this line players load the playlist again to look for more.
    if (!isLive)
        reply.body += "#EXT-X-ENDLIST\n";
    return reply;
}

} // namespace testbed
