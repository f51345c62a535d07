#include "p2p/CTolvaneP2PCamera.h"

#include "helpers/Log.h"

#include <Lobrey/Camera.h>
#include <udt_trans/Peers.h>

#include <algorithm>

namespace netsdk {

namespace {

constexpr std::uint32_t queueSize = 1024 * 1024;
constexpr std::uint32_t longestAudio = sizeof(std::int64_t) + 4096; // with its time
constexpr std::int32_t longestCommand = 131072;

bool setBlock(char (&field)[32], std::int32_t &length, const void *block, int blockLength)
{
    if (blockLength < 0 || blockLength > int(sizeof field) || (!block && blockLength > 0))
        return false;
    setField(field, {static_cast<const char *>(block), std::size_t(blockLength)});
    length = blockLength;
    return true;
}

} // namespace

void CTolvaneP2PCamera::startLibrary()
{
    constexpr int sessions = 512;
    UDTT_Init(sessions);
    UDTT_SetCallBack(session_state_callback);
}

void CTolvaneP2PCamera::stopLibrary()
{
    UDTT_DeInit();
}

CTolvaneP2PCamera::CTolvaneP2PCamera() : m_audio(queueSize, longestAudio), m_pcm(queueSize), m_talk(queueSize) {}

CTolvaneP2PCamera::~CTolvaneP2PCamera()
{
    CTolvaneP2PCamera::close_camera();
}

int CTolvaneP2PCamera::open_camera(const char *serverAddress, int, const char *, int, int, int, const char *deviceName,
                                   const char *userName, const char *password, int, int streamIndex, int loginMode)
{
    m_userName = userName;
    m_password = password;
    return open(streamIndex, loginMode, [=](int peer, int *session) {
        NETSDK_LOG("Connect's info is %s - %s.", deviceName, serverAddress);
        return UDTT_Connect(peer, deviceName, serverAddress, session);
    });
}

int CTolvaneP2PCamera::open_camera_enc(const char *serverAddress, int serverPort, const char *directAddress,
                                       int directPort, int, int, const char *deviceName, const char *userName,
                                       const char *password, const void *credentialBlock1, int credentialLength1,
                                       const void *credentialBlock2, int credentialLength2, int fastPort,
                                       int streamIndex, int loginMode)
{
    if (!setBlock(m_credentials.block1, m_credentials.length1, credentialBlock1, credentialLength1) ||
        !setBlock(m_credentials.block2, m_credentials.length2, credentialBlock2, credentialLength2))
        return -1;
    m_hasCredentials = true;
    m_userName = userName ? userName : "";
    m_password = password ? password : "";
    return open(streamIndex, loginMode, [=](int peer, int *session) {
        return *directAddress ? UDTT_Connect_Fast_EX(peer, deviceName, directAddress, directPort, serverAddress,
                                                     serverPort, "127.0.0.1", fastPort, session)
                              : UDTT_Connect(peer, deviceName, serverAddress, session);
    });
}

int CTolvaneP2PCamera::open(int streamIndex, int loginMode, const std::function<int(int peer, int *session)> &connect)
{
    constexpr int reserved = 60;
    m_streamIndex = streamIndex;
    m_loginMode = loginMode;
    m_status = Connecting;
    int peer = 0, session = 0;
    if (const int result = UDTT_CreatePeer(&peer, reserved); result != 0) {
        NETSDK_LOG("UDTT_CreatePeer return %d", result);
        m_status = Idle;
        return -1;
    }
    m_peer = peer;
    if (const int result = connect(peer, &session); result != 0) {
        NETSDK_LOG("UDTT_Connect return %d", result);
        m_status = Idle;
        return -1;
    }
    m_session = session;
    m_loginDeadline.start();
    return UDTT_SetSessionCallback_UserData(session, this);
}

// The media stop while the session can still tell the camera. Closing it then wakes the thread that reads responses,
// which may have started a medium again meanwhile.
int CTolvaneP2PCamera::close_camera()
{
    stop_real_play();
    if (const int session = m_session.exchange(0))
        UDTT_Session_Close(session);
    m_commandReader.stop();
    stop_real_play();
    decltype(m_downloads) downloads;
    {
        std::lock_guard lock(m_downloadLock);
        downloads.swap(m_downloads);
    }
    downloads.clear(); // ends their threads
    const int peer = m_peer.exchange(0);
    if (peer == 0 || UDTT_DestoryPeer(peer) == 0)
        return 0;
    NETSDK_LOG("close_camera error");
    return -1;
}

void CTolvaneP2PCamera::session_state_callback(int, void *userData, int state)
{
    auto *camera = static_cast<CTolvaneP2PCamera *>(userData);
    switch (state) {
    case 1:
    case 2:
        if (!camera->m_commandReader.start(camera->m_session, 0, [camera] { camera->cmd_receive_thread(); }))
            camera->connectFailed();
        break;
    case 3:
        camera->m_status = Idle;
        camera->push_event_message(COM_AVD_EVENT_SESSION_ENDED);
        break;
    case 0:
        camera->m_status = Lost;
        camera->push_event_message(COM_AVD_EVENT_SESSION_LOST);
        break;
    default:
        break;
    }
}

int CTolvaneP2PCamera::request(std::int16_t code, std::string_view body, const char *failure, std::uint8_t flag,
                               std::int32_t extra)
{
    const std::string message = makeMessage(commandMagic, code, body, flag, extra);
    const int result = UDTT_Session_WriteData(m_session, message.data(), int(message.size()), 0);
    if (result > 0)
        return 0;
    if (failure)
        NETSDK_LOG(failure, result);
    return -1;
}

void CTolvaneP2PCamera::cmd_receive_thread()
{
    if (send_login_request() != 0) {
        m_status = Idle;
        return;
    }
    MessageHeader header;
    std::string body;
    while (m_commandReader.read(&header, sizeof header)) {
        if (header.bodyLength < 0 || header.bodyLength > longestCommand) {
            connectFailed();
            break;
        }
        body.resize(std::size_t(header.bodyLength));
        if (!m_commandReader.read(body.data(), body.size()))
            break;
        NETSDK_LOG("cmd msg type %d", header.code);
        if (process(header, body) != 0)
            break;
    }
    if (m_session != 0)
        NETSDK_LOG("CmdReceiveThread recv  error");
}

int CTolvaneP2PCamera::process(const MessageHeader &header, std::string_view body)
{
    switch (header.code) {
    case Login_Resp:
        return process_login_rep(body);
    case Login_Resp_Ex:
        return process_login_rep_ex(body);
    case Verify_Resp:
        return process_login_vfr_rep(body);
    case Enc_Resp:
        return process_login_enc_rep(body);
    case Video_Start_Resp:
        return process_start_stream_rep(body);
    case Enc_Video_Start_Resp:
        process_start_stream_rep(body);
        return 0;
    case Audio_Start_Resp:
        return process_start_audio_rep("audio", body);
    case Enc_Audio_Start_Resp:
        return process_start_audio_rep("enc audio", body);
    case Talk_Start_Resp:
        return process_start_talk_rep("voice", body);
    case Enc_Talk_Start_Resp:
        return process_start_talk_rep("enc voice", body);
    case Record_Search_Resp:
        return process_search_video_rep(body);
    case Download_Start_Resp:
        return process_download_video_rep(body);
    case Record_Play_Resp:
        return process_play_record_start_rep(body);
    case Enc_Record_Play_Resp:
        return process_play_enc_record_start_rep(body);
    case Record_Stop_Resp:
        return process_play_record_stop_rep();
    case Wifi_List_Resp:
        return process_get_wifi_rep(body);
    case Password_Modify_Resp:
        return process_modify_password_rep(body);
    case Record_Status_Resp:
        return process_query_recordstatus(header, body);
    case Alarm_Email_Resp:
        return process_set_alarm_notice_email_rep(body);
    default:
        return 0;
    }
}

int CTolvaneP2PCamera::connectFailed()
{
    m_status = Idle;
    push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
    return -1;
}

int CTolvaneP2PCamera::send_login_request()
{
    return request(Login_Req, {}, "Send request header failed[%d].", m_hasCredentials, m_streamIndex);
}

bool CTolvaneP2PCamera::readLogin(std::string_view body)
{
    const auto response = readAs<PeerLoginResponse>(body);
    if (!response || response->result != 0) {
        NETSDK_LOG("Login response's result is error.");
        connectFailed();
        return false;
    }
    if (std::string_view(response->version, sizeof response->version) != std::string_view("001\0", 4))
        m_video.setFrameRates({response->version[1], response->version[3]});
    return true;
}

int CTolvaneP2PCamera::process_login_rep(std::string_view body)
{
    return readLogin(body) ? send_login_vfrequest() : -1;
}

int CTolvaneP2PCamera::process_login_rep_ex(std::string_view body)
{
    if (!readLogin(body))
        return -1;
    return m_loginMode == 0 || m_loginMode == 1 ? send_login_vfrequest_v2() : send_login_encrequest();
}

int CTolvaneP2PCamera::send_login_vfrequest()
{
    VerifyRequest body;
    setField(body.userName, m_userName);
    setField(body.password, m_password);
    return request(Verify_Req, bytesOf(body), "Send Verify_Req failed[%d].") == 0 ? 0 : connectFailed();
}

int CTolvaneP2PCamera::send_login_vfrequest_v2()
{
    return request(Verify_Req_V2, bytesOf(m_credentials), "Send vfrequest_v2 failed[%d].") == 0 ? 0 : connectFailed();
}

int CTolvaneP2PCamera::send_login_encrequest()
{
    return request(Enc_Login_Req, bytesOf(m_credentials), "Send enc login failed[%d].") == 0 ? 0 : connectFailed();
}

int CTolvaneP2PCamera::process_login_vfr_rep(std::string_view body)
{
    const std::int16_t result = readAs<std::int16_t>(body).value_or(-1);
    if (result != 0) {
        NETSDK_LOG("Receive Verify_Resp's result failed[%d].", result);
        return connectFailed();
    }
    m_loginDeadline.stop();
    if (m_loginMode == 0 || m_loginMode == 2) {
        m_pictureDeadline.start();
        SendStartVideoStreamRequest(m_streamIndex);
    } else {
        m_status = Connected;
        push_event_message(COM_AVD_EVENT_CONNECTED);
    }
    return 0;
}

int CTolvaneP2PCamera::process_login_enc_rep(std::string_view body)
{
    const auto response = readAs<CredentialsResponse>(body).value_or(CredentialsResponse{0, -1});
    if (response.result != 0) {
        NETSDK_LOG("Receive Enc_Resp's result failed[%d].", response.result);
        return connectFailed();
    }
    NETSDK_LOG("Receive Enc_Resp's result[%d], p2pnum[%d].", response.result, response.number);
    m_loginDeadline.stop();
    m_status = Connected;
    push_event_message(COM_AVD_EVENT_CONNECTED);
    return 0;
}

} // namespace netsdk
