#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: edits who gets a text message when a device goes offline.
class WgtOfflineAlarmSet : public UnavailableWindow
{
    Q_OBJECT

public:
    using UnavailableWindow::UnavailableWindow;

    void showSetWgt(const QString & /*deviceId*/, const QString & /*deviceName*/) { show(); }
};
