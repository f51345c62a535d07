/*
 * Plays a network camera on the loopback interface, serving several client protocols on a single
 * port. An acceptor thread gives each connection a thread of its own, which alternates between
 * handling input and sending the pictures and sounds that are due. The first bytes of the input
 * select the protocol; a successful request may set the connection's stream, and from then on the
 * serving loop paces media by the clock. The public methods change or read the state shared with
 * those threads, such as refusals, replies and received messages, largely under one mutex. The
 * mutex must not be held while joining a thread that may still want it.
 */
#include "CameraParts.h"

#include "../Crypto.h"

#include <netinet/in.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <stdexcept>

namespace testbed {

namespace {

// Nothing marks the end of such a request, so handle waits for exactly this many bytes. The
// credentials it reads lie inside, the last of them ending at 196 + 64 = 260.
constexpr std::size_t distributionRequestSize = 276;
constexpr auto soundInterval = std::chrono::milliseconds(40); // 320 samples

constexpr int VideoLogin = NetworkCamera::mediaClass; // the first message on a direct stream

std::string httpResponse(const std::string &body)
{
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n" + body;
}

constexpr char httpRefusal[] = "HTTP/1.1 401 Unauthorized\r\nContent-Length: 0\r\n\r\n";

} // namespace

std::string cameraMessage(const std::string &magic, int code, const std::string &body)
{
    // With a magic of four characters the code lies at offset 4, the body size at 15 and the body
    // at 4 + 2 + 9 + 4 + 4 = 23. The parsers of incoming messages read the same offsets.
    return magic + bytesOf(std::int16_t(code)) + std::string(9, '\0') + bytesOf(std::int32_t(body.size())) +
           std::string(4, '\0') + body;
}

NetworkCamera::Parts::Parts() : listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    // Port 0 lets the system pick a free port, which getsockname reads back into the same
    // structure once the socket is bound.
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    auto *name = reinterpret_cast<sockaddr *>(&address);
    if (bind(listener, name, size) != 0 || listen(listener, SOMAXCONN) != 0 || getsockname(listener, name, &size) != 0)
        throw std::runtime_error("no port for a camera");
    port = ntohs(address.sin_port);
    // The thread starts last because a client may be served at once, and replyTo needs the port.
    acceptor = std::thread(&Parts::accept, this);
}

NetworkCamera::Parts::~Parts()
{
    // Set before the shutdown, so that the acceptor finds it when accept4 returns and leaves its
    // loop instead of adding a connection.
    isEnding = true;
    shutdown(listener, SHUT_RDWR);
    acceptor.join();
    // With the acceptor joined, the list can no longer grow. The mutex is not taken here: a
    // connection's thread may need it to finish, and joining that thread while holding it would
    // deadlock.
    for (Connection &connection : connections) {
        // The shutdown makes recv return 0, which ends serve. The descriptor is closed only after
        // the join, or its number could be reused while the thread still reads from it.
        shutdown(connection.socket, SHUT_RDWR);
        connection.thread.join();
        close(connection.socket);
    }
    close(listener);
}

void NetworkCamera::Parts::accept()
{
    for (;;) {
        const int socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (isEnding)
            return;
        std::lock_guard lock(mutex);
        forgetEnded();
        // The thread keeps a reference to this element, so the container must not move elements
        // when others are added or erased.
        Connection &connection = connections.emplace_back();
        connection.socket = socket;
        connection.thread = std::thread([this, &connection] {
            serve(connection);
            // The client sees the end here, but the descriptor stays open for whoever joins the
            // thread to close. Setting hasEnded comes last, so a join after it waits only for the
            // thread to return.
            shutdown(connection.socket, SHUT_RDWR);
            connection.hasEnded = true;
        });
    }
}

// The caller must hold the mutex. Joining under it is possible because a thread that has set
// hasEnded takes no more locks.
void NetworkCamera::Parts::forgetEnded()
{
    for (auto connection = connections.begin(); connection != connections.end();) {
        if (!connection->hasEnded) {
            ++connection;
            continue;
        }
        connection->thread.join();
        close(connection->socket);
        connection = connections.erase(connection);
    }
}

