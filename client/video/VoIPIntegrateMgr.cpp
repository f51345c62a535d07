/*
 * Wraps the voice engine and remembers whether a sign-in succeeded, so that repeated logins and
 * logouts do not reach it.
 */
#include "VoIPIntegrateMgr.h"

#include <PlatformVoice/Engine.h>
#include <Tervain/Logger.h>

int VoIPIntegrateMgr::login(const QString &appKey, const QString &appSecret, const QString &account)
{
    if (m_isLoggedIn)
        return 0;
    const int result = voice::login(appKey.toStdString(), appSecret.toStdString(), account.toStdString());
    if (result != 0)
        Log::warn("VoIPIntegrateMgr::login", "the voice engine refused the sign-in, code {}", result);
    m_isLoggedIn = result == 0;
    return result;
}

void VoIPIntegrateMgr::logout()
{
    // The exchange lets just one of several simultaneous callers sign out. After a refused login
    // the flag is false, and nothing happens.
    if (m_isLoggedIn.exchange(false))
        voice::logout();
}

bool VoIPIntegrateMgr::isCalling() const
{
    return voice::isInCall();
}

int VoIPIntegrateMgr::uploadFile(const QString &path)
{
    return voice::uploadFile(path.toStdString());
}
