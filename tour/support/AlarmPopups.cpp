/*
 * Clicks a button of an alarm pop-up once takesClicks() says that the pop-up accepts it. Both
 * public functions differ just in the pop-up's class and name.
 */
#include "support/AlarmPopups.h"

#include <pages/alarms/pushed/CPopMsgTipsDlg.h>
#include <pages/alarms/pushed/JxSuspectAlertDlg.h>

namespace tour {

namespace {

template <class Popup>
void clickWhenReady(User &user, const QString &popup, const char *button)
{
    // The pointer is used after the lookup, so the pop-up must stay alive during the wait.
    const Popup *const shown = user.withWidget<Popup>(popup, [](auto &found) { return &found; });
    user.waitUntil(popup + " takes clicks", [=] { return shown->takesClicks(); });
    user.click(popup + '/' + button);
}

} // namespace

void clickDeviceAlarm(User &user, const char *button)
{
    clickWhenReady<CPopMsgTipsDlg>(user, "CPopMsgTipsDlg", button);
}

void clickAiAlarm(User &user, const char *button)
{
    clickWhenReady<JxSuspectAlertDlg>(user, "JxSuspectAlertDlg", button);
}

} // namespace tour
