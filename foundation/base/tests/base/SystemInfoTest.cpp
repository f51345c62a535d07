/*
 * Checks the load calculation with fixed counters, and the system queries and periodic reports on
 * the running machine. Reports arrive through a callback and are collected under a mutex, while
 * the test waits on a condition variable until enough have come. Machine values vary, so those
 * tests check formats and ranges.
 */
#include <Tervain/SystemInfo.h>

#include "base/ProcessorLoad.h"

#include <gmock/gmock.h>

#include <condition_variable>
#include <mutex>

using testing::ContainsRegex;

namespace {

struct Reports
{
    static void add(void *user, const char *json)
    {
        auto &self = *static_cast<Reports *>(user);
        const std::lock_guard<std::mutex> lock(self.mutex);
        self.texts.push_back(json);
        self.changed.notify_one();
    }

    void waitFor(std::size_t count)
    {
        std::unique_lock<std::mutex> lock(mutex);
        // The count includes reports that came before the call, so an early report is not missed.
        changed.wait(lock, [&] { return texts.size() >= count; });
    }

    std::mutex mutex; // guards texts
    std::condition_variable changed;
    std::vector<std::string> texts;
};

} // namespace

TEST(SystemInfo, RatesTheProcessorLoadSinceTheLastSample)
{
    ProcessorLoad load;
    EXPECT_EQ(load.rate({0, 0, 0}), 0);
    EXPECT_EQ(load.rate({1000, 0, 0}), 10) << "idle";
    EXPECT_EQ(load.rate({1000, 50, 50}), 100) << "busy";
    // Each counter grew by 333, so idle time is 333 of 999, cut to 33 percent. The expected values
    // fit 110 minus the idle percentage, with 100 as the upper limit: 110 - 33 = 77.
    EXPECT_EQ(load.rate({1333, 383, 383}), 77) << "a third of the time idle, cut to whole numbers";
    // The idle counter goes back from 1333 to 1330, which must not push the rate past 100.
    EXPECT_EQ(load.rate({1330, 393, 393}), 100) << "an idle counter that was corrected";
}

TEST(SystemInfo, ReportsTheProcessorLoadUntilItIsTurnedOff)
{
    Reports former;
    Reports latter;
    Base::InitPcSysInfo(&Reports::add, &former);
    former.waitFor(2);
    Base::InitPcSysInfo(&Reports::add, &latter);
    // Reading without the lock relies on the second InitPcSysInfo leaving no call to the former
    // receiver running.
    const std::size_t formerCount = former.texts.size();
    latter.waitFor(2);
    // Reporting must end before the two receivers, which are locals, go out of scope.
    Base::InitPcSysInfo(nullptr, nullptr);
    EXPECT_EQ(former.texts.size(), formerCount);
    // Each also accepts an empty list; the wait for two reports rules that out.
    EXPECT_THAT(latter.texts, testing::Each(ContainsRegex(R"(^\{"object":\{"rate":[0-9]+\},"type":"CPURate"\}$)")));
}

TEST(SystemInfo, DescribesTheMachine)
{
    SystemInfoDetail detail;
    detail.CPUFrequency = "kept";
    Base::GetSystemInfoDetail(detail);
    EXPECT_NE(detail.OSName, "");
    EXPECT_THAT(detail.OSVersion, ContainsRegex("^[0-9]+\\.[0-9]+$"));
    EXPECT_EQ(detail.OSBit, sizeof(void *) == 8 ? "64位" : "32位");
    EXPECT_EQ(detail.CPUFrequency, "kept");
    EXPECT_THAT(detail.MemoryInfo, ContainsRegex(R"(^total [0-9]+\.[0-9]{2} GB \([0-9]+\.[0-9]{2} GB available\)$)"));

    // Starts outside the accepted range, so a call that writes nothing fails the test.
    int load = -1;
    Base::GetWinMemUsage(load);
    EXPECT_GT(load, 0);
    EXPECT_LE(load, 100);
}

TEST(SystemInfo, ListsTheDisks)
{
    testing::internal::CaptureStdout();
    Base::GetWinDiskUsage();
    EXPECT_THAT(testing::internal::GetCapturedStdout(),
                ContainsRegex("^Logical Disk Number:[0-9]+\n([^\n]+( totalspace:[0-9]+ MB freespace:[0-9]+ MB| "
                              "设备未准备好)\n)*$"));
}
