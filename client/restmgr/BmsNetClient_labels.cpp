#include "restmgr/BmsAnswer.h"

#include <Tervain/Logger.h>

// Camera labels. These paths report success with their own code.

namespace {

constexpr int success = 200;

} // namespace

void BmsNetClient::getCameraLabelConfig(QJsonObject &data)
{
    const BmsAnswer answer(Get, "api/v1/config/getConfig");
    if (answer.code() != success)
        Log::error("BmsNetClient::getCameraLabelConfig", "{} getCameraLabelConfig error: {}, {}", __LINE__,
                   answer.code(), answer.message());
    answer.copyDataTo(data);
}

void BmsNetClient::getDevLabel(const QString &serialNo, QJsonObject &reply)
{
    const BmsAnswer answer(Get, "api/v1/cameras/getCameraLabel/" + pathSegment(serialNo));
    if (answer.code() != success)
        Log::error("BmsNetClient::getDevLabel", "{} getDevLabel error: {}, {}", __LINE__, answer.code(),
                   answer.message());
    answer.copyTo(reply);
}

int BmsNetClient::updateDevRelationLabel(const QStringList &serialNos, const QVariantList &labelIds)
{
    const BmsAnswer answer(PostJson, "api/v1/cameras/updateCameraLabel",
                           {{"serialNos", serialNos}, {"labelIds", labelIds}});
    if (answer.code() != success)
        Log::error("BmsNetClient::updateDevRelationLabel", "{} Update device associated custom labels error: {}, {}",
                   __LINE__, answer.code(), answer.message());
    return answer.code();
}

void BmsNetClient::getStoreLabelList(const QString &branchId, QJsonObject &reply)
{
    const BmsAnswer answer(PostJson, "api/v1/branches/labelList", {{"branchId", branchId}});
    if (answer.code() != success)
        Log::error("BmsNetClient::getStoreLabelList", "{} Fetch custom label error: {}, {}", __LINE__, answer.code(),
                   answer.message());
    answer.copyTo(reply);
}

void BmsNetClient::addStoreCustomLabel(const QString &branchId, const QStringList &labelNames, QJsonObject &reply)
{
    const BmsAnswer answer(PostJson, "api/v1/branches/addLabel", {{"branchId", branchId}, {"labelNames", labelNames}});
    if (answer.code() != success)
        Log::error("BmsNetClient::addStoreCustomLabel", "{} add store tree custom label error: {}, {}", __LINE__,
                   answer.code(), answer.message());
    answer.copyTo(reply);
}

void BmsNetClient::delStoreCustomLabel(const QString &branchId, const QVariantList &labelIds, QJsonObject &reply)
{
    const BmsAnswer answer(PostJson, "api/v1/branches/removeLabel", {{"branchId", branchId}, {"labelIds", labelIds}});
    if (answer.code() != success)
        Log::error("BmsNetClient::delStoreCustomLabel", "{} del store tree custom label error: {}, {}", __LINE__,
                   answer.code(), answer.message());
    answer.copyTo(reply);
}
