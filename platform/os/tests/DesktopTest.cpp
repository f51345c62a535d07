#include <PlatformOs/Desktop.h>
#include <PlatformOs/Folders.h>
#include <PlatformOs/Processes.h>

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>

namespace {

// Stands in for the desktop's own programs; they report through a pipe what they were asked to do.
class FakeDesktop
{
public:
    FakeDesktop()
    {
        mkfifo(m_report.c_str(), 0600);
        setenv("PATH", (m_folder + ":" + getenv("PATH")).c_str(), 1);
    }

    void addProgram(const std::string &name, const std::string &script)
    {
        const std::string file = m_folder + "/" + name;
        ASSERT_TRUE(os::replaceFile(file, "#!/bin/sh\nreport=" + m_report + "\n" + script));
        chmod(file.c_str(), 0755);
    }

    std::string nextRequest()
    {
        std::string request;
        os::readFile(m_report, request); // waits until a program writes
        return request;
    }

private:
    std::string m_folder = os::writableFolder();
    std::string m_report = m_folder + "/report";
};

} // namespace

TEST(Desktop, ShowsAFileOrElseItsFolderAndOpensUrls)
{
    FakeDesktop desktop;
    const std::string folder = os::writableFolder();
    ASSERT_TRUE(os::replaceFile(folder + "/1, \"$(x)\" 图.png", ""));

    desktop.addProgram("dbus-send", "shift $(($# - 2)); echo \"$@\" > $report");
    EXPECT_TRUE(os::showInFileManager(folder + "/1, \"$(x)\" 图.png"));
    EXPECT_EQ(desktop.nextRequest(),
              "array:string:file://" + folder + "/1%2C%20%22%24%28x%29%22%20%E5%9B%BE.png string:\n");

    desktop.addProgram("dbus-send", "exit 1");
    desktop.addProgram("xdg-open", "echo \"$@\" > $report");
    EXPECT_TRUE(os::showInFileManager(folder + "/1, \"$(x)\" 图.png"));
    EXPECT_EQ(desktop.nextRequest(), folder + "\n");

    EXPECT_FALSE(os::showInFileManager(folder + "/missing"));

    setenv("QT_XCB_GL_INTEGRATION", "none", 1); // as the client does for itself
    desktop.addProgram("xdg-open", "echo \"$@\" $QT_XCB_GL_INTEGRATION > $report");
    os::openOnDesktop("https://example.org/?a=1&b=2");
    EXPECT_EQ(desktop.nextRequest(), "https://example.org/?a=1&b=2\n");
}

TEST(Desktop, OpensProgramsWithTheScalingThatTheSessionHasSet)
{
    if (!getenv("QT_SCREEN_SCALE_FACTORS")) { // it must be there when the program starts
        os::StartedProgram again;
        again.start({"env", "QT_SCREEN_SCALE_FACTORS=eDP-1=1.5;", std::filesystem::read_symlink("/proc/self/exe"),
                     "--gtest_filter=Desktop.OpensProgramsWithTheScaling*"});
        EXPECT_TRUE(again.waitForEnd(30000) && again.hasSucceeded());
        return;
    }
    unsetenv("QT_SCREEN_SCALE_FACTORS"); // as the client does for itself
    FakeDesktop desktop;
    desktop.addProgram("xdg-open", "echo \"$QT_SCREEN_SCALE_FACTORS\" > $report");
    os::openOnDesktop("https://example.org/");
    EXPECT_EQ(desktop.nextRequest(), "eDP-1=1.5;\n");
}
