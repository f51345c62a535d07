#include <PlatformOs/Folders.h>
#include <PushService/PushService.h>
#include <Testbed/BrokenNetwork.h>
#include <Wexholm/IPC.h>

#include <QDir>
#include <QElapsedTimer>
#include <QProcess>
#include <QTest>

#include <gtest/gtest.h>

#include <optional>

namespace {

const std::string user = "13800000001";

// Silences this process's open connections at a port, as when a cable is pulled.
void silenceConnectionsTo(int port)
{
    for (const QFileInfo &entry : QDir("/proc/self/fd").entryInfoList(QDir::Files | QDir::System)) {
        const int descriptor = entry.fileName().toInt();
        sockaddr_in own{}, peer{};
        socklen_t ownSize = sizeof own, peerSize = sizeof peer;
        if (getsockname(descriptor, reinterpret_cast<sockaddr *>(&own), &ownSize) == 0 &&
            getpeername(descriptor, reinterpret_cast<sockaddr *>(&peer), &peerSize) == 0 && own.sin_port == htons(port))
            testbed::silence(descriptor);
    }
}

// This process is the client; it starts the real relay program.
class Relay : public testing::Test
{
protected:
    Relay()
    {
        pushService->addToSettings();
        setenv("LD_LIBRARY_PATH", PRODUCTS, 1);

        IPC::IPC_Init(IPC::IPC_MODULE_HOST, "Dorvik", 0);
        IPC::IPC_SetMsgCallback(
            [](void *test, const char *message, int) {
                int id = 0;
                QString type, content;
                IPC::IPC_ParseSendMsg(message, id, type, content);
                if (type == "grpc_new_msg")
                    static_cast<Relay *>(test)->messages << content;
                else if (type == "grpc_ready")
                    static_cast<Relay *>(test)->logIn();
                else if (type == "ipc_heartbeat")
                    ++static_cast<Relay *>(test)->heartbeats;
                else
                    static_cast<Relay *>(test)->logins << type;
            },
            this);
    }

    ~Relay() override { IPC::IPC_SetMsgCallback(nullptr, nullptr); }

    void start(const std::string &name = user)
    {
        IPC::IPC_StartProcess("RelayUnderTest",
                              R"({"online":true,"processId":0,"processName":"Dorvik","userName":")" + name + "\"}", 0);
    }

    void send(const char *type, const std::string &content = "")
    {
        QString message;
        IPC::IPC_GetSendMsg(message, 0, type, content.c_str());
        IPC::IPC_SendMsg(message.toUtf8(), 0);
    }

    void logIn() { send("grpc_login", token); }

    static bool logSays(const std::string &text)
    {
        std::string log;
        os::readFile(os::writableFolder() + "/log/RelayUnderTest/RelayUnderTest.log", log);
        return log.find(text) != std::string::npos;
    }

    template <typename Condition>
    static bool eventually(Condition condition)
    {
        return QTest::qWaitFor(condition, 40000);
    }

    testbed::Service service;
    std::optional<testbed::PushService> pushService{std::in_place, service, 0};
    std::string token = service.openSession(user);
    QStringList logins, messages;
    int heartbeats = 0;
};

} // namespace

TEST_F(Relay, ForwardsEveryValidMessageOnceUnchangedAndInOrder)
{
    start();
    ASSERT_TRUE(eventually([&] { return logins == QStringList("grpc_loginsucess"); }));

    QStringList sent{R"({"code":"K1","tokens":"a-valid-one"})", QString("报警\"\\\n").repeated(25000)};
    for (int number = 0; number < 1000; ++number)
        sent << QString::number(number);
    for (const std::string &invalid :
         {std::string("a\xff"), std::string("a\0b", 3), std::string(1100000, 'x'), std::string(5000000, 'x')})
        pushService->push(user, invalid);
    pushService->push("13800000002", "for somebody else");
    for (const QString &message : sent)
        pushService->push(user, message.toStdString());
    EXPECT_TRUE(eventually([&] { return messages.size() >= sent.size(); }));
    EXPECT_TRUE(messages == sent);

    EXPECT_TRUE(logSays("grpc_loginsucess"));
    for (const std::string &secret : {std::string("a-valid-one"), user, token})
        EXPECT_FALSE(logSays(secret)) << secret;
}

TEST_F(Relay, LogsInOnlyWithTheTokenOfItsUser)
{
    token = service.openSession("13800000002");
    start();
    ASSERT_TRUE(eventually([&] { return logins == QStringList("grpc_loginfailure"); }));
    pushService->push({}, "for those who are logged in");

    token = service.openSession(user);
    logIn();
    ASSERT_TRUE(eventually([&] { return logins.size() == 2 && logins.last() == "grpc_loginsucess"; }));
    pushService->push({}, "after the login");
    EXPECT_TRUE(eventually([&] { return !messages.isEmpty(); }));
    EXPECT_EQ(messages, QStringList("after the login"));
}

