/*
 * Gives the settings tests a signed-in client, requests for a device and replies with chosen
 * attributes.
 */
#pragma once

#include "cloudapi/facade/tests/FacadeTest.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"

// For tests of settings: somebody has signed in, and there is a camera of each kind.
class SettingsTest : public FacadeTest
{
protected:
    SettingsTest()
    {
        // The service has to run before anybody can sign in, and requestFor needs the token that
        // signing in provides.
        start();
        signIn();
    }

    iot::api::DeviceSettingReq requestFor(const std::string &device) const
    {
        iot::api::DeviceSettingReq request;
        request.set_channelno("");
        request.set_deviceid(device);
        request.set_token(cloud->GetUserToken());
        return request;
    }

    const std::string withAttributes = "WW24011101", withDocument = "WW24011102";
};

inline iot::bms::JsonSettingRsp attributeReply(const std::vector<std::pair<int, std::string>> &attributes)
{
    iot::bms::JsonSettingRsp reply;
    reply.set_code(200);
    for (const auto &[id, value] : attributes) {
        // The data part comes into being with the first attribute, so an empty list gives a
        // successful reply without any data.
        iot::bms::AttributeListItem &attribute = *reply.mutable_data()->add_attributelist();
        attribute.set_id(id);
        attribute.set_value(value);
    }
    return reply;
}
