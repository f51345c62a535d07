/*
 * Tests the conversion of a camera's raw recording to an MP4 file through the library's C
 * interface. Each test builds a raw stream from generated footage, changes or drops some of its
 * records, converts it and then measures the resulting file: its pictures, duration, key frames
 * and beeps. Many of the tests bend the camera's clock, since the converter has to tell a wrong
 * clock from a real pause. The rest cover damaged input, progress, cancelling and what happens to
 * the destination file. Times are in milliseconds, and the footage has 15 pictures and one half of
 * a key frame a second.
 */
#include "RecorderTest.h"

#include <cstring>
#include <fstream>

using namespace kesh;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Ge;
using testing::Le;

namespace {

class ConversionTest : public RecorderTest
{
protected:
    ConversionTest()
    {
        // The interface takes a plain function, so the lambda captures nothing and gets the test
        // back through `user`.
        KQ_mp4mux_proxy_set_callback(
            recorder, [](int value, void *user) { static_cast<ConversionTest *>(user)->onProgress(value); }, this);
    }

    int convert(const std::string &raw)
    {
        // The temporary stream closes at the end of this statement, so the whole recording is on
        // disk before the conversion opens it.
        std::ofstream(source, std::ios::binary) << raw;
        return KQ_mp4mux_proxy_startgildry(recorder, source.c_str(), destination.c_str());
    }

    void onProgress(int value)
    {
        // Recorded before cancelling, so the last entry is the value that caused the cancellation.
        percentages.push_back(value);
        if (value >= cancelAt)
            KQ_mp4mux_proxy_cancelgildry(recorder);
    }

    // The header of a record as it lies in the file: 16 bytes without padding, followed by `size`
    // bytes of payload.
    struct Record
    {
        uint8_t type, kind;
        uint16_t duration;
        uint32_t size, time, sequence;
    };
    // Removes the records for which `keep`, which may change their times, returns false.
    template <typename Keep>
    static void forEachRecord(std::string &raw, Keep keep)
    {
        // Works on whole records only, and `keep` must not change `size`, which both the copy and
        // the step to the next record rely on.
        std::string kept;
        Record record;
        for (size_t at = 0; at < raw.size(); at += sizeof record + record.size) {
            // Copied out, as a record may begin at an address that does not suit its numbers.
            std::memcpy(&record, &raw[at], sizeof record);
            if (keep(record))
                kept.append(reinterpret_cast<char *>(&record), sizeof record)
                    .append(raw, at + sizeof record, record.size);
        }
        raw = kept;
    }

    // The record that tells the size of the whole file, itself included.
    static std::string withSize(const std::string &raw)
    {
        // 16 bytes of header and 4 of payload for the record that is put in front.
        const uint32_t size = uint32_t(raw.size()) + 20;
        return footage::packet(5, 0, 0, 0, 0, std::string(reinterpret_cast<const char *>(&size), 4)) + raw;
    }

    const std::string source = folder + "/raw", destination = folder + "/out.mp4";
    std::vector<int> percentages;
    // Above 100, so nothing is cancelled unless a test lowers it.
    int cancelAt = 101;
};

} // namespace

TEST_F(ConversionTest, ConvertsPicturesAndSoundInStep)
{
    // 20 s at 15 pictures a second make 300.
    EXPECT_EQ(convert(withSize(footage::rawStream(video, &sound, 20000))), 1);
    EXPECT_EQ(footage::countVideoFrames(destination), 300);
    EXPECT_NEAR(footage::durationOf(destination), 20000, 70);
    expectSoundInStep(destination, 10);
    EXPECT_EQ(percentages.back(), 100);
    EXPECT_TRUE(std::is_sorted(percentages.begin(), percentages.end()));

    // Without the size record there is no total to measure against, so no progress is reported.
    // Clearing the list keeps the first run's values from hiding that.
    percentages.clear();
    EXPECT_EQ(convert(footage::rawStream(video, nullptr, 4000)), 1);
    EXPECT_EQ(footage::countVideoFrames(destination), 60);
    EXPECT_TRUE(percentages.empty());
}

