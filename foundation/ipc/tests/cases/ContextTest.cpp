/*
 * Tests the queue by itself: first the order in which items leave it, then the notifications that
 * tell an owner of waiting items while the owner may be about to go.
 */
#include <Wexholm/Context.h>

#include <gtest/gtest.h>

#include <atomic>

TEST(Context, GivesItemsInOrderAndTheUrgentOnesFirst)
{
    Context<QVariantMap> queue;
    QVariantMap item{{"name", "untouched"}};
    EXPECT_FALSE(queue.PopContext(item));
    EXPECT_EQ(item.value("name"), "untouched");

    queue.PushContext({{"name", "A"}}, false);
    queue.PushContext({{"name", "B"}}, false);
    // The second argument puts an item in front of those that wait, so C leaves before A and B.
    queue.PushContext({{"name", "C"}}, true);
    EXPECT_EQ(queue.GetCount(), 3);
    for (const char *name : {"C", "A", "B"}) {
        EXPECT_TRUE(queue.PopContext(item));
        EXPECT_EQ(item.value("name"), name);
    }

    queue.PushContext({}, false);
    queue.ClearContext();
    EXPECT_EQ(queue.GetCount(), 0);
}

namespace {

// Takes one item per notification, as the real owners do.
class Owner : public Context<int>
{
public:
    Owner()
    {
        SetNotifyMsgCallback([](void *self) { static_cast<Owner *>(self)->take(); }, this, 0);
    }

    // The callback uses m_taken and the queue, so notifications must end before either is
    // destroyed.
    ~Owner() { StopNotify(); }

    int taken() const { return m_taken; }

private:
    void take()
    {
        int item = 0;
        if (PopContext(item))
            m_taken += item;
    }

    // Atomic because the test reads it while notifications may be changing it.
    std::atomic<int> m_taken{0};
};

} // namespace

TEST(Context, NotifiesItsOwnerUntilNothingWaitsOrTheOwnerGoes)
{
    for (int round = 0; round < 20; ++round) {
        Owner owner;
        for (int item = 1; item <= 4; ++item)
            owner.PushContext(item, false);
        // Only the first round waits for the sum 1 + 2 + 3 + 4 = 10. The others destroy the owner
        // while items may still wait, to catch a notification that comes too late.
        while (round == 0 && owner.taken() < 10)
            std::this_thread::yield();
    }
}
