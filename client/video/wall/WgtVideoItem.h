#pragma once

#include "video/adapters/PlayState.h"
#include "video/adapters/VideoPlayerListener.h"

#include <QWidget>

#include <memory>
#include <optional>

class QLabel;
class VideoCover;
class VideoCtrlAdapter;
class VideoInfoBar;
class VideoSurface;
class WgtVideoDownloadStatus;

// One video window: the surface that the players draw into, the cover that stands in for the picture, the information
// bars and the frame. It shows the state of its adapter in one mode. Index -1 is a window outside the wall, which
// cannot be selected, dragged or dropped on.
class WgtVideoItem : public QWidget, public VideoPlayerListener
{
    Q_OBJECT

public:
    WgtVideoItem(QWidget *parent, int windowIndex, int videoMode);
    ~WgtVideoItem() override;

    void AttachAdapter(std::shared_ptr<VideoCtrlAdapter> adapter, int videoMode);

    int windowIndex() const { return m_windowIndex; }
    bool isInGrid() const { return isLive() && m_windowIndex >= 0; }
    void setItemBarsEnabled(bool enabled);
    void hideIdleTipText();

    void choose(); // as a click does
    void setCurrent(bool isCurrent);
    void flashFrame();

    // Shows the adapter's state and the device's record anew.
    void refresh();

    void requestPlayWindows(int mode, int window) override;
    void preparePlayWindows(int mode, int window) override;
    void updatePlayStatus(PLAY_STATUS_E, QVariant, int) override { refreshLater(); }
    void updatePlaybackStatus(PLAY_STATUS_E, QVariant, int) override { refreshLater(); }
    void updateRecordStatus(QvBoolean, QvStatus, int) override { refreshLater(); }
    void updatePlaybackRecordStatus(QvBoolean, QvStatus, int) override { refreshLater(); }
    void updateRecordTimeSec(int, int) override { refreshLater(); }
    void updatePlaybackRecordTimeSec(int, int) override { refreshLater(); }
    void updateMuteStatus(bool, int, int) override { refreshLater(); }
    void updateVideoQuality(VIDEO_QUALITY, bool, int) override { refreshLater(); }
    void updateFrameSize(QSize, int) override { refreshLater(); }
    void updateTimeline(qlonglong, int) override { refreshLater(); }
    void updateDownloadVideoStatus(bool completed, QvStatus status, int window) override;

signals:
    void signalClicked(int index);
    void signalDoubleClicked(int index);
    void signalShowVideoFeature(int index);
    void signalStartPreview(QString deviceId, QString deviceName, int index); // a device was dropped here
    void signalSwap(int fromIndex, int toIndex);
    void signalHoverChange(bool isHovered);

protected:
    void paintEvent(QPaintEvent *event) override;
    void moveEvent(QMoveEvent *) override { placeChildren(); }
    void resizeEvent(QResizeEvent *) override;
    void showEvent(QShowEvent *event) override;
    void enterEvent(QEvent *) override { setHovered(true); }
    void leaveEvent(QEvent *) override { setHovered(false); }

    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragLeaveEvent(QDragLeaveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    bool isLive() const { return m_videoMode == VIDEO_MODE_LIVE; }
    QRect pictureRect() const;
    QRect surfaceRect() const;

    void providePlayWindows();
    void refreshLater();
    void refreshCover();
    void refreshBars();
    void placeChildren();
    void setHovered(bool isHovered);
    void setHighlighted(bool isHighlighted);
    void showDownloadStatus();
    void retry();
    void startSwapDrag();
    void endSecondFamilyZoom();

    const int m_windowIndex;
    int m_videoMode;
    std::shared_ptr<VideoCtrlAdapter> m_adapter;
    PlayState m_state;

    bool m_hasPicture = false;
    bool m_barsEnabled = true;
    bool m_showsIdleTip = true;
    bool m_isCurrent = false;
    bool m_isHovered = false;
    bool m_isHighlighted = false;
    bool m_isMainWindowHidden = false;
    float m_zoom = 1;
    std::optional<QPoint> m_pressPosition;

    VideoSurface *m_surface = nullptr; // made when a play first needs it, since it makes its ancestors native

    VideoCover *m_cover;
    VideoInfoBar *m_topBar;
    VideoInfoBar *m_bottomBar;
    QLabel *m_stallNote;
    WgtVideoDownloadStatus *m_downloadStatus = nullptr;
    QString m_downloadFolder; // of the latest download; empty for the default folder
};
