#pragma once

#include "helpers/Deadline.h"
#include "helpers/RingBuffer.h"

#include <cstdint>
#include <memory>
#include <mutex>

namespace netsdk {

// The default bodies below ignore their arguments.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-parameter"

// A device as the exported functions see it. They call one operation each, from any of the application's threads and
// from several at once; close_camera() may come while others run, and the object lives until the last of them returns.
//
// Operations return 0 or -1 unless they say otherwise. Most have a body that does nothing and returns 0, so that a kind
// of device needs only those it supports.
class CVCamera
{
public:
    CVCamera();
    virtual ~CVCamera();
    CVCamera(const CVCamera &) = delete;
    CVCamera &operator=(const CVCamera &) = delete;

    // The opens are called once, before everything else.
    virtual int open_camera_enc(const char *serverAddress, int serverPort, const char *directAddress, int directPort,
                                int reserved1, int reserved2, const char *deviceName, const char *userName,
                                const char *password, const void *credentialBlock1, int credentialLength1,
                                const void *credentialBlock2, int credentialLength2, int fastPort, int streamIndex,
                                int loginMode)
    {
        return 0;
    }
    virtual int open_camera(const char *serverAddress, int serverPort, const char *directAddress, int directPort,
                            int reserved1, int reserved2, const char *deviceName, const char *userName,
                            const char *password, int port, int streamIndex, int loginMode) = 0;

    // Ends all threads of the device. Also called after a failed open.
    virtual int close_camera() = 0;

    // Several operations have a form with keys for encrypted media: the mode (0 clear, 1 AES-128, other AES-256), a key
    // block for the device, and the key and initialisation vector of the stream, each with its length.
    virtual int open_audio(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength,
                           const void *iv, int ivLength)
    {
        return 0;
    }
    virtual int start_listen() = 0;
    virtual int stop_listen() = 0;

    virtual int ptz_control(int command, int parameter) = 0;
    virtual int ptz_preset_control(int preset, int mode) = 0;

    // Return the length of what they copied, or 0.
    virtual int get_video_data(void *destination) = 0;
    virtual int get_audio_data(void *destination, int length) = 0;

    virtual int start_talk(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength,
                           const void *iv, int ivLength)
    {
        return 0;
    }
    virtual int start_talk() = 0;
    virtual int stop_talk() = 0;
    virtual int send_voice_data(const void *samples, int length) = 0;

    virtual int set_img_flip(int flip) { return 0; }
    virtual int set_wifi(const char *networkName, const char *password, int number1, int number2, int number3,
                         int number4)
    {
        return 0;
    }
    virtual int set_rec_state(int state) { return 0; }

    virtual int search_video(std::uint16_t number1, const char *text1, const char *text2, std::uint16_t number2,
                             std::uint16_t number3)
    {
        return 0;
    }
    virtual int get_search_data(char *destination, int size) { return 0; }

    // The context names the download in later calls.
    virtual int start_download_video(const char *recordPath, int value, std::int32_t *context) { return 0; }
    virtual int stop_download_video(std::int32_t context) { return 0; }
    virtual int read_download_data(std::int32_t context, void *destination, int size) { return 0; }

    virtual int start_play_record(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength,
                                  const void *iv, int ivLength, const char *recordPath)
    {
        return 0;
    }
    virtual int start_play_record(const char *recordPath) { return 0; }
    virtual int start_real_play(int stream) { return 0; }
    virtual int start_real_play(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength,
                                const void *iv, int ivLength, int stream)
    {
        return 0;
    }
    virtual int seek_play_record(int percent) { return 0; }
    virtual int get_record_len() { return 0; }
    virtual int stop_play_record() { return 0; }
    virtual int get_timestamp() { return 0; }

    virtual int get_wifis() { return 0; }
    virtual int get_wifidata(char *destination, int size) { return 0; }
    virtual int modify_password(const char *newPassword) { return 0; }
    virtual int get_modify_pwd_result() { return 0; }

    // The device's events wait in a queue until the application asks for them. When it is full, everything in it is
    // dropped in favour of the new event.
    virtual void push_event_message(int code);
    // The oldest event, or -1. Here a silent camera turns into an event, too.
    virtual int get_event_notify();

    virtual int query_recordstatus() { return 0; }
    virtual int get_recordstatus(char *destination, int size) { return 0; }
    virtual int stop_real_play() { return 0; }
    virtual int query_camera_status() { return 0; }
    virtual int query_record_play_status() { return 0; }
    virtual int set_alarm_status(int status) { return 0; }
    virtual int rs_record(int isOn, const char *filePath, int value) { return 0; }
    virtual int set_camera_osd(const char *text) { return 0; }
    virtual int set_alarm_notice_email(const char *address) { return 0; }
    virtual int set_alarm_sensitivity(int value, int level) { return 0; }
    virtual int pause_resume_play_record(int flag) { return 0; }

    // Unlike those above, these fail where a device does not have them.
    virtual int get_download_data(std::int32_t context, void *destination) { return 0; }
    virtual int seek_play_recordV2(double percent) { return -1; }
    virtual int speed_play_record(int speed) { return -1; }

protected:
    // A deadline has passed.
    virtual void reportSilence();

    // Failure events stop both.
    Deadline m_loginDeadline;
    Deadline m_pictureDeadline; // of live video: for the response to the start, and then for each picture

private:
    static constexpr std::uint32_t eventStorageSize = 65536;

    const std::unique_ptr<std::uint8_t[]> m_eventStorage;
    std::mutex m_eventLock; // guards m_events
    RingBuffer m_events;
};

#pragma GCC diagnostic pop

} // namespace netsdk
