#include <Brannock/QvHostConfig.h>

#include "ConfigFiles.h"

#include <cstdlib>

namespace {

void chooseHosts()
{
    const std::string file = os::writableFolder() + "/deployment.json";
    ASSERT_TRUE(os::replaceFile(file, R"({
        "service": "https://here.example",
        "hosts": {
            "production": { "video": "https://video.example", "relay": "https://relay.example:81/" },
            "staging": { "video": "https://staging.example/video" },
            "secondFamily": "https://family.example:8016/"
        }
    })"));
    setenv("DORVIK_DEPLOYMENT", file.c_str(), 1);
}

const char *urlOf(int type)
{
    return qv::GetHostUrl(static_cast<qv::_HOST_TYPE_E>(type));
}

} // namespace

TEST(QvHostConfig, GivesTheHostsOfProduction)
{
    chooseHosts();
    EXPECT_STREQ(urlOf(qv::HOST_WEB_PAGES), "https://here.example/");
    EXPECT_STREQ(urlOf(qv::HOST_VIDEO), "https://video.example/") << "the missing slash is added";
    EXPECT_STREQ(urlOf(qv::HOST_VIDEO_WEB_PAGES), "https://video.example/");
    EXPECT_STREQ(urlOf(qv::HOST_RELAY), "https://relay.example:81/");
    EXPECT_STREQ(urlOf(qv::HOST_SECOND_RELAY), "https://relay.example:81/");
    EXPECT_STREQ(urlOf(qv::HOST_SECOND_FAMILY), "https://family.example:8016/");
    for (const int none : {14, 18, -1})
        EXPECT_STREQ(urlOf(none), "") << none;
    EXPECT_TRUE(qv::IsStgUrl());
    EXPECT_FALSE(qv::IsOverseas());
}

TEST(QvHostConfig, GivesTheHostsOfStagingWhenItIsChosen)
{
    chooseHosts();
    writeConfigFile("app_loaclconfig.json", R"({"isOnline": 0})");
    const char *const video = urlOf(qv::HOST_VIDEO);
    EXPECT_STREQ(qv::QvHostConfig().GetHostUrl(qv::HOST_VIDEO), "https://staging.example/video/");
    EXPECT_STREQ(video, "https://staging.example/video/") << "a text lives longer than the next object";
    EXPECT_STREQ(urlOf(qv::HOST_SECOND_FAMILY), "https://family.example:8016/");
    EXPECT_TRUE(qv::IsStgUrl());
}
