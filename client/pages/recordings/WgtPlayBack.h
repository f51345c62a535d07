#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: plays the clip of an event.
class WgtPlayBack : public UnavailableWindow
{
    Q_OBJECT

public:
    using UnavailableWindow::UnavailableWindow;

    void setTitle(const QString &title) { setWindowTitle(title); }
    void setAlarmType(int) {}
    void startPlay(const QString & /*deviceId*/, const QString & /*startTime*/, const QString & /*endTime*/) {}
    void startPlay(const QString & /*deviceId*/, const QString & /*startTime*/, const QString & /*endTime*/,
                   int /*family*/)
    {
    }
};
