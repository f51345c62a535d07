/*
 * Builds the menu of big-screen pages. Choosing an entry hides the menu and emits the entry's
 * Screen value, with the signal's other arguments left at their defaults. Two entries start hidden
 * and appear through setMenuItemVisible().
 */
#include "app/titlebar/menus/WgtBigScreenSetting.h"

WgtBigScreenSetting::WgtBigScreenSetting(QWidget *parent) : TitleMenu("WgtBigScreenSetting", parent)
{
    const auto add = [this](Screen screen, const char *name, const QString &text,
                            Position position = Position::Middle) {
        const auto choose = [this, screen] {
            hide();
            emit signalShowBigScreen(screen);
        };
        // The Screen value doubles as the entry's index, which is how setMenuItemVisible() finds
        // it.
        return addEntry(screen, name, text, choose, position);
    };
    add(DataScreen, "BigScreen", tr("BigScreen"), Position::First);
    add(PartyScreen, "DangJianScreen", tr("DangJianScreen"));
    add(ElderlyCareScreen, "OldScreen", tr("OldScreen"))->setEnableVisible(false);
    add(ModelEditor, "ModelEdit", tr("ModelEdit"));
    add(GovernanceScreen, "GovernancePicture", tr("GovernancePicture"))->setEnableVisible(false);
    add(FireControlScreen, "FireCtrScreen", tr("FireCtrScreen"), Position::Last);
}

// Keys other than these two are ignored.
void WgtBigScreenSetting::setMenuItemVisible(const QString &key, const bool &visible)
{
    if (key == "raiseOldScreen")
        m_menu[ElderlyCareScreen]->setEnableVisible(visible);
    else if (key == "tarrowbyScreen")
        m_menu[GovernanceScreen]->setEnableVisible(visible);
}
