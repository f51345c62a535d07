#include "cloudapi/transport/HttpClient.h"

#include "WrittenLog.h"
#include "cloudapi/text/Conversion.h"

#include <Brannock/CurlConnection.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

using qv::HttpClient;
using testbed::Fault;
using namespace testing;

namespace {

class HttpClientTest : public Test
{
protected:
    HttpClientTest() { InitializeCurl(); }
    ~HttpClientTest() override { UnInitializeCurl(); }

    const std::string file = std::string(std::getenv("HOME")) + "/Überwachung.bin";
    const std::wstring wideFile = qv::Utf8ToWide(file);
    testbed::Service service;
    const std::string host = service.url() + "/";
    std::string reply;
};

} // namespace

TEST_F(HttpClientTest, SendsEachMethodAsServicesReadIt)
{
    const struct
    {
        int method;
        std::string body, sentMethod, sentQuery, sentBody, type;
    } cases[] = {
        {1, R"({"a":1})", "POST", "", R"({"a":1})", "application/json"},
        {2, "", "PUT", "", "", "application/json"},
        {3, "a=1&ids=[1,2]&name=x y/ü&empty=&none=[]", "GET", "a=1&ids=[1%2C2]&name=x%20y%2F%C3%BC&empty=&none=[]", "",
         ""},
        {3, "=1&a=b=c", "GET", "&a=b%3Dc", "", ""},
        {3, "", "GET", "", "", ""},
        {4, R"(["7"])", "DELETE", "", R"(["7"])", "application/json"},
    };
    for (const auto &item : cases) {
        const auto before = service.requests("some/path").size();
        EXPECT_EQ(HttpClient::HttpOperate(item.method, host, "some/path", item.body, reply), 0);
        const auto requests = service.requests("some/path");
        ASSERT_EQ(requests.size(), before + 1) << item.method;
        const testbed::Request &request = requests.back();
        EXPECT_EQ(request.method, item.sentMethod);
        EXPECT_EQ(request.query, item.sentQuery);
        EXPECT_EQ(request.body, item.sentBody);
        EXPECT_EQ(request.header("Content-Type"), item.type);
    }
}

TEST_F(HttpClientTest, PostsFormsWithTheCallersHeaders)
{
    const std::string body("sign=a\0b&x=ü", 13);
    EXPECT_EQ(HttpClient::Post(host, "some/path", body, reply, {"flowInfo: tId=1;nt=9", "token:"}), 0);
    EXPECT_THAT(reply, HasSubstr("\"code\":404")) << "what a status means is for the caller to say";

    const testbed::Request request = service.requests("some/path").at(0);
    EXPECT_EQ(request.body, body);
    EXPECT_EQ(request.header("Content-Type"), "application/x-www-form-urlencoded");
    EXPECT_EQ(request.header("flowInfo"), "tId=1;nt=9");
    EXPECT_EQ(request.headers.count("token"), 1u) << "an empty header is sent all the same";
}

TEST_F(HttpClientTest, ReportsWhenATransferFails)
{
    EXPECT_EQ(HttpClient::HttpOperate(0, host, "some/path", "", reply), -1);
    EXPECT_EQ(HttpClient::HttpOperate(5, host, "some/path", "", reply), -1);
    EXPECT_EQ(HttpClient::Post("https://localhost:1/", "some/path", "", reply), -1);
    EXPECT_EQ(HttpClient::Get("https://localhost:1/", reply), 1);
    EXPECT_EQ(reply, "");
    EXPECT_THAT(service.requests("some/path"), IsEmpty());

    service.addFault("some/path", {Fault::CutOff, 0, 2});
    EXPECT_EQ(HttpClient::Post(host, "some/path", "", reply), -1);
    EXPECT_EQ(HttpClient::Get(host + "some/path", reply), 1);
    EXPECT_EQ(service.requests("some/path").size(), 2u) << "no request is repeated";
    reply.clear();
    EXPECT_EQ(HttpClient::Get(host + "some/path", reply), 0);
    EXPECT_THAT(reply, HasSubstr("\"code\":404"));
}

TEST_F(HttpClientTest, KeepsSecretsOutOfTheLog)
{
    const WrittenLog log;
    HttpClient::Post(host, "a", R"({"name":"Ann","password":"hidden"})", reply, {"token:hidden"});
    HttpClient::HttpOperate(3, host, "b", "userToken=hidden&branch=7", reply);
    HttpClient::DownLoadFileW(host + "files/9?token=hidden&part=3", wideFile);
    EXPECT_THAT(log.text(), HasSubstr(R"( QvNetworkNew qv::HttpClient::Post Post url:)" + host +
                                      R"(a,request:{"name":"Ann","password":"***"},response:)" + reply.substr(0, 9)));
    EXPECT_THAT(log.text(), HasSubstr("b?userToken=***&branch=7,request:userToken=***&branch=7,"));
    EXPECT_THAT(log.text(), HasSubstr("Request:GET /files/9?token=***&part=3 HTTP"));
    EXPECT_THAT(log.text(), HasSubstr("[DATA_IN]:xxxxxxxxx"));
    EXPECT_THAT(log.text(), Not(HasSubstr("hidden")));
}

