/*
 * Turns the queued commands and status codes of one player into calls with a result. open() ends
 * the former play, creates the player on first use, binds the window and starts the stream. The
 * player's codes then arrive in onStatus(), which passes them to the callbacks of the target or
 * stores them as an answer for awaitAnswer(). m_mutex guards what both sides share and is released
 * before a command or a callback runs. A set m_report marks a play that close() has to end.
 */
#include "JxWindowPlayer.h"

#include "records/DeviceMgr.h"
#include "records/JxDeviceConfig.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"

#include <Pennock/Folders.h>

#include <QDeadlineTimer>
#include <QFile>
#include <QThread>

namespace {

constexpr std::chrono::seconds commandTimeout(5);
constexpr int playerFullVolume = 128;
constexpr float largestZoom = 2.99f;

// The player would also open local files and FFmpeg's special protocols.
bool isStreamUrl(const QString &url)
{
    // Compares the text before the first separator, case included. An empty address gives an empty
    // text, which matches nothing and is refused.
    return QStringList{"http", "https", "rtsp", "rtsps", "rtmp", "rtmps"}.contains(url.section("://", 0, 0));
}

// True when it is not known: plain frames pass through the decryption unchanged. A recording may be from a time when
// the camera had another setting.
bool mayBeEncrypted(const PlayTarget &target, bool isPlayback)
{
    if (target.deviceFamily != DEVICE_FACTORY_JX)
        return false;
    if (isPlayback)
        return true;
    JxDeviceConfig config;
    if (JxNetManager::Instance()->getDeviceConfigInfo(target.deviceId, &config) != 0 || config.channels.empty())
        return true;
    // Only the first channel is consulted. One without encoding data counts as encrypted too.
    const auto &encoding = config.channels.front()->videoEncoding;
    return !encoding || encoding->encrypt;
}

} // namespace

QvStatus JxWindowPlayer::open(const PlayTarget &target, const QString &url, bool isPlayback)
{
    // Comes before the address is checked, so the former play ends even when the new address is
    // refused.
    close();
    if (!isStreamUrl(url))
        return isPlayback ? PLAY_ERROR_RECORDINGS_UNAVAILABLE : PLAY_ERROR_NO_LIVE_ADDRESS;
    if (!m_player) {
        m_player.reset(IJxPlayer::CreatePlayer());
        if (!m_player)
            return PLAY_ERROR_GENERAL;
        // The player keeps a pointer to this object, which must therefore stay at its address for
        // as long as the player exists.
        m_player->RegisterCallback([](int code, void *self) { static_cast<JxWindowPlayer *>(self)->onStatus(code); },
                                   this);
        m_player->SetKeepAspect(true);
        m_player->SetLogPath(qv::GetLogPath().c_str());
    }

    identify(target, isPlayback);
    // The stream starts only after the window is bound. A time-out gives 0, which counts as a
    // failure like the player's own refusal.
    if (awaitAnswer([&] { m_player->BindWindow(int(target.window)); }) != JX_STATUS_WINDOW_BOUND)
        return PLAY_ERROR_ENGINE_BASE + JX_STATUS_WINDOW_FAILED;
    {
        // Set before StartPlay(), so that the first status of the new play finds its callbacks.
        const std::lock_guard lock(m_mutex);
        m_report = target.report;
        m_reportNextSection = target.reportNextSection;
        m_reportSlowLine = target.reportSlowLine;
    }
    m_player->StartPlay(qUtf8Printable(url), isPlayback, false);
    return 0;
}

void JxWindowPlayer::setNext(const QString &url, qint64 position)
{
    if (isStreamUrl(url))
        m_player->SetNext(qUtf8Printable(url), int(position));
}

void JxWindowPlayer::identify(const PlayTarget &target, bool isPlayback)
{
    const JxHttpData *const session = JxHttpData::Instance();
    const QString name = DeviceMgr::Instance()->GetDevice(target.deviceId)->getDeviceName();
    m_player->SetUserInfoAndDevInfo(
        std::to_string(JxPermissionsManager::Instance()->userId).c_str(), qUtf8Printable(target.deviceId),
        qUtf8Printable(name.isEmpty() ? target.deviceId : name), qUtf8Printable(session->getComputerId()),
        qUtf8Printable(QString(session->m_authorizationToken)), mayBeEncrypted(target, isPlayback));
}

void JxWindowPlayer::close()
{
    std::unique_lock lock(m_mutex);
    // Tests for an open play and takes its callback away in one step. Later codes then report to
    // nobody, and a second close() returns at once.
    if (!std::exchange(m_report, nullptr))
        return;
    // Waiting for the queue needs the lock, and so does onStatus() when it delivers the answer.
    // Holding it here would block both.
    lock.unlock();
    m_player->StopPlay();
    waitForQueuedCommands();
    m_speed = 1;
    // Cleared only after the wait, because a late playing code of the old stream may set it until
    // then.
    lock.lock();
    m_hasPicture = false;
}

bool JxWindowPlayer::hasPicture() const
{
    const std::lock_guard lock(m_mutex);
    return m_hasPicture;
}