void NetworkCamera::Parts::serve(Connection &connection)
{
    char buffer[65536];
    for (;;) {
        // A negative timeout makes poll wait until the client sends something, which suits a
        // connection without a stream or a silent camera.
        int wait = -1;
        if (connection.stream != Stream::None && !isSilent) {
            const auto left = stream(connection) - Clock::now();
            // Rounding up keeps poll from waking just before the due time and spinning: 12.3 ms
            // left gives 13. Overdue media gives 0, as a negative value would wait forever.
            wait = int(std::max<std::int64_t>(std::chrono::ceil<std::chrono::milliseconds>(left).count(), 0));
        }
        pollfd polled{connection.socket, POLLIN, 0};
        if (poll(&polled, 1, wait) <= 0)
            continue;
        const ssize_t count = recv(connection.socket, buffer, sizeof buffer, 0);
        // Zero means that the client has closed or that cut or the destructor has shut the socket
        // down.
        if (count <= 0)
            return;
        // A silent camera still reads and keeps the input, so clients can go on writing but get no
        // answer.
        connection.input.append(buffer, std::size_t(count));
        if (!isSilent && !handle(connection))
            return;
    }
}

// What the first bytes say decides who is wanted.
bool NetworkCamera::Parts::handle(Connection &connection)
{
    std::string &input = connection.input;
    // Input may arrive in pieces or several messages at once, so the loop takes complete messages
    // and leaves an incomplete one for the next call. Returning true keeps the connection open,
    // false ends it.
    while (input.size() >= 4) {
        // A peer greeting sets the session, after which the bytes belong to that session's
        // messages and the prefixes below no longer apply.
        if (connection.session != 0) {
            handlePeer(connection);
            return true;
        }
        if (input.compare(0, 4, "UDTT") == 0) {
            if (input.size() < peerGreetingSize)
                return true;
            if (!greetPeer(connection))
                return false;
        } else if (input.compare(0, 4, "GET ") == 0) {
            const std::size_t end = input.find("\r\n\r\n");
            if (end == std::string::npos)
                return true;
            // The line break of the last header is kept, so that handleHttp finds a '\r' after the
            // token even if that header comes last.
            const std::string request = input.substr(0, end + 2);
            input.erase(0, end + 4);
            if (!handleHttp(connection, request))
                return false;
        } else if (input.compare(0, 3, "MO_") == 0) {
            // An incomplete header counts as length 0, which the next check turns into waiting. A
            // negative size is taken as 0.
            const std::size_t length = input.size() < messageHeaderSize ? 0 : std::max(numberAt(input, 15), 0);
            if (input.size() < messageHeaderSize + length)
                return true;
            // Only the low 16 bits are the code. Adding mediaClass for "MO_V" keeps its codes
            // apart from the same numbers under "MO_O"; code 0 thus becomes VideoLogin.
            const int code = std::uint16_t(numberAt(input, 4)) + (input[3] == 'V' ? mediaClass : 0);
            const std::string body = input.substr(messageHeaderSize, length);
            input.erase(0, messageHeaderSize + length);
            record({code, body, {}, {}, 0});
            if (!handleMessage(connection, code, body))
                return false;
        } else {
            if (input.size() < distributionRequestSize)
                return true;
            // Recorded before the credentials are checked, so received also shows requests that
            // are turned away.
            record({distribution, input.substr(0, distributionRequestSize), {}, {}, 0});
            if (textAt(input, 132, 64) != user || textAt(input, 196, 64) != password)
                return false;
            input.erase(0, distributionRequestSize);
            connection.stream = Stream::Distribution;
        }
    }
    return true;
}

