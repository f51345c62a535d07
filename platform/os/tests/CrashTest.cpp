#include <PlatformOs/Crash.h>
#include <PlatformOs/Folders.h>
#include <PlatformOs/Threads.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <thread>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::KilledBySignal;

namespace {

const std::string folder()
{
    return os::writableFolder() + "/dump";
}

std::vector<std::string> files()
{
    std::vector<std::string> names;
    for (const auto &entry : std::filesystem::directory_iterator(folder()))
        names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
}

std::string localTime(std::time_t time)
{
    char text[32];
    std::strftime(text, sizeof text, "%Y%m%d-%H%M%S", std::localtime(&time));
    return text;
}

// The compiler must not see what is about to happen.
volatile std::uintptr_t nowhere = 0x40;
volatile bool endless = true;

void writeToNowhere()
{
    *reinterpret_cast<volatile int *>(nowhere) = 1;
}

int recurse(volatile char *caller)
{
    volatile char frame[4096];
    frame[0] = caller[0];
    return endless ? recurse(frame) + frame[0] : 0;
}

void overflowStack()
{
    volatile char start = 1;
    recurse(&start);
}

void crashInTwoThreads()
{
    std::atomic<int> ready{0};
    const auto crash = [&] {
        for (++ready; ready < 2;)
            ;
        writeToNowhere();
    };
    std::thread(crash).detach();
    crash();
}

} // namespace

TEST(Crash, LeavesAReportAndStillDiesOfItsSignal)
{
    const struct
    {
        void (*crash)();
        int signal;
        const char *firstWords;
    } crashes[] = {
        {writeToNowhere, SIGSEGV, "signal 11, SIGSEGV, code 1, address 0000000000000040\n"},
        {overflowStack, SIGSEGV, "signal 11, SIGSEGV, code"},
        {[] { os::startThread("worker", overflowStack).join(); }, SIGSEGV, "signal 11, SIGSEGV, code"},
        {crashInTwoThreads, SIGSEGV, "signal 11, SIGSEGV, code"},
        {std::abort, SIGABRT, "signal 6, SIGABRT, sent by process"},
        {[] { raise(SIGBUS); }, SIGBUS, "signal 7, SIGBUS"},
        {[] { raise(SIGFPE); }, SIGFPE, "signal 8, SIGFPE"},
        {[] { raise(SIGILL); }, SIGILL, "signal 4, SIGILL"},
    };
    for (const auto &[crash, signal, firstWords] : crashes) {
        EXPECT_EXIT((os::writeReportOnCrash(folder(), "Kilbury", 3), crash()), KilledBySignal(signal), "")
            << firstWords;

        const std::vector<std::string> reports = files();
        ASSERT_EQ(reports.size(), 1u) << firstWords;
        std::string report;
        ASSERT_TRUE(os::readFile(folder() + "/" + reports.front(), report));
        EXPECT_THAT(report, HasSubstr(firstWords));
        EXPECT_THAT(report, HasSubstr("libPlatformOs.so")); // in the memory map
        EXPECT_THAT(report.substr(report.find("Call stack")), HasSubstr("PlatformOsTests"));
        std::filesystem::remove_all(folder());
    }
}

TEST(Crash, NamesReportsByLocalTime)
{
    setenv("TZ", "Asia/Kolkata", 1); // 5:30 ahead
    const std::time_t before = std::time(nullptr);
    EXPECT_EXIT((os::writeReportOnCrash(folder(), "Kilbury", 3), std::abort()), KilledBySignal(SIGABRT), "");

    ASSERT_EQ(files().size(), 1u);
    EXPECT_GE(files().front(), "Kilbury-" + localTime(before) + ".dmp");
    EXPECT_LE(files().front(), "Kilbury-" + localTime(std::time(nullptr)) + ".dmp");
}

TEST(Crash, KeepsThreeReportsAndEveryOtherFile)
{
    ASSERT_TRUE(os::makeFolder(folder() + "/A.dmp"));
    for (const char *name : {"/A-notes.txt", "/Dorvik-1.dmp", "/Dorvik-2.dmp", "/Dorvik-3.dmp"})
        ASSERT_TRUE(os::replaceFile(folder() + name, ""));
    EXPECT_EXIT((os::writeReportOnCrash(folder(), "Kilbury", 3), std::abort()), KilledBySignal(SIGABRT), "");
    EXPECT_THAT(files(), ElementsAre("A-notes.txt", "A.dmp", "Dorvik-2.dmp", "Dorvik-3.dmp", HasSubstr("Kilbury-")));
}
