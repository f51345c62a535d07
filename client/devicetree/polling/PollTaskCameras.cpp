#include "devicetree/polling/PollTaskCameras.h"

#include "core/managers/MgrNetPoll.h"
#include "records/JsonValues.h"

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
        if (MgrNetPoll::fetchCameraPage(pollId, page, pageSize, data) != 0)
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
