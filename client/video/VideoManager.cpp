/*
 * Manages the windows of the video wall, one adapter for each, and decides which device goes to
 * which window. A request passes the permission check and the choice of a window, then the adapter
 * gets the device, and the stream starts as a separate step, through the preview queue or directly
 * during a polling plan. Playback uses window 0 only, beside the live state of the same window.
 * There are no windows before initAdapters, and shutDown has to stop the players while the
 * singletons that they use still exist.
 */
#include "VideoManager.h"

#include "cloudapi/facade/TokenStore.h"
#include "core/QvCore.h"
#include "records/DeviceFactoryType.h"
#include "video/VideoPollManager.h"
#include "video/adapters/CommandQueue.h"
#include "video/adapters/DeviceFacts.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/controllers/PlayEnvironment.h"
#include "video/layouts/ScreenSplitMgr.h"
#include "video/manager/AutomaticQuality.h"
#include "video/manager/ViewPermission.h"
#include "video/manager/WallReports.h"

#include <Pennock/Pennock.h>
#include <Tervain/Logger.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTimer>

namespace {

constexpr int heartbeatSeconds = 20;
constexpr int playbackWindow = 0;

bool isPolling()
{
    return VideoPollManager::Instance()->isPolling();
}

} // namespace

VideoManager::VideoManager()
    : m_screenSplitMgr(new ScreenSplitMgr(this))
    , m_automaticQuality(new AutomaticQuality(this))
    , m_reports(new WallReports(this, m_automaticQuality))
    , m_heartbeat(new QTimer(this))
{
    registerVideoTypes();
    connect(m_heartbeat, &QTimer::timeout, this, &VideoManager::onHeartbeat);

    // Others emit this signal too. Being connected first, the manager is up to date when the widgets hear it.
    connect(this, &VideoManager::signalSplitScreenModeChange, this, &VideoManager::applyLayout);
    // A device that is asked for again only makes its window the current one.
    connect(this, &VideoManager::signalDeviceAlreadyPlaying, this, &VideoManager::setCurVideoIndex);

    QvCore *core = QvCore::Instance();
    connect(this, &VideoManager::signalAuthMessBoxOrg, core, &QvCore::signalAuthMessBox_org);
    connect(this, &VideoManager::signalAuthMessBoxOrgWait, core, &QvCore::signalAuthMessBox_orgWait);
    connect(this, &VideoManager::signalAuthMessBoxEmail, core, &QvCore::signalAuthMessBox_email);
}

VideoManager::~VideoManager()
{
    // The adapters are handed out as shared pointers and may outlive the manager, so they must not
    // keep its listener.
    for (const auto &adapter : m_adapters)
        adapter->removeListener(m_reports);
}

// Creates the windows once; a further call finds them and returns, so the heartbeat and the exit
// handlers are not set up twice.
void VideoManager::initAdapters()
{
    if (!m_adapters.empty())
        return;
    for (int index = 0; index < g_wallWindowCount; ++index) {
        m_adapters.push_back(std::make_shared<VideoCtrlAdapter>(index));
        m_adapters.back()->addListener(m_reports);
    }
    // The running timer also tells shutDown that there is still something to stop.
    m_heartbeat->start(playEnvironment().heartbeatInterval);
    connect(qApp, &QCoreApplication::aboutToQuit, this, &VideoManager::shutDown);
    // Also without an event loop, the players must be gone before the singletons that they use.
    qAddPostRoutine([] { Instance()->shutDown(); });
}

// Called by aboutToQuit and by the post routine. The first call stops the heartbeat, and the next
// one sees that and returns.
void VideoManager::shutDown()
{
    if (!m_heartbeat->isActive())
        return;
    m_heartbeat->stop();
    for (const auto &adapter : m_adapters)
        adapter->shutDown();
    // Waits only after all adapters have been told to shut down, so that one limit of three
    // seconds covers them together.
    if (!CommandQueue::joinClosed(std::chrono::seconds(3)))
        Log::warn("VideoManager::shutDown", "a player did not stop in time");
}

