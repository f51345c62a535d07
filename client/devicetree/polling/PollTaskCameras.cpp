/*
 * Reads the cameras of a polling task page by page, builds the camera list in the service's form
 * from device ids, finds a task by name in a reply, and reloads the task tree until that succeeds.
 */
#include "devicetree/polling/PollTaskCameras.h"

#include "core/QvDataCore.h"
#include "core/managers/MgrNetPoll.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"

#include <QCoreApplication>

namespace {

constexpr int largestPage = 20;

} // namespace

std::optional<PollTaskCameras> PollTaskCameras::fetch(const QString &pollId, int limit)
{
    // The last page is not smaller: the service would count its position in pages of that size.
    const int pageSize = std::min(largestPage, limit);
    PollTaskCameras task;
    for (int page = 1;; ++page) {
        QJsonObject data;
        // One failed page discards those already read, so a caller gets no partial list.
        if (MgrNetPoll::fetchCameraPage(pollId, page, pageSize, data) != 0)
            return {};
        for (const QJsonValue &camera : GetJsonArray(data, "resultList")) {
            // The last page can go past the limit: with limit 50, three pages of 20 bring up to 60
            // cameras and the last 10 are dropped.
            if (task.cameras.size() < limit)
                task.cameras.append(camera.toObject());
        }
        task.total = GetJsonInt(data, "totalNum");
        // With a total of 45 and limit 50, page 3 ends the loop, as 60 >= 45.
        if (page * pageSize >= std::min(task.total, limit))
            return task;
    }
}

QJsonArray PollTaskCameras::toJson(const QStringList &deviceIds)
{
    QJsonArray cameras;
    for (const QString &deviceId : deviceIds) {
        // The size is read before the append, so the order counts from 1.
        cameras.append(QJsonObject{{"order", cameras.size() + 1},
                                   {"cameraId", DeviceMgr::Instance()->GetDevice(deviceId)->getCameraId()}});
    }
    return cameras;
}

// The first match wins; without one the result is an empty object.
QJsonObject pollTaskOfName(const QJsonObject &list, const QString &name)
{
    for (const QJsonValue &task : GetJsonArray(list, "resultList")) {
        if (GetJsonString(task.toObject(), "name") == name)
            return task.toObject();
    }
    return {};
}

void reloadPollTasks()
{
    static RequestSeries loads; // during an outage only the latest is repeated
    loadUntilDone(RequestGuard(qApp, loads), [] { return QvDataCore::Instance()->UpdatePoolDeviceTree() == 0; });
}
