#include "DownloadCredentials.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/BmsBranchApi.pb.h"
#include "cloudapi/schema/CasApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"

#include <Tervain/Logger.h>

namespace {

QString fetchToken(const QString &deviceId, const std::string &shareId)
{
    iot::api::GetDeviceInfoReq request;
    request.set_deviceid(deviceId.toStdString());
    iot::api::GetDeviceInfoResp device;
    if (const int status = CRestApiInterface::Instance()->GetDeviceInfo(request, device)) {
        Log::error("WgtRecordDown::getToken", "{} GetDeviceInfo fail,status:{}", __LINE__, status);
        return {};
    }
    if (device.data().empty())
        return {};
    if (shareId.empty())
        return QString::fromStdString(device.data(0).token());

    iot::api::ShareId2TokenReq exchange;
    iot::api::ShareInfo &share = *exchange.add_shared_user_infos();
    share.set_accesstoken(device.data(0).token());
    share.set_shareid(shareId);
    iot::api::ShareId2TokenResp reply;
    CRestApiInterface::Instance()->ShareId2Token(exchange, reply);
    for (const iot::api::ShareRespItem &item : reply.data()) {
        if (item.shareid() == shareId)
            return QString::fromStdString(item.token());
    }
    return {};
}

QString fetchCloudDid(const QString &branchId, const std::string &deviceId)
{
    iot::bms::GetBranchInfoReq request;
    request.set_branchid(branchId.toStdString());
    iot::bms::GetBranchCamerasListResp reply;
    CRestApiInterface::Instance()->GetBranchCamerasList(request, reply);
    std::string cloudId;
    for (const auto &camera : reply.data().resultlist()) {
        if (camera.mac() == deviceId)
            cloudId = camera.cloudid();
    }
    return QString::fromStdString(cloudId);
}

} // namespace

template <typename Fetch>
QString DownloadCredentials::cached(Cache &cache, const QString &deviceId, Fetch fetch)
{
    if (const std::lock_guard lock(m_mutex); deviceId.isEmpty() || cache.contains(deviceId))
        return cache.value(deviceId);
    const QString value = fetch();
    if (const std::lock_guard lock(m_mutex); !value.isEmpty())
        cache.insert(deviceId, value);
    return value;
}

QString DownloadCredentials::getToken(const QString &deviceId, const QString &shareId)
{
    return cached(m_tokenCache, deviceId, [&] { return fetchToken(deviceId, shareId.toStdString()); });
}

QString DownloadCredentials::getCloudDid(const QString &branchId, const QString &deviceId)
{
    return cached(m_cloudDidCache, deviceId, [&] { return fetchCloudDid(branchId, deviceId.toStdString()); });
}
