#include "WgtVideoArea.h"

#include "core/QvCore.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/wall/PopupVideoFeature.h"
#include "video/wall/VideoGrid.h"
#include "video/wall/WgtVideoItem.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <QStackedLayout>

WgtVideoArea::WgtVideoArea(QWidget *parent)
    : WgtFullScreenHelper(parent)
    , m_pages(new QStackedLayout(this))
    , m_grid(form::named<VideoGrid>("wgt_Grid", this))
    , m_playbackWindow(form::named<WgtVideoItem>("wgt_Playback", this, 0, VIDEO_MODE_PLAYBACK))
    , m_menu(form::named<WgtPopup<PopupVideoFeature>>("videoMenu", this, 5))
{
    VideoManager *manager = VideoManager::GetInstance();
    m_playbackWindow->AttachAdapter(manager->getVideoCtrlAdapter(0), VIDEO_MODE_PLAYBACK);
    m_pages->addWidget(m_grid);
    m_pages->addWidget(m_playbackWindow);
    setMinimumSize(320, 240);
    SetShowExitTip(true);

    // PLACEHOLDER: WgtPlaybackControl, a native child over the lowest 70 px of m_playbackWindow. It is shown from that
    // window's signalHoverChange, and while one of its pop-ups is open.

    connect(m_grid, &VideoGrid::signalShowVideoFeature, this, &WgtVideoArea::onShowVideoFeature);
    connect(m_menu->content(), &PopupVideoFeature::signalFullScreen, this, &WgtVideoArea::onFullScreen);
    connect(m_menu->content(), &PopupVideoFeature::signalShowNormalScreen, this, [this] { ExitFullScreen(); });
    connect(manager, &VideoManager::signalVideoModeChange, this, &WgtVideoArea::onVideoModeChange);
    connect(manager, &VideoManager::signalSplitScreenModeChange, this, &WgtVideoArea::onSplitScreenModeChange);
    connect(manager, &VideoManager::signalScreenShot, this, &WgtVideoArea::onScreenShot);
    connect(manager, &VideoManager::signalOpenRecordFile, this, &WgtVideoArea::showSavedNotice);
    connect(QvCore::GetInstance(), &QvCore::signalLogout, this, &WgtVideoArea::onLogout);
    connect(QvCore::GetInstance(), &QvCore::signalmove_event, this, &WgtVideoArea::placeOverlays);
    onVideoModeChange(manager->videoMode());
}

void WgtVideoArea::onFullScreen()
{
    ToggleFullScreen(true);
}

void WgtVideoArea::onVideoModeChange(VIDEO_MODE mode)
{
    if (mode == VIDEO_MODE_LIVE)
        return m_pages->setCurrentWidget(m_grid);
    m_pages->setCurrentWidget(m_playbackWindow);
    // PLACEHOLDER: WgtPlaybackControl::resetTimeToToday.
}

void WgtVideoArea::onSplitScreenModeChange()
{
    const int mode = VideoManager::GetInstance()->splitScreenMode();
    if (std::exchange(m_storedSplitMode, mode) != mode)
        QvCore::GetInstance()->UpdateSplitScreenMode(mode);
}

void WgtVideoArea::onLogout()
{
    m_menu->close();
    ExitFullScreen();
    m_storedSplitMode = 0;
    VideoManager::GetInstance()->setVideoMode(VIDEO_MODE_LIVE);
    OnResetAreaTime();
}

void WgtVideoArea::onResetCalanderTime()
{
    // PLACEHOLDER: WgtPlaybackControl::resetCalendarDate.
}

void WgtVideoArea::OnResetAreaTime()
{
    // PLACEHOLDER: WgtPlaybackControl::clearTimeRegions.
}

void WgtVideoArea::onShowVideoFeature(int aIndex)
{
    const auto adapter = VideoManager::GetInstance()->getVideoCtrlAdapter(aIndex);
    if (!adapter || !adapter->isPlaying(VIDEO_MODE_LIVE))
        return;
    m_menu->content()->setVideoIndex(aIndex);
    m_menu->content()->setFullScreen(IsFullScreen());
    m_menu->content()->popUp(QCursor::pos());
}

void WgtVideoArea::onScreenShot(const QString &file, QvStatus status)
{
    if (status == 0)
        showSavedNotice(file, file);
    else
        ShowToast(ToastError, tr("The snapshot could not be saved"), this);
}

void WgtVideoArea::showSavedNotice(const QString & /*file*/, const QString & /*picture*/)
{
    // PLACEHOLDER: WgtAlreadySave; it replaces the WgtDownloadAlreadySave of VideoManager::signalOpenDownloadFile.
}

void WgtVideoArea::placeOverlays()
{
    // PLACEHOLDER: the playback bar, and the two notices near the lower left corner.
}