// Gives null for an index outside the wall, and for every index before initAdapters. Callers rely
// on this instead of checking the range themselves.
std::shared_ptr<VideoCtrlAdapter> VideoManager::getVideoCtrlAdapter(int index) const
{
    return index >= 0 && index < int(m_adapters.size()) ? m_adapters[index] : nullptr;
}

void VideoManager::expectPlay()
{
    constexpr int pause = 1000;
    static QElapsedTimer lastTime; // the pointer moves all the time
    // The first call finds the timer invalid and passes. After that, calls at 400 and 1100 ms give
    // one more preparation, at 1100 ms.
    if (lastTime.isValid() && !lastTime.hasExpired(pause))
        return;
    lastTime.start();
    playEnvironment().service->prepareConnections();
}

// Accepts windows that the layout hides, since the limit is the whole wall. An unchanged index
// emits nothing.
void VideoManager::setCurVideoIndex(int index)
{
    if (index < 0 || index >= g_wallWindowCount || index == m_curVideoIndex)
        return;
    const int previous = m_curVideoIndex.exchange(index);
    // A movement or talk begun in the former window must not go on when the controls belong to
    // another one.
    if (const auto adapter = getVideoCtrlAdapter(previous))
        adapter->endInteraction();
    emit signalCurVideoIndexChange(previous, index);
}

void VideoManager::setVideoMode(VIDEO_MODE mode)
{
    // Comes before the comparison, so waiting playback requests are dropped even if the mode stays
    // the same.
    m_playbackRequests.cancel();
    if (m_videoMode.exchange(mode) == mode)
        return;
    if (const auto adapter = getVideoCtrlAdapter(m_curVideoIndex); adapter && mode != VIDEO_MODE_LIVE)
        adapter->endInteraction();
    for (const auto &adapter : m_adapters)
        adapter->setShownMode(mode);
    // The playback may go on for a while behind the live view, where nobody sees that it is being recorded.
    if (const auto adapter = getVideoCtrlAdapter(playbackWindow); adapter && mode == VIDEO_MODE_LIVE)
        adapter->stopRecord(VIDEO_MODE_PLAYBACK);
    emit signalVideoModeChange(mode);
}

void VideoManager::setSplitScreenMode(int mode)
{
    m_splitScreenMode = mode;
    // applyLayout is connected to this signal, so the new layout needs no call of its own here.
    emit signalSplitScreenModeChange(mode);
}

// Windows that the layout hides keep their device and their saved row, but not their stream.
void VideoManager::applyLayout(int mode)
{
    m_screenSplitMgr->SetSplitMode(mode);
    // The new count is stored before the loop, because the code below compares both. From four
    // windows to one, windows 1 to 3 lose their stream; back at four, the same three are requested
    // again.
    const int shownBefore = std::exchange(m_shownWindowCount, m_screenSplitMgr->currentLayout().windowCount());
    for (int index = 0; index < int(m_adapters.size()); ++index) {
        const PlayState state = m_adapters[index]->playState(VIDEO_MODE_LIVE);
        // Attaching the same device again leaves it in the window without its stream.
        if (index >= m_shownWindowCount && state.isStarted())
            m_adapters[index]->attachDevice(state.deviceId);
        else if (index >= shownBefore && index < m_shownWindowCount && !state.isStarted() && !state.deviceId.isEmpty())
            requestPreview(state.deviceId, index);
    }
    // The current window must be one that the operator can see.
    if (m_curVideoIndex >= m_shownWindowCount)
        setCurVideoIndex(0);
}

// Names the live device of a window even when its stream is stopped or has failed. Empty for a
// free window and for one that does not exist.
QString VideoManager::heldDevice(int index) const
{
    const auto adapter = getVideoCtrlAdapter(index);
    return adapter ? adapter->playState(VIDEO_MODE_LIVE).deviceId : QString();
}

