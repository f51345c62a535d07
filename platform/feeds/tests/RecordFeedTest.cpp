/*
 * Runs a RecordFeed on a camera whose stream lies ready in memory, and looks at how far it got.
 * The feed pulls bytes through IoRead and hands samples to the output, which keeps only the end
 * time of the latest one. That time decides whether the output is cancelled, so a run ends either
 * there or by the feed's own result.
 */
#include <SourceFeeds/RecordFeed.h>

#include <Ardley/Results.h>
#include <Footage/Footage.h>

#include <gtest/gtest.h>

#include <limits>

using namespace feeds;

namespace {

struct Camera : vosk::IExternalCorvaneIo
{
    int IoOpen(void *) override { return 0; }
    int IoReopen(void *) override { return 0; }
    int IoClose() override { return 0; }
    int IoRead(char *buffer, int capacity) override
    {
        // Copies at most `capacity` bytes; once the stream is used up, each read returns 0.
        const size_t size = unread.copy(buffer, capacity);
        unread.erase(0, size);
        return int(size);
    }

    std::string unread;
};

// Has no room for more after `room` milliseconds of video, and nobody reads it.
struct Output : FeedOutput
{
    explicit Output(int64_t room) : room(room) {}

    void deliver(Sample sample, const FormatPointer &) override { queued = sample.end(); }
    bool sleep(std::chrono::milliseconds) override { return false; }
    bool waitForRoom(std::chrono::milliseconds) override { return !isCancelled(); }
    std::chrono::milliseconds queuedLength() override { return std::chrono::milliseconds(queued); }
    bool isCancelled() override { return queued > room; }
    bool isPaused() override { return false; }
    Timeouts timeouts() override { return {}; }
    HttpOptions httpOptions() override { return {}; }
    void log(const std::string &) override {}

    const int64_t room;
    int64_t queued = 0;
};

constexpr uint32_t minute = 60000;

// A key frame, and then a static picture.
std::shared_ptr<Camera> staticCamera(uint32_t minutes)
{
    const auto camera = std::make_shared<Camera>();
    camera->unread = footage::rawStream(footage::video(footage::Scene::Yard), nullptr, 500);
    // The product has 32 bits and wraps from i = 71583 on, since 71583 * 60000 is 4294980000.
    for (uint32_t i = 0; i < minutes; ++i)
        camera->unread += footage::packet(2, 3, minute, i * minute, 0, "");
    return camera;
}

} // namespace

TEST(RecordFeed, WaitsForRoomWithinABlockThatUnpacksToDays)
{
    Output output(1000);
    // The stream lasts 60,000,000 ms.
    RecordFeed(staticCamera(1000), {}).run(output);
    EXPECT_LT(output.queued, 3000);
}

TEST(RecordFeed, EndsBeforeItsTimesExceedThe32BitsOfThePlayer)
{
    Output output(std::numeric_limits<uint32_t>::max());
    // 50 days are 4,320,000,000 ms, just above the 4,294,967,295 of the room.
    EXPECT_EQ(RecordFeed(staticCamera(50 * 24 * 60), {}).run(output), vosk::VERR_RECV_TIMEOUT);
    EXPECT_LT(output.queued, output.room);
}
