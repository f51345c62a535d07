#include <Brannock/CurlConnection.h>
#include <Brannock/H5Url.h>
#include <Brannock/QvLocalConfig.h>

#include "ConfigFiles.h"

#include <PlatformOs/Machine.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

#include <ctime>
#include <sstream>
#include <thread>

using testing::ElementsAreArray;

namespace {

using Parameters = std::vector<std::pair<std::string, std::string>>;

std::string decoded(const std::string &text)
{
    char *plain = curl_easy_unescape(nullptr, text.c_str(), 0, nullptr);
    const std::string result = plain;
    curl_free(plain);
    return result;
}

Parameters parametersIn(const std::string &query)
{
    Parameters parameters;
    std::istringstream pairs(query);
    for (std::string pair; std::getline(pairs, pair, '&');)
        parameters.emplace_back(pair.substr(0, pair.find('=')), decoded(pair.substr(pair.find('=') + 1)));
    return parameters;
}

// The service answers with a web page only where there is one and the parameters are right.
bool isWebPage(const std::string &url)
{
    std::uint16_t isPooled = 0;
    CURL *handle = InvokeCurlConnection(isPooled);
    const auto discard = [](char *, std::size_t size, std::size_t count, void *) { return size * count; };
    const char *type = nullptr;
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, +discard);
    EXPECT_EQ(curl_easy_perform(handle), CURLE_OK) << url;
    curl_easy_getinfo(handle, CURLINFO_CONTENT_TYPE, &type);
    const bool isPage = type && std::string(type).find("text/html") == 0;
    RevokeCurlConnection(handle, isPooled);
    return isPage;
}

std::string urlOf(int page)
{
    return qv::GetH5Url(static_cast<qv::_H5URL_TYPE_E>(page), false);
}

} // namespace

TEST(H5Url, LeadsFromAnEmptyFolderToAPageOfTheChosenPlatform)
{
    const testbed::Service service(R"({"hosts": {"production": {"webPages": "https://production.invalid/"},
                                                 "staging": {"video": ""}}})");
    InitializeCurl();
    const QvLocalConfig atFirstStart;
    std::string settings = contentOf(configFile("app_loaclconfig.json"));
    writeConfigFile("app_loaclconfig.json", settings.replace(0, 1, "{ \"isOnline\": 0, "));

    const std::string token = "a+b/c==&productKey=x#%41 ü";
    qv::QvSetBmsUserInfos(token, "13800000001", "key");
    ASSERT_TRUE(isWebPage(qv::GetH5Url(qv::H5URL_EVENT_LIST, true)));

    EXPECT_EQ(qv::GetH5UrlTemp(qv::H5URL_FEEDBACK, true), "") << "has no host there";

    const auto requests = service.requests("pc/homepage/event-list");
    ASSERT_EQ(requests.size(), 1u);
    Parameters parameters = parametersIn(requests[0].query);
    const auto [lastName, time] = parameters.back();
    parameters.pop_back();
    EXPECT_THAT(parameters, ElementsAreArray(Parameters{{"version", "2.2.4"},
                                                        {"bundleId", "com.orvane.dorvik"},
                                                        {"protocolVersion", "1"},
                                                        {"macAddress", "pc_" + os::machineIdentity()},
                                                        {"org_type", "1"},
                                                        {"webTheme", "default"},
                                                        {"bmsToken", token},
                                                        {"bmsUsername", "13800000001"},
                                                        {"productKey", "key"},
                                                        {"webLoginType", "verifyCode"}}));
    EXPECT_EQ(lastName, "timestamp");
    EXPECT_NEAR(std::stod(time) / 1000, std::time(nullptr), 60);
}

TEST(H5Url, FindsEveryPage)
{
    const testbed::Service service;
    InitializeCurl();
    for (int page = 0; page <= 20; ++page)
        EXPECT_TRUE(isWebPage(urlOf(page))) << "page " << page;
    EXPECT_TRUE(isWebPage(qv::GetH5UrlTemp(qv::H5URL_FEEDBACK, true)));
    EXPECT_EQ(parametersIn(service.requests("pc/homepage/add-device").at(1).query).front(),
              std::make_pair(std::string("tab"), std::string("wireless")));
    for (const int unknown : {-1, 21}) {
        EXPECT_EQ(urlOf(unknown), "");
        EXPECT_EQ(qv::GetH5Info(static_cast<qv::_H5URL_TYPE_E>(unknown)).path, "");
    }
    EXPECT_EQ(qv::GetH5Info(qv::H5URL_EVENT_LIST).width, 1116);
}

TEST(H5Url, PassesTheSignInMethodToPages)
{
    writeConfigFile("app_loaclconfig.json", R"({"loginType": 1})");
    qv::QvSetWebLoginTypeValue("another");
    const std::string url = urlOf(qv::H5URL_DEVICE_POLL_ADD);
    EXPECT_THAT(url, testing::StartsWith("https://localhost:24443/pc/homepage/device-poll?version=1.1000.3.45&"));
    EXPECT_THAT(url, testing::EndsWith("&bmsToken=&bmsUsername=&productKey=&webLoginType=password"));
}

TEST(H5Url, IsWholeWhileSomebodySignsIn)
{
    std::thread login([] {
        for (int i = 0; i < 500; ++i) {
            const std::string text(20, i % 2 ? 'a' : 'b');
            qv::QvSetBmsUserInfos(text, text, text);
        }
    });
    for (int i = 0; i < 100; ++i) {
        const Parameters parameters = parametersIn(urlOf(qv::H5URL_EVENT_LIST));
        EXPECT_EQ(parameters[6].second, parameters[8].second);
    }
    login.join();
}

TEST(H5Url, GrowsByOneParameter)
{
    std::string url;
    qv::QvConcatKeyValue(url, "a", "1", false);
    qv::QvConcatKeyValue(url, "b", nullptr, true);
    qv::QvConcatKeyValue(url, std::string("c"), std::string(), true);
    EXPECT_EQ(url, "a=1&c=");
}
