#include <PlatformOs/Folders.h>

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <climits>
#include <csignal>
#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

unsigned modeOf(const std::string &file)
{
    struct stat status = {};
    stat(file.c_str(), &status);
    return status.st_mode & 0777;
}

std::string contentOf(const std::string &file)
{
    std::string content;
    os::readFile(file, content);
    return content;
}

size_t filesIn(const std::string &folder)
{
    return std::distance(fs::directory_iterator(folder), fs::directory_iterator());
}

} // namespace

TEST(Folders, KeepsTheUsersDataPrivate)
{
    setenv("XDG_DATA_HOME", (os::writableFolder() + "/not/there/yet/").c_str(), 1);
    EXPECT_EQ(os::userDataFolder(), os::writableFolder() + "/not/there/yet/OrvaneNew");
    EXPECT_EQ(modeOf(os::userDataFolder()), 0700u);

    unsetenv("XDG_DATA_HOME");
    EXPECT_EQ(os::userDataFolder(), std::string(getenv("HOME")) + "/.local/share/OrvaneNew");
}

TEST(Folders, TrustsOnlyAPrivateRuntimeFolder)
{
    const std::string session = os::writableFolder() + "/session";
    setenv("XDG_RUNTIME_DIR", session.c_str(), 1);
    ASSERT_TRUE(os::makeFolder(session, 0700));
    EXPECT_EQ(os::runtimeFolder(), session);

    ASSERT_EQ(chmod(session.c_str(), 0777), 0);
    EXPECT_NE(os::runtimeFolder(), session);
    EXPECT_EQ(modeOf(os::runtimeFolder()), 0700u);
}

TEST(Folders, FindsDocumentsWhereTheDesktopKeepsThem)
{
    const std::string home = os::writableFolder();
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CONFIG_HOME", home.c_str(), 1);
    EXPECT_EQ(os::documentsFolder(), home + "/Documents");

    const std::pair<const char *, std::string> settings[] = {
        {"# XDG_DOCUMENTS_DIR=\"$HOME/Old\"\nXDG_DOCUMENTS_DIR=\"$HOME/文档\"\n", home + "/文档"},
        {"XDG_DOCUMENTS_DIR=\"/srv/\\\"our\\\" papers/\"\nXDG_MUSIC_DIR=\"$HOME/Music\"", "/srv/\"our\" papers"},
        {"XDG_DOCUMENTS_DIR=\"relative\"", home + "/Documents"},
    };
    for (const auto &[content, expected] : settings) {
        ASSERT_TRUE(os::replaceFile(home + "/user-dirs.dirs", content));
        EXPECT_EQ(os::documentsFolder(), expected);
    }
}

TEST(Folders, MakesWholePathsButNothingInPlaceOfAFile)
{
    const std::string folder = os::writableFolder();
    EXPECT_TRUE(os::makeFolder(folder + "/a//b/c/"));
    EXPECT_TRUE(os::makeFolder(folder + "/a/b/c"));
    EXPECT_TRUE(fs::is_directory(folder + "/a/b/c"));

    ASSERT_TRUE(os::replaceFile(folder + "/file", ""));
    EXPECT_FALSE(os::makeFolder(folder + "/file"));
    EXPECT_FALSE(os::makeFolder(folder + "/file/below"));
    EXPECT_FALSE(os::makeFolder(""));
}

TEST(Folders, ReplacesAFileWhole)
{
    const std::string folder = os::writableFolder(), file = folder + "/settings.json", link = folder + "/link";
    const std::string content("a\0b\n", 4);
    ASSERT_TRUE(os::replaceFile(file, content, 0600));
    EXPECT_EQ(contentOf(file), content);
    EXPECT_EQ(modeOf(file), 0600u);

    fs::create_symlink("settings.json", link);
    EXPECT_TRUE(os::replaceFile(link, "new"));
    EXPECT_TRUE(fs::is_symlink(link));
    EXPECT_EQ(contentOf(file), "new");
    EXPECT_EQ(modeOf(file), 0600u) << "what was private stays private";

    const std::string longest = folder + '/' + std::string(NAME_MAX, 'n');
    EXPECT_TRUE(os::replaceFile(longest, "new"));
    EXPECT_EQ(contentOf(longest), "new");
}

TEST(Folders, LeavesTheOldFileWhenWritingFails)
{
    const std::string folder = os::writableFolder(), file = folder + "/settings.json";
    ASSERT_TRUE(os::replaceFile(file, "old"));

    // As on a full disk, a write stops in the middle.
    signal(SIGXFSZ, SIG_IGN);
    const rlimit full = {1000, RLIM_INFINITY};
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &full), 0);
    EXPECT_FALSE(os::replaceFile(file, std::string(2000, 'x')));
    EXPECT_EQ(contentOf(file), "old");
    EXPECT_EQ(filesIn(folder), 1u);

    EXPECT_FALSE(os::replaceFile("/proc/version", "new")) << "nobody may write there";
    fs::create_symlink("/dev/null", folder + "/device");
    EXPECT_FALSE(os::replaceFile(folder + "/device", "new"));
    EXPECT_TRUE(fs::is_character_file("/dev/null"));
}

TEST(Folders, LeavesTheTextWhenReadingFails)
{
    std::string content = "kept";
    EXPECT_FALSE(os::readFile(os::writableFolder() + "/missing", content));
    EXPECT_FALSE(os::readFile(os::writableFolder(), content));
    EXPECT_EQ(content, "kept");
}
