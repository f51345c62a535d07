#include "core/session/UserPreferences.h"

#include <Pennock/Pennock.h>

bool UserPreferences::storeCameraLimit(int limit)
{
    cameraLimit = limit;
    return Pennock::GetInstance()->UpdateShowDevTotal(limit, m_userId);
}

bool UserPreferences::storeDeviceInfoStays(bool stays)
{
    deviceInfoStays = stays;
    return Pennock::GetInstance()->UpdateDeviceInfoStayStatus(stays, m_userId);
}

bool UserPreferences::storeShowsCoordinates(bool shows)
{
    showsCoordinates = shows;
    return Pennock::GetInstance()->UpdateShowLatitudeStatus(shows, m_userId);
}

bool UserPreferences::readCameraLimit(int &limit) const
{
    return Pennock::GetInstance()->QueryShowDevTotal(limit, m_userId);
}

bool UserPreferences::alarmsPopUp() const
{
    return Pennock::GetInstance()->QueryAlarmPopStatus(m_userId);
}

void UserPreferences::setAlarmsPopUp(bool popUp)
{
    Pennock::GetInstance()->UpdateAlarmPopStatus(popUp, m_userId);
}
