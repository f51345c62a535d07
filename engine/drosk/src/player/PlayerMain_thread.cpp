/*
 * Runs the player thread: each turn waits, takes at most one queued command, derives one action
 * from the requested and the actual state, and carries it out. Differing states mean work to do,
 * equal ones a settled player that only plays on, polls or sleeps. AddCommand and RequestRedraw
 * change their data under m_commandMutex and wake the thread, while m_dispatchMutex is held for
 * the action itself. State changes go through SetState, which also informs the demuxer and the
 * callbacks.
 */
#include "player/PlayerMain.h"

#include "player/PlayerTrace.h"

#include <Quillan/QuillanSplitter.h>

namespace vosk {
namespace {

// All in milliseconds.
constexpr std::int64_t PlayInterval = 30;
constexpr std::int64_t LongestAudioWait = 40; // a live view has only 80 ms of audio queued
constexpr std::int64_t ClockCorrection = 10;  // how far the audio may set the clock back during a wait
constexpr std::int64_t WaitingInterval = 50;
constexpr std::int64_t RedrawInterval = 17;
constexpr std::int64_t YieldInterval = 100;
constexpr std::int64_t YieldLength = 2;

} // namespace

void CVoskPlayerMain::Run(unsigned long parentThread)
{
    PLAYER_TRACE("CVoskPlayerMain(%p)[index:%d]::Run(), parent thread id:%lu, player handle(%p) ", this,
                 m_options.dwPlayerIndex.load(), parentThread, m_options.hPlayerHandle.load());
    for (Action action = Action::Idle; action != Action::Stop;) {
        WaitForTurn();
        {
            std::lock_guard lock(m_dispatchMutex);
            action = NextAction();
            Dispatch(action);
            if (action != Action::Stop && RedrawWait() == 0)
                DrawFrame();
        }
        ApplyPendingSpeed();

        std::lock_guard lock(m_commandMutex);
        // CLOSED stands for no running command here. The notification releases callers in
        // WaitForCommand; after a stop, m_hasThreadExited also releases those whose command is
        // still queued.
        m_runningCommand = WJ2_STATE_PLAYER_CLOSED;
        m_hasThreadExited = action == Action::Stop;
        m_turnEnded.notify_all();
    }
}

void CVoskPlayerMain::WaitForTurn()
{
    std::unique_lock lock(m_commandMutex);
    m_isRedrawRequested = false;
    // Must be read before m_turnDelay is cleared below, as a delay holds for one turn only.
    std::optional<std::int64_t> wait = TimeUntilNextTurn();
    if (const auto redraw = RedrawWait())
        wait = std::min(*redraw, wait.value_or(*redraw));
    m_turnDelay = 0;

    // A player that cannot keep up still lets a speed change have the dispatch mutex now and then.
    if (wait && *wait <= 0) {
        // Only a real wait updates m_lastYield, so a busy player runs for about 100 ms without one
        // and then sleeps for up to 2 ms.
        if (monotonicMs() - m_lastYield <= YieldInterval)
            return;
        wait = YieldLength;
    }
    const auto hasWork = [this] {
        return m_isRedrawRequested || commandList.canTake(m_dwRequestState, m_dwPlayerState);
    };
    if (wait)
        m_wake.wait_for(lock, std::chrono::milliseconds(*wait), hasWork);
    else
        m_wake.wait(lock, hasWork);
    m_lastYield = monotonicMs();
}

// Nothing when only a command or a redraw can give the thread work.
std::optional<std::int64_t> CVoskPlayerMain::TimeUntilNextTurn() const
{
    // Unfinished work starts at once unless m_turnDelay holds it back. While playing, a turn due
    // in 55 ms is cut to 40, and an overdue one gives a negative number, which WaitForTurn treats
    // as no wait.
    if (m_dwRequestState != m_dwPlayerState)
        return m_turnDelay;
    if (m_dwPlayerState == WJ2_STATE_PLAYER_PLAYING)
        return std::min(LongestAudioWait, m_nextPlayTurn - monotonicMs());
    if (m_dwPlayerState == WJ2_STATE_PLAYER_BUFFERING || m_turnDelay > 0 || m_sharedFrame)
        return WaitingInterval;
    return std::nullopt;
}

// Nothing when no redraw is pending.
std::optional<std::int64_t> CVoskPlayerMain::RedrawWait() const
{
    if (!m_options.bDisplayPending)
        return std::nullopt;
    // After a draw at 1000 the next may start at 1017: at 1005 this gives 12, at 1020 it gives 0.
    return std::max<std::int64_t>(0, m_options.llLastDisplayTime + RedrawInterval - monotonicMs());
}

void CVoskPlayerMain::RequestRedraw()
{
    std::lock_guard lock(m_commandMutex);
    // Only the first of several requests sets the flag; while one is pending, the thread's wait
    // already ends at the redraw time. The mutex keeps the change from falling between the
    // thread's check and its sleep.
    m_isRedrawRequested |= !m_options.bDisplayPending.exchange(1);
    m_wake.notify_one();
}

void CVoskPlayerMain::AddCommand(PlayerState command)
{
    std::lock_guard lock(m_commandMutex);
    commandList.add(command);
    m_wake.notify_one();
}

// Blocks until the turn that handles the command is over. It must not be called on the player
// thread, which would wait for itself.
int CVoskPlayerMain::RunCommand(PlayerState command)
{
    AddCommand(command);
    WaitForCommand(command);
    return TakeLastError();
}

// Returns at once when the command is neither queued nor running.
void CVoskPlayerMain::WaitForCommand(PlayerState command)
{
    std::unique_lock lock(m_commandMutex);
    // PopCommand moves a command from the list to m_runningCommand under one lock, so a waiter
    // cannot miss it between the two.
    m_turnEnded.wait(
        lock, [&] { return m_hasThreadExited || (!commandList.contains(command) && m_runningCommand != command); });
}

void CVoskPlayerMain::PopCommand()
{
    const PlayerState request = m_dwRequestState, state = m_dwPlayerState;
    std::unique_lock lock(m_commandMutex);
    if (!commandList.canTake(request, state))
        return;
    const PlayerState command = m_runningCommand = commandList.take();
    // Released before SetState, or its callbacks would run with the mutex held and block when they
    // queue a command.
    lock.unlock();

    // These two cases bypass DoPause and DoResume: only the state switches between BUFFERING and
    // PAUSE, and with request BUFFERING the action becomes Query. Any other command becomes the
    // request and leaves the state to the step that follows.
    if (request == WJ2_STATE_PLAYER_PLAYING && state == WJ2_STATE_PLAYER_BUFFERING && command == WJ2_STATE_PLAYER_PAUSE)
        SetState(WJ2_STATE_PLAYER_BUFFERING, WJ2_STATE_PLAYER_PAUSE);
    else if (request == WJ2_STATE_PLAYER_BUFFERING && state == WJ2_STATE_PLAYER_PAUSE &&
             command == WJ2_STATE_PLAYER_PLAYING)
        SetState(WJ2_STATE_PLAYER_BUFFERING, WJ2_STATE_PLAYER_BUFFERING);
    else
        SetState(command, state);
}

CVoskPlayerMain::Action CVoskPlayerMain::NextAction()
{
    PopCommand();
    const PlayerState state = m_dwPlayerState;
    const bool isRunning = state == WJ2_STATE_PLAYER_PLAYING || state == WJ2_STATE_PLAYER_BUFFERING;

    switch (m_dwRequestState) {
    case WJ2_STATE_PLAYER_OPENED:
        if (state != WJ2_STATE_PLAYER_OPENING)
            return Action::Idle;
        if (m_pSourceController || m_isOpenPending)
            return Action::Query;
        VOSK_TRACE("[=MSG =]Local file opened successfully\r\n");
        SetState(WJ2_STATE_PLAYER_OPENED, WJ2_STATE_PLAYER_OPENED);
        return Action::Idle;
    case WJ2_STATE_PLAYER_PLAYING:
        if (state == WJ2_STATE_PLAYER_PAUSE)
            return Action::Resume;
        if (state == WJ2_STATE_PLAYER_OPENED) {
            m_isPlayStarted = false;
            if (IQuillanSourceControl *control = m_pSourceController)
                control->Play();
        }
        // Steady playback, with request and state both PLAYING, also ends up here, turn after
        // turn.
        return Action::Play;
    case WJ2_STATE_PLAYER_PAUSE:
        if (isRunning)
            return Action::Pause;
        WhilePaused();
        return Action::Idle;
    case WJ2_STATE_PLAYER_BUFFERING:
        if (state == WJ2_STATE_PLAYER_PLAYING)
            SetState(WJ2_STATE_PLAYER_BUFFERING, WJ2_STATE_PLAYER_BUFFERING);
        return Action::Query;
    case WJ2_STATE_PLAYER_SEEKING:
        return Action::Seek;
    case WJ2_STATE_PLAYER_STOPPED:
        return Action::Stop;
    default:
        return Action::Idle;
    }
}

// Waiting for an asynchronous seek goes first. Otherwise a wanted frame is tried for until the
// result is something other than VERR_NOT_READY, so an error ends the attempts too.
void CVoskPlayerMain::WhilePaused()
{
    KeepFishEyeViewMoving();
    if (m_isAsyncSeekPending)
        PlayVideoFrameAfterAsyncSeek();
    else if (m_showsFrameWhenPaused && PlayVideoFrame(false) != VERR_NOT_READY)
        m_showsFrameWhenPaused = false;
}

void CVoskPlayerMain::Dispatch(Action action)
{
    // The position may go back after any of these.
    const bool isAfterBuffering = action == Action::Play && std::exchange(m_hasBufferingEnded, false);
    if (isAfterBuffering || (action != Action::Idle && action != Action::Play && action != Action::Query))
        m_highestReportedPosition = 0;

    int result = VERR_NONE;
    switch (action) {
    case Action::Idle:
        break;
    case Action::Play:
        // The audio may have set the clock back during the wait. At normal speed, a frame expected
        // at 1040 is then due at 1046 if the clock went back 6 ms, and the turn moves with it.
        PostponePlayTurn(ClockCorrection);
        if (m_dwPlayerState != WJ2_STATE_PLAYER_PLAYING || monotonicMs() >= m_nextPlayTurn) {
            m_nextPlayTurn = monotonicMs() + PlayInterval;
            result = DoPlay();
            FollowCameraClock();
            PostponePlayTurn(PlayInterval);
            if (m_pDemuxerMgr->IsLiveVideoBehind(m_timeMgr.GetCurrentTime()))
                m_nextPlayTurn = monotonicMs();
        } else if (!m_audioNeedsSeek) {
            // Woken before the frame is due, so this turn only refills the audio.
            UpdateAudioBuffer();
        }
        break;
    case Action::Stop:
        result = DoStop();
        break;
    case Action::Pause:
        result = DoPause();
        break;
    case Action::Resume:
        result = DoResume();
        break;
    case Action::Seek:
        result = DoSeek();
        break;
    case Action::Query:
        result = DoQuery();
        break;
    }
    if (result != VERR_NONE)
        m_resLastErr = result;

    // A paused player may otherwise sleep until the next command. The delay makes it look again
    // after 50 ms while a frame is still awaited.
    const bool waitsForFrame =
        m_dwPlayerState == WJ2_STATE_PLAYER_PAUSE && (m_isAsyncSeekPending || m_showsFrameWhenPaused);
    if (waitsForFrame && m_dwRequestState == WJ2_STATE_PLAYER_PAUSE)
        m_turnDelay = WaitingInterval;
}

// Lets the next turn begin when the next frame is due, or the picture would move unevenly. A frame that is further away
// than `limit` gets a turn in between, as each turn also refills the audio.
void CVoskPlayerMain::PostponePlayTurn(std::int64_t limit)
{
    const std::int64_t dueTime = monotonicMs() + m_timeMgr.GetTimeUntil(m_pDemuxerMgr->GetNextVideoTime());
    // With m_nextPlayTurn at 1030 and a limit of 30, a frame due at 1045 moves the turn to 1045.
    // One due at 1100 is too far away and one due at 1010 too early, so both leave it at 1030.
    if (dueTime < m_nextPlayTurn + limit)
        m_nextPlayTurn = std::max(m_nextPlayTurn, dueTime);
}

// Both values are stored before the callbacks run, so these see the new state. The demuxer hears
// only of changes, while PLAYING and BUFFERING are reported to the callback on each call.
void CVoskPlayerMain::SetState(PlayerState request, PlayerState state)
{
    m_dwRequestState = request;
    const bool hasChanged = m_dwPlayerState.exchange(state) != state;
    if (hasChanged && m_pDemuxerMgr->HasVideo())
        m_pDemuxerMgr->SetConfig(Vosk_OPT_DEMUXER_VIDEO_STATE, &state);
    if (hasChanged || state == WJ2_STATE_PLAYER_PLAYING || state == WJ2_STATE_PLAYER_BUFFERING)
        DoPlaybackCallback(state);
    if (hasChanged && state == WJ2_STATE_PLAYER_PLAYING)
        ReportPosition(m_timeMgr.GetCurrentTime());
}

} // namespace vosk
