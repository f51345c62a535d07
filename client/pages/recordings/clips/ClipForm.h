#pragma once

#include <QString>

class QLabel;
class QPushButton;
class QSlider;
class QVideoTimeBar;
class QWidget;
class WgtFullScreenHelper;

namespace Fennick {
class BaseTitleBar;
}

// The widgets of the clip window. The window takes over `wgtTitle` and `wgtCenter`.
struct ClipForm
{
    explicit ClipForm(QWidget *window);

    // The style sheet that shows an alarm's icon in a label; empty for types without one.
    static QString alarmIconStyle(int alarmType);

    Fennick::BaseTitleBar *wgtTitle;
    QLabel *labTypeIcon, *labDeviceName;
    QPushButton *pBtnMin, *pBtnMax, *pBtnClose;

    QWidget *wgtCenter;
    WgtFullScreenHelper *wgtFullHelper;
    QVideoTimeBar *timeBar;
    QLabel *labelTimeProgress;
    QSlider *sliderVolume;
    QPushButton *pBtnVideoStatus, *pBtnVolume, *pBtnChgSpeed, *pBtnDownload, *pBtnFull;
};
