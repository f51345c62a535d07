#include "devicetree/polling/PollTaskCameras.h"

#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"

namespace {

constexpr int largestPage = 20;
constexpr int attemptsPerPage = 3;

bool fetchPage(const QString &pollId, int page, int pageSize, QJsonObject &data, const RequestGuard &guard)
{
    for (int attempt = 0; attempt < attemptsPerPage && guard.isWanted(); ++attempt) {
        if (BmsNetClient::fetchPollingCamerasPage(pollId, page, pageSize, data) == 0)
            return true;
    }
    return false;
}

} // namespace

std::optional<PollTaskCameras> PollTaskCameras::fetch(const QString &pollId, int limit)
{
    const RequestGuard guard;
    // The last page is not smaller: the service would count its position in pages of that size.
    const int pageSize = std::min(largestPage, limit);
    PollTaskCameras task;
    for (int page = 1;; ++page) {
        QJsonObject data;
        if (!fetchPage(pollId, page, pageSize, data, guard))
            return {};
        for (const QJsonValue &camera : GetJsonArray(data, "resultList")) {
            if (task.cameras.size() < limit)
                task.cameras.append(camera.toObject());
        }
        task.total = GetJsonInt(data, "totalNum");
        if (page * pageSize >= std::min(task.total, limit))
            return task;
    }
}
