#pragma once

#include "globals/VideoTypes.h"
#include "widgets/frames/WgtPopup.h"
#include "widgets/video/WgtFullScreenHelper.h"

class PopupVideoFeature;
class QStackedLayout;
class VideoGrid;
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

private:
    void onVideoModeChange(VIDEO_MODE mode);
    void onSplitScreenModeChange();
    void onScreenShot(const QString &file, QvStatus status);
    void onLogout();
    void showSavedNotice(const QString &file, const QString &picture);
    void placeOverlays();

    QStackedLayout *m_pages;
    VideoGrid *m_grid;
    WgtVideoItem *m_playbackWindow;
    WgtPopup<PopupVideoFeature> *m_menu;
    int m_storedSplitMode = 0;
};
