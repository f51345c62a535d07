#include <Gorrin/libGorrin.h>

#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QTimer>

using Gorrin::libGorrin;

TEST(libGorrin, HandlesEventsWhileItWaits)
{
    int ticks = 0;
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, [&ticks] { ++ticks; });
    timer.start(1);

    QElapsedTimer clock;
    clock.start();
    libGorrin::qWait(50, 1);
    EXPECT_GE(clock.elapsed(), 50);
    EXPECT_GT(ticks, 3);
}

TEST(libGorrin, HashesTheLatin1BytesOfATextWithMd5)
{
    EXPECT_EQ(libGorrin::MD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(libGorrin::MD5("停"), libGorrin::MD5("?"));
}