TEST_F(Relay, LogsWhyItCannotLogIn)
{
    const std::string address = "localhost:" + std::to_string(pushService->port());
    token = service.openSession("13800000002");
    start();
    EXPECT_TRUE(eventually([&] { return logSays(address + ": the login is refused with 1"); }));
    pushService.reset();
    EXPECT_TRUE(eventually([&] { return logSays("Connection refused"); }));
}

TEST_F(Relay, StaysLoggedInWhenTheTokenIsRenewedAndUsesTheNewOneLater)
{
    service.setSessionLength(3);
    token = service.openSession(user);
    const std::string former = token;
    start();
    ASSERT_TRUE(eventually([&] { return logins.size() == 1; }));
    service.setSessionLength(1000);
    token = service.openSession(user);
    logIn();
    ASSERT_TRUE(eventually([&] { return !service.isSignedIn(user, former); }));
    pushService->push(user, "after the renewal");
    EXPECT_TRUE(eventually([&] { return messages.size() == 1; }));
    EXPECT_EQ(logins.size(), 1);

    const int port = pushService->port();
    pushService.reset();
    pushService.emplace(service, port);
    EXPECT_TRUE(eventually([&] { return logins.size() == 3; }));
    EXPECT_EQ(logins, (QStringList{"grpc_loginsucess", "grpc_loginfailure", "grpc_loginsucess"}));
}

TEST_F(Relay, LogsInAgainAfterARestartOfTheServiceButNotAfterALogOut)
{
    start();
    ASSERT_TRUE(eventually([&] { return logins.size() == 1; }));
    const int port = pushService->port();
    pushService.reset();
    ASSERT_TRUE(eventually([&] { return logins.size() == 2; }));
    QTest::qWait(1500); // a second attempt fails meanwhile, and must not be reported
    pushService.emplace(service, port);
    ASSERT_TRUE(eventually([&] { return logins.size() == 3; }));
    EXPECT_EQ(logins, (QStringList{"grpc_loginsucess", "grpc_loginfailure", "grpc_loginsucess"}));
    pushService->push(user, "after the restart");
    EXPECT_TRUE(eventually([&] { return messages.size() == 1; }));

    send("grpc_loginout");
    ASSERT_TRUE(eventually([&] { return pushService->loginCount() == 0; }));
    QTest::qWait(1500); // longer than the first retry would take
    EXPECT_EQ(pushService->loginCount(), 0);
    logIn();
    EXPECT_TRUE(eventually([&] { return logins.size() == 4 && logins.last() == "grpc_loginsucess"; }));
}

TEST_F(Relay, NoticesWithinHalfAMinuteThatTheLinkIsDead)
{
    start();
    ASSERT_TRUE(eventually([&] { return logins.size() == 1; }));
    silenceConnectionsTo(pushService->port());
    QElapsedTimer clock;
    clock.start();
    ASSERT_TRUE(eventually([&] { return logins.size() == 3; }));
    EXPECT_LT(clock.elapsed(), 30'000);
    EXPECT_EQ(logins, (QStringList{"grpc_loginsucess", "grpc_loginfailure", "grpc_loginsucess"}));
}

TEST_F(Relay, TriesAgainWhenTheServiceDoesNotRespondToALogin)
{
    pushService->ignoreNextLogin();
    start();
    EXPECT_TRUE(eventually([&] { return logins == QStringList{"grpc_loginfailure", "grpc_loginsucess"}; }));
    EXPECT_TRUE(logSays("the service does not respond to the login"));
}

TEST_F(Relay, LogsInOverIPv4WhenIPv6PacketsVanish)
{
    const testbed::BrokenIPv6 network(pushService->port());
    if (!network.isReady())
        GTEST_SKIP() << "this machine has no IPv6";
    start();
    ASSERT_TRUE(eventually([&] { return !logins.isEmpty(); }));
    EXPECT_EQ(logins, QStringList("grpc_loginsucess"));
}

TEST_F(Relay, WithoutAUserNameOnlySendsHeartbeats)
{
    start("");
    EXPECT_TRUE(eventually([&] { return heartbeats > 0; }));
    EXPECT_TRUE(logins.isEmpty());
}

TEST_F(Relay, EndsWithAWrongArgumentOrWithoutItsClient)
{
    const std::pair<QStringList, int> cases[] = {
        {{}, 2},
        {{"[]"}, 2},
        {{R"({"userName":"1"})"}, 2},
        {{R"({"online":true,"processName":"NoSuchClient","userName":"1"})"}, 0},
    };
    for (const auto &[arguments, exitCode] : cases)
        EXPECT_EQ(QProcess::execute(QCoreApplication::applicationDirPath() + "/RelayUnderTest", arguments), exitCode);
}
