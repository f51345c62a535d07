#pragma once

#include <QList>

class CameraNameRow;
class QButtonGroup;
class QComboBox;
class QGridLayout;
class QLabel;
class QListWidget;
class QPushButton;
class QWidget;

// The controls of WgtBaseSetting, which owns them. All rows but the name and the details start hidden.
class BaseSettingForm
{
public:
    explicit BaseSettingForm(QWidget *page);

    CameraNameRow *name;
    QPushButton *pBtn_Detail;
    QLabel *labelTimeZone;
    QComboBox *cBoxCity;
    QPushButton *pBtn_CreateSchedule;
    QListWidget *lstWgt_TurnoffSchedule;
    QLabel *lab_Wifi;
    QPushButton *pBtn_RestartDevcie;
    QPushButton *pBtn_DeleteDevice;

    // The id of a button is the value that it stands for.
    QButtonGroup *cameraStatus;
    QButtonGroup *hdVideo;
    QButtonGroup *cameraSound;
    QButtonGroup *statusLight;
    QButtonGroup *nightVision;
    QButtonGroup *imageRotate;

private:
    QLabel *addRow(const QString &captionName, const QString &caption, const QList<QWidget *> &controls);
    QButtonGroup *addSwitch(const QString &name, const QString &caption, bool hasAuto = false);
    void addSchedules();
    void addActions();

    QWidget *const m_page;
    QGridLayout *const m_grid;
};
