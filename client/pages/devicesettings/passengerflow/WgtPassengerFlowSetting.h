#pragma once

#include <QDeadlineTimer>
#include <QWidget>

#include <memory>

class QCalendarTimeEdit;
class QCheckBox;
class QDrawRegionWgt;
class QLayout;

namespace qv {
struct DEVICE_CURRENT_SETTING_NEEDED;
}

// Counting the people who pass through a rectangle during a daily period, for the current camera of MgrPcSetting. The
// settings window does not offer it; whoever does must call setDeviceSetting() first, or a save wipes the settings.
class WgtPassengerFlowSetting : public QWidget
{
    Q_OBJECT

public:
    explicit WgtPassengerFlowSetting(QWidget *parent = nullptr);

    void setDeviceSetting(std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings);

signals:
    void signalCloseSetting();

private slots:
    void on_pBtnDraw_clicked();
    void on_pBtnDelete_clicked();
    void on_pBtnSure_clicked();
    void on_pBtnCancel_clicked();

private:
    QLayout *makeDrawingColumn();
    QLayout *makeSettingsColumn();
    void showThumbnail(const QString &deviceId);

    QDrawRegionWgt *const m_region;
    QCheckBox *const m_on;
    QCheckBox *const m_off;
    QCalendarTimeEdit *const m_start;
    QCalendarTimeEdit *const m_end;
    QDeadlineTimer m_thumbnailPause;
};
