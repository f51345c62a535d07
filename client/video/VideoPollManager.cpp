/*
 * Shows a plan's devices on the wall page by page, moving on when a timer runs out. showPage
 * begins each switch: it stops the wall, then fillPage attaches and starts the page's devices. The
 * windows' status signals lead through checkSwitch to finishSwitch, which restarts the page timer
 * if there is more to show. m_switchLimit marks a switch as running and ends it if the players
 * take too long. The wall's signals may call back into this class in the middle of a method, so
 * state is set before the calls that can cause them.
 */
#include "VideoPollManager.h"

#include "core/QvDataCore.h"
#include "core/queue/Commands.h"
#include "core/queue/UsageRecording.h"
#include "globals/GlobalObj.h"
#include "globals/UsageEvents.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/controllers/PlayEnvironment.h"
#include "video/layouts/ScreenSplitMgr.h"

namespace {

// Stands for the number of shown devices while another page replaces them: a change of the layout adds none to the old
// page.
constexpr int replacedPage = g_wallWindowCount;

// Read from the wall each time, since the user may change the layout during a plan.
int pageSize()
{
    return VideoManager::Instance()->getScreenSplitMgr()->currentLayout().windowCount();
}

} // namespace

VideoPollManager::VideoPollManager()
{
    m_pageTimer.setSingleShot(true);
    m_switchLimit.setSingleShot(true);
    connect(&m_pageTimer, &QTimer::timeout, this, &VideoPollManager::showNextPage);
    connect(&m_switchLimit, &QTimer::timeout, this, &VideoPollManager::finishSwitch);
}

void VideoPollManager::startDevicePoll(const QVector<QString> &deviceIds, int intervalSeconds, const QString &pollId)
{
    if (deviceIds.isEmpty())
        return;
    VideoManager *manager = VideoManager::Instance();
    connect(manager, &VideoManager::signalWindowStatusChange, this, &VideoPollManager::checkSwitch,
            Qt::UniqueConnection);
    connect(manager, &VideoManager::signalSplitScreenModeChange, this, &VideoPollManager::onLayoutChange,
            Qt::UniqueConnection);

    // Before the layout changes, which would bring back the devices of hidden windows.
    m_state = Stopped;
    manager->stopAllPreview();
    m_formerLayout = manager->splitScreenMode();
    m_planLayout = GlobalObj::Instance()->GetSplitModeForDevices(deviceIds.size());
    manager->setSplitScreenMode(m_planLayout);

    m_plan = RequestGuard(this, m_plans);
    m_pollingId = pollId;
    m_deviceIds = deviceIds;
    setInterval(intervalSeconds);
    // Set only after the wall is prepared, so that a layout signal from the steps above finds no
    // plan to fill, but before showPage, because fillPage starts nothing unless isPolling is true.
    m_state = Running;
    showPage(0);
}

void VideoPollManager::setInterval(int seconds)
{
    // Zero and negative values give the default. The cap of one day keeps the product below, at
    // most 86400 * 1000, within an int.
    seconds = seconds > 0 ? std::min(seconds, 24 * 3600) : defaultPollSeconds;
    emit signalUpadtePollTimeInterval(seconds);
    m_pageTimer.setInterval(seconds * 1000);
}

void VideoPollManager::changePlan(const QVector<QString> &deviceIds, const QString &pollId)
{
    if (!isPolling() || deviceIds.isEmpty())
        return;
    const QVector<QString> shown = m_deviceIds.mid(m_firstShown, m_shownCount);
    const bool keepsShown = std::all_of(shown.begin(), shown.end(), [&](auto &id) { return deviceIds.contains(id); });
    m_pollingId = pollId;
    m_deviceIds = deviceIds;
    if (keepsShown) { // in its place, whatever the new order
        for (const QString &id : shown)
            m_deviceIds.removeOne(id);
        // With C and D shown from place 2, a new order D, A, C, B, E leaves A, B, E and becomes A,
        // B, C, D, E. If only A were left, the place would shrink to 1.
        m_firstShown = std::min(m_firstShown, m_deviceIds.size());
        m_deviceIds = m_deviceIds.mid(0, m_firstShown) + shown + m_deviceIds.mid(m_firstShown);
    }

    VideoManager *const manager = VideoManager::Instance();
    const int layout = GlobalObj::Instance()->GetSplitModeForDevices(deviceIds.size());
    // A layout that the user has chosen during the plan is kept.
    const bool needsLayout = layout != m_planLayout && manager->splitScreenMode() == m_planLayout;
    if (needsLayout) {
        m_planLayout = layout;
        m_shownCount = replacedPage;
        manager->setSplitScreenMode(layout);
    }
    if (needsLayout || !keepsShown)
        showPage(0);
    else if (!isSwitching() && m_pageTimer.isActive() == showsAllDevices())
        finishSwitch();
}

void VideoPollManager::pausePoll()
{
    if (!isPolling())
        return;
    m_state = Paused;
    // A switch under way still runs to its end; finishSwitch then leaves the timer off because of
    // the state.
    m_pageTimer.stop();
}

