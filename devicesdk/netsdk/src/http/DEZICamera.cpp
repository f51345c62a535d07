#include "http/DEZICamera.h"

#include "helpers/Log.h"
#include "http/Http.h"
#include "sockets/MessageReader.h"
#include "sockets/Sockets.h"

#include <Lobrey/Camera.h>

#include <cstring>

namespace netsdk {

namespace {

struct FrameHeader
{
    std::int8_t type; // 0 and 1 video, 2 sound
    char unused1[7];
    std::uint32_t length;
    char unused2[4];
};
static_assert(sizeof(FrameHeader) == 16);

// Whether this is how a response begins that refuses user name or password. A stream has no HTTP header.
bool isRefusal(std::string_view start)
{
    const std::string_view status = start.substr(9, 3);
    return start.substr(0, 5) == "HTTP/" && (status == "401" || status == "403");
}

} // namespace

DEZICamera::~DEZICamera()
{
    DEZICamera::close_camera();
}

int DEZICamera::open_camera(const char *, int, const char *, int, int, int, const char *deviceName,
                            const char *userName, const char *password, int port, int, int)
{
    m_host = deviceName + (':' + std::to_string(port));
    m_userName = urlEncoded(userName);
    m_password = urlEncoded(password);
    std::lock_guard lock(m_playing);
    return parseAddress(deviceName, port, m_address) && DoConnect() ? 0 : -1;
}

int DEZICamera::close_camera()
{
    stop_real_play();
    std::lock_guard lock(m_playing);
    m_media.close();
    m_isClosed = true;
    m_video.wake();
    return 0;
}

bool DEZICamera::DoConnect()
{
    const int socket = connectTo(m_address);
    if (socket != -1)
        m_media.open(socket);
    m_isConnected = socket != -1;
    push_event_message(m_isConnected ? COM_AVD_EVENT_CONNECTED : COM_AVD_EVENT_CONNECT_FAILED);
    return m_isConnected;
}

int DEZICamera::start_real_play(int)
{
    std::lock_guard lock(m_playing);
    if (m_isClosed)
        return -1;
    if (m_mediaThread.isActive()) {
        push_event_message(COM_AVD_EVENT_CONNECTED);
        return 0;
    }
    if (m_mediaThread.stop()) // it has ended by itself
        m_isConnected = false;
    if (!m_isConnected && !DoConnect())
        return -1;
    return StartMedia() ? 0 : -1;
}

bool DEZICamera::StartMedia()
{
    const std::string target = "/livestream.cgi?user=" + m_userName + "&pwd=" + m_password + "&streamid=0";
    if (!m_media.send(makeRequest(target))) {
        m_isConnected = false;
        push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
        return false;
    }
    m_pictureDeadline.start();
    m_mediaThread.start([this] { avmediathread(); }, [this] { m_media.endReceiving(); });
    set_camera_default();
    return true;
}

int DEZICamera::stop_real_play()
{
    std::lock_guard lock(m_playing);
    m_pictureDeadline.stop();
    if (m_mediaThread.stop()) {
        m_media.close();
        m_isConnected = false;
    }
    return 0;
}

int DEZICamera::get_video_data(void *destination)
{
    if (!m_isClosed)
        m_video.waitForRecord(1000);
    return int(m_video.takeRecord(destination, UINT32_MAX));
}

int DEZICamera::ptz_control(int command, int)
{
    switch (std::int8_t(command)) {
    case 0:
        send_ptz_msg(2);
        break;
    case 2:
        send_ptz_msg(1);
        break;
    case 4:
        send_ptz_msg(6);
        break;
    case 6:
        send_ptz_msg(3);
        break;
    default:
        send_ptz_msg(0);
    }
    return 0;
}

void DEZICamera::avmediathread()
{
    NETSDK_LOG("CameraDEZI ******* avmediathread startup.");
    push_event_message(COM_AVD_EVENT_CONNECTED);

    int failure = COM_AVD_EVENT_CONNECT_FAILED;
    const auto readHeader = [&failure](const void *bytes) -> std::optional<std::int64_t> {
        FrameHeader header;
        std::memcpy(&header, bytes, sizeof header);
        if (header.type >= 0 && header.type <= 2)
            return header.length;
        if (isRefusal({static_cast<const char *>(bytes), sizeof header}))
            failure = COM_AVD_EVENT_LOGIN_REFUSED;
        return std::nullopt;
    };
    const auto readBody = [this](const void *header, std::string_view body) {
        if (*static_cast<const std::int8_t *>(header) != 2) {
            m_pictureDeadline.extend();
            m_video.putRecord({body});
        }
        return true;
    };
    MessageReader reader(sizeof(FrameHeader), PictureQueue::longestPicture, readHeader, readBody);
    if (reader.run(m_media, m_mediaThread.isRunning()) == MessageReader::End::Stopped)
        return;
    NETSDK_LOG("CmdReceiveThread recv  error");
    push_event_message(failure);
}

void DEZICamera::set_camera_default()
{
    if (!sendAlone("/camera_control.cgi?param=6&value=4&loginuse=" + m_userName + "&loginpas=" + m_password))
        push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
}

void DEZICamera::send_ptz_msg(int command)
{
    sendAlone("/cgi-bin/decoder_control.cgi?command=" + std::to_string(command) + "&onestep=1&loginuse=" + m_userName +
              "&loginpas=" + m_password);
}

std::string DEZICamera::makeRequest(const std::string &target) const
{
    return "GET " + target +
           " HTTP/1.1\r\n"
           "User-Agent: netsdk/1.0\r\n"
           "Host: " +
           m_host +
           "\r\n"
           "Accept: text/html, image/gif, image/jpeg, *; q=.2, */*; q=.2\r\n"
           "Connection: keep-alive\r\n\r\n";
}

bool DEZICamera::sendAlone(const std::string &target) const
{
    const int socket = connectTo(m_address);
    if (socket == -1) {
        NETSDK_LOG("connect() failure!/n");
        return false;
    }
    Connection connection;
    connection.open(socket);
    return connection.send(makeRequest(target));
}

} // namespace netsdk
