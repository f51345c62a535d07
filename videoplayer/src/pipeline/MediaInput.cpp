#include "MediaInput.h"

#include <PlatformMedia/TlsOptions.h>
#include <PlatformOs/NameLookup.h>

#include <netdb.h>

#include <string_view>
#include <utility>

namespace {

constexpr size_t maxPacketsToFindSize = 1000;
constexpr auto retryInterval = 200ms;
constexpr auto longestServerError = 8s; // shorter than the player waits

bool IsProtected(const AVPacket &packet)
{
    const std::string_view data(reinterpret_cast<const char *>(packet.data), packet.size);
    return data.find("QAWLWXJ", data.find("JXWLWAQ")) != data.npos;
}

// As opposed to a response of the server.
bool IsConnectionError(int result, std::string_view url)
{
    constexpr int lastErrno = 4095;
    return result < 0 && result >= AVERROR(lastErrno) && url.substr(0, 4) == "http";
}

} // namespace

std::string ErrorText(int error)
{
    if (error == MediaInput::noKeyError)
        return "The stream key is not available";
    if (error == MediaInput::rejectedError)
        return "The video cannot be decrypted";
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(error, text, sizeof text);
    return text;
}

MediaInput::MediaInput(std::function<bool()> isInterrupted, std::function<bool()> isStopped,
                       std::shared_ptr<StreamKey> key)
    : m_isInterrupted(std::move(isInterrupted)), m_isStopped(std::move(isStopped)), m_key(std::move(key))
{
    media::keepUrlsOutOfLog();
    if (m_key)
        m_key->ForgetFailures();
}

MediaInput::~MediaInput()
{
    Close();
}

void MediaInput::Close()
{
    avformat_close_input(&m_context);
}

int MediaInput::Open(const std::string &url)
{
    m_context = avformat_alloc_context();
    if (!m_context)
        return AVERROR(ENOMEM);
    m_context->opaque = m_context->interrupt_callback.opaque = this;
    m_context->interrupt_callback.callback = [](void *opaque) {
        return int(static_cast<MediaInput *>(opaque)->IsInterrupted());
    };
    m_defaultOpen = std::exchange(m_context->io_open, OpenNested);
    m_defaultClose = std::exchange(m_context->io_close2, CloseNested);

    if (!FindHost(url.c_str()))
        return AVERROR(EIO);
    AVDictionary *options = nullptr;
    av_dict_set(&options, "rtsp_transport", "tcp", 0);
    av_dict_set(&options, "live_start_index", "-2", 0); // live HLS keeps one segment in hand
    media::requireVerifiedTls(&options);
    const int result = avformat_open_input(&m_context, url.c_str(), nullptr, &options);
    av_dict_free(&options);
    return result;
}

// FFmpeg's own lookup of a name cannot be interrupted, so it comes after one that can. False when that was interrupted.
// A name without an address is left to FFmpeg, which may connect through a proxy.
bool MediaInput::FindHost(const char *url)
{
    char host[NI_MAXHOST] = {};
    av_url_split(nullptr, 0, nullptr, 0, host, sizeof host, nullptr, nullptr, 0, url);
    if (!*host || host == m_knownHost) // a local file has none
        return true;
    bool isInterrupted = false;
    os::lookUpHost(host, AF_UNSPEC, [&] { return isInterrupted = IsInterrupted(); });
    if (isInterrupted)
        return false;
    m_knownHost = host;
    return true;
}

// The HLS demuxer does not pass the TLS options on to the connections for its segments. It would also skip each segment
// whose server it cannot reach, and so come to the end of a recording within a moment.
int MediaInput::OpenNested(AVFormatContext *context, AVIOContext **io, const char *url, int flags,
                           AVDictionary **options)
{
    AVDictionary *ownOptions = nullptr, *unusedOptions = nullptr;
    if (!options)
        options = &ownOptions;
    media::requireVerifiedTls(options);
    av_dict_copy(&unusedOptions, *options, 0);
    auto &self = *static_cast<MediaInput *>(context->opaque);
    const auto open = [&] {
        return self.FindHost(url) ? self.m_defaultOpen(context, io, url, flags, options) : AVERROR(EIO);
    };
    int result = open();
    const bool isSegmented = context->iformat && self.IsSegmented();
    while (isSegmented && self.MaySucceedLater(result, url) && !self.IsInterrupted()) {
        std::this_thread::sleep_for(retryInterval);
        self.m_knownHost.clear();
        av_dict_free(options);
        av_dict_copy(options, unusedOptions, 0);
        result = open();
    }
    // What the server no longer has cannot be fetched by another download either.
    self.m_hasGap |= isSegmented && result < 0 && result != AVERROR_HTTP_NOT_FOUND;
    av_dict_free(&unusedOptions);
    av_dict_free(&ownOptions);
    return result;
}

