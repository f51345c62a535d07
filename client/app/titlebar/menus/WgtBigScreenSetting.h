#pragma once

#include "app/titlebar/menus/TitleMenu.h"

// The menu of the big-screen pages.
class WgtBigScreenSetting : public TitleMenu
{
    Q_OBJECT

public:
    enum Screen { DataScreen, PartyScreen, ElderlyCareScreen, ModelEditor, GovernanceScreen, FireControlScreen };

    explicit WgtBigScreenSetting(QWidget *parent = nullptr);

    // The optional entries are "raiseOldScreen" and "tarrowbyScreen".
    void setMenuItemVisible(const QString &key, const bool &visible);

signals:
    void signalShowBigScreen(int index, int type = 0, bool bDefaultLoad = false);
};
