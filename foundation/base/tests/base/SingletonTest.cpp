/*
 * Checks that the singleton is constructed once under concurrent calls, that a throwing
 * constructor can be tried again, and that a library loaded beside the test program has an
 * instance of its own.
 */
#include <Tervain/Singleton.h>

#include "../bridge/PageBridge.h"

#include <gtest/gtest.h>

#include <atomic>
#include <set>
#include <stdexcept>
#include <thread>
#include <vector>

namespace {

struct Slow : Base::CSingleton<Slow>
{
    Slow()
    {
        ++made;
        std::this_thread::sleep_for(std::chrono::milliseconds(20)); // so that the others come meanwhile
        value = 42;
    }
    int value = 0;
    static inline std::atomic<int> made{0};
};

struct FailsOnce : Base::CSingleton<FailsOnce>
{
    FailsOnce()
    {
        if (++tries == 1)
            throw std::runtime_error("not yet");
    }
    static inline int tries = 0;
};

} // namespace

TEST(Singleton, IsMadeOnceHoweverManyThreadsAsk)
{
    std::vector<std::thread> threads;
    std::vector<Slow *> seen(8);
    // The vector already has its full size, so the references stay valid, and each thread writes
    // an element of its own without a lock.
    for (Slow *&instance : seen)
        threads.emplace_back([&instance] {
            instance = Slow::GetInstance();
            EXPECT_EQ(instance->value, 42);
        });
    for (std::thread &thread : threads)
        thread.join();
    // The set merges equal pointers, so size 1 means that all eight threads got the same object.
    EXPECT_EQ(std::set<Slow *>(seen.begin(), seen.end()).size(), 1u);
    EXPECT_EQ(Slow::made, 1);
}

TEST(Singleton, IsTriedAgainAfterAFailure)
{
    EXPECT_THROW(FailsOnce::GetInstance(), std::runtime_error);
    EXPECT_NE(FailsOnce::GetInstance(), nullptr);
}

TEST(Singleton, IsAnotherObjectInEachModule)
{
    // The left call runs inside the bridge library, the right one is instantiated in this program.
    EXPECT_NE(PageBridge::shared(), PageBridge::Shared::GetInstance());
    EXPECT_EQ(PageBridge::shared(), PageBridge::shared());
}
