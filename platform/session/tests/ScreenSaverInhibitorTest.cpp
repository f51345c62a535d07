/*
 * Checks against a test desktop that repeated requests hold one inhibition, and that quick changes
 * settle on the last one.
 */
#include <PlatformSession/ScreenSaverInhibitor.h>

#include <TestDesktop/Desktop.h>

#include <QTest>

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(ScreenSaverInhibitor, HoldsOneInhibitionAtATime)
{
    const testbed::Desktop desktop;
    ScreenSaverInhibitor inhibitor;
    inhibitor.setInhibited(true);
    inhibitor.setInhibited(true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !desktop.inhibitions.isEmpty(); }));
    EXPECT_EQ(desktop.lastProgram, "Dorvik");
    EXPECT_FALSE(desktop.lastReason.isEmpty());
    inhibitor.setInhibited(false);
    EXPECT_TRUE(QTest::qWaitFor([&] { return desktop.inhibitions.isEmpty(); }));

    // Faster than the desktop responds.
    inhibitor.setInhibited(true);
    inhibitor.setInhibited(false);
    inhibitor.setInhibited(true);
    // Waits for both conditions because the desktop answers later: the second hold must have been
    // released, and the third must be the one left.
    EXPECT_TRUE(QTest::qWaitFor([&] { return desktop.lastCookie == 3 && desktop.inhibitions.size() == 1; }));
    EXPECT_THAT(desktop.inhibitions, ElementsAre(3));
}
