/*
 * Exercises starting, stopping and waiting with a Worker that signals its beginning and then
 * counts turns until it is told to stop.
 */
#include <LegacyCommon/CWJ2Event.h>
#include <LegacyCommon/CWJ2Thread.h>

#include <gtest/gtest.h>

namespace {

class Worker : public CWJ2Thread
{
public:
    Worker() : CWJ2Thread("Worker") {}
    ~Worker() override { Stop(); }

    CWJ2Event began{1};
    int turns = 0; // written by the thread, read after Stop

protected:
    int Run() override
    {
        began.Set();
        // The first turn comes before the look at isStopped, so each Run counts at least one.
        do {
            ++turns;
            std::this_thread::yield();
        } while (!isStopped());
        return 0;
    }
};

TEST(Thread, StartsAndStopsAThousandTimesAlsoFromItsDestructor)
{
    Worker reused;
    for (int round = 0; round < 1000; ++round) {
        ASSERT_EQ(reused.Create(), 1);
        ASSERT_EQ(reused.Resume(), 1);
        if (round % 2)
            reused.began.Wait(1000);
        reused.Stop();

        Worker destroyed;
        destroyed.Create();
        // Every third round leaves the thread suspended, so the destructor must also end one that
        // was never resumed.
        if (round % 3)
            destroyed.Resume();
    }
    // Each of the 500 odd rounds takes one signal of began, and each signal stands for a Run with
    // at least one turn, even when the even round before left it behind.
    EXPECT_GE(reused.turns, 500);
}

TEST(Thread, WaitsForResumeAndRunsNothingWhenItIsStoppedBefore)
{
    Worker worker;
    worker.Create();
    // Timing out shows that Run has not begun.
    EXPECT_EQ(worker.began.Wait(20), 1);
    worker.Stop();
    EXPECT_EQ(worker.turns, 0);
    // Stop has joined the thread, so there is none left to resume.
    EXPECT_EQ(worker.Resume(), 0);
}

TEST(Event, ResetsItselfOnlyWhenConstructedWithOne)
{
    CWJ2Event automatic(1), manual(2);
    EXPECT_EQ(automatic.Wait(0), 1);
    automatic.Set();
    manual.Set();
    EXPECT_EQ(automatic.Wait(0), 0);
    EXPECT_EQ(automatic.Wait(0), 1);
    EXPECT_EQ(manual.Wait(0), 0);
    EXPECT_EQ(manual.Wait(0), 0);
    manual.Reset();
    EXPECT_EQ(manual.Wait(0), 1);
}

} // namespace
