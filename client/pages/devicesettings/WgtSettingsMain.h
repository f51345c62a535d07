#pragma once

#include "pages/devicesettings/SettingsForm.h"
#include "pages/devicesettings/SettingsLoad.h"
#include "restmgr/RequestGuard.h"

#include <QWidget>

#include <memory>
#include <string>

// The settings window of a camera. One instance serves all cameras: call setDevice, then ShowSetting.
class WgtSettingsMain : public QWidget
{
    Q_OBJECT

public:
    explicit WgtSettingsMain(QWidget *parent = nullptr);

    void setDevice(const std::string &aDeviceId, const std::string &aChannelNo, const std::string &aDeviceToken);

    // Shows the window and loads the camera's settings, in nested event loops. The load stops early when the window is
    // closed or given a camera meanwhile.
    void ShowSetting();
    void closeSettings();

public slots:
    void slotSwitchButton(int id);

signals:
    void signalClose();

private:
    void connectManager();
    void handOutDevice();
    void loadSettings(const RequestGuard &guard);

    const SettingsForm ui;
    std::string m_strDeviceId;
    std::string m_strDeviceToken;
    std::string m_strChannelNo;
    RequestSeries m_loads;
    PageSigns m_signs; // of the newest load: an older one may end after it
};
