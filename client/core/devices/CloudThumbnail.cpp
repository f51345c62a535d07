#include "core/devices/CloudThumbnail.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "core/devices/DeviceToken.h"
#include "records/Qv_DEVICE_INFO.h"

#include <Tervain/Logger.h>

namespace {

int fail(const char *reason)
{
    Log::write(spdlog::level::err, "QvPlayerMaker", "qv::GetThumbnail", "{}", reason);
    return -1;
}

} // namespace

int qv::GetThumbnail(const Qv_DEVICE_INFO &device, std::string &url)
{
    const bool isShared = device.detail.shareId[0] != '\0';
    std::string token = isShared ? GetTokenByKey(device.detail.shareId) : device.detail.token;
    iot::api::DeviceListByUserIdReq request;
    request.set_deviceid(device.deviceId);
    if (isShared)
        request.set_oemcode(GetPkByDeviceId(device.deviceId));
    iot::api::DeviceListByUserIdResp reply;
    const int status = sendWithValidToken(device.deviceId, token, [&] {
        request.set_token(token);
        return CRestApiInterface::Instance()->DeviceListByUserId(request, reply);
    });
    if (status != 0)
        return -1;
    if (reply.devicelist().empty())
        return fail("error, devicelist is null, device maybe offline\n");
    const auto &thumbnails = reply.devicelist(0).thumbnailurllist();
    if (thumbnails.empty())
        return fail("error, thumbnailurllist_size failed\n");
    if (thumbnails[0].url().empty())
        return fail("thumbnailurl url = %s\n");
    url = thumbnails[0].url();
    return 0;
}
