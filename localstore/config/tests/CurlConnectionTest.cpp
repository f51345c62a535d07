#include <Brannock/AbortableRequests.h>
#include <Brannock/CurlConnection.h>
#include <Brannock/RequestTimeLimit.h>

#include <PlatformOs/Folders.h>
#include <Testbed/BrokenNetwork.h>
#include <Testbed/DigestProxy.h>
#include <Testbed/Eventually.h>
#include <Testbed/FailingServer.h>
#include <Testbed/Service.h>
#include <Testbed/SilentNames.h>

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

using namespace std::chrono;

namespace {

struct BorrowedHandle
{
    BorrowedHandle() : handle(InvokeCurlConnection(isPooled)) {}
    void end() { RevokeCurlConnection(handle, isPooled); }

    std::uint16_t isPooled = 7;
    CURL *handle;
};

std::size_t append(char *data, std::size_t size, std::size_t count, void *text)
{
    static_cast<std::string *>(text)->append(data, size * count);
    return size * count;
}

// With a secret it is a POST that may change something. Leaves all its options set on the handle, including the
// response buffer.
CURLcode ask(CURL *handle, const std::string &url, const char *secret)
{
    std::string reply;
    curl_slist *headers = secret ? curl_slist_append(nullptr, secret) : nullptr;
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &reply);
    if (secret) {
        curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers);
        curl_easy_setopt(handle, CURLOPT_COPYPOSTFIELDS, secret);
    }
    const CURLcode result = PerformRequest(handle, secret ? MayChange : OnlyReads);
    curl_slist_free_all(headers);
    return result;
}

CURLcode ask(const std::string &url, const char *secret = nullptr)
{
    BorrowedHandle borrowed;
    const CURLcode result = ask(borrowed.handle, url, secret);
    borrowed.end();
    return result;
}

template <typename Task>
void onThreads(int count, Task task)
{
    std::vector<std::thread> threads;
    for (int i = 0; i < count; ++i)
        threads.emplace_back(task, i);
    for (std::thread &thread : threads)
        thread.join();
}

// The open sockets of this process that are connected to a port.
std::vector<int> socketsTo(const std::string &url)
{
    const int port = std::stoi(url.substr(url.rfind(':') + 1));
    std::vector<int> found;
    for (int socket = 0; socket < 1024; ++socket) {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        if (getpeername(socket, reinterpret_cast<sockaddr *>(&peer), &size) == 0 && ntohs(peer.sin_port) == port)
            found.push_back(socket);
    }
    return found;
}

} // namespace

TEST(CurlConnection, GivesNothingWithoutAPool)
{
    const BorrowedHandle borrowed;
    EXPECT_EQ(borrowed.handle, nullptr);
    EXPECT_EQ(borrowed.isPooled, 0);
}

TEST(CurlConnection, LendsTenHandlesThenExtraOnes)
{
    InitializeCurl();
    std::vector<BorrowedHandle> handles(10);
    for (const BorrowedHandle &borrowed : handles)
        EXPECT_TRUE(borrowed.handle && borrowed.isPooled == 1);
    BorrowedHandle extra;
    EXPECT_TRUE(extra.handle && extra.isPooled == 0);
    extra.end();

    RevokeCurlConnection(nullptr, 1);
    handles[5].end();
    handles[4].end();
    EXPECT_EQ(BorrowedHandle().handle, handles[5].handle) << "the one that has been idle for longest";
    EXPECT_EQ(BorrowedHandle().handle, handles[4].handle);

    for (BorrowedHandle &borrowed : handles)
        borrowed.end();
    UnInitializeCurl();
}

TEST(CurlConnection, SendsAChangeOnceHoweverItsConnectionEnds)
{
    using Server = testbed::FailingServer;
    const struct
    {
        Server::Failure failure;
        bool succeeds;
        int readings; // how often a request arrives that only reads
    } cases[] = {
        {Server::None, true, 1},          {Server::BeforeRequest, true, 1}, {Server::AfterHeaders, false, 2},
        {Server::AfterRequest, false, 2}, {Server::Reset, false, 2},        {Server::InResponse, false, 1},
        {Server::Silent, false, 1},
    };
    Server server;
    InitializeCurl();
    for (const auto &item : cases) {
        for (const char *const body : {"change", ""}) {
            SCOPED_TRACE(testing::Message() << item.failure << body);
            server.fail(Server::None);
            EXPECT_EQ(ask(server.url()), CURLE_OK); // leaves an open connection
            server.fail(item.failure);
            const RequestTimeLimit limit(seconds(item.failure == Server::Silent ? 1 : 20));
            EXPECT_EQ(ask(server.url(), *body ? body : nullptr) == CURLE_OK, item.succeeds);
            EXPECT_EQ(server.arrived(), *body ? 1 : item.readings);
        }
    }
    UnInitializeCurl();
}

