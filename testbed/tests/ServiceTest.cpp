#include "Client.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/Folders.h>

#include <gmock/gmock.h>

#include <sys/stat.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <thread>

using testbed::Fault;
using testing::HasSubstr;

namespace {

const std::string anyPath = "ms/v1/verifycodes";
const std::string anyBody = R"({"phone":"13800000001","type":1})";

double secondsOf(const std::function<void()> &work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

} // namespace

TEST(Service, IsTrustedByItsAuthorityAlone)
{
    const testbed::Service service(plainKeys);
    Client client(service);
    EXPECT_EQ(client.sendSigned("POST", anyPath, anyBody).code(), 0);

    Client stranger(service);
    stranger.trust("");
    EXPECT_EQ(stranger.sendSigned("POST", anyPath, anyBody).result, CURLE_PEER_FAILED_VERIFICATION);
    EXPECT_EQ(service.requests(anyPath).size(), 1u);

    struct stat key = {};
    ASSERT_EQ(stat((os::writableFolder() + "/testbed/authority-key.pem").c_str(), &key), 0);
    EXPECT_EQ(key.st_mode & 0777, 0600u);
}

TEST(Service, RecordsRequestsAsTheyArrived)
{
    const testbed::Service service(plainKeys);
    Client client(service);
    client.send("PUT", "a%20path?b=%2C&c=[x]", std::string(20000, 'x'), {"Token;", "Flow: 1%202"});
    client.send("DELETE", "a%20path");

    const auto requests = service.requests("a path");
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[0].method, "PUT");
    EXPECT_EQ(requests[0].query, "b=%2C&c=[x]");
    EXPECT_EQ(requests[0].body.size(), 20000u);
    EXPECT_EQ(requests[0].header("flow"), "1%202");
    EXPECT_EQ(requests[0].headers.count("token"), 1u) << "a header without a value counts";
    EXPECT_EQ(requests[1].method, "DELETE");
}

TEST(Service, MisbehavesWhenAsked)
{
    testbed::Service service(plainKeys);
    Client client(service);
    const auto ask = [&] { return client.sendSigned("POST", anyPath, anyBody); };

    service.add(anyPath, {Fault::Code, 34029, 2});
    service.add(anyPath, {Fault::CutOff});
    service.add(anyPath, {Fault::Empty});
    service.add(anyPath, {Fault::NotJson});
    service.add(anyPath, {Fault::Slow, 200});
    EXPECT_EQ(ask().code(), 34029);
    EXPECT_EQ(ask().code(), 34029);
    const Answer cutOff = ask();
    EXPECT_EQ(cutOff.result, CURLE_PARTIAL_FILE);
    EXPECT_FALSE(cutOff.body.empty());
    EXPECT_EQ(ask().body, "");
    EXPECT_TRUE(ask().json().is_discarded());
    EXPECT_GE(secondsOf([&] { EXPECT_EQ(ask().code(), 0); }), 0.2);
    EXPECT_LT(secondsOf([&] { EXPECT_EQ(ask().code(), 0); }), 0.2);

    EXPECT_EQ(client.send("POST", "testbed/faults", "path=" + anyPath + "&fault=code&value=7").code(), 0);
    EXPECT_EQ(ask().code(), 7);
    EXPECT_EQ(ask().code(), 0);
}

TEST(Service, AnswersManyClientsAtOnceAndEndsWithoutThem)
{
    auto service = std::make_unique<testbed::Service>(plainKeys);
    std::atomic<int> answered{0};
    std::vector<std::unique_ptr<Client>> clients;
    std::vector<std::thread> threads;
    for (int i = 0; i < 16; ++i) {
        clients.push_back(std::make_unique<Client>(*service));
        threads.emplace_back([&client = *clients.back(), &answered] {
            for (int round = 0; round < 10; ++round)
                answered += client.sendSigned("POST", anyPath, anyBody).code() == 0;
        });
    }
    for (std::thread &thread : threads)
        thread.join();
    EXPECT_EQ(answered, 160);
    EXPECT_EQ(service->requests(anyPath).size(), 160u);

    // Connections are still open, and one answer is being waited for.
    service->add(anyPath, {Fault::Slow, 60000});
    std::thread waiting([&] { clients[0]->sendSigned("POST", anyPath, anyBody); });
    while (service->requests(anyPath).size() == 160)
        std::this_thread::yield();
    EXPECT_LT(secondsOf([&] { service.reset(); }), 2);
    waiting.join();
}

TEST(Service, ReplacesAnExpiredAuthority)
{
    const std::string folder = os::writableFolder() + "/testbed";
    std::filesystem::create_directory(folder);
    ASSERT_EQ(std::system(("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -days 1 -subj /CN=old "
                           "-keyout " +
                           folder + "/authority-key.pem -out " + folder + "/authority.pem 2>/dev/null")
                              .c_str()),
              0);
    const testbed::Service service(plainKeys);
    EXPECT_EQ(Client(service).sendSigned("POST", anyPath, anyBody).code(), 0);
}
