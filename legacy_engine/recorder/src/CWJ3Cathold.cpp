/*
 * Keeps what the caller sets and turns it into a running chain on Create: an encoding stream,
 * owned by a CWJ3AudioRecorder that also owns the capture. Record, Pause and Stop are passed on to
 * that recorder, and answer NotCreated while there is none. m_controlMutex puts the calls that
 * build, run or end the chain in a row; m_mutex guards settings and pointers for short moments.
 * Where both are needed, m_controlMutex is taken first. SetConfig and GetConfig take only m_mutex,
 * so a frame callback can call them while another thread waits for the capture to end.
 */
#include "CWJ3Cathold.h"

#include "MuxerType.h"
#include "Results.h"

#include <Onnery/Trace.h>

#include <cmath>
#include <utility>

namespace {

constexpr uint32_t shortestTimespan = 50, longestTimespan = 500;
constexpr uint32_t imaAdpcm = 0x696D6161, imaAdpcmBlockSize = 256;

template <typename T>
T read(const void *value)
{
    return *static_cast<const T *>(value);
}

} // namespace

int CWJ3Cathold::Create(const char *path)
{
    const std::lock_guard controlLock(m_controlMutex);
    void *previousOutput = nullptr; // it is still there, since the recorder is told when it is released
    // Has to be read before clear, because stopping the old recorder makes it forget its output.
    if (const auto previous = audioRecorder())
        previousOutput = previous->audioOutput();
    clear();
    // Works on a copy, so m_mutex is free while the encoder and the microphone are opened. Setters
    // called meanwhile do not disturb this Create.
    const Settings wanted = settings();
    WJ2Trace("CWJ3MediaInputStream::Create LoadMuxer res=0x%x", muxerType(path, wanted.clip.containerType));
    if (wanted.clip.hasVideo || (wanted.clip.hasAudio && wanted.audio.channels == 0))
        return StreamFailed;
    // A clip with neither sound nor video succeeds without a recorder, so a following Record still
    // returns NotCreated.
    if (!wanted.clip.hasAudio)
        return Success;

    auto stream = std::make_unique<CWJ3MediaInputStream>(wanted.callback, wanted.user);
    WJ2Trace("CWJ3Cathold::CreateMediaInputStream Set Audio Span: %d", int(wanted.timespan));
    // The old recorder is already gone here, so a failure leaves none. An audio output that waits
    // in m_settings stays there for the next Create, as it is taken out only at the end.
    if (const int result = stream->Create(wanted.audio, wanted.timespan))
        return result;
    const auto recorder = std::make_shared<CWJ3AudioRecorder>(std::move(stream), wanted.audio, wanted.timespan);
    if (const int result = recorder->Init())
        return result;

    // Held from reading the boost to publishing the recorder. A SetConfig before it has changed
    // m_settings, and one after it finds the recorder, so neither gets lost. For the same reason
    // the boost comes from m_settings and not from the copy.
    const std::lock_guard lock(m_mutex);
    recorder->SetBoost(m_settings.boost);
    // Only once: nobody tells when the player releases it after this recorder.
    void *const output = std::exchange(m_settings.audioOutput, nullptr);
    // An output that was set while there was no recorder goes before the one carried over from the
    // previous recorder.
    recorder->SetAudioOutput(output ? output : previousOutput);
    m_audioRecorder = recorder;
    return Success;
}

int CWJ3Cathold::Close()
{
    const std::lock_guard controlLock(m_controlMutex);
    clear();
    const std::lock_guard lock(m_mutex);
    m_settings.clip = {};
    m_settings.audio = {};
    return Success;
}

// The caller must hold m_controlMutex, so that no other thread starts or replaces the recorder
// meanwhile.
void CWJ3Cathold::clear()
{
    std::unique_lock lock(m_mutex);
    m_endingRecorder = std::exchange(m_audioRecorder, nullptr);
    const std::shared_ptr<CWJ3AudioRecorder> recorder = m_endingRecorder;
    // Stop waits for a running callback, and that callback may be waiting for m_mutex in SetConfig
    // or GetConfig. Holding the mutex across Stop would block both for good.
    lock.unlock();
    if (!recorder)
        return;
    recorder->Stop(); // here, since another thread may still be asking it for the level
    lock.lock();
    m_endingRecorder = nullptr;
}

CWJ3Cathold::Settings CWJ3Cathold::settings() const
{
    const std::lock_guard lock(m_mutex);
    return m_settings;
}

std::shared_ptr<CWJ3AudioRecorder> CWJ3Cathold::audioRecorder() const
{
    const std::lock_guard lock(m_mutex);
    return m_audioRecorder;
}

