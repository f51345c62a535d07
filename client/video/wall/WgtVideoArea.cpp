/*
 * Stacks the grid of live windows and the playback window as two pages, and lays the playback bar,
 * the notices and the pop-up menu over them. onVideoModeChange follows the video manager's mode,
 * chooses the page and has placeOverlays arrange the rest. The results of snapshots, recordings
 * and downloads arrive as signals of the manager and end as a toast or a notice. Positions depend
 * on the current page, the size of the area and its place on the screen, so a change of any of
 * these has to lead to placeOverlays.
 */
#include "WgtVideoArea.h"

#include "core/QvCore.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/controllers/AbstractPreviewController.h"
#include "video/toolbar/notices/WgtAlreadySave.h"
#include "video/toolbar/notices/WgtDownloadAlreadySave.h"
#include "video/toolbar/timeline/WgtPlaybackControl.h"
#include "video/wall/PopupVideoFeature.h"
#include "video/wall/VideoGrid.h"
#include "video/wall/WgtVideoItem.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <QStackedLayout>

namespace {

constexpr int noticeMargin = 16;

// The players draw into native windows, which cover every widget that is not one itself.
void raiseAboveVideo(QWidget *overlay)
{
    // Asking for the id makes Qt create a native window for the widget; raise() alone would leave
    // it under the picture.
    overlay->winId();
    overlay->raise();
}

} // namespace

WgtVideoArea::WgtVideoArea(QWidget *parent)
    : WgtFullScreenHelper(parent)
    , m_pages(new QStackedLayout(this))
    , m_grid(form::named<VideoGrid>("wgt_Grid", this))
    , m_playbackWindow(form::named<WgtVideoItem>("wgt_Playback", this, 0, VIDEO_MODE_PLAYBACK))
    , m_menu(form::named<WgtPopup<PopupVideoFeature>>("videoMenu", this, 5))
    , m_playbackBar(new WgtPlaybackControl(m_playbackWindow))
    , m_savedNotices{new WgtAlreadySave(this)}
    , m_downloadNotice(new WgtDownloadAlreadySave(this))
{
    VideoManager *manager = VideoManager::Instance();
    m_playbackWindow->AttachAdapter(manager->getVideoCtrlAdapter(0), VIDEO_MODE_PLAYBACK);
    m_pages->addWidget(m_grid);
    m_pages->addWidget(m_playbackWindow);
    setMinimumSize(320, 240);
    SetShowExitTip(true);

    m_playbackBar->hide();
    m_barTimer.setInterval(200);
    connect(m_playbackWindow, &WgtVideoItem::signalHoverChange, this, &WgtVideoArea::showPlaybackBar);
    // showPlaybackBar runs this timer while a pop-up of the bar is open. The cursor's position
    // then stands in for the hover signal, so the bar goes once the pop-up is closed and the
    // cursor has left the area.
    connect(&m_barTimer, &QTimer::timeout, this,
            [this] { showPlaybackBar(rect().contains(mapFromGlobal(QCursor::pos()))); });

    connect(m_grid, &VideoGrid::signalShowVideoFeature, this, &WgtVideoArea::onShowVideoFeature);
    connect(m_menu->content(), &PopupVideoFeature::signalFullScreen, this, &WgtVideoArea::onFullScreen);
    connect(m_menu->content(), &PopupVideoFeature::signalShowNormalScreen, this, [this] { ExitFullScreen(); });
    connect(manager, &VideoManager::signalVideoModeChange, this, &WgtVideoArea::onVideoModeChange);
    connect(manager, &VideoManager::signalScreenShot, this, &WgtVideoArea::onScreenShot);
    connect(manager, &VideoManager::signalChangeRecordStatus, this, [this](QvBoolean, QvStatus status) {
        if (status != 0 && status != recordNotWritten)
            ShowToast(ToastError, tr("No video was recorded"), this, 5);
    });
    connect(manager, &VideoManager::signalOpenRecordFile, this, &WgtVideoArea::showSavedNotice);
    connect(manager, &VideoManager::signalRecordFailed, this, [this] {
        ShowToast(ToastError, tr("The recording has ended: the disk is full or cannot be written"), this, 5);
    });
    connect(manager, &VideoManager::signalUpdateTalkState, this, [this](bool, QvStatus status) {
        if (status == talkDisconnected)
            ShowToast(ToastError, tr("The connection was lost, and the talk has ended"), this, 5);
    });
    connect(manager, &VideoManager::signalEventsMissing, this,
            [this] { ShowToast(ToastError, tr("The events of this day could not be loaded"), this, 5); });
    connect(manager, &VideoManager::signalOpenDownloadFile, this, &WgtVideoArea::showDownloadNotice);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &WgtVideoArea::onLogout);
    connect(QvCore::Instance(), &QvCore::signalmove_event, this, &WgtVideoArea::placeOverlays);
    // The signal tells of later changes; this call brings the page and the bar into line with the
    // mode the manager is in already.
    onVideoModeChange(manager->videoMode());
}

void WgtVideoArea::onFullScreen()
{
    ToggleFullScreen(true);
}

