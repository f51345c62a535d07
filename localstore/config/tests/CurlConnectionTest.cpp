#include <Brannock/AbortableRequests.h>
#include <Brannock/CurlConnection.h>

#include <Testbed/Service.h>
#include <Testbed/SilentNames.h>

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <thread>
#include <vector>

using namespace std::chrono;

namespace {

struct Loan
{
    Loan() : handle(InvokeCurlConnection(isPooled)) {}
    void end() { RevokeCurlConnection(handle, isPooled); }

    std::uint16_t isPooled = 7;
    CURL *handle;
};

std::size_t append(char *data, std::size_t size, std::size_t count, void *text)
{
    static_cast<std::string *>(text)->append(data, size * count);
    return size * count;
}

// Leaves all its options set on the handle, including the response buffer.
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
    const CURLcode result = PerformRequest(handle);
    curl_slist_free_all(headers);
    EXPECT_FALSE(reply.empty());
    return result;
}

} // namespace

TEST(CurlConnection, GivesNothingWithoutAPool)
{
    const Loan loan;
    EXPECT_EQ(loan.handle, nullptr);
    EXPECT_EQ(loan.isPooled, 0);
}

TEST(CurlConnection, LendsTenHandlesThenExtraOnes)
{
    InitializeCurl();
    std::vector<Loan> loans(10);
    for (const Loan &loan : loans)
        EXPECT_TRUE(loan.handle && loan.isPooled == 1);

    const auto start = steady_clock::now();
    Loan extra;
    EXPECT_GE(steady_clock::now() - start, milliseconds(190));
    EXPECT_TRUE(extra.handle && extra.isPooled == 0);
    extra.end();

    std::thread giver([&] { loans[3].end(); });
    Loan waiting;
    giver.join();
    EXPECT_EQ(waiting.handle, loans[3].handle);
    EXPECT_EQ(waiting.isPooled, 1);

    RevokeCurlConnection(nullptr, 1);
    loans[5].end();
    loans[4].end();
    EXPECT_EQ(Loan().handle, loans[5].handle) << "the one that has been idle for longest";
    EXPECT_EQ(Loan().handle, loans[4].handle);

    for (Loan &loan : loans)
        loan.end();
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
    Loan loan;
    EXPECT_EQ(ask(loan.handle, service.url() + "/any", nullptr), CURLE_OK);
    loan.end();

    Loan again;
    ASSERT_EQ(again.handle, loan.handle);
    curl_easy_setopt(again.handle, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(again.handle, CURLOPT_CAINFO, nullptr);
    curl_easy_setopt(again.handle, CURLOPT_URL, service.url().c_str());
    EXPECT_EQ(curl_easy_perform(again.handle), CURLE_PEER_FAILED_VERIFICATION);
    again.end();
    UnInitializeCurl();
}

TEST(CurlConnection, GivesUpAResponseThatIsNotWantedAnyMore)
{
    testbed::Service service;
    service.addFault("slow", {testbed::Fault::Slow, 60'000, 3});
    InitializeCurl();
    const auto expectAbortion = [](const std::string &url) {
        const auto start = steady_clock::now();
        Loan loan;
        curl_easy_setopt(loan.handle, CURLOPT_URL, url.c_str());
        EXPECT_EQ(PerformRequest(loan.handle), CURLE_ABORTED_BY_CALLBACK) << url;
        loan.end();
        EXPECT_LT(steady_clock::now() - start, seconds(2)) << url;
    };
    for (const std::string &url : {service.url() + "/slow", std::string("https://unknown.silent/")}) {
        const AbortableRequests requests(
            [start = steady_clock::now()] { return steady_clock::now() - start > milliseconds(100); });
        expectAbortion(url);
    }
    Loan next;
    EXPECT_EQ(ask(next.handle, service.url() + "/any", nullptr), CURLE_OK);
    next.end();

    std::thread end([] {
        std::this_thread::sleep_for(milliseconds(100));
        AbortableRequests::abortAll();
    });
    expectAbortion(service.url() + "/slow");
    end.join();
    Loan last; // its response comes in time
    EXPECT_EQ(ask(last.handle, service.url() + "/any", nullptr), CURLE_OK);
    last.end();
    expectAbortion(service.url() + "/slow");
    UnInitializeCurl();
}

TEST(CurlConnection, LeavesNothingOfTheLastBorrower)
{
    const testbed::Service service;
    InitializeCurl();
    constexpr int borrowers = 16, rounds = 20;
    std::vector<std::thread> threads;
    for (int i = 0; i < borrowers; ++i) {
        threads.emplace_back([&, hasSecret = i % 2 == 0] {
            for (int round = 0; round < rounds; ++round) {
                Loan loan;
                const std::string url = service.url() + (hasSecret ? "/secret" : "/plain");
                EXPECT_EQ(ask(loan.handle, url, hasSecret ? "token: of somebody" : nullptr), CURLE_OK);
                loan.end();
            }
        });
    }
    for (std::thread &thread : threads)
        thread.join();

    const auto plain = service.requests("plain");
    EXPECT_EQ(plain.size(), borrowers / 2 * rounds);
    EXPECT_EQ(service.requests("secret").size(), borrowers / 2 * rounds);
    for (const testbed::Request &request : plain)
        EXPECT_EQ(request.method + request.header("token") + request.body, "GET");
    UnInitializeCurl();
}
