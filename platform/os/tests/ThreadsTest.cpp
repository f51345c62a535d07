/*
 * Checks that a thread requested during a shortage is started once the shortage ends, and that its
 * function may be move-only.
 */
#include <PlatformOs/Threads.h>

#include "ThreadShortage.h"

#include <chrono>
#include <future>

TEST(Threads, StartOnceThereIsRoomForThem)
{
    std::promise<ThreadShortage *> begun;
    // Has to start before the shortage, as it needs a thread itself.
    std::thread relief([&] {
        ThreadShortage *const shortage = begun.get_future().get();
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        shortage->end();
    });
    ThreadShortage shortage;
    begun.set_value(&shortage);
    bool hasRun = false;
    os::startThread("worker", [&, moveOnly = std::make_unique<int>()] { hasRun = true; }).join();
    EXPECT_TRUE(hasRun);
    relief.join();
}
