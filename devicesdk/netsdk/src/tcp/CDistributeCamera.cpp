/*
 * Plays live video and sound that a server passes on from a camera. open_camera() asks a lookup
 * host over HTTP for the server, connects and starts the thread that runs receiveMedia().
 * start_real_play() sends the request, after which the thread sorts what arrives into a video and
 * an audio queue, and get_video_data() and get_audio_data() empty them. m_isPlaying decides
 * whether arriving media is queued or dropped.
 */
#include "tcp/CDistributeCamera.h"

#include "helpers/Log.h"
#include "http/Http.h"
#include "protocol/Protocol.h"
#include "sockets/MessageReader.h"
#include "sockets/Sockets.h"

#include <Lobrey/Camera.h>
#include <udt_trans/PlainNetwork.h>

#include <netdb.h>
#include <netinet/in.h>
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <memory>

namespace netsdk {

namespace {

constexpr std::uint32_t queueSize = 512 * 1024;

// Sent just as it lies in memory. All members align to 4 bytes, so there is no padding: 4 texts of
// 64 and 5 numbers of 4 make 276.
struct VideoRequest
{
    std::uint32_t unused1;
    char deviceName[64];
    char lookupHost[64];
    char userName[64];
    char password[64];
    std::uint32_t unused2;
    std::int32_t stream;
    std::uint32_t unused3;
    std::int32_t requestValue;
};
static_assert(sizeof(VideoRequest) == 276);

// Precedes each picture or sound. The start code and length are checked before the body is
// awaited, the type only when it is there.
struct MediaHeader
{
    std::uint32_t startCode;
    std::int32_t length;
    std::uint32_t type;
    std::uint32_t unused;
};
constexpr std::uint32_t startCode = 0x00020002;
enum MediaType { Video = 0, Audio = 1 };

} // namespace

CDistributeCamera::CDistributeCamera() : m_audio(queueSize) {}

CDistributeCamera::~CDistributeCamera()
{
    // The thread uses members of this object, so it must end before they are destroyed.
    CDistributeCamera::close_camera();
}

int CDistributeCamera::open_camera(const char *serverAddress, int, const char *, int, int, int, const char *deviceName,
                                   const char *userName, const char *password, int, int streamIndex, int)
{
    NETSDK_LOG("Current camera type is distribute!!!!!!!!!");
    m_deviceName = deviceName;
    m_lookupHost = serverAddress;
    m_userName = userName;
    m_password = password;
    m_requestValue = streamIndex;

    // A longer text would be cut in the request, and might name another camera.
    bool isOpen = true;
    // All four fields have 64 bytes: 63 characters fit with their terminating zero, 64 are
    // refused.
    for (const std::string *text : {&m_deviceName, &m_lookupHost, &m_userName, &m_password})
        isOpen = isOpen && text->size() < sizeof VideoRequest::deviceName;
    const std::string server = isOpen ? findServer() : "";
    const std::size_t colon = server.find(':');
    // An empty answer has no colon either, so a refused text, a failed lookup and a failed
    // connection all end in the same event and -1.
    if (colon != std::string::npos) {
        const std::string host = server.substr(0, colon);
        const int port = std::atoi(server.c_str() + colon + 1);
        NETSDK_LOG("open_camera:%s %d", host.c_str(), port);
        m_status = Connecting;
        if (connectToServer(host, port)) {
            m_status = Connected;
            // receive() waits without a time-out, so stopping needs the second function to wake
            // the thread.
            m_mediaThread.start([this] { receiveMedia(); }, [this] { m_connection.endReceiving(); });
            NETSDK_LOG("DistributeCamera connect success.");
            return 0;
        }
        NETSDK_LOG("DistributeCamera connect failed.");
        m_status = Disconnected;
    }
    push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
    return -1;
}

int CDistributeCamera::close_camera()
{
    // The order matters: a Connection may only be closed while no thread receives on it.
    m_mediaThread.stop();
    m_connection.close();
    return 0;
}

std::string CDistributeCamera::findServer() const
{
    // The response is not always valid JSON, so this goes by what stands around the value.
    const std::string text =
        shortResponse("http://" + m_lookupHost + "/ddns/Device!getTurnServer.action?ddns=" + urlEncoded(m_deviceName));
    constexpr std::string_view before = "\"server\":\"", after = "\",\"result\":";
    const std::size_t start = text.find(before), end = text.find(after);
    // In {"server":"ab:90","result":0} the first mark is at 1 and 10 long, the second at 16, which
    // leaves 5 characters: ab:90. The last condition keeps that length from going below zero when
    // the marks stand in another order.
    if (start == std::string::npos || end == std::string::npos || end < start + before.size())
        return {};
    return text.substr(start + before.size(), end - start - before.size());
}

bool CDistributeCamera::connectToServer(const std::string &host, int port)
{
    addrinfo hints{};
    // Restricts the results to IPv4, which the cast to sockaddr_in below relies on. Only the first
    // address found is tried.
    hints.ai_family = AF_INET;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo *found = nullptr;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found) != 0)
        return false;
    const std::unique_ptr<addrinfo, void (*)(addrinfo *)> addresses(found, freeaddrinfo);
    const int socket = socket_create(6, "0.0.0.0", 0, 0, 1);
    if (socket == -1)
        return false;
    if (connect_with_timeout(socket, *reinterpret_cast<const sockaddr_in *>(addresses->ai_addr)) != 0) {
        close(socket);
        return false;
    }
    // From here on the connection owns the socket and closes it; until then each failure has to.
    m_connection.open(socket);
    return true;
}