// The first free window after the current one, or else the current one itself. That stays as it is while it records,
// unless all windows do.
int VideoManager::chooseWindow() const
{
    // Ordered from the smallest loss to the greatest, as the values are compared with each other
    // below. A new entry has to be put in its proper place.
    enum Loss { Nothing, CurrentView, FailedView, View, Recording };
    const auto lossOf = [this](int index) {
        const auto adapter = getVideoCtrlAdapter(index);
        const PlayState state = adapter ? adapter->playState(VIDEO_MODE_LIVE) : PlayState();
        // Recording is tested before the current window, which therefore loses its preference
        // while it records.
        return state.deviceId.isEmpty()   ? Nothing
               : state.controls.recording ? Recording
               : index == m_curVideoIndex ? CurrentView
               : state.isRunning()        ? View
                                          : FailedView;
    };
    int chosen = m_curVideoIndex;
    // Goes once around the shown windows, and the first of equals wins. If window 1 of four is
    // current and records, 2 and 0 play and 3 has failed, the choice moves from 1 to 2 and then to
    // 3.
    for (int step = 1; step < m_shownWindowCount; ++step) {
        const int index = (m_curVideoIndex + step) % m_shownWindowCount;
        if (lossOf(index) < lossOf(chosen))
            chosen = index;
    }
    return chosen;
}

// Tells whether a live picture would remain if the next device took the window that chooseWindow
// gives now.
bool VideoManager::playsBesideNext() const
{
    const int next = chooseWindow();
    return std::any_of(m_adapters.begin(), m_adapters.end(), [=](auto &adapter) {
        return adapter->getWindowIndex() != next && adapter->isPlaying(VIDEO_MODE_LIVE);
    });
}

// Puts the device into a window without starting its stream; restartPreview does that. An index of
// -1 lets chooseWindow decide, and a result of -1 means that viewing is not permitted or the
// window does not exist.
int VideoManager::attachDevice(const QString &deviceId, int index)
{
    if (!checkViewPermission())
        return -1;
    const int window = index == -1 ? chooseWindow() : index;
    const auto adapter = getVideoCtrlAdapter(window);
    if (!adapter)
        return -1;
    checkTryToView();
    // Has to come before the window gets its new device, because it reads the old one from there.
    exchangeWithHiddenWindow(deviceId, window);
    adapter->attachDevice(deviceId);
    // A window that the caller named does not become the current one.
    if (index == -1)
        setCurVideoIndex(window);
    return window;
}

// The hidden window that holds the device gets the one that it replaces, so that a larger layout shows both again.
void VideoManager::exchangeWithHiddenWindow(const QString &deviceId, int window)
{
    QString replaced = heldDevice(window);
    // The window keeps its device, so there is nothing to exchange.
    if (replaced == deviceId)
        return;
    for (int hidden = m_shownWindowCount; hidden < int(m_adapters.size()); ++hidden) {
        if (hidden == window || heldDevice(hidden) != deviceId)
            continue;
        // Also deletes the saved row of the hidden window, outside a polling plan, before a new
        // one is written below.
        stopPreview(hidden);
        // The exchange empties the name, so that only the first hidden window found receives the
        // replaced device. Further ones are just stopped.
        if (const QString device = std::exchange(replaced, {}); !device.isEmpty()) {
            m_adapters[hidden]->attachDevice(device);
            QvCore::Instance()->InsertPlayDeviceInfo(device, hidden);
        }
    }
}

void VideoManager::setWindowDevice(const QString &deviceId, int mode, int index)
{
    // A playback gets its device when it starts.
    const auto adapter = getVideoCtrlAdapter(resolve(index));
    if (adapter && mode == VIDEO_MODE_LIVE)
        adapter->attachDevice(deviceId);
}

// Starts the stream of the device that the window already holds, so the device must be attached
// first.
void VideoManager::restartPreview(int index)
{
    // The request may have waited in the preview queue while the layout shrank or the trial ended.
    index = resolve(index);
    const QString deviceId = heldDevice(index);
    // An index outside the wall has an empty device name and ends the test before m_adapters is
    // accessed.
    if (!deviceId.isEmpty() && index < m_shownWindowCount && mayView())
        m_adapters[index]->startPreview(deviceId);
}