void JxWindowPlayer::onStatus(int code)
{
    std::unique_lock lock(m_mutex);
    // A copy, so that the callback can still be called after unlocking when close() clears the
    // member meanwhile.
    const auto report = m_report;
    const auto forward = [&](PLAY_STATUS_E status, int error = 0) {
        lock.unlock();
        if (report)
            report(status, error);
    };
    // While a recording starts, only recording codes count as answers; at other times only window
    // codes do. Neither can end a wait for the other.
    const auto answer = [&](bool isAwaited) {
        if (!isAwaited)
            return;
        m_answer = code;
        m_answered.notify_one();
    };
    switch (code) {
    case JX_STATUS_RECORDING_FAILED:
        // Also set when nobody waits, so that hasRecordingFailed() can tell of a recording that
        // breaks off later.
        m_hasRecordingFailed = true;
        [[fallthrough]];
    case JX_STATUS_RECORDING:
        return answer(m_isRecordingStarting);
    case JX_STATUS_WINDOW_BOUND:
    case JX_STATUS_WINDOW_FAILED:
        return answer(!m_isRecordingStarting); // the player also binds its window when it restarts by itself
    case JX_STATUS_PLAYING:
    case JX_STATUS_RECOVERED:
        m_hasPicture = true;
        return forward(PLAY_STATUS_PLAYING);
    case JX_STATUS_ENDED:
        return forward(PLAY_STATUS_FINISHED);
    case JX_STATUS_FELL_BEHIND:
    case JX_STATUS_NEXT:
        if (const auto notify = !report ? nullptr : code == JX_STATUS_NEXT ? m_reportNextSection : m_reportSlowLine) {
            lock.unlock();
            notify();
        }
        return;
    case JX_STATUS_RETRY:
    case JX_STATUS_STARVED:
    case JX_STATUS_START_FAILED:
    case JX_STATUS_TIMEOUT:
        return forward(PLAY_STATUS_FAILED, noVideoData);
    }
}

int JxWindowPlayer::awaitAnswer(const std::function<void()> &command)
{
    std::unique_lock lock(m_mutex);
    // Cleared before the command goes out. Afterwards, it could wipe out a quick answer.
    m_answer = 0;
    lock.unlock();
    command();
    lock.lock();
    m_answered.wait_for(lock, commandTimeout, [this] { return m_answer != 0; });
    return m_answer;
}

// Binding no window changes nothing, but is answered once the commands before it have run.
bool JxWindowPlayer::waitForQueuedCommands()
{
    return awaitAnswer([this] { m_player->BindWindow(0); }) != 0;
}

void JxWindowPlayer::setVolume(int volume)
{
    m_volume = volume;
    if (!m_player)
        return;
    // Scales percent to the player's range: 50 becomes 64 and 100 becomes 128. Sound is on only at
    // normal speed, whatever the volume.
    m_player->SetVolume(volume * playerFullVolume / 100);
    if (volume > 0 && m_speed == 1)
        m_player->UnmuteSound();
    else
        m_player->MuteSound();
}

void JxWindowPlayer::setSpeed(float speed)
{
    m_speed = speed;
    m_player->SetPlaySpeed(speed);
    // Decides again about muting: a change from speed 1 to 2 mutes, and the way back restores the
    // stored volume.
    setVolume(m_volume);
}

// The player's zoom is relative.
void JxWindowPlayer::zoomTo(float scale)
{
    m_player->Zoom(0.5f, 0, 0);
    if (scale > 1)
        m_player->Zoom(std::min(scale, largestZoom), 0, 0);
}

bool JxWindowPlayer::startRecord(const QString &file)
{
    const auto setStarting = [this](bool isStarting) {
        const std::lock_guard lock(m_mutex);
        m_isRecordingStarting = isStarting;
        // A start clears the former failure, while the end of the starting phase leaves the flag
        // as it is.
        m_hasRecordingFailed &= !isStarting;
    };
    setStarting(true);
    const bool isStarted =
        hasPicture() && awaitAnswer([&] { m_player->StartRecord(qUtf8Printable(file)); }) == JX_STATUS_RECORDING;
    setStarting(false);
    if (!isStarted && hasPicture())
        m_player->StopRecord(); // a player that is held up, as by a restart, would still start it
    return isStarted;
}

bool JxWindowPlayer::hasRecordingFailed() const
{
    const std::lock_guard lock(m_mutex);
    return m_hasRecordingFailed;
}

bool JxWindowPlayer::stopRecord()
{
    m_player->StopRecord();
    return waitForQueuedCommands();
}

// The player reports nothing about a snapshot, but its file appears only when it is complete.
bool JxWindowPlayer::saveSnapshot(const QString &file)
{
    if (!hasPicture() || !m_player->Snapshot(qUtf8Printable(file)))
        return false;
    // Blocks for up to five seconds. The file name must be new, as an existing file would end the
    // wait at once.
    for (const QDeadlineTimer deadline(commandTimeout); !QFile::exists(file) && !deadline.hasExpired();)
        QThread::msleep(20);
    return QFile::exists(file);
}