TEST(CurlConnection, SharesConnectionsAndTlsSessions)
{
    const testbed::Service service;
    InitializeCurl();
    constexpr int callers = 4, rounds = 50;
    onThreads(callers, [&](int) {
        for (int round = 0; round < rounds; ++round)
            EXPECT_EQ(ask(service.url() + "/any"), CURLE_OK);
    });
    const auto before = service.connections();
    EXPECT_LE(before.opened, callers);

    EXPECT_EQ(ask(service.url() + "/any", "change"), CURLE_OK);
    EXPECT_EQ(service.connections().opened, before.opened + 1);
    EXPECT_EQ(service.connections().resumed, before.resumed + 1);
    UnInitializeCurl();
}

TEST(CurlConnection, OpensAConnectionAheadOfItsFirstUse)
{
    const testbed::Service service;
    InitializeCurl();
    for (int i = 0; i < 3; ++i)
        PrepareConnection(service.url() + "/any");
    ASSERT_TRUE(testbed::eventually([&] { return !service.requests("any").empty(); }));
    EXPECT_EQ(service.requests("any").size(), 1u);
    EXPECT_EQ(service.connections().opened, 1);
    UnInitializeCurl();
}

TEST(CurlConnection, KeepsTheConnectionToAServiceWhileOthersAreBusy)
{
    constexpr int parallel = 64; // a wall of live views asks another service for each camera
    testbed::Service service;
    service.addFault("slow", {testbed::Fault::Slow, 1000, parallel});
    const std::string quietService = "https://quiet." + service.url().substr(8);
    InitializeCurl();
    EXPECT_EQ(ask(quietService + "/any"), CURLE_OK);
    onThreads(parallel, [&](int) { EXPECT_EQ(ask(service.url() + "/slow"), CURLE_OK); });
    const int opened = service.connections().opened;
    EXPECT_EQ(ask(quietService + "/any"), CURLE_OK);
    EXPECT_EQ(service.connections().opened, opened);
    UnInitializeCurl();
}

TEST(CurlConnection, SoonReplacesConnectionsThatHaveFallenSilent)
{
    const testbed::Service service;
    InitializeCurl();
    onThreads(5, [&](int) { EXPECT_EQ(ask(service.url() + "/any"), CURLE_OK); });
    for (const int socket : socketsTo(service.url())) {
        int isWatched = 0;
        socklen_t size = sizeof isWatched;
        EXPECT_EQ(getsockopt(socket, SOL_SOCKET, SO_KEEPALIVE, &isWatched, &size), 0);
        EXPECT_TRUE(isWatched);
        testbed::silence(socket);
    }
    const auto start = steady_clock::now();
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(ask(service.url() + "/any"), CURLE_OK);
    EXPECT_LT(steady_clock::now() - start, seconds(10)) << "a single time limit is twice as long";
    UnInitializeCurl();
}

TEST(CurlConnection, OutlivesPeersThatHangUp)
{
    InitializeCurl();
    std::raise(SIGPIPE);
    UnInitializeCurl();
}

TEST(CurlConnection, TrustsOnlyKnownAuthorities)
{
    const testbed::Service service;
    InitializeCurl();
    BorrowedHandle borrowed;
    EXPECT_EQ(ask(borrowed.handle, service.url() + "/any", nullptr), CURLE_OK);
    borrowed.end();

    BorrowedHandle again;
    ASSERT_EQ(again.handle, borrowed.handle);
    curl_easy_setopt(again.handle, CURLOPT_CAINFO, nullptr);
    EXPECT_EQ(ask(again.handle, service.url(), "change"), CURLE_PEER_FAILED_VERIFICATION);
    again.end();
    UnInitializeCurl();
}

TEST(CurlConnection, ReadsTheSystemsAuthoritiesOnlyOnce)
{
    const std::string settings = os::writableFolder() + "/no-extra-certificate.json";
    ASSERT_TRUE(os::replaceFile(settings, R"({"extraCertificateFile": ""})"));
    setenv("DORVIK_DEPLOYMENT", settings.c_str(), 1);
    const auto bytesRead = [] {
        std::string name;
        std::uintmax_t count = 0;
        std::ifstream("/proc/self/io") >> name >> count;
        return count;
    };
    testbed::FailingServer server; // has no TLS, which libcurl notices after it has read them
    const std::string url = "https" + server.url().substr(4);
    InitializeCurl();
    EXPECT_EQ(ask(url, "change"), CURLE_SSL_CONNECT_ERROR);
    const auto before = bytesRead();
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(ask(url, "change"), CURLE_SSL_CONNECT_ERROR);
    EXPECT_LT(bytesRead() - before, std::filesystem::file_size(curl_version_info(CURLVERSION_NOW)->cainfo));
    UnInitializeCurl();
}

