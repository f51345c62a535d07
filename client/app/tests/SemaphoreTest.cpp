#include <QSemaphore>

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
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
                if (round == rounds)
                    return;
                reinterpret_cast<QSemaphore *>(&memory[next])->release();
            }
        });
    }
    // All rounds take a few seconds, but minutes on a busy machine.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    int done = 0;
    for (; done < rounds && std::chrono::steady_clock::now() < end; ++done) {
        auto *semaphore = new (&memory[done]) QSemaphore;
        round = done;
        semaphore->acquire(threadCount);
        semaphore->~QSemaphore();
        memory[done].value = reused;
    }
    round = rounds;
    for (std::thread &thread : threads)
        thread.join();
    EXPECT_TRUE(std::all_of(memory.begin(), memory.begin() + done, [](const Memory &m) { return m.value == reused; }));
}
