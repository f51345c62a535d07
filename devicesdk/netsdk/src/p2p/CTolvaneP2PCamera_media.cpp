#include "p2p/CTolvaneP2PCamera.h"

#include "helpers/Log.h"
#include "protocol/Alaw.h"

#include <Lobrey/Camera.h>
#include <udt_trans/Peers.h>

#include <algorithm>
#include <ctime>

namespace netsdk {

namespace {

// For sound and talk; for video, the stream is in the last byte.
EncryptedStartRequest startRequest(const StreamKeys &keys)
{
    EncryptedStartRequest body;
    body.mode = keys.mode;
    setField(body.keyBlock, keys.keyBlockText());
    return body;
}

bool isFrame(std::string_view data)
{
    using namespace std::string_view_literals;
    return data.substr(0, 4) == "\0\0\0\1"sv || data.substr(0, 3) == "\0\0\1"sv;
}

StartResponse readStart(std::string_view body)
{
    return readAs<StartResponse>(body).value_or(StartResponse{-1, -1});
}

// Channel 0 is that of the commands.
bool isAccepted(const StartResponse &response)
{
    return response.result == 0 && response.channel > 0;
}

} // namespace

int CTolvaneP2PCamera::start_real_play(int stream)
{
    prepareLive();
    if (SendStartVideoStreamRequest(stream) != 0)
        return -1;
    m_video.choose(stream);
    return 0;
}

int CTolvaneP2PCamera::start_real_play(int mode, const void *keyBlock, int keyBlockLength, const void *key,
                                       int keyLength, const void *iv, int ivLength, int stream)
{
    const StreamKeys keys{mode, keyBlock, keyBlockLength, key, keyLength, iv, ivLength};
    if (!keys.isValid(sizeof EncryptedStartRequest::keyBlock - 1))
        return -1;
    prepareLive();
    m_videoCipher.set(keys); // before the first frame can come
    EncryptedStartRequest body = startRequest(keys);
    body.keyBlock[sizeof body.keyBlock - 1] = char(stream);
    if (request(Enc_Video_Start_Req, bytesOf(body), "Send start stream request failed[%d].") != 0)
        return connectFailed();
    m_video.choose(stream);
    return 0;
}

void CTolvaneP2PCamera::prepareLive()
{
    // Frames of a former video may be left. Those of a video that still runs stay: the first key frame may be among
    // them.
    if (!m_isVideoWanted.exchange(true))
        m_video.clear();
    m_isLive = true;
    m_isRestarting = false;
    m_video.hold();
    m_pictureDeadline.start();
}

int CTolvaneP2PCamera::SendStartVideoStreamRequest(int stream)
{
    const auto body = std::uint8_t(stream);
    return request(Video_Start_Req, bytesOf(body), "Send start stream request failed[%d].") == 0 ? 0 : connectFailed();
}

int CTolvaneP2PCamera::process_start_stream_rep(std::string_view body)
{
    const StartResponse response = readStart(body);
    if (response.result != 0) {
        NETSDK_LOG("The video start response's result is [%d].", response.result);
        return connectFailed();
    }
    if (response.channel <= 0) {
        NETSDK_LOG("The create video channel NO. is error [%d].", response.channel);
        return connectFailed();
    }
    m_video.release();
    m_pictureDeadline.extend();
    if (!m_videoReader.start(m_session, response.channel, [this] { device_stream_thread(); }))
        return connectFailed();
    if (!m_isVideoWanted) {
        StopStream();
        return 0;
    }
    m_status = Connected;
    push_event_message(COM_AVD_EVENT_CONNECTED);
    return 0;
}

int CTolvaneP2PCamera::stop_real_play()
{
    StopAudio();
    stop_talk();
    StopStream();
    return 0;
}

void CTolvaneP2PCamera::StopStream()
{
    m_isVideoWanted = false;
    m_pictureDeadline.stop();
    if (m_videoReader.stop())
        request(Video_Stop_Req, {}, "Send stop video stream request failed[%d].");
}

void CTolvaneP2PCamera::device_stream_thread()
{
    PeerMedia<PeerVideoHeader> frame(m_videoReader, Video_Data, Enc_Video_Data);
    while (frame.next()) {
        const std::int32_t time = frame.header.time;
        if (!frame.isEncrypted && frame.payload.empty()) {
            m_lastTimeStamp = time;
            continue;
        }
        m_pictureDeadline.extend();
        // A recording begins with the time 0. Any other in its place is left of the video before.
        if (!m_isRestarting || m_lastTimeStamp != 0 || time == 0) {
            m_isRestarting = false;
            deliverVideo(frame);
        }
        m_lastTimeStamp = time;
        if (time > 0 && m_isLive)
            request(Video_Timestamp_Req, bytesOf(time), nullptr);
    }
    if (m_videoReader.isRunning()) {
        NETSDK_LOG("CmdReceiveThread recv  error");
        push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
    }
}

void CTolvaneP2PCamera::deliverVideo(const PeerMedia<PeerVideoHeader> &frame)
{
    std::unique_ptr<std::uint8_t[]> plain;
    std::string_view data = frame.payload;
    if (frame.isEncrypted && frame.encryption.mode != 0) {
        data = m_videoCipher.decrypt(frame.encryption, frame.payload, plain);
        if (!isFrame(data)) {
            push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
            return;
        }
    }
    m_video.put(frame.header.time, isKeyFrame(std::uint32_t(frame.header.frameType)), data);
}

int CTolvaneP2PCamera::start_listen()
{
    m_isAudioWanted = true;
    return request(Audio_Start_Req, "\1", "Send start audio stream request failed[%d].");
}

int CTolvaneP2PCamera::open_audio(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength,
                                  const void *iv, int ivLength)
{
    const StreamKeys keys{mode, keyBlock, keyBlockLength, key, keyLength, iv, ivLength};
    if (!keys.isValid(sizeof EncryptedStartRequest::keyBlock))
        return -1;
    m_isAudioWanted = true;
    m_audioCipher.set(keys);
    return request(Enc_Audio_Start_Req, bytesOf(startRequest(keys)), "Send start audio stream request failed[%d].");
}

int CTolvaneP2PCamera::process_start_audio_rep(const char *medium, std::string_view body)
{
    const StartResponse response = readStart(body);
    if (response.result != 0)
        NETSDK_LOG("The %s start response's result is error.", medium);
    if (!isAccepted(response) ||
        !m_audioReader.start(m_session, response.channel, [this] { audio_receive_thread(); })) {
        push_event_message(COM_AVD_EVENT_LISTEN_FAILED);
        return 0;
    }
    m_audio.start([this] { m_pcm.clear(); }, [this](std::string_view record) { decodeTimedAlaw(record, m_pcm); });
    if (m_isAudioWanted)
        push_event_message(COM_AVD_EVENT_LISTENING);
    else
        StopAudio();
    return 0;
}

int CTolvaneP2PCamera::stop_listen()
{
    StopAudio();
    return 0;
}

void CTolvaneP2PCamera::StopAudio()
{
    m_isAudioWanted = false;
    m_audio.stop();
    if (m_audioReader.stop())
        request(Audio_Stop_Req, {}, "Send stop audio stream request failed[%d].");
}

void CTolvaneP2PCamera::audio_receive_thread()
{
    using Media = PeerMedia<PeerAudioHeader>;
    Media frame(m_audioReader, Media::anyOther, Enc_Audio_Data);
    while (frame.next()) {
        std::unique_ptr<std::uint8_t[]> plain;
        std::string_view data = frame.payload;
        const std::int64_t time = frame.header.time;
        if (frame.isEncrypted) {
            data = m_audioCipher.decrypt(frame.encryption, frame.payload, plain);
            NETSDK_LOG("enc audio size:%d, %d timestamp %lld", frame.encryption.plainLength,
                       frame.encryption.encryptedLength, static_cast<long long>(time));
        }
        if (!data.empty())
            m_audio.put({bytesOf(time), data});
    }
    if (m_audioReader.isRunning())
        NETSDK_LOG("CmdReceiveThread recv  error");
}

int CTolvaneP2PCamera::get_audio_data(void *destination, int length)
{
    if (!m_audio.isActive() || !destination || length <= 0)
        return 0;
    return int(std::min(m_pcm.takeRecord(destination, std::uint32_t(length)), std::uint32_t(length)));
}

int CTolvaneP2PCamera::start_talk()
{
    m_isTalkWanted = true;
    m_talkCipher.setClear();
    return request(Talk_Start_Req, "\1", "Send start voice request failed[%d].");
}

int CTolvaneP2PCamera::start_talk(int mode, const void *keyBlock, int keyBlockLength, const void *key, int keyLength,
                                  const void *iv, int ivLength)
{
    const StreamKeys keys{mode, keyBlock, keyBlockLength, key, keyLength, iv, ivLength};
    if (!keys.isValid(sizeof EncryptedStartRequest::keyBlock))
        return -1;
    m_isTalkWanted = true;
    m_talkCipher.set(keys);
    return request(Enc_Talk_Start_Req, bytesOf(startRequest(keys)), "Send start voice request failed[%d].");
}

int CTolvaneP2PCamera::process_start_talk_rep(const char *medium, std::string_view body)
{
    const StartResponse response = readStart(body);
    if (response.result != 0)
        NETSDK_LOG("The %s start response's result is [%d].", medium, response.result);
    if (!isAccepted(response) || UDTT_Session_Channel_ON(m_session, response.channel) != 0) {
        push_event_message(COM_AVD_EVENT_TALK_FAILED);
        return 0;
    }
    {
        std::lock_guard lock(m_talkOwners);
        setTalkChannel(response.channel);
        if (!m_talk.start([this](const std::int16_t *samples) { EncTalkData(samples); }))
            NETSDK_LOG("talk thread is already running");
    }
    if (m_isTalkWanted)
        push_event_message(COM_AVD_EVENT_TALKING);
    else
        stop_talk();
    return 0;
}

int CTolvaneP2PCamera::stop_talk()
{
    m_isTalkWanted = false;
    std::lock_guard lock(m_talkOwners);
    if (m_talk.stop()) {
        setTalkChannel(0);
        request(Talk_Stop_Req, {}, "Send stop voice stream request failed[%d].");
    }
    return 0;
}

void CTolvaneP2PCamera::setTalkChannel(int channel)
{
    const int formerChannel = m_talkChannel.exchange(channel);
    if (formerChannel != 0 && formerChannel != channel)
        UDTT_Session_Channel_OFF(m_session, formerChannel);
}

int CTolvaneP2PCamera::send_voice_data(const void *samples, int length)
{
    m_talk.put(samples, length);
    return 0;
}

// The length in the message's header does not include the sound.
void CTolvaneP2PCamera::EncTalkData(const std::int16_t *samples)
{
    std::uint8_t coded[TalkSender::blockSampleCount];
    alaw_encode_buffer(samples, sizeof coded, coded);
    const std::time_t now = std::time(nullptr);
    std::string message;
    if (const int mode = m_talkCipher.mode(); mode == 0) {
        const PeerAudioHeader header{std::int32_t(now), {}, 1, 0, sizeof coded, sizeof coded};
        message = makeMessage(mediaMagic, Talk_Data, bytesOf(header));
        message += bytesOf(coded);
    } else {
        const std::string encrypted = m_talkCipher.encrypt(bytesOf(coded));
        const EncryptionHeader header{mode, {}, now, sizeof coded, std::int32_t(encrypted.size()), {}};
        message = makeMessage(mediaMagic, Enc_Talk_Data, bytesOf(header)) + encrypted;
    }
    const int result = UDTT_Session_WriteData(m_session, message.data(), int(message.size()), m_talkChannel);
    if (result <= 0)
        NETSDK_LOG("Send voice data **************failed :%d %d", int(message.size()), result);
}

void CTolvaneP2PCamera::clearMedia()
{
    m_video.clear();
    m_audio.clear();
    m_pcm.clear();
}

} // namespace netsdk
