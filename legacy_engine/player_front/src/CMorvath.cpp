/*
 * Runs the life of a player: Open creates one, gives it the kept settings and publishes it in
 * m_player, and Close takes it out and closes it. Settings, volume and play mode outlive the
 * single player and carry over to the next source. Where locks are nested, the order is
 * m_openMutex, m_settingsMutex, m_mutex. Players are closed without m_openMutex, and cancelOpening
 * runs before it is taken, since Open holds it while connecting.
 */
#include "CMorvath.h"

#include <Onnery/Trace.h>

#include <utility>

namespace {

// Without the path and parameters, which may carry a token.
std::string withoutSecrets(const std::string &url)
{
    const size_t scheme = url.find("://");
    if (scheme == std::string::npos)
        return url;
    const std::string rest = url.substr(scheme + 3);
    const std::string host = rest.substr(0, rest.find_first_of("/?#{"));
    // Cut first at the end of the host, then after the user name: u:p@h:80/a becomes h:80. Without
    // an @, find gives npos, and npos + 1 is 0, so the whole host is kept.
    return url.substr(0, scheme + 3) + host.substr(host.find('@') + 1);
}

} // namespace

CMorvath::CMorvath(void *window, CIbberly *parent) : m_parent(parent)
{
    // Kept like other settings, so each player that Open creates receives them.
    m_settings.keep(WJ2_OPT_PARENT, parent);
    m_settings.keep(WJ2_OPT_WINDOW, window);
}

std::shared_ptr<IWJ2Player> CMorvath::player() const
{
    const std::lock_guard lock(m_mutex);
    return m_player;
}

std::shared_ptr<IWJ2Player> CMorvath::takePlayer()
{
    const std::lock_guard lock(m_mutex);
    // Taking and clearing in one step gives the player to a single caller, so two threads cannot
    // both close it.
    return std::exchange(m_player, nullptr);
}

int CMorvath::Open(const char *url, int live)
{
    if (!url)
        return 0;
    WJ2Trace("CMorvath(%p)::Open, in. parent object(%p), szURL:%s, bLivePreview:%d\r\n", static_cast<void *>(this),
             static_cast<void *>(m_parent), withoutSecrets(url).c_str(), live);
    std::unique_lock openLock(m_openMutex);
    // While the lock is released for closing, another thread may open a source of its own, so this
    // repeats until no player is left and the lock is held.
    while (std::shared_ptr<IWJ2Player> previous = takePlayer()) {
        openLock.unlock();
        previous->Close();
        previous = nullptr;
        openLock.lock();
    }
    // Checked under m_openMutex, so an Open that waited while End ran creates nothing.
    if (m_hasEnded)
        return 0;

    // Exactly 1 selects the live player; other values select the normal one.
    const uint32_t type = live == 1 ? WJ2_LIVE_PLAYER_ID : WJ2_PLAYER_ID;
    IWJ2Player *created = nullptr;
    if (CreatePlayerInstance(type, &created) != 0 || !created)
        return 0;
    // The release needs the same type the player was created with, so the deleter remembers it.
    const std::shared_ptr<IWJ2Player> player(created, [type](IWJ2Player *old) { ReleasePlayerInstance(type, old); });
    player->SetStatusCallback(PlaybackCB, this);
    {
        // Held from applying the settings until the player is published. A concurrent SetConfig is
        // thus either among the applied settings or finds the new player.
        const std::lock_guard settingsLock(m_settingsMutex);
        player->SetVolume(m_volume);
        m_settings.apply(*player);
        const std::lock_guard lock(m_mutex);
        m_player = player;
        m_lastStatus = 0; // else Stop would take the new source for stopped
        if (!m_firstOpen)
            m_firstOpen = Clock::now();
    }
    // On failure the player stays in m_player until the next Open or Close takes it.
    if (player->Open(url) != 0)
        return 0;
    WJ2Trace("CMorvath(%p)::Open, out.\r\n", static_cast<void *>(this));
    return 1;
}

// Before the mutex is locked that Open holds.
void CMorvath::cancelOpening()
{
    if (const std::shared_ptr<IWJ2Player> current = player())
        current->CancelOpening();
}