TEST_F(ConversionTest, LosesNothingWhenTheCamerasClockIsSetBack)
{
    // Leaves room for the largest step: the record at 111000 goes back to 51000 and does not fall
    // below zero.
    constexpr uint32_t start = 100000;
    for (const uint32_t setBackBy : {700u, 3000u, 60000u}) {
        SCOPED_TRACE(setBackBy);
        std::string raw = footage::rawStream(video, &sound, 20000, 0, start);
        forEachRecord(raw, [&](Record &record) {
            // All records from 11 s on move, so the clock steps back once and stays there. The
            // file still has to last 20 s.
            if (record.time >= start + 11000)
                record.time -= setBackBy;
            return true;
        });
        EXPECT_EQ(convert(raw), 1);
        EXPECT_EQ(footage::countVideoFrames(destination), 300);
        EXPECT_NEAR(footage::durationOf(destination), 20000, 150);
        expectSoundInStep(destination, 10);
    }
}

TEST_F(ConversionTest, LosesNothingWhenTheCamerasClockIsWrongForAWhile)
{
    constexpr uint32_t start = 100000;
    for (const uint32_t duration : {50u, 5000u}) { // the former is a single picture
        // Ahead by an hour or by 3 s, behind by 3 s, or as if the clock had just started: the last
        // turns 111000 into 11000.
        for (const int32_t error : {3600000, 3000, -3000, -int32_t(start)}) {
            SCOPED_TRACE(testing::Message() << duration << ", " << error);
            std::string raw = footage::rawStream(video, &sound, 20000, 0, start);
            forEachRecord(raw, [&](Record &record) {
                // A negative error wraps around as an unsigned number, and the addition then
                // subtracts it.
                if (record.time >= start + 11000 && record.time < start + 11000 + duration)
                    record.time += uint32_t(error);
                return true;
            });
            EXPECT_EQ(convert(raw), 1);
            EXPECT_EQ(footage::countVideoFrames(destination), 300);
            EXPECT_NEAR(footage::durationOf(destination), 20000, 150);
            expectSoundInStep(destination, 10);
        }
    }
}

TEST_F(ConversionTest, KeepsTheTimeInWhichTheCameraSentNothing)
{
    // The pause ends 34 s after the start, where the sum reaches exactly 0.
    constexpr uint32_t wrapping = -34000; // the camera's time begins again with the end of the pause
    const struct
    {
        uint32_t start, setBackBy; // some time after the pause
    } cases[] = {{100000, 0}, {100000, 60000}, {wrapping, 0}};
    for (const auto &[start, setBackBy] : cases) {
        SCOPED_TRACE(testing::Message() << start << ", " << setBackBy);
        std::string raw = footage::rawStream(video, &sound, 30000, 0, start);
        forEachRecord(raw, [first = start, backBy = setBackBy](Record &record) {
            // The distance from the start is unsigned and so stays right when the time wraps
            // around.
            record.time += record.time - first >= 14000 ? 20000 : 0;
            // Uses the time that already includes the pause: 44 s is 10 s after the pause ends, or
            // 24 s into the footage.
            record.time -= record.time - first >= 44000 ? backBy : 0;
            return true;
        });
        EXPECT_EQ(convert(raw), 1);
        // The pause adds 20 s to the duration but no pictures: 30 s of footage still give 450.
        EXPECT_EQ(footage::countVideoFrames(destination), 450);
        EXPECT_NEAR(footage::durationOf(destination), 50000, 150);
        // The key frames at 14 s and 16 s of the footage land at 34 s and 36 s, while the one at
        // 12 s stays.
        EXPECT_THAT(footage::keyFrameTimesOf(destination), AllOf(Contains(12000), Contains(34000), Contains(36000)));
        EXPECT_THAT(footage::beepTimesOf(destination), Contains(AllOf(Ge(35970), Le(36050))));
    }
}

// After the pause, the first picture that can be decoded comes 2 s later than the sound.
TEST_F(ConversionTest, KeepsAPauseAfterWhichTheSoundComesFirst)
{
    std::string raw = footage::rawStream(video, &sound, 30000, 0, 100000);
    forEachRecord(raw, [](Record &record) {
        const uint32_t time = record.time - 100000;
        record.time += time >= 14000 ? 20000 : 0;
        // Drops the pictures from 14 s to 16 s and keeps the sound. `time` was taken before the
        // shift, so the limits are those of the footage.
        return record.type != 2 || time < 14000 || time >= 16000;
    });
    EXPECT_EQ(convert(raw), 1);
    EXPECT_NEAR(footage::durationOf(destination), 50000, 150);
}

