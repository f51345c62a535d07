#pragma once

#include "globals/ValueTypes.h"
#include "pages/devicesettings/CameraDetail.h"

#include <QFrame>

class QLabel;

// The content of a QvFramelessDialog that shows a camera's details, for the older basic page. The settings window shows
// them in WgtBaseSettingNew.
class WgtCameraDetail : public QFrame
{
    Q_OBJECT

public:
    explicit WgtCameraDetail(QWidget *parent = nullptr);

    // A status other than 0 empties the values.
    void setCameraDetail(QvStatus status, std::shared_ptr<CAMERA_DETAIL> detail);
    void setJxCameraDetail(QvStatus status, QJsonObject deviceFullInfo);

    QWidget *titleBar() const { return m_titleBar; }
    QWidget *titleWidget() const { return titleBar(); }

signals:
    void signalClose();

private:
    QWidget *m_titleBar;
    QLabel *const m_cameraType;
    QLabel *const m_macAddress;
    QLabel *const m_deviceId;
    QLabel *const m_firmware;
    QLabel *m_embeddedAppCaption;
    QLabel *const m_embeddedApp;
};
