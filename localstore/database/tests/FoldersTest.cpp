#include <Pennock/Folders.h>

#include <QString>

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

TEST(Folders, OfTheUserAreMadeWhenTheyAreAskedFor)
{
    const std::string data = getenv("XDG_DATA_HOME") + std::string("/OrvaneNew");
    for (const auto &[folder, expected] : {std::pair(qv::GetAppDataPath(), data),
                                           {qv::GetLogPath(), data + "/log/"},
                                           {qv::GetDbPath(), data + "/db/"},
                                           {qv::GetThumbnailPath(), data + "/thumbnail/"}}) {
        EXPECT_EQ(folder, expected);
        EXPECT_TRUE(fs::is_directory(folder)) << folder;
        EXPECT_EQ(fs::status(folder).permissions(), fs::perms::owner_all) << folder;
    }
}

TEST(Folders, NameTheProgramInBothForms)
{
    EXPECT_EQ(qv::GetModulePath() + "/" + qv::GetModuleName(), fs::read_symlink("/proc/self/exe"));
    EXPECT_EQ(qv::GetModuleName(), "PennockTests");
    EXPECT_EQ(qv::GetModuleNameW(), L"PennockTests");

    setenv("XDG_DATA_HOME", (qv::GetAppDataPath() + "/数据").c_str(), 1);
    EXPECT_EQ(QString::fromStdWString(qv::GetAppDataPathW()).toStdString(), qv::GetAppDataPath());
}

TEST(Folders, FilesAreReadAsTheyWereWritten)
{
    const std::string file = qv::GetAppDataPath() + "/file", content("a\r\n\0b", 5);
    std::string text = "kept";
    EXPECT_FALSE(qv::ReadFileToString(file, text));
    EXPECT_EQ(text, "kept");

    EXPECT_TRUE(qv::WriteStringToFile(file, content));
    EXPECT_TRUE(qv::ReadFileToString(file, text));
    EXPECT_EQ(text, content);
    EXPECT_TRUE(qv::WriteStringToFile(file, ""));
    EXPECT_TRUE(qv::ReadFileToString(file, text));
    EXPECT_EQ(text, "");
    EXPECT_FALSE(qv::WriteStringToFile(file + "/below", "text"));
}
