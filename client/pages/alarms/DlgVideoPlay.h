#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: a window with the live video of one device.
class DlgVideoPlay : public UnavailableWindow
{
    Q_OBJECT

public:
    DlgVideoPlay(QWidget *parent, int /*windowIndex*/) : UnavailableWindow(parent) {}

    void startPlay(const QString & /*deviceId*/) {}
    void stopPlay() {}
};
