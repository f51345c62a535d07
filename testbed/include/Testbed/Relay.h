#pragma once

#include <Testbed/Export.h>

#include <chrono>
#include <string>
#include <vector>

namespace testbed {

// A frame that a client sent to the relay server, or straight to a camera.
struct RelayFrame
{
    enum Kind { Connect, Command, Package, MessageCommand, Signal, Ping, Pong, Other };
    Kind kind = Other;
    int code = 0;         // the request type, the command or the package type
    std::string clientId; // the sender
    std::string deviceId; // the device that a command names
    std::string content;  // the text of a command, or the payload of a package
    std::string requestId;
    std::string bytes; // the whole serialised RelayMessage
    bool isPeerToPeer = false;
};

// What goes wrong with a camera's links.
struct StreamFault
{
    enum Kind {
        // These hit the connections that are open, or else the next one. Waiting faults of one kind hit one each.
        Stall,   // nothing is sent or read for `value` milliseconds
        Cut,     // the connection breaks in the middle of a frame
        Garbage, // a frame that is no message, then a video frame of noise
        Resize,  // the other quality from the next key frame on
        Inflate, // the next H.264 key frame is `value` bytes longer
        NoMedia, // the camera sends no audio and video, but responds to everything else
        Late,    // audio and video come `value` milliseconds late from now on, as if the line held so much of them
        Error,   // the relay ends the playback with the error code `value`

        // These hit the next connect request.
        Refuse,     // with the result `value`
        HeadLength, // the response announces length prefixes of `value` bytes

        // These hit the peer-to-peer side. All but the first two last until they are added again with the value `over`.
        PeerCut,    // the camera closes the channels that have a session
        PeerLate,   // in the open sessions, audio and video come `value` milliseconds late from now on
        PeerDeaf,   // it ignores signalling from the relay, so no channel comes about
        PeerSilent, // it sends no audio and video
        PeerFull    // it refuses to play for one more client
    };
    static constexpr int over = -1;

    Kind kind;
    int value = 0;
};

// What a client must know to talk to a camera's access point.
struct AccessPointKeys
{
    std::string deviceKey;
    std::string keyText;
    std::string ivText;
};

// The relay server: TLS on 127.0.0.1, with the online cameras of families 0 and 1 behind it. `camera` is a serial
// number; the empty string stands for the message streams ("websocket"), which have no camera. Thread-safe.
class TESTBED_API Relay
{
public:
    virtual int port() const = 0;

    virtual void addFault(const std::string &camera, const StreamFault &fault) = 0;

    // A message from a camera or from the service to every client's message stream.
    virtual void sendDeviceMessage(const std::string &camera, const std::string &text) = 0;
    // Any serialised RelayMessage, or with `isFramed` any bytes, to the open connections of a camera.
    virtual void send(const std::string &camera, const std::string &bytes, bool isFramed = false) = 0;

    virtual int connectionCount(const std::string &camera) const = 0;
    // How many clients play the camera, live or from its memory card, and how many of them do so peer-to-peer.
    virtual int viewerCount(const std::string &camera) const = 0;
    virtual int peerViewerCount(const std::string &camera) const = 0;

    // Makes the camera its own access point. Returns the UDP port, or 0 when the wanted one is in use.
    virtual int openAccessPoint(const std::string &camera, const AccessPointKeys &keys, int port = 0) = 0;

    // What arrived for a camera, oldest first.
    virtual std::vector<RelayFrame> frames(const std::string &camera, RelayFrame::Kind kind, int code = -1) const = 0;
    // The same once there are `count` of them; fewer after the time-out.
    virtual std::vector<RelayFrame>
    waitForFrames(const std::string &camera, RelayFrame::Kind kind, int code = -1, std::size_t count = 1,
                  std::chrono::milliseconds timeout = std::chrono::seconds(20)) const = 0;

protected:
    ~Relay() = default;
};

} // namespace testbed
