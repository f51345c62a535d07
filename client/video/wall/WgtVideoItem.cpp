/*
 * Shows one video window, in the grid or on its own: the picture, a cover for the states without
 * one, two information bars and a note during stalls. The adapter holds the play state and reports
 * to this widget as its listener; refresh copies that state into m_state, decides whether a
 * picture is there, and updates the surface, the cover and the bars in turn. Each refresh of the
 * bars ends in placeChildren, which tells the surface what must stay visible above the native
 * picture. The surface is created when a player first needs a window, and its window is handed to
 * the adapter by providePlayWindows.
 */
#include "WgtVideoItem.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "globals/GlobalObj.h"
#include "records/DeviceMgr.h"
#include "video/VideoManager.h"
#include "video/adapters/DeviceFacts.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/wall/SlicedWork.h"
#include "video/wall/VideoCover.h"
#include "video/wall/VideoInfoBar.h"
#include "video/wall/VideoSurface.h"
#include "video/wall/WallStyle.h"
#include "widgets/FormParts.h"
#include "widgets/video/WgtVideoDownloadStatus.h"

#include <Gorrin/TimeText.h>

#include <QLabel>
#include <QPainter>
#include <QStyle>

namespace {

constexpr int frameWidth = 2;

// Devices without a position have 0, 0 or values out of range.
bool hasPosition(const DeviceFacts &device)
{
    return (device.latitude != 0 || device.longitude != 0) && qAbs(device.latitude) <= 90 &&
           qAbs(device.longitude) <= 180;
}

} // namespace

WgtVideoItem::WgtVideoItem(QWidget *parent, int windowIndex, int videoMode)
    : QWidget(parent)
    , m_windowIndex(windowIndex)
    , m_videoMode(videoMode)
    , m_cover(form::named<VideoCover>("wgt_Cover", this))
    , m_topBar(form::named<VideoInfoBar>("wgt_TopBar", this))
    , m_bottomBar(form::named<VideoInfoBar>("wgt_BottomBar", this))
    , m_stallNote(form::named<QLabel>("lab_Stall", this))
{
    setAcceptDrops(true);
    m_stallNote->setStyleSheet("background: #212B38; color: #E6ECF3; font-size: 12px; padding: 5px 12px;");
    connect(m_cover, &VideoCover::signalRetry, this, &WgtVideoItem::retry);

    const QvCore *core = QvCore::Instance();
    connect(core, &QvCore::signalUpdateVideoItemPos, this, &WgtVideoItem::placeChildren);
    connect(core, &QvCore::signalSetVideoItemHideFlag, this, [this](bool isHidden) {
        // A report that the window is hidden counts only if this widget is really out of sight or
        // its window is minimized; otherwise the bars would vanish from a visible picture.
        m_isMainWindowHidden = isHidden && (!isVisible() || window()->isMinimized());
        refreshBars();
    });
    if (!isLive()) { // only the playback shows the notice of a download
        // The folder is announced when the task is created, but needed later, when
        // showDownloadStatus opens the notice.
        connect(core, &QvCore::signalCreateDownloadTask, this,
                [this](const QString &, qulonglong, qulonglong, const QString &folder) { m_downloadFolder = folder; });
    }
    const QvDataCore *dataCore = QvDataCore::Instance();
    connect(dataCore, &QvDataCore::signalShowLatitudeStatusChanged, this, &WgtVideoItem::refresh);
    connect(dataCore, &QvDataCore::signalDeviceInfoStayStateusChanged, this, &WgtVideoItem::refresh);
    connect(dataCore, &QvDataCore::signalUpdateDeviceName, this, &WgtVideoItem::refresh);
    connect(dataCore, &QvDataCore::signalUpdateCoordinat, this, &WgtVideoItem::refresh);
    refresh();
}

WgtVideoItem::~WgtVideoItem()
{
    // Takes the play windows from the adapter while the surface still exists; as a child it is
    // deleted after this body has run.
    AttachAdapter(nullptr, m_videoMode);
}

void WgtVideoItem::AttachAdapter(std::shared_ptr<VideoCtrlAdapter> adapter, int videoMode)
{
    // Attaching the same adapter again does not stop it. For another one, m_videoMode must still
    // hold the old mode in this block, as it selects what is stopped and which windows are
    // withdrawn, so it is assigned afterwards.
    if (m_adapter && m_adapter != adapter) {
        // Its player must not go on drawing here.
        m_adapter->removeListener(this);
        if (isLive())
            m_adapter->stopPreview();
        else
            m_adapter->stopPlayback();
        m_adapter->setPlayWindows(m_videoMode, {});
    }
    m_adapter = std::move(adapter);
    m_videoMode = videoMode;
    if (!m_adapter)
        return;
    m_adapter->addListener(this);
    // An adapter that has started already needs windows now. Otherwise an existing surface is
    // handed on, and without one the creation waits for a request.
    if (m_surface || m_adapter->playState(m_videoMode).isStarted())
        providePlayWindows();
    // providePlayWindows refreshes only when it creates the surface, so the new adapter's state is
    // fetched here in any case.
    refresh();
}