TEST_F(HttpClientTest, LimitsResponsesAndWhatTheLogShowsOfThem)
{
    const WrittenLog log;
    EXPECT_EQ(HttpClient::HttpOperate(3, host, "files/3000000", "", reply), 0);
    EXPECT_EQ(reply.size(), 3000000u);
    EXPECT_LT(log.text().size(), 5000u);
    EXPECT_THAT(log.text(), HasSubstr("xxx... (3000000 bytes)"));
    reply.clear();
    EXPECT_EQ(HttpClient::Get(host + "files/70000000", reply), 1);
}

TEST_F(HttpClientTest, DownloadsWholeFilesOrNone)
{
    const struct
    {
        std::string url;
        int result;
    } cases[] = {
        {host + "files/3000000", 0},
        {host + "files/moved?to=/files/70000", 0},
        {host + "files/none", CURLE_HTTP_RETURNED_ERROR},
        {host + "files/40000", CURLE_PARTIAL_FILE}, // cut off below
        {host + "files/moved?to=file:///etc/passwd", CURLE_UNSUPPORTED_PROTOCOL},
        {host + "files/moved", CURLE_TOO_MANY_REDIRECTS},
        {"file:///etc/passwd", CURLE_UNSUPPORTED_PROTOCOL},
    };
    service.addFault("files/40000", {Fault::CutOff, 0, 2});
    for (const auto &item : cases) {
        std::ofstream(file) << "an older one";
        EXPECT_EQ(HttpClient::DownLoadFile(item.url, file, nullptr, nullptr), item.result) << item.url;
        EXPECT_EQ(std::filesystem::exists(file), item.result == 0) << item.url;
        std::ofstream(file) << "an older one";
        EXPECT_EQ(HttpClient::DownLoadFileW(item.url, wideFile), item.result == 0) << item.url;
        EXPECT_EQ(std::filesystem::exists(file), item.result == 0) << item.url;
    }
    EXPECT_EQ(HttpClient::DownLoadFile(host + "files/3000", file, nullptr, nullptr), 0);
    EXPECT_EQ(std::filesystem::file_size(file), 3000u);

    const std::string lost = std::string(std::getenv("HOME")) + "/nowhere/file";
    EXPECT_EQ(HttpClient::DownLoadFile(host + "files/1", lost, nullptr, nullptr), -1);
    EXPECT_FALSE(HttpClient::DownLoadFileW(host + "files/1", qv::Utf8ToWide(lost)));

    const std::string folder = std::string(std::getenv("HOME")) + "/folder";
    std::filesystem::create_directory(folder);
    EXPECT_EQ(HttpClient::DownLoadFile(host + "files/1", folder, nullptr, nullptr), -1);
    EXPECT_TRUE(std::filesystem::is_directory(folder));
}

TEST_F(HttpClientTest, ReportsAndCancelsTheLatestDownload)
{
    HttpClient::CancelDownLoad(); // nothing runs

    // The first download waits in its progress callback until a second one has been started and cancelled.
    struct Reports
    {
        const std::string host, file;
        int laterResult = 0;
        double received = 0, total = 0;
    } reports{host, file + ".later"};
    const auto onFirst = [](void *data, double total, double received) {
        auto &first = *static_cast<Reports *>(data);
        first.received = received;
        first.total = total;
        if (first.laterResult != 0 || received == 0)
            return;
        const auto onLater = [](void *, double, double received) {
            if (received > 0)
                HttpClient::CancelDownLoad();
        };
        first.laterResult = HttpClient::DownLoadFile(first.host + "files/5000000", first.file, onLater, nullptr);
    };
    EXPECT_EQ(HttpClient::DownLoadFile(host + "files/4000000", file, onFirst, &reports), 0);
    EXPECT_EQ(reports.laterResult, CURLE_ABORTED_BY_CALLBACK);
    EXPECT_FALSE(std::filesystem::exists(reports.file));
    EXPECT_EQ(std::filesystem::file_size(file), 4000000u);
    EXPECT_EQ(reports.received, 4000000);
    EXPECT_EQ(reports.total, 4000000);
}

TEST_F(HttpClientTest, ServesManyThreadsAtOnce)
{
    std::vector<std::thread> threads;
    for (int i = 0; i < 16; ++i) {
        threads.emplace_back([&, own = std::to_string(i)] {
            for (int round = 0; round < 10; ++round) {
                std::string posted, got;
                EXPECT_EQ(HttpClient::Post(host, "post/" + own, "a=" + own, posted, {"token:" + own}), 0);
                EXPECT_EQ(HttpClient::HttpOperate(3, host, "get/" + own, "a=" + own, got), 0);
                EXPECT_FALSE(posted.empty() || got.empty());
            }
            EXPECT_EQ(HttpClient::DownLoadFile(host + "files/100000", file + own, nullptr, nullptr), 0);
            EXPECT_TRUE(HttpClient::DownLoadFileW(host + "files/100000", wideFile + std::to_wstring(std::stoi(own))));
        });
    }
    for (std::thread &thread : threads)
        thread.join();
    for (int i = 0; i < 16; ++i) {
        const std::string own = std::to_string(i);
        for (const testbed::Request &request : service.requests("post/" + own))
            EXPECT_EQ(request.body + request.header("token"), "a=" + own + own);
        EXPECT_EQ(service.requests("get/" + own).size(), 10u);
    }
}
