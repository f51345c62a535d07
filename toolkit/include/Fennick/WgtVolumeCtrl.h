#pragma once

#include <Fennick/Export.h>

#include <QWidget>

#include <memory>

namespace Ui {
class WgtVolumeCtrl;
}

namespace Fennick {

// A volume slider above a speaker button that mutes. All volume controls share the volume that unmuting restores.
class FENNICK_API WgtVolumeCtrl : public QWidget
{
    Q_OBJECT

public:
    explicit WgtVolumeCtrl(QWidget *parent = nullptr);
    ~WgtVolumeCtrl() override;

    // Shows a player's state; changes are reported from then on.
    void setVolEnable(bool muted, int volume);

signals:
    void signalVolumeChange(int nVol);
    void signalMute(bool bMute, int nVol);

public slots:
    void slotSetMute();
    void slotVolumeChange(int nVol);

private:
    void showSound(bool on);
    void showVolumeTip(int volume);

    const std::unique_ptr<Ui::WgtVolumeCtrl> m_ui;
};

} // namespace Fennick