void WgtVideoItem::setItemBarsEnabled(bool enabled)
{
    m_barsEnabled = enabled;
    refreshBars();
}

void WgtVideoItem::hideIdleTipText()
{
    m_showsIdleTip = false;
    refreshCover();
}

void WgtVideoItem::setCurrent(bool isCurrent)
{
    if (std::exchange(m_isCurrent, isCurrent) != isCurrent)
        update();
}

void WgtVideoItem::flashFrame()
{
    setHighlighted(true);
    // With this widget as its context, the timer is dropped if the widget is destroyed first.
    QTimer::singleShot(400, this, [this] { setHighlighted(false); });
}

void WgtVideoItem::setHighlighted(bool isHighlighted)
{
    m_isHighlighted = isHighlighted;
    update();
}

void WgtVideoItem::setHovered(bool isHovered)
{
    m_isHovered = isHovered;
    refreshBars();
    // In the playback window this signal shows and hides the playback bar of WgtVideoArea.
    emit signalHoverChange(isHovered);
}

void WgtVideoItem::requestPlayWindows(int mode, int)
{
    // Runs at once if the caller is in this widget's thread and is queued to it otherwise, since
    // widgets must not be touched from another thread. A request for the other mode is ignored.
    QMetaObject::invokeMethod(this, [this, mode] {
        if ((mode == VIDEO_MODE_LIVE) == isLive())
            providePlayWindows();
    });
}

void WgtVideoItem::preparePlayWindows(int mode, int)
{
    QMetaObject::invokeMethod(this, [this, mode] {
        // As in requestPlayWindows, but the creation of the window is left to runInSlice. The mode
        // is compared when the call reaches this thread, because the window may have been given
        // another one.
        if ((mode == VIDEO_MODE_LIVE) == isLive())
            runInSlice(this, [this] { providePlayWindows(); });
    });
}

void WgtVideoItem::providePlayWindows()
{
    // Created once and kept. Later calls merely hand the window over again, for instance after the
    // host has got another native window.
    if (!m_surface) {
        // In a stand-alone window other native widgets may lie above the picture, and move with this one.
        m_surface = new VideoSurface(this, isInGrid() ? parentWidget() : this);
        m_surface->setObjectName("wgt_Surface");
        // Keeps the surface below its sibling widgets, such as the cover and the bars.
        m_surface->lower();
        // The signal comes from the surface's showEvent, often in the middle of refresh. Queued,
        // it reaches the adapter after that refresh has finished.
        connect(m_surface, &VideoSurface::signalPlayWindowChange, this, &WgtVideoItem::providePlayWindows,
                Qt::QueuedConnection);
        // The surface starts hidden; refresh shows it if playing has started, and gives it its
        // place.
        refresh();
    }
    if (m_adapter)
        m_adapter->setPlayWindows(m_videoMode, {m_surface->playWindow(), m_surface->playWindow()});
}

void WgtVideoItem::updateDownloadVideoStatus(bool completed, QvStatus status, int)
{
    // Queued even within the same thread, so the adapter's call returns before the notice is
    // built.
    if (!completed && status == 0)
        QMetaObject::invokeMethod(this, &WgtVideoItem::showDownloadStatus, Qt::QueuedConnection);
}

void WgtVideoItem::showDownloadStatus()
{
    if (isLive() || !isVisible())
        return;
    if (!m_downloadStatus) {
        m_downloadStatus = new WgtVideoDownloadStatus(this);
        // This notice is not among the covers that placeChildren passes to the surface, so it
        // needs a native window of its own to lie above the picture.
        m_downloadStatus->setAttribute(Qt::WA_NativeWindow);
        placeChildren();
    }
    m_downloadStatus->setFolder(m_downloadFolder);
    m_downloadStatus->Show();
}

void WgtVideoItem::refreshLater()
{
    QMetaObject::invokeMethod(this, [this] { runInSlice(this, [this] { refresh(); }); });
}

