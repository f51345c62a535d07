#pragma once

#include "video/toolbar/popups/ChoiceList.h"

// Chooses the playback speed. Pressing any of its buttons closes the pop-up.
class WgtSelectVideoSpeed : public ChoiceList
{
    Q_OBJECT

public:
    explicit WgtSelectVideoSpeed(QWidget *parent = nullptr);

    void setVideoSpeed(int speed) { checkSilently(speed); }
    void setCheckedSpeed(int speed) { setVideoSpeed(speed); }
    void setSupport4x(bool isSupported);

signals:
    void signalSwitchVideoSpeed(VIDEO_SPEED aVideoSpeed);
};
