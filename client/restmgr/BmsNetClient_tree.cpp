#include "core/QvDataCore.h"
#include "records/JsonValues.h"
#include "records/ModelDeviceInfo.h"
#include "restmgr/BmsAnswer.h"

#include <Tervain/Logger.h>

// The branches of the organisation, and the cameras in them.

void BmsNetClient::fetchRootBranches(QJsonObject &reply)
{
    BmsAnswer(Get, "api/v1/branches/root").copyTo(reply);
}

bool BmsNetClient::fetchBranchInfo(const QString &branchId, QString &dataText)
{
    const BmsAnswer answer(Get, "api/v1/branches/" + pathSegment(branchId), {{"branchid", branchId}});
    if (!answer.isConfirmed()) {
        Log::error("BmsNetClient::fetchBranchInfo", "{} Fetch BranchInfo error: {}, {}", __LINE__, answer.codeOfData(),
                   answer.message());
        return false;
    }
    dataText = JsonObjectToString(answer.data(), QJsonDocument::Compact);
    return true;
}

void BmsNetClient::fetchBranchChildNode(const QString &branchId, const QString &securityKey, QJsonObject &data)
{
    const BmsAnswer answer(Get, "api/v1/branches/" + pathSegment(branchId) + "/children", {}, securityKey);
    if (answer.isConfirmed())
        data = answer.data();
    else
        Log::error("BmsNetClient::fetchBranchChildNode", "{} Fetch BranchInfo error: {}, {}", __LINE__,
                   answer.codeOfData(), answer.message());
}

void BmsNetClient::fetchBranchCamerasList(const QString &branchId, const QString &securityKey, QString &replyText)
{
    const BmsAnswer answer(Get, "api/v1/branches/" + pathSegment(branchId) + "/cameras", {}, securityKey);
    if (answer.codeOfData() == 0)
        replyText = JsonObjectToString(answer.reply(), QJsonDocument::Compact);
    else
        Log::error("BmsNetClient::fetchBranchCamerasList", "{} Fetch device list error: {}, {}", __LINE__,
                   answer.codeOfData(), answer.message());
}

bool BmsNetClient::fetchBranchCamerasPage(const QString &branchId, int lastCameraId, int pageSize,
                                          const QString &securityKey, QJsonObject &data)
{
    const BmsAnswer answer(PostJson, "api/v1/branches/camerasPage",
                           {{"branchId", branchId}, {"lastCameraId", lastCameraId}, {"pageSize", pageSize}},
                           securityKey);
    answer.copyDataTo(data);
    return answer.isConfirmed();
}

void BmsNetClient::fetchBranchCameraRecords(const QString &branchId, const QString &securityKey,
                                            QVector<std::shared_ptr<ModelDeviceInfo>> &records, bool &truncated)
{
    const BmsAnswer answer(Get, "api/v1/branches/" + pathSegment(branchId) + "/cameras", {}, securityKey);
    if (answer.code() != 0)
        return;
    const QJsonArray cameras = GetJsonArray(answer.data(), "resultList");
    const int limit = QvDataCore::GetInstance()->GetPollDeviceLimit();
    if (cameras.size() > limit)
        truncated = true;
    for (int i = 0; i < std::min(limit, cameras.size()); ++i) {
        records.append(std::make_shared<ModelDeviceInfo>());
        records.last()->fromJson(cameras[i].toObject());
    }
}

int BmsNetClient::fetchCurrentBranchEntrance(const QString &branchId)
{
    const BmsAnswer answer(PostJson, "api/v1/entrance/currentBranchEntrance", {{"branchId", branchId}});
    if (answer.code() != 0)
        return answer.code();
    if (!answer.reply().value("data").isArray())
        return -1;
    emit QvDataCore::GetInstance()->setAppStoreData(JsonObjectToString(answer.reply(), QJsonDocument::Compact));
    return 0;
}

int BmsNetClient::fetchThirdSsoToken(const QString &itemCode, QJsonObject &data)
{
    const BmsAnswer answer(PostJson, "api/v1/thirdSso/tokens", {{"itemCode", itemCode}});
    answer.copyDataTo(data);
    return answer.codeOfData();
}

QString BmsNetClient::fetchOrgConfig()
{
    return GetJsonString(BmsAnswer(Get, "api/v1/orgs/config").data(), "dataKey");
}
