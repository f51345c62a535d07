#pragma once

#include "app/Modules.h"

#include <QMap>

class CTiltlePushButton;
class QHBoxLayout;
class QLabel;
class QPushButton;
class QWidget;

// The widgets of the title bar: logo and title, the strip of module buttons, the account and the window buttons.
class TitleForm
{
public:
    explicit TitleForm(QWidget *bar);

    QMap<int, CTiltlePushButton *> moduleButtons; // by Module
    QLabel *lab_Title;
    QPushButton *m_pBtnLeft;
    QPushButton *m_pBtnRight;
    QPushButton *pBtn_LogOut; // opens the settings menu
    QPushButton *pBtn_UserManual;
    QPushButton *lab_Account;
    QPushButton *lab_Avatar;
    QPushButton *pBtn_Login;
    QPushButton *pBtn_Min;
    QPushButton *pBtn_Max;
    QPushButton *pBtnClose;

private:
    void addTitle(QHBoxLayout *row);
    void addModules(QHBoxLayout *row);
    void addAccountAndWindowButtons(QHBoxLayout *row);
};
