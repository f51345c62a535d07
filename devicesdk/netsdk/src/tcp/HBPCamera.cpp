#include "tcp/HBPCamera.h"

#include "helpers/Log.h"
#include "sockets/MessageReader.h"
#include "sockets/Sockets.h"

#include <Lobrey/Camera.h>

#include <ctime>

namespace netsdk {

namespace {

constexpr std::uint32_t queueSize = 512 * 1024;
constexpr std::size_t videoHeaderSize = 13; // means nothing here
constexpr std::size_t longestMedia = videoHeaderSize + PictureQueue::longestPicture;
constexpr std::size_t longestCommand = 1516;
constexpr std::uint32_t longestAudio = 2048;

} // namespace

HBPCamera::HBPCamera() : TcpCamera({queueSize, longestAudio, longestCommand, 524288}, 1) {}

HBPCamera::~HBPCamera()
{
    HBPCamera::close_camera();
}

int HBPCamera::open_camera(const char *, int, const char *, int, int, int, const char *deviceName, const char *userName,
                           const char *password, int port, int, int loginMode)
{
    if (!parseAddress(deviceName, port, m_address))
        return -1;
    const int socket = connectTo(m_address);
    if (socket == -1)
        return -1;
    startSession(socket, userName, password, loginMode);
    return 0;
}

int HBPCamera::close_camera()
{
    TcpCamera::close_camera();
    m_media.close();
    return 0;
}

int HBPCamera::start_real_play(int stream)
{
    m_isVideoWanted = true;
    return TcpCamera::start_real_play(stream);
}

int HBPCamera::stop_real_play()
{
    m_isVideoWanted = false;
    m_pictureDeadline.stop();
    const bool hasStopped = m_streamThread.stop();
    m_keepAliveThread.stop(); // in any case: a start that is under way may have reached it only now
    if (hasStopped)
        request(Video_Stop_Req);
    return 0;
}

int HBPCamera::start_talk()
{
    if (TcpCamera::start_talk() == 0)
        return 0;
    NETSDK_LOG("Send start voice request failed[%d].", -1);
    push_event_message(COM_AVD_EVENT_TALK_FAILED);
    return -1;
}

int HBPCamera::ptz_control(int command, int)
{
    return request(Decoder_Control_Req, bytesOf(std::uint8_t(command))) ? 0 : -1;
}

int HBPCamera::get_audio_data(void *destination, int length)
{
    return m_audio.isActive() && length > 0 && m_pcm.takeBytes(destination, std::uint32_t(length)) ? length : 0;
}

std::string HBPCamera::requestBody(CommandCode code) const
{
    switch (code) {
    case Verify_Req: {
        VerifyRequest body;
        setField(body.userName, m_userName);
        setField(body.password, m_password);
        return std::string(bytesOf(body));
    }
    case Video_Start_Req:
        return {char(m_stream)};
    case Audio_Start_Req:
    case Talk_Start_Req:
        return {1};
    default:
        return {};
    }
}

bool HBPCamera::readMessage(const MessageHeader &header, std::string_view body)
{
    NETSDK_LOG("recv head:%.4s :%d", header.magic, header.code);
    return TcpCamera::readMessage(header, body);
}

bool HBPCamera::readResponse(int code, const StartResponse &response)
{
    const bool isRefused = response.result != 0;
    switch (code) {
    case Login_Resp:
        if (isRefused)
            NETSDK_LOG("Login response's result is error.");
        else if (request(Verify_Req))
            return true;
        else
            NETSDK_LOG("Send Verify_Req failed[%d].", -1);
        push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
        return false;

    case Video_Start_Resp:
        if (!isRefused && response.channel >= 0 && startStream(response.channel))
            return true;
        push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
        return false;

    default:
        return TcpCamera::readResponse(code, response);
    }
}

bool HBPCamera::startStream(int channel)
{
    if (!m_streamThread.isActive() || channel != m_channel) {
        m_streamThread.stop(); // it has ended by itself, or reads the other stream
        const int socket = connectTo(m_address);
        if (socket == -1)
            return false;
        m_media.open(socket);
        if (!m_media.send(makeMessage(mediaMagic, Video_Login_Req, bytesOf(std::int32_t(channel))))) {
            NETSDK_LOG("send video Login_Req command  failed");
            return false;
        }
        m_channel = channel;
        m_streamThread.start([this] { device_stream_thread(); }, [this] { m_media.endReceiving(); });
        keepAlive();
    }
    m_pictureDeadline.extend();
    if (m_isVideoWanted)
        push_event_message(COM_AVD_EVENT_CONNECTED);
    else
        stop_real_play(); // it has overtaken this response
    return true;
}

void HBPCamera::device_stream_thread()
{
    const auto readHeader = [](const void *bytes) -> std::optional<std::int64_t> {
        const auto &header = *static_cast<const MessageHeader *>(bytes);
        if (std::string_view(header.magic, sizeof header.magic) == mediaMagic)
            return std::int64_t(header.bodyLength);
        NETSDK_LOG("head error:%.4s", header.magic);
        return std::nullopt;
    };
    const auto readBody = [this](const void *header, std::string_view body) {
        readMedia(static_cast<const MessageHeader *>(header)->code, body);
        return true;
    };
    MessageReader reader(sizeof(MessageHeader), longestMedia, readHeader, readBody);
    if (reader.run(m_media, m_streamThread.isRunning()) != MessageReader::End::Stopped)
        push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
}

void HBPCamera::readMedia(int code, std::string_view body)
{
    if (code == Video_Data && body.size() >= videoHeaderSize) {
        m_pictureDeadline.extend();
        m_video.putRecord({body.substr(videoHeaderSize)});
    } else if (code == Audio_Data && body.size() >= sizeof(DirectAudioHeader)) {
        m_audio.put({body.substr(sizeof(DirectAudioHeader))});
    }
}

void HBPCamera::prepareAudio()
{
    TcpCamera::prepareAudio();
    m_adpcm.reset_decoder();
}

void HBPCamera::decodeAudio(std::string_view record)
{
    std::int16_t samples[2 * longestAudio];
    const std::size_t count =
        m_adpcm.decode(reinterpret_cast<const std::uint8_t *>(record.data()), record.size(), samples);
    m_pcm.putBytes({reinterpret_cast<const char *>(samples), count * sizeof samples[0]});
}

void HBPCamera::sendTalk(const std::int16_t *samples)
{
    static std::atomic<std::uint32_t> sequenceNumber = 0; // of all sessions
    std::uint8_t data[TalkSender::blockSampleCount / 2];
    m_adpcm.encode(samples, TalkSender::blockSampleCount * sizeof samples[0], data);
    const auto now = std::uint32_t(std::time(nullptr));
    const DirectAudioHeader header{now, sequenceNumber++, now, 0, sizeof data};
    std::string body(bytesOf(header));
    body += bytesOf(data);
    m_media.send(makeMessage(mediaMagic, Talk_Data, body));
}

} // namespace netsdk
