#pragma once

#include "devicetree/menus/PanelMenu.h"

// The context menu of a window that shows live video.
class PopupVideoFeature : public PanelMenu
{
    Q_OBJECT

public:
    enum Entry { Stop, FullScreen, Sound, Settings };

    explicit PopupVideoFeature(QWidget *parent = nullptr);

    // Both before every showing.
    void setVideoIndex(int aIndex);
    void setFullScreen(bool isFullScreen);

signals:
    void signalFullScreen();
    void signalShowNormalScreen();

public slots:
    void slotShowSetting();

private:
    void showAs(Entry id, const QString &text, const char *iconFile);
    QString deviceId() const;
    bool isMuted() const;

    int m_window = 0;
    QString m_deviceId; // of the camera for which the menu has opened
};