bool NetworkCamera::Parts::handleMessage(Connection &connection, int code, const std::string &body)
{
    std::unique_lock lock(mutex);
    // A value set by refuse replaces the usual 0, but failed credentials below still put 1 in its
    // place.
    const auto refusal = refusals.find(code);
    int result = refusal == refusals.end() ? 0 : refusal->second;
    int channel = 0;
    switch (code) {
    case Login:
        // A login with a body marks the connection as relayed and must hold the digest of the
        // credentials. One without a body is answered as it is, and Verify checks the credentials.
        connection.isRelayed = !body.empty();
        if (connection.isRelayed && textAt(body, 68, 32) != hex(md5(std::string("user=") + user + "&pwd=" + password)))
            result = 1;
        break;
    case Verify:
        if (textAt(body, 0, 13) != user || textAt(body, 13, 13) != password)
            result = 1;
        break;
    // A relayed client gets its video on this same connection. Otherwise the answer carries a new
    // channel number, which the client sends in a VideoLogin on a second connection to get the
    // pictures there.
    case StartVideo:
        if (connection.isRelayed)
            connection.stream = result == 0 ? Stream::Relay : connection.stream;
        else
            channels.insert(channel = connection.channel = ++lastChannel);
        break;
    case StartSound:
        // This belongs to the camera, not the connection, because a direct client asks on one
        // connection and hears the sound on another.
        isListenedTo = result == 0;
        channel = 1;
        break;
    case StartTalk:
        channel = 2;
        break;
    case VideoLogin:
        connection.channel = numberAt(body, 0);
        // The number must come from an earlier StartVideo that has not been stopped. Success has
        // no answer but the media itself.
        if (!channels.count(connection.channel))
            return false;
        connection.stream = Stream::Direct;
        return true;
    case StopVideo:
        // The pictures may run on another connection, whose thread notices in stream that its
        // channel is gone. Clearing the stream below ends a relayed video, which runs on this one.
        channels.erase(connection.channel);
        connection.stream = Stream::None;
        return true;
    case StopSound:
        isListenedTo = false;
        return true;
    default:
        return true;
    }
    lock.unlock();
    // An answer has the request's code plus one, then a 16-bit result and a 32-bit channel, which
    // stays 0 where none applies.
    connection.send(cameraMessage("MO_O", code + 1, bytesOf(std::int16_t(result)) + bytesOf(std::int32_t(channel))));
    return true;
}

bool NetworkCamera::Parts::handleHttp(Connection &connection, const std::string &text)
{
    Request request;
    // The text is known to start with "GET ", so the target begins at 4. From "GET /a?b=1
    // HTTP/1.1" come the target "/a?b=1", the path "/a" and the query "b=1".
    const std::string target = text.substr(4, text.find(' ', 4) - 4);
    request.path = target.substr(0, target.find('?'));
    // Without a '?' the path is the whole target, and one past its end would make substr throw;
    // the minimum yields an empty query instead.
    request.query = target.substr(std::min(request.path.size() + 1, target.size()));
    const std::size_t tokenHeader = text.find("\r\ntoken:");
    if (tokenHeader != std::string::npos) {
        const std::size_t start = text.find_first_not_of(' ', tokenHeader + 8);
        request.headers["token"] = text.substr(start, text.find('\r', start) - start);
    }
    record({http, text, target, request.header("token"), 0});

    if (request.path == "/livestream.cgi") {
        const Json query = fieldsOf(request);
        if (query.value("user", "") == user && query.value("pwd", "") == password)
            connection.stream = Stream::Http;
        else
            connection.send(httpRefusal);
        // The connection stays open here, also after a refusal, whereas the other paths get one
        // reply and are closed.
        return true;
    }
    connection.send(httpResponse(replyTo(request)));
    return false;
}

std::string NetworkCamera::Parts::replyTo(const Request &request)
{
    const std::string here = "127.0.0.1:" + std::to_string(port);
    {
        std::lock_guard lock(mutex);
        // Replies given through setReply win over the built-in ones below. An unknown path gets an
        // empty body, still with status 200.
        const auto reply = replies.find(request.path);
        if (reply != replies.end())
            return reply->second;
    }
    if (request.path == "/ddns/Device!getTurnServer.action")
        return R"({"server":")" + here + R"(","result":0})";
    if (request.path == "/ddns/CGI!getTurnInfoByUID.action")
        return R"({"result":0})" + here + ",0";
    if (request.path == "/regclient") // clients add what the port above exceeds 9999 by
        return "127.0.0.1:" + std::to_string(std::min(port, 9999));
    if (request.path == "/ddns/Device!toGetDevice.action")
        return Json{{"device",
                     {{"ddnsname", "yard"},
                      {"ip", "127.0.0.1"},
                      {"port", port},
                      {"username", user},
                      {"password", password},
                      {"linkTypeId", 1},
                      {"factoryTypeId", 1}}}}
            .dump();
    if (request.path == "/api/assign/device/getDeviceUserInfo") {
        if (request.header("token") != token)
            return R"({"success":false})";
        return Json{{"success", true}, {"data", {{"device", {{"equipAdmin", user}, {"equipPass", password}}}}}}.dump();
    }
    return {};
}

