#include <PlatformOs/InstanceLock.h>

#include "ChildProcess.h"

#include <gtest/gtest.h>

TEST(InstanceLock, PartsTwoHoldersInOneProcess)
{
    os::InstanceLock first("Orvane"), second("Orvane"), other("GrpcProc");
    EXPECT_FALSE(first.isHeldElsewhere());
    EXPECT_TRUE(first.tryLock());
    EXPECT_TRUE(first.tryLock()) << "it is held already";
    EXPECT_FALSE(first.isHeldElsewhere());

    EXPECT_TRUE(second.isHeldElsewhere());
    EXPECT_FALSE(second.tryLock());
    EXPECT_TRUE(other.tryLock());

    first.unlock();
    EXPECT_FALSE(second.isHeldElsewhere());
    EXPECT_TRUE(second.tryLock());
}

TEST(InstanceLock, IsFreeAgainWhenItsHolderIsKilled)
{
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    ChildProcess holder([&] {
        os::InstanceLock lock("Orvane");
        const char isHeld = lock.tryLock() ? 1 : 0;
        if (write(ready[1], &isHeld, 1) == 1)
            pause();
    });
    char isHeld = 0;
    ASSERT_EQ(read(ready[0], &isHeld, 1), 1);
    ASSERT_EQ(isHeld, 1);

    os::InstanceLock lock("Orvane");
    EXPECT_TRUE(lock.isHeldElsewhere());
    EXPECT_FALSE(lock.tryLock());
    holder.kill();
    EXPECT_FALSE(lock.isHeldElsewhere());
    EXPECT_TRUE(lock.tryLock());
}
