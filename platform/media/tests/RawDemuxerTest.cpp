/*
 * Feeds the raw stream code with packets composed by the footage helpers. The demuxer tests go
 * through timesOf(), which turns a list of camera times into a stream with one frame for each and
 * returns the times that come out. These count from 0, whatever the camera's clock says, and
 * should advance by one interval per frame.
 */
#include <PlatformMedia/RawDemuxer.h>
#include <PlatformMedia/RawPacket.h>

#include <Footage/Footage.h>

#include <gtest/gtest.h>

using namespace media;
using namespace std::string_literals;

namespace {

constexpr uint32_t interval = 40;

std::vector<int64_t> timesOf(const std::vector<uint32_t> &cameraTimes)
{
    const footage::Clip &clip = footage::video(footage::Scene::Yard);
    // The configuration goes before the frames. These all share the data of one picture, since
    // only their times matter here.
    std::string stream = footage::packet(4, 0, 0, 0, 0, footage::configPayload(clip, nullptr, clip.config));
    for (const uint32_t time : cameraTimes)
        stream += footage::packet(2, time == cameraTimes.front(), interval, time, 0, clip.frames.front().data);
    RawDemuxer demuxer(RawDemuxer::StreamBuffer);
    demuxer.append(reinterpret_cast<const uint8_t *>(stream.data()), stream.size());
    std::vector<int64_t> times;
    while (const std::optional<Sample> sample = demuxer.next())
        times.push_back(sample->time);
    return times;
}

} // namespace

TEST(RawPacket, TellsARawFileFromAWebPage)
{
    const footage::Clip &clip = footage::video(footage::Scene::Yard);
    EXPECT_TRUE(beginsRawFile(footage::packet(5, 0, 0, 0, 0, "")));
    EXPECT_TRUE(beginsRawFile(footage::rawStream(clip, nullptr, 1000)));
    EXPECT_FALSE(beginsRawFile(footage::packet(5, 0, 0, 0, 0, "").substr(1)));
    EXPECT_FALSE(beginsRawFile("<html><body>Please sign in</body></html>"));
    // The suffix makes a string that keeps its zero bytes; a plain literal would end at the first
    // one.
    EXPECT_FALSE(beginsRawFile("\x1F\x8B\x08\0\0\0\0\0\x02\xFF the same, compressed"s));
}

TEST(RawDemuxer, GivesBFramesRisingTimesAtTheSpeedOfTheCamera)
{
    // The order in which the frames after each reference frame are decoded.
    for (const std::vector<uint32_t> &order : {std::vector<uint32_t>{1}, {2, 1}, {3, 1, 2}, {4, 2, 1, 3}}) {
        SCOPED_TRACE(testing::PrintToString(order));
        std::vector<uint32_t> cameraTimes{5000};
        // Each group ends, in time, with its reference frame, which is decoded first. The order 3,
        // 1, 2 gives 5000, 5120, 5040, 5080, 5240 and so on. The sizes 1 to 4 all divide 120, so
        // there are 121 frames each time.
        for (uint32_t start = 0; start < 120; start += uint32_t(order.size())) {
            for (const uint32_t place : order)
                cameraTimes.push_back(5000 + (start + place) * interval);
        }
        const std::vector<int64_t> times = timesOf(cameraTimes);
        ASSERT_EQ(times.size(), cameraTimes.size());
        EXPECT_TRUE(std::is_sorted(times.begin(), times.end()));
        // In the first two groups the times must merely not fall. From then on they have to be
        // exact.
        for (size_t i = 2 * order.size(); i < times.size(); ++i)
            ASSERT_EQ(times[i], int64_t(i * interval));
    }
}

TEST(RawDemuxer, GoesOnWhenTheClockIsSetBack)
{
    // The clock falls by 380 ms after the third frame, yet the fourth comes one interval later, at
    // 120.
    EXPECT_EQ(timesOf({5000, 5040, 5080, 4700, 4740, 4780, 4820}),
              (std::vector<int64_t>{0, 40, 80, 120, 160, 200, 240}));
}
