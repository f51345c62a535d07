#pragma once

#include "helpers/CAdpcm.h"
#include "tcp/TcpCamera.h"

#include <netinet/in.h>

namespace netsdk {

// A camera that is reached at its own address. Video, and sound in both directions, take a second connection, which
// opens with the video.
class HBPCamera : public TcpCamera
{
public:
    HBPCamera();
    ~HBPCamera() override;

    int open_camera(const char *serverAddress, int serverPort, const char *directAddress, int directPort, int reserved1,
                    int reserved2, const char *deviceName, const char *userName, const char *password, int port,
                    int streamIndex, int loginMode) override;
    int close_camera() override;
    int start_real_play(int stream) override;
    int stop_real_play() override;
    int start_talk() override;
    int ptz_control(int command, int parameter) override;
    int get_audio_data(void *destination, int length) override;

private:
    bool readMessage(const MessageHeader &header, std::string_view body) override;
    bool readResponse(int code, const StartResponse &response) override;
    std::string requestBody(CommandCode code) const override;
    void prepareAudio() override;
    void decodeAudio(std::string_view record) override;
    void sendTalk(const std::int16_t *samples) override;

    bool startStream(int channel);
    void device_stream_thread();
    void readMedia(int code, std::string_view body);

    sockaddr_in m_address{};
    int m_channel = -1;                        // that m_media carries; for the thread that reads responses
    std::atomic<bool> m_isVideoWanted = false; // since a stop may overtake the response to the start
    Connection m_media;
    Worker m_streamThread{"device_stream"};
    CAdpcm m_adpcm;
};

} // namespace netsdk