void VideoManager::stopPreview(int index)
{
    index = resolve(index);
    const auto adapter = getVideoCtrlAdapter(index);
    if (!adapter)
        return;
    adapter->stopPreview();
    if (index == m_curVideoIndex)
        emit signalVideoInfoChange();
    if (!isPolling()) // the saved rows are those of the wall before the plan
        Pennock::Instance()->DeletePlayDeviceInfo(index, qv::GetCurUserId());
}

void VideoManager::restartFailedPreviews()
{
    for (const auto &adapter : m_adapters)
        adapter->startAgainAfterFailures();
}

// Goes to the adapters directly and not through stopPreview, so the saved rows are not deleted
// here.
void VideoManager::stopAllPreview()
{
    for (const auto &adapter : m_adapters)
        adapter->stopPreview();
    emit signalVideoInfoChange();
    // The layout on screen may come from another sender of this signal. This goes back to the one
    // last set through setSplitScreenMode.
    emit signalSplitScreenModeChange(m_splitScreenMode);
}

// Leaves windowIndex unchanged if no window holds the device, and gives the last one if several
// do.
void VideoManager::stopPreviewOfDevice(const QString &deviceId, int &windowIndex)
{
    for (int index = 0; index < int(m_adapters.size()); ++index) {
        // Free windows have an empty name too, so an empty deviceId must not match them.
        if (!deviceId.isEmpty() && heldDevice(index) == deviceId) {
            m_adapters[index]->stopPreview();
            windowIndex = index;
        }
    }
}

// More than a question: a window that plays the device is announced and becomes the current one,
// while a shown window whose stream has failed is stopped, so that the caller can place the device
// anew. A hidden window keeps the device for the exchange in attachDevice. The first window that
// holds the device decides the result.
bool VideoManager::isAlreadyPlaying(const QString &deviceId)
{
    for (int index = 0; index < int(m_adapters.size()); ++index) {
        if (deviceId.isEmpty() || heldDevice(index) != deviceId)
            continue;
        const bool isRunning = m_adapters[index]->isPlaying(VIDEO_MODE_LIVE);
        if (isRunning)
            emit signalDeviceAlreadyPlaying(index);
        else if (index < m_shownWindowCount)
            stopPreview(index);
        return isRunning;
    }
    return false;
}

// Looks at the playback of window 0 as well as at the live devices of all windows.
bool VideoManager::isDevicePlaying(const QString &deviceId) const
{
    if (deviceId.isEmpty() || m_adapters.empty())
        return false;
    return m_adapters[playbackWindow]->getDeviceId(VIDEO_MODE_PLAYBACK) == deviceId ||
           std::any_of(m_adapters.begin(), m_adapters.end(),
                       [&](auto &adapter) { return adapter->getDeviceId(VIDEO_MODE_LIVE) == deviceId; });
}

int VideoManager::playingWindowCount() const
{
    return int(std::count_if(m_adapters.begin(), m_adapters.end(),
                             [](auto &adapter) { return adapter->isPlaying(VIDEO_MODE_LIVE); }));
}

bool VideoManager::isRecording() const
{
    return std::any_of(m_adapters.begin(), m_adapters.end(), [](auto &adapter) {
        return adapter->isRecording(VIDEO_MODE_LIVE) || adapter->isRecording(VIDEO_MODE_PLAYBACK);
    });
}

// In live view the current window counts, otherwise the playback window; -1 without an adapter.
int VideoManager::currentDeviceFactoryType() const
{
    const VIDEO_MODE mode = m_videoMode;
    const auto adapter = getVideoCtrlAdapter(mode == VIDEO_MODE_LIVE ? curVideoIndex() : playbackWindow);
    return adapter ? adapter->deviceFactoryType(mode) : -1;
}

