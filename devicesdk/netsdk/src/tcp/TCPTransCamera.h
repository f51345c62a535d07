#pragma once

#include "tcp/TcpCamera.h"

namespace netsdk {

// A camera behind a relay server, which a look-up server names. One connection carries commands and media.
class TCPTransCamera : public TcpCamera
{
public:
    TCPTransCamera();
    ~TCPTransCamera() override;

    // Returns 1 for success.
    int open_camera(const char *serverAddress, int serverPort, const char *directAddress, int directPort, int reserved1,
                    int reserved2, const char *deviceName, const char *userName, const char *password, int port,
                    int streamIndex, int loginMode) override;
    int stop_real_play() override;
    int ptz_control(int command, int parameter) override;
    int get_audio_data(void *destination, int length) override;

private:
    bool readMessage(const MessageHeader &header, std::string_view body) override;
    bool readResponse(int code, const StartResponse &response) override;
    std::string requestBody(CommandCode code) const override;
    void decodeAudio(std::string_view record) override;
    void sendTalk(const std::int16_t *samples) override;

    std::string m_deviceId;
};

} // namespace netsdk