// The camera restarts at 14 s, which takes 30 s. Its clock is behind for the next 6 s, or ahead from then on.
TEST_F(ConversionTest, TakesNoCorrectionOfTheClockForAPause)
{
    constexpr uint32_t hour = 3600000;
    for (const auto &[behind, ahead] : {std::pair(5 * hour, 0u), {0u, 20 * hour}}) {
        SCOPED_TRACE(testing::Message() << behind << ", " << ahead);
        // Starting this high leaves room to go back 5 hours without passing zero.
        std::string raw = footage::rawStream(video, &sound, 30000, 0, 100000000);
        forEachRecord(raw, [behind = behind, ahead = ahead](Record &record) {
            const uint32_t time = record.time - 100000000;
            record.time += time >= 14000 ? 30000 + ahead : 0;
            record.time -= time >= 14000 && time < 20000 ? behind : 0;
            return true;
        });
        EXPECT_EQ(convert(raw), 1);
        // 30 s of footage and 30 s of restart, with little to spare. Only the upper limit matters:
        // hours of clock error must not turn up as a pause.
        EXPECT_LE(footage::durationOf(destination), 60100);
    }
}

// Their records come in the order of decoding.
TEST_F(ConversionTest, KeepsTheSpeedOfReorderedPictures)
{
    constexpr uint32_t interval = 200;
    // Asks for just as long as 60 pictures take at the footage's own rate; their times are then
    // replaced.
    std::string raw = footage::rawStream(video, nullptr, 60000 / footage::framesPerSecond);
    int decoded = 0;
    forEachRecord(raw, [&](Record &record) {
        constexpr int shown[] = {0, 2, -1, -1}; // later than decoded, in pictures
        if (record.type == 2) {
            // The first picture keeps its place and the rest follow in groups of three: pictures
            // 0, 1, 2 and 3 are shown at 0, 600, 200 and 400.
            record.time = uint32_t(decoded + shown[decoded ? (decoded - 1) % 3 + 1 : 0]) * interval;
            ++decoded;
        }
        return true;
    });
    EXPECT_EQ(convert(raw), 1);
    EXPECT_NEAR(footage::durationOf(destination), 60 * interval, 3 * interval);
}

// While nothing moves, a camera sends its sound alone, and only when that is over.
TEST_F(ConversionTest, KeepsStaticPeriodsWithTheirSound)
{
    // Generates sound for 4 s to 38 s and drops everything else, the pictures and the
    // configuration included.
    std::string soundAlone = footage::rawStream(video, &sound, 34000, 4000, 4000);
    forEachRecord(soundAlone, [](Record &record) { return record.type == 1; });
    // The empty picture record stands for the 34 s in which nothing moves. Its sound comes behind
    // it, with times that go back to 4 s.
    EXPECT_EQ(convert(footage::rawStream(video, &sound, 4000) + footage::packet(2, 3, 34000, 4000, 0, "") + soundAlone +
                      footage::rawStream(video, &sound, 4000, 38000, 38000)),
              1);
    // No key frame falls into the static period, yet those after it keep their times.
    EXPECT_THAT(footage::keyFrameTimesOf(destination), ElementsAre(0, 2000, 38000, 40000));
    EXPECT_THAT(footage::beepTimesOf(destination), Contains(AllOf(Ge(29970), Le(30050))));
}

// The clock is an hour ahead from 2 s to 42 s, and nothing moves from 4 s to 38 s.
TEST_F(ConversionTest, KeepsAStaticPeriodWhileTheCamerasClockIsWrong)
{
    std::string soundAlone = footage::rawStream(video, &sound, 34000, 4000, 4000);
    forEachRecord(soundAlone, [](Record &record) { return record.type == 1; });
    std::string raw = footage::rawStream(video, &sound, 4000) + footage::packet(2, 3, 34000, 4000, 0, "") + soundAlone +
                      footage::rawStream(video, &sound, 8000, 38000, 38000);
    forEachRecord(raw, [](Record &record) {
        // The record of the static period is shifted as well, since it begins at 4 s. The clock
        // returns to normal in the middle of the last part.
        record.time += 100000 + (record.time >= 2000 && record.time < 42000 ? 3600000 : 0);
        return true;
    });
    EXPECT_EQ(convert(raw), 1);
    // 4 s, then 34 s without movement, then 8 s.
    EXPECT_NEAR(footage::durationOf(destination), 46000, 500);
}

