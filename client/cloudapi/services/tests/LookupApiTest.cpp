#include "cloudapi/services/LookupApi.h"

#include "ClientTest.h"
#include "cloudapi/transport/tests/WrittenLog.h"

using namespace iot;
using namespace testing;

namespace {

const char camera[] = "WW24011101";

class Lookup : public ClientTest
{
protected:
    LookupApi lookup{key, secret, host};
    const std::string token = signIn();
};

} // namespace

TEST_F(Lookup, FindsTheRelayOfADevice)
{
    api::RelayIplistReq device;
    device.set_deviceid(camera);
    device.set_token(token);
    api::RelayIplistResp relays;
    std::string text;
    EXPECT_EQ(lookup.GetRelayIplist(device, relays), 0);
    EXPECT_EQ(relays.iplist(0).deviceid(), camera);
    EXPECT_EQ(lookup.GetRelayIplist(device, text), 0);
    EXPECT_THAT(text, HasSubstr("\"iplist\""));

    api::OnlineStatusReq wanted;
    wanted.mutable_data()->set_deviceid(camera);
    api::OnlineStatusRsp online;
    EXPECT_EQ(lookup.OnlineStatus(token, wanted, online), 0);
    EXPECT_EQ(online.data().onlinestatus(), 1);

    // A region's own service has a bare host, and stands in for one call only.
    lookup.SetHost("localhost:1");
    const std::string regional = service.url().substr(std::string("https://").size());
    EXPECT_EQ(lookup.GetRelayIplist(regional, device, relays), 0);
    EXPECT_EQ(lookup.GetRelayIplist(regional, device, text), 0);
    EXPECT_EQ(lookup.OnlineStatus(regional, token, wanted, online), 0);
    EXPECT_EQ(lookup.GetRelayIplist("", device, relays), NotSent);
    EXPECT_EQ(lookup.GetRelayIplist(device, relays), NotSent);
}

TEST_F(Lookup, HasARelayAssignedUnderTheKeyOfTheCallerOrItsOwn)
{
    api::AssignRelayIpReq request;
    request.set_jsonobject(R"({"deviceid":"WW24011101","token":")" + token + "\"}");
    api::AssignRelayIpResp relay;
    EXPECT_EQ(lookup.AssignRelayIp(request, relay), 0);
    EXPECT_EQ(request.accesskey(), key);
    EXPECT_EQ(relay.relayport(), std::to_string(service.relay().port()));

    request.set_accesskey("another");
    std::string text;
    EXPECT_EQ(lookup.AssignRelayIp(request, text), 0);
    EXPECT_THAT(text, HasSubstr("\"relayhost\""));
    EXPECT_THAT(service.requests("lookup/sigV2/assignRelayIp").at(1).body, HasSubstr("accessKey=another&"));
}

TEST_F(Lookup, WakesDevices)
{
    const std::string path = "lookup/sigV2/bellWakeUp";
    const WrittenLog log;
    EXPECT_EQ(lookup.deviceWakeUp(R"(a "bell")", "1"), 0) << "whatever the service says";
    EXPECT_THAT(service.requests(path).at(0).body, HasSubstr("jsonObject={\n"
                                                             "    \"productkey\": \"" +
                                                             key +
                                                             "\",\n"
                                                             "    \"deviceid\": \"a \\\"bell\\\"\",\n"
                                                             "    \"wakeup\": \"1\"\n"
                                                             "}&"));
    service.addFault(path, {testbed::Fault::CutOff});
    EXPECT_EQ(lookup.deviceWakeUp(camera, "1"), NotSent);
    EXPECT_THAT(log.text(), Not(HasSubstr(key)));
}
