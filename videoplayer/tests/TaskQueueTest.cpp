/*
 * Checks which queued tasks outlive later ones, by running whatever the queue hands back, and what
 * a full queue still accepts. Pushes and pops share one thread, so each test pushes first.
 */
#include "TaskQueueManager.h"

#include <gtest/gtest.h>

namespace {

struct TaskQueue : testing::Test
{
    // Queues a task for each letter and returns the letters of those that run: A and B start, s and t stop, r
    // restarts, v sets the volume.
    std::string survivorsOf(const std::string &letters)
    {
        std::string run;
        // The closing dot becomes a SetVolume task queued last, so the loop below ends on it
        // instead of popping an empty queue.
        for (const char letter : letters + '.') {
            const TaskType type = letter == 'A' || letter == 'B'   ? TaskType::Start
                                  : letter == 's' || letter == 't' ? TaskType::Stop
                                  : letter == 'r'                  ? TaskType::Restart
                                                                   : TaskType::SetVolume;
            queue.Push({type, [&run, letter] { run += letter; }});
        }
        while (run.find('.') == run.npos)
            queue.Pop()->run();
        return run.substr(0, run.size() - 1);
    }

    // Declared before the queue, which is built with it and destroyed first.
    JxPlayerLog log;
    TaskQueueManager queue{log};
};

TEST_F(TaskQueue, DropsOvertakenStartsAndStops)
{
    // In sAt the last stop displaces both earlier tasks; in sr the restart itself is dropped.
    const std::pair<const char *, const char *> cases[] = {{"AsB", "sB"}, {"As", "s"}, {"sAt", "t"}, {"AvvB", "vvB"},
                                                           {"rs", "s"},   {"sr", "s"}, {"rA", "A"},  {"vr", "vr"}};
    for (const auto &[queued, run] : cases)
        EXPECT_EQ(survivorsOf(queued), run) << queued;
}

TEST_F(TaskQueue, AFullQueueTakesOnlyAStopAndOnlyThatSuppressesAStatus)
{
    // Nothing is popped here, so the empty functions are never called.
    for (int i = 0; i < 100; ++i)
        ASSERT_TRUE(queue.Push({TaskType::SetVolume, {}}));
    EXPECT_FALSE(queue.Push({TaskType::Snapshot, {}}));
    EXPECT_TRUE(queue.LockIfCurrent());
    EXPECT_TRUE(queue.Push({TaskType::Stop, {}}));
    EXPECT_FALSE(queue.LockIfCurrent());
}

} // namespace