void VideoManager::requestPreview(const QString &deviceId, int index)
{
    // The main window stops whatever comes through its queue during a polling plan.
    if (!isPolling())
        emit signalRetryPreview(deviceId, index);
    else if (attachDevice(deviceId, index) != -1)
        restartPreview(index);
}

void VideoManager::dropDevice(const QString &deviceId, const QString &deviceName, int index)
{
    if (deviceId.isEmpty() || !checkViewPermission())
        return;
    checkTryToView();
    // A sensor takes no window. It is handled before the checks below, so it can also be opened
    // during a polling plan.
    if (isSensor(deviceFacts(deviceId).family)) {
        emit QvCore::Instance()->signalshowYanganWgt(deviceId, deviceName, false);
        return;
    }
    // The check is optional; when one is set, it can refuse the drop.
    if ((m_dropCheck && !m_dropCheck()) || isPolling())
        return;
    if (index >= m_shownWindowCount) // a polling plan has ended, and its layout with it
        index = chooseWindow();
    setVideoMode(VIDEO_MODE_LIVE);
    // The device already plays, and its window has become the current one through the signal.
    if (isAlreadyPlaying(deviceId))
        return;
    setCurVideoIndex(index);
    requestPreview(deviceId, index);
}

// Does nothing unless both windows exist and differ. The requests are made anew, so both streams
// start again.
void VideoManager::swapWindows(int first, int second)
{
    if (first == second || !getVideoCtrlAdapter(first) || !getVideoCtrlAdapter(second))
        return;
    // Both names are read before anything is stopped, as the requests below still need them.
    const QString firstDevice = heldDevice(first);
    const QString secondDevice = heldDevice(second);
    stopPreview(first);
    stopPreview(second);
    // The selection follows the first device to its new window.
    setCurVideoIndex(second);
    if (!firstDevice.isEmpty())
        requestPreview(firstDevice, second);
    if (!secondDevice.isEmpty())
        requestPreview(secondDevice, first);
}

void VideoManager::startPlayback(const QString &deviceId, const QDateTime &time, bool seek)
{
    const auto adapter = getVideoCtrlAdapter(playbackWindow);
    if (!adapter || !checkViewPermission())
        return;
    if (isTryViewMode()) {
        Log::info("VideoManager::startPlayback", "playback is not part of trial viewing");
        return;
    }
    // Also sets the counted seconds back, so the minute starts anew with each playback.
    stopPlayback(playbackWindow);
    const DeviceFacts device = deviceFacts(deviceId);
    // The time offset and the kind of time line are announced before the playback starts, so that
    // listeners are ready for the new device.
    emit signalUpdateUtcOffset(device.utcOffset);
    emit resetTimeLineTypeText(device.timelineType);
    emit signalPlaybackChosen();
    adapter->startPlayback(deviceId, time, seek);
}

void VideoManager::playbackSeek(const QDateTime &time, bool seek)
{
    emit signalPlaybackChosen();
    if (const auto adapter = getVideoCtrlAdapter(playbackWindow))
        adapter->playbackSeek(time, seek);
}

// Only the playback window resets the count of seconds.
void VideoManager::stopPlayback(int index)
{
    if (index == playbackWindow)
        m_playbackSeconds = 0;
    if (const auto adapter = getVideoCtrlAdapter(index))
        adapter->stopPlayback();
}

void VideoManager::onHeartbeat()
{
    for (const auto &adapter : m_adapters)
        adapter->keepAlive();
    // The list cannot be empty here, as the heartbeat starts only after initAdapters has filled
    // it.
    if (!m_adapters[playbackWindow]->isPlaying(VIDEO_MODE_PLAYBACK))
        return;
    m_playbackSeconds += heartbeatSeconds;
    // Three beats give 20, 40 and 60, so the third is the first to emit. Later beats emit too,
    // until stopPlayback clears the count.
    if (m_playbackSeconds >= 60)
        emit signalPlaybackContinuedOneMinutes();
}

