#include "p2p/CTolvaneP2PCamera.h"

#include "helpers/Log.h"

#include <Lobrey/Camera.h>
#include <udt_trans/Peers.h>

#include <algorithm>
#include <cmath>

namespace netsdk {

namespace {

constexpr char emptyList[] = R"({"size":0})";

bool fits(const char *text, std::size_t fieldSize)
{
    return text && *text && std::strlen(text) < fieldSize;
}

std::string build_search_json(const std::vector<FoundRecording> &recordings)
{
    if (recordings.empty())
        return emptyList;
    std::string json = R"({"array":[)";
    for (const FoundRecording &recording : recordings)
        json += R"({"PATH":)" + quoted(textOf(recording.path)) + R"(,"TIME":)" + quoted(textOf(recording.time)) +
                R"(,"SIZE":)" + std::to_string(recording.size) + "},";
    json.back() = ']';
    return json + R"(,"size":)" + std::to_string(recordings.size()) + '}';
}

} // namespace

int CTolvaneP2PCamera::search_video(std::uint16_t number1, const char *text1, const char *text2, std::uint16_t number2,
                                    std::uint16_t number3)
{
    SearchRequest body{number1, {}, {}, number2, number3};
    if (!fits(text1, sizeof body.text1) || !fits(text2, sizeof body.text2) || number3 == 0) {
        NETSDK_LOG("search param is invalid");
        return -1;
    }
    setField(body.text1, text1);
    setField(body.text2, text2);
    NETSDK_LOG("Send search video request.");
    return request(Record_Search_Req, bytesOf(body), "Send search video request failed[%d].");
}

int CTolvaneP2PCamera::process_search_video_rep(std::string_view body)
{
    const std::uint16_t count = readAs<std::uint16_t>(body).value_or(0);
    NETSDK_LOG("search video response's result is %d.", count);
    body.remove_prefix(std::min(sizeof count, body.size()));
    std::vector<FoundRecording> recordings(std::min<std::size_t>(count, body.size() / sizeof(FoundRecording)));
    if (!recordings.empty())
        std::memcpy(recordings.data(), body.data(), recordings.size() * sizeof recordings[0]);
    m_searches.put({build_search_json(recordings), int(recordings.size())});
    return 0;
}

int CTolvaneP2PCamera::get_search_data(char *destination, int size)
{
    constexpr int leastSize = 16;
    if (!destination || size < leastSize)
        return -2;
    const auto result = m_searches.take();
    if (!result) {
        sleep_ms(1);
        return -1;
    }
    const bool fits = result->text.size() < std::size_t(size);
    std::strcpy(destination, fits ? result->text.c_str() : emptyList);
    return fits ? result->count : 0;
}

int CTolvaneP2PCamera::start_download_video(const char *recordPath, int value, std::int32_t *context)
{
    if (context)
        *context = 0;
    DownloadStartRequest body{{}, value, 0};
    if (!context || !fits(recordPath, sizeof body.path))
        return -1;
    NETSDK_LOG("download:%s", recordPath);
    {
        std::lock_guard lock(m_downloadLock);
        body.context = ++m_lastContext;
        m_downloads[body.context] = std::make_shared<Download>();
    }
    setField(body.path, recordPath);
    NETSDK_LOG("Send download video request.");
    if (request(Download_Start_Req, bytesOf(body), "Send download video request failed[%d].") != 0) {
        std::lock_guard lock(m_downloadLock);
        m_downloads.erase(body.context);
        return -1;
    }
    *context = body.context;
    return 0;
}

int CTolvaneP2PCamera::process_download_video_rep(std::string_view body)
{
    const auto response = readAs<DownloadStartResponse>(body);
    if (!response || response->result != 0) {
        NETSDK_LOG("The video download response's result is [%d].", response ? response->result : -1);
        push_event_message(COM_AVD_EVENT_DOWNLOAD_REFUSED);
        return 0;
    }
    const auto download = findDownload(response->context);
    if (!download || download->channel() != Download::noChannel)
        return 0; // stopped meanwhile, or answered before
    NETSDK_LOG("download channel is %d", response->channel);
    if (response->channel == 0)
        NETSDK_LOG("The download video channel ON. is error [%d].", response->channel);
    const auto reportEnd = [this] { push_event_message(COM_AVD_EVENT_DOWNLOAD_REFUSED); };
    const bool hasStarted = response->channel != 0 && download->start(m_session, response->channel, reportEnd);
    push_event_message(hasStarted ? COM_AVD_EVENT_DOWNLOAD_STARTED : COM_AVD_EVENT_DOWNLOAD_REFUSED);
    return 0;
}

int CTolvaneP2PCamera::get_download_data(std::int32_t context, void *destination)
{
    const auto download = findDownload(context);
    return download && destination ? download->take(destination) : -2;
}

int CTolvaneP2PCamera::stop_download_video(std::int32_t context)
{
    std::shared_ptr<Download> download;
    {
        std::lock_guard lock(m_downloadLock);
        const auto found = m_downloads.find(context);
        if (found == m_downloads.end())
            return -1;
        download = std::move(found->second);
        m_downloads.erase(found);
    }
    NETSDK_LOG("stop download video %d", context);
    download->stop();
    const auto channel = std::uint16_t(download->channel());
    NETSDK_LOG("off channel %d", channel);
    if (request(EDownloadVideoStop, bytesOf(channel), "Send stop download video request failed[%d].") != 0)
        return -1;
    NETSDK_LOG("send stop msg EDownloadVideoStop");
    return 0;
}

std::shared_ptr<Download> CTolvaneP2PCamera::findDownload(std::int32_t context) const
{
    std::lock_guard lock(m_downloadLock);
    const auto found = m_downloads.find(context);
    return found == m_downloads.end() ? nullptr : found->second;
}

int CTolvaneP2PCamera::start_play_record(const char *recordPath)
{
    char path[sizeof EncryptedPlayRequest::path];
    if (!preparePlayback(recordPath))
        return -1;
    m_videoCipher.setClear();
    m_audioCipher.setClear();
    setField(path, recordPath);
    return request(Record_Play_Req, bytesOf(path), "Send play record video request failed[%d].");
}

int CTolvaneP2PCamera::start_play_record(int mode, const void *keyBlock, int keyBlockLength, const void *key,
                                         int keyLength, const void *iv, int ivLength, const char *recordPath)
{
    const StreamKeys keys{mode, keyBlock, keyBlockLength, key, keyLength, iv, ivLength};
    EncryptedPlayRequest body;
    if (!keys.isValid(sizeof body.keyBlock) || !preparePlayback(recordPath))
        return -1;
    m_lastTimeStamp = 0;
    m_videoCipher.set(keys);
    m_audioCipher.set(keys);
    body.mode = mode;
    setField(body.keyBlock, keys.keyBlockText());
    setField(body.path, recordPath);
    return request(Enc_Record_Play_Req, bytesOf(body), "Send enc play record video request failed[%d].");
}

bool CTolvaneP2PCamera::preparePlayback(const char *recordPath)
{
    if (!fits(recordPath, sizeof EncryptedPlayRequest::path)) {
        NETSDK_LOG("start play record param is invalid");
        return false;
    }
    NETSDK_LOG("Send play record video request.");
    m_recordLength = 0;
    m_isVideoWanted = true;
    m_isAudioWanted = true;
    m_isLive = false;
    m_pictureDeadline.stop(); // a recording may pause
    m_isRestarting = true;
    m_video.clear(); // of live frames
    return true;
}

int CTolvaneP2PCamera::process_play_record_start_rep(std::string_view body)
{
    m_recordLength = readAs<std::int32_t>(body).value_or(0);
    push_event_message(COM_AVD_EVENT_PLAYBACK_STARTED);
    return 0;
}

int CTolvaneP2PCamera::process_play_enc_record_start_rep(std::string_view body)
{
    m_recordLength = readAs<EncryptedPlayResponse>(body).value_or(EncryptedPlayResponse{}).length;
    push_event_message(COM_AVD_EVENT_PLAYBACK_STARTED);
    NETSDK_LOG("process_encplay_record_start_rep videolen = %d", m_recordLength.load());
    return 0;
}

int CTolvaneP2PCamera::stop_play_record()
{
    return request(Record_Stop_Req, {}, "Send stop play record video request failed[%d].");
}

// The camera has ended the media itself.
int CTolvaneP2PCamera::process_play_record_stop_rep()
{
    NETSDK_LOG("process play record stop rep");
    m_audio.stop();
    m_audioReader.stop();
    m_videoReader.stop();
    clearMedia();
    push_event_message(COM_AVD_EVENT_PLAYBACK_STOPPED);
    return 0;
}

int CTolvaneP2PCamera::seek_play_record(int percent)
{
    return percent < 0 || percent > 100 ? -1 : seek(percent, 0);
}

int CTolvaneP2PCamera::seek_play_recordV2(double percent)
{
    constexpr long fractions = 1'000'000;
    if (!(percent >= 0 && percent <= 100))
        return -1;
    const long position = std::lround(percent * fractions);
    return seek(std::int32_t(position / fractions), std::int32_t(position % fractions));
}

int CTolvaneP2PCamera::seek(std::int32_t percent, std::int32_t fraction)
{
    clearMedia();
    return request(Record_Seek_Req, bytesOf(percent), "Send seek record video request failed[%d].", 0, fraction);
}

int CTolvaneP2PCamera::speed_play_record(int speed)
{
    constexpr int fastest = 32;
    if (speed > fastest)
        return -1;
    return request(Record_Speed_Req, bytesOf(std::int32_t(speed)), "Send speed record video request failed[%d].");
}

int CTolvaneP2PCamera::pause_resume_play_record(int flag)
{
    return request(Record_Pause_Req, bytesOf(std::int32_t(flag)), "pause_resume_play_record[%d].");
}

} // namespace netsdk
