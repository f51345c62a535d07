/*
 * Asks before a running polling plan is ended and changes over to a new one. stopRunningPlan asks
 * and stops at once, for callers that start nothing afterwards. To start a plan, mayStartPlan only
 * asks, and startPlan later ends the old plan just before the new one begins.
 */
#include "RunningPlan.h"

#include "cloudapi/facade/TokenStore.h"
#include "devicetree/upcalls/MainWindow.h"
#include "restmgr/RequestGuard.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "widgets/notices/CommonUi.h"

#include <Pennock/Pennock.h>

namespace {

bool mayEndPlan(const QString &title, const QString &question, QWidget *parent)
{
    // Taken before the question, so a confirmation counts only if the guard still holds when the
    // answer comes.
    const RequestGuard guard;
    return ShowMessageBox(MessageWarning, title, question, parent) == MessageConfirmed && guard.isWanted();
}

void endPlan()
{
    VideoPollManager::Instance()->stopPoll();
    Pennock::Instance()->DeletePlayDeviceInfos(qv::GetCurUserId());
}

} // namespace

bool stopRunningPlan(const QString &title, const QString &question, QWidget *parent)
{
    if (!VideoPollManager::Instance()->isPolling())
        return true;
    if (!mayEndPlan(title, question, parent ? parent : mainwindow::widget()))
        return false;
    endPlan();
    return true;
}

bool doesPlanNeedConsent()
{
    return VideoPollManager::Instance()->isPolling() || ProxyCheckDownloadStatus::isSaving();
}

// With a plan running, only the question about that plan is put; the download check decides when
// there is none.
bool mayStartPlan(const QString &title, const QString &question)
{
    return VideoPollManager::Instance()->isPolling() ? mayEndPlan(title, question, mainwindow::widget())
                                                     : ProxyCheckDownloadStatus::checkDownloadStatus();
}

void returnToLiveView()
{
    VideoManager::Instance()->stopPlayback(0);
    VideoManager::Instance()->setVideoMode(VIDEO_MODE_LIVE);
}

void startPlan(const QVector<QString> &deviceIds, int intervalSeconds, const QString &taskId)
{
    // Tested again here, as the plan may have ended by itself since the operator agreed.
    if (VideoPollManager::Instance()->isPolling())
        endPlan();
    VideoPollManager::Instance()->startDevicePoll(deviceIds, intervalSeconds, taskId);
}
