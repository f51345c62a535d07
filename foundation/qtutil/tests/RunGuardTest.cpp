#include <Gorrin/RunGuard.h>

#include <gtest/gtest.h>

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

using Gorrin::RunGuard;

TEST(RunGuard, LetsOnlyOneOfAKeyRun)
{
    RunGuard first("Orvane");
    EXPECT_FALSE(first.isAnotherRunning());
    EXPECT_TRUE(first.tryToRun());
    EXPECT_TRUE(first.tryToRun());
    EXPECT_FALSE(first.isAnotherRunning());

    RunGuard second("Orvane");
    EXPECT_TRUE(second.isAnotherRunning());
    EXPECT_FALSE(second.tryToRun());
    EXPECT_TRUE(RunGuard("GrpcProc").tryToRun());

    first.release();
    EXPECT_TRUE(second.tryToRun());
    EXPECT_FALSE(first.tryToRun());
}

TEST(RunGuard, IsReleasedWhenItsProcessIsKilled)
{
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t child = fork();
    if (child == 0) {
        RunGuard guard("Orvane");
        const char isRunning = guard.tryToRun();
        if (write(ready[1], &isRunning, 1) == 1)
            pause();
        _exit(1);
    }
    char isRunning = 0;
    ASSERT_EQ(read(ready[0], &isRunning, 1), 1);
    ASSERT_TRUE(isRunning);
    EXPECT_FALSE(RunGuard("Orvane").tryToRun());

    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    EXPECT_TRUE(RunGuard("Orvane").tryToRun());
}
