#include <Brannock/QvLocalConfig.h>

#include "ConfigFiles.h"

#include <Tervain/Logger.h>

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

#include <filesystem>

using nlohmann::ordered_json;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const char fileName[] = "app_loaclconfig.json";

std::vector<std::string> keysOf(const ordered_json &object)
{
    std::vector<std::string> keys;
    for (const auto &item : object.items())
        keys.push_back(item.key());
    return keys;
}

} // namespace

TEST(QvLocalConfig, MakesFileAndFoldersAtTheFirstStart)
{
    const QvLocalConfig &config = *localConfigInstance();
    const std::string media = os::documentsFolder() + "/Orvane";
    EXPECT_TRUE(config.IsOnlinePlatForm());
    EXPECT_EQ(config.GetLoginType(), 0);
    EXPECT_EQ(config.GetShowDevTool(), "false");
    for (const char *folder : {"/Record", "/Capture", "/AlarmList"})
        EXPECT_TRUE(std::filesystem::is_directory(media + folder)) << folder;

    const std::string content = contentOf(configFile(fileName));
    EXPECT_THAT(content, HasSubstr("{\n    \"recordPath\": \"" + media + "/Record\",\n"));
    EXPECT_THAT(keysOf(ordered_json::parse(content)),
                ElementsAre("recordPath", "capturePath", "showDevTool", "devToolPath", "addDeviceIndex",
                            "alarmListPath", "isShowAlarmListPathConfig", "isShowAlarmListDownload"));
}

// An administrator's client can write beside the programs, and leaves its settings there.
TEST(QvLocalConfig, TakesNoFoldersFromAnotherUser)
{
    const std::string folder = os::programFolder() + "/config/", file = folder + fileName;
    ASSERT_TRUE(os::makeFolder(folder) && os::replaceFile(file, R"({"recordPath": "/root/Documents"})"));
    EXPECT_EQ(QvLocalConfig().GetRecordPath(), os::documentsFolder() + "/Orvane/Record");
    std::filesystem::remove(file);
}

TEST(QvLocalConfig, KeepsWhatIsSaved)
{
    QvLocalConfig config;
    const std::string folder = os::writableFolder() + "/报警 \"list\"/2024";
    config.SetAlarmListPath(folder);
    config.SetShowAlarmListPathConfig(false);
    config.SetCurAddDeviceIndex(7);
    EXPECT_NE(QvLocalConfig().GetAlarmListPath(), folder);
    config.SaveJsonFile();

    const QvLocalConfig next;
    EXPECT_EQ(next.GetAlarmListPath(), folder);
    EXPECT_TRUE(std::filesystem::is_directory(folder));
    EXPECT_FALSE(next.IsShowAlarmListPathConfig());
    EXPECT_EQ(next.GetCurAddDeviceIndex(), 7);

    const ordered_json file = ordered_json::parse(contentOf(configFile(fileName)));
    EXPECT_THAT(keysOf(file),
                ElementsAre("recordPath", "capturePath", "showDevTool", "devToolPath", "addDeviceIndex", "loginType",
                            "isOnline", "alarmListPath", "isShowAlarmListDownload", "isShowAlarmListPathConfig"));
    EXPECT_EQ(file["isOnline"].dump(), "1");
}

TEST(QvLocalConfig, ReadsHandEditedFiles)
{
    const struct
    {
        const char *content;
        bool isOnline;
        const char *showDevTool;
        int loginType;
    } cases[] = {
        {R"({"isOnline": 0, "another": []})", false, "false", 0},
        {R"({"isOnline": 5, "showDevTool": "true"})", true, "true", 0},
        {R"({"isOnline": false, "loginType": 1})", false, "false", 1},
        {R"({"isOnline": null, "showDevTool": null})", false, "", 0},
        {R"({"isOnline": "no", "loginType": 4294967296, "showDevTool": "true"})", true, "true", 0},
        {R"({"loginType": 1, "showDevTool": true})", true, "false", 1},
        {R"({"loginType": 1e999})", true, "false", 0},
        {"[]", true, "false", 0},
        {"", true, "false", 0},
    };
    for (const auto &[content, isOnline, showDevTool, loginType] : cases) {
        writeConfigFile(fileName, content);
        const QvLocalConfig config;
        EXPECT_EQ(config.IsOnlinePlatForm(), isOnline) << content;
        EXPECT_EQ(config.GetShowDevTool(), showDevTool) << content;
        EXPECT_EQ(config.GetLoginType(), loginType) << content;
        EXPECT_EQ(config.GetRecordPath(), os::documentsFolder() + "/Orvane/Record") << content;
    }
}

TEST(QvLocalConfig, SaysWhatIsWrongWithAFileAndKeepsIt)
{
    const std::string stored = "{\n    \"isOnline\": 0\n    \"recordPath\": \"/videos\"\n}";
    writeConfigFile(fileName, stored);
    testing::internal::CaptureStderr();
    const QvLocalConfig early;
    const std::string file = configFile(fileName), copy = file + ".faulty";
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(file + ": "));

    BramwickInitialize("");
    const QvLocalConfig config;
    EXPECT_THAT(contentOf(os::writableFolder() + "/log/BrannockTests/BrannockTests.log"),
                testing::AllOf(HasSubstr(file + ": "), HasSubstr("line 3"), HasSubstr("kept in " + copy)));
    EXPECT_EQ(contentOf(file), stored);
    config.SaveJsonFile();
    EXPECT_EQ(contentOf(copy), stored);
    EXPECT_TRUE(QvLocalConfig().IsOnlinePlatForm());
}

TEST(QvLocalConfig, LeavesFoldersOfAnotherSystemAlone)
{
    std::filesystem::current_path(os::writableFolder());
    QvLocalConfig config;
    config.SetCapturePath("D:\\Pictures");
    config.SetAlarmListPath("");
    EXPECT_EQ(config.GetCapturePath(), "D:\\Pictures");
    EXPECT_EQ(config.GetAlarmListPath(), "");
    EXPECT_FALSE(std::filesystem::exists("D:\\Pictures"));
}
