#include "globals/VideoControls.h"
#include "records/JsonValues.h"
#include "restmgr/BmsResponse.h"
#include "restmgr/tools/ComputerId.h"

#include <QJsonArray>

#include <optional>

// Polling tasks: lists of cameras that the video wall shows in turn.

namespace {

constexpr int success = 200; // on the paths that take or give cameras page by page
constexpr int camerasPerRequest = 50;

int codeIn(const BmsResponse &response)
{
    return response.json().value("code").toInt(-1);
}

// For the paths on which the service may report success with either code.
bool isSuccessCode(int code)
{
    return code == 0 || code == success;
}

// What other clients have chosen for an existing task; nothing when the service doesn't tell.
std::optional<int> intervalOf(const QString &pollId)
{
    if (pollId.isEmpty())
        return defaultPollSeconds;
    const QJsonObject list = BmsNetClient::fetchPollingList();
    if (list.isEmpty())
        return {};
    for (const QJsonValue &task : GetJsonArray(list, "resultList")) {
        if (QString::number(GetJsonInt(task.toObject(), "id")) == pollId && GetJsonInt(task.toObject(), "interval") > 0)
            return GetJsonInt(task.toObject(), "interval");
    }
    return defaultPollSeconds;
}

} // namespace

int BmsNetClient::savePollingTask(const QString &name, const QString &pollId, const QJsonArray &cameras)
{
    const std::optional<int> interval = intervalOf(pollId);
    if (!interval)
        return -1;
    QVariantMap task = {{"name", name},
                        {"intervalTime", *interval},
                        {"offlineFilter", 1},
                        {"batch", NewComputerId()}, // lets the service combine the requests
                        {"cameraCount", cameras.size()}};
    if (!pollId.isEmpty())
        task["pollId"] = pollId;
    const QString path = pollId.isEmpty() ? "api/v1/pollinges/add" : "api/v1/pollinges/update";
    const QVariantList all = cameras.toVariantList();
    int sent = 0;
    do {
        task["cameras"] = all.mid(sent, camerasPerRequest);
        if (codeIn(BmsResponse(PostJson, path, task)) != success)
            return -1;
        sent += camerasPerRequest;
    } while (sent < all.size());
    return 0;
}

QJsonObject BmsNetClient::fetchPollingList()
{
    const BmsResponse response(Get, "api/v1/pollinges");
    QJsonObject data = response.data();
    // Without tasks the service may leave out the list. Callers take an empty object for a failure.
    if (isSuccessCode(codeIn(response)) && !data.value("resultList").isArray())
        data["resultList"] = QJsonArray();
    return data;
}

QJsonObject BmsNetClient::fetchPollingTask(const QString &pollId)
{
    return BmsResponse(Get, "api/v1/pollinges/" + pathSegment(pollId)).data();
}

int BmsNetClient::fetchPollingCamerasPage(const QString &pollId, int currentPage, int pageSize, QJsonObject &data)
{
    const BmsResponse response(QueryJson, "api/v1/pollinges/camerasPage",
                               {{"pollId", pollId}, {"currentPage", currentPage}, {"pageSize", pageSize}});
    if (codeIn(response) != success || !response.hasData())
        return -1;
    data = response.data();
    return 0;
}

int BmsNetClient::deletePollingTask(const QString &pollId)
{
    if (pollId.isEmpty()) // that URL would address all tasks
        return -1;
    return isSuccessCode(BmsResponse(Delete, "api/v1/pollinges/" + pathSegment(pollId)).code()) ? 0 : -1;
}

int BmsNetClient::putPollingTask(const QString &name, const QString &pollId, const QVariantList &cameraIds)
{
    const std::optional<int> interval = intervalOf(pollId);
    if (!interval)
        return -1;
    const QVariantMap task = {
        {"name", name}, {"intervalTime", *interval}, {"offlineFilter", 1}, {"cameraIds", QVariant(cameraIds)}};
    const BmsResponse response = pollId.isEmpty() ? BmsResponse(PostJson, "api/v1/pollinges", task)
                                                  : BmsResponse(Put, "api/v1/pollinges/" + pathSegment(pollId), task);
    return response.code() == 0 ? 0 : -1;
}

int BmsNetClient::fetchPollingCameras(const QString &pollId, QJsonObject &data)
{
    const BmsResponse response(Get, "api/v1/pollinges/" + pathSegment(pollId) + "/cameras");
    if (codeIn(response) != 0 || !response.hasData())
        return -1;
    data = response.data();
    return 0;
}
