#include "pages/alarms/pushed/AlarmVideo.h"

#include "core/QvCore.h"
#include "pages/alarms/pushed/CFireCtrMsglDlg.h"
#include "pages/alarms/pushed/FireAlarmInfos.h"
#include "records/DeviceFactoryType.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/layouts/ScreenSplitMgr.h"
#include "video/wall/WgtVideoArea.h"
#include "video/wall/WgtVideoItem.h"
#include "widgets/frames/WgtModalBase.h"

#include <QApplication>
#include <QPointer>
#include <QTimer>

#include <algorithm>
#include <chrono>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr auto checkInterval = 200ms;

// A picture that is gone sooner counts as unseen. It may begin while the camera of the next alarm is being looked up.
constexpr auto shortestLook = 1s;

// Some desktops report a window as hidden for a moment when it has just been brought back.
constexpr auto longestFlicker = 2 * checkInterval;

// Whether a widget is the wall behind another page or in a minimised window, or a dialog that hides most of the wall.
bool isHidingWall(const QWidget *widget)
{
    if (qobject_cast<const WgtVideoArea *>(widget))
        return !widget->isVisible() || widget->window()->isMinimized();
    return widget->isVisible() &&
           (dynamic_cast<const DimmedWindow *>(widget) || qobject_cast<const CFireCtrMsglDlg *>(widget) ||
            widget->windowModality() == Qt::WindowModal);
}

// Whether a widget is this live window while another one is shown alone.
bool isHiddenWindow(const QWidget *widget, int window)
{
    const auto *const item = qobject_cast<const WgtVideoItem *>(widget);
    return item && item->isInGrid() && item->windowIndex() == window && !item->isVisible();
}

// Waits until the operator has seen the video of an alarm, or something else takes its place or hides the wall before.
class OpenedVideo : public QObject
{
public:
    OpenedVideo(VIDEO_MODE mode, const QString &deviceId, QObject *popup, std::function<void(bool)> finish)
        : QObject(popup), m_mode(mode), m_deviceId(deviceId), m_guard(popup), m_finish(std::move(finish))
    {
        connect(&m_timer, &QTimer::timeout, this, &OpenedVideo::check);
        m_timer.start(checkInterval);
        // Also when the computer is locked.
        connect(QvCore::Instance(), &QvCore::signalSetVideoItemHideFlag, this,
                [this](bool isHidden) { m_isClientHidden = isHidden; });
        if (mode == VIDEO_MODE_PLAYBACK)
            connect(VideoManager::Instance(), &VideoManager::signalPlaybackChosen, this, [this] { end(false); });
    }

    bool isAwaited() const { return m_finish && m_guard.isWanted(); }

    void end(bool isSeen)
    {
        m_timer.stop();
        deleteLater();
        if (isAwaited())
            std::exchange(m_finish, {})(isSeen);
    }

private:
    void check()
    {
        const int window = shownWindow();
        if (window < 0)
            return end(false);
        const QWidgetList widgets = QApplication::allWidgets();
        const auto isHiding = [=](const QWidget *widget) {
            return isHidingWall(widget) || (m_mode == VIDEO_MODE_LIVE && isHiddenWindow(widget, window));
        };
        if (m_isClientHidden || std::any_of(widgets.begin(), widgets.end(), isHiding)) {
            m_looked = 0ms;
            m_hidden += checkInterval;
            if (m_hidden >= longestFlicker)
                end(false);
            return;
        }
        m_hidden = 0ms;
        const PLAY_STATUS_E status =
            VideoManager::Instance()->getVideoCtrlAdapter(window)->playState(m_mode).controls.playStatus;
        const bool isLoading = status == PLAY_STATUS_STOPPED || status == PLAY_STATUS_LOADING ||
                               status == PLAY_STATUS_BUFFERING || status == PLAY_STATUS_RETRYING;
        m_looked = isLoading ? 0ms : m_looked + checkInterval;
        if (m_looked >= shortestLook)
            end(true);
    }

    // Below 0 when the wall shows something else.
    int shownWindow() const
    {
        const VideoManager *const wall = VideoManager::Instance();
        if (wall->videoMode() != m_mode)
            return -1;
        const int windowCount =
            m_mode == VIDEO_MODE_LIVE ? wall->getScreenSplitMgr()->currentLayout().windowCount() : 1;
        for (int window = 0; window < windowCount; ++window) {
            if (wall->getVideoCtrlAdapter(window)->playState(m_mode).deviceId == m_deviceId)
                return window;
        }
        return -1;
    }

    const VIDEO_MODE m_mode;
    const QString m_deviceId;
    const RequestGuard m_guard;
    std::function<void(bool)> m_finish;
    bool m_isClientHidden = false;
    std::chrono::milliseconds m_looked{0}; // at a picture or a failure
    std::chrono::milliseconds m_hidden{0};
    QTimer m_timer;
};

RequestSeries openings;
QPointer<OpenedVideo> opened; // the last recording

} // namespace

bool showRecording(const QString &macId, qint64 time, QObject *popup, std::function<void(bool)> finish)
{
    const RequestGuard newestOpening(popup, openings);
    emit QvCore::Instance()->signalNeedShowPlayback(macId, time);
    const VideoManager *const wall = VideoManager::Instance();
    const auto playback = wall->getVideoCtrlAdapter(0);
    const QString deviceId = DeviceMgr::Instance()->findAlarmDevice(macId);
    // Another recording of that camera may be on the wall: of an alarm that the operator has gone to meanwhile, or one
    // that goes on because a part of it is being saved.
    const bool isShown = newestOpening.isWanted() && !ProxyCheckDownloadStatus::isSaving() && playback &&
                         wall->videoMode() == VIDEO_MODE_PLAYBACK && !deviceId.isEmpty() &&
                         playback->getDeviceId(VIDEO_MODE_PLAYBACK) == deviceId;
    if (isShown) {
        if (opened)
            opened->end(false);
        opened = new OpenedVideo(VIDEO_MODE_PLAYBACK, deviceId, popup, std::move(finish));
    }
    return isShown;
}

bool isRecordingAwaited(const QObject *popup)
{
    return opened && opened->parent() == popup && opened->isAwaited();
}

// The main window has put the camera into a window then, which starts a little later.
bool showLiveView(const QString &deviceId, const QString &name, QObject *popup, std::function<void(bool)> finish)
{
    const RequestGuard guard(popup);
    emit QvCore::Instance()->signalStartPreview(deviceId, name);
    if (!guard.isWanted())
        return false;
    const VideoManager *const wall = VideoManager::Instance();
    if (isSensor(DeviceMgr::Instance()->GetDevice(deviceId)->getType())) { // its details open in place of a video
        const bool isOpened =
            wall->mayView() && FireAlarmInfos::Instance()->currentText(FireAlarmInfos::DeviceIdColumn) == deviceId;
        if (isOpened)
            finish(true);
        return isOpened;
    }
    int window = 0;
    while (wall->getVideoCtrlAdapter(window) && wall->heldDevice(window) != deviceId)
        ++window;
    const bool isShown = wall->videoMode() == VIDEO_MODE_LIVE && wall->getVideoCtrlAdapter(window);
    if (isShown)
        new OpenedVideo(VIDEO_MODE_LIVE, deviceId, popup, std::move(finish));
    return isShown;
}
