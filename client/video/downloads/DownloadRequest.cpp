#include "DownloadRequest.h"

#include "core/QvCore.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "records/JxPermissionsManager.h"
#include "widgets/notices/CommonUi.h"

#include <QCoreApplication>

bool checkDownloadRight()
{
    if (JxPermissionsManager::Instance()->mayDownload)
        return true;
    ShowToast(ToastWarning,
              QCoreApplication::translate("DownloadRequest", "Download failed, user does not have this permission"),
              nullptr, 3);
    return false;
}

bool requestDownload(const QString &deviceId, qint64 start, qint64 end, const QString &folder)
{
    RecordEventAspect::Before(g_usageEvents.pc_replay_download_local, 0, deviceId);
    // The page creates its tasks within the call.
    bool isCreated = false;
    const QObject listener;
    QObject::connect(QvCore::Instance(), &QvCore::signalErrorTaskCreate, &listener, [&] { isCreated = true; });
    emit QvCore::Instance()->signalCreateDownloadTask(deviceId, qulonglong(start), qulonglong(end), folder);
    return isCreated;
}