// A server that is overloaded or restarts is waited for, but a single segment may be one that it never sends. FFmpeg
// asks for the next segment again and again while it reads the current one, so all these attempts count together.
bool MediaInput::MaySucceedLater(int result, const char *url)
{
    if (result != AVERROR_HTTP_SERVER_ERROR) {
        m_failingUrl.clear();
        return IsConnectionError(result, url);
    }
    if (std::exchange(m_failingUrl, url) != url)
        m_failingSince = Clock::now();
    return Clock::now() - m_failingSince < longestServerError;
}

int MediaInput::CloseNested(AVFormatContext *context, AVIOContext *io)
{
    auto &self = *static_cast<MediaInput *>(context->opaque);
    self.m_hasGap |= io->error < 0;
    return self.m_defaultClose(context, io);
}

bool MediaInput::IsSegmented() const
{
    return std::string_view(m_context->iformat->name) == "hls";
}

int MediaInput::VideoIndex() const
{
    for (unsigned i = 0; i < m_context->nb_streams; ++i) {
        if (m_context->streams[i]->codecpar->codec_type == AVMEDIA_TYPE_VIDEO)
            return int(i);
    }
    return -1;
}

int MediaInput::FindStreamInfo()
{
    const int result = media::findStreamInfo(m_context);
    if (result < 0 || !m_key || VideoIndex() < 0)
        return result;
    AVCodecParameters &video = *m_context->streams[VideoIndex()]->codecpar;
    return video.width > 0 ? result : FindSizeOfProtectedVideo(video);
}

// FFmpeg probes the encrypted packets, and may have understood none of them.
int MediaInput::FindSizeOfProtectedVideo(AVCodecParameters &video)
{
    const AVCodec *codec = avcodec_find_decoder(video.codec_id);
    const auto decoder = codec ? media::makeContext(codec) : nullptr;
    if (!decoder || avcodec_parameters_to_context(decoder.get(), &video) < 0 ||
        avcodec_open2(decoder.get(), codec, nullptr) < 0)
        return AVERROR_DECODER_NOT_FOUND;

    const media::Owned<AVFrame> frame(av_frame_alloc());
    while (decoder->width == 0 && m_readAhead.size() < maxPacketsToFindSize) {
        Packet packet;
        if (const int result = ReadAndDecrypt(packet); result < 0)
            return result;
        if (packet->stream_index == VideoIndex() && avcodec_send_packet(decoder.get(), packet.get()) == 0)
            avcodec_receive_frame(decoder.get(), frame.get());
        m_readAhead.push_back(std::move(packet));
    }
    video.width = decoder->width;
    video.height = decoder->height;
    video.format = decoder->pix_fmt;
    return 0;
}

int MediaInput::Read(Packet &packet)
{
    if (m_readAhead.empty())
        return ReadAndDecrypt(packet);
    packet = std::move(m_readAhead.front());
    m_readAhead.pop_front();
    return 0;
}

int MediaInput::ReadAndDecrypt(Packet &packet)
{
    for (;;) {
        packet.reset(av_packet_alloc());
        const int result = packet ? av_read_frame(m_context, packet.get()) : AVERROR(ENOMEM);
        // Demuxers report a broken connection as the end of the file.
        if (result == AVERROR_EOF && m_context->pb && m_context->pb->error < 0)
            return m_context->pb->error;
        if (result < 0 || packet->size == 0 || packet->stream_index != VideoIndex())
            return result;
        if (!m_key) {
            if (packet->flags & AV_PKT_FLAG_KEY)
                m_lacksKey = IsProtected(*packet);
            return m_lacksKey ? noKeyError : result;
        }
        const StreamKey::Outcome outcome = m_key->Decrypt(*packet, m_isStopped);
        if (outcome != StreamKey::Damaged)
            return outcome == StreamKey::Decrypted ? 0 : outcome == StreamKey::NoKey ? noKeyError : rejectedError;
    }
}
