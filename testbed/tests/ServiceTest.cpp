/*
 * Checks the service that the other tests lean on: its certificates, its delays, its record of
 * requests, its faults and its end. Most tests send the same signed request, which succeeds with
 * code 0 unless something was arranged beforehand. Faults and distance are set on the service
 * object and show in the client's answers, while the record tells what arrived. Each test starts a
 * service of its own, so counts begin at zero.
 */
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

namespace {

const std::string anyPath = "ms/v1/verifycodes";
const std::string anyBody = R"({"phone":"13800000001","type":1})";

// Uses the steady clock, which does not jump when the system's time is set.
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

    for (const char *name : {"logs.localhost", "127.0.0.1"}) {
        // Keeps the port and changes only the host, so the certificate has to be valid for each of
        // these names.
        Client other("https://" + (name + service.url().substr(service.url().rfind(':'))));
        other.trust(deployment::extraCertificateFile());
        EXPECT_EQ(other.sendSigned("POST", anyPath, anyBody).code(), 0) << name;
    }

    Client stranger(service);
    // With an empty name send sets no CA file, and the system's CAs do not know this authority.
    stranger.trust("");
    EXPECT_EQ(stranger.sendSigned("POST", anyPath, anyBody).result, CURLE_PEER_FAILED_VERIFICATION);
    // One request of the first client and two of the others. The stranger gave up during the
    // handshake, so its request never arrived.
    EXPECT_EQ(service.requests(anyPath).size(), 3u);

    struct stat key = {};
    ASSERT_EQ(stat((os::writableFolder() + "/testbed/authority-key.pem").c_str(), &key), 0);
    // The private key may be read and written by its owner alone.
    EXPECT_EQ(key.st_mode & 0777, 0600u);
}

TEST(Service, IsAsFarAwayAsATestWants)
{
    testbed::Service service(plainKeys);
    Client client(service);
    service.setDistance(std::chrono::milliseconds(100));
    const auto roundTrips = [&] {
        // A distance of 100 ms each way makes 0.2 s a round trip, so 0.7 s counts as 3.5.
        return secondsOf([&] { EXPECT_EQ(client.sendSigned("POST", anyPath, anyBody).code(), 0); }) / 0.2;
    };
    EXPECT_GE(roundTrips(), 3); // for the connection, for TLS and for the request
    const double again = roundTrips();
    EXPECT_GE(again, 1);
    EXPECT_LT(again, 3) << "the connection is kept";
}

TEST(Service, RecordsRequestsAsTheyArrived)
{
    const testbed::Service service(plainKeys);
    Client client(service);
    // The body is longer than the 16384 bytes that a TLS record can hold, so it arrives in pieces.
    // The escapes show which parts the service decodes.
    client.send("PUT", "a%20path?b=%2C&c=[x]", std::string(20000, 'x'), {"Token;", "Flow: 1%202"});
    client.send("DELETE", "a%20path");

    // The path is recorded decoded, whereas the query and the header values below stay as they
    // were sent.
    const auto requests = service.requests("a path");
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[0].method, "PUT");
    EXPECT_EQ(requests[0].query, "b=%2C&c=[x]");
    EXPECT_EQ(requests[0].body.size(), 20000u);
    // Sent as "Flow": names are found in lower case.
    EXPECT_EQ(requests[0].header("flow"), "1%202");
    EXPECT_EQ(requests[0].headers.count("token"), 1u) << "a header without a value counts";
    EXPECT_EQ(requests[1].method, "DELETE");
}

