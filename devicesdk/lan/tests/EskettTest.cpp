#include "LocalNetwork.h"
#include "Reports.h"

#include <Eskett/Eskett.h>
#include <Testbed/LanCamera.h>
#include <Testbed/OpenResources.h>

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <cstring>
#include <ctime>
#include <optional>
#include <thread>

using namespace std::chrono_literals;
using testbed::LanCamera;
using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::Ge;
using testing::MatchesRegex;
using testing::SizeIs;

namespace {

std::string fromHex(const std::string &text)
{
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); i += 2)
        bytes += static_cast<char>(std::stoi(text.substr(i, 2), nullptr, 16));
    return bytes;
}

// A camera's record, and the key and IV that follow from it. These were computed by another program.
struct Device
{
    const char *tag, *key, *base, *iv;
    const char *cipherKey, *cipherIv;
};

constexpr Device yard{"WW24011101",
                      "3f7a9c2e51d8b046",
                      "base-1",
                      "c4e8a1907b6d2f35",
                      "2e8acf640cf95b381a8e73acebfd2ca3",
                      "7ed89d3d54ab506d18dd21f0bbab2ba0"};

LanDeviceParam recordOf(const Device &device)
{
    LanDeviceParam record{};
    std::strcpy(record.tagText, device.tag);
    std::strcpy(record.keyText, device.key);
    std::strcpy(record.baseText, device.base);
    std::strcpy(record.ivText, device.iv);
    std::strcpy(record.sessionId, "session 1");
    record.port = LanCamera::port;
    return record;
}

// Repeats an exchange whose reply came too late, as happens on a busy machine.
template <typename Exchange>
int resultOf(Exchange exchange, int expected)
{
    int result = exchange();
    for (int tries = 0; tries < 5 && result == ESKETT_NO_REPLY && result != expected; ++tries)
        result = exchange();
    return result;
}

class EskettTest : public testing::Test
{
protected:
    void SetUp() override
    {
        if (!enterLocalNetwork())
            GTEST_SKIP() << "the system does not allow a network for tests";
        camera.emplace(fromHex(yard.cipherKey), fromHex(yard.cipherIv), "old");
        finder = createUdpSendHanle();
        setGetDeviceListCallBack(finder, reportCamera, &reports);
        setGetDeviceInfoNotifyCallBack(finder, reportNotice, &reports);
    }

    void TearDown() override { destoryUdpSocket(finder); }

    int check(const std::string &password, char *out = nullptr, int size = 0)
    {
        return checkingUserInfo(finder, localAddress, LanCamera::user, password.c_str(), &record, out, size);
    }

    int change(const std::string &from, const std::string &to, char *out = nullptr, int size = 0)
    {
        return changePassWord(finder, localAddress, from.c_str(), to.c_str(), &record, out, size);
    }

    std::optional<LanCamera> camera;
    LanDeviceParam record = recordOf(yard);
    Reports reports;
    void *finder = nullptr;
};

constexpr char answer[] = R"(192.168.7.2 {"name":"yard","response":1})";

} // namespace

TEST_F(EskettTest, FindsACameraByBroadcastAndMulticast)
{
    getDeviceListByBroadcast(finder); // not started: nothing is sent
    ASSERT_EQ(startUdpSendProcess(finder), 0);
    getDeviceListByBroadcast(finder);
    EXPECT_THAT(reports.take(2), ElementsAre(answer, answer));

    const auto requests = camera->requests();
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[0], requests[1]);
    ASSERT_THAT(requests[0], MatchesRegex("\\{\n    \"request\": 1,\n    \"time\": \"[-0-9]{10} [:0-9]{8}\",\n"
                                          "    \"sessionid\": \"[0-9]{13}\",\n    \"version\": \"2.0\"\n\\}"));
    // The time is that of the session id, eight hours ahead of UTC.
    std::tm fields{};
    strptime(requests[0].substr(requests[0].find("time") + 8, 19).c_str(), "%Y-%m-%d %H:%M:%S", &fields);
    const long session = std::stol(requests[0].substr(requests[0].find("sessionid") + 13, 13)) / 1000;
    EXPECT_LE(std::abs(timegm(&fields) - 8 * 3600 - session), 1);
}

