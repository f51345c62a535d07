/*
 * Plays a live view against a simulated line and two clocks, and checks when and why the watch
 * asks for a new connection. `View` feeds it one frame after another, asks after each whether a
 * reconnect is due, and if so notes time and reason and starts over. Tests shape the line through
 * the two intervals or by moving `now` and `cameraTime` between calls.
 */
#include <StreamDelay/DelayWatch.h>

#include <gmock/gmock.h>

#include <cmath>
#include <functional>

using namespace testing;
using transport::DelayWatch;

namespace {

using Millis = DelayWatch::Millis;
constexpr Millis second = 1000, hour = 3600 * second;

// A live view whose line and clocks do what a test says. It connects again whenever that is due.
struct View
{
    View()
    {
        watch.setLimit(3 * second);
        watch.connectionStarted();
    }

    // Each frame takes `interval` by the camera's clock, and `arrival` by ours.
    void receive(Millis duration, double interval = 40, double arrival = 40)
    {
        for (const double end = now + duration; now < end; now += arrival) {
            cameraTime += interval;
            // The detour through 64 bits makes the value wrap around; converting a double that is
            // too large straight to 32 bits is undefined.
            watch.frameReceived(std::uint32_t(std::int64_t(cameraTime)), Millis(now));
            // `NotDue` is 0, so the branch is taken only for a real reason.
            if (const DelayWatch::Reason reason = watch.takeReconnect(Millis(now))) {
                reconnects.push_back(Millis(now));
                reasons.push_back(reason);
                watch.connectionStarted();
            }
        }
    }

    DelayWatch watch;
    // 67296 ms are left, so the longer runs also cross the wrap.
    double now = 1000, cameraTime = 4294900000; // shortly before its 32 bits are used up
    std::vector<Millis> reconnects;
    std::vector<DelayWatch::Reason> reasons;
};

} // namespace

TEST(DelayWatch, IgnoresWhatOnlyTheClocksDo)
{
    // Without the allowance for drift, a clock that is 0.02% slow would add up to 17 s in a day,
    // far beyond the limit of 3 s.
    const std::pair<const char *, std::function<void(View &)>> cases[] = {
        {"a day with a slow clock", [](View &view) { view.receive(24 * hour, 1000 * 0.9998, 1000); }},
        {"a day with a fast one", [](View &view) { view.receive(24 * hour, 1000 * 1.0002, 1000); }},
        {"whole milliseconds for each of 30 frames a second", [](View &view) { view.receive(hour, 33, 1000.0 / 30); }},
        {"a clock that is set forward", [](View &view) { view.cameraTime += hour; }},
        {"a clock that is set back", [](View &view) { view.cameraTime -= hour; }},
        {"one that is set forward and back",
         [](View &view) {
             view.cameraTime += 5 * second;
             view.receive(5 * second);
             // Compared with the smallest delay since the step forward, this would look 5 s late.
             // A step back of more than 1 s starts the measurement anew instead.
             view.cameraTime -= 5 * second;
         }},
        {"an outage after which the line delivers everything at once",
         [](View &view) {
             view.now += 10 * second;
             // 250 frames make up for the 10 s. Each gains 38 ms, so the delay is below 3 s after
             // some 184 frames or 370 ms, too soon to count as lasting.
             view.receive(500, 40, 2);
         }},
        {"uneven arrival",
         [](View &view) {
             for (int i = 0; i < 1000; ++i) {
                 const double delay = i * 37 % 100 + (i % 100 == 0 ? 1000 : 0);
                 view.now += delay;
                 // A duration of 1 lets the loop run once, for a single frame. The delay is taken
                 // back afterwards so that it doesn't add up.
                 view.receive(1);
                 view.now -= delay;
             }
         }},
    };
    for (const auto &[what, happens] : cases) {
        View view;
        view.receive(10 * second);
        happens(view);
        view.receive(20 * second);
        EXPECT_THAT(view.reconnects, IsEmpty()) << what;
    }
}

TEST(DelayWatch, ReconnectsWhenTheLineFallsBehindAndMoreSeldomWhenThatDoesNotHelp)
{
    View view;
    view.receive(10 * second);
    const Millis start = Millis(view.now);
    view.receive(200 * second, 40, 100); // the line carries two fifths of the video
    // The four pauses below need five reconnects.
    ASSERT_GT(view.reconnects.size(), 4u);
    EXPECT_THAT(view.reasons, Each(DelayWatch::SlowLine));
    constexpr Millis fallingBehind = 6 * second; // 3 s late, for 1 s
    EXPECT_NEAR(view.reconnects[0] - start, fallingBehind, 400);
    // The second reconnect could come after 5 s, but falling behind again takes 6. From then on
    // the pause decides: 10 s, then 15 at most.
    const Millis pauses[] = {fallingBehind, 10 * second, 15 * second, 15 * second};
    for (std::size_t i = 0; i < std::size(pauses); ++i)
        EXPECT_NEAR(view.reconnects[i + 1] - view.reconnects[i], pauses[i], 400) << i;

    view.receive(20 * second); // what the line still holds is skipped, too
    view.reconnects.clear();
    view.receive(70 * second);
    EXPECT_THAT(view.reconnects, IsEmpty());
    // More than 60 s in time have brought the pause back to 5 s, so reconnects fit in after about
    // 6 and 12 s; with 15 s there would be one.
    view.receive(13 * second, 40, 100);
    EXPECT_THAT(view.reconnects, SizeIs(2)) << "at first it is quick again";
}

TEST(DelayWatch, DoesNotWaitForVideoOfAnOldQuality)
{
    View view;
    view.receive(10 * second);
    view.watch.qualityChanged();
    view.receive(second);
    EXPECT_THAT(view.reconnects, IsEmpty()) << "nothing is late";
    // Less 12 ms for drift, the delay is 588 ms: above the 500 worth skipping, but far below the
    // limit of 3 s.
    view.now += 600;
    view.watch.qualityChanged();
    view.receive(second);
    EXPECT_THAT(view.reasons, ElementsAre(DelayWatch::NewQuality)) << "a short delay is no slow line";
}
