/*
 * Reads the cameras of a polling task page by page, turns device ids into the list that a save
 * sends, and finds or reloads tasks. A page is tried several times, and one that still fails makes
 * the whole read fail, so a caller never gets a list with a gap.
 */
#include "core/managers/PollTaskCameras.h"

#include "core/QvDataCore.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"

#include <QCoreApplication>

namespace {

constexpr int largestPage = 20;
constexpr int attemptsPerPage = 3; // a plan would leave the cameras of a missing page out

// Gives up early after a sign-out, which the caller sees as a failed page.
bool fetchPage(const QString &pollId, int page, int pageSize, QJsonObject &data)
{
    const RequestGuard guard;
    for (int attempt = 0; attempt < attemptsPerPage && guard.isWanted(); ++attempt) {
        if (BmsNetClient::fetchPollingCamerasPage(pollId, page, pageSize, data) == 0)
            return true;
    }
    return false;
}

} // namespace

std::optional<PollTaskCameras> PollTaskCameras::fetch(const QString &pollId, int limit)
{
    PollTaskCameras task;
    // An empty task, not a failure. It also keeps the page size below from becoming 0, by which
    // the page count is divided.
    if (limit <= 0)
        return task;
    // The last page is not smaller: the service would count its position in pages of that size.
    const int pageSize = std::min(largestPage, limit);
    // Pages count from 0 here and from 1 at the service. With a limit of 50 and 120 cameras, the
    // page size is 20 and (50 + 19) / 20 gives 3 pages; the size check then cuts their 60 cameras
    // to 50. A limit of 5 gives one page of 5.
    const bool isComplete = fetchPages<QJsonObject>(
        RequestGuard(),
        [&](int page) {
            QJsonObject data;
            return fetchPage(pollId, page + 1, pageSize, data) ? std::optional(data) : std::nullopt;
        },
        [&](const QJsonObject &first) {
            return (std::min(GetJsonInt(first, "totalNum"), limit) + pageSize - 1) / pageSize;
        },
        [&](const QJsonObject &data) {
            for (const QJsonValue &camera : GetJsonArray(data, "resultList")) {
                if (task.cameras.size() < limit)
                    task.cameras.append(camera.toObject());
            }
        });
    return isComplete ? std::optional(task) : std::nullopt;
}

QJsonArray PollTaskCameras::toJson(const QStringList &deviceIds)
{
    QJsonArray cameras;
    for (const QString &deviceId : deviceIds) {
        // The order starts at 1, as the size is read before the camera is appended.
        cameras.append(QJsonObject{{"order", cameras.size() + 1},
                                   {"cameraId", DeviceMgr::Instance()->GetDevice(deviceId)->getCameraId()}});
    }
    return cameras;
}

// Names must match exactly, including case; of several equal ones, the first in the list counts.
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