TEST_F(EskettTest, ListensFromStartToStop)
{
    const long threads = testbed::threadCount();
    const std::string notice = R"({"response":10,"mac":")" + std::string(64, 'm') + R"(+","key2":"k","netstatus":3})";
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(startUdpSendProcess(finder), 0);
        EXPECT_EQ(startUdpSendProcess(finder), 0);
        EXPECT_TRUE(testbed::threadCountFallsTo(threads + 1));
        camera->sendNotice("response");
        camera->sendNotice(R"({"text":"response"})");
        camera->sendNotice(R"({"response":11})");
        camera->sendNotice(notice);
        camera->sendNotice(R"({"response":10,"mac":5,"status":"1"})");
        EXPECT_THAT(reports.take(2), ElementsAre(std::string(64, 'm') + "|192.168.7.2|k||003", "|192.168.7.2|||000"));
        stopUdpSendProcess(finder);
        stopUdpSendProcess(finder);
        EXPECT_TRUE(testbed::threadCountFallsTo(threads));
        camera->sendNotice(notice);
    }
    void *const other = createUdpSendHanle();
    EXPECT_EQ(startUdpSendProcess(other), 0);
    EXPECT_EQ(startUdpSendProcess(finder), -1) << "the ports are taken";
    destoryUdpSocket(other);
    EXPECT_EQ(startUdpSendProcess(finder), 0);
}

TEST_F(EskettTest, MayBeStoppedByACallback)
{
    struct Context
    {
        void (*end)(void *);
        void *finder = createUdpSendHanle();
        Reports reports = {};
    };
    for (const auto end : {stopUdpSendProcess, destoryUdpSocket}) {
        // A callback that destroys its handle may end later than the test, so this stays.
        static auto &contexts = *new std::vector<Context *>;
        Context &context = *contexts.emplace_back(new Context{end});
        setGetDeviceListCallBack(
            context.finder,
            [](const char *, const char *, void *user) {
                auto &self = *static_cast<Context *>(user);
                setGetDeviceListCallBack(self.finder, nullptr, nullptr); // a second answer follows
                stopUdpSendProcess(self.finder);
                EXPECT_EQ(startUdpSendProcess(self.finder), 0);
                self.end(self.finder);
                self.reports.add("ended");
            },
            &context);
        EXPECT_EQ(startUdpSendProcess(context.finder), 0);
        getDeviceListByBroadcast(context.finder);
        EXPECT_THAT(context.reports.take(1), ElementsAre("ended"));
        destoryUdpSocket(context.finder);
        EXPECT_EQ(startUdpSendProcess(finder), 0) << "the ports are free again";
        stopUdpSendProcess(finder);
    }
}

TEST_F(EskettTest, AsksOneCamera)
{
    char text[100] = "before";
    getDeviceInfoByUnicast(finder, localAddress, text, sizeof text);
    EXPECT_STREQ(text, R"({"name":"yard","response":1})");

    char small[] = "before";
    getDeviceInfoByUnicast(finder, localAddress, small, sizeof small);
    EXPECT_STREQ(small, "before");

    camera->setReplies(1, {"", R"({"response":6,"code":0,"key3":""})", R"({"response":"1"})", R"({"response":1})"});
    getDeviceInfoByUnicast(finder, localAddress, text, sizeof text);
    EXPECT_STREQ(text, R"({"response":1})");

    camera->setReplies(1, {});
    getDeviceInfoByUnicast(finder, localAddress, text, sizeof text);
    getDeviceInfoByUnicast(finder, "yard", text, sizeof text);
    EXPECT_STREQ(text, R"({"response":1})");
    startUdpSendProcess(finder);
    camera->sendNotice(R"({"response":10})");
    EXPECT_THAT(reports.take(1), ElementsAre("|192.168.7.2|||000")) << "a query calls nothing back";
}

