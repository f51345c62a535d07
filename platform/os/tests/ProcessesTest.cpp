/*
 * Tests how processes are found by program name, killed and started, using real child processes.
 * WaitingProgram runs a copy of /bin/sleep under a chosen name, so a test can look for a name of
 * its own; StartedProgram is tested with shell commands and a missing file.
 */
#include <PlatformOs/Folders.h>
#include <PlatformOs/Processes.h>

#include "ChildProcess.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Starts a program of that name, which does nothing but wait.
class WaitingProgram : public ChildProcess
{
public:
    // The child copies `sleep` and executes the copy. The constructor returns only when the
    // process is found under its name and its environment can be read, so the tests can query it
    // at once.
    explicit WaitingProgram(const std::string &name)
        : ChildProcess([file = os::writableFolder() + "/" + name] {
            std::filesystem::copy_file("/bin/sleep", file);
            execl(file.c_str(), file.c_str(), "1000", nullptr);
        })
    {
        while (os::processesOf(name).empty())
            std::this_thread::yield();
        // Its environment appears a moment after its name.
        for (std::string variables; variables.empty(); std::this_thread::yield())
            os::readFile("/proc/" + std::to_string(id()) + "/environ", variables);
    }
};

} // namespace

TEST(Processes, TakesProgramNamesAsCallersWriteThem)
{
    EXPECT_EQ(os::programFileName("Kilbury.exe"), "Kilbury");
    EXPECT_EQ(os::programFileName("Kilbury"), "Kilbury");
    // A name that is nothing but the suffix is kept whole, as removing it would leave an empty
    // name.
    EXPECT_EQ(os::programFileName(".exe"), ".exe");
}

TEST(Processes, EndsThoseOfOneNameAndNoOther)
{
    // Other tests run beside this one, so the names are its own.
    const std::string name = "Kilbury" + std::to_string(getpid());
    WaitingProgram wanted(name), neighbour(name + "2");
    EXPECT_THAT(os::processesOf(name), ElementsAre(wanted.id()));

    // Neither the lower-case "k" nor the suffix may prevent the match: in process 42 this asks for
    // "kilbury42.exe" and ends "Kilbury42", but not its neighbour "Kilbury422".
    EXPECT_EQ(os::killProcesses("k" + name.substr(1) + ".exe"), 1);
    const int status = wanted.waitForEnd();
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL);
    EXPECT_THAT(os::processesOf(name), IsEmpty());
    EXPECT_THAT(os::processesOf(name + "2"), ElementsAre(neighbour.id()));
}

TEST(Processes, SparesThoseOfAnotherDesktopSession)
{
    const std::string name = "Kilbury" + std::to_string(getpid());
    WaitingProgram other(name);
    // The child keeps the environment it was started with, so from here on the two values differ
    // as they would between two sessions. The program is still listed, but not killed.
    setenv("XDG_RUNTIME_DIR", os::writableFolder().c_str(), 1);
    EXPECT_EQ(os::killProcesses(name), 0);
    EXPECT_THAT(os::processesOf(name), ElementsAre(other.id()));
}

TEST(Processes, FindsAProgramWhoseFileWasReplaced)
{
    const std::string name = "Kilbury" + std::to_string(getpid());
    WaitingProgram program(name);
    // The process runs on without its file, but Linux then adds " (deleted)" to the target of its
    // /proc exe link. The name must match all the same.
    std::filesystem::remove(os::writableFolder() + "/" + name);
    EXPECT_THAT(os::processesOf(name), ElementsAre(program.id()));
}

TEST(Processes, StartsAProgramAndTellsItsEnd)
{
    os::StartedProgram missing, failing, sleeping;
    // `start` returns 0 or an errno value. A program that could not be started has the id 0 and
    // counts as ended.
    EXPECT_EQ(missing.start({"/missing"}), ENOENT);
    EXPECT_EQ(missing.id(), 0);
    EXPECT_TRUE(missing.waitForEnd(0));

    const std::string file = os::writableFolder() + "/a b";
    // A descriptor made by `dup` is not closed on exec, so a child would normally inherit it. The
    // listing below proves that it is not passed on.
    const int inherited = dup(STDIN_FILENO);
    // The file arrives as $0, quoted because of its space. `read` has to meet the end of its
    // input, or the unlimited wait below would not return.
    ASSERT_EQ(failing.start({"sh", "-c", "read line; echo unseen; ls /proc/self/fd > \"$0\"; exit 3", file}), 0);
    EXPECT_TRUE(failing.waitForEnd(-1));
    EXPECT_FALSE(failing.hasSucceeded());
    EXPECT_EQ(failing.exitCode(), 3);
    std::string descriptors;
    os::readFile(file, descriptors);
    EXPECT_EQ(descriptors, "0\n1\n2\n3\n"); // the last is that of the folder which ls reads
    close(inherited);

    ASSERT_EQ(sleeping.start({"sleep", "1000"}), 0);
    EXPECT_FALSE(sleeping.waitForEnd(10));
    sleeping.kill();
    EXPECT_TRUE(sleeping.waitForEnd(-1));
    // An end by a signal is reported as shells do it: 128 + 9 = 137 for SIGKILL.
    EXPECT_EQ(sleeping.exitCode(), 128 + SIGKILL);
}

TEST(Processes, NamesItsOwnProcessLast)
{
    const std::string ownName = std::filesystem::path(os::programFile()).filename();
    // Without an exec, the child keeps the program file of the test, so both have the same name.
    const ChildProcess sameProgram([] { pause(); });
    EXPECT_EQ(os::processesOf(ownName).back(), getpid());
    EXPECT_THAT(os::processesOf(ownName), testing::Contains(sameProgram.id()));
    EXPECT_THAT(os::processesOf(""), IsEmpty());
}
