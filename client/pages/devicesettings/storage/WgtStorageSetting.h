#pragma once

#include "cloudapi/settings/DeviceSettings.h"

#include <QWidget>

#include <memory>

class QComboBox;
class QLabel;
class QProgressBar;

// The page for a camera's memory card: its state and usage, its recording mode, and formatting. It works through the
// settings manager.
class WgtStorageSetting : public QWidget
{
    Q_OBJECT

public:
    explicit WgtStorageSetting(QWidget *parent = nullptr);

    void setDeviceSetting(std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings);
    void setCardAvailable(bool available);
    void setCapacity(double freeBytes, double totalBytes);
    void setRecordModel(int recordModel); // 1 records nothing, 2 events, 3 all day

public slots:
    void on_pBtnFormat_clicked();
    void on_pBtnSave_clicked();

private:
    void layOut();
    void connectManager();

    QLabel *const m_status;
    QLabel *const m_volume;
    QProgressBar *const m_usage;
    QLabel *const m_loading;
    QComboBox *const m_recordModel;
    QList<QWidget *> m_shownWithCard;
    QList<QWidget *> m_shownWithoutCard;
};
