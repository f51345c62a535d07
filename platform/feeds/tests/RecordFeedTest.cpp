#include <SourceFeeds/RecordFeed.h>

#include <Footage/Footage.h>

#include <gtest/gtest.h>

using namespace feeds;

namespace {

struct Camera : vosk::IExternalCorvaneIo
{
    int IoOpen(void *) override { return 0; }
    int IoReopen(void *) override { return 0; }
    int IoClose() override { return 0; }
    int IoRead(char *buffer, int capacity) override
    {
        const size_t size = unread.copy(buffer, capacity);
        unread.erase(0, size);
        return int(size);
    }

    std::string unread;
};

// Has no room for more after a second of video, and nobody reads it.
struct Output : FeedOutput
{
    void deliver(Sample sample, const FormatPointer &) override { queued = sample.end(); }
    bool sleep(std::chrono::milliseconds) override { return false; }
    bool waitForRoom(std::chrono::milliseconds) override { return !isCancelled(); }
    std::chrono::milliseconds queuedLength() override { return std::chrono::milliseconds(queued); }
    bool isCancelled() override { return queued > 1000; }
    bool isPaused() override { return false; }
    Timeouts timeouts() override { return {}; }
    HttpOptions httpOptions() override { return {}; }
    void log(const std::string &) override {}

    int64_t queued = 0;
};

} // namespace

TEST(RecordFeed, WaitsForRoomWithinABlockThatUnpacksToDays)
{
    const auto camera = std::make_shared<Camera>();
    camera->unread = footage::rawStream(footage::video(footage::Scene::Yard), nullptr, 500);
    for (uint32_t minute = 0; minute < 1000; ++minute)
        camera->unread += footage::packet(2, 3, 60000, minute * 60000, 0, "");
    Output output;
    RecordFeed(camera, {}).run(output);
    EXPECT_LT(output.queued, 3000);
}
