#include "core/QvDataCore.h"
#include "records/JsonValues.h"
#include "records/ModelDeviceInfo.h"
#include "restmgr/BmsResponse.h"

#include <Tervain/Logger.h>

// The branches of the organisation, and the cameras in them.

void BmsNetClient::fetchRootBranches(QJsonObject &reply)
{
    BmsResponse(Get, "api/v1/branches/root").copyTo(reply);
}

bool BmsNetClient::fetchBranchInfo(const QString &branchId, QString &dataText)
{
    const BmsResponse response(Get, "api/v1/branches/" + pathSegment(branchId), {{"branchid", branchId}});
    if (!response.isConfirmed()) {
        Log::error("BmsNetClient::fetchBranchInfo", "{} Fetch BranchInfo error: {}, {}", __LINE__,
                   response.codeOfData(), response.message());
        return false;
    }
    dataText = JsonObjectToString(response.data(), QJsonDocument::Compact);
    return true;
}

void BmsNetClient::fetchBranchChildNode(const QString &branchId, const QString &securityKey, QJsonObject &data)
{
    const BmsResponse response(Get, "api/v1/branches/" + pathSegment(branchId) + "/children", {}, securityKey);
    if (response.isConfirmed())
        data = response.data();
    else
        Log::error("BmsNetClient::fetchBranchChildNode", "{} Fetch BranchInfo error: {}, {}", __LINE__,
                   response.codeOfData(), response.message());
}

void BmsNetClient::fetchBranchCamerasList(const QString &branchId, const QString &securityKey, QString &replyText)
{
    const BmsResponse response(Get, "api/v1/branches/" + pathSegment(branchId) + "/cameras", {}, securityKey);
    if (response.codeOfData() == 0)
        replyText = JsonObjectToString(response.json(), QJsonDocument::Compact);
    else
        Log::error("BmsNetClient::fetchBranchCamerasList", "{} Fetch device list error: {}, {}", __LINE__,
                   response.codeOfData(), response.message());
}

bool BmsNetClient::fetchBranchCamerasPage(const QString &branchId, int lastCameraId, int pageSize,
                                          const QString &securityKey, QJsonObject &data)
{
    const BmsResponse response(QueryJson, "api/v1/branches/camerasPage",
                               {{"branchId", branchId}, {"lastCameraId", lastCameraId}, {"pageSize", pageSize}},
                               securityKey);
    response.copyDataTo(data);
    return response.isConfirmed() || (response.json().value("code") == 200 && response.hasData());
}

void BmsNetClient::fetchBranchCameraRecords(const QString &branchId, const QString &securityKey,
                                            QVector<std::shared_ptr<ModelDeviceInfo>> &records, bool &truncated)
{
    const BmsResponse response(Get, "api/v1/branches/" + pathSegment(branchId) + "/cameras", {}, securityKey);
    if (response.code() != 0)
        return;
    const QJsonArray cameras = GetJsonArray(response.data(), "resultList");
    const int limit = QvDataCore::Instance()->GetPollDeviceLimit();
    if (cameras.size() > limit)
        truncated = true;
    for (int i = 0; i < std::min(limit, cameras.size()); ++i) {
        records.append(std::make_shared<ModelDeviceInfo>());
        records.last()->fromJson(cameras[i].toObject());
    }
}

int BmsNetClient::fetchCurrentBranchEntrance(const QString &branchId)
{
    const BmsResponse response(QueryJson, "api/v1/entrance/currentBranchEntrance", {{"branchId", branchId}});
    if (response.code() != 0)
        return response.code();
    if (!response.json().value("data").isArray())
        return -1;
    emit QvDataCore::Instance()->setAppStoreData(JsonObjectToString(response.json(), QJsonDocument::Compact));
    return 0;
}

int BmsNetClient::fetchThirdSsoToken(const QString &itemCode, QJsonObject &data)
{
    const BmsResponse response(QueryJson, "api/v1/thirdSso/tokens", {{"itemCode", itemCode}});
    response.copyDataTo(data);
    return response.codeOfData();
}

QString BmsNetClient::fetchOrgConfig()
{
    return GetJsonString(BmsResponse(Get, "api/v1/orgs/config").data(), "dataKey");
}