TEST(Service, MisbehavesWhenAsked)
{
    testbed::Service service(plainKeys);
    Client client(service);
    const auto ask = [&] { return client.sendSigned("POST", anyPath, anyBody); };

    // Faults wait in line for their path. These six serve seven requests, as the first one counts
    // twice and Repeated answers with the same 34029.
    service.addFault(anyPath, {Fault::Code, 34029, 2});
    service.addFault(anyPath, {Fault::Repeated});
    service.addFault(anyPath, {Fault::CutOff});
    service.addFault(anyPath, {Fault::Empty});
    service.addFault(anyPath, {Fault::NotJson});
    service.addFault(anyPath, {Fault::Slow, 200});
    EXPECT_EQ(ask().code(), 34029);
    EXPECT_EQ(ask().code(), 34029);
    EXPECT_EQ(ask().code(), 34029);
    const Answer cutOff = ask();
    // The response ends before its announced length, but what did arrive is kept in the body.
    EXPECT_EQ(cutOff.result, CURLE_PARTIAL_FILE);
    EXPECT_FALSE(cutOff.body.empty());
    EXPECT_EQ(ask().body, "");
    EXPECT_TRUE(ask().json().is_discarded());
    // A slow answer is still a right one, only 200 ms late.
    EXPECT_GE(secondsOf([&] { EXPECT_EQ(ask().code(), 0); }), 0.2);

    // Faults can be set by a request as well. This one holds for a single answer, after which the
    // service is itself again.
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
        // Each thread has a client of its own, since a curl handle must not be used by two threads
        // at once. The pointers keep the clients in place while the vector grows, so the captured
        // references stay valid.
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

    // Connections are still open, and one response is being waited for.
    service->addFault(anyPath, {Fault::Slow, 60000});
    std::thread waiting([&] { clients[0]->sendSigned("POST", anyPath, anyBody); });
    // A request is recorded on arrival, before its delayed answer. Once the count passes 160, the
    // service is surely holding that response.
    while (service->requests(anyPath).size() == 160)
        std::this_thread::yield();
    // The answer is held back for 60 s, so ending within 2 s shows that the service does not wait
    // for it.
    EXPECT_LT(secondsOf([&] { service.reset(); }), 2);
    // Can return only because the end of the service breaks off the transfer.
    waiting.join();
}

TEST(Service, ForgetsARemovedCameraEverywhere)
{
    const char *const camera = "WW24011301"; // in a polling task, and somebody has been recognised there
    testbed::Service service(plainKeys);
    Client client(service);
    client.token = service.openSession();
    const auto polled = [&] { return client.sendSigned("GET", "api/v1/pollinges/1/cameras"); };
    // The camera has to be there at first, or its absence later would prove nothing.
    ASSERT_NE(polled().body.find(camera), std::string::npos);
    const Answer removal = client.send("POST", "pavro/service/device/deviceUnregist",
                                       std::string("productKey=x&useremail=x&unsubscribe=1&deviceid=") + camera +
                                           "&token=" + client.token);
    // Looks at the transfer only; whether the camera is gone is seen from the requests that
    // follow.
    EXPECT_EQ(removal.result, CURLE_OK);
    EXPECT_EQ(polled().code(), 0);
    EXPECT_EQ(polled().json()["data"]["resultList"].size(), 5u);
    EXPECT_EQ(service.storedCameras().find(camera), std::string::npos);
}

TEST(Service, ReplacesAnAuthorityThatEndsSoon)
{
    const std::string folder = os::writableFolder() + "/testbed";
    std::filesystem::create_directory(folder);
    // Puts an authority that is valid for one day where the service keeps its own, so it must run
    // before the service is made.
    const std::string command = "cd " + folder +
                                " && openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -days 1"
                                " -subj /CN=old -keyout authority-key.pem -out authority.pem 2>openssl.log";
    ASSERT_EQ(std::system(command.c_str()), 0);
    std::string old, current;
    ASSERT_TRUE(os::readFile(folder + "/authority.pem", old));

    // Starting the service replaces the files, so the new certificate is read after this line.
    const testbed::Service service(plainKeys);
    ASSERT_TRUE(os::readFile(folder + "/authority.pem", current));
    EXPECT_NE(current, old);
    // The client is made last and thus trusts the authority that is in place now.
    EXPECT_EQ(Client(service).sendSigned("POST", anyPath, anyBody).code(), 0);
}
