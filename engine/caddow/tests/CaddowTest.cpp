#include <Caddow/Caddow.h>

#include <Deployment/Deployment.h>
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <PlatformOs/Folders.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

#include <condition_variable>
#include <functional>
#include <utility>

using namespace vosk;
using testing::ElementsAre;

namespace {

class Converter : public testing::Test, ICaddowCallback
{
protected:
    Converter()
    {
        converter.Create(LogLevel::silent, nullptr);
        converter.SetGildryCallback(this);
        converter.SetMp4Path((folder + "/").c_str());
        converter.SetMp4BaseFileName("rec");
    }
    ~Converter() override { converter.Destroy(); }

    void startWithFile(const std::string &content, bool withWaterMark = false)
    {
        os::replaceFile(folder + "/raw", content);
        ASSERT_EQ(converter.Start((folder + "/raw").c_str(), nullptr, nullptr, withWaterMark), 1);
    }

    int push(const std::string &bytes)
    {
        return converter.PushMediaData(reinterpret_cast<const uint8_t *>(bytes.data()), bytes.size());
    }

    template <typename Condition>
    bool waitFor(Condition condition)
    {
        std::unique_lock lock(mutex);
        return changed.wait_for(lock, std::chrono::seconds(60), condition);
    }

    std::vector<int> frameCounts()
    {
        std::vector<int> counts;
        for (const std::string &file : files)
            counts.push_back(footage::countVideoFrames(file));
        return counts;
    }

    template <typename Change>
    void record(Change change)
    {
        const std::lock_guard lock(mutex);
        change();
        changed.notify_all();
    }
    void onProgress(int time, int completed) override
    {
        record([&] { progress = time, isCompleted = completed; });
    }
    void onFilePath(const char *file) override
    {
        record([&] { files.push_back(file), hasEnded = isCompleted; });
    }
    void ErrorCallback(int code) override
    {
        record([&] { errors.push_back(code); });
    }
    void InfoCallback(int code, std::string) override
    {
        if (code == 28680 && onNearEnd)
            onNearEnd();
    }

    const std::string folder = os::writableFolder();
    const footage::Clip &video = footage::video(footage::Scene::Yard);
    const footage::Clip &audio = footage::audio(footage::AudioCodec::Aac);
    CCaddow converter;
    std::function<void()> onNearEnd;

    std::mutex mutex;
    std::condition_variable changed;
    int progress = 0;
    bool isCompleted = false, hasEnded = false;
    std::vector<std::string> files;
    std::vector<int> errors;
};

} // namespace

TEST_F(Converter, BeginsAFurtherFileWhenTheFormatChanges)
{
    const footage::Clip &large = footage::video(footage::Scene::Yard, footage::Quality::High);
    startWithFile(footage::rawStream(video, &audio, 4000) + footage::rawStream(large, &audio, 2000, 0, 4000));
    ASSERT_TRUE(waitFor([&] { return hasEnded; }));
    EXPECT_THAT(files, ElementsAre(folder + "/rec_0.mp4", folder + "/rec_1.mp4"));
    EXPECT_THAT(frameCounts(), ElementsAre(60, 30));
    EXPECT_NEAR(progress, 6000, 200);
}

TEST_F(Converter, CutsFilesAtKeyFrames)
{
    footage::Clip fast = video; // 30 frames/s: two for each audio frame
    fast.duration /= 2;
    for (footage::Frame &frame : fast.frames)
        frame.time /= 2, frame.duration /= 2;
    converter.SetMp4FileLength(3.9f);
    startWithFile(footage::rawStream(fast, &audio, 7000));
    ASSERT_TRUE(waitFor([&] { return hasEnded; }));
    ASSERT_THAT(frameCounts(), ElementsAre(120, 90));
    EXPECT_NEAR(footage::durationOf(files[0]), 4000, 150);
    EXPECT_NEAR(footage::durationOf(files[1]), 3000, 150);
}

TEST_F(Converter, SavesPushedDataUntilItIsStopped)
{
    ASSERT_EQ(converter.Start("tcpliveview://", nullptr, nullptr, 0), 1);
    const std::string stream = footage::rawStream(video, &audio, 4000);
    for (std::size_t offset = 0; offset < stream.size(); offset += 1000)
        ASSERT_EQ(push(stream.substr(offset, 1000)), 1);
    ASSERT_TRUE(waitFor([&] { return progress >= 3000; }));
    EXPECT_EQ(converter.Stop(), 1);
    ASSERT_TRUE(waitFor([&] { return !files.empty(); }));
    EXPECT_FALSE(isCompleted);
    EXPECT_THAT(frameCounts(), ElementsAre(testing::Ge(45)));
}

