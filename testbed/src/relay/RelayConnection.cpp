/*
 * Serves one relay client from the TLS handshake to the hang-up, on a thread that the constructor
 * starts. The connect request is checked and answered first. After that a loop runs queued tasks,
 * handles the frames that have arrived, sends the media packages that are due and sleeps until
 * there is more to do. Other threads do not touch the stream or the fault settings: they queue a
 * task and wake the socket, so those fields need no lock. What connections share, such as who is
 * talking, is kept by the server.
 */
#include "RelayConnection.h"

#include "../Texts.h"
#include "CameraReplies.h"
#include "RelayFrames.h"
#include "RelayServer.h"

#include <PlatformOs/Threads.h>
#include <RelayMessage.pb.h>

#include <csignal>
#include <random>
#include <utility>

namespace testbed {

namespace {

using Clock = FrameSocket::Clock;
using namespace std::chrono_literals;

// Sent to the client as the result of its connect request; CameraUnavailable also serves as the
// error code of an unanswered device request.
enum Result : unsigned { Accepted = 0, WrongToken = 2001, WrongRequest = 2008, CameraUnavailable = 2011 };
enum Command { Play = 1, Stop = 2, Thumbnail = 3, Query = 4, AppMessage = 30, DeviceRequest = 33, DeviceResponse = 34 };
// Three unrelated number spaces: a server command, an error code that it carries, and a request
// type.
constexpr unsigned errorReport = 4, nothingRecorded = 404, messageStream = 6;

// Null, for a camera that was not found, counts as unreachable, and a missing "isOffline" as
// online. A camera without "family" makes at() throw, which ends the connection.
bool isReachable(const Json *camera)
{
    return camera && camera->at("family") <= 1 && !camera->value("isOffline", false);
}

std::string signalMessage(P2PMsgType type, const std::string &from, const std::string &to, const std::string &text)
{
    RelayMessage message;
    message.set_type(RELAY_P2P_MSG);
    P2PMsgCmd &signal = *message.mutable_p2p_msg_cmd();
    signal.set_signal_type(type);
    signal.set_number_2(1);
    signal.set_src_device_id(from);
    signal.set_dst_device_id(to);
    signal.set_content(text);
    return message.SerializeAsString();
}

} // namespace

// The thread starts in the last initialiser and may use every other member at once, so m_thread
// has to remain the last member declared.
RelayConnection::RelayConnection(RelayServer &server, int socket, SSL_CTX *tls)
    : m_server(server), m_socket(socket, tls), m_thread(os::startThread("testbed-relay", [this] {
        // OpenSSL writes with write(), which raises SIGPIPE when the client is gone.
        sigset_t brokenPipe;
        sigemptyset(&brokenPipe);
        sigaddset(&brokenPipe, SIGPIPE);
        // The mask applies to this thread alone. With the signal blocked, a write to a closed
        // connection fails with an error instead of ending the process.
        pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
        try {
            serve();
        } catch (const std::exception &error) {
            std::fprintf(stderr, "The relay has ended a connection. organisation.json or a request is invalid: %s\n",
                         error.what());
        }
        // The server must drop its pointer to this connection before the object can go. m_isOver
        // comes last, because the accepting thread destroys connections that report it.
        m_server.leave(*this);
        m_socket.hangUp();
        m_isOver = true;
    }))
{
}

RelayConnection::~RelayConnection()
{
    // Hanging up ends the loop in serve(); without it the join could wait for as long as the
    // client stays.
    m_socket.hangUp();
    m_thread.join();
}

void RelayConnection::serve()
{
    if (!m_socket.handshake() || !accept())
        return;
    while (m_socket.isOpen()) {
        // Tasks come first, so a fault or message queued during accept() takes effect before the
        // client's next frame is handled.
        runTasks();
        while (const std::optional<std::string> body = m_socket.read())
            handle(*body);
        sendDuePackages();
        // Without a stream nothing is due, and the minute is merely an upper limit: arriving bytes
        // and post() end the wait earlier.
        m_socket.waitUntil(m_stream ? nextPackageDue() : Clock::now() + 1min);
    }
}

bool RelayConnection::accept()
{
    const Clock::time_point deadline = Clock::now() + 30s;
    std::optional<std::string> body;
    // A wait can end before the whole frame is there, so reading is tried again until the body is
    // complete, the socket closes or 30 seconds have passed.
    while (!(body = m_socket.read()) && m_socket.isOpen() && Clock::now() < deadline)
        m_socket.waitUntil(deadline);
    RelayMessage message;
    if (!body || !parseFrame(*body, message) || !message.has_request())
        return false;
    // Both are set before enter() hands this object to the server, since other threads then read
    // them without a lock.
    m_clientId = message.request().device_id();
    m_camera = message.request().dst_device_id();

    const std::optional<int> refusal = m_server.takeFault(m_camera, StreamFault::Refuse);
    // A waiting Refuse fault supplies the result itself, and the request is then not checked at
    // all.
    const unsigned result = refusal ? *refusal : resultFor(message.request());
    const int headLength = m_server.takeFault(m_camera, StreamFault::HeadLength).value_or(4);
    // Entering precedes recording, so whoever waits for the Connect frame finds the connection
    // counted. Anything sent to it from now on is queued and cannot overtake the reply below.
    if (result == Accepted)
        m_server.enter(*this);
    m_server.record(m_camera, m_clientId, describeFrame(message, *body));

    RelayMessage reply;
    reply.set_type(RELAY_TYPE_2);
    Response &response = *reply.mutable_response();
    response.set_result(result);
    response.set_server_time(std::to_string(now()));
    response.set_number_3(0);
    response.set_text_5("");
    response.set_number_6(0);
    response.set_head_len(headLength);
    write(reply);
    // Changed only after the reply, which still has the four-byte prefix. A faulty length such as
    // 3 is announced to the client, but the frames keep four bytes.
    m_socket.setHeadLength(headLength == 2 ? 2 : 4);
    return result == Accepted;
}

unsigned RelayConnection::resultFor(const ::Request &request)
{
    const auto refuse = [&](Result result, const char *reason) {
        std::fprintf(stderr, "The relay refused \"%s\" with %u: %s\n", m_camera.c_str(), result, reason);
        return result;
    };
    const bool isMessageStream = request.request_type() == messageStream;
    if (request.version() != "13.0" || m_clientId.empty())
        return refuse(WrongRequest, "the version is not 13.0, or the client has no id");
    // A message stream belongs to no camera, so naming one is as wrong there as leaving it out
    // elsewhere.
    if (isMessageStream ? request.product_key().empty() || !m_camera.empty() : m_camera.empty())
        return refuse(WrongRequest, "a message stream names a product key, any other stream a camera");

    Result result = Accepted;
    m_server.withState([&](State &state) {
        const Sessions::Session *session = state.sessions.find(request.cloud_token());
        // Kept for startPlaying(): a value other than 0 makes the connection play the memory card
        // from that time.
        m_playsFrom = session ? session->playsFrom : 0;
        // The checks run from token to camera. A token whose user is itself a camera opens that
        // camera only; a token of any other user is not tied to one here.
        if (!session)
            result = refuse(WrongToken, "the token names no session");
        else if (!isMessageStream && session->user != m_camera &&
                 state.organisation.find("cameras", "deviceId", session->user))
            result = refuse(WrongToken, "the token is that of another camera");
        else if (!isMessageStream && !isReachable(state.organisation.find("cameras", "deviceId", m_camera)))
            result = refuse(CameraUnavailable, "no such camera is online");
    });
    return result;
}

void RelayConnection::post(std::function<void()> task)
{
    // Callers may hold the server's mutex, which is therefore locked before this one. Code that
    // holds m_mutex must not call into the server.
    const std::lock_guard lock(m_mutex);
    m_tasks.push_back(std::move(task));
    m_socket.wake();
}

void RelayConnection::runTasks()
{
    std::unique_lock lock(m_mutex);
    // The list is taken out and the lock released before anything runs. A task can take long, as a
    // Stall does, and would otherwise block every thread that calls post().
    const std::vector<std::function<void()>> tasks = std::exchange(m_tasks, {});
    lock.unlock();
    for (const auto &task : tasks)
        task();
}

void RelayConnection::send(std::string bytes, bool isFramed)
{
    post([this, bytes = std::move(bytes), isFramed] {
        // Framed bytes already carry their length prefix and go out as they are; others get one
        // from write().
        isFramed ? m_socket.writeUnframed(bytes) : m_socket.write(bytes);
    });
}

void RelayConnection::addFault(const StreamFault &fault)
{
    post([this, fault] { suffer(fault); });
}

void RelayConnection::suffer(const StreamFault &fault)
{
    switch (fault.kind) {
    case StreamFault::Stall:
        // Blocks the connection's own thread, so neither frames nor packages move meanwhile.
        // Packages that fell due are sent in one go afterwards.
        m_socket.sleepUntil(Clock::now() + std::chrono::milliseconds(fault.value));
        break;
    case StreamFault::Cut:
        // The prefix announces 1000 bytes but only 22 follow, so the client is left inside an
        // unfinished frame when the connection ends.
        m_socket.writeUnframed(bigEndian(1000, 4) + "the rest never arrives");
        m_socket.hangUp();
        break;
    case StreamFault::Garbage:
        // The frame's length is right but its content is no message. The next video package is
        // then spoilt as well, inside a valid message.
        m_socket.write(std::string(300, '\xFF'));
        m_isNextFrameNoise = true;
        break;
    case StreamFault::Resize:
        m_isResized = !m_isResized;
        // Takes effect at the next key frame, see sendDuePackages(); a second Resize switches
        // back.
        break;
    case StreamFault::Inflate:
        m_fillerLength = fault.value;
        break;
    case StreamFault::NoMedia:
        m_sendsMedia = false;
        break;
    case StreamFault::Late:
        m_mediaDelay = std::chrono::milliseconds(fault.value);
        break;
    case StreamFault::Error:
        stopPlaying(fault.value);
        break;
    default:
        break;
    }
}

void RelayConnection::handle(const std::string &body)
{
    RelayMessage message;
    // A body that does not parse is skipped without being recorded, and the connection goes on.
    if (!parseFrame(body, message))
        return;
    if (message.type() == RELAY_PING) {
        RelayMessage pong;
        pong.set_type(RELAY_PONG);
        pong.mutable_pong()->set_value(0);
        write(pong);
    } else if (message.type() == RELAY_CLIENT_CMD) {
        handleCommand(message.client_cmd());
    } else if (message.type() == RELAY_P2P_MSG) {
        forwardSignal(message.p2p_msg_cmd(), body);
    } else if (message.type() == RELAY_MEDIA_PACKAGE && message.media_package().package_type() == 1) {
        // A package with data claims the camera's speaker, an empty one gives it up.
        m_server.setTalking(*this, !message.media_package().data().empty());
    } else if (message.type() == RELAY_MESSAGE_CMD && message.message_cmd().cmd() == 6 && !m_camera.empty()) {
        write(replyToFaceQuery(media(), m_clientId));
    }
    // Last, so that whoever waits for the frame also sees what it changed.
    m_server.record(m_camera, m_clientId, describeFrame(message, body));
}

void RelayConnection::forwardSignal(const P2PMsgCmd &signal, const std::string &body)
{
    const std::string &receiver = signal.dst_device_id();
    if (receiver == "server" && signal.signal_type() == P2P_MSG_GET_SERVER)
        return m_socket.write(signalMessage(P2P_MSG_GET_SERVER, receiver, m_clientId, m_server.peers().serverList()));
    // Signals for anyone but this connection's camera are passed on unchanged. On a message stream
    // m_camera is empty, so that applies to each of them.
    if (receiver != m_camera || m_camera.empty())
        return m_server.sendToClient(receiver, body);
    if (signal.signal_type() != P2P_MSG_THROUGH_NAT_INFO || m_server.peers().suffers(m_camera, StreamFault::PeerDeaf))
        return;
    // The callback captures the server and a copy of the client's id, not this connection, so it
    // may still run after the connection has ended.
    m_server.peers().handleSignal(
        m_clientId, signal.content(), [&server = m_server, client = m_clientId](auto &camera, auto &text) {
            server.sendToClient(client, signalMessage(P2P_MSG_THROUGH_NAT_INFO, camera, client, text));
        });
}

void RelayConnection::handleCommand(const ClientCmd &command)
{
    // A device request names its device itself and therefore works on message streams too; other
    // commands need the camera of this stream.
    if (command.cmd() == DeviceRequest)
        forwardToDevice(command);
    else if (!m_camera.empty())
        handleCameraCommand(command);
}

void RelayConnection::handleCameraCommand(const ClientCmd &command)
{
    switch (command.cmd()) {
    case Play:
        startPlaying(command.content());
        break;
    case Stop:
        stopPlaying();
        break;
    case Thumbnail:
        write(mediaPackage(5, footage::still(media().scene)));
        break;
    case Query:
        if (const std::optional<RelayMessage> reply = replyToQuery(media(), command.content()))
            write(*reply);
        break;
    case AppMessage:
        // Parsing without exceptions yields a discarded value for bad text, and contains() is
        // false for that, so such a message gets no answer.
        if (Json::parse(command.content(), nullptr, false).contains("live_count")) {
            RelayMessage reply = serverCommand(AppMessage);
            reply.mutable_server_cmd()->set_content(Json{{"live_count", m_server.viewerCount(m_camera)}}.dump());
            write(reply);
        }
        break;
    }
}

void RelayConnection::forwardToDevice(const ClientCmd &command)
{
    RelayMessage reply = serverCommand(DeviceResponse);
    ServerCmd &response = *reply.mutable_server_cmd();
    response.set_device_id(command.device_id());
    if (command.has_cmd_id())
        response.set_cmd_id(command.cmd_id());
    // The reply is only filled in under the service's lock; it is written after the lock is
    // released, so a slow client does not hold up the service.
    m_server.withState([&](State &state) {
        Json *camera = state.organisation.find("cameras", "deviceId", command.device_id());
        if (isReachable(camera))
            response.set_content(replyToDeviceMessage(*camera, command.content()));
        else
            response.set_error_code(CameraUnavailable);
    });
    write(reply);
}

void RelayConnection::startPlaying(const std::string &parameters)
{
    CameraMedia camera = media();
    camera.video(camera.liveQuality); // may have to be encoded, which must not make the stream late
    // Fetched again, because `present` would otherwise be older by the time that the encoding
    // took.
    camera = media();
    // The session's own start time outranks the parameters, which are not even parsed when it is
    // set.
    m_isLive = parameters.empty() && m_playsFrom == 0;
    if (m_playsFrom != 0) {
        m_stream.emplace(CameraStream::fromMemoryCard(camera, m_playsFrom));
    } else if (m_isLive) {
        m_stream.emplace(camera, camera.liveQuality, camera.present, m_server.clockStart());
    } else {
        const Json fields = Json::parse(parameters, nullptr, false);
        const Json start = fields.is_object() ? fields.value("start_time", Json()) : Json();
        // Bad JSON, a missing start time and one outside cardStart to present all end here. Any
        // stream that was playing stops too, and the client gets error 404.
        if (!start.is_number_integer() || start < camera.cardStart || start > camera.present)
            return stopPlaying(nothingRecorded);
        m_stream.emplace(CameraStream::fromMemoryCard(camera, start));
    }
    m_isPlaying = true;
}

// With code 0, the default, playing ends without a word to the client.
void RelayConnection::stopPlaying(unsigned errorCode)
{
    m_stream.reset();
    m_isPlaying = false;
    if (errorCode == 0)
        return;
    RelayMessage report = serverCommand(errorReport);
    report.mutable_server_cmd()->set_error_code(errorCode);
    write(report);
}

Clock::time_point RelayConnection::nextPackageDue() const
{
    // Needs a stream; both callers check m_stream first.
    return m_stream->nextDue() + m_mediaDelay;
}

void RelayConnection::sendDuePackages()
{
    // Sends everything that has fallen due, not just one package, so the stream catches up after a
    // delay.
    while (m_stream && m_socket.isOpen() && nextPackageDue() <= Clock::now()) {
        // The quality may change only where a key frame begins, as later frames build on it. A
        // live stream follows the camera's current setting, card playback uses Standard, and
        // Resize swaps the two.
        if (m_stream->isAtKeyFrame()) {
            const footage::Quality quality = m_isLive ? media().liveQuality : footage::Quality::Standard;
            m_stream->setQuality(!m_isResized                            ? quality
                                 : quality == footage::Quality::Standard ? footage::Quality::High
                                                                         : footage::Quality::Standard);
        }
        CameraStream::Package next = m_stream->next();
        // The package is dropped after next() has advanced the stream, so the loop still ends and
        // the timing goes on as usual.
        if (!m_sendsMedia)
            continue;
        // The flag is cleared only by a package of type 2. Seeding with the sequence number makes
        // the noise repeatable, and its length stays that of the real payload.
        if (next.type == 2 && std::exchange(m_isNextFrameNoise, false))
            std::generate(next.payload.begin(), next.payload.end(), std::minstd_rand(next.sequence));
        // Used up by one key frame. A length of 100 appends the four-byte prefix, 0x0C, 100 bytes
        // of 0xFF and the closing 0x80.
        if (next.type == 2 && next.isKey && m_fillerLength > 0) // a filler-data unit, which decoders skip
            next.payload += bigEndian(1, 4) + '\x0C' + std::string(std::exchange(m_fillerLength, 0), '\xFF') + '\x80';

        // Only key packages name the talker, so the server's mutex is not taken for the others.
        const std::string talker = next.isKey ? m_server.talker(m_camera) : "";
        RelayMessage message = mediaPackage(std::move(next));
        if (!talker.empty())
            message.mutable_media_package()->set_device_id(talker);
        write(message);
    }
}

CameraMedia RelayConnection::media() const
{
    return m_server.media(m_camera);
}

void RelayConnection::write(const RelayMessage &message)
{
    m_socket.write(message.SerializeAsString());
}

} // namespace testbed
