#include "streams/PlayedAudio.h"
#include "streams/PlayerLog.h"
#include "streams/PlayerModuleConfig.h"
#include "streams/ZdrTcpbufferSession.h"

#include <Corvane/Corvane.h>

using namespace KESH;

namespace {

constexpr unsigned recorderOption = 0x050000ED;

} // namespace

bool ZdrTcpbufferSession::initAudioBuffer(int talkChannelMode, void *outputHandle)
{
    constexpr char logName[] = "ZdrTcpbufferSession::initAudioBuffer";
    const std::lock_guard lock(m_talkMutex);
    if (_hAudioBuffer)
        return true;
    const auto codec = talkAudioCodecs.find(talkChannelMode);
    const auto sampleRate = talkSampleRates.find(talkChannelMode);
    if (codec == talkAudioCodecs.end() || sampleRate == talkSampleRates.end()) {
        PlayerLog::error(logName, "initAudioBuffer : {}", -1);
        return false;
    }
    audioOutputHandle = PlayedAudio::of(outputHandle);
    _hAudioBuffer = KQ_audio_buffer_init(sampleRate->second, codec->second, nullptr);
    if (!_hAudioBuffer) {
        PlayerLog::error(logName, "KQ_audio_buffer_init fail,_hAudioBuffer is nullptr");
        return false;
    }
    std::int32_t optionValue = 2;
    KQ_audio_buffer_set_recorder_config(_hAudioBuffer, recorderOption, &optionValue);
    PlayerLog::info(logName, "initAudioBuffer : {}", 0);
    return true;
}

bool ZdrTcpbufferSession::beginAudioTalking(bool skipResultCheck)
{
    constexpr char logName[] = "ZdrTcpbufferSession::beginAudioTalking";
    const std::lock_guard lock(m_talkMutex);
    void *const stream = handle();
    if (!_hAudioBuffer)
        PlayerLog::error(logName, "_hAudioBuffer is nullptr");
    if (!stream)
        PlayerLog::error(logName, "mTCPBufferHandle is nullptr");
    if (!_hAudioBuffer || !stream)
        return false;

    const int started = KQ_audio_buffer_start(_hAudioBuffer, nullptr, audioOutputHandle.get());
    PlayerLog::info(logName, "beginAudioTalkingStart : {}", started);
    if (started != 0)
        return false;
    const int status = KQ_player_add_audiobuffer(stream, _hAudioBuffer);
    if (skipResultCheck)
        return true;
    PlayerLog::info(logName, "beginAudioTalkingAddBuffer : {}", status);
    if (status == TALK_IDLE)
        return true;
    // Left attached, the microphone would be heard as soon as the camera is free.
    KQ_player_remove_audiobuffer(stream);
    KQ_audio_buffer_stop(_hAudioBuffer);
    return false;
}

bool ZdrTcpbufferSession::endAudioTalking()
{
    const std::lock_guard lock(m_talkMutex);
    void *const stream = handle();
    if (!_hAudioBuffer)
        return false;
    if (stream)
        KQ_player_remove_audiobuffer(stream);
    const int result = KQ_audio_buffer_stop(_hAudioBuffer);
    if (!stream)
        return false;
    PlayerLog::info("ZdrTcpbufferSession::endAudioTalking", "endAudioTalking : {}", result);
    return true;
}

bool ZdrTcpbufferSession::isMicrophoneUnplugged()
{
    const std::lock_guard lock(m_talkMutex);
    return _hAudioBuffer && KQ_audio_buffer_is_unplugged(_hAudioBuffer) != 0;
}

void ZdrTcpbufferSession::StatusCallBack(int talkStatus, void *, void *user)
{
    if (user)
        static_cast<ZdrTcpbufferSession *>(user)->m_isCameraBusy = talkStatus == TALK_BUSY;
}

void ZdrTcpbufferSession::uninitAudioBuffer()
{
    const std::lock_guard lock(m_talkMutex);
    if (_hAudioBuffer)
        KQ_audio_buffer_uninit(std::exchange(_hAudioBuffer, nullptr));
    audioOutputHandle.reset();
}

long ZdrTcpbufferSession::getAudioLevel()
{
    const std::lock_guard lock(m_talkMutex);
    return _hAudioBuffer ? KQ_audio_buffer_get_recorder_audio_decibel(_hAudioBuffer) : 0;
}

bool ZdrTcpbufferSession::checkAudioBuffer()
{
    const std::lock_guard lock(m_talkMutex);
    return _hAudioBuffer;
}
