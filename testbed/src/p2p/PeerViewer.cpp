/*
 * Serves one session as a camera would: it cuts the received bytes into frames, carries out the
 * requests in them and sends media packages when they fall due. receive() and stop() run on other
 * threads and only change the shared buffer or flag and wake the serving thread. That thread alone
 * uses the stream and writes to the session. In both directions a frame is a length of four bytes,
 * high byte first, and a serialised RelayMessage; some sent frames are followed by raw media.
 */
#include "PeerViewer.h"

#include "../Texts.h"
#include "../relay/CameraReplies.h"
#include "../relay/RelayFrames.h"
#include "../relay/RelayServer.h"

#include <PlatformOs/Threads.h>
#include <RelayMessage.pb.h>

namespace testbed {

namespace {

using Clock = CameraStream::Clock;

// Values of the command field in a client's message.
enum Command { Play = 1, Thumbnail = 3 };
// The first is sent as a command, the second as the type of a media package.
constexpr unsigned clientLimitReached = 100, endOfRecording = 201;
constexpr std::size_t prefixSize = 4;
constexpr int sendTimeout = 10000;

} // namespace

PeerViewer::PeerViewer(RelayServer &server, KESHP2P::_KESHP2PClient transport, KESHP2P::_p2pSessionId session,
                       const KESHP2P::_channelInfo &channel)
    : channelId(channel.channelId)
    , camera(channel.localId)
    , clientId(channel.peerId)
    , m_server(server)
    , m_transport(transport)
    , m_session(session)
    , m_thread(os::startThread("testbed-peer", [this] {
        // An exception that left the thread would end the whole process. Whatever ended serve(),
        // the session is closed afterwards, and m_isOver is set last because the owner may then
        // destroy this object.
        try {
            serve();
        } catch (const std::exception &error) {
            std::fprintf(stderr,
                         "A camera has ended a peer-to-peer session. organisation.json or a request is invalid: %s\n",
                         error.what());
        }
        m_isPlaying = false;
        KESHP2P::destroyP2PSession(&m_transport, m_session);
        m_isOver = true;
    }))
{
}

PeerViewer::~PeerViewer()
{
    // The join waits for the serving thread, so the caller must not hold a lock which that thread
    // still needs.
    stop();
    m_thread.join();
}

void PeerViewer::stop()
{
    // The flag is atomic, yet set under the mutex: otherwise it could change between the waiting
    // thread's check and its sleep, and the wake-up would be lost.
    const std::lock_guard lock(m_mutex);
    m_isStopping = true;
    m_changed.notify_all();
}

void PeerViewer::receive(std::string_view bytes)
{
    const std::lock_guard lock(m_mutex);
    m_received.append(bytes);
    m_changed.notify_all();
}

// What arrived before the session closed is still handled.
void PeerViewer::serve()
{
    for (;;) {
        // The flag is looked at only when no complete frame is left.
        if (const std::optional<std::string> body = waitForFrame())
            handle(*body);
        else if (m_isStopping)
            return;
        sendDuePackages();
    }
}

// Waits no longer than until the next package is due.
std::optional<std::string> PeerViewer::waitForFrame()
{
    std::size_t size = 0;
    const auto hasFrame = [&] {
        // The bytes 0, 0, 1, 2 give a size of 258, so 262 bytes must have arrived. With fewer than
        // four bytes the result is false whatever they hold.
        size = 0;
        for (const unsigned char byte : std::string_view(m_received).substr(0, prefixSize))
            size = size << 8 | byte;
        return m_received.size() >= prefixSize + size;
    };
    std::unique_lock lock(m_mutex);
    // Without a stream, the minute is only an upper bound; the loop in serve() then waits again.
    m_changed.wait_until(lock, m_stream ? nextPackageDue() : Clock::now() + std::chrono::minutes(1),
                         [&] { return m_isStopping || hasFrame(); });
    // Evaluated again after the wait, which also sets `size` for the lines below.
    if (!hasFrame())
        return std::nullopt;
    std::string body = m_received.substr(prefixSize, size);
    m_received.erase(0, prefixSize + size);
    return body;
}

void PeerViewer::handle(const std::string &body)
{
    RelayMessage message;
    // Bytes that do not parse are skipped and leave no record.
    if (!parseFrame(body, message))
        return;
    if (message.type() == RELAY_CLIENT_CMD && message.client_cmd().cmd() == Play)
        startPlaying(message.client_cmd().content());
    else if (message.type() == RELAY_CLIENT_CMD && message.client_cmd().cmd() == Thumbnail)
        write(mediaPackage(5, footage::still(m_server.media(camera).scene)));

    RelayFrame frame = describeFrame(message, body);
    frame.isPeerToPeer = true;
    m_server.record(camera, clientId, std::move(frame));
}

void PeerViewer::startPlaying(const std::string &parameters)
{
    const CameraMedia media = m_server.media(camera);
    const Json fields = Json::parse(parameters, nullptr, false);
    const Json start = fields.is_object() ? fields.value("starttime", Json()) : Json();
    // A new request ends the running stream, even if it is then refused.
    m_stream.reset();
    // Empty parameters ask for live video; anything else must be JSON with an integer "starttime"
    // within the card's range, both ends included. Broken JSON is thus answered with the end of
    // the recording.
    m_isLive = parameters.empty();
    if (m_server.peers().suffers(camera, StreamFault::PeerFull)) {
        RelayMessage refusal;
        refusal.set_type(RELAY_IPCAM_CMD);
        refusal.mutable_ipcam_cmd()->set_cmd(clientLimitReached);
        write(refusal);
    } else if (m_isLive) {
        m_stream.emplace(media, media.liveQuality, media.present, m_server.clockStart());
        m_stream->catchUpWith(media.present);
    } else if (start.is_number_integer() && start >= media.cardStart && start <= media.present) {
        m_stream.emplace(CameraStream::fromMemoryCard(media, start));
    } else {
        write(mediaPackage(endOfRecording, {}));
    }
    m_isPlaying = m_stream.has_value();
}

void PeerViewer::sendDuePackages()
{
    while (m_stream && !m_isStopping && nextPackageDue() <= Clock::now()) {
        // The quality set for the camera may change while it plays, but is taken over only where a
        // key frame comes next.
        if (m_isLive && m_stream->isAtKeyFrame())
            m_stream->setQuality(m_server.media(camera).liveQuality);
        CameraStream::Package next = m_stream->next();
        // The package has already been taken from the stream, so time runs on during the silence
        // and nothing is sent later to make up for it.
        if (m_server.peers().suffers(camera, StreamFault::PeerSilent))
            continue;
        next.isKey = next.isKey && next.type == 2;
        const bool hasTrailer = next.type == 1 || next.type == 2;
        RelayMessage message = mediaPackage(std::move(next));
        std::string trailer;
        // For types 1 and 2 the data leaves the message and follows it as raw bytes.
        if (hasTrailer)
            trailer.swap(*message.mutable_media_package()->mutable_data());
        write(message, trailer);
    }
}

void PeerViewer::write(const RelayMessage &message, std::string_view trailer)
{
    const std::string body = message.SerializeAsString();
    // The prefix counts the body alone. A body of 258 bytes with a trailer of 1000 is sent as 4 +
    // 258 + 1000 bytes.
    std::string bytes = bigEndian(body.size(), prefixSize) + body;
    bytes.append(trailer);
    // After a partial send the client could not find the start of the next frame, so the session
    // ends.
    if (KESHP2P::sendSessionData(&m_transport, m_session, reinterpret_cast<unsigned char *>(bytes.data()), bytes.size(),
                                 false, sendTimeout) != static_cast<int>(bytes.size()))
        m_isStopping = true;
}

} // namespace testbed