// Sends what is due and returns when the next picture or sound is.
NetworkCamera::Parts::Clock::time_point NetworkCamera::Parts::stream(Connection &connection)
{
    const auto now = Clock::now();
    // The zero time marks a stream that has not begun. From here on, start is the moment at which
    // the clip's time 0 falls, and the due times count from it.
    if (connection.start == Clock::time_point())
        connection.start = connection.nextSound = now;
    {
        std::lock_guard lock(mutex);
        // StopVideo has removed the channel: nothing is sent, the connection stays open, and the
        // question is asked again after one sound interval.
        if (connection.stream == Stream::Direct && !channels.count(connection.channel))
            return now + soundInterval;
    }
    // This must come before the clip is chosen, as it may change the play count, the next frame
    // and the start.
    if (connection.stream == Stream::PeerVideo)
        followPlayback(connection);
    const footage::Clip &clip = connection.playCount > 0 ? recording : video;
    const auto dueTime = [&] {
        return connection.start + std::chrono::milliseconds(clip.timeOf(connection.nextFrame));
    };
    // A late thread sends the overdue frames in a row, so the stream keeps pace with the clock
    // instead of drifting.
    for (; dueTime() <= now; ++connection.nextFrame) {
        const footage::Frame &frame = clip.frameAt(connection.nextFrame);
        sendMedia(connection, true, picture(frame), frame.isKey, clip.timeOf(connection.nextFrame));
    }
    // The time advances even if the sound is not sent, so a client that asks for sound later gets
    // no burst of old sound. Direct and relayed streams need StartSound; the other kinds named
    // here do not.
    for (; connection.nextSound <= now; connection.nextSound += soundInterval) {
        const auto time = std::uint64_t((connection.nextSound - connection.start) / std::chrono::milliseconds(1));
        if (isListenedTo || connection.stream == Stream::Distribution || connection.stream == Stream::Http ||
            connection.stream == Stream::PeerSound)
            sendMedia(connection, false, sound.frameAt(sound.indexAt(time)).data, false, time);
    }
    return std::min(dueTime(), connection.nextSound);
}

std::string NetworkCamera::Parts::picture(const footage::Frame &frame) const
{
    const std::string filler{0, 0, 0, 1, 12, '\x80'}; // decoders pass over it
    const std::size_t size = frame.isKey ? keyFrameSize : pictureSize;
    // A frame that leaves no room for the filler goes out unchanged, so the set size is a minimum,
    // not a limit.
    if (frame.data.size() + filler.size() > size)
        return frame.data;
    std::string filledUp = frame.data + filler;
    // The padding goes before the filler's final byte, which must stay last. For a frame of 600
    // bytes and a size of 1000, 394 bytes are inserted into 606.
    filledUp.insert(filledUp.size() - 1, size - filledUp.size(), '\xFF');
    return filledUp;
}

