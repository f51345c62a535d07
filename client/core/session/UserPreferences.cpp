#include "core/session/UserPreferences.h"

#include <Pennock/Pennock.h>

bool UserPreferences::storeCameraLimit(int limit)
{
    cameraLimit = limit;
    return Pennock::Instance()->UpdateShowDevTotal(limit, m_userId);
}

bool UserPreferences::readCameraLimit(int &limit) const
{
    return Pennock::Instance()->QueryShowDevTotal(limit, m_userId);
}

bool UserPreferences::isOn(const UserSwitch &which) const
{
    return Pennock::Instance()->QuerySwitch(which, m_userId);
}

bool UserPreferences::store(const UserSwitch &which, bool isOn)
{
    return Pennock::Instance()->UpdateSwitch(which, isOn, m_userId);
}
