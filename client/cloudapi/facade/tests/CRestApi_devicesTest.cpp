#include "FacadeTest.h"

#include "cloudapi/schema/CasApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/LookupApi.pb.h"

#include <thread>

using namespace iot;
using namespace testing;

namespace {

const std::string regionList = "device/region/v2/list";

class Devices : public FacadeTest
{
protected:
    Devices()
    {
        start();
        signIn();
    }

    std::string onlineStatusOf(const std::string &device)
    {
        api::DeviceListByUserIdReq request;
        request.set_deviceid(device);
        request.set_token(cloud->GetUserToken());
        api::DeviceListByUserIdResp response;
        EXPECT_EQ(cloud->DeviceListByUserId(request, response), 0);
        return response.devicelist_size() == 1 ? response.devicelist(0).onlinestatus() : "no device";
    }
};

} // namespace

TEST_F(Devices, AreLookedUpInTheirRegion)
{
    EXPECT_EQ(onlineStatusOf("WW24011101"), "available");
    EXPECT_EQ(onlineStatusOf("WW24011106"), "unavailable");
    EXPECT_EQ(service.requests(regionList).size(), 2u);

    api::RelayIplistReq request;
    request.set_deviceid("WW24011101");
    request.set_token(cloud->GetUserToken());
    api::RelayIplistResp relays;
    EXPECT_EQ(cloud->GetRelayIplist(request, relays), 0);
    EXPECT_EQ(relays.iplist_size(), 1);
    std::string text;
    EXPECT_EQ(cloud->GetRelayIplist(request, text), 0);
    EXPECT_THAT(text, HasSubstr("relayhost"));
    EXPECT_EQ(service.requests(regionList).size(), 2u);

    // Without a region the shared lookup service is used.
    request.set_deviceid("WW24011102");
    service.addFault(regionList, {testbed::Fault::Code, 500});
    EXPECT_EQ(cloud->GetRelayIplist(request, relays), 0);

    // This one has just moved, so its regions are asked for again.
    EXPECT_EQ(onlineStatusOf("WW24013204"), "available");
    const auto requests = service.requests(regionList);
    ASSERT_EQ(requests.size(), 5u);
    EXPECT_THAT(requests[4].body, HasSubstr("startTime"));
}

TEST_F(Devices, GetATokenForEachShare)
{
    api::ShareId2TokenReq request;
    for (const char *share : {"share-11101", "nothing", "share-11102"}) {
        request.add_shared_user_infos()->set_shareid(share);
        request.mutable_shared_user_infos()->rbegin()->set_accesstoken(cloud->GetUserToken());
    }
    api::ShareId2TokenResp response;
    EXPECT_EQ(cloud->ShareId2Token(request, response), 0);
    ASSERT_EQ(response.data_size(), 3);
    EXPECT_EQ(response.data(0).userid(), "70010001");
    EXPECT_EQ(response.data(1).shareid(), "nothing");
    EXPECT_FALSE(response.data(1).has_token());
    EXPECT_NE(response.data(2).token(), "");

    constexpr int success = 200; // but no token
    service.addFault("user/share/token", {testbed::Fault::Code, success});
    response.Clear();
    EXPECT_EQ(cloud->ShareId2Token(request, response), 0);
    EXPECT_FALSE(response.data(0).has_token());
    EXPECT_FALSE(response.data(0).has_userid());
}

TEST_F(Devices, AreServedOnManyThreadsWhileUsersChange)
{
    std::vector<std::thread> threads;
    for (int i = 0; i < 16; ++i) {
        threads.emplace_back([&, i] {
            const std::string device = "WW2401110" + std::to_string(1 + i % 5);
            for (int round = 0; round < 5; ++round) {
                if (i % 4 == 0) {
                    EXPECT_EQ(signInToStore("1380000000" + std::to_string(1 + round % 3)), 0);
                }
                EXPECT_EQ(onlineStatusOf(device), "available");
                api::GetDeviceInfoReq request;
                request.set_deviceid(device);
                api::GetDeviceInfoResp response;
                cloud->GetDeviceInfo(request, response); // may run while the account changes
                EXPECT_NE(cloud->GetVirtualToken(), "");
                qv::SetCurToken(cloud->GetUserToken().c_str());
                EXPECT_STRNE(qv::GetCurToken(), "");
            }
        });
    }
    for (std::thread &thread : threads)
        thread.join();
}
