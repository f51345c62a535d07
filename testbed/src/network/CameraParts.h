#pragma once

#include <Testbed/NetworkCamera.h>

#include "../Call.h"

#include <Footage/Footage.h>

#include <sys/socket.h>

#include <atomic>
#include <condition_variable>
#include <cstring>
#include <list>
#include <map>
#include <mutex>
#include <set>
#include <thread>

namespace testbed {

constexpr std::size_t messageHeaderSize = 23;
constexpr std::size_t peerGreetingSize = 80;

// Of commands, on every way to the camera.
enum CameraCommand { Login, Verify = 2, StartVideo = 4, StopVideo = 6, StartSound = 8, StopSound = 10, StartTalk = 11 };

template <typename Number>
std::string bytesOf(Number number)
{
    return {reinterpret_cast<const char *>(&number), sizeof number};
}

inline std::int32_t numberAt(const std::string &bytes, std::size_t position)
{
    std::int32_t number = 0;
    if (position + sizeof number <= bytes.size())
        std::memcpy(&number, bytes.data() + position, sizeof number);
    return number;
}

inline std::string textAt(const std::string &bytes, std::size_t position, std::size_t size)
{
    return position < bytes.size() ? std::string(bytes.substr(position, size).c_str()) : std::string();
}

struct NetworkCamera::Parts
{
    using Clock = std::chrono::steady_clock;

    // How a connection carries pictures and sound.
    enum class Stream { None, Direct, Relay, Distribution, Http, PeerVideo, PeerSound };

    struct Connection
    {
        int socket;
        std::thread thread;
        std::mutex sending;
        std::string input;
        bool isRelayed = false;
        int channel = 0;           // of the direct stream, or of the peer-to-peer session
        std::uint64_t session = 0; // a peer-to-peer one
        int playCount = 0;         // the one in Peer that its video follows
        Stream stream = Stream::None;
        std::uint64_t nextFrame = 0;
        Clock::time_point start, nextSound;
        std::atomic<bool> hasEnded = false;

        void send(const std::string &bytes)
        {
            std::lock_guard lock(sending);
            ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        }
    };

    // What a channel of a peer-to-peer session is for.
    struct Channel
    {
        Stream stream = Stream::None;
        std::string key; // when it is encrypted
        bool isDownload = false;
    };

    struct Peer
    {
        std::map<int, Channel> channels;
        int lastChannel = 0;
        int playCount = 0; // how often the video has moved to a recording, or within one
        std::uint64_t playStart = 0;
    };

    Parts();
    ~Parts();
    void accept();
    void forgetEnded(); // the caller holds the mutex
    void serve(Connection &connection);
    bool handle(Connection &connection);
    bool handleMessage(Connection &connection, int code, const std::string &body);
    bool handleHttp(Connection &connection, const std::string &text);
    std::string replyTo(const Request &request);
    void sendMedia(Connection &connection, bool isVideo, const std::string &data, bool isKey, std::uint64_t time);
    Clock::time_point stream(Connection &connection);
    std::string picture(const footage::Frame &frame) const;
    void record(const Received &received);

    // In PeerSession.cpp.
    bool greetPeer(Connection &connection);
    void handlePeer(Connection &connection);
    void answerPeer(Connection &connection, const Received &message);
    void sendDownload(Connection &connection);
    void followPlayback(Connection &connection);
    void sendPeerMedia(Connection &connection, const std::string &data, bool isKey, std::uint64_t time);

    const footage::Clip &video = footage::video(footage::Scene::Yard);
    const footage::Clip &recording = footage::video(footage::Scene::CarPark);
    const footage::Clip &sound = footage::audio(footage::AudioCodec::G711A);
    int listener;
    int port = 0;
    std::atomic<bool> isEnding = false;
    std::atomic<bool> isListenedTo = false;
    std::atomic<bool> isSilent = false;
    std::atomic<int> lostPacket = -1;
    std::atomic<std::size_t> keyFrameSize = 300'000, pictureSize = 0; // at least

    mutable std::mutex mutex; // guards all below
    mutable std::condition_variable changed;
    std::list<Connection> connections;
    std::vector<Received> received;
    std::map<int, int> refusals;
    std::map<std::string, std::string> replies;
    std::set<int> channels; // on which direct streams are wanted
    std::map<std::uint64_t, Peer> peers;
    int lastChannel = 0;
    std::thread acceptor;
};

} // namespace testbed
