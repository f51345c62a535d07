#pragma once

#include "globals/ValueTypes.h"
#include "pages/devicesettings/CameraDetail.h"
#include "restmgr/RequestGuard.h"

#include <QFrame>

#include <string>

class CameraNameRow;
class QLabel;
class QPushButton;

// The first page of the settings window: the camera's name, its details and the location of its branch.
class WgtBaseSettingNew : public QFrame
{
    Q_OBJECT

public:
    explicit WgtBaseSettingNew(QWidget *parent = nullptr);

    void setDevice(const std::string &deviceId, const std::string &deviceToken);
    void showDeviceName();
    void resetNameEditor();

    // Shows the branch's location. Unless the device's record has it, it is fetched in the background.
    void setOrganizationPath();

public slots:
    void slotGetCameraDetail(QvStatus status, std::shared_ptr<CAMERA_DETAIL> aResp);
    void slotJxGetCameraDetail(QvStatus status, QJsonObject deviceFullInfo);
    void slotChangeName();
    void onCopyDevId();

private:
    void layOut();
    void showDetail(const CAMERA_DETAIL &detail);
    void finishDetail();
    void showLocation(const QString &location);

    CameraNameRow *const m_name;
    QLabel *const m_cameraType;
    QLabel *const m_macAddress;
    QLabel *const m_serialNumber;
    QPushButton *const m_pBtnCopy;
    QLabel *const m_firmware;
    QLabel *m_embeddedAppCaption = nullptr;
    QLabel *const m_embeddedApp;
    QLabel *const m_labelLocation;

    QString m_deviceId;
    RequestSeries m_locationRequests;
};
