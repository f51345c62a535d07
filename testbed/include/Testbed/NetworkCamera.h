#pragma once

#include <Testbed/Export.h>

#include <chrono>
#include <memory>
#include <string>
#include <vector>

namespace footage {
struct Frame;
}

namespace testbed {

// A camera of the second family on 127.0.0.1, for programs that use the network SDK, together with the services that
// lead to it. One port serves everything: the camera itself, the relay, the distribution server, the peer-to-peer
// server, cameras that are controlled over HTTP, and the look-ups.
//
// It streams its scene in real time. All its clients hear sound as soon as one of them listens. Thread-safe.
class TESTBED_API NetworkCamera
{
public:
    static constexpr char user[] = "admin";
    static constexpr char password[] = "camera#1&2";
    static constexpr char token[] = "assigned-3f7a"; // for the service that knows user and password

    // For peer-to-peer sessions. The credential blocks are user and password. Media are encrypted with AES-128; the key
    // is what the key block begins with.
    static constexpr char peerName[] = "yard-1";
    static constexpr char mediaIv[] = "0123456789abcdef";
    static constexpr char recordPath[] = "/sd/2026/yard \"1\".h264";
    static std::string recordedFile(); // what can be downloaded there: 3 MB, in packets of 1400 bytes

    NetworkCamera();
    ~NetworkCamera();

    int port() const;
    std::string address() const; // "127.0.0.1:40123"

    // What clients have sent: a message of the command protocol, a request to the distribution server, or an HTTP
    // request.
    struct Received
    {
        int code = 0;      // of a message; 0x100 is added for the media class "MO_V"
        std::string body;  // or the whole request
        std::string path;  // of an HTTP request, with its query
        std::string token; // the header of this name
        int extra = 0;     // the last number in a message's header
    };
    static constexpr int mediaClass = 0x100, distribution = 0x200, http = 0x300;

    // Oldest first, once there are so many with this code; fewer after 10 seconds.
    std::vector<Received> received(int code, std::size_t count = 0) const;

    // The responses to this command have the result `value` from now on. Some peer-to-peer ones are refused with 0.
    void refuse(int code, int value = 1);

    // The body of HTTP responses for this path, without its query.
    void setReply(const std::string &path, const std::string &body);

    // Its pictures have at least this size. At first, key frames have 300 KB, and others what they need.
    void setPictureSizes(std::size_t keyFrame, std::size_t other);

    // What it sends for a frame of its scene.
    std::string picture(const footage::Frame &frame) const;

    // Downloads lack this packet from now on.
    void losePacket(int index);

    // Sends bytes on every open connection.
    void send(const std::string &bytes);

    // From now on it accepts connections and keeps them, but says nothing.
    void fallSilent();

    // Ends every open connection.
    void cut();
    int connectionCount() const;

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

// A whole message of the command protocol. `magic` is "MO_O" or "MO_V".
TESTBED_API std::string cameraMessage(const std::string &magic, int code, const std::string &body);

} // namespace testbed