void WgtVideoItem::refresh()
{
    // The former state is kept to tell a stall of the same stream from a change of device.
    const PlayState previous = std::exchange(m_state, m_adapter ? m_adapter->playState(m_videoMode) : PlayState());

    // The last frame stays during a stall, and while a playback moves to another position.
    const PLAY_STATUS_E status = m_state.controls.playStatus;
    const bool keepsPicture = m_state.deviceId == previous.deviceId && !m_state.isAwaitingUpload &&
                              (status == PLAY_STATUS_BUFFERING || status == PLAY_STATUS_RETRYING ||
                               (status == PLAY_STATUS_LOADING && !isLive()));
    // A picture that was there survives buffering: playing, then buffering on the same device
    // keeps it, while a change of device brings the cover back. A live stream that is loading
    // loses its picture; a playback that is loading keeps it.
    m_hasPicture = status == PLAY_STATUS_PLAYING || status == PLAY_STATUS_PAUSED || (m_hasPicture && keepsPicture);
    if (!m_hasPicture)
        m_zoom = 1;
    else if (m_state.controls.quality != previous.controls.quality)
        endSecondFamilyZoom();

    // The order matters: refreshBars ends in placeChildren, which reads which of the children are
    // hidden, so the cover and the note must have been settled before.
    if (m_surface)
        m_surface->setVisible(m_state.isStarted());
    refreshCover();
    refreshBars();
}

void WgtVideoItem::refreshCover()
{
    const PLAY_STATUS_E status = m_state.controls.playStatus;
    // Waiting for the upload takes precedence over the play status. The same text serves the cover
    // and the note.
    const QString waitText = m_state.isAwaitingUpload          ? tr("Waiting until the cloud has this recording…")
                             : status == PLAY_STATUS_RETRYING  ? tr("Reconnecting…")
                             : status == PLAY_STATUS_BUFFERING ? tr("Buffering…")
                                                               : tr("Loading…");
    switch (status) {
    case PLAY_STATUS_STOPPED:
        m_cover->setPage(VideoCover::Idle,
                         m_showsIdleTip && isLive() ? tr("Double-click a device or drag it here") : QString());
        break;
    case PLAY_STATUS_FAILED:
        m_cover->setPage(VideoCover::Error, GlobalObj::Instance()->GetPlayErrorText(m_state.errorCode),
                         isLive() || m_windowIndex >= 0);
        break;
    case PLAY_STATUS_FINISHED:
        m_cover->setPage(VideoCover::Finished, tr("Playback has ended"));
        break;
    default:
        m_cover->setPage(VideoCover::Loading, waitText);
    }
    m_cover->setVisible(!m_hasPicture);
    m_stallNote->setText(waitText);
    // With a picture kept, the remaining states are the waiting ones, so the note lies on the last
    // frame instead of a cover hiding it.
    m_stallNote->setVisible(m_hasPicture && status != PLAY_STATUS_PLAYING && status != PLAY_STATUS_PAUSED);
}

void WgtVideoItem::refreshBars()
{
    const QvDataCore *dataCore = QvDataCore::Instance();
    // Bars need a started stream; the idle window shows its cover alone.
    const bool mayShow = m_barsEnabled && m_state.isStarted() && !m_isMainWindowHidden;
    const bool isWanted = m_isHovered || dataCore->IsDeviceInfoStay();
    // Without a picture, only the name tells which device is loading or has failed.
    const bool isTopWanted = isWanted || !m_hasPicture;
    const DeviceFacts device = mayShow ? deviceFacts(m_state.deviceId) : DeviceFacts();
    const PlayControlState &controls = m_state.controls;

    VideoInfoBar::Content top;
    if (isTopWanted) {
        // A device without a known name is shown by its id.
        top.text = device.name.isEmpty() ? m_state.deviceId : device.name;
        if (m_hasPicture && isLive())
            top.quality = GlobalObj::Instance()->GetVideoQualityName(controls.quality);
        // The position is shown on the device's clock, and left out until there is one.
        if (m_hasPicture && !isLive() && m_state.position > 0) {
            const auto time = DeviceMgr::Instance()->GetDevice(m_state.deviceId)->clockTime(m_state.position);
            top.text += "   " + time.toString(Gorrin::timeFormat);
        }
        top.isSounding = m_hasPicture && !controls.mute;
    }
    // A recording is shown even if the window is not hovered. The text is then empty, from which
    // placeChildren knows that the bar can be narrow.
    if (controls.recording)
        top.recordSeconds = m_state.recordSeconds;
    m_topBar->setContent(top);
    m_topBar->setVisible(mayShow && (isTopWanted || controls.recording));

    VideoInfoBar::Content bottom;
    bottom.text = tr("Latitude %1, longitude %2").arg(device.latitude, 0, 'f', 5).arg(device.longitude, 0, 'f', 5);
    m_bottomBar->setContent(bottom);
    m_bottomBar->setVisible(mayShow && isWanted && m_hasPicture && isLive() && hasPosition(device) &&
                            dataCore->IsShowLatitude());
    // The bars may have appeared or gone, and the region left free above the picture must follow.
    placeChildren();
}