void VideoPollManager::resumePoll()
{
    if (!isPolling())
        return;
    m_state = Running;
    if (!isSwitching() && !showsAllDevices())
        m_pageTimer.start();
}

void VideoPollManager::stopPoll()
{
    const bool wasPolling = isPolling();
    const bool wasSwitching = isSwitching();
    m_plans.cancel();
    m_pollingId.clear();
    m_pageTimer.stop();
    m_switchLimit.stop();
    // Before the wall is touched below, so that its signals find no plan and start no devices.
    m_state = Stopped;
    m_deviceIds.clear();

    VideoManager *manager = VideoManager::Instance();
    manager->stopAllPreview();
    if (wasPolling && manager->splitScreenMode() == m_planLayout) // else the user has chosen another one meanwhile
        manager->setSplitScreenMode(m_formerLayout);
    manager->setCurVideoIndex(0);
    // showPage has announced the switch with false and its timer is stopped, so the matching true
    // has to come from here.
    if (wasSwitching)
        emit signalUpdatePollState(true);
}

void VideoPollManager::onUpdatePollInterval(POLL_TIME_E interval)
{
    if (g_pollIntervals.contains(interval))
        m_pageTimer.setInterval(g_pollIntervals[interval]);
}

void VideoPollManager::showNextPage()
{
    // After a change from 9 windows to 4, m_shownCount is still 9 but 4 devices are visible. The
    // smaller number makes the next page begin 4 further on, so none is skipped.
    const int next = m_firstShown + std::min(m_shownCount, pageSize());
    if (isPolling())
        showPage(next < m_deviceIds.size() ? next : 0);
}

void VideoPollManager::showPreviousPage()
{
    const int size = pageSize();
    // Going back from the first page leads to the last: 10 devices in 4 windows give (10 - 1) / 4
    // * 4 = 8.
    if (isPolling())
        showPage(m_firstShown > 0 ? std::max(0, m_firstShown - size) : (m_deviceIds.size() - 1) / size * size);
}

void VideoPollManager::showPage(int firstDevice)
{
    m_pageTimer.stop();
    m_switchLimit.start(playEnvironment().pollSwitchLimit);
    emit signalUpdatePollState(false);
    m_shownCount = replacedPage;
    VideoManager::Instance()->stopAllPreview();
    m_firstShown = firstDevice;
    m_shownCount = 0;
    fillPage();
}

// Starts the devices for which the layout has windows that are not used yet.
void VideoPollManager::fillPage()
{
    VideoManager *manager = VideoManager::Instance();
    const QVector<QString> page = m_deviceIds.mid(m_firstShown, pageSize());
    // The count rises before the loop, so a nested call does not start the same windows again.
    // When 4 windows become 9 with 12 devices on the first page, it goes from 4 to 9 and windows 4
    // to 8 are started. A smaller layout leaves it unchanged.
    const int firstWindow = std::exchange(m_shownCount, std::max(m_shownCount, page.size()));
    for (int window = firstWindow; window < page.size() && isPolling(); ++window) {
        if (manager->attachDevice(page[window], window) == -1)
            return stopPoll();
        manager->restartPreview(window);
        QvDataCore::Instance()->PushContext(commands::generalStorePreviewScene(page[window], window), false);
        RecordEventAspect::Before(g_usageEvents.pc_inspect_history, 0, page[window]);
    }
}

void VideoPollManager::checkSwitch()
{
    if (!isSwitching())
        return;
    for (int window = 0; window < m_shownCount; ++window) {
        const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(window);
        const PLAY_STATUS_E status = adapter->playState(VIDEO_MODE_LIVE).controls.playStatus;
        // A window that has failed does not hold up the switch. One that keeps retrying does,
        // until m_switchLimit runs out.
        if (status == PLAY_STATUS_LOADING || status == PLAY_STATUS_RETRYING || status == PLAY_STATUS_BUFFERING)
            return;
    }
    finishSwitch();
}

void VideoPollManager::finishSwitch()
{
    m_switchLimit.stop();
    if (m_state == Running && !showsAllDevices())
        m_pageTimer.start();
    else
        m_pageTimer.stop();
    emit signalUpdatePollState(true);
    if (isPolling() && showsAllDevices())
        emit signalFibiddenPoll();
}

// A plan that fitted on one page has to start switching when the layout becomes too small for it, and to stop when it
// fits again.
void VideoPollManager::onLayoutChange()
{
    if (isPolling())
        fillPage();
    // With 4 devices in 4 windows the timer is off. A change to 1 window makes showsAllDevices
    // false, and finishSwitch starts the timer; the change back stops it again.
    if (isPolling() && !isSwitching() && m_shownCount == m_deviceIds.size() &&
        m_pageTimer.isActive() == showsAllDevices())
        finishSwitch();
}

bool VideoPollManager::showsAllDevices() const
{
    return std::min(m_shownCount, pageSize()) == m_deviceIds.size();
}
