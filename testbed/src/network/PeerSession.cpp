/*
 * Answers the commands of peer-to-peer clients and sends them live video, recordings, sound and a
 * file download. A command that starts media creates a numbered channel in the session's shared
 * state and returns the number; the client then opens another connection whose greeting names it,
 * and greetPeer copies the channel's stream to that connection. Playback commands only change the
 * session, and the video connection picks the change up before its next pictures. The session
 * state is guarded by the camera's mutex, which is released before anything is sent.
 */
#include "CameraParts.h"

#include "../Crypto.h"

#include <algorithm>

// What the camera says in peer-to-peer sessions. Each channel of a session is a connection, which begins with a
// greeting; channel 0 carries commands.
namespace testbed {

namespace {

constexpr int framesPerSecond = 15;

// These add to the codes that the camera's other protocols share. The last two arrive as "MO_V"
// messages and so include mediaClass, as handlePeer computes it.
enum PeerCode {
    Search = 15,
    StartDownload = 17,
    Seek = 22,
    ListNetworks = 33,
    ChangePassword = 35,
    StopRecording = 50,
    AskRecordStatus = 53,
    SetEmail = 58,
    VerifyBlocks = 80,
    LoginWithBlocks = 85,
    StartEncryptedVideo = 87,
    StartEncryptedSound = 89,
    StartEncryptedTalk = 91,
    PlayRecording = 93,
    Talk = NetworkCamera::mediaClass + 3,
    EncryptedTalk = NetworkCamera::mediaClass + 12
};

std::string field(std::string text, std::size_t size)
{
    // Longer text is cut and shorter text is filled with zeros, so an empty text gives a run of
    // zeros.
    text.resize(size, '\0');
    return text;
}

std::string result(int value)
{
    return bytesOf(std::int16_t(value));
}

std::string number(int value)
{
    return bytesOf(std::int32_t(value));
}

// The key block of a request that begins with the mode.
std::string keyIn(const std::string &body)
{
    // Mode 0 gives an empty key, which sendPeerMedia takes as a request for plain media. Otherwise
    // the 16 bytes after the mode are the key.
    return numberAt(body, 0) == 0 ? "" : body.substr(4, 16);
}

// Talk messages tell the length of the sound only in the header inside their body.
std::size_t bodyLength(const std::string &input, int code)
{
    // The size lies at offset 18 of the body and the sound follows at 18 + 4 = 22. In the
    // encrypted form it lies at 21, with four more bytes before the sound at 29.
    if (code == Talk)
        return 22 + std::size_t(numberAt(input, messageHeaderSize + 18));
    if (code == EncryptedTalk)
        return 29 + std::size_t(numberAt(input, messageHeaderSize + 21));
    return std::size_t(std::max(numberAt(input, 15), 0));
}

} // namespace

std::string NetworkCamera::recordedFile()
{
    std::string file;
    // Counting up gives "0 1 2 3 " and so on, the same in each call, so a client's copy can be
    // compared and a missing or misplaced piece shows.
    for (int i = 0; file.size() < 3'000'000; ++i)
        file += std::to_string(i) + ' ';
    file.resize(3'000'000);
    return file;
}

bool NetworkCamera::Parts::greetPeer(Connection &connection)
{
    const std::string greeting = connection.input.substr(0, peerGreetingSize);
    connection.input.erase(0, peerGreetingSize);
    // The number of the channel is at offset 4 and the session at 8. Once the session is set,
    // handle passes further input to handlePeer.
    connection.channel = numberAt(greeting, 4);
    std::memcpy(&connection.session, greeting.data() + 8, sizeof connection.session);
    // The command channel only has to name the right camera. Other channels must have been opened
    // before by a command in the same session, or the connection ends.
    if (connection.channel == 0)
        return textAt(greeting, 16, 64) == peerName;

    Channel channel;
    {
        // The channel is copied so that the lock is gone before the download, which is sent whole
        // from here.
        std::lock_guard lock(mutex);
        const auto &channels = peers[connection.session].channels;
        const auto found = channels.find(connection.channel);
        if (found == channels.end())
            return false;
        channel = found->second;
    }
    connection.stream = channel.stream;
    if (channel.isDownload)
        sendDownload(connection);
    return true;
}

void NetworkCamera::Parts::handlePeer(Connection &connection)
{
    std::string &input = connection.input;
    // An "MO_O" message tells its length in the header. Others may keep it in the body, up to
    // offset 25, so 29 bytes of body must be there before bodyLength may read it.
    while (input.size() >= messageHeaderSize + 29 || (input.size() >= messageHeaderSize && input[3] == 'O')) {
        const int code = std::uint16_t(numberAt(input, 4)) + (input[3] == 'V' ? mediaClass : 0);
        const std::size_t length = messageHeaderSize + bodyLength(input, code);
        if (input.size() < length)
            return;
        const Received message{
            code, input.substr(messageHeaderSize, length - messageHeaderSize), {}, {}, numberAt(input, 19)};
        // Read before the message is erased from the input. It decides whether the login is
        // answered with 81 or 1.
        const bool hasBlocks = input[6] != 0;
        input.erase(0, length);
        record(message);
        if (code == Login)
            connection.send(
                cameraMessage("MO_O", hasBlocks ? 81 : 1,
                              result(0) + field("", 22) + char(framesPerSecond) + '\0' + char(framesPerSecond)));
        else
            answerPeer(connection, message);
    }
}

void NetworkCamera::Parts::answerPeer(Connection &connection, const Received &message)
{
    const std::string &body = message.body;
    std::unique_lock lock(mutex);
    Peer &peer = peers[connection.session];
    const auto refusal = refusals.find(message.code);
    // A value set by refuse takes the place of the usual result. What counts as success differs by
    // command: Verify gives 0 for right credentials, while ChangePassword and SetEmail give 1.
    const auto resultOr = [&](int usual) { return refusal == refusals.end() ? usual : refusal->second; };

    std::string replies;
    // Replies are collected while the lock is held and sent together after it is released.
    const auto reply = [&](int code, const std::string &text) { replies += cameraMessage("MO_O", code, text); };
    // Numbers count up within a session and are not reused. Starting live video resets the play
    // count, so the live clip is chosen; PlayRecording also comes through here but keeps its
    // count.
    const auto start = [&](int code, const Channel &channel) {
        if (message.code == StartVideo || message.code == StartEncryptedVideo)
            peer.playCount = 0;
        peer.channels[++peer.lastChannel] = channel;
        reply(code, result(resultOr(0)) + number(peer.lastChannel));
    };
    // A channel marked this way is no longer found by PlayRecording, which then opens a new one.
    const auto stopVideo = [&] {
        for (auto &[number, channel] : peer.channels)
            channel.stream = channel.stream == Stream::PeerVideo ? Stream::None : channel.stream;
    };

    switch (message.code) {
    case Verify:
        reply(3, result(resultOr(textAt(body, 0, 13) != user || textAt(body, 13, 13) != password)));
        break;
    case VerifyBlocks:
    case LoginWithBlocks: {
        const bool isRight = textAt(body, 0, 32) == user && textAt(body, 36, 32) == password;
        if (message.code == VerifyBlocks)
            reply(3, result(resultOr(!isRight)));
        else
            reply(86, result(1) + result(resultOr(!isRight)));
        break;
    }
    case StartVideo:
        start(5, {Stream::PeerVideo, "", false});
        break;
    case StartEncryptedVideo:
        start(88, {Stream::PeerVideo, keyIn(body), false});
        break;
    case StopVideo:
        stopVideo();
        break;
    case StartSound:
        start(9, {Stream::PeerSound, "", false});
        break;
    case StartEncryptedSound:
        start(90, {Stream::PeerSound, keyIn(body), false});
        break;
    case StartTalk:
        start(12, {});
        break;
    case StartEncryptedTalk:
        start(92, {});
        break;
    case Search:
        // Two entries follow the 16-bit count, each with a path of 128 bytes, a time of 16 and a
        // size of 4, so 148 bytes.
        reply(16, bytesOf(std::uint16_t(2)) + field(recordPath, 128) + field("2026-12-27 9:05", 16) +
                      number(int(recordedFile().size())) + field("/sd/2026/gate.h264", 128) + field("10:00", 16) +
                      number(7));
        break;
    case StartDownload:
        // This channel has no stream: greetPeer sends the file as soon as the client connects to
        // it. The number is told in 16 bits, followed by the request's own bytes from offset 132
        // on.
        peer.channels[++peer.lastChannel] = {Stream::None, "", true};
        reply(18, result(resultOr(textAt(body, 0, 128) != recordPath)) + bytesOf(std::uint16_t(peer.lastChannel)) +
                      body.substr(132));
        break;
    case PlayRecording: {
        reply(94, result(0) + number(int(recording.duration)));
        // The higher count is what tells the video connection to jump, even if the start is the
        // same as before.
        ++peer.playCount;
        peer.playStart = 0;
        const auto isVideo = [](const auto &entry) { return entry.second.stream == Stream::PeerVideo; };
        const auto video = std::find_if(peer.channels.begin(), peer.channels.end(), isVideo);
        // Without a video channel a new one is opened, and its reply follows the one above. An
        // existing channel goes on with the new key, which sendPeerMedia looks up for each
        // picture.
        if (video == peer.channels.end())
            start(88, {Stream::PeerVideo, keyIn(body), false});
        else
            video->second.key = keyIn(body);
        break;
    }
    case Seek:
        ++peer.playCount;
        // The request gives a percentage: 25 in a recording of 60000 ms starts at 15000.
        peer.playStart = recording.duration * std::uint64_t(numberAt(body, 0)) / 100;
        break;
    case StopRecording:
        stopVideo();
        reply(51, "");
        break;
    case ListNetworks:
        // The message itself holds only the number of networks. The two entries of 32 + 4 * 4 = 48
        // bytes follow outside its stated length.
        reply(34, number(2));
        replies += field("guest \"net\"", 32) + number(70) + number(1) + number(2) + number(3);
        replies += field("yard", 32) + number(90) + number(4) + number(5) + number(6);
        break;
    case ChangePassword:
        reply(36, result(resultOr(textAt(body, 0, 13) == user)));
        break;
    case AskRecordStatus:
        reply(54, number(1) + number(1) + number(32000));
        // These offsets are in the message header, in bytes that cameraMessage leaves zero. They
        // are right only because this reply is the first in the string.
        replies[6] = 2;  // connections
        replies[19] = 1; // alarms are on
        break;
    case SetEmail:
        reply(59, result(resultOr(1)));
        break;
    }
    lock.unlock();
    if (!replies.empty())
        connection.send(replies);
}

// The video goes where the client has asked for.
void NetworkCamera::Parts::followPlayback(Connection &connection)
{
    std::lock_guard lock(mutex);
    const Peer &peer = peers[connection.session];
    // Equal counts mean that no playback or seek has come since the last look, so the running clip
    // goes on.
    if (connection.playCount == peer.playCount)
        return;
    connection.playCount = peer.playCount;
    // Playback starts at a key frame, since a decoder cannot begin with a picture that depends on
    // earlier ones.
    connection.nextFrame = recording.keyIndexAt(peer.playStart);
    // Moving the start back makes this frame due now: for a frame at 14000 ms, the start lies 14
    // seconds in the past.
    connection.start = Clock::now() - std::chrono::milliseconds(recording.timeOf(connection.nextFrame));
}

void NetworkCamera::Parts::sendPeerMedia(Connection &connection, const std::string &data, bool isKey,
                                         std::uint64_t time)
{
    std::string key;
    {
        std::lock_guard lock(mutex);
        key = peers[connection.session].channels[connection.channel].key;
    }
    const bool isVideo = connection.stream == Stream::PeerVideo;
    // The header takes 4 + 9 + 4 = 17 bytes for a picture and 4 + 14 + 4 = 22 for sound, the
    // latter with the size at 18 as in talk messages.
    const auto plain = [&](const std::string &payload) {
        const std::string header = isVideo ? field("", 4) + char(isKey ? 1 : 3) + field("", 4) : field("", 14);
        return cameraMessage("MO_V", isVideo ? 1 : 2,
                             number(int(time)) + header + number(int(payload.size())) + payload);
    };
    if (key.empty()) {
        connection.send(plain(data));
        return;
    }
    // The header of 29 bytes holds both the plain and the encrypted size, as padding can make them
    // differ. A picture is preceded by an empty plain message, which carries the key frame mark
    // that this header lacks.
    const std::string encrypted = encryptAes(data, key, mediaIv);
    const std::string header = number(1) + field("", 5) + bytesOf(std::int64_t(time)) + number(int(data.size())) +
                               number(int(encrypted.size())) + field("", 4);
    connection.send((isVideo ? plain("") : "") + cameraMessage("MO_V", isVideo ? 10 : 11, header + encrypted));
}

void NetworkCamera::Parts::sendDownload(Connection &connection)
{
    constexpr std::size_t packetSize = 1400;
    const std::string file = recordedFile();
    std::string packets;
    int index = 0;
    // The index also advances for the lost packet, so the client sees a gap. The 3,000,000 bytes
    // make 2143 packets, the last of 1200 bytes; the closing one has index 2143 and size 0.
    for (std::size_t start = 0; start < file.size(); start += packetSize, ++index) {
        const std::string bytes = file.substr(start, packetSize);
        if (index != lostPacket)
            packets += number(index) + number(int(bytes.size())) + bytes;
    }
    connection.send(packets + number(index) + number(0));
}

} // namespace testbed
