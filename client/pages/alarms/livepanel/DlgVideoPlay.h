#pragma once

#include "video/adapters/VideoPlayerListener.h"

#include <QWidget>

#include <memory>

class QLabel;
class QPushButton;
class QSlider;
class VideoCtrlSingleAdapter;
class WgtVideoItem;

// A panel with the live video of one device, which floats over its parent. It starts muted.
class DlgVideoPlay : public QWidget, public VideoPlayerListener
{
    Q_OBJECT

public:
    DlgVideoPlay(QWidget *parent, int windowIndex);
    ~DlgVideoPlay() override;

    void startPlay(const QString &deviceId);
    void stopPlay();

    const VideoCtrlSingleAdapter &adapter() const { return *m_adapter; }

    void updatePlayStatus(PLAY_STATUS_E status, QVariant value, int window) override; // on any thread

public slots:
    void onClose();
    void onVolChecked(bool isMuted);
    void onVolumeChange(int volume);

signals:
    void signalClose(); // by the operator

protected:
    void enterEvent(QEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    QWidget *createTitleBar();
    void createCloseButton();
    void showDeviceName();
    void applyVolume();

    const int m_windowIndex;
    const std::shared_ptr<VideoCtrlSingleAdapter> m_adapter;
    WgtVideoItem *const m_pVideoItem;
    QLabel *const m_name;
    QPushButton *const m_mute;
    QSlider *const m_volume;
    QPushButton *const m_pBtnClose;
};
