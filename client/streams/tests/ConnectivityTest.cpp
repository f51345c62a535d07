#include "cloudapi/facade/CRestApiInterface.h"
#include "core/tests/SessionTest.h"

#include <PlatformConnectivity/Connectivity.h>

namespace {

struct FakeSystem : os::Connectivity
{
    std::optional<bool> isInternetReachable() override
    {
        ++polls;
        return fails ? std::nullopt : std::optional<bool>(isOnline);
    }
    std::optional<bool> isConnected() override { return isOnline; }

    std::atomic<bool> isOnline{true}, fails{false};
    std::atomic<int> polls{0};
};

} // namespace

TEST(Connectivity, IsAssumedDuringServiceDiscovery)
{
    InitializeCurl();
    auto *const system = new FakeSystem;
    system->isOnline = false;
    QvNetworkManager::InitializeObject(std::unique_ptr<FakeSystem>(system), std::chrono::milliseconds(5));
    ASSERT_TRUE(QTest::qWaitFor([&] { return system->polls >= 3; }));
    EXPECT_EQ(QvNetworkManager::IsConnectToInternet(), 1);

    const std::string unreachable = "https://127.0.0.1:1/";
    EXPECT_EQ(CRestApiInterface::Instance()->Intialize("key", "secret", "", unreachable), -1);
    EXPECT_TRUE(QTest::qWaitFor([] { return QvNetworkManager::IsConnectToInternet() == 0; }));
    QvNetworkManager::UninitializeObject();
    UnInitializeCurl();
}

TEST_F(SessionTest, TheCloudDecidesWhenTheSystemReportsNoInternet)
{
    const std::string timePath = "pavro/service/support/getUtcTime";
    QvNetworkManager::UninitializeObject();
    const int earlierRequests = requestCount(timePath);
    auto *const system = new FakeSystem;
    QvNetworkManager::InitializeObject(std::unique_ptr<FakeSystem>(system), std::chrono::milliseconds(5));
    const auto waitForPoll = [&] {
        const int count = system->polls + 2;
        ASSERT_TRUE(waitFor([&] { return system->polls >= count; }));
    };
    waitForPoll();
    EXPECT_EQ(requestCount(timePath), earlierRequests);

    system->isOnline = false;
    waitForPoll();
    EXPECT_EQ(QvNetworkManager::IsConnectToInternet(), 1);
    EXPECT_EQ(QvNetworkManager::IsConnected(), 0);

    service.addFault(timePath, {Fault::Empty, 0, 1000000});
    waitForPoll();
    EXPECT_EQ(QvNetworkManager::IsConnectToInternet(), 0);

    system->fails = true;
    system->isOnline = true;
    waitForPoll();
    EXPECT_EQ(QvNetworkManager::IsConnectToInternet(), 0);

    system->fails = false;
    waitForPoll();
    EXPECT_EQ(QvNetworkManager::IsConnectToInternet(), 1);
}
