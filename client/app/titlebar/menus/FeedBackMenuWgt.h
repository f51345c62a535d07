/*
 * Declares a menu whose two slots each close it and pass the choice on as a signal.
 */
#pragma once

#include "app/titlebar/menus/TitleMenu.h"

// The menu under the avatar.
class FeedBackMenuWgt : public TitleMenu
{
    Q_OBJECT

public:
    explicit FeedBackMenuWgt(QWidget *parent = nullptr);

public slots:
    void onFeedbackClicked();
    void onAccountLogoutClicked();

signals:
    void signalShowFeedbackWgt();
    void signalLogout();
};
