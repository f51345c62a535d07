/*
 * Changes the playback rate and keeps demuxer, audio output and clock in step with it.
 * SwitchPlayMode checks a request, applies it through ChangeRate and stores the new mode last.
 * UpdatePlaybackSpeed only leaves a proposed rate in m_pendingRate, which ApplyPendingSpeed later
 * takes through the same path. FollowCameraClock makes the fine corrections for live views, based
 * on how much media lies ahead of the clock.
 */
#include "player/PlayerMain.h"

#include "audio/AudioRender.h"
#include "player/PlayerTrace.h"

#include <cmath>

namespace vosk {
namespace {

constexpr float MaxRate = 64.0f;

// In milliseconds: how far ahead of the clock a live view reads its frames, and its sound beyond the delay of the
// output.
constexpr std::int64_t VideoLead = 80, SoundLead = 200;
constexpr std::int64_t LongestSoundLag = 1000; // a camera may announce sound and send none
constexpr std::int64_t LongestPaceStep = 1000;

bool isSameRate(float a, float b)
{
    return std::fabs(a - b) <= 0.000001f;
}

// Fast playback takes more units for each block of output. 0: the count that the source needs anyway.
std::uint32_t audioUnitCountFor(float rate)
{
    // The small margins keep the round rates in the lower step: 8 gives 10, 16 gives 18 and 32
    // gives 35, while 4 and 33 give 0.
    if (rate <= 4 || rate >= 32.001f)
        return 0;
    return rate < 8.001f ? 10 : rate < 16.001f ? 18 : 35;
}

} // namespace

int CVoskPlayerMain::SwitchPlayMode(PlayerMode mode)
{
    if (mode.dwMode == PLAY_MODE_UNCHANGED) {
        PLAYER_TRACE("CVoskPlayerMain::SwitchPlayMode newMode->dwMode:%u ", mode.dwMode);
        return VERR_NONE;
    }
    const PlayerMode current = m_playerMode.load();
    PLAYER_TRACE("CVoskPlayerMain::SwitchPlayMode Switch From %u to %u [%f], player state:%d", current.dwMode,
                 mode.dwMode, mode.fParam, m_dwPlayerState.load());
    // Compares rates only. Going from 2 to 2.005 counts as no change and succeeds without touching
    // anything.
    if (const float difference = std::fabs(mode.fParam - current.fParam); difference < 0.01f) {
        PLAYER_TRACE("CVoskPlayerMain::SwitchPlayMode m_bIsSwitchingPlayMode:%d, fdiff:%f", 0, difference);
        return VERR_NONE;
    }

    std::lock_guard lock(m_dispatchMutex);
    const int result = CheckPlayMode(mode);
    if (result == VERR_NONE) {
        // A rate of 0 stands for normal speed. The mode is stored after this call because
        // ChangeRate still needs the old one.
        ChangeRate(mode.fParam == 0 ? 1.0f : mode.fParam);
        m_playerMode = mode;
    }
    mode = m_playerMode.load();
    PLAYER_TRACE("CVoskPlayerMain::SwitchPlayMode out m_playerMode.dwMode:%u, m_playerMode.fParam:%f", mode.dwMode,
                 mode.fParam);
    return result;
}

// More than a check: on leaving normal mode it also sets the seek type of the demuxer.
int CVoskPlayerMain::CheckPlayMode(PlayerMode mode)
{
    if (mode.dwMode == PLAY_MODE_NORMAL)
        return mode.fParam == 0 || isSameRate(mode.fParam, 1) ? VERR_NONE : VERR_UNSUPPORTED;
    if (mode.dwMode != PLAY_MODE_RATE)
        return VERR_INVALID_PARAM;

    PLAYER_TRACE("CVoskPlayerMain::SwitchPlayMode fastforward play rate=%f", mode.fParam);
    // Written as a negation so that a rate that is not a number is refused too.
    if (!(mode.fParam >= 0 && mode.fParam <= MaxRate)) {
        PLAYER_TRACE("CVoskPlayerMain::SwitchPlayMode invalid play rate=%f", mode.fParam);
        return VERR_UNSUPPORTED;
    }
    std::uint32_t errors = 0;
    m_pVoskDemuxer->GetConfig(Vosk_OPT_DEMUXER_CODECERRSET, &errors);
    if (errors & (CODEC_ERROR_VIDEO | CODEC_ERROR_NO_VIDEO))
        return VERR_UNSUPPORTED;
    // Checked only when leaving normal mode; a change between two fast rates has passed this
    // before.
    if (m_playerMode.load().dwMode == PLAY_MODE_NORMAL) {
        if (!m_pVoskDemuxer->IsSeekable())
            return VERR_UNSUPPORTED;
        std::int32_t isForward = 1;
        m_pVoskDemuxer->SetConfig(Vosk_OPT_SOURCE_SYNCSEEKTYPE, &isForward);
    }
    return VERR_NONE;
}

// The next turn starts the audio output again where the rate allows it.
void CVoskPlayerMain::ChangeRate(float rate)
{
    m_pDemuxerMgr->SetForwardFactor(rate);
    StopAudio();
    if (rate > MaxAudioRate) {
        PLAYER_TRACE("CVoskPlayerMain::SwitchPlayMode play rate=%f > 32,we should stop audio", rate);
    } else {
        PLAYER_TRACE("CVoskPlayerMain::SwitchPlayMode play rate=%f < 32,we need to play audio", rate);
        ReallocAudioBuffer(rate);
        if (const auto output = m_pAudioOutput.load()) {
            output->SetConfig(Vosk_OPT_UTILITY_FORWARD_FACTOR, &rate);
            // Nobody has read the audio meanwhile.
            std::uint32_t time = m_timeMgr.GetCurrentTime();
            // The mode is still the old one here. If its rate was too high for sound, the audio is
            // moved to the clock's time, and the clock then takes the time the seek arrived at.
            if (!IsAudioPlayable() && m_pDemuxerMgr->Seek(&time, false, true, false) == VERR_NONE)
                m_timeMgr.SetCurrentTime(time);
        }
    }
    m_timeMgr.SetSpeed(rate);
}

// Plays a live view as fast as its camera sends it. The audio output sets the clock; without sound this does.
void CVoskPlayerMain::FollowCameraClock()
{
    const std::optional<QuillanArrival> arrival = m_pVoskDemuxer->GetArrival();
    if (!arrival || m_dwPlayerState != WJ2_STATE_PLAYER_PLAYING)
        return;
    const std::int64_t now = monotonicMs(), time = m_timeMgr.GetCurrentTime();
    // The cap keeps the first step after a pause from counting the whole break.
    const std::int64_t sinceLast = std::min<std::int64_t>(now - std::exchange(m_lastPaceTime, now), LongestPaceStep);
    const auto output = m_pAudioOutput.load();
    // Sound that lags the video by 1000 ms or more is ignored: with video up to 5000, audio up to
    // 4001 counts and up to 4000 does not.
    const bool hasSound = output && PlaysAudio() && arrival->audioEnd > arrival->videoEnd - LongestSoundLag;

    // With video up to 5000 and the clock at 4800 the reserve is 120. Sound up to 4990 with a
    // delay of 50 gives -60, and the smaller value decides.
    std::int64_t reserve = arrival->videoEnd - time - VideoLead;
    if (hasSound) {
        std::int64_t delay = 0;
        output->GetConfig(AudioDelayOption, &delay);
        reserve = std::min(reserve, arrival->audioEnd - time - delay - SoundLead);
    }
    double pace = m_livePace.update(now, reserve);
    if (output)
        output->SetConfig(AudioPaceOption, &pace);
    if (hasSound)
        return;
    // The clock takes whole milliseconds, so the fraction is carried over. A pace of 1.02 over 40
    // ms adds 0.8: the first step moves nothing, the second reaches 1.6, moves 1 and keeps 0.6.
    m_paceShift += (pace - 1) * double(sinceLast);
    if (const auto shift = std::int64_t(m_paceShift)) {
        m_timeMgr.SetCurrentTime(std::uint32_t(std::max<std::int64_t>(0, time + shift)));
        m_paceShift -= double(shift);
    }
}

void CVoskPlayerMain::ReallocAudioBuffer(float rate)
{
    if (m_isHighSpeedSource)
        return;
    PLAYER_TRACE("CVoskPlayerMain::ReallocAudioBuffer fNewFactor:%f.", rate);
    m_pDemuxerMgr->ReallocAudioBuffer(false, audioUnitCountFor(rate));
}

// Filters a proposed rate and only stores it; a later proposal replaces one not yet applied.
void CVoskPlayerMain::UpdatePlaybackSpeed(float forwardFactor, std::int64_t user)
{
    auto *self = reinterpret_cast<CVoskPlayerMain *>(user);
    std::uint32_t sourceSpeed = 1;
    self->m_pDemuxerMgr->GetConfig(Vosk_OPT_SOURCE_LAST_PLAYBACK_SPEED, &sourceSpeed);
    // Measured against the original mode, because m_playerMode already changes with each applied
    // proposal.
    const float wanted = self->m_playerModeOriginal.load().fParam;

    // For a wanted rate of 4, a proposal of 1.4 is dropped. With the hardware codec, anything
    // below 3 is.
    const bool isTooSlow =
        (isSameRate(wanted, 4) && forwardFactor < 1.5f) || (self->m_options.bUseHWCodec && forwardFactor < 3);
    const bool isTooFast = forwardFactor > wanted && !(self->m_isHighSpeedSource && sourceSpeed != 1);
    if (isTooSlow || isTooFast)
        return;
    PLAYER_TRACE("CVoskPlayerMain::UpdatePlaybackSpeed In, fForwardFactor:%f", forwardFactor);
    self->m_pendingRate = forwardFactor;
}

void CVoskPlayerMain::ApplyPendingSpeed()
{
    // Taking the value empties the field, so each proposal is applied once.
    const std::optional<float> rate = std::exchange(m_pendingRate, std::nullopt);
    if (!rate || *rate == m_playerMode.load().fParam)
        return;
    VOSK_TRACE("CVoskPlayerMain::Run update forward factor m_playerModeNew.fParam:%f.\r\n", *rate);
    // Rate 1 must go in as normal mode to get the sound and checks of that mode; CheckPlayMode
    // accepts no other rate there except 0.
    SwitchPlayMode({isSameRate(*rate, 1) ? PLAY_MODE_NORMAL : PLAY_MODE_RATE, *rate});
}

} // namespace vosk