TEST_F(EskettTest, EndsAQueryThatForeignDatagramsProlong)
{
    camera.reset();
    const int descriptor = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(LanCamera::port);
    ASSERT_EQ(bind(descriptor, reinterpret_cast<sockaddr *>(&address), sizeof address), 0);
    std::atomic<bool> isEnding = false;
    std::thread noise([&] {
        char query[2048];
        socklen_t size = sizeof address;
        recvfrom(descriptor, query, sizeof query, 0, reinterpret_cast<sockaddr *>(&address), &size);
        while (!isEnding) {
            sendto(descriptor, "noise", 5, 0, reinterpret_cast<sockaddr *>(&address), size);
            std::this_thread::sleep_for(50ms);
        }
    });
    char text[] = "before";
    const auto start = std::chrono::steady_clock::now();
    getDeviceInfoByUnicast(finder, localAddress, text, sizeof text);
    EXPECT_GT(std::chrono::steady_clock::now() - start, 2s);
    isEnding = true;
    noise.join();
    close(descriptor);
    EXPECT_STREQ(text, "before");
}

TEST_F(EskettTest, ChecksALoginAndChangesThePassword)
{
    char key[16] = "before";
    EXPECT_EQ(change("old", "new", key, sizeof key), ESKETT_OK);
    EXPECT_STREQ(key, "") << "there was no check yet";
    EXPECT_EQ(camera->password(), "new");
    std::strcpy(key, "before");
    EXPECT_EQ(check("old", key, sizeof key), ESKETT_WRONG_LOGIN);
    EXPECT_EQ(change("old", "newer"), ESKETT_REFUSED);
    EXPECT_EQ(check("new", key, sizeof LanCamera::keyText - 1), ESKETT_OK);
    EXPECT_STREQ(key, "before") << "the key text does not fit";
    EXPECT_EQ(check("new", key, sizeof key), ESKETT_OK);
    EXPECT_STREQ(key, LanCamera::keyText);
    std::strcpy(key, "before");
    EXPECT_EQ(change("new", "\"n\\ä\n", key, sizeof key), ESKETT_OK);
    EXPECT_STREQ(key, LanCamera::keyText);
    EXPECT_EQ(camera->password(), "\"n\\ä\n");

    const auto requests = camera->requests();
    EXPECT_THAT(requests[0], MatchesRegex("\\{\n    \"request\": 7,\n    \"time\": \"[-: 0-9]{19}\",\n"
                                          "    \"sessionid\": \"session 1\",\n    \"oldpassword \": \"old\",\n"
                                          "    \"password\": \"new\"\n\\}"));
    EXPECT_THAT(requests[1], MatchesRegex("\\{\n    \"request\": 6,\n    \"time\": \"[-: 0-9]{19}\",\n"
                                          "    \"sessionid\": \"session 1\",\n    \"username\": \"admin\",\n"
                                          "    \"password\": \"old\"\n\\}"));
}

TEST_F(EskettTest, DerivesTheKeyOfEachCamera)
{
    // The mixed key ends at its first zero byte: at the end, in the middle and at once.
    constexpr char longKey[] = "a key of more than sixteen characters";
    const Device devices[] = {
        yard,
        {"tag146", longKey, "b", "short iv", "8768497d1dc627443809893a4738108e", "95204d6a10c621540000000000000000"},
        {"tag327", longKey, "b", "short iv", "00000000000000000000000000000000", "00000000000000000000000000000000"},
        {"", "", "", "", "00000000000000000000000000000000", "00000000000000000000000000000000"},
    };
    for (const Device &device : devices) {
        camera.reset();
        camera.emplace(fromHex(device.cipherKey), fromHex(device.cipherIv), "old");
        record = recordOf(device);
        EXPECT_EQ(resultOf([&] { return check("old"); }, ESKETT_OK), ESKETT_OK) << device.tag;
    }
}

