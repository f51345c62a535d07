#include "Reports.h"

#include <Eskett/Eskett.h>
#include <Testbed/LanCamera.h>

#include <gmock/gmock.h>

#include <sched.h>
#include <unistd.h>

#include <cstdlib>
#include <optional>
#include <thread>

using testing::UnorderedElementsAre;

namespace {

bool run(const std::string &commands)
{
    return std::system(("set -e; " + commands).c_str()) == 0;
}

// A network with a camera at 10.7.<number>.2, in which this machine has the address 10.7.<number>.1.
struct CameraNetwork
{
    explicit CameraNetwork(int number)
    {
        const std::string name = "cameras" + std::to_string(number), start = "10.7." + std::to_string(number) + ".";
        const std::string machine = std::to_string(gettid());
        // The camera's thread and sockets stay in the network that this thread enters.
        std::thread([&] {
            if (unshare(CLONE_NEWNET) == 0 &&
                run("ip link add name eth0 type veth peer name " + name + " netns " + machine + "; ip address add " +
                    start + "2/24 dev eth0; ip link set eth0 up; ip route add default dev eth0"))
                camera.emplace("", "", "");
        }).join();
        isJoined = camera && run("ip address add " + start + "1/24 dev " + name + "; ip link set " + name +
                                 " up; until ip link show " + name + " | grep -q 'state UP'; do sleep 0.01; done");
    }

    std::optional<testbed::LanCamera> camera;
    bool isJoined = false;
};

} // namespace

TEST(Networks, AreAllSearchedWhateverTheRoutes)
{
    for (const std::string defaultRoute : {"", "ip route add default via 10.7.1.2"}) {
        SCOPED_TRACE(defaultRoute);
        if (unshare(CLONE_NEWNET) != 0)
            GTEST_SKIP() << "the system does not allow a network for tests";
        CameraNetwork first(1);
        ASSERT_TRUE(first.isJoined && run(defaultRoute));

        Reports reports;
        void *const finder = createUdpSendHanle();
        setGetDeviceListCallBack(finder, reportCamera, &reports);
        setGetDeviceInfoNotifyCallBack(finder, reportNotice, &reports);
        ASSERT_EQ(startUdpSendProcess(finder), 0);
        CameraNetwork second(2); // is connected only now
        ASSERT_TRUE(second.isJoined);
        getDeviceListByBroadcast(finder);
        const std::string answer = R"( {"name":"yard","response":1})";
        // To the broadcast and to the multicast.
        EXPECT_THAT(reports.take(4), UnorderedElementsAre("10.7.1.2" + answer, "10.7.1.2" + answer, "10.7.2.2" + answer,
                                                          "10.7.2.2" + answer));
        first.camera->sendNotice(R"({"response":10})");
        second.camera->sendNotice(R"({"response":10})");
        EXPECT_THAT(reports.take(2), UnorderedElementsAre("|10.7.1.2|||000", "|10.7.2.2|||000"));
        destoryUdpSocket(finder);
    }
}
