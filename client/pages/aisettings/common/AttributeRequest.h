#pragma once

#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/settings/SettingNames.h"

#include <QPolygon>

// Saves numbered attributes of a camera of the own family, all in one request.
class AttributeRequest
{
public:
    AttributeRequest(const std::string &deviceId, const std::string &deviceToken);

    void add(int id, const google::protobuf::Message &value);
    void addNumber(int id, int value);

    // The intrusion region, which the perimeter alert and the e-bike detection share.
    void addRegion(const QPolygon &corners);

    // Handles events until the service has answered. Returns 0 for success.
    int send();

    // For the log.
    std::string responseText() const { return m_response.ShortDebugString(); }

private:
    iot::api::SaveJsonSettingsReq m_request;
    iot::api::SaveJsonSettingsResp m_response;
};
