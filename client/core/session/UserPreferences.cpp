#include "core/session/UserPreferences.h"

#include <Pennock/Pennock.h>

bool UserPreferences::storeCameraLimit(int limit)
{
    cameraLimit = limit;
    return Pennock::Instance()->UpdateShowDevTotal(limit, m_userId);
}

bool UserPreferences::storeDeviceInfoStays(bool stays)
{
    deviceInfoStays = stays;
    return Pennock::Instance()->UpdateDeviceInfoStayStatus(stays, m_userId);
}

bool UserPreferences::storeShowsCoordinates(bool shows)
{
    showsCoordinates = shows;
    return Pennock::Instance()->UpdateShowLatitudeStatus(shows, m_userId);
}

bool UserPreferences::readCameraLimit(int &limit) const
{
    return Pennock::Instance()->QueryShowDevTotal(limit, m_userId);
}

bool UserPreferences::alarmsPopUp() const
{
    return Pennock::Instance()->QueryAlarmPopStatus(m_userId);
}

void UserPreferences::setAlarmsPopUp(bool popUp)
{
    Pennock::Instance()->UpdateAlarmPopStatus(popUp, m_userId);
}
