#include "pages/alarms/pushed/AlarmVideo.h"

#include "core/QvCore.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/wall/WgtVideoArea.h"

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

// Whether another page covers the wall, or the client is minimised.
bool isWallHidden()
{
    const QWidgetList widgets = QApplication::allWidgets();
    return std::any_of(widgets.begin(), widgets.end(), [](const QWidget *widget) {
        return qobject_cast<const WgtVideoArea *>(widget) && (!widget->isVisible() || widget->window()->isMinimized());
    });
}

// Waits until the operator has seen the recording of an alarm, or something else takes the wall before.
class OpenedRecording : public QObject
{
public:
    OpenedRecording(const QString &deviceId, QObject *popup, std::function<void(bool)> finish)
        : QObject(popup), m_deviceId(deviceId), m_guard(popup), m_finish(std::move(finish))
    {
        connect(&m_timer, &QTimer::timeout, this, &OpenedRecording::check);
        m_timer.start(checkInterval);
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
        const VideoManager *const wall = VideoManager::Instance();
        const PlayState playback = wall->getVideoCtrlAdapter(0)->playState(VIDEO_MODE_PLAYBACK);
        if (playback.deviceId != m_deviceId || wall->videoMode() != VIDEO_MODE_PLAYBACK)
            return end(false);
        const PLAY_STATUS_E status = playback.controls.playStatus;
        const bool isLoading =
            status == PLAY_STATUS_LOADING || status == PLAY_STATUS_BUFFERING || status == PLAY_STATUS_RETRYING;
        m_looked = isLoading || isWallHidden() ? 0ms : m_looked + checkInterval;
        if (m_looked >= shortestLook)
            end(true);
    }

    const QString m_deviceId;
    const RequestGuard m_guard;
    std::function<void(bool)> m_finish;
    std::chrono::milliseconds m_looked{0}; // at a picture or a failure
    QTimer m_timer;
};

RequestSeries openings;
QPointer<OpenedRecording> opened; // the last one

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
        opened = new OpenedRecording(deviceId, popup, std::move(finish));
    }
    return isShown;
}

bool isRecordingAwaited(const QObject *popup)
{
    return opened && opened->parent() == popup && opened->isAwaited();
}

// The main window has put the camera into a window then, which starts a little later.
bool showLiveView(const QString &deviceId, const QString &name)
{
    emit QvCore::Instance()->signalStartPreview(deviceId, name);
    const VideoManager *const wall = VideoManager::Instance();
    int window = 0;
    while (wall->getVideoCtrlAdapter(window) && wall->heldDevice(window) != deviceId)
        ++window;
    return wall->videoMode() == VIDEO_MODE_LIVE && wall->getVideoCtrlAdapter(window);
}
