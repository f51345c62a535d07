#pragma once

#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/services/BaseApi.h"

#include <rapidjson/fwd.h>

#include <string>

namespace iot {

// The client of the device service: lists devices, reads and changes their settings, restarts and removes them, and
// finds out where all other services are. Requests carry the token that their caller put into them. All operations give
// back a status (ReplyStatus.h).
class EsdApi : public BaseApi
{
public:
    // `discoveryUrl` is the one address that is known before the services are discovered.
    EsdApi(std::string accessKey, std::string secret, std::string host, std::string discoveryUrl);

    // Where the services are. The request gets its time, its signature under `secret`, and the wish for all services.
    int GetDnsList(api::ServiceAddrReq &request, api::ServiceAddrResp &response, const std::string &secret) const;

    int GetUtcTime(api::GetUtcTimeResp &response) const;

    // The request gets the client's access key unless it has one.
    int DeviceListById(api::DeviceListByIdReq &request, api::DeviceListResp &response) const;

    // Always 0: devices that could not be asked for are missing from the response.
    int DeviceListByShareId(api::DeviceListByShareIdReq &request, api::DeviceListResp &response) const;

    // The devices of a user with all that the client shows of them: settings, capabilities, names. The request gets the
    // list of what is wanted.
    int DeviceListByUserId(api::DeviceListByUserIdReq &request, api::DeviceListByUserIdResp &response) const;

    // The service tells one half of this in each device's record, and the other in attributes. This puts the latter
    // into the records.
    static void MergeAttributes(api::DeviceListByUserIdResp &response);

    int BindWiredCamera(api::BindWiredCameraReq &request, api::BindWiredCameraResp &response) const;
    int RebootDevice(const api::RebootDeviceReq &request, api::RebootDeviceResp &response) const;
    int DeviceUnregist(api::DeviceUnregistReq &request, api::DeviceUnregistResp &response) const;

    // The settings of a device as an XML document, and changes to parts of it.
    int GetDeviceSetting(const api::DeviceSettingReq &request, api::DeviceSettingResp &response) const;
    int SaveDeviceSetting(const api::SaveDeviceSettingReq &request, api::SaveDeviceSettingResp &response) const;

    // Settings as attributes: a number, and a JSON text as its value. The request gets the client's access key and the
    // time.
    int UpdateJsonSettings(api::SaveJsonSettingsReq &request, api::SaveJsonSettingsResp &response) const;

    // Switches the detection of movements in zones on and off, and changes the zones.
    int UpdateDetectInfo(const api::UpdateDetectReq &request) const;

private:
    // What the service tells of a device beside its record: an object of attributes, each a number and a JSON text.
    static void ParseCarnary(const rapidjson::Value &element, api::DeviceListItem &device);
    static void ParseAttrbuteInfo(const api::AttributeInfo &info, bool keepsAttributes, api::DeviceListItem &device);
    static void ParseCanaryset(const std::string &capabilities, api::SupportValues &support);

    const std::string m_discoveryUrl;
};

} // namespace iot