TEST_F(EskettTest, TellsWhatBecameOfARequest)
{
    const struct
    {
        std::vector<std::string> replies;
        int checked, changed;
    } cases[] = {
        {{}, ESKETT_NO_REPLY, ESKETT_NO_REPLY},
        {{""}, ESKETT_REFUSED, ESKETT_REFUSED},
        {{"no answer"}, ESKETT_REFUSED, ESKETT_REFUSED},
        {{"response"}, ESKETT_BAD_REPLY, ESKETT_BAD_REPLY},
        {{R"(["response"])"}, ESKETT_BAD_REPLY, ESKETT_BAD_REPLY},
        {{R"({"response":"6","code":0,"key3":""})"}, ESKETT_BAD_REPLY, ESKETT_BAD_REPLY},
        {{"\"response\"" + std::string(5000, '[')}, ESKETT_BAD_REPLY, ESKETT_BAD_REPLY},
        {{std::string(5000, '[') + "\"response\""}, ESKETT_BAD_REPLY, ESKETT_BAD_REPLY},
        {{R"({"response":6,"code":0,"key3":"k"})"}, ESKETT_OK, ESKETT_NO_REPLY},
        {{R"({"response":6,"code":null,"key3":"k"})"}, ESKETT_OK, ESKETT_NO_REPLY},
        {{R"({"response":6,"code":0,"key3":5})"}, ESKETT_WRONG_LOGIN, ESKETT_NO_REPLY},
        {{R"({"response":6,"code":0})"}, ESKETT_WRONG_LOGIN, ESKETT_NO_REPLY},
        {{R"({"response":6,"key3":"k"})"}, ESKETT_WRONG_LOGIN, ESKETT_NO_REPLY},
        {{R"({"response":6,"code":5,"key3":"k"})"}, ESKETT_WRONG_LOGIN, ESKETT_NO_REPLY},
        {{R"({"response":7,"code":0})"}, ESKETT_NO_REPLY, ESKETT_OK},
        {{R"({"response":7,"code":1})"}, ESKETT_NO_REPLY, ESKETT_REFUSED},
        {{R"({"response":7,"code":"0"})"}, ESKETT_NO_REPLY, ESKETT_REFUSED},
        {{R"({"response":7})"}, ESKETT_NO_REPLY, ESKETT_REFUSED},
        {{R"({"response":2,"code":0})"}, ESKETT_NO_REPLY, ESKETT_NO_REPLY},
        // The right reply counts, whatever comes before it.
        {{"", "response", R"({"response":10})", R"({"response":6,"code":0,"key3":"k"})", R"({"response":7,"code":0})"},
         ESKETT_OK,
         ESKETT_OK},
    };
    for (const auto &one : cases) {
        for (const int request : {6, 7})
            camera->setReplies(request, one.replies);
        const std::string text = one.replies.empty() ? "" : one.replies.front().substr(0, 60);
        EXPECT_EQ(resultOf([&] { return check("old"); }, one.checked), one.checked) << text;
        EXPECT_EQ(resultOf([&] { return change("old", "new"); }, one.changed), one.changed) << text;
    }
    EXPECT_THAT(reports.take(2), AllOf(SizeIs(Ge(2)), Each("|192.168.7.2|||000")));

    EXPECT_EQ(checkingUserInfo(finder, "yard", "", "", &record, nullptr, 0), ESKETT_NOT_SENT);
    EXPECT_EQ(check(std::string(70000, 'p')), ESKETT_NOT_SENT);
    EXPECT_EQ(checkingUserInfo(finder, localAddress, "", "", nullptr, nullptr, 0), ESKETT_REFUSED);
}