void NetworkCamera::Parts::sendMedia(Connection &connection, bool isVideo, const std::string &data, bool isKey,
                                     std::uint64_t time)
{
    // Each stream kind frames the same data differently. Distribution and HTTP media both have 16
    // bytes in front; in the HTTP form the first is 0 for a key frame, 1 for another picture and 2
    // for sound.
    const std::string length = bytesOf(std::int32_t(data.size()));
    switch (connection.stream) {
    case Stream::Direct:
        connection.send(isVideo ? cameraMessage("MO_V", 1, std::string(13, '\0') + data)
                                : cameraMessage("MO_V", 2, std::string(17, '\0') + std::string(160, '\x31')));
        break;
    case Stream::Relay:
        connection.send(cameraMessage("MO_V", isVideo ? 1 : 2,
                                      std::string(32, '\0') + bytesOf(time) + bytesOf(isKey ? 1 : 3) +
                                          std::string(8, '\0') + data));
        break;
    case Stream::Distribution:
        connection.send(bytesOf(0x00020002) + length + bytesOf(isVideo ? 0 : 1) + bytesOf(0) + data);
        break;
    case Stream::Http:
        connection.send(std::string(1, char(isVideo ? !isKey : 2)) + std::string(7, '\0') + length +
                        std::string(4, '\0') + data);
        break;
    case Stream::PeerVideo:
    case Stream::PeerSound:
        // A peer connection carries either pictures or sound, so the other kind is dropped here.
        if (isVideo == (connection.stream == Stream::PeerVideo))
            sendPeerMedia(connection, data, isKey, time);
        break;
    case Stream::None:
        break;
    }
}

void NetworkCamera::Parts::record(const Received &what)
{
    std::lock_guard lock(mutex);
    received.push_back(what);
    changed.notify_all();
}

NetworkCamera::NetworkCamera() : m_parts(std::make_unique<Parts>()) {}
NetworkCamera::~NetworkCamera() = default;

int NetworkCamera::port() const
{
    return m_parts->port;
}

std::string NetworkCamera::address() const
{
    return "127.0.0.1:" + std::to_string(port());
}

std::vector<NetworkCamera::Received> NetworkCamera::received(int code, std::size_t count) const
{
    std::vector<Received> found;
    std::unique_lock lock(m_parts->mutex);
    // The condition is tested at once, after each recorded message and at the timeout. After ten
    // seconds the result may hold fewer than count messages, so callers must check its size; it
    // may also hold more.
    m_parts->changed.wait_for(lock, std::chrono::seconds(10), [&] {
        // The search starts afresh at each wake-up, or earlier matches would appear twice.
        found.clear();
        std::copy_if(m_parts->received.begin(), m_parts->received.end(), std::back_inserter(found),
                     [&](const Received &one) { return one.code == code; });
        return found.size() >= count;
    });
    return found;
}

void NetworkCamera::refuse(int code, int value)
{
    std::lock_guard lock(m_parts->mutex);
    // The value stays in force for later requests with this code, both in handleMessage and in
    // answerPeer.
    m_parts->refusals[code] = value;
}

void NetworkCamera::setReply(const std::string &path, const std::string &body)
{
    std::lock_guard lock(m_parts->mutex);
    m_parts->replies[path] = body;
}

void NetworkCamera::setPictureSizes(std::size_t keyFrame, std::size_t other)
{
    m_parts->keyFrameSize = keyFrame;
    m_parts->pictureSize = other;
}

std::string NetworkCamera::picture(const footage::Frame &frame) const
{
    return m_parts->picture(frame);
}

void NetworkCamera::losePacket(int index)
{
    // The index counts the packets of a peer download from 0; sendDownload leaves this one out.
    m_parts->lostPacket = index;
}

void NetworkCamera::fallSilent()
{
    m_parts->isSilent = true;
}

void NetworkCamera::send(const std::string &bytes)
{
    // The bytes go out without any framing. Holding the mutex keeps forgetEnded from closing a
    // connection meanwhile.
    std::lock_guard lock(m_parts->mutex);
    for (auto &connection : m_parts->connections)
        connection.send(bytes);
}

void NetworkCamera::cut()
{
    std::lock_guard lock(m_parts->mutex);
    // Only a shutdown: the connection's own thread sees the end and finishes, and the descriptor
    // is closed after its join. The camera goes on accepting new clients.
    for (auto &connection : m_parts->connections)
        shutdown(connection.socket, SHUT_RDWR);
}

int NetworkCamera::connectionCount() const
{
    std::lock_guard lock(m_parts->mutex);
    // Ended connections are removed first so as not to be counted. One that was just cut counts
    // until its thread has finished.
    m_parts->forgetEnded();
    return int(m_parts->connections.size());
}

} // namespace testbed
