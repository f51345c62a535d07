#include <Brannock/JoinedRequests.h>

#include <gtest/gtest.h>

#include <future>
#include <thread>

using namespace std::chrono_literals;

namespace {

class Joined : public testing::Test
{
protected:
    // Responds with its number once it is released.
    int send(int number)
    {
        ++sent;
        std::unique_lock lock(mutex);
        released.wait(lock, [this] { return isReleased; });
        return number;
    }

    std::future<int> ask(
        int number, std::function<bool()> isUnwanted = [] { return false; })
    {
        return std::async(std::launch::async, [=] {
            const AbortableRequests abortable(isUnwanted);
            return requests.get("camera", [=] { return send(number); }).value_or(-1);
        });
    }

    void release()
    {
        const std::lock_guard lock(mutex);
        isReleased = true;
        released.notify_all();
    }

    void awaitRequest()
    {
        while (sent == 0)
            std::this_thread::sleep_for(1ms);
    }

    JoinedRequests<int> requests;
    std::atomic<int> sent{0};
    std::mutex mutex;
    std::condition_variable released;
    bool isReleased = false;
};

} // namespace

TEST_F(Joined, ShareOneResponse)
{
    auto first = ask(1);
    awaitRequest();
    auto second = ask(2);
    EXPECT_EQ(second.wait_for(200ms), std::future_status::timeout);
    release();
    EXPECT_EQ(first.get(), 1);
    EXPECT_EQ(second.get(), 1);
    EXPECT_EQ(ask(3).get(), 3) << "a later request is a new one";
}

TEST_F(Joined, AreSentAgainWhenTheirSenderGivesUp)
{
    std::atomic<bool> isGivenUp{false};
    auto first = ask(1, [&] { return isGivenUp.load(); });
    awaitRequest();
    auto second = ask(2);
    isGivenUp = true;
    release();
    first.get();
    EXPECT_EQ(second.get(), 2);
}

TEST_F(Joined, DoNotHoldUpThoseWhoGiveUp)
{
    auto first = ask(1);
    awaitRequest();
    EXPECT_EQ(ask(2, [] { return true; }).get(), -1);
    release();
    first.get();
}
