#pragma once

#include "app/titlebar/menus/TitleMenu.h"

// The menu under the title bar's settings button.
class WgtSetting : public TitleMenu
{
    Q_OBJECT

public:
    enum Entry { UserManual, RecordDown, CheckUpdate, Setting, OpenHome, About, ChgLanguage, OtherExplain };

    explicit WgtSetting(QWidget *parent = nullptr);

    void setRedDot(bool show, int index, bool showMenu);

    // The download centre and the update check are for signed-in users.
    void setLoginEntriesVisible(bool visible);

signals:
    void signalShowPathSettingWnd();
    void signalShowAboutWnd();
    void signalChangeLanguage();
    void signalRecordDown();
    void signalUserManual();

public slots:
    void onSettingClicked();
    void onCheckUpdateClicked();
    void onAboutClicked();
    void onChgLanguageClicked();
    void onRecordDownClicked();
    void onUserManualClicked();
    void onOtherExplainClicked();

    // While an update is being downloaded, no further check can be started.
    void onCheckUpdateGrey();
    void onCheckUpdateEnabled();
};
