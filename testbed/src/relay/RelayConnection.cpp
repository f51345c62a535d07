#include "RelayConnection.h"

#include "../Cameras.h"
#include "../Texts.h"
#include "CameraReplies.h"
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

enum Result : unsigned { Accepted = 0, WrongToken = 2001, WrongRequest = 2008, CameraUnavailable = 2011 };
enum Command { Play = 1, Stop = 2, Thumbnail = 3, Query = 4, AppMessage = 30, DeviceRequest = 33, DeviceResponse = 34 };
constexpr unsigned errorReport = 4, nothingRecorded = 404, messageStream = 6;

bool isReachable(const Json *camera)
{
    return camera && camera->at("family") <= 1 && !camera->value("isOffline", false);
}

RelayFrame describe(const RelayMessage &message, const std::string &bytes)
{
    RelayFrame frame;
    frame.bytes = bytes;
    frame.requestId = message.device_log().request_id();
    const auto set = [&](RelayFrame::Kind kind, unsigned code, const std::string &device, const std::string &content) {
        frame.kind = kind;
        frame.code = static_cast<int>(code);
        frame.deviceId = device;
        frame.content = content;
    };
    if (const auto &request = message.request(); message.has_request())
        set(RelayFrame::Connect, request.request_type(), request.dst_device_id(), request.reserved_text());
    else if (const auto &command = message.client_cmd(); message.has_client_cmd())
        set(RelayFrame::Command, command.cmd(), command.device_id(), command.content());
    else if (const auto &package = message.media_package(); message.has_media_package())
        set(RelayFrame::Package, package.package_type(), package.device_id(), package.data());
    else if (const auto &items = message.message_cmd(); message.has_message_cmd())
        set(RelayFrame::MessageCommand, items.cmd(), items.dst_device_id(), "");
    else if (const auto &signal = message.p2p_msg_cmd(); message.has_p2p_msg_cmd())
        set(RelayFrame::Signal, signal.signal_type(), signal.dst_device_id(), signal.content());
    else if (message.has_ping() || message.has_pong())
        frame.kind = message.has_ping() ? RelayFrame::Ping : RelayFrame::Pong;
    return frame;
}

bool parse(const std::string &body, RelayMessage &message)
{
    if (message.ParsePartialFromString(body) && message.IsInitialized())
        return true;
    std::fprintf(stderr, "The relay dropped a frame of %zu bytes that is no complete message.\n", body.size());
    return false;
}

} // namespace

