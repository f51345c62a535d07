#include <Caddow/Caddow.h>

#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <PlatformOs/Folders.h>

#include <gmock/gmock.h>

#include <condition_variable>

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

    void startWithFile(const std::string &content)
    {
        os::replaceFile(folder + "/raw", content);
        ASSERT_EQ(converter.Start((folder + "/raw").c_str(), nullptr, nullptr, 0), 1);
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
    void InfoCallback(int, std::string) override {}

    const std::string folder = os::writableFolder();
    const footage::Clip &video = footage::video(footage::Scene::Yard);
    const footage::Clip &audio = footage::audio(footage::AudioCodec::Aac);
    CCaddow converter;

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
    converter.SetMp4FileLength(3.9f);
    startWithFile(footage::rawStream(video, &audio, 8000));
    ASSERT_TRUE(waitFor([&] { return hasEnded; }));
    EXPECT_THAT(frameCounts(), ElementsAre(60, 60));
}

TEST_F(Converter, SavesPushedDataUntilItIsStopped)
{
    ASSERT_EQ(converter.Start("tcpliveview://", nullptr, nullptr, 0), 1);
    const std::string stream = footage::rawStream(video, &audio, 4000);
    for (std::size_t offset = 0; offset < stream.size(); offset += 1000) {
        const std::string piece = stream.substr(offset, 1000);
        ASSERT_EQ(converter.PushMediaData(reinterpret_cast<const uint8_t *>(piece.data()), piece.size()), 1);
    }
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
