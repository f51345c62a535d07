#pragma once

#include "CVCamera.h"
#include "helpers/MediaQueue.h"
#include "helpers/Threads.h"
#include "sockets/Connection.h"

#include <netinet/in.h>

#include <string>

namespace netsdk {

// A camera that streams over HTTP and is moved by HTTP requests. Its sound is not used.
class DEZICamera : public CVCamera
{
public:
    ~DEZICamera() override;

    int open_camera(const char *serverAddress, int serverPort, const char *directAddress, int directPort, int reserved1,
                    int reserved2, const char *deviceName, const char *userName, const char *password, int port,
                    int streamIndex, int loginMode) override;
    int close_camera() override;
    int start_real_play(int stream) override;
    int stop_real_play() override;
    int get_video_data(void *destination) override;
    int ptz_control(int command, int parameter) override;

    int ptz_preset_control(int, int) override { return 0; }
    int start_listen() override { return 0; }
    int stop_listen() override { return 0; }
    int get_audio_data(void *, int) override { return 0; }
    int start_talk() override { return 0; }
    int stop_talk() override { return 0; }
    int send_voice_data(const void *, int) override { return 0; }

private:
    // These report a failure as an event and return false.
    bool DoConnect();
    bool StartMedia();

    void avmediathread();
    void set_camera_default();
    void send_ptz_msg(int command);

    std::string makeRequest(const std::string &target) const;

    // On a connection of its own. The response is not read.
    bool sendAlone(const std::string &target) const;

    std::string m_host;     // with its port
    std::string m_userName; // as in a URL, like the password
    std::string m_password;
    sockaddr_in m_address{};

    // Held while the stream starts and stops. The camera only stops sending when its connection closes, so each start
    // needs a new one.
    std::mutex m_playing;
    bool m_isConnected = false;
    std::atomic<bool> m_isClosed = false;
    Connection m_media;
    PictureQueue m_video{524288};
    Worker m_mediaThread{"avmedia"};
};

} // namespace netsdk
