#pragma once

#include "globals/VideoTypes.h"
#include "widgets/frames/WgtPopup.h"
#include "widgets/video/WgtFullScreenHelper.h"

#include <QDeadlineTimer>
#include <QTimer>

class PopupVideoFeature;
class QStackedLayout;
class VideoGrid;
class WgtAlreadySave;
class WgtDownloadAlreadySave;
class WgtPlaybackControl;
class WgtVideoItem;

// The dark part of the video page: the grid of live windows or the playback window, by the video manager's mode.
// VideoManager::initAdapters must have run.
class WgtVideoArea : public WgtFullScreenHelper
{
    Q_OBJECT

public:
    explicit WgtVideoArea(QWidget *parent = nullptr);

public slots:
    void onFullScreen();
    void onResetCalanderTime();
    void OnResetAreaTime();
    void onShowVideoFeature(int aIndex);

protected:
    void resizeEvent(QResizeEvent *) override { placeOverlays(); }
    void hideEvent(QHideEvent *event) override;

private:
    void onVideoModeChange(VIDEO_MODE mode);
    void onScreenShot(const QString &file, QvStatus status);
    void onLogout();
    void showSavedNotice(const QString &file, const QString &picture);
    void showDownloadNotice(const QString &file);
    void showPlaybackBar(bool isHovered);
    void placeOverlays();
    int overlayBottom() const;
    int savedNoticeColumns() const;
    void hideSavedNotices();

    QStackedLayout *m_pages;
    VideoGrid *m_grid;
    WgtVideoItem *m_playbackWindow;
    WgtPopup<PopupVideoFeature> *m_menu;
    WgtPlaybackControl *m_playbackBar;
    QVector<WgtAlreadySave *> m_savedNotices; // one for each place in use, from the lower left corner
    int m_nextNotice = 0;
    QDeadlineTimer m_noticesStay; // until then
    WgtDownloadAlreadySave *m_downloadNotice;
    QTimer m_barTimer{this}; // runs while only an open pop-up keeps the playback bar shown
};