TEST(CurlConnection, LogsInToAProxyThatRefusesBasic)
{
    const testbed::DigestProxy proxy;
    InitializeCurl();
    BorrowedHandle borrowed;
    curl_easy_setopt(borrowed.handle, CURLOPT_PROXY, proxy.url().c_str());
    EXPECT_EQ(ask(borrowed.handle, "http://service.example/", nullptr), CURLE_OK);
    long status = 0;
    EXPECT_EQ(curl_easy_getinfo(borrowed.handle, CURLINFO_RESPONSE_CODE, &status), CURLE_OK);
    EXPECT_EQ(status, 200);
    borrowed.end();
    UnInitializeCurl();
}

TEST(CurlConnection, GivesUpAResponseThatIsNotWantedAnyMore)
{
    testbed::Service service;
    service.addFault("slow", {testbed::Fault::Slow, 60'000, 10});
    InitializeCurl();
    const auto expectAbortion = [](const std::string &url) {
        const auto start = steady_clock::now();
        BorrowedHandle borrowed;
        curl_easy_setopt(borrowed.handle, CURLOPT_URL, url.c_str());
        EXPECT_EQ(PerformRequest(borrowed.handle, OnlyReads), CURLE_ABORTED_BY_CALLBACK) << url;
        borrowed.end();
        EXPECT_LT(steady_clock::now() - start, seconds(2)) << url;
    };
    for (const std::string &url : {service.url() + "/slow", std::string("https://unknown.silent/")}) {
        const AbortableRequests requests(
            [start = steady_clock::now()] { return steady_clock::now() - start > milliseconds(100); });
        expectAbortion(url);
    }
    BorrowedHandle next;
    EXPECT_EQ(ask(next.handle, service.url() + "/any", nullptr), CURLE_OK);
    next.end();

    std::thread end([] {
        std::this_thread::sleep_for(milliseconds(100));
        AbortableRequests::abortAll();
    });
    expectAbortion(service.url() + "/slow");
    end.join();
    BorrowedHandle last; // its response comes in time
    EXPECT_EQ(ask(last.handle, service.url() + "/any", nullptr), CURLE_OK);
    last.end();
    const auto start = steady_clock::now();
    for (int request = 0; request < 6; ++request)
        expectAbortion(service.url() + "/slow");
    EXPECT_LT(steady_clock::now() - start, seconds(2));
    UnInitializeCurl();
}

TEST(CurlConnection, MayBeResetByItsBorrower)
{
    const testbed::Service service;
    InitializeCurl();
    for (int borrower = 0; borrower < 2; ++borrower) {
        BorrowedHandle borrowed;
        EXPECT_EQ(ask(borrowed.handle, service.url() + "/any", nullptr), CURLE_OK) << borrower;
        curl_easy_reset(borrowed.handle);
        borrowed.end();
    }
    UnInitializeCurl();
}

TEST(CurlConnection, ForgetsTheLastBorrowersCookies)
{
    const testbed::Service service;
    InitializeCurl();
    BorrowedHandle former;
    curl_easy_setopt(former.handle, CURLOPT_COOKIELIST, "Set-Cookie: session=of-ann; domain=localhost; path=/");
    EXPECT_EQ(ask(former.handle, service.url() + "/own", nullptr), CURLE_OK);
    former.end();
    BorrowedHandle next;
    EXPECT_EQ(ask(next.handle, service.url() + "/plain", nullptr), CURLE_OK);
    next.end();
    EXPECT_EQ(service.requests("own").front().header("cookie"), "session=of-ann");
    EXPECT_EQ(service.requests("plain").front().header("cookie"), "");
    UnInitializeCurl();
}

TEST(CurlConnection, LeavesNothingOfTheLastBorrower)
{
    const testbed::Service service;
    InitializeCurl();
    constexpr int borrowers = 16, rounds = 20;
    onThreads(borrowers, [&](int i) {
        for (int round = 0; round < rounds; ++round) {
            const bool hasSecret = i % 2 == 0;
            EXPECT_EQ(
                ask(service.url() + (hasSecret ? "/secret" : "/plain"), hasSecret ? "token: of somebody" : nullptr),
                CURLE_OK);
        }
    });

    const auto plain = service.requests("plain");
    EXPECT_EQ(plain.size(), borrowers / 2 * rounds);
    EXPECT_EQ(service.requests("secret").size(), borrowers / 2 * rounds);
    for (const testbed::Request &request : plain)
        EXPECT_EQ(request.method + request.header("token") + request.body, "GET");
    UnInitializeCurl();
}