TEST_F(EskettTest, RefusesHandlesThatAreNotOpen)
{
    void *const closed = createUdpSendHanle();
    destoryUdpSocket(closed);
    char text[] = "before";
    for (void *const handle : {closed, static_cast<void *>(nullptr)}) {
        EXPECT_EQ(startUdpSendProcess(handle), -1);
        EXPECT_EQ(checkingUserInfo(handle, localAddress, "admin", "old", &record, text, sizeof text), -1);
        EXPECT_EQ(changePassWord(handle, localAddress, "old", "new", &record, text, sizeof text), -1);
        setGetDeviceListCallBack(handle, reportCamera, &reports);
        setGetDeviceInfoNotifyCallBack(handle, reportNotice, &reports);
        getDeviceListByBroadcast(handle);
        getDeviceInfoByUnicast(handle, localAddress, text, sizeof text);
        stopUdpSendProcess(handle);
        destoryUdpSocket(handle);
    }
    EXPECT_STREQ(text, "before");
    EXPECT_TRUE(camera->requests().empty());
}

TEST_F(EskettTest, MayBeUsedByManyThreadsAndDestroyedMeanwhile)
{
    for (int round = 0; round < 20; ++round) {
        void *const handle = createUdpSendHanle();
        std::atomic<int> checks = 0;
        std::atomic<bool> isEnding = false;
        std::vector<std::thread> threads;
        const auto repeat = [&](auto operation) {
            threads.emplace_back([&, operation] {
                for (; !isEnding; std::this_thread::sleep_for(1ms)) // the camera has 300 ms to answer
                    operation();
            });
        };
        for (int i = 0; i < 2; ++i) {
            repeat([&] { startUdpSendProcess(handle); });
            repeat([&] {
                char key[20];
                checks += checkingUserInfo(handle, localAddress, "admin", "old", &record, key, sizeof key) == ESKETT_OK;
                changePassWord(handle, localAddress, "old", "old", &record, key, sizeof key);
            });
        }
        repeat([&] {
            getDeviceListByBroadcast(handle);
            setGetDeviceListCallBack(handle, reportCamera, &reports);
            setGetDeviceInfoNotifyCallBack(handle, reportNotice, &reports);
        });
        repeat([&] { stopUdpSendProcess(handle); });
        for (const auto end = std::chrono::steady_clock::now() + 20s;
             checks < 5 && std::chrono::steady_clock::now() < end;)
            std::this_thread::yield();
        EXPECT_GE(checks, 5);
        destoryUdpSocket(handle);
        isEnding = true;
        for (std::thread &thread : threads)
            thread.join();
        ASSERT_EQ(startUdpSendProcess(finder), 0) << "the ports are free again, whoever has started last";
        stopUdpSendProcess(finder);
    }
}

TEST_F(EskettTest, EndsWithTheProcess)
{
    // Nobody stops this one. A crash at the exit fails the test.
    void *const running = createUdpSendHanle();
    EXPECT_EQ(startUdpSendProcess(running), 0);
    getDeviceListByBroadcast(running);
}

TEST_F(EskettTest, LeavesNothingBehindAfter200Rounds)
{
    const auto useOnce = [&] {
        void *const handle = createUdpSendHanle();
        startUdpSendProcess(handle);
        getDeviceListByBroadcast(handle);
        const auto exchange = [&] {
            return checkingUserInfo(handle, localAddress, "admin", "old", &record, nullptr, 0);
        };
        EXPECT_EQ(resultOf(exchange, ESKETT_OK), ESKETT_OK);
        destoryUdpSocket(handle);
    };
    const long threads = testbed::threadCount();
    useOnce();
    const long descriptors = testbed::descriptorCount(), heap = testbed::heapInUse();
    for (int round = 0; round < 200; ++round)
        useOnce();
    EXPECT_TRUE(testbed::threadCountFallsTo(threads));
    EXPECT_EQ(testbed::descriptorCount(), descriptors);
    EXPECT_LT(testbed::heapInUse() - heap, 200 * 1000) << "bytes, of which the camera's record is a part";
}