bool VideoManager::mayView() const
{
    return currentViewRight() != ViewRight::None;
}

bool VideoManager::isTryViewMode() const
{
    return currentViewRight() == ViewRight::Trial;
}

// Besides the answer, emits at most one signal that names the reason. Without a notice the refusal
// stays silent.
bool VideoManager::checkViewPermission()
{
    if (mayView())
        return true;
    switch (currentViewNotice()) {
    case ViewNotice::Organisation:
        emit signalAuthMessBoxOrg();
        break;
    case ViewNotice::OrganisationPending:
        emit signalAuthMessBoxOrgWait();
        break;
    case ViewNotice::Email:
        emit signalAuthMessBoxEmail();
        break;
    case ViewNotice::None:
        break;
    }
    return false;
}

void VideoManager::checkTryToView()
{
    if (isTryViewMode())
        emit signalTryToView();
}

// Leaves at most one source of sound. For live window 2 it mutes the other live windows and the
// playback; for playback it mutes all live windows. Needs adapters to exist, which the callers
// check.
void VideoManager::muteOthers(VIDEO_MODE mode, int index)
{
    for (const auto &adapter : m_adapters) {
        if (mode != VIDEO_MODE_LIVE || adapter->getWindowIndex() != index)
            adapter->setMute(true, VIDEO_MODE_LIVE);
    }
    if (mode == VIDEO_MODE_LIVE)
        m_adapters[playbackWindow]->setMute(true, VIDEO_MODE_PLAYBACK);
}

void VideoManager::setVolume(int volume, VIDEO_MODE mode, int index)
{
    const auto adapter = getVideoCtrlAdapter(mode == VIDEO_MODE_LIVE ? resolve(index) : playbackWindow);
    if (!adapter)
        return;
    // The others are muted before this window becomes louder. A volume of 0 leaves them as they
    // are.
    if (volume > 0)
        muteOthers(mode, adapter->getWindowIndex());
    adapter->setVolume(volume, mode);
}

void VideoManager::setMute(bool mute, VIDEO_MODE mode, int index)
{
    const auto adapter = getVideoCtrlAdapter(mode == VIDEO_MODE_LIVE ? resolve(index) : playbackWindow);
    if (!adapter)
        return;
    if (!mute)
        muteOthers(mode, adapter->getWindowIndex());
    adapter->setMute(mute, mode);
}

// Sets every window, so that turning talk on for the current one turns it off in the rest.
void VideoManager::switchTalk(bool start)
{
    for (const auto &adapter : m_adapters)
        adapter->setTalk(start && adapter->getWindowIndex() == m_curVideoIndex);
}

void VideoManager::silence()
{
    if (m_adapters.empty())
        return;
    constexpr int noWindow = -1;
    switchTalk(false);
    // No window has the index -1, so none is spared, and the live mode includes the playback.
    muteOthers(VIDEO_MODE_LIVE, noWindow);
}

void VideoManager::onChangePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick)
{
    if (const auto adapter = getVideoCtrlAdapter(m_curVideoIndex))
        adapter->changePtz(direction, pressed, isShortClick);
}

// Static, so it asks the singleton. The list is empty if the window does not exist.
QList<VIDEO_QUALITY> VideoManager::getSupportVideoQualities(int index)
{
    const VideoManager *manager = Instance();
    const auto adapter = manager->getVideoCtrlAdapter(manager->resolve(index));
    return adapter ? adapter->playState(VIDEO_MODE_LIVE).qualities : QList<VIDEO_QUALITY>();
}

// Changes every window that shows the device live, since more than one may hold it.
void VideoManager::updateDeviceHdStatus(const QString &deviceId, bool hd)
{
    for (const auto &adapter : m_adapters) {
        if (adapter->getDeviceId(VIDEO_MODE_LIVE) == deviceId)
            adapter->setVideoQuality(hd ? VIDEO_QUALITY_HD : VIDEO_QUALITY_SD);
    }
}
