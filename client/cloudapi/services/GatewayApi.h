#pragma once

#include "cloudapi/schema/BmsDeviceApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/services/BaseApi.h"

#include <cstdint>
#include <string>

namespace iot {

// Asks the gateway about a device's service package, storage regions and settings. Each request carries the token of
// the device's user in place of the client's own. All operations but the two Support ones return a status
// (ReplyStatus.h).
class GatewayApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    int GetUserPackageInfo(const std::string &deviceToken, const bms::GetUserPackageInfoReq &request,
                           bms::GetUserPackageInfoResp &response) const;

    int RegionListVrs(const std::string &deviceToken, const std::string &deviceId,
                      bms::RegionListVrsResp &response) const;
    int RegionList(const std::string &deviceToken, const bms::RegionListV2Req &request,
                   bms::RegionListV2Rsp &response) const;

    // Changes the on-screen text. It is sent compressed; the compressed form replaces the plain one in the request.
    int UpdateCustomOsd(const std::string &deviceToken, bms::UpdateCustomOsdReq &request,
                        bms::CommResp &response) const;

    int SendNotify(const std::string &deviceToken, const bms::DeviceNotifyReq &request,
                   bms::CommonResp &response) const;
    int ShareId2Token(const std::string &deviceToken, const bms::GwShareId2TokenReq &request,
                      bms::GwShareId2TokenRsp &response) const;

    // Settings are attributes: a number, and a JSON string as its value.
    int GetJsonSettings(const std::string &deviceToken, const bms::JsonSettingReq &request,
                        bms::JsonSettingRsp &response) const;
    int SaveJsonSettings(const std::string &deviceToken, const bms::SaveJsonSettingReq &request,
                         bms::CommonResp &response) const;

    // All attributes that the client shows.
    int GetDeviceJsonSetting(const std::string &deviceToken, const std::string &deviceId,
                             bms::JsonSettingRsp &response) const;

    // The settings of a device that has them as XML, turned into JSON. Empty when it fails.
    int GetDeviceXml2JsonSetting(std::string &settings, const std::string &deviceToken, const std::string &deviceId,
                                 const std::string &did) const;

    // Whether a device keeps its settings as attributes: 1 when it does, NotSent when the service could not be asked,
    // and anything else when the device has a document.
    int SupportXml2Json(const std::string &deviceToken, const std::string &deviceId) const;
    int SupportXml2JsonNew(const std::string &deviceToken, const std::string &deviceId) const;

    // The service sends attributes as an object with their numbers as names, the message has a list. 0, 1 when the
    // attributes fit no message, or -1 when there are none.
    static int ConvertSettingJson2Proto(const std::string &reply, bms::JsonSettingRsp &response);
};

} // namespace iot