TEST_F(Converter, ReportsASourceOrAnOutputThatCannotBeOpened)
{
    converter.Start("/no/such/file", nullptr, nullptr, 0);
    ASSERT_TRUE(waitFor([&] { return errors.size() == 1; }));
    converter.SetMp4Path("/proc/no-such-folder");
    startWithFile(footage::rawStream(video, &audio, 2000));
    ASSERT_TRUE(waitFor([&] { return !files.empty(); }));
    EXPECT_THAT(errors, ElementsAre(4104, testing::Ge(60602)));
    EXPECT_FALSE(isCompleted);
}

TEST_F(Converter, EndsWithAnErrorWhenTheDiskIsFull)
{
    const std::string stream = footage::rawStream(video, &audio, 8000);
    const footage::FileSizeLimit limit(stream.size());
    ASSERT_EQ(converter.Start("tcpliveview://", nullptr, nullptr, 0), 1);
    push(footage::rawStream(video, &audio, 80000)); // a live source, which does not end by itself
    ASSERT_TRUE(waitFor([&] { return !files.empty(); }));
    EXPECT_THAT(errors, ElementsAre(60606));
    EXPECT_THAT(files, ElementsAre("")); // an incomplete file cannot be played
    EXPECT_FALSE(isCompleted);
}

TEST_F(Converter, TheWaterMarkRunsOnThroughTheFiles)
{
    constexpr std::int64_t start = 1700000000;
    converter.SetFontPath(footage::waterMarkFont);
    converter.SetStartTime4WaterMarker(start * 1000);
    converter.SetMp4FileLength(1);
    startWithFile(footage::rawStream(video, &audio, 4000), true);
    ASSERT_TRUE(waitFor([&] { return hasEnded; }));
    ASSERT_THAT(frameCounts(), ElementsAre(30, 30));
    EXPECT_TRUE(footage::showsWaterMark(files[0], start));
    EXPECT_TRUE(footage::showsWaterMark(files[1], start + 2));
    EXPECT_FALSE(footage::showsWaterMark(files[1], start));
}

namespace {

// Converts four seconds of a cloud recording.
class CloudConverter : public Converter
{
protected:
    CloudConverter() { converter.SetHttpsCertFile(deployment::extraCertificateFile().c_str()); }
    ~CloudConverter() override { converter.Destroy(); }

    void start() { ASSERT_EQ(converter.Start(url.c_str(), nullptr, first, 0), 1); }

    testbed::Service service;
    const std::string url = R"(ipcamera://{"cloudDid":81000011101,"deviceId":"WW24011101","clientId":")" +
                            deployment::text("organisation.accessKey") + R"(","secretKey":")" +
                            deployment::text("organisation.signingKey") + R"(","host":")" + service.url() +
                            R"(","token":")" + service.openSession() + R"("})";
    const std::int64_t time = std::time(nullptr) * 1000LL - 3600000;
    std::int64_t first[3] = {1, time, time + 4000};
    std::int64_t second[3] = {1, time + 4000, time + 24000};
};

} // namespace

TEST_F(CloudConverter, GoesOnInTheSameFileAfterUpdateRegion)
{
    EXPECT_EQ(converter.UpdateRegion(url.c_str(), second), 0);
    onNearEnd = [this, isFirst = true]() mutable {
        if (std::exchange(isFirst, false)) {
            EXPECT_EQ(converter.UpdateRegion(url.c_str(), second), 1);
        }
    };
    start();
    ASSERT_TRUE(waitFor([&] { return hasEnded; }));
    EXPECT_THAT(errors, testing::IsEmpty());
    ASSERT_EQ(files.size(), 1u);
    // Each section begins at the key frame before its start, up to two seconds early.
    const int duration = footage::durationOf(files[0]);
    EXPECT_THAT(duration, testing::AllOf(testing::Ge(23900), testing::Le(28200)));
    EXPECT_NEAR(footage::countVideoFrames(files[0]), duration * footage::framesPerSecond / 1000, 3);
}

TEST_F(CloudConverter, DestroyWaitsForACallbackThatUsesTheConverter)
{
    bool isInCallback = false;
    onNearEnd = [&] {
        record([&] { isInCallback = true; });
        while (converter.SetFontPath("font") == 1)
            converter.UpdateRegion(url.c_str(), second);
        record([&] { isInCallback = false; });
    };
    start();
    ASSERT_TRUE(waitFor([&] { return isInCallback; }));
    converter.Destroy();
    EXPECT_FALSE(isInCallback);
}