// Combines a clock error of an hour with a pause during or after it, or with so few pictures that
// the gaps between them look like pauses themselves. An interval of 15 leaves one picture a
// second, and 25 leaves one in about 1.7 s.
TEST_F(ConversionTest, KeepsPausesNearACorrectionOfTheClock)
{
    constexpr int hour = 3600000;
    const struct
    {
        int error; // of the clock, between two times
        uint32_t from, to;
        uint32_t pauseStart, pause;
        int interval; // of the pictures that are sent
    } cases[] = {
        {hour, 8000, 20000, 12000, 4000, 1}, {-hour, 8000, 14000, 18000, 1500, 1}, {hour, 8000, 14000, 0, 0, 15},
        {hour, 8000, 14000, 0, 0, 25},       {-hour, 8000, 14000, 0, 0, 25},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(&test - cases);
        std::string raw = footage::rawStream(video, test.interval == 1 ? &sound : nullptr, 26000, 0, 100000000);
        int picture = 0;
        forEachRecord(raw, [&](Record &record) {
            const uint32_t time = record.time - 100000000;
            record.time += (time >= test.pauseStart ? test.pause : 0) +
                           (time >= test.from && time < test.to ? uint32_t(test.error) : 0);
            // The counter only advances for pictures, as the first condition lets all other
            // records through before it is reached.
            return record.type != 2 || picture++ % test.interval == 0;
        });
        EXPECT_EQ(convert(raw), 1);
        EXPECT_NEAR(footage::durationOf(destination), 26000 + test.pause, 2200);
    }
}

// Nothing moves from 4 s to 64 s. The clock is ahead from 2 s to 68 s, by as much as a record covers.
TEST_F(ConversionTest, TakesNoStaticPeriodForACorrectionOfTheClock)
{
    // Two records of 30 s each cover the time without movement. The footage goes on from where it
    // stopped, with the clock at 64 s.
    std::string raw = footage::rawStream(video, nullptr, 4000) + footage::packet(2, 3, 30000, 4000, 0, "") +
                      footage::packet(2, 3, 30000, 34000, 0, "") +
                      footage::rawStream(video, nullptr, 8000, 4000, 64000);
    forEachRecord(raw, [](Record &record) {
        record.time += 100000 + (record.time >= 2000 && record.time < 68000 ? 30000 : 0);
        return true;
    });
    EXPECT_EQ(convert(raw), 1);
    // 4 s, 60 s without movement and 8 s. Taking the error of 30 s for a static period, or the
    // reverse, would miss this by far.
    EXPECT_NEAR(footage::durationOf(destination), 72000, 500);
}

TEST_F(ConversionTest, KeepsAPauseWhileNothingMoves)
{
    // The first record covers 4 s to 14 s and the second 34 s to 44 s, so nothing accounts for the
    // 20 s between them. They have to be kept as a pause.
    EXPECT_EQ(convert(footage::rawStream(video, nullptr, 4000) + footage::packet(2, 3, 10000, 4000, 0, "") +
                      footage::packet(2, 3, 10000, 34000, 0, "") +
                      footage::rawStream(video, nullptr, 4000, 4000, 44000)),
              1);
    EXPECT_THAT(footage::keyFrameTimesOf(destination), ElementsAre(0, 2000, 44000, 46000));
}

// The camera sends nothing for 3 s at 6, 12 and 18 s. At 24 s its clock is put right by a similar time.
TEST_F(ConversionTest, LosesOnePauseAtMostThatIsAsLongAsALaterCorrectionOfTheClock)
{
    std::string raw = footage::rawStream(video, &sound, 30000, 0, 100000);
    forEachRecord(raw, [](Record &record) {
        const uint32_t time = record.time - 100000;
        // Each comparison adds 3 s once its time is reached, so the clock is 9 s ahead at 18 s.
        // From 24 s on, 3.3 s are taken off again.
        record.time += 3000 * ((time >= 6000) + (time >= 12000) + (time >= 18000)) - (time >= 24000 ? 3300 : 0);
        return true;
    });
    EXPECT_EQ(convert(raw), 1);
    // 30 s of footage and 9 s of pauses make 39 s, of which one pause of 3 s is given up.
    EXPECT_NEAR(footage::durationOf(destination), 36000, 150);
}

