#pragma once

#include "CVCamera.h"
#include "helpers/MediaQueue.h"
#include "helpers/Threads.h"
#include "sockets/Connection.h"

#include <string>

namespace netsdk {

// A camera whose video and sound come through a distribution server, which a look-up server names. It cannot be
// controlled.
class CDistributeCamera : public CVCamera
{
public:
    CDistributeCamera();
    ~CDistributeCamera() override;

    int open_camera(const char *serverAddress, int serverPort, const char *directAddress, int directPort, int reserved1,
                    int reserved2, const char *deviceName, const char *userName, const char *password, int port,
                    int streamIndex, int loginMode) override;
    int close_camera() override;
    int start_real_play(int stream) override;
    int stop_real_play() override;
    int get_video_data(void *destination) override;
    int start_listen() override;
    int stop_listen() override { return 0; }
    int get_audio_data(void *destination, int length) override;
    int query_camera_status() override { return m_status; }

    int ptz_control(int, int) override { return 0; }
    int ptz_preset_control(int, int) override { return 0; }
    int start_talk() override { return 0; }
    int stop_talk() override { return 0; }
    int send_voice_data(const void *, int) override { return 0; }

private:
    enum Status { Disconnected = 0, Connecting = 1, Connected = 2 };

    // The distribution server as "host:port"; empty when nobody knows it.
    std::string findServer() const;
    bool connectToServer(const std::string &host, int port);
    bool sendVideoRequest(int stream);
    void receiveMedia();

    std::string m_deviceName;
    std::string m_lookupHost;
    std::string m_userName;
    std::string m_password;
    int m_requestValue = 0;

    std::atomic<int> m_status = Disconnected;
    std::atomic<bool> m_isPlaying = false; // media that comes while it is false is dropped
    std::mutex m_requesting;               // guards the next one
    bool m_isRequested = false;

    Connection m_connection;
    Worker m_mediaThread{"distribute"};
    PictureQueue m_video{524288};
    MediaQueue m_audio;
};

} // namespace netsdk
