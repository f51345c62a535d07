#include "Session.h"

#include <fstream>

using testbed::NetworkCamera;

namespace {

std::vector<std::string> pathsFrom(const NetworkCamera &camera, const std::string &start, std::size_t count)
{
    std::vector<std::string> paths;
    waitUntil([&] {
        paths.clear();
        for (const auto &request : camera.received(NetworkCamera::http)) {
            if (request.path.rfind(start, 0) == 0)
                paths.push_back(request.path);
        }
        return paths.size() >= count;
    });
    return paths;
}

// Opens and closes a camera. Returns whether it opened.
bool opens(const std::function<int(void **)> &open)
{
    void *handle = &handle;
    const int result = open(&handle);
    EXPECT_EQ(result == 1, handle != nullptr);
    COM_AVD_DEV_CloseCamera(handle);
    return result == 1;
}

} // namespace

TEST_F(SessionTest, MovesAnHttpCamera)
{
    void *const handle = open(COM_AVD_CONNECT_HTTP, 1);
    const std::string start = "/cgi-bin/decoder_control.cgi?command=";
    const struct
    {
        int code;
        char command;
    } cases[] = {{0, '2'}, {2, '1'}, {4, '6'}, {6, '3'}, {1, '0'}, {258, '1'}};
    std::size_t count = 0;
    for (const auto &[code, command] : cases) {
        EXPECT_EQ(COM_AVD_DEV_PTZ_Ctrl_Standard(handle, code, 0), 1);
        EXPECT_EQ(pathsFrom(camera, start, ++count).back(),
                  start + command + "&onestep=1&loginuse=admin&loginpas=camera%231%262")
            << code;
    }
}

TEST_F(SessionTest, ReportsThatAnHttpCameraRefusesThePassword)
{
    void *const handle = open(COM_AVD_CONNECT_HTTP, 1, "guessed");
    COM_AVD_DEV_Start_Real_Play(handle, 0);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_LOGIN_REFUSED).back(), COM_AVD_EVENT_LOGIN_REFUSED);
}

TEST_F(SessionTest, StartsAnHttpCameraAgain)
{
    void *const handle = open(COM_AVD_CONNECT_HTTP, 1);
    for (int round = 0; round < 3; ++round) {
        EXPECT_EQ(COM_AVD_DEV_Start_Real_Play(handle, 0), 1);
        EXPECT_FALSE(nextFrame(handle, COM_AVD_CONNECT_HTTP).empty());
        EXPECT_EQ(COM_AVD_DEV_Stop_Real_Play(handle), 0);
    }
}

TEST_F(SessionTest, AsksTheDistributionServerOnce)
{
    void *const handle = open(COM_AVD_CONNECT_DISTRIBUTE, 1);
    EXPECT_EQ(COM_AVD_DEV_Query_Camera_Status(handle), 2);
    EXPECT_EQ(COM_AVD_DEV_Start_Real_Play(handle, 1), 1);
    EXPECT_EQ(COM_AVD_DEV_Start_Real_Play(handle, 0), 1);
    const auto requests = camera.received(NetworkCamera::distribution, 1);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].body.size(), 276u);
    EXPECT_EQ(requests[0].body[264], 1);
}

TEST_F(SessionTest, OpensWhatTheLookupServiceNames)
{
    const auto reply = [&](const std::string &types) {
        return R"({"device":{"ddnsname":"yard","ip":"127.0.0.1","port":)" + std::to_string(camera.port()) +
               R"(,"username":"admin","password":"",)" + types + "}}";
    };
    const struct
    {
        std::string reply;
        bool opens;
    } cases[] = {{reply(R"("linkTypeId":1,"factoryTypeId":2)"), true},
                 {reply(R"("linkTypeId":1,"factoryTypeId":3)"), true},
                 {reply(R"("linkTypeId":1,"factoryTypeId":6)"), false},
                 {reply(R"("linkTypeId":1,"factoryTypeId":"1")"), false},
                 {reply(R"("linkTypeId":2,"factoryTypeId":1)"), true},
                 {reply(R"("linkTypeId":3,"factoryTypeId":1)"), false},
                 {R"({"device":{"ddnsname":"yard","linkTypeId":1,"factoryTypeId":1}})", false},
                 {R"({"device":{"ddnsname":["yard"],"ip":7}})", false},
                 {R"({"device":"yard"})", false},
                 {R"(["device"])", false},
                 {std::string(2000, '['), false},
                 {std::string(100'000, ' ') + reply(R"("linkTypeId":1,"factoryTypeId":1)"), false},
                 {"not found", false},
                 {"", false}};
    for (const auto &[text, isOpening] : cases) {
        camera.setReply("/ddns/Device!toGetDevice.action", text);
        EXPECT_EQ(opens([&](void **handle) {
                      return COM_AVD_DEV_OpenCameraByDDNS(handle, camera.address().c_str(), "yard&1", 1, 0);
                  }),
                  isOpening)
            << text.substr(0, 200);
    }
    EXPECT_EQ(pathsFrom(camera, "/ddns/Device!toGet", 1).front(),
              "/ddns/Device!toGetDevice.action?oper=1&bean.ddns=yard%261");
}

TEST_F(SessionTest, LearnsTheLoginForAToken)
{
    const auto openWith = [&](const std::string &token, const std::string &host) {
        return opens([&](void **handle) {
            return COM_AVD_DEV_OpenCameraByDistributeWithToken(handle, camera.address().c_str(), "yard", host.c_str(),
                                                               token.c_str(), 0, 1);
        });
    };
    EXPECT_TRUE(openWith(NetworkCamera::token, camera.address()));
    EXPECT_TRUE(opens([&](void **handle) {
        return COM_AVD_DEV_OpenCameraByDDNSWithToken(handle, camera.address().c_str(), NetworkCamera::peerName,
                                                     camera.address().c_str(), NetworkCamera::token, 0, 1);
    }));
    EXPECT_FALSE(openWith("another", camera.address()));
    EXPECT_FALSE(openWith("another\r\ntoken:" + std::string(NetworkCamera::token), camera.address()));
    camera.setReply("/api/assign/device/getDeviceUserInfo",
                    R"({"success":true,"data":{"device":{"equipAdmin":"admin","equipPass":""}}})");
    EXPECT_FALSE(openWith(NetworkCamera::token, camera.address()));
}

TEST_F(SessionTest, LooksUpWhereTheSettingsSay)
{
    const std::string file = testing::TempDir() + "/lookup.json";
    std::ofstream(file) << R"({"deviceLookupHost":")" << camera.address() << R"("})";
    setenv("DORVIK_DEPLOYMENT", file.c_str(), 1);
    const auto openYard = [](void **handle) { return COM_AVD_DEV_OpenCameraByDDNS(handle, "", "yard", 1, 0); };
    EXPECT_TRUE(opens(openYard));
    // The peer-to-peer server is there, too.
    camera.setReply(
        "/ddns/Device!toGetDevice.action",
        R"({"device":{"ddnsname":"yard","ip":"127.0.0.1","port":1,"username":"admin","password":"","linkTypeId":2,)"
        R"("factoryTypeId":1}})");
    EXPECT_TRUE(opens(openYard));
}
