#include "FacadeTest.h"

#include "cloudapi/facade/DevRegion.h"

#include <future>

using namespace testing;
using namespace zarn::region;
using testbed::Fault;

namespace {

const std::string regionList = "device/region/v2/list", camera = "WW24011101";

class RegionCache : public FacadeTest
{
protected:
    RegionCache()
    {
        start();
        signIn();
    }

    std::size_t requests() { return service.requests(regionList).size(); }

    RegionAddr region;
};

} // namespace

TEST_F(RegionCache, AsksOnceForEachDevice)
{
    DevRegion cache;
    const std::string token = cloud->GetUserToken();
    service.addFault(regionList, {Fault::Code, 500});
    EXPECT_EQ(cache.GetRegion(camera, token, region), iot::ServiceCode + 500);
    EXPECT_EQ(requests(), 1u);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(cache.GetRegion(camera, token, region), 0);
        EXPECT_EQ(region.region, "east");
        EXPECT_THAT(region.lookup_server, StartsWith("east."));
        EXPECT_EQ(requests(), 2u);
    }

    // The gateway knows no region.
    RegionAddr none;
    service.addFault(regionList, {Fault::Code, 200, 3});
    EXPECT_EQ(cache.GetRegion("WW24011102", token, none), 0);
    EXPECT_EQ(none.region, "");
    EXPECT_EQ(requests(), 5u);
}

TEST_F(RegionCache, AsksOnceForSeveralCallers)
{
    DevRegion cache;
    service.addFault(regionList, {Fault::Slow, 500});
    const auto first =
        std::async(std::launch::async, [&] { return cache.BuildCache(camera, cloud->GetUserToken(), 0); });
    while (requests() == 0)
        std::this_thread::yield();
    EXPECT_EQ(cache.GetRegion(camera, cloud->GetUserToken(), region), 0);
    EXPECT_EQ(region.region, "east");
    EXPECT_EQ(requests(), 1u);
}

TEST_F(RegionCache, KeepsOlderRegionsWhenTheDeviceMoves)
{
    DevRegion cache;
    const std::string token = cloud->GetUserToken();
    ASSERT_EQ(cache.BuildCache(camera, token, 0), 0);
    const std::vector<RegionAddr> all = cache.KnownRegions(camera);
    ASSERT_EQ(all.size(), 2u);
    ASSERT_EQ(cache.BuildCache(camera, token, all[0].startTime), 0);
    EXPECT_EQ(cache.KnownRegions(camera).size(), 2u);
    EXPECT_EQ(cache.KnownRegions(camera)[1].region, "north");
}

TEST_F(RegionCache, RenewsWhatIsTooOld)
{
    DevRegion cache(std::chrono::milliseconds(-1));
    EXPECT_EQ(cache.BuildCache(camera, cloud->GetUserToken(), 0), 0);
    service.addFault(regionList, {Fault::Code, 500, 3});
    EXPECT_EQ(cache.GetRegion(camera, cloud->GetUserToken(), region), iot::ServiceCode + 500);
    EXPECT_EQ(region.region, "");
    ASSERT_EQ(requests(), 4u);
    EXPECT_THAT(service.requests(regionList)[3].body, HasSubstr("startTime"));
}

TEST_F(RegionCache, DoesWithoutASilentGateway)
{
    DevRegion cache(std::chrono::milliseconds(-1));
    EXPECT_EQ(cache.BuildCache(camera, cloud->GetUserToken(), 0), 0);
    service.addFault(regionList, {Fault::Slow, 60'000, 3});
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(cache.GetRegion(camera, cloud->GetUserToken(), region), iot::NotSent);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST_F(RegionCache, IsThereForOthersWhileTheGatewayTakesItsTime)
{
    DevRegion cache;
    const std::string token = cloud->GetUserToken();
    ASSERT_EQ(cache.GetRegion(camera, token, region), 0);

    constexpr int longerThanALookUp = 2000;
    service.addFault(regionList, {Fault::Slow, longerThanALookUp});
    const auto slow = std::async(std::launch::async, [&] {
        RegionAddr other;
        return cache.GetRegion("WW24011102", token, other);
    });
    while (requests() < 2)
        std::this_thread::yield();
    EXPECT_EQ(cache.GetRegion(camera, token, region), 0);
    EXPECT_EQ(slow.wait_for(std::chrono::seconds(0)), std::future_status::timeout);
}
