#include "tcp/TCPTransCamera.h"

#include "helpers/Log.h"
#include "helpers/Md5.h"
#include "protocol/Alaw.h"
#include "tcp/RelayLookup.h"

#include <Lobrey/Camera.h>
#include <udt_trans/PlainNetwork.h>

#include <ctime>

namespace netsdk {

namespace {

constexpr std::uint32_t queueSize = 2 * 1024 * 1024;
constexpr std::uint32_t longestAudio = 3000; // with its time stamp
constexpr std::size_t longestBody = sizeof(RelayMediaHeader) + PictureQueue::longestPicture;
constexpr int anyStream = 65535; // and above: the main stream

std::string credentials(const std::string &userName, const std::string &password)
{
    const std::string text = "user=" + userName + "&pwd=" + password;
    std::uint8_t digest[16];
    Md5Context context;
    md5_init(context);
    md5_update(context, text.data(), text.size());
    md5_final(digest, context);
    std::string digits;
    for (const std::uint8_t byte : digest) {
        constexpr char hexadecimal[] = "0123456789abcdef";
        digits += {hexadecimal[byte >> 4], hexadecimal[byte & 15]};
    }
    return digits;
}

} // namespace

TCPTransCamera::TCPTransCamera() : TcpCamera({queueSize, longestAudio, longestBody, COM_AVD_MAX_FRAME}, 0) {}

TCPTransCamera::~TCPTransCamera()
{
    TCPTransCamera::close_camera();
}

int TCPTransCamera::open_camera(const char *serverAddress, int, const char *, int, int, int, const char *deviceName,
                                const char *userName, const char *password, int, int streamIndex, int loginMode)
{
    m_deviceId = deviceName;
    m_stream = streamIndex >= 0 && streamIndex < anyStream ? streamIndex : 0;
    int socket = -1;
    // A longer id would be cut, and name another camera.
    if (m_deviceId.size() < sizeof RelayLoginRequest::deviceId) {
        if (const auto relay = findRelay(serverAddress, m_deviceId))
            socket = connect_http_server(relay->host.c_str(), relay->port, relay->registrationUrl.c_str());
    }
    if (socket == -1) {
        NETSDK_LOG("connect dis server failed!!!");
        push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
        return -1;
    }
    startSession(socket, userName, password, loginMode);
    return 1;
}

int TCPTransCamera::stop_real_play()
{
    m_pictureDeadline.stop();
    request(Video_Stop_Req);
    return 0;
}

int TCPTransCamera::ptz_control(int command, int)
{
    return request(Decoder_Control_Req, std::string(32, '\0') + char(command)) ? 0 : -1;
}

int TCPTransCamera::get_audio_data(void *destination, int length)
{
    return m_audio.isActive() && length > 0 ? int(m_pcm.takeRecord(destination, std::uint32_t(length), true)) : 0;
}

std::string TCPTransCamera::requestBody(CommandCode code) const
{
    const std::string stream = std::to_string(m_stream);
    switch (code) {
    case Login_Req: {
        RelayLoginRequest body;
        setField(body.deviceId, m_deviceId);
        setField(body.stream, stream);
        setField(body.credentials, credentials(m_userName, m_password));
        return std::string(bytesOf(body));
    }
    case Video_Start_Req: {
        RelayVideoStartRequest body{};
        setField(body.stream, stream);
        return std::string(bytesOf(body));
    }
    case Audio_Start_Req:
        return '\1' + std::string(32, '\0');
    case Talk_Start_Req: {
        RelayTalkStartRequest body{{}, 1, 8000, 16, 0};
        setField(body.stream, stream);
        return std::string(bytesOf(body));
    }
    case Talk_Stop_Req:
        return std::string(32, '\0');
    default:
        return {};
    }
}

bool TCPTransCamera::readMessage(const MessageHeader &header, std::string_view body)
{
    const bool isMedia = std::string_view(header.magic, sizeof header.magic) == mediaMagic &&
                         (header.code == Video_Data || header.code == Audio_Data);
    if (!isMedia) { // a response, whatever its class says
        NETSDK_LOG("recv opcode :%d", header.code);
        return TcpCamera::readMessage(header, body);
    }
    RelayMediaHeader media;
    if (body.size() < sizeof media)
        return true;
    std::memcpy(&media, body.data(), sizeof media);
    const std::uint64_t timeStamp = media.timeStamp;
    const std::string_view data = body.substr(sizeof media);
    if (header.code == Video_Data) {
        m_pictureDeadline.extend();
        const std::uint8_t keyFlag = isKeyFrame(media.frameType);
        m_video.putRecord({bytesOf(timeStamp), bytesOf(keyFlag), data});
    } else {
        m_audio.put({bytesOf(timeStamp), data});
    }
    return true;
}

bool TCPTransCamera::readResponse(int code, const StartResponse &response)
{
    const bool isRefused = response.result != 0;
    switch (code) {
    case Login_Resp:
        if (isRefused)
            NETSDK_LOG("Login response's result is error.");
        else
            NETSDK_LOG("Video login response's result is %d.", response.result);
        m_loginDeadline.stop();
        push_event_message(isRefused ? COM_AVD_EVENT_CONNECT_FAILED : COM_AVD_EVENT_CONNECTED);
        return !isRefused;

    case Video_Start_Resp:
        m_pictureDeadline.extend();
        if (!isRefused)
            keepAlive();
        push_event_message(isRefused ? COM_AVD_EVENT_CONNECT_FAILED : COM_AVD_EVENT_CONNECTED);
        return !isRefused;

    case Talk_Start_Resp:
        if (isRefused) { // no event here
            NETSDK_LOG("The voice start response's result is [%d].", response.result);
            return true;
        }
        if (m_talk.isActive()) { // nor here
            NETSDK_LOG("talk thread is already running");
            return true;
        }
        [[fallthrough]];

    default:
        return TcpCamera::readResponse(code, response);
    }
}

void TCPTransCamera::decodeAudio(std::string_view record)
{
    decodeTimedAlaw(record, m_pcm);
}

void TCPTransCamera::sendTalk(const std::int16_t *samples)
{
    std::uint8_t data[TalkSender::blockSampleCount];
    alaw_encode_buffer(samples, sizeof data, data);
    RelayMediaHeader header{};
    header.time = std::uint32_t(std::time(nullptr));
    header.length = sizeof data;
    std::string body(bytesOf(header));
    body += bytesOf(data);
    const std::string message = makeMessage(mediaMagic, Talk_Data, body);
    NETSDK_LOG("Send voice data **************start :%d %d", int(sizeof data), int(message.size()));
    const bool isSent = m_commands.send(message);
    NETSDK_LOG("Send voice data **************end :%d %d", int(sizeof data), isSent ? int(message.size()) : -1);
}

} // namespace netsdk
