#pragma once

#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/services/BaseApi.h"

#include <rapidjson/fwd.h>

#include <string>

namespace iot {

// The client of the device service: lists devices, reads and changes their settings, restarts and removes them, and
// finds out where all other services are. Requests carry the token that their caller put into them. All operations
// return a status (ReplyStatus.h).
class EsdApi : public BaseApi
{
public:
    // `discoveryUrl` is the one URL that is known before the services are discovered.
    EsdApi(std::string accessKey, std::string secret, std::string host, std::string discoveryUrl);

    // Service discovery. Fills in the request's time, its signature under `secret`, and the list of all services.
    int GetDnsList(api::ServiceAddrReq &request, api::ServiceAddrResp &response, const std::string &secret) const;

    int GetUtcTime(api::GetUtcTimeResp &response) const;

    // The request gets the client's access key unless it has one.
    int DeviceListById(api::DeviceListByIdReq &request, api::DeviceListResp &response) const;

    // Always returns 0: devices whose query failed are missing from the response.
    int DeviceListByShareId(api::DeviceListByShareIdReq &request, api::DeviceListResp &response) const;

    // The devices of a user with everything the client shows: settings, capabilities, names. Fills in the request's
    // list of wanted fields.
    int DeviceListByUserId(api::DeviceListByUserIdReq &request, api::DeviceListByUserIdResp &response) const;

    // The service sends some settings in each device's record and others as attributes. This merges the attributes into
    // the records.
    static void MergeAttributes(api::DeviceListByUserIdResp &response);

    int BindWiredCamera(api::BindWiredCameraReq &request, api::BindWiredCameraResp &response) const;
    int RebootDevice(const api::RebootDeviceReq &request, api::RebootDeviceResp &response) const;
    int DeviceUnregist(api::DeviceUnregistReq &request, api::DeviceUnregistResp &response) const;

    // The settings of a device as an XML document, and changes to parts of it.
    int GetDeviceSetting(const api::DeviceSettingReq &request, api::DeviceSettingResp &response) const;
    int SaveDeviceSetting(const api::SaveDeviceSettingReq &request, api::SaveDeviceSettingResp &response) const;

    // Settings as attributes: a number, and a JSON string as its value. The request gets the client's access key and
    // the time.
    int UpdateJsonSettings(api::SaveJsonSettingsReq &request, api::SaveJsonSettingsResp &response) const;

    // Turns motion detection in zones on or off, and changes the zones.
    int UpdateDetectInfo(const api::UpdateDetectReq &request) const;

private:
    // Reads a device's attributes: an object whose members each have a number and a JSON value.
    static void ParseCarnary(const rapidjson::Value &element, api::DeviceListItem &device);
    static void ParseAttrbuteInfo(const api::AttributeInfo &info, bool keepsAttributes, api::DeviceListItem &device);
    static void ParseCanaryset(const std::string &capabilities, api::SupportValues &support);

    const std::string m_discoveryUrl;
};

} // namespace iot