std::shared_ptr<CWJ3AudioRecorder> CWJ3Cathold::levelSource() const
{
    const std::lock_guard lock(m_mutex);
    // While clear stops the recorder, m_audioRecorder is already null, yet the callback for the
    // last frames can still ask for their level.
    return m_audioRecorder ? m_audioRecorder : m_endingRecorder;
}

int CWJ3Cathold::SetClipInfo(const ClipInfo *info)
{
    if (!info)
        return BadArgument;
    const std::lock_guard lock(m_mutex);
    m_settings.clip = *info;
    return Success;
}

int CWJ3Cathold::SetAudioInfo(AudioInfo *info)
{
    if (!info)
        return BadArgument;
    const std::lock_guard lock(m_mutex);
    // Before Create, 0 channels are stored without complaint, and Create then refuses them if the
    // clip has sound.
    if (m_audioRecorder && info->channels == 0)
        return BadArgument;
    // Also changes the caller's record, which is why info is not const.
    if (info->codec == imaAdpcm)
        info->blockSize = imaAdpcmBlockSize;
    m_settings.audio = *info;
    return m_audioRecorder ? Success : NotCreated;
}

int CWJ3Cathold::SetVideoInfo(const VideoInfo *info)
{
    if (!info)
        return BadArgument;
    return audioRecorder() ? NoEncoder : NotCreated;
}

int CWJ3Cathold::SetCallback(FrameCallback callback, void *user)
{
    if (!callback || !user)
        return BadArgument;
    const std::lock_guard lock(m_mutex);
    m_settings.callback = callback;
    m_settings.user = user;
    return Success;
}

int CWJ3Cathold::Record()
{
    const std::lock_guard lock(m_controlMutex);
    // audioRecorder has released m_mutex when it returns; the shared pointer keeps the recorder
    // alive, and only m_controlMutex is held during the call.
    const auto recorder = audioRecorder();
    return recorder ? recorder->Record() : NotCreated;
}

int CWJ3Cathold::Pause()
{
    const std::lock_guard lock(m_controlMutex);
    const auto recorder = audioRecorder();
    return recorder ? recorder->Pause() : NotCreated;
}

int CWJ3Cathold::Stop()
{
    const std::lock_guard lock(m_controlMutex);
    const auto recorder = audioRecorder();
    return recorder ? recorder->Stop() : NotCreated;
}

int CWJ3Cathold::SetConfig(uint32_t option, void *value)
{
    const std::lock_guard lock(m_mutex);
    // Handled ahead of the null check, because null is a valid value here and detaches the output.
    if (option == WJ2_CFG_RECORDER_AUDIO_OUTPUT_ECHO) {
        if (m_audioRecorder)
            m_audioRecorder->SetAudioOutput(value);
        else
            m_settings.audioOutput = value;
        return Success;
    }
    if (!value)
        return BadArgument;

    switch (option) {
    case WJ2_CFG_RECORDER_AUDIO_FRAME_TIMESPAN:
        // Both limits are included: 50 and 500 are taken, while 49 and 501 leave the old value and
        // still return Success.
        if (const auto timespan = read<uint32_t>(value); timespan >= shortestTimespan && timespan <= longestTimespan)
            m_settings.timespan = timespan;
        return Success;
    case WJ2_CFG_RECORDER_AUDIO_BOOST_MULTIPLE:
        // An infinite boost times a sample of 0 is NaN, which would pass the clamp in RecordBuffer
        // and reach the cast to int16_t.
        if (!std::isfinite(read<float>(value)))
            return BadArgument;
        m_settings.boost = read<float>(value);
        if (m_audioRecorder)
            m_audioRecorder->SetBoost(m_settings.boost);
        return Success;
    case WJ2_CFG_RECORDER_LOG_OUTPUT_LEVEL:
        WJ2TraceSetLevel(read<int>(value));
        return Success;
    case WJ2_CFG_COMMON_IOS_AUDIO_INTERRUPT:
    case WJ2_CFG_COMMON_CONTEXT:
    case WJ2_CFG_RECORDER_RESERVED_3:
    case WJ2_CFG_RECORDER_RESERVED_4:
    case WJ2_CFG_RECORDER_ECHO_FRAME_DATA:
        return Success;
    default:
        return Unsupported;
    }
}

int CWJ3Cathold::GetConfig(uint32_t option, void *value)
{
    if (option != WJ2_CFG_GET_AUDIO_RECORD_SESSION_ID && option != WJ2_CFG_GET_AUDIO_LEVEL)
        return Unsupported;
    if (!value)
        return BadArgument;
    auto &number = *static_cast<uint32_t *>(value);
    // Without a recorder the level is not written: the caller's number stays as it was, and the
    // result is still Success.
    if (option == WJ2_CFG_GET_AUDIO_RECORD_SESSION_ID)
        number = 0;
    else if (const auto recorder = levelSource())
        number = recorder->GetAudioDb();
    return Success;
}
