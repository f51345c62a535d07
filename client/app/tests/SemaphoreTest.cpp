#include <QSemaphore>

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <new>
#include <thread>
#include <vector>

// As Qt does with the parts of a picture: the memory of the semaphore is used for something else at once.
TEST(Semaphores, AreNotTouchedOnceTheirTokensAreTaken)
{
    constexpr int rounds = 100000, threadCount = 4;
    constexpr quint64 reused = ~quint64(0);
    struct alignas(64) Memory
    {
        quint64 value = 0;
    };
    std::vector<Memory> memory(rounds);
    std::atomic<int> round{-1};
    std::vector<std::thread> threads;
    for (int i = 0; i < threadCount; ++i) {
        threads.emplace_back([&] {
            for (int next = 0; next < rounds; ++next) {
                while (round < next)
                    std::this_thread::yield();
                reinterpret_cast<QSemaphore *>(&memory[next])->release();
            }
        });
    }
    for (int i = 0; i < rounds; ++i) {
        auto *semaphore = new (&memory[i]) QSemaphore;
        round = i;
        semaphore->acquire(threadCount);
        semaphore->~QSemaphore();
        memory[i].value = reused;
    }
    for (std::thread &thread : threads)
        thread.join();
    EXPECT_TRUE(std::all_of(memory.begin(), memory.end(), [](const Memory &m) { return m.value == reused; }));
}
