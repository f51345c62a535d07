#include "tcp/TcpCamera.h"

#include "helpers/Log.h"
#include "sockets/MessageReader.h"

#include <Lobrey/Camera.h>

#include <algorithm>

namespace netsdk {

namespace {

constexpr int keepAliveInterval = 2000;

} // namespace

TcpCamera::TcpCamera(const Sizes &sizes, int loginStream)
    : m_video(sizes.pictureBuffer)
    , m_audio(sizes.queue, sizes.longestAudio)
    , m_pcm(sizes.queue)
    , m_talk(sizes.queue)
    , m_longestBody(sizes.longestBody)
    , m_loginStream(loginStream)
{
}

void TcpCamera::startSession(int socket, const char *userName, const char *password, int loginMode)
{
    m_userName = userName;
    m_password = password;
    m_loginMode = loginMode;
    m_commands.open(socket);
    m_loginDeadline.start();
    m_reader.start([this] { cmd_receive_thread(); }, [this] { m_commands.endReceiving(); });
}

int TcpCamera::close_camera()
{
    // The reader ends first, so that no late response starts a thread again.
    m_reader.stop();
    stop_talk();
    stop_listen();
    stop_real_play();
    m_keepAliveThread.stop();
    m_commands.close();
    return 0;
}

bool TcpCamera::request(CommandCode code, std::string_view body)
{
    return m_commands.send(makeMessage(commandMagic, code, body));
}

int TcpCamera::start_real_play(int stream)
{
    m_stream = stream == 0 ? 0 : 1;
    m_pictureDeadline.start();
    return request(Video_Start_Req) ? 0 : -1;
}

int TcpCamera::get_video_data(void *destination)
{
    const std::uint32_t length = m_video.takeRecord(destination, UINT32_MAX);
    if (length == 0)
        sleep_ms(1);
    return int(length);
}

int TcpCamera::start_listen()
{
    m_isAudioWanted = true;
    if (request(Audio_Start_Req))
        return 0;
    push_event_message(COM_AVD_EVENT_LISTEN_FAILED);
    return -1;
}

int TcpCamera::stop_listen()
{
    m_isAudioWanted = false;
    if (m_audio.stop())
        request(Audio_Stop_Req);
    return 0;
}

int TcpCamera::start_talk()
{
    m_isTalkWanted = true;
    return request(Talk_Start_Req) ? 0 : -1;
}

int TcpCamera::stop_talk()
{
    m_isTalkWanted = false;
    if (m_talk.stop())
        request(Talk_Stop_Req);
    return 0;
}

int TcpCamera::send_voice_data(const void *samples, int length)
{
    m_talk.put(samples, length);
    return 0;
}

int TcpCamera::ptz_preset_control(int preset, int mode)
{
    return request(Decoder_Control_Req, bytesOf(presetCode(preset, mode))) ? 0 : -1;
}

int TcpCamera::set_wifi(const char *, const char *, int, int, int, int)
{
    NETSDK_LOG("direct Serial's set_wifi() unimpletement.");
    return 0;
}

void TcpCamera::keepAlive()
{
    m_keepAliveThread.start([this] { hit_thread(); });
}

void TcpCamera::hit_thread()
{
    NETSDK_LOG("Device stream thread has started.");
    while (m_keepAliveThread.isRunning()) {
        SendHitData();
        m_keepAliveThread.sleep(keepAliveInterval);
    }
}

void TcpCamera::SendHitData()
{
    if (!request(Keep_Alive))
        NETSDK_LOG("Send SendHitData request failed[%d].", -1);
}

void TcpCamera::cmd_receive_thread()
{
    if (!request(Login_Req)) {
        NETSDK_LOG("cmd_receive_thread process send_login_request() failed.");
        push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
        return;
    }
    const auto readHeader = [](const void *header) { return static_cast<const MessageHeader *>(header)->bodyLength; };
    const auto readBody = [this](const void *header, std::string_view body) {
        return readMessage(*static_cast<const MessageHeader *>(header), body);
    };
    MessageReader reader(sizeof(MessageHeader), m_longestBody, readHeader, readBody);
    const MessageReader::End end = reader.run(m_commands, m_reader.isRunning());
    if (end == MessageReader::End::Stopped)
        return;
    if (end == MessageReader::End::Connection)
        push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
    else
        NETSDK_LOG("state error:%d", -1);
    NETSDK_LOG("CmdReceiveThread recv  error");
}

void TcpCamera::prepareAudio()
{
    m_pcm.clear();
}

bool TcpCamera::readMessage(const MessageHeader &header, std::string_view body)
{
    StartResponse response{-1, -1}; // what is missing counts as refused
    if (body.size() >= sizeof response.result)
        std::memcpy(&response, body.data(), body.size() >= sizeof response ? sizeof response : sizeof response.result);
    return readResponse(header.code, response);
}

bool TcpCamera::readResponse(int code, const StartResponse &response)
{
    switch (code) {
    case Verify_Resp:
        if (response.result != 0) {
            NETSDK_LOG("Receive Verify_Resp's result failed[%d].", response.result);
            push_event_message(COM_AVD_EVENT_LOGIN_REFUSED);
            return false;
        }
        m_loginDeadline.stop();
        if (m_loginMode == 0) {
            start_real_play(m_loginStream);
        } else {
            NETSDK_LOG("Receive Verify_Resp's result successful");
            push_event_message(COM_AVD_EVENT_CONNECTED);
        }
        return true;

    case Audio_Start_Resp:
        if (response.result != 0 || response.channel < 0) {
            push_event_message(COM_AVD_EVENT_LISTEN_FAILED);
            return true;
        }
        m_audio.start([this] { prepareAudio(); }, [this](std::string_view record) { decodeAudio(record); });
        if (m_isAudioWanted)
            push_event_message(COM_AVD_EVENT_LISTENING);
        else
            stop_listen(); // the stop has overtaken this response
        return true;

    case Talk_Start_Resp:
        if (response.result != 0) {
            NETSDK_LOG("The voice start response's result is [%d].", response.result);
            push_event_message(COM_AVD_EVENT_TALK_FAILED);
            return true;
        }
        m_talk.start([this](const std::int16_t *samples) { sendTalk(samples); });
        if (m_isTalkWanted)
            push_event_message(COM_AVD_EVENT_TALKING);
        else
            stop_talk();
        return true;

    default:
        return true;
    }
}

} // namespace netsdk
