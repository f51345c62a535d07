#pragma once

#include "CVCamera.h"
#include "helpers/AudioDecoder.h"
#include "helpers/MediaQueue.h"
#include "helpers/TalkSender.h"
#include "p2p/ChannelReader.h"
#include "p2p/Download.h"
#include "p2p/PacedVideo.h"
#include "p2p/PeerMedia.h"
#include "p2p/PeerProtocol.h"
#include "p2p/ResultTexts.h"
#include "p2p/StreamCipher.h"

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace netsdk {

// A camera that is reached through the peer-to-peer library.
//
// The application's calls only send requests, on channel 0. Once the library reports the session as up, one thread logs
// in and reads the responses, in the operations called process_...; these start a thread for each medium and download,
// on the channel that the camera names. Results wait in queues until the application asks for them.
class CTolvaneP2PCamera : public CVCamera
{
public:
    // Around everything else, once for the process.
    static void startLibrary();
    static void stopLibrary();

    CTolvaneP2PCamera();
    ~CTolvaneP2PCamera() override;

    int open_camera_enc(const char *serverAddress, int serverPort, const char *directAddress, int directPort,
                        int reserved1, int reserved2, const char *deviceName, const char *userName,
                        const char *password, const void *credentialBlock1, int credentialLength1,
                        const void *credentialBlock2, int credentialLength2, int fastPort, int streamIndex,
                        int loginMode) override;
    int open_camera(const char *serverAddress, int serverPort, const char *directAddress, int directPort, int reserved1,
                    int reserved2, const char *deviceName, const char *userName, const char *password, int port,
                    int streamIndex, int loginMode) override;
    int close_camera() override;
    int query_camera_status() override { return m_status; }
    int query_record_play_status() override { return m_status; }

    // Live video, and sound in both directions.
    int start_real_play(int stream) override;
    int start_real_play(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength,
                        const void *iv, int ivLength, int stream) override;
    int stop_real_play() override;
    int get_video_data(void *destination) override { return m_video.take(destination); }
    int get_timestamp() override { return m_lastTimeStamp; }
    int start_listen() override;
    int open_audio(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength, const void *iv,
                   int ivLength) override;
    int stop_listen() override;
    int get_audio_data(void *destination, int length) override;
    int start_talk() override;
    int start_talk(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength, const void *iv,
                   int ivLength) override;
    int stop_talk() override;
    int send_voice_data(const void *samples, int length) override;

    // Recordings.
    int search_video(std::uint16_t number1, const char *text1, const char *text2, std::uint16_t number2,
                     std::uint16_t number3) override;
    int get_search_data(char *destination, int size) override;
    int start_download_video(const char *recordPath, int value, std::int32_t *context) override;
    int stop_download_video(std::int32_t context) override;
    int get_download_data(std::int32_t context, void *destination) override;
    int start_play_record(const char *recordPath) override;
    int start_play_record(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength,
                          const void *iv, int ivLength, const char *recordPath) override;
    int stop_play_record() override;
    int get_record_len() override { return m_recordLength; }
    int seek_play_record(int percent) override;
    int seek_play_recordV2(double percent) override;
    int speed_play_record(int speed) override;
    int pause_resume_play_record(int flag) override;

    // Movement and settings.
    int ptz_control(int command, int parameter) override;
    int ptz_preset_control(int preset, int mode) override;
    int set_img_flip(int flip) override;
    int set_rec_state(int state) override;
    int set_alarm_status(int status) override;
    int set_alarm_sensitivity(int value, int level) override;
    int set_alarm_notice_email(const char *address) override;
    int set_camera_osd(const char *text) override;
    int set_wifi(const char *networkName, const char *password, int number1, int number2, int number3,
                 int number4) override;
    int get_wifis() override;
    int get_wifidata(char *destination, int size) override;
    int query_recordstatus() override;
    int get_recordstatus(char *destination, int size) override;
    int modify_password(const char *newPassword) override;
    int get_modify_pwd_result() override { return m_passwordResult; }

protected:
    void reportSilence() override { connectFailed(); }

private:
    enum Status { Lost = -1, Idle = 0, Connecting = 1, Connected = 2 };

    static void session_state_callback(int reserved, void *camera, int state);

    // What both opens have in common. `connect` returns the library's result.
    int open(int streamIndex, int loginMode, const std::function<int(int peer, int *session)> &connect);

    // Returns 0, or -1 after writing `failure` to the log, where it may show the library's result. Without it there is
    // no line.
    int request(std::int16_t code, std::string_view body, const char *failure, std::uint8_t flag = 0,
                std::int32_t extra = 0);

    // The responses. All return 0, or -1 when the session cannot go on, which ends the thread that reads them.
    void cmd_receive_thread();
    int process(const MessageHeader &header, std::string_view body);
    int connectFailed();
    bool readLogin(std::string_view body);
    int process_login_rep(std::string_view body);
    int process_login_rep_ex(std::string_view body);
    int process_login_vfr_rep(std::string_view body);
    int process_login_enc_rep(std::string_view body);
    int process_start_stream_rep(std::string_view body);
    int process_start_audio_rep(const char *medium, std::string_view body);
    int process_start_talk_rep(const char *medium, std::string_view body);
    int process_search_video_rep(std::string_view body);
    int process_download_video_rep(std::string_view body);
    int process_play_record_start_rep(std::string_view body);
    int process_play_enc_record_start_rep(std::string_view body);
    int process_play_record_stop_rep();
    int process_get_wifi_rep(std::string_view body);
    int process_modify_password_rep(std::string_view body);
    int process_query_recordstatus(const MessageHeader &header, std::string_view body);
    int process_set_alarm_notice_email_rep(std::string_view body);

    int send_login_request();
    int send_login_vfrequest();
    int send_login_vfrequest_v2();
    int send_login_encrequest();
    int SendStartVideoStreamRequest(int stream);
    int CameraReset();
    int control(int code);

    void prepareLive();
    void StopStream();
    void StopAudio();
    void clearMedia();

    void device_stream_thread();
    void deliverVideo(const PeerMedia<PeerVideoHeader> &frame);
    void audio_receive_thread();
    void setTalkChannel(int channel);
    void EncTalkData(const std::int16_t *samples);

    std::shared_ptr<Download> findDownload(std::int32_t context) const;
    bool preparePlayback(const char *recordPath);
    int seek(std::int32_t percent, std::int32_t fraction);

    std::atomic<int> m_peer = 0; // 0: none
    std::atomic<int> m_session = 0;
    std::atomic<int> m_status = Idle;

    // These do not change after the open.
    std::string m_userName;
    std::string m_password;
    CredentialsRequest m_credentials{};
    bool m_hasCredentials = false;
    int m_loginMode = 0;
    int m_streamIndex = 0;

    ChannelReader m_commandReader{"cmd_receive"};

    // A stop may overtake the response to the start, so both note what is wanted.
    ChannelReader m_videoReader{"device_stream"};
    std::atomic<bool> m_isVideoWanted = true;
    std::atomic<bool> m_isLive = true; // or a recording plays
    std::atomic<bool> m_isRestarting = false;
    std::atomic<std::int32_t> m_lastTimeStamp = 0;
    StreamCipher m_videoCipher;
    PacedVideo m_video;

    ChannelReader m_audioReader{"audio_receive"};
    std::atomic<bool> m_isAudioWanted = true;
    StreamCipher m_audioCipher;
    AudioDecoder m_audio;
    MediaQueue m_pcm;

    std::atomic<bool> m_isTalkWanted = true;
    std::mutex m_talkOwners;            // held while one of them starts or stops the talk
    std::atomic<int> m_talkChannel = 0; // 0: none
    StreamCipher m_talkCipher;
    TalkSender m_talk;

    mutable std::mutex m_downloadLock; // guards the next two
    std::map<std::int32_t, std::shared_ptr<Download>> m_downloads;
    std::int32_t m_lastContext = 0;
    std::atomic<std::int32_t> m_recordLength = 0;

    ResultTexts m_searches;
    ResultTexts m_recordStatuses;
    std::atomic<int> m_passwordResult = -1;
    std::mutex m_wifiLock; // guards the next two
    std::vector<WifiNetwork> m_wifiNetworks;
    int m_wifiCount = -1; // no response yet
};

} // namespace netsdk