int CMorvath::Stop(bool fromClose)
{
    if (fromClose)
        cancelOpening();
    {
        std::unique_lock lock(m_mutex);
        // Already stopped: the host gets the stop event again and the call succeeds. The lock is
        // dropped first because report takes it too.
        if (m_lastStatus == IBBERLY_STOPPED && !fromClose) {
            lock.unlock();
            report({WJ2_EVENT_STOP, 0, 0, 0, 0, 0});
            return 1;
        }
    }
    const std::lock_guard openLock(m_openMutex);
    const std::shared_ptr<IWJ2Player> current = player();
    if (!current)
        return 0;
    {
        const std::lock_guard settingsLock(m_settingsMutex);
        // These belong to the source being stopped and must not be applied to the next one.
        m_settings.forget(WJ2_OPT_FE_BASIC_ANIMATION);
        m_settings.forget(WJ2_OPT_FE_RESTORE_STATE);
    }
    const int isShown = 0;
    // Sent straight to the player and not kept, so the next player does not start hidden.
    current->SetConfig(WJ2_OPT_DISPLAY_STATUS, &isShown);
    return current->Stop() == 0;
}

int CMorvath::Close()
{
    cancelOpening();
    std::unique_lock openLock(m_openMutex);
    {
        const std::lock_guard settingsLock(m_settingsMutex);
        m_settings.forgetTexts();
        for (const uint32_t id :
             {WJ2_OPT_FE_YUV_BUFFER, WJ2_OPT_FE_YUV_BUFFER_SIZE, WJ2_OPT_FE_YUV_CONTEXT, WJ2_OPT_FE_TOUCH_DOUBLE})
            m_settings.forget(id);
    }
    const std::shared_ptr<IWJ2Player> current = takePlayer();
    // Closing waits for callbacks, which must be able to finish without this lock being held.
    openLock.unlock();
    return current && current->Close() == 0;
}

void CMorvath::End()
{
    cancelOpening();
    {
        // Released before Close, which locks it again. An Open that finished earlier has published
        // its player, which Close then takes; a later one sees the flag.
        const std::lock_guard openLock(m_openMutex);
        m_hasEnded = true;
    }
    Close();
}

int CMorvath::SetConfig(uint32_t id, const void *value)
{
    const std::lock_guard lock(m_settingsMutex);
    // Kept even without a player, in which case 0 is returned.
    m_settings.keep(id, value);
    const std::shared_ptr<IWJ2Player> current = player();
    if (!current)
        return 0;
    const int result = current->SetConfig(id, value);
    const bool isHandedOut = id == WJ2_OPT_ZOOM || id == WJ2_OPT_MAX_ZOOM || id == WJ2_OPT_PAN;
    // For zoom and pan options the player's own result is returned; for others its 0 becomes 1.
    return isHandedOut ? result : result == 0;
}

int CMorvath::Play()
{
    const std::shared_ptr<IWJ2Player> current = player();
    if (!current)
        return 0;
    const int result = current->Play();
    if (result == 0)
        forgetStop();
    // The play mode is not part of m_settings, so it is sent here, including one chosen before the
    // source was opened.
    const std::lock_guard lock(m_settingsMutex);
    current->SetConfig(WJ2_OPT_PLAY_MODE, &m_playMode);
    return result == 0;
}

int CMorvath::Seek(uint32_t milliseconds)
{
    const std::shared_ptr<IWJ2Player> current = player();
    if (!current || current->Seek(milliseconds) != 0)
        return 0;
    forgetStop();
    return 1;
}

// The player may begin anew after the end of its source, and Stop would take it for stopped.
void CMorvath::forgetStop()
{
    const std::lock_guard lock(m_mutex);
    if (m_lastStatus == IBBERLY_STOPPED)
        m_lastStatus = 0;
}

int CMorvath::SetVolume(int volume)
{
    const std::lock_guard lock(m_settingsMutex);
    // Kept even if the player refuses it, unlike the play mode, which changes only when accepted
    // or when there is no player.
    m_volume = volume;
    const std::shared_ptr<IWJ2Player> current = player();
    return current && current->SetVolume(volume) == 0;
}

int CMorvath::SetPlayMode(WJ2PlayMode mode)
{
    const std::lock_guard lock(m_settingsMutex);
    const std::shared_ptr<IWJ2Player> current = player();
    if (current && current->SetConfig(WJ2_OPT_PLAY_MODE, &mode) != 0)
        return 0;
    m_playMode = mode;
    return 1;
}

int CMorvath::StartRecord(const char *path, int withWaterMark)
{
    const std::shared_ptr<IWJ2Player> current = player();
    if (!current)
        return 0;
    // Set before recording starts, so that the first events are not missed.
    current->SetRecordCallback(MP4RecordCBEx, this);
    return current->StartRecord(path, withWaterMark) == 0;
}