RelayConnection::RelayConnection(RelayServer &server, int socket, SSL_CTX *tls)
    : m_server(server), m_socket(socket, tls), m_thread(os::startThread("testbed-relay", [this] {
        // OpenSSL writes with write(), which raises SIGPIPE when the client is gone.
        sigset_t brokenPipe;
        sigemptyset(&brokenPipe);
        sigaddset(&brokenPipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
        try {
            serve();
        } catch (const std::exception &surprise) {
            std::fprintf(stderr, "organisation.json or a client surprised the relay: %s\n", surprise.what());
        }
        m_server.leave(*this);
        m_socket.hangUp();
        m_isOver = true;
    }))
{
}

RelayConnection::~RelayConnection()
{
    m_socket.hangUp();
    m_thread.join();
}

void RelayConnection::serve()
{
    if (!m_socket.handshake() || !accept())
        return;
    while (m_socket.isOpen()) {
        runTasks();
        while (const std::optional<std::string> body = m_socket.read())
            handle(*body);
        sendDuePackages();
        m_socket.waitUntil(m_stream ? m_stream->nextDue() : Clock::now() + 1min);
    }
}

bool RelayConnection::accept()
{
    const Clock::time_point deadline = Clock::now() + 30s;
    std::optional<std::string> body;
    while (!(body = m_socket.read()) && m_socket.isOpen() && Clock::now() < deadline)
        m_socket.waitUntil(deadline);
    RelayMessage message;
    if (!body || !parse(*body, message) || !message.has_request())
        return false;
    m_clientId = message.request().device_id();
    m_serial = message.request().dst_device_id();

    const std::optional<int> refusal = m_server.takeFault(m_serial, StreamFault::Refuse);
    const unsigned result = refusal ? *refusal : resultFor(message.request());
    const int headLength = m_server.takeFault(m_serial, StreamFault::HeadLength).value_or(4);
    if (result == Accepted)
        m_server.enter(*this);
    m_server.record(*this, describe(message, *body));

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
    m_socket.setHeadLength(headLength == 2 ? 2 : 4);
    return result == Accepted;
}

unsigned RelayConnection::resultFor(const ::Request &request)
{
    const auto refuse = [&](Result result, const char *reason) {
        std::fprintf(stderr, "The relay refused \"%s\" with %u: %s\n", m_serial.c_str(), result, reason);
        return result;
    };
    const bool isMessageStream = request.request_type() == messageStream;
    if (request.version() != "13.0" || m_clientId.empty())
        return refuse(WrongRequest, "the version is not 13.0, or the client has no id");
    if (isMessageStream ? request.product_key().empty() || !m_serial.empty() : m_serial.empty())
        return refuse(WrongRequest, "a message stream names a product key, any other stream a camera");

    Result result = Accepted;
    m_server.withState([&](State &state) {
        if (!state.sessions.find(request.cloud_token()))
            result = refuse(WrongToken, "the token names no session");
        else if (!isMessageStream && !isReachable(state.organisation.find("cameras", "serial", m_serial)))
            result = refuse(CameraUnavailable, "no such camera is online");
    });
    return result;
}

void RelayConnection::post(std::function<void()> task)
{
    const std::lock_guard lock(m_mutex);
    m_tasks.push_back(std::move(task));
    m_socket.wake();
}

void RelayConnection::runTasks()
{
    std::unique_lock lock(m_mutex);
    const std::vector<std::function<void()>> tasks = std::exchange(m_tasks, {});
    lock.unlock();
    for (const auto &task : tasks)
        task();
}

void RelayConnection::send(std::string bytes, bool isFramed)
{
    post([this, bytes = std::move(bytes), isFramed] {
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
        m_socket.sleepUntil(Clock::now() + std::chrono::milliseconds(fault.value));
        break;
    case StreamFault::Cut:
        m_socket.writeUnframed(bigEndian(1000, 4) + "the rest never arrives");
        m_socket.hangUp();
        break;
    case StreamFault::Garbage:
        m_socket.write(std::string(300, '\xFF'));
        m_isNextFrameNoise = true;
        break;
    case StreamFault::Resize:
        m_isResized = !m_isResized;
        break;
    case StreamFault::NoMedia:
        m_sendsMedia = false;
        break;
    case StreamFault::Error:
        stopPlaying(fault.value);
        break;
    case StreamFault::Refuse:
    case StreamFault::HeadLength:
        break;
    }
}

void RelayConnection::handle(const std::string &body)
{
    RelayMessage message;
    if (!parse(body, message))
        return;
    if (message.type() == RELAY_PING) {
        RelayMessage pong;
        pong.set_type(RELAY_PONG);
        pong.mutable_pong()->set_value(0);
        write(pong);
    } else if (message.type() == RELAY_CLIENT_CMD) {
        handleCommand(message.client_cmd());
    } else if (message.type() == RELAY_P2P_MSG) {
        m_server.sendToClient(message.p2p_msg_cmd().dst_device_id(), body);
    } else if (message.type() == RELAY_MEDIA_PACKAGE && message.media_package().package_type() == 1) {
        m_server.setTalking(*this, !message.media_package().data().empty());
    } else if (message.type() == RELAY_MESSAGE_CMD && message.message_cmd().cmd() == 6 && !m_serial.empty()) {
        write(replyToFaceQuery(media(), m_clientId));
    }
    // Last, so that whoever waits for the frame also sees what it changed.
    m_server.record(*this, describe(message, body));
}

void RelayConnection::handleCommand(const ClientCmd &command)
{
    if (command.cmd() == DeviceRequest)
        forwardToDevice(command);
    else if (!m_serial.empty())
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
        if (Json::parse(command.content(), nullptr, false).contains("live_count")) {
            RelayMessage reply = serverCommand(AppMessage);
            reply.mutable_server_cmd()->set_content(Json{{"live_count", m_server.viewerCount(m_serial)}}.dump());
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
    m_server.withState([&](State &state) {
        Json *camera = state.organisation.find("cameras", "serial", command.device_id());
        if (isReachable(camera))
            response.set_content(replyToDeviceMessage(*camera, command.content()));
        else
            response.set_error_code(CameraUnavailable);
    });
    write(reply);
}

void RelayConnection::startPlaying(const std::string &parameters)
{
    const CameraMedia camera = media();
    m_isLive = parameters.empty();
    if (m_isLive) {
        m_stream.emplace(camera, camera.liveQuality, now(), m_server.clockStart());
    } else {
        const Json wish = Json::parse(parameters, nullptr, false);
        const Json start = wish.is_object() ? wish.value("start_time", Json()) : Json();
        if (!start.is_number_integer() || start < camera.cardStart || start > now())
            return stopPlaying(nothingRecorded);
        // The card holds the standard quality. Its time stamps start a little before the first key frame.
        m_stream.emplace(camera, footage::Quality::Standard, start, start.get<std::int64_t>() - 10000);
    }
    m_isPlaying = true;
}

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

void RelayConnection::sendDuePackages()
{
    while (m_stream && m_socket.isOpen() && m_stream->nextDue() <= Clock::now()) {
        if (m_stream->isAtKeyFrame()) {
            const bool isHigh = m_isLive && media().liveQuality == footage::Quality::High;
            m_stream->setQuality(isHigh != m_isResized ? footage::Quality::High : footage::Quality::Standard);
        }
        CameraStream::Package next = m_stream->next();
        if (!m_sendsMedia)
            continue;
        if (next.type == 2 && std::exchange(m_isNextFrameNoise, false))
            std::generate(next.payload.begin(), next.payload.end(), std::minstd_rand(next.sequence));

        RelayMessage message = mediaPackage(next.type, std::move(next.payload));
        MediaPackage &package = *message.mutable_media_package();
        package.set_key_frame(next.isKey);
        package.set_duration(next.duration);
        package.set_start_time(next.time);
        package.set_seq(next.sequence);
        if (next.isKey) {
            package.set_utc_time(next.utc);
            if (const std::string talker = m_server.talker(m_serial); !talker.empty())
                package.set_device_id(talker);
        }
        write(message);
    }
}

CameraMedia RelayConnection::media() const
{
    std::optional<CameraMedia> media;
    m_server.withState([&](State &state) { media.emplace(state, cameraWith(state, m_serial)); });
    return *media;
}

void RelayConnection::write(const RelayMessage &message)
{
    m_socket.write(message.SerializeAsString());
}

} // namespace testbed
