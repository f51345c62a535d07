/*
 * Opens and steers one source on the wrapped engine player, and turns the engine's true or false
 * answers into the result codes of the interface. A source that has been played to its end can be
 * taken up again: followStatus notes the end, the next Play or Seek opens the same url anew
 * through restart, and what was asked for is carried out once the engine reports the source ready.
 * Callers and engine threads share this state under m_restartMutex.
 */
#include "CWJ2Player.h"

#include <utility>

namespace {

enum Result { Success = 0, Failed = 1, BadArgument = 2, Unsupported = 4, NotAvailable = 5, OpenFailed = 257 };

int toResult(int isDone)
{
    return isDone ? Success : NotAvailable;
}

} // namespace

int CWJ2Player::Open(const char *url)
{
    if (!url)
        return BadArgument;
    if (HandleStream::handles(url)) {
        m_stream = HandleStream::open(url);
        if (!m_stream)
            return OpenFailed;
        m_player.SetCorvaneIo(m_stream.get());
    }
    // Set before the preparation starts, so that its first status is not missed.
    m_player.SetMediaPlayerCallback(this);
    {
        const std::lock_guard lock(m_restartMutex);
        m_url = url;
    }
    m_isOpen = true;
    return m_player.PrepareAsync(url) ? Success : OpenFailed;
}

int CWJ2Player::Close()
{
    // Cleared first: from here on SetConfig drops touches and switchSource does nothing.
    m_isOpen = false;
    return toResult(m_player.Close());
}

int CWJ2Player::GetVideoInfo(int, WJ2MediaInfo *info)
{
    if (!info)
        return BadArgument;
    const vosk::__tag_vosk_rect size = m_player.GetVideoSize();
    *info = {0, m_player.GetDuration(), uint32_t(size.right), uint32_t(size.bottom)};
    return Success;
}

int CWJ2Player::SetStatusCallback(StatusCallback callback, void *user)
{
    const std::lock_guard lock(m_callbackMutex);
    m_onStatus = {callback, user};
    return Success;
}

int CWJ2Player::SetRecordCallback(RecordCallback callback, void *user)
{
    const std::lock_guard lock(m_callbackMutex);
    m_onRecord = {callback, user};
    return Success;
}

int CWJ2Player::StartRecord(const char *path, int withWaterMark)
{
    return path ? toResult(m_player.StartRecord(path, withWaterMark)) : int(BadArgument);
}

int CWJ2Player::StopRecord()
{
    return toResult(m_player.StopRecord());
}

int CWJ2Player::Play()
{
    const auto result = restart([](Restart &restart) { restart.isPlaying = true; });
    return result ? *result : toResult(m_player.Start());
}

int CWJ2Player::Pause()
{
    return toResult(m_player.Pause());
}

int CWJ2Player::Stop()
{
    return toResult(m_player.Stop());
}

int CWJ2Player::Seek(uint32_t milliseconds)
{
    const auto result = restart([=](Restart &restart) { restart.time = milliseconds; });
    return result ? *result : toResult(m_player.SeekToTime(milliseconds));
}

// After the end, Seek(5000) opens the source again and stores 5000; a Play before it is ready only
// adds isPlaying, so that the ready source seeks to 5000 ms and then starts.
std::optional<int> CWJ2Player::restart(const std::function<void(Restart &)> &change)
{
    std::unique_lock lock(m_restartMutex);
    const bool hasEnded = std::exchange(m_hasEnded, false);
    if (!hasEnded && !m_restart)
        return std::nullopt;
    if (hasEnded)
        m_restart.emplace();
    change(*m_restart);
    const std::string url = m_url;
    lock.unlock();
    // Only the call that found the end opens the source. The lock is released by now, since
    // followStatus takes the same mutex.
    if (!hasEnded || m_player.PrepareAsync(url.c_str()))
        return Success;
    lock.lock();
    m_restart.reset();
    return OpenFailed;
}

void CWJ2Player::followStatus(unsigned status)
{
    std::unique_lock lock(m_restartMutex);
    // Each other status clears the mark again. A source read through m_stream is not opened a
    // second time.
    m_hasEnded = status == vosk::PLAYER_STATUS_COMPLETED && !m_stream;
    if (status != vosk::PLAYER_STATUS_READY || !m_restart)
        return;
    const Restart restart = *std::exchange(m_restart, std::nullopt);
    lock.unlock();
    if (restart.time > 0)
        m_player.SeekToTime(restart.time);
    if (restart.isPlaying)
        m_player.Start();
}

int CWJ2Player::SetVolume(int volume)
{
    if (volume < 0 || volume > 100)
        return BadArgument;
    // whenCreated reads and fills members that this mutex guards. Before the window is known,
    // success means only that the volume is queued.
    const std::lock_guard lock(m_optionMutex);
    whenCreated([this, volume] { m_player.SetVolume(volume); });
    return Success;
}

int CWJ2Player::GetVolume(int *volume)
{
    if (!volume)
        return BadArgument;
    *volume = m_player.GetVolume();
    return *volume >= 0 ? Success : NotAvailable;
}

int CWJ2Player::GetPosition(int *milliseconds)
{
    if (!milliseconds)
        return BadArgument;
    *milliseconds = m_player.GetPosition();
    return Success;
}

int CWJ2Player::Snapshot(const char *path, int withWaterMark, int inOriginalSize)
{
    if (!path)
        return BadArgument;
    int result = Success;
    const bool isWritten = m_player.Snapshot(path, result, withWaterMark, inOriginalSize);
    // A false answer that left no error in `result` becomes 1, so that it is not reported as
    // success.
    return isWritten || result != Success ? result : int(Failed);
}

int CWJ2Player::RefreshDisplay()
{
    return toResult(m_player.ViewTouchEvent(vosk::TOUCH_DRAG, 0, 0, 0, 0));
}

int CreatePlayerInstance(uint32_t type, IWJ2Player **player)
{
    if (!player)
        return BadArgument;
    const bool isKnown = type == WJ2_PLAYER_ID || type == WJ2_LIVE_PLAYER_ID;
    *player = isKnown ? new CWJ2Player : nullptr;
    return isKnown ? Success : Unsupported;
}

int ReleasePlayerInstance(uint32_t, IWJ2Player *player)
{
    delete player;
    return player ? Success : BadArgument;
}
