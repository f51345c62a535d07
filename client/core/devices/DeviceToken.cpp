#include "core/devices/DeviceToken.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/CasApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"

#include <Brannock/JoinedRequests.h>
#include <Brannock/RequestTimeLimit.h>

using namespace std::chrono_literals;

namespace {

// Empty when the service refuses.
std::string tokenOfShare(const std::string &accessToken, const std::string &shareId)
{
    iot::api::ShareId2TokenReq request;
    iot::api::ShareInfo &share = *request.add_shared_user_infos();
    share.set_accesstoken(accessToken);
    share.set_shareid(shareId);
    iot::api::ShareId2TokenResp reply;
    CRestApiInterface::Instance()->ShareId2Token(request, reply);
    return reply.data().empty() ? std::string() : reply.data(0).token();
}

} // namespace

// Whoever chooses a camera in the tree and plays it wants its thumbnail and its details at once.
DeviceTokenResult fetchDeviceToken(const QString &deviceId, DeviceInfo &device)
{
    static JoinedRequests<DeviceTokenResult> requests;
    const std::string record = std::to_string(reinterpret_cast<std::uintptr_t>(&device)); // another after a new sign-in
    const auto result = requests.get(deviceId.toStdString() + ' ' + record, [&]() -> DeviceTokenResult {
        const RequestGuard guard;
        iot::api::GetDeviceInfoReq request;
        request.set_deviceid(deviceId.toStdString());
        iot::api::GetDeviceInfoResp reply;
        const int status = CRestApiInterface::Instance()->GetDeviceInfo(request, reply);
        if (status != 0 || reply.data().empty())
            return {status, std::nullopt};
        return adoptDeviceToken(request.deviceid(), reply.data(0), device, guard);
    });
    return result.value_or(DeviceTokenResult{iot::NotSent, std::nullopt});
}

DeviceTokenResult adoptDeviceToken(const std::string &deviceId, const iot::api::DeviceListItem &item,
                                   DeviceInfo &device, const RequestGuard &guard)
{
    const std::string shareId = device.getShareId().toStdString();
    const RequestTimeLimit limit(device.getToken().isEmpty() ? 30s : 5s);
    const std::string token = shareId.empty() ? item.token() : tokenOfShare(item.token(), shareId);
    if (!guard.isWanted())
        return {-1, std::nullopt};
    qv::CacheDeviceIdPk(deviceId.c_str(), item.productkey().c_str());
    if (token.empty()) // a failed exchange leaves the former token, which may still be valid
        return {0, device.getToken().toStdString()};
    qv::CacheToken(shareId.c_str(), token.c_str());
    if (shareId.empty())
        device.setDeviceToken(token.c_str());
    else
        device.setTokenForShareId(shareId.c_str(), token.c_str());
    return {0, token};
}

int sendWithValidToken(const std::string &deviceId, std::string &token, const std::function<int()> &send)
{
    constexpr int tokenRefused = iot::ServiceCode + 34102;
    const QString id = QString::fromStdString(deviceId);
    const auto device = DeviceMgr::Instance()->GetDevice(id);
    int status = send();
    for (const bool isNewWanted : {false, true}) {
        if (status != tokenRefused)
            break;
        if (isNewWanted)
            fetchDeviceToken(id, *device);
        const std::string present = device->getToken().toStdString();
        if (present.empty() || present == token)
            continue;
        token = present;
        status = send();
    }
    return status;
}