int CDistributeCamera::start_real_play(int stream)
{
    std::lock_guard lock(m_requesting);
    m_isPlaying = true; // first, or the key frame at the start might be dropped
    m_pictureDeadline.start();
    // Sent once: after a stop, a further start only lets media through again. A request that
    // failed is tried again by the next call.
    m_isRequested = m_isRequested || sendVideoRequest(stream);
    if (!m_isRequested)
        return -1;
    push_event_message(COM_AVD_EVENT_CONNECTED);
    return 0;
}

bool CDistributeCamera::sendVideoRequest(int stream)
{
    VideoRequest request{};
    setField(request.deviceName, m_deviceName);
    setField(request.lookupHost, m_lookupHost);
    setField(request.userName, m_userName);
    setField(request.password, m_password);
    request.stream = stream;
    request.requestValue = m_requestValue;
    const bool isSent = m_connection.send(bytesOf(request));
    NETSDK_LOG("start_real_play() send video request' result is %d.", isSent ? int(sizeof request) : -1);
    return isSent;
}

int CDistributeCamera::stop_real_play()
{
    // The server is not told. Media keeps arriving, and the thread reads and drops it, so the
    // stream stays in step.
    m_isPlaying = false;
    m_pictureDeadline.stop();
    return 0;
}

int CDistributeCamera::get_video_data(void *destination)
{
    // No size is known here, so the destination must have room for a picture of
    // PictureQueue::longestPicture bytes.
    const std::uint32_t length = m_video.takeRecord(destination, UINT32_MAX);
    if (length == 0)
        sleep_ms(1);
    return int(length);
}

// Requests nothing: sound comes over the same connection as video and is queued while m_isPlaying
// is set.
int CDistributeCamera::start_listen()
{
    push_event_message(COM_AVD_EVENT_LISTENING);
    return 0;
}

int CDistributeCamera::get_audio_data(void *destination, int length)
{
    // The result is the full length or 0, never a part of it.
    return length > 0 && m_audio.takeBytes(destination, std::uint32_t(length)) ? length : 0;
}

void CDistributeCamera::receiveMedia()
{
    m_mediaThread.sleep(300); // applications expect the event a little after the open
    push_event_message(COM_AVD_EVENT_CONNECTED);

    const auto readHeader = [](const void *bytes) -> std::optional<std::int64_t> {
        MediaHeader header;
        // Copied because a header can start at any offset in the reader's buffer, aligned or not.
        std::memcpy(&header, bytes, sizeof header);
        // A length of 0 is a valid message without a body, whereas a negative one ends the stream.
        // There is no search for the next start code.
        if (header.startCode == startCode && header.length >= 0)
            return header.length;
        NETSDK_LOG("MediaRecvThread recv startcode error");
        return std::nullopt;
    };
    const auto readBody = [this](const void *bytes, std::string_view body) {
        MediaHeader header;
        std::memcpy(&header, bytes, sizeof header);
        if (m_isPlaying && header.type == Video) {
            // Only pictures extend the deadline; sound alone does not.
            m_pictureDeadline.extend();
            m_video.putRecord({body});
        } else if (m_isPlaying && header.type == Audio) {
            m_audio.putBytes(body);
        }
        // Unknown types and media that arrives while stopped are dropped without ending the
        // stream.
        return true;
    };
    MessageReader reader(sizeof(MediaHeader), PictureQueue::longestPicture, readHeader, readBody);
    // A stop that was asked for stays silent. Only a lost connection or a broken stream changes
    // the status and raises the event.
    if (reader.run(m_connection, m_mediaThread.isRunning()) == MessageReader::End::Stopped)
        return;
    NETSDK_LOG("MediaRecvThread recv  error");
    m_status = Disconnected;
    push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
}

} // namespace netsdk
