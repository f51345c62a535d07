#pragma once

#include "CVCamera.h"
#include "helpers/AudioDecoder.h"
#include "helpers/MediaQueue.h"
#include "helpers/TalkSender.h"
#include "helpers/Threads.h"
#include "protocol/Protocol.h"
#include "sockets/Connection.h"

#include <atomic>
#include <string>

namespace netsdk {

// What direct and relayed sessions have in common: the command connection, and sound in both directions.
//
// The application's calls only send requests. One thread reads the responses and starts the others: the decoder of the
// device's sound, the sender of the application's, and the one that keeps the session alive.
class TcpCamera : public CVCamera
{
public:
    int close_camera() override;
    int start_real_play(int stream) override;
    int get_video_data(void *destination) override;
    int start_listen() override;
    int stop_listen() override;
    int start_talk() override;
    int stop_talk() override;
    int send_voice_data(const void *samples, int length) override;
    int ptz_preset_control(int preset, int mode) override;
    int set_wifi(const char *networkName, const char *password, int number1, int number2, int number3,
                 int number4) override;

protected:
    struct Sizes
    {
        std::uint32_t queue;         // of each queue for sound
        std::uint32_t longestAudio;  // of a record for decodeAudio()
        std::size_t longestBody;     // of a message on the command connection
        std::uint32_t pictureBuffer; // the application's
    };

    // The video of `loginStream` starts by itself after the login in mode 0.
    TcpCamera(const Sizes &sizes, int loginStream);

    // Takes the socket over, and logs in on the thread that reads the responses.
    void startSession(int socket, const char *userName, const char *password, int loginMode);

    // These return false when the request cannot be sent.
    bool request(CommandCode code) { return request(code, requestBody(code)); }
    bool request(CommandCode code, std::string_view body);

    void keepAlive();

    // The rest is where the transports differ. These two return false when the session cannot go on.
    virtual bool readMessage(const MessageHeader &header, std::string_view body);
    virtual bool readResponse(int code, const StartResponse &response);

    virtual std::string requestBody(CommandCode code) const = 0;

    // Called by the thread that decodes: once, and then for each record, whose samples go into m_pcm.
    virtual void prepareAudio();
    virtual void decodeAudio(std::string_view record) = 0;

    // Gets a block of TalkSender's, on its thread.
    virtual void sendTalk(const std::int16_t *samples) = 0;

    std::string m_userName;
    std::string m_password;
    std::atomic<int> m_stream = 0; // of the last request for video

    Connection m_commands;
    Worker m_keepAliveThread{"keep_alive"};
    PictureQueue m_video;
    AudioDecoder m_audio;
    MediaQueue m_pcm;
    TalkSender m_talk;

private:
    void cmd_receive_thread();
    void hit_thread(); // sends the keep-alives
    void SendHitData();

    const std::size_t m_longestBody;
    const int m_loginStream;
    int m_loginMode = 0;
    Worker m_reader{"cmd_receive"};
    std::atomic<bool> m_isAudioWanted = false; // since a stop may overtake the response to the start
    std::atomic<bool> m_isTalkWanted = false;
};

} // namespace netsdk
