#include "restmgr/BmsResponse.h"

#include <Tervain/Logger.h>

// Camera labels. These paths report success with their own code.

namespace {

constexpr int success = 200;

} // namespace

void BmsNetClient::getCameraLabelConfig(QJsonObject &data)
{
    const BmsResponse response(Get, "api/v1/config/getConfig");
    if (response.code() != success)
        Log::error("BmsNetClient::getCameraLabelConfig", "{} getCameraLabelConfig error: {}, {}", __LINE__,
                   response.code(), response.message());
    response.copyDataTo(data);
}

void BmsNetClient::getDevLabel(const QString &serialNo, QJsonObject &reply)
{
    const BmsResponse response(Get, "api/v1/cameras/getCameraLabel/" + pathSegment(serialNo));
    if (response.code() != success)
        Log::error("BmsNetClient::getDevLabel", "{} getDevLabel error: {}, {}", __LINE__, response.code(),
                   response.message());
    response.copyTo(reply);
}

int BmsNetClient::updateDevRelationLabel(const QStringList &serialNos, const QVariantList &labelIds)
{
    const BmsResponse response(PostJson, "api/v1/cameras/updateCameraLabel",
                               {{"serialNos", serialNos}, {"labelIds", labelIds}});
    if (response.code() != success)
        Log::error("BmsNetClient::updateDevRelationLabel", "{} Update device associated custom labels error: {}, {}",
                   __LINE__, response.code(), response.message());
    return response.code();
}

void BmsNetClient::getStoreLabelList(const QString &branchId, QJsonObject &reply)
{
    const BmsResponse response(QueryJson, "api/v1/branches/labelList", {{"branchId", branchId}});
    if (response.code() != success)
        Log::error("BmsNetClient::getStoreLabelList", "{} Fetch custom label error: {}, {}", __LINE__, response.code(),
                   response.message());
    response.copyTo(reply);
}

void BmsNetClient::addStoreCustomLabel(const QString &branchId, const QStringList &labelNames, QJsonObject &reply)
{
    const BmsResponse response(PostJson, "api/v1/branches/addLabel",
                               {{"branchId", branchId}, {"labelNames", labelNames}});
    if (response.code() != success)
        Log::error("BmsNetClient::addStoreCustomLabel", "{} add store tree custom label error: {}, {}", __LINE__,
                   response.code(), response.message());
    response.copyTo(reply);
}

void BmsNetClient::delStoreCustomLabel(const QString &branchId, const QVariantList &labelIds, QJsonObject &reply)
{
    const BmsResponse response(PostJson, "api/v1/branches/removeLabel",
                               {{"branchId", branchId}, {"labelIds", labelIds}});
    if (response.code() != success)
        Log::error("BmsNetClient::delStoreCustomLabel", "{} del store tree custom label error: {}, {}", __LINE__,
                   response.code(), response.message());
    response.copyTo(reply);
}
