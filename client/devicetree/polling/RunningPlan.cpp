#include "RunningPlan.h"

#include "cloudapi/facade/TokenStore.h"
#include "devicetree/upcalls/MainWindow.h"
#include "restmgr/RequestGuard.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "widgets/notices/CommonUi.h"

#include <Pennock/Pennock.h>

bool stopRunningPlan(const QString &title, const QString &question, QWidget *parent)
{
    VideoPollManager *const polling = VideoPollManager::Instance();
    if (!polling->isPolling())
        return true;

    const RequestGuard guard;
    if (ShowMessageBox(MessageWarning, title, question, parent ? parent : mainwindow::widget()) != MessageConfirmed ||
        !guard.isWanted())
        return false;
    polling->stopPoll();
    Pennock::Instance()->DeletePlayDeviceInfos(qv::GetCurUserId());
    return true;
}

bool makeWayForPlan(const QString &title, const QString &question)
{
    return VideoPollManager::Instance()->isPolling() ? stopRunningPlan(title, question)
                                                     : ProxyCheckDownloadStatus::checkDownloadStatus();
}

void returnToLiveView()
{
    VideoManager::Instance()->stopPlayback(0);
    VideoManager::Instance()->setVideoMode(VIDEO_MODE_LIVE);
}

void startPlan(const QVector<QString> &deviceIds, int intervalSeconds, const QString &taskId)
{
    VideoPollManager::Instance()->startDevicePoll(deviceIds, intervalSeconds, taskId);
}
