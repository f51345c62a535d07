/*
 * Feeds PCM from the demux manager to an audio output and derives the player's clock from it. The
 * output pulls: each fill event reaches AudioOutputCallback, which holds m_mutex while
 * PlayAudioPackage takes a package, moves the clock, alters the pace and copies the bytes out.
 * Control calls mostly leave values or pending flags under the same mutex, and the next fill acts
 * on them. Packages stay in the input format until CopyToOutput, the one step that changes the
 * channel count. Initialize must succeed before Play, and a stop resets the timing state.
 */
#include "audio/AudioRender.h"

#include "Support.h"
#include "player/TimeMgr.h"

#include <cmath>
#include <cstring>

namespace vosk {
namespace {

constexpr char Module[] = "AudioRender";
// Milliseconds of silence played when no audio can be had. The next fill tries again, so a short
// block keeps the wait for new audio short.
constexpr std::int64_t SilenceLength = 20;
constexpr std::int64_t LongestOutputGap = 500; // a device asks about every 80 ms
// Milliseconds after a long gap during which frames behind the clock may be dropped, see
// IsOutdated.
constexpr std::int64_t LongestCatchUp = 3000;
constexpr std::int64_t LongestChange = 3; // percent by which a slower pace makes a unit longer

std::int64_t frameSize(const _tag_audio_info &info)
{
    return std::int64_t(info.dwBitsPerSample / 8) * info.dwChannel;
}

std::int64_t bytesPerSecond(const _tag_audio_info &info)
{
    return frameSize(info) * info.dwSamplingRate;
}

} // namespace

CVoskPlatAudioRender::~CVoskPlatAudioRender()
{
    // The output holds a pointer to this object for its callback, so it has to be closed before
    // the members go. After an explicit Uninitialize this call returns at once.
    CVoskPlatAudioRender::Uninitialize();
}

int CVoskPlatAudioRender::Initialize(const _tag_audio_info *info, CVoskDemuxerMgr *manager, CVoskTimeMgr *clock)
{
    // A format with zero bytes per second is refused because later time calculations divide by
    // that number.
    if (!info || !manager || !clock || bytesPerSecond(*info) == 0)
        return VERR_INVALID_PARAM;
    std::uint32_t supportedChannels = 0;
    VoskAudioOutputQueryInfo(&supportedChannels);

    std::unique_lock lock(m_mutex);
    m_manager = manager;
    m_timeManager = clock;
    // The flag is read only here, so the option has to be set before Initialize to lengthen the
    // unit from 80 to 240 ms.
    if (m_isHighSpeedSource)
        m_dwABufferUnitLen = 240;
    m_AudioOutInfo = m_AudioInInfo = *info;
    // The channel count itself is tested against the supported bits. Unsupported mono is opened as
    // stereo and other unsupported counts as mono; CopyToOutput then converts each package.
    if (!(info->dwChannel & supportedChannels))
        m_AudioOutInfo.dwChannel = info->dwChannel == 1 ? 2 : 1;
    // Leaves room for a unit that a slower pace has stretched: 80 ms becomes 80 + 80 * 3 / 100 =
    // 82 ms. The byte count is then rounded up to a multiple of 32, so 82 ms of 16-bit mono at
    // 11025 Hz, 1808 bytes, gives 1824.
    const std::int64_t longestUnit = m_dwABufferUnitLen + m_dwABufferUnitLen * LongestChange / 100;
    const auto bufferLength = std::int32_t((bytesPerSecond(m_AudioOutInfo) * longestUnit / 1000 + 31) / 32 * 32);
    const _tag_audio_info format = m_AudioOutInfo;
    // The output is opened without the lock, because a fill event takes the same mutex.
    lock.unlock();

    // m_state is not set here. It becomes Initialized when the output sends its opened event.
    m_output = VoskAudioOutputInitialize(AudioOutputKind::Device, format, bufferLength, &AudioOutputCallback, this);
    if (!m_output) {
        // Without a device the null output still pulls at the pace of the sample rate, so packages
        // are consumed and the clock runs on.
        m_output = VoskAudioOutputInitialize(AudioOutputKind::Null, format, bufferLength, &AudioOutputCallback, this);
        if (!m_output)
            return VERR_AUDIO_NOT_INIT;
        MODULE_TRACE("CVoskPlatAudioRender(%p)::Initialize success use noneAudioOut", this);
    }
    return VERR_NONE;
}

int CVoskPlatAudioRender::Uninitialize()
{
    if (m_state == Uninitialized)
        return VERR_NOT_READY;
    std::unique_lock lock(m_mutex);
    // Once the pointer has been taken under the lock, no fill is inside the play callback and no
    // later one can reach it. The release is announced after unlocking, so the callback may use
    // this object's locking methods. m_isReleased stays set, so later registrations are refused.
    IAudioPlayCallback *callback = std::exchange(m_playCallback, nullptr);
    m_isReleased = true;
    lock.unlock();
    if (callback)
        callback->OnAudioOutputRelease();

    Stop();
    VoskAudioOutputUninitialize(std::exchange(m_output, nullptr));
    m_state = Uninitialized;
    return VERR_NONE;
}

int CVoskPlatAudioRender::Play()
{
    if (m_state == Uninitialized)
        return VERR_AUDIO_NOT_INIT;
    if (m_state == Paused) {
        std::lock_guard lock(m_mutex);
        // Set before the output starts, since a fill may come at once. It makes that fill tell the
        // clock about the resume instead of taking the pause for a stall.
        m_isResumePending = true;
        MODULE_TRACE("CVoskPlatAudioRender(%p)::Play resume at %u", this, m_timeManager->GetCurrentTime());
    }
    if (const int result = VoskAudioOutputPlay(m_output))
        return result;
    m_state = Playing;
    return VERR_NONE;
}

int CVoskPlatAudioRender::Pause()
{
    // The state changes to Paused in the output's event, not here. In other states there is
    // nothing to pause, which counts as success.
    return m_state == Playing ? VoskAudioOutputPause(m_output) : VERR_NONE;
}

int CVoskPlatAudioRender::Stop()
{
    if (m_state == Stopped)
        return VERR_NONE;
    // Called without m_mutex, as a fill that is still running needs it to finish. The timing state
    // is reset only after the output has stopped.
    if (VoskAudioOutputStop(m_output) != VERR_NONE)
        return VERR_AUDIO_STOP;
    std::lock_guard lock(m_mutex);
    m_state = Stopped;
    // The output counts its played bytes from the last stop, so a clock with older positions would
    // no longer match PlayedTime.
    m_clock = AudioClock();
    m_isResumePending = false;
    m_lastFill = m_catchUpEnd = 0;
    m_skippedAhead = m_unaccountedTime = 0;
    m_speedChange.reset();
    m_isRefilling = false;
    return VERR_NONE;
}

int CVoskPlatAudioRender::GetVolume(int *volume)
{
    if (!volume)
        return VERR_INVALID_PARAM;
    std::lock_guard lock(m_mutex);
    *volume = m_leftVolume;
    return VERR_NONE;
}

int CVoskPlatAudioRender::SetVolume(int left, int right)
{
    std::lock_guard lock(m_mutex);
    m_leftVolume = left;
    m_rightVolume = right;
    // The next fill hands both values to the output, so a volume may be set before there is one.
    m_isVolumePending = true;
    return VERR_NONE;
}

int CVoskPlatAudioRender::SetConfig(unsigned id, void *value)
{
    if (!value)
        return VERR_INVALID_PARAM;
    std::lock_guard lock(m_mutex);
    switch (id) {
    case Vosk_OPT_UTILITY_CHANNEL_MODE:
        m_channelMode = optionValue<std::int32_t>(value);
        break;
    case Vosk_OPT_UTILITY_FORWARD_FACTOR: {
        const float rate = optionValue<float>(value);
        // Rates outside 0 to MaxAudioRate, zero and NaN included, fall back to 1.
        m_rate = rate > 0 && rate <= MaxAudioRate ? rate : 1.0f;
        // PlayedTime scales all bytes since the last stop by the current rate: 10 s played at rate
        // 1 would count as 20 s after a change to 2. The clock therefore starts anew.
        m_clock = AudioClock();
        break;
    }
    case AudioPaceOption:
        m_pace = optionValue<double>(value);
        break;
    case Vosk_OPT_UTILITY_AUDIO_TIME:
        m_dwCurTime = optionValue<std::uint32_t>(value);
        break;
    case Vosk_OPT_SOURCE_IS_HIGH_SPEED:
        m_isHighSpeedSource = optionValue<std::int32_t>(value);
        break;
    }
    return VERR_NONE;
}

int CVoskPlatAudioRender::GetConfig(unsigned id, void *value)
{
    // The audio time is refused after a stop. An unknown id is no error and leaves the value
    // untouched.
    if (!value || (id == Vosk_OPT_UTILITY_AUDIO_TIME && m_state == Stopped))
        return VERR_INVALID_PARAM;
    std::lock_guard lock(m_mutex);
    if (id == Vosk_OPT_UTILITY_AUDIO_TIME)
        optionValue<std::uint32_t>(value) = m_dwCurTime;
    else if (id == AudioDelayOption)
        optionValue<std::int64_t>(value) = VoskAudioOutputGetDelay(m_output);
    else if (id == Vosk_OPT_UTILITY_MIN_AUDIO_BUFFER_LEN)
        optionValue<std::uint32_t>(value) = m_dwABufferUnitLen;
    else if (id == Vosk_OPT_MEIDACODEC_AUDIOINFO) // the format that the play callback receives
        optionValue<_tag_audio_info>(value) = m_AudioOutInfo;
    return VERR_NONE;
}

int CVoskPlatAudioRender::RegisterPlayCallback(IAudioPlayCallback *callback)
{
    std::lock_guard lock(m_mutex);
    if (m_isReleased)
        return VERR_NOT_READY;
    m_playCallback = callback;
    return VERR_NONE;
}

int CVoskPlatAudioRender::AudioOutputCallback(std::uint8_t *buffer, std::int32_t *length, int event, void *user)
{
    auto *self = static_cast<CVoskPlatAudioRender *>(user);
    switch (event) {
    case AUDIO_EVENT_OPENED:
        self->m_state = Initialized;
        return VERR_NONE;
    case AUDIO_EVENT_PAUSED:
        self->m_state = Paused;
        return VERR_NONE;
    case AUDIO_EVENT_FILL: {
        // The lock covers the play callback, so that none is running once it has been unregistered.
        std::lock_guard lock(self->m_mutex);
        // The play callback gets what was written for the output, blocks of silence included, in
        // the output format. Volume 0 is applied to these bytes, while other volumes reach only
        // the output. A failed copy sets the length to 0 and skips the callback.
        const int result = self->PlayAudioPackage(buffer, length);
        if (self->m_playCallback && *length > 0) {
            if (self->m_leftVolume == 0)
                std::memset(buffer, 0, *length);
            self->m_playCallback->OnAudioPlayed(buffer, *length);
        }
        return result;
    }
    default:
        MODULE_TRACE("CVoskPlatAudioRender(%p)::AudioOutputCallback %s", self,
                     event == AUDIO_EVENT_STOPPED ? "stopped" : "closed");
        return VERR_NONE;
    }
}

int CVoskPlatAudioRender::PlayAudioPackage(std::uint8_t *destination, std::int32_t *length)
{
    // The first fill after a stop finds 0 here and is not taken for a gap. A resume is tested
    // first, so a long pause starts no catching up; otherwise a gap of more than 500 ms opens a
    // window of 3000 ms for it.
    const std::int64_t previousFill = std::exchange(m_lastFill, monotonicMs());
    if (std::exchange(m_isResumePending, false))
        m_clock.onResume(PlayedTime());
    else if (previousFill != 0 && m_lastFill - previousFill > LongestOutputGap)
        m_catchUpEnd = m_lastFill + LongestCatchUp;
    if (std::exchange(m_isVolumePending, false))
        VoskAudioOutputSetStereoVolume(m_output, m_leftVolume, m_rightVolume);

    AudioFrame package;
    std::int64_t span = 0;
    // Any failure still yields 20 ms of silence, so the output keeps running. The clock is told
    // how much stream time that stands for, 40 ms at rate 2, and GetFrame then waits until the
    // queue has refilled.
    if (const int result = GetAudioPackage(package, span)) {
        if (result != VERR_NOT_READY && result != VERR_PLAYER_AUDIO_UNDERFLOW && result != VERR_AUDIO_END)
            MODULE_TRACE("CVoskPlatAudioRender(%p)::PlayAudioPackage GetAudioPackage res = %d", this, result);
        package = Silence(SilenceLength);
        m_clock.onSilence(SilenceLength * rateInTenths(m_rate) / 10);
        m_isRefilling = true;
    } else if (package.hasData) {
        // Works in place on the package, so it must come before ChangeSpeed, which returns a
        // different buffer.
        ApplyChannelMode(package);
        AdvanceClock(package.time, span);
        package = ChangeSpeed(package);
    }
    return CopyToOutput(package, destination, length);
}

std::int64_t CVoskPlatAudioRender::PlayedTime() const
{
    // Stream milliseconds are bytes * 1000 / bytes per second * tenths / 10, multiplied first to
    // lose nothing to rounding. At rate 1, 192000 bytes of 16-bit stereo at 48000 Hz give 192000 *
    // 100 * 10 / 192000 = 1000.
    return VoskAudioOutputGetPlayedBytes(m_output) * 100 * rateInTenths(m_rate) / bytesPerSecond(m_AudioOutInfo);
}

void CVoskPlatAudioRender::AdvanceClock(std::int64_t time, std::int64_t span)
{
    const std::int64_t playTime = m_clock.onPackage(time, span, PlayedTime(), m_dwABufferUnitLen);
    // A device still has earlier blocks to play, and the picture must wait for them too.
    const std::int64_t heard = time - VoskAudioOutputGetDelay(m_output) * rateInTenths(m_rate) / 10;
    // The earlier of the two estimates counts, and never less than 0. With a package at 1000 ms
    // and a delay of 200 ms at rate 1, the clock shows at most 800.
    m_dwCurTime = std::uint32_t(std::max<std::int64_t>(0, std::min(playTime, heard)));
    m_timeManager->SetCurrentTime(m_dwCurTime);
}

// The picture goes on while the sound device stalls. If the audio of that time were played, the clock would go back,
// and the picture would stand still until then.
bool CVoskPlatAudioRender::IsOutdated(const AudioFrame &frame)
{
    // A frame within one unit of the clock ends the catching up. With a unit of 80 and the clock
    // at 5000, a frame at 4900 is dropped within the window, while one at 4920 is kept and closes
    // it.
    if (frame.time + m_dwABufferUnitLen >= m_timeManager->GetCurrentTime())
        m_catchUpEnd = 0;
    return monotonicMs() < m_catchUpEnd;
}

int CVoskPlatAudioRender::GetFrame(AudioFrame &frame)
{
    // One gap is less annoying than one after each block.
    if (m_isRefilling && !m_manager->IsAudioRefilled())
        return VERR_NOT_READY;
    m_isRefilling = false;
    int result = VERR_NONE;
    // Outdated frames are taken and thrown away in one go. A failure of the manager ends the loop.
    do
        result = m_manager->GetAudioFrame(frame);
    while (result == VERR_NONE && IsOutdated(frame));
    if (result != VERR_MEDIACODEC_RESTART)
        return result;
    // A restart means a new input format, not a failure. The output format stays, so the factor in
    // GetAudioPackage and the copy are worked out anew from m_AudioInInfo. A format that would
    // lead to a division by zero is ignored.
    _tag_audio_info info;
    if (m_manager->GetConfig(Vosk_OPT_MEIDACODEC_AUDIOINFO, &info) == VERR_NONE && bytesPerSecond(info) != 0)
        m_AudioInInfo = info;
    return VERR_NONE;
}

int CVoskPlatAudioRender::GetAudioPackage(AudioFrame &package, std::int64_t &span)
{
    // A differing sample rate counts like a differing play rate: 44100 Hz input on a 48000 Hz
    // output gives 0.919 and so silence with running time.
    const double factor = double(m_rate) * m_AudioInInfo.dwSamplingRate / m_AudioOutInfo.dwSamplingRate;
    if (std::fabs(factor - 1) >= 0.001)
        return SkipAudioPackage(package, span);
    const int result = GetFrame(package);
    span = package.size * std::int64_t(1000) / bytesPerSecond(m_AudioInInfo);
    return result;
}

// There is no resampling: a unit of silence stands for as much input as the rate lets pass in its time.
int CVoskPlatAudioRender::SkipAudioPackage(AudioFrame &package, std::int64_t &span)
{
    const double wanted = double(m_dwABufferUnitLen) * m_rate;
    // At rate 2 a unit of 80 ms uses up 160 ms of input. Two frames of 100 ms from time 0 give 200
    // ahead, so the package starts at 200 - 200 = 0 and 40 ms remain for the next one, which
    // starts at 160. If a frame is missing, the sum is kept and the next fill goes on from it.
    while (m_skippedAhead < wanted) {
        AudioFrame frame;
        if (const int result = GetFrame(frame))
            return result;
        const double duration = frame.size * 1000.0 / bytesPerSecond(m_AudioInInfo);
        m_skippedAhead += duration;
        m_skippedEnd = frame.time + std::llround(duration);
    }
    package = Silence(m_dwABufferUnitLen);
    package.time = std::uint32_t(std::max<std::int64_t>(0, m_skippedEnd - std::llround(m_skippedAhead)));
    package.hasData = true;
    span = std::llround(wanted);
    m_skippedAhead -= wanted;
    return VERR_NONE;
}

AudioFrame CVoskPlatAudioRender::Silence(std::int64_t duration)
{
    // The duration is counted at the output's sample rate, but the frames have the input's layout,
    // as CopyToOutput expects: 20 ms at 48000 Hz are 960 frames. At least one frame is made. The
    // data belongs to m_silence and lasts until the next call.
    const std::int64_t frames = std::max<std::int64_t>(1, duration * m_AudioOutInfo.dwSamplingRate / 1000);
    m_silence.assign(frames * frameSize(m_AudioInInfo), m_AudioInInfo.dwBitsPerSample == 8 ? 0x80 : 0);
    return {m_silence.data(), std::int32_t(m_silence.size()), 0, false};
}

AudioFrame CVoskPlatAudioRender::ChangeSpeed(const AudioFrame &package)
{
    // Once created, the speed change also handles a pace of 1, because it holds back frames that
    // would be lost by going round it. At other rates the package is only silence.
    if ((m_pace == 1 && !m_speedChange) || m_rate != 1.0f || m_AudioInInfo.dwBitsPerSample != 16)
        return package;
    if (!m_speedChange)
        m_speedChange.emplace();
    const std::size_t frames = package.size / frameSize(m_AudioInInfo);
    const std::vector<std::int16_t> &changed = m_speedChange->apply(
        reinterpret_cast<const std::int16_t *>(package.data), frames, m_AudioInInfo.dwChannel, m_pace);

    AudioFrame result = package;
    result.data = reinterpret_cast<std::uint8_t *>(const_cast<std::int16_t *>(changed.data()));
    result.size = std::int32_t(changed.size() * sizeof(std::int16_t));
    // At pace 1.01, 3840 frames of 48000 Hz stereo become 3802, which leaves 0.79 ms of stream
    // time uncovered. The clock takes whole milliseconds: nothing yet, then 1 after the next such
    // package, with 0.58 carried on. A slower pace makes the amount negative.
    m_unaccountedTime += (package.size - result.size) * 1000.0 / double(bytesPerSecond(m_AudioInInfo));
    const auto wholeTime = std::int64_t(m_unaccountedTime);
    m_clock.onSilence(-wholeTime);
    m_unaccountedTime -= double(wholeTime);
    return result;
}

// Mode 1 copies the first channel onto the second, mode 2 the second onto the first.
void CVoskPlatAudioRender::ApplyChannelMode(const AudioFrame &package) const
{
    if (m_AudioInInfo.dwChannel != 2 || (m_channelMode != 1 && m_channelMode != 2))
        return;
    const int sample = m_AudioInInfo.dwBitsPerSample / 8;
    // With 2-byte samples, mode 1 copies from byte 0 to byte 2 of each frame, and mode 2 from byte
    // 2 to byte 0.
    const int from = m_channelMode == 1 ? 0 : sample;
    for (int offset = 0; offset + 2 * sample <= package.size; offset += 2 * sample)
        std::memcpy(package.data + offset + sample - from, package.data + offset + from, sample);
}

int CVoskPlatAudioRender::CopyToOutput(const AudioFrame &package, std::uint8_t *destination, std::int32_t *length) const
{
    const std::int64_t frames = package.size / frameSize(m_AudioInInfo);
    const std::int64_t size = frames * frameSize(m_AudioOutInfo);
    // Sample widths are not converted. On a mismatch or a package beyond the capacity nothing is
    // written, and the length 0 says so.
    if (size > *length || m_AudioInInfo.dwBitsPerSample != m_AudioOutInfo.dwBitsPerSample) {
        MODULE_TRACE("CVoskPlatAudioRender(%p)::PlayAudioPackage memory not enough,lLength=%d,audiodatalen=%d, "
                     "m_AudioOutInfo %u, %u, m_AudioInInfo %u, %u",
                     this, *length, package.size, m_AudioOutInfo.dwChannel, m_AudioOutInfo.dwSamplingRate,
                     m_AudioInInfo.dwChannel, m_AudioInInfo.dwSamplingRate);
        *length = 0;
        return VERR_NO_MEMORY;
    }
    *length = std::int32_t(size);
    if (m_AudioInInfo.dwChannel == m_AudioOutInfo.dwChannel) {
        std::memcpy(destination, package.data, size);
        return VERR_NONE;
    }
    // Every output channel gets the first input channel.
    const std::size_t sample = m_AudioInInfo.dwBitsPerSample / 8;
    const std::uint8_t *source = package.data;
    for (std::int64_t frame = 0; frame < frames; ++frame, source += frameSize(m_AudioInInfo)) {
        for (std::uint32_t channel = 0; channel < m_AudioOutInfo.dwChannel; ++channel) {
            for (std::size_t byte = 0; byte < sample; ++byte)
                *destination++ = source[byte];
        }
    }
    return VERR_NONE;
}

} // namespace vosk