QRect WgtVideoItem::pictureRect() const
{
    // In the grid, 2 pixels on each side are left for the frame: a window of 400 x 300 has a
    // picture of 396 x 296.
    return isInGrid() ? rect().adjusted(frameWidth, frameWidth, -frameWidth, -frameWidth) : rect();
}

// The own family's player stretches its frames over the surface; the second family's adds the black margins itself.
QRect WgtVideoItem::surfaceRect() const
{
    const QRect picture = pictureRect();
    // Until the frame size is known, the surface fills the whole picture. A frame of 1920 x 1080
    // in a picture of 400 x 300 gives a centred surface of 400 x 225, and the black that
    // paintEvent draws shows above and below it.
    if (m_state.frameSize.isEmpty())
        return picture;
    return QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter,
                               m_state.frameSize.scaled(picture.size(), Qt::KeepAspectRatio), picture);
}

void WgtVideoItem::placeChildren()
{
    const QRect picture = pictureRect();
    const int barHeight = picture.height() < 150 ? 20 : 28;
    m_cover->setGeometry(picture);
    m_topBar->setGeometry(picture.x(), picture.y(), picture.width(), barHeight);
    // The height has to be set first, as recordingWidth measures the bar at its present height.
    if (m_topBar->content().text.isEmpty()) // a recording's sign needs no more room
        m_topBar->resize(m_topBar->recordingWidth(), barHeight);
    // QRect::bottom() is the last row inside, hence the + 1: for y = 2 and a height of 296 it is
    // 297, and a bar of 28 starts at 270.
    m_bottomBar->setGeometry(picture.x(), picture.bottom() + 1 - barHeight, picture.width(), barHeight);
    // isHidden() tells what was asked for this child, even while the window itself is not shown;
    // isVisible() would be false for every child then.
    m_cover->setTopInset(m_topBar->isHidden() ? 0 : barHeight);
    if (!m_stallNote->isHidden()) {
        m_stallNote->adjustSize();
        m_stallNote->move(picture.center() - m_stallNote->rect().center());
    }
    if (m_downloadStatus)
        m_downloadStatus->move((width() - m_downloadStatus->width()) / 2, picture.y() + 2 * barHeight);

    if (!m_surface)
        return;
    // The region and the surface's rectangle are both in this widget's coordinates; VideoSurface
    // translates them to its host. This comes last, once the covers have their final geometry.
    QRegion covers;
    for (const QWidget *cover : std::initializer_list<const QWidget *>{m_cover, m_topBar, m_bottomBar, m_stallNote}) {
        if (!cover->isHidden())
            covers += cover->geometry();
    }
    m_surface->place(surfaceRect(), covers);
}

void WgtVideoItem::showEvent(QShowEvent *)
{
    // Whatever was reported last, the main window can be seen.
    m_isMainWindowHidden = false;
    refresh();
}

void WgtVideoItem::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    if (m_isHighlighted || m_isCurrent) {
        // The whole widget is filled and the picture is painted over it, so what remains is a
        // frame 2 pixels wide. White, the highlight, goes before the accent colour of the current
        // window.
        painter.fillRect(rect(), m_isHighlighted ? QColor(Qt::white) : QColor(wall::accent));
    } else {
        painter.fillRect(rect(), QColor(wall::background));
        // One pixel larger than the picture on each side, this leaves an outer pixel of background
        // and an inner one of frame colour. Outside the grid the black below covers both.
        painter.fillRect(pictureRect().adjusted(-1, -1, 1, 1), QColor(wall::frame));
    }
    painter.fillRect(pictureRect(), Qt::black);
}

void WgtVideoItem::retry()
{
    VideoManager *manager = VideoManager::Instance();
    // A new start would end the recording and mute the window.
    if (isLive() && (m_state.controls.recording || !m_state.controls.mute))
        m_adapter->startAgain();
    else if (isInGrid())
        manager->requestPreview(m_state.deviceId, m_windowIndex);
    else if (isLive())
        m_adapter->startPreview(m_state.deviceId);
    else
        emit manager->signalRetryPlayback();
}
