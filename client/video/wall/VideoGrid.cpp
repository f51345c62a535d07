/*
 * Creates all window items once and afterwards only places, shows or hides them. VideoManager
 * holds the current layout and window: clicks, drops and swaps go to it, and its signals come back
 * to applyLayout and markCurrent. Layout changes, double-clicks and resizes all end in arrange(),
 * which runs place() for every index, at once or in a later slice.
 */
#include "VideoGrid.h"

#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/layouts/ScreenSplitMgr.h"
#include "video/wall/SlicedWork.h"
#include "video/wall/WallStyle.h"
#include "video/wall/WgtVideoItem.h"

#include <QDeadlineTimer>
#include <QPainter>

namespace {

constexpr std::chrono::milliseconds firstStep{10};

} // namespace

VideoGrid::VideoGrid(QWidget *parent) : QWidget(parent)
{
    VideoManager *manager = VideoManager::Instance();
    for (int index = 0; index < g_wallWindowCount; ++index) {
        auto *item = new WgtVideoItem(this, index, VIDEO_MODE_LIVE);
        item->setObjectName(QStringLiteral("wgt_Video%1").arg(index));
        item->AttachAdapter(manager->getVideoCtrlAdapter(index), VIDEO_MODE_LIVE);
        connect(item, &WgtVideoItem::signalClicked, manager, &VideoManager::setCurVideoIndex);
        connect(item, &WgtVideoItem::signalDoubleClicked, this, &VideoGrid::toggleAlone);
        connect(item, &WgtVideoItem::signalShowVideoFeature, this, &VideoGrid::signalShowVideoFeature);
        // Queued, so that the drag is over before a question is asked.
        connect(item, &WgtVideoItem::signalStartPreview, manager, &VideoManager::dropDevice, Qt::QueuedConnection);
        connect(item, &WgtVideoItem::signalSwap, manager, &VideoManager::swapWindows, Qt::QueuedConnection);
        m_items.push_back(item);
    }

    connect(manager, &VideoManager::signalSplitScreenModeChange, this, &VideoGrid::applyLayout);
    connect(manager, &VideoManager::signalCurVideoIndexChange, this, &VideoGrid::markCurrent);
    connect(manager, &VideoManager::signalDeviceAlreadyPlaying, this,
            [this](int index) { m_items.at(index)->flashFrame(); });
    // The signals report only changes, so the initial state is fetched here.
    applyLayout();
    markCurrent();

    // Videos need native windows here and in all ancestors. Making those takes a while, so the first video had better
    // find them.
    runInSlice(this, [this] { winId(); });
}

void VideoGrid::applyLayout()
{
    m_layout = VideoManager::Instance()->getScreenSplitMgr()->currentLayout();
    // A new layout always ends the view of a single window.
    m_shownAlone.reset();
    arrange();
}

void VideoGrid::markCurrent()
{
    const int current = VideoManager::Instance()->curVideoIndex();
    for (WgtVideoItem *item : m_items)
        item->setCurrent(item->windowIndex() == current);
    // Otherwise the new current window would stay hidden behind the one shown alone.
    if (m_shownAlone && m_shownAlone != current)
        applyLayout();
}

void VideoGrid::toggleAlone(int index)
{
    // While one window is shown alone, a double-click returns to the layout whatever its index.
    m_shownAlone = m_shownAlone ? std::nullopt : std::optional(index);
    arrange();
}

// In steps, since it takes a while to lay out 64 windows.
void VideoGrid::arrange()
{
    const QDeadlineTimer end(firstStep, Qt::PreciseTimer);
    // Layouts fill the lowest indexes first, so the visible windows are the first to be placed
    // within the time limit.
    for (int index = 0; index < g_wallWindowCount; ++index) {
        if (!end.hasExpired())
            place(index);
        else
            runInSlice(m_items[index], [=] { place(index); });
    }
}

void VideoGrid::place(int index)
{
    // A layout of 4 windows shows 0 to 3 and hides the rest. The cells are read only for an index
    // below windowCount(), or not at all while one window is alone.
    const bool isShown = m_shownAlone ? index == m_shownAlone : index < m_layout.windowCount();
    if (isShown)
        m_items[index]->setGeometry(m_shownAlone ? rect() : m_layout.geometry(m_layout.cells[index], rect(), 0));
    // Comes after the geometry, so that a window does not appear at its old place first.
    m_items[index]->setVisible(isShown);
}

void VideoGrid::paintEvent(QPaintEvent *)
{
    QPainter(this).fillRect(rect(), QColor(wall::background));
}