void WgtVideoArea::onVideoModeChange(VIDEO_MODE mode)
{
    // The page must change before placeOverlays runs, because overlayBottom asks which page is
    // current. The cast gives both branches the type QWidget *.
    m_pages->setCurrentWidget(mode == VIDEO_MODE_LIVE ? static_cast<QWidget *>(m_grid) : m_playbackWindow);
    placeOverlays();
    if (mode == VIDEO_MODE_LIVE)
        return;
    // A playback may have gone on behind the live view.
    const qint64 position = VideoManager::Instance()->getVideoCtrlAdapter(0)->currentPlaybackTime();
    if (position > 0)
        m_playbackBar->onUpdateTimelineData(position);
    else
        m_playbackBar->resetTimeToToday();
}

void WgtVideoArea::onLogout()
{
    m_menu->close();
    ExitFullScreen();
    VideoManager::Instance()->setVideoMode(VIDEO_MODE_LIVE);
    OnResetAreaTime();
}

void WgtVideoArea::onResetCalanderTime()
{
    m_playbackBar->resetCalendarDate();
}

void WgtVideoArea::OnResetAreaTime()
{
    m_playbackBar->clearTimeRegions();
}

void WgtVideoArea::onShowVideoFeature(int aIndex)
{
    const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(aIndex);
    // The menu is for a window that is playing live; with no adapter at this index the call does
    // nothing.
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

void WgtVideoArea::showSavedNotice(const QString &file, const QString &picture)
{
    // A recording also ends when the operator signs out.
    if (!isVisible())
        return;
    m_downloadNotice->hide();

    // A notice replaces the former one, unless that has only just appeared: several recordings may end at once.
    if (m_noticesStay.hasExpired()) {
        // A default QDeadlineTimer has already expired, so the very first notice takes place 0
        // too. Each notice renews the second below, so notices that follow each other more quickly
        // than that fill one place after another.
        hideSavedNotices();
        m_nextNotice = 0;
    }
    m_noticesStay.setRemainingTime(1000);
    // With 584 pixels above the bar and notices 84 high, 584 / (84 + 16) gives 5 rows; with 3
    // columns that makes 15 places, and the 16th notice of a run takes place 0 again. std::max
    // keeps the divisor of % above zero in a very low area.
    const int rows = overlayBottom() / (m_savedNotices[0]->height() + noticeMargin);
    const int place = m_nextNotice++ % (savedNoticeColumns() * std::max(1, rows));
    // The number of places can grow with the area between two notices, so more than one may have
    // to be created here. They are kept and used again.
    while (m_savedNotices.size() <= place)
        m_savedNotices << new WgtAlreadySave(this);
    WgtAlreadySave *const notice = m_savedNotices[place];
    notice->setFilePath(file);
    notice->setThumbnailPath(picture);
    // Placed before it is shown, since a new notice has no position yet and an old one may have a
    // position from before the area moved.
    placeOverlays();
    notice->showWithTimer();
    notice->raise();
}

void WgtVideoArea::hideSavedNotices()
{
    for (WgtAlreadySave *notice : qAsConst(m_savedNotices))
        notice->hide();
}

void WgtVideoArea::showDownloadNotice(const QString &file)
{
    // An empty file name is how a failed download arrives here.
    if (file.isEmpty())
        return ShowToast(ToastError, tr("The recording could not be saved"), this, 5);
    hideSavedNotices();
    m_downloadNotice->setFilePath(file);
    raiseAboveVideo(m_downloadNotice);
    m_downloadNotice->showWithTimer();
}

void WgtVideoArea::showPlaybackBar(bool isHovered)
{
    const bool hasPopup = m_playbackBar->isTimeSpanPopupVisible() || m_playbackBar->isCalendarPopupVisible();
    if (hasPopup)
        m_barTimer.start();
    else
        m_barTimer.stop();
    if (isHovered)
        raiseAboveVideo(m_playbackBar);
    m_playbackBar->setVisible(isHovered || hasPopup);
}

void WgtVideoArea::hideEvent(QHideEvent *event)
{
    // The saved notices are placed on the screen, not within this widget, so they are hidden
    // explicitly along with it.
    hideSavedNotices();
    WgtFullScreenHelper::hideEvent(event);
}

// The notices stand above the playback bar.
int WgtVideoArea::overlayBottom() const
{
    // On the playback page the bar's height counts even while the bar is hidden, so the notices do
    // not jump as it comes and goes.
    return height() - (m_pages->currentWidget() == m_grid ? 0 : m_playbackBar->height()) - noticeMargin;
}

int WgtVideoArea::savedNoticeColumns() const
{
    // An area 1000 wide with notices 300 wide has 984 / 316 = 3 columns. The result is at least 1,
    // as the callers divide by it.
    return std::max(1, (width() - noticeMargin) / (m_savedNotices[0]->width() + noticeMargin));
}

void WgtVideoArea::placeOverlays()
{
    m_playbackBar->setGeometry(0, height() - m_playbackBar->height(), width(), m_playbackBar->height());
    const int bottom = overlayBottom();
    // Places fill a row from the left, then the row above: with 3 columns, place 4 is column 1 of
    // row 1. The positions are global, so they must be worked out again when the window moves, not
    // just when it is resized.
    for (int place = 0; place < m_savedNotices.size(); ++place) {
        WgtAlreadySave *const notice = m_savedNotices[place];
        const int column = place % savedNoticeColumns(), row = place / savedNoticeColumns();
        notice->move(mapToGlobal({noticeMargin + column * (notice->width() + noticeMargin),
                                  bottom - notice->height() - row * (notice->height() + noticeMargin)}));
    }
    m_downloadNotice->move(noticeMargin, bottom - m_downloadNotice->height());
}