TEST_F(ConversionTest, ReportsWhatItCannotConvert)
{
    const std::string whole = footage::rawStream(video, &sound, 4000);
    // A stream of no length holds just the configuration, so cutting that many bytes off `whole`
    // leaves the pictures and sound.
    const std::string configs = footage::rawStream(video, &sound, 0);
    const std::string frames = whole.substr(configs.size());
    const auto record = [](uint8_t type, const std::string &payload) {
        return footage::packet(type, 0, 0, 0, 0, payload);
    };
    // A result of 0 does not always mean that there is no file: records that cannot be used are
    // reported, but the pictures around them are still converted.
    const struct
    {
        std::string raw;
        int result;
        int frameCount; // -1: no file
    } cases[] = {
        {whole.substr(0, whole.size() - 10), 1, 60}, // cut off, as after a power failure
        {"", 0, -1},
        {configs, 0, -1},
        {frames, 0, -1},
        {whole + record(7, "unknown") + record(2, std::string(307201, 'x')), 0, 60},
        {record(5, "\1"), 0, -1},
        {record(5, std::string(4, '\0')) + whole, 0, -1},
        {record(4, "short") + whole, 0, -1},
        {record(4, footage::configPayload(video, &sound, "damaged")) + frames, 0, -1},
        {record(4, footage::configPayload(video, &sound, std::string(2048, 'x'))) + frames, 0, -1},
        {record(4, footage::configPayload(video, &sound, video.config)) + record(3, "short") + frames, 0, -1},
        {record(4, footage::configPayload(video, &sound, video.config)) + record(3, "12345678\x16\x88") + frames, 0,
         -1},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(&test - cases);
        // Otherwise the file of an earlier case would pass for this one's.
        std::filesystem::remove(destination);
        EXPECT_EQ(convert(test.raw), test.result);
        EXPECT_EQ(std::filesystem::exists(destination), test.frameCount > 0);
        if (test.frameCount > 0) {
            EXPECT_EQ(footage::countVideoFrames(destination), test.frameCount);
        }
    }
    EXPECT_EQ(KQ_mp4mux_proxy_startgildry(recorder, "/no/such/file", destination.c_str()), 0);
    EXPECT_EQ(KQ_mp4mux_proxy_startgildry(recorder, source.c_str(), "/no/such/folder/out.mp4"), 0);
    EXPECT_EQ(KQ_mp4mux_proxy_startgildry(recorder, source.c_str(), source.c_str()), 0);
    const footage::FileSizeLimit limit(whole.size() / 2);
    EXPECT_EQ(KQ_mp4mux_proxy_startgildry(recorder, source.c_str(), destination.c_str()), 0);
}

TEST_F(ConversionTest, DeletesNoFileThatWasThereBefore)
{
    // The size record is needed here: without it no progress is reported, and the cancellation
    // below would never be triggered.
    std::ofstream(source, std::ios::binary) << withSize(footage::rawStream(video, &sound, 4000));
    const auto convertAgain = [this] {
        return KQ_mp4mux_proxy_startgildry(recorder, source.c_str(), destination.c_str());
    };
    // Only the file's existence is checked afterwards, not whether it still holds this text.
    std::ofstream(destination) << "older";
    {
        // The block ends the limit before the next attempt, which is to fail by being cancelled.
        const footage::FileSizeLimit limit(10); // not even the header fits
        EXPECT_EQ(convertAgain(), 0);
    }
    EXPECT_TRUE(std::filesystem::exists(destination));
    cancelAt = 50;
    EXPECT_EQ(convertAgain(), 0);
    EXPECT_TRUE(std::filesystem::exists(destination));
    std::filesystem::remove(destination);
    // This device can be opened, but each write to it fails for lack of space.
    std::filesystem::create_symlink("/dev/full", destination);
    EXPECT_EQ(convertAgain(), 0);
    // Looks at the link itself, which must not be removed either.
    EXPECT_TRUE(std::filesystem::is_symlink(destination));
}

TEST_F(ConversionTest, LeavesNoFileWhenItIsCancelled)
{
    cancelAt = 50;
    EXPECT_EQ(convert(withSize(footage::rawStream(video, &sound, 20000))), 0);
    // No progress may be reported once the conversion is cancelled.
    EXPECT_EQ(percentages.back(), 50);
    EXPECT_FALSE(std::filesystem::exists(destination));
    cancelAt = 101;
    // The same recorder has to work again, so a cancellation must not carry over to the next
    // conversion.
    EXPECT_EQ(convert(footage::rawStream(video, &sound, 4000)), 1);
}
