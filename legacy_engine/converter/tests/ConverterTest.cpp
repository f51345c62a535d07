/*
 * Runs CUlvering from source to finished MP4 files and checks the frames, durations and beeps in
 * them, along with the errors reported. Conversion goes on in the background after Start, so the
 * Converter fixture records what the callbacks deliver under a mutex, and the tests wait for it
 * with waitFor or end the run with Stop. Sources and results share the home folder. The last test
 * covers the factory functions and their argument checks without the fixture.
 */
#include <Deployment/Deployment.h>
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <Gildry/CUlvering.h>
#include <Gildry/IWJ2Gildry.h>
#include <Testbed/OpenResources.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

#include <condition_variable>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <thread>

using namespace testing;

namespace {

struct Converter : Test
{
    Converter()
    {
        // The callbacks carry an unsigned long as user value, so it has to be wide enough for a
        // pointer.
        const auto self = reinterpret_cast<unsigned long>(this);
        converter.RegisterGildryProgressCallback(onProgress, self);
        converter.RegisterGildryFilePathCallback(onFile, self);
        converter.RegisterGildryErrorCallback(onError, self);
        EXPECT_EQ(converter.SetMp4Path(folder.data()), 0); // no engine yet
        EXPECT_EQ(converter.Create(0), 1);
        EXPECT_EQ(converter.SetMp4Path(folder.data()), 1);
        EXPECT_EQ(converter.SetMp4BaseFileName(baseName.data()), 1);
    }

    static void onProgress(int time, int completed, unsigned long self)
    {
        fromHandle(self).record([&](Converter &test) {
            test.progress = time;
            test.completions += completed;
        });
    }
    static void onFile(char *path, unsigned long self)
    {
        Converter &test = fromHandle(self);
        test.record([&](Converter &) { test.files.push_back(path); });
        // Called after record() has released the mutex, because a test may call Stop() here, and
        // callbacks caused by that must be able to lock it.
        if (test.onFileDone)
            test.onFileDone();
    }
    static void onError(int code, unsigned long self)
    {
        fromHandle(self).record([&](Converter &test) { test.errors.push_back(code); });
    }
    static Converter &fromHandle(unsigned long handle) { return *reinterpret_cast<Converter *>(handle); }

    void record(const std::function<void(Converter &)> &change)
    {
        const std::lock_guard lock(mutex);
        change(*this);
        changed.notify_all();
    }
    // Gives up after 60 seconds and returns what the condition yields then. The condition runs
    // with the mutex held, so it must not call record().
    template <typename Condition>
    bool waitFor(Condition condition)
    {
        std::unique_lock lock(mutex);
        return changed.wait_for(lock, std::chrono::seconds(60), condition);
    }

    // The temporary stream is closed at the end of the statement, so the file is complete before
    // start() reads it.
    void writeSource(const std::string &content) { std::ofstream(source) << content; }
    int start() { return converter.Start(source.data(), nullptr, nullptr, 0); }

    // Must stay ahead of source, which is built from folder. The strings are not const because the
    // converter is given plain char pointers.
    std::string folder = getenv("HOME"), baseName = "cam";
    std::string source = folder + "/source.raw";
    const footage::Clip &video = footage::video(footage::Scene::Yard);
    const footage::Clip &aac = footage::audio(footage::AudioCodec::Aac);
    const footage::Clip &g711 = footage::audio(footage::AudioCodec::G711A);

    std::mutex mutex;
    std::condition_variable changed;
    int progress = 0, completions = 0;
    std::vector<std::string> files;
    std::vector<int> errors;
    std::function<void()> onFileDone;
    // Declared last and so destroyed first: a late callback still finds the mutex and the lists
    // above.
    CUlvering converter{7};
};

// The stream without the sound between two times.
std::string mute(const std::string &stream, uint32_t from, uint32_t to)
{
    // A record is a header of 16 bytes and then its data. Byte 0 tells the kind, where 1 is sound,
    // bytes 4 to 7 hold the size of the data and bytes 8 to 11 the time.
    constexpr size_t headerSize = 16;
    std::string result;
    for (size_t at = 0; at < stream.size();) {
        uint32_t size, time;
        std::memcpy(&size, &stream[at + 4], sizeof size);
        std::memcpy(&time, &stream[at + 8], sizeof time);
        // The start of the range is muted and its end is not: with 70000 and 110000, sound at
        // 110000 is kept.
        if (stream[at] != 1 || time < from || time >= to)
            result.append(stream, at, headerSize + size);
        at += headerSize + size;
    }
    return result;
}

} // namespace

TEST_F(Converter, CutsARecordingIntoFilesInWhichSoundAndPicturesAreInStep)
{
    for (const footage::Clip *audio : {&aac, &g711}) {
        files.clear();
        // Both codecs run through the same fixture, so what the first round counted has to go.
        completions = 0;
        // The sound pauses for 40 seconds across a stretch of the second file. If the pause were
        // lost, the beeps after it would come too early.
        writeSource(mute(footage::rawStream(video, audio, 180000), 70000, 110000));
        converter.SetMp4FileLength(60);
        ASSERT_EQ(start(), 1);
        // The last file and the completion arrive through separate callbacks, so both are awaited.
        ASSERT_TRUE(waitFor([&] { return completions > 0 && files.size() >= 3; }));
        ASSERT_EQ(files.size(), 3u);
        EXPECT_THAT(errors, IsEmpty());
        EXPECT_NEAR(progress, 180000, 200);
        unsigned duration = 0;
        EXPECT_EQ(converter.GetDuration(&duration), 1);

        int start = 0, frames = 0;
        for (size_t i = 0; i < files.size(); ++i) {
            EXPECT_THAT(files[i], MatchesRegex(folder + "/cam_[0-9]+_[0-9]{13}\\.mp4"));
            const int count = footage::countVideoFrames(files[i]);
            EXPECT_NEAR(count, 900, 30);
            // With 900 frames at 15 per second, the file ends 60000 ms after its start. The real
            // count is used because a cut may fall some frames away from the full minute.
            const int end = start + count * 1000 / footage::framesPerSecond;
            // An audio frame across the cut belongs to the earlier file, so the beeps there are damaged.
            std::vector<Matcher<double>> beeps;
            for (int time = start + 2000; time < end; time += 2000) {
                // Leaves out the muted beeps and the one at 110000, right where the sound returns.
                // If the second file begins at 60000, beeps are expected at 2000 to 8000 and at
                // 52000 to 58000 within it.
                if (time < 70000 || time >= 112000)
                    beeps.push_back(DoubleNear(time - start, 50));
            }
            EXPECT_THAT(footage::beepTimesOf(files[i]), IsSupersetOf(beeps)) << i;
            frames += count;
            start = end;
        }
        // 180 seconds at 15 frames each: no picture is lost or doubled at the cuts.
        EXPECT_EQ(frames, 2700);
        // Stopping after the end must not report a completion or a file again.
        converter.Stop();
        EXPECT_EQ(completions, 1);
        EXPECT_EQ(files.size(), 3u);
    }
}

TEST_F(Converter, BeginsAFurtherFileWhenTheFormatChanges)
{
    const footage::Clip &large = footage::video(footage::Scene::Yard, footage::Quality::High);
    writeSource(footage::rawStream(video, &aac, 4000) + footage::rawStream(large, &aac, 2000, 0, 4000));
    start();
    ASSERT_TRUE(waitFor([&] { return completions > 0 && files.size() == 2; }));
    // Four seconds at 15 frames each come before the change and two seconds after it, so the cut
    // lies exactly at the change.
    EXPECT_EQ(footage::countVideoFrames(files[0]), 60);
    EXPECT_EQ(footage::countVideoFrames(files[1]), 30);
}

TEST_F(Converter, KeepsUncompressedSoundIntelligible)
{
    // The first run only produces a playable file. ffmpeg then turns its sound into PCM, and the
    // second run converts that file again.
    writeSource(footage::rawStream(video, &aac, 10000));
    start();
    ASSERT_TRUE(waitFor([&] { return files.size() == 1; }));
    source = folder + "/pcm.mov";
    const std::string command = "ffmpeg -v error -i " + files[0] + " -c:v copy -c:a pcm_s16le " + source;
    ASSERT_EQ(system(command.c_str()), 0);
    start();
    ASSERT_TRUE(waitFor([&] { return files.size() == 2; }));
    const std::vector<int> beeps = footage::beepTimesOf(files[0]);
    // Without this, two files with no beeps at all would count as equal below.
    EXPECT_GE(beeps.size(), 4u);
    EXPECT_THAT(footage::beepTimesOf(files[1]),
                Pointwise(Truly([](const std::tuple<int, int> &times) {
                              return std::abs(std::get<0>(times) - std::get<1>(times)) <= 50;
                          }),
                          beeps));
}

TEST_F(Converter, ReportsWhyNothingIsConverted)
{
    std::string missing = folder + "/missing";
    converter.Start(missing.data(), nullptr, nullptr, 0);
    // Waiting for the first error before the next start fixes the order in which the two codes are
    // compared.
    ASSERT_TRUE(waitFor([&] { return errors.size() == 1; }));
    writeSource(footage::rawStream(video, &aac, 4000));
    converter.SetMp4Path(missing.data());
    start();
    ASSERT_TRUE(waitFor([&] { return !files.empty(); }));
    // The first code is for the missing source. The second is for the missing output folder, where
    // a file callback with an empty name follows as well.
    EXPECT_THAT(errors, ElementsAre(4104, 110005));
    EXPECT_THAT(files, ElementsAre(""));
    EXPECT_EQ(completions, 0);

    // A folder that is set late is still in time.
    errors.clear();
    // The new engine has no folder yet, so the run reports code 2 and waits instead of failing
    // with 110005 again.
    converter.Create(0);
    start();
    ASSERT_TRUE(waitFor([&] { return !errors.empty(); }));
    converter.SetMp4Path(folder.data());
    ASSERT_TRUE(waitFor([&] { return completions == 1; }));
    EXPECT_THAT(errors, ElementsAre(2));
}

TEST_F(Converter, AFullDiskIsNoSuccess)
{
    writeSource(footage::rawStream(video, &aac, 60000));
    // Set up after the source is written, so that it is the converter's output that meets the
    // limit.
    const footage::FileSizeLimit limit(1000000);
    start();
    ASSERT_TRUE(waitFor([&] { return !files.empty(); }));
    EXPECT_THAT(errors, ElementsAre(110005));
    EXPECT_EQ(completions, 0);
    EXPECT_THAT(files, ElementsAre("")); // an incomplete file cannot be played
    for (const auto &entry : std::filesystem::directory_iterator(folder))
        EXPECT_NE(entry.path().extension(), ".mp4");
}

TEST_F(Converter, ATruncatedSourceIsNoSuccess)
{
    writeSource(footage::rawStream(video, &aac, 20000));
    start();
    ASSERT_TRUE(waitFor([&] { return completions == 1 && files.size() == 1; }));
    // faststart moves the index to the front, so the halved file can still be opened and merely
    // ends too early. The bare cd changes to the home folder, where source is looked for next.
    const std::string command = "cd && ffmpeg -v error -i " + files[0] + " -c copy -movflags faststart whole.mp4";
    ASSERT_EQ(system(command.c_str()), 0);
    source = folder + "/whole.mp4";
    std::filesystem::resize_file(source, std::filesystem::file_size(source) / 2);
    start();
    // Either outcome ends the wait, so a wrongly reported completion fails at once and not after a
    // minute.
    ASSERT_TRUE(waitFor([&] { return !errors.empty() || completions > 1; }));
    converter.Stop();
    EXPECT_EQ(completions, 1);
    // The whole source has 300 frames, so about 150 can be expected from half of it. If there is
    // no second file, at() throws.
    EXPECT_GT(footage::countVideoFrames(files.at(1)), 100); // what there is
}

TEST_F(Converter, HeAacStaysAudible)
{
    footage::Clip audio = aac;
    // The length is given because the text ends in a zero byte, at which the string would
    // otherwise stop.
    audio.config = std::string("\x2C\x0A\x88\0", 4); // 16 kHz, and twice that with the extension
    writeSource(footage::rawStream(video, &audio, 10000));
    start();
    ASSERT_TRUE(waitFor([&] { return completions == 1 && files.size() == 1; }));
    EXPECT_EQ(footage::countVideoFrames(files[0]), 150);
    EXPECT_GE(footage::beepTimesOf(files[0]).size(), 4u);
}

TEST_F(Converter, StopCompletesTheFileAlsoWithinACallback)
{
    // An hour of material, so that the run is still going when Stop is called.
    writeSource(footage::rawStream(video, &aac, 3600000));
    start();
    ASSERT_TRUE(waitFor([&] { return progress > 10000; }));
    EXPECT_EQ(converter.Stop(), 1);
    // There is no wait here: Stop must have delivered the file before it returns.
    ASSERT_EQ(files.size(), 1u);
    // More than 10 seconds had been reported, which makes 150 frames at 15 per second.
    EXPECT_GE(footage::countVideoFrames(files[0]), 150);

    converter.SetMp4FileLength(10);
    // Stop now runs inside a callback of the conversion it ends, so it would hang if it waited for
    // that callback to return.
    onFileDone = [&] { converter.Stop(); };
    start();
    ASSERT_TRUE(waitFor([&] { return files.size() == 2; }));
    converter.Stop();
    // One file is from the first run and one set off the callback; a further one may have been
    // begun before the stop took effect.
    EXPECT_LE(files.size(), 3u);
    // A run that is stopped does not count as completed.
    EXPECT_EQ(completions, 0);
}

TEST_F(Converter, GoesOnInTheSameFileWithAFurtherCloudRecording)
{
    testbed::Service service;
    std::string address = R"(ipcamera://{"cloudDid":81000011101,"deviceId":"WW24011101","clientId":")" +
                          deployment::text("organisation.accessKey") + R"(","secretKey":")" +
                          deployment::text("organisation.signingKey") + R"(","host":")" + service.url() +
                          R"(","token":")" + service.openSession() + R"("})";
    const long long time = std::time(nullptr) * 1000LL - 3600000;
    long long first[3] = {1, time, time + 4000};

    // A lambda without captures is needed as callback, so it gets what it uses through the user
    // value.
    struct Continuation
    {
        CUlvering &converter;
        std::string &address;
        long long timeline[3];
        int count;
    } next{converter, address, {1, time + 4000, time + 24000}, 0};
    converter.RegisterGildryInfoCallback(
        [](int code, unsigned long user) {
            auto &next = *reinterpret_cast<Continuation *>(user);
            // Only the first such event asks for more. Without the count the added section would
            // ask for itself again when the event recurs.
            if (code == 32793 && next.count++ == 0) {
                EXPECT_EQ(next.converter.UpdateRegion(next.address.data(), next.timeline), 1);
            }
        },
        reinterpret_cast<unsigned long>(&next));
    std::string authorities = deployment::extraCertificateFile();
    converter.SetHttpsCertFile(authorities.data());
    service.addFault("timeline/file/download", {testbed::Fault::CutOff}); // a lost connection does not end it
    ASSERT_EQ(converter.Start(address.data(), nullptr, first, 0), 1);
    ASSERT_TRUE(waitFor([&] { return completions == 1 && !files.empty(); }));
    // Ends the conversion while next still exists, since the info callback holds a pointer to it.
    converter.Destroy();
    EXPECT_THAT(errors, IsEmpty());
    ASSERT_EQ(files.size(), 1u);
    // Each section begins at the key frame before its start, up to two seconds early.
    const int duration = footage::durationOf(files[0]);
    // The sections last 4 and 20 seconds. Two early starts of up to 2 seconds each raise the 24
    // seconds to 28, and the rest is tolerance.
    EXPECT_THAT(duration, AllOf(Ge(23900), Le(28200)));
    // The number of pictures must match the duration, which shows that there is no gap where the
    // sections meet.
    EXPECT_NEAR(footage::countVideoFrames(files[0]), duration * footage::framesPerSecond / 1000, 3);
}

TEST_F(Converter, MayBeUsedByManyThreadsAndDestroyedMeanwhile)
{
    writeSource(footage::rawStream(video, &g711, 600000));
    std::atomic<bool> isOver{false};
    std::vector<std::thread> threads;
    // The results of the calls are not checked, because the engine may be missing at any moment.
    // The test is passed if nothing crashes or hangs.
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&, i] {
            while (!isOver) {
                unsigned duration = 0;
                long long timeline[3] = {1, 0, 1000};
                converter.SetMp4Path(folder.data());
                converter.GetDuration(&duration);
                converter.UpdateRegion(source.data(), timeline);
                if (i == 0)
                    start();
                else if (i == 1)
                    converter.Stop();
            }
        });
    }
    for (int round = 0; round < 20; ++round) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        // Even rounds create and odd ones destroy, so the loop ends without an engine while the
        // threads are still calling.
        if (round % 2)
            converter.Destroy();
        else
            converter.Create(0);
    }
    isOver = true;
    for (std::thread &thread : threads)
        thread.join();
}

TEST_F(Converter, ManyRoundsLeaveNothingBehind)
{
    writeSource(footage::rawStream(video, &g711, 4000));
    const auto runRounds = [&](int count) {
        for (int round = 0; round < count; ++round) {
            converter.Create(0);
            converter.SetMp4Path(folder.data());
            start();
            // Odd rounds run to the end, and even ones are destroyed in the middle of the work, so
            // both ways of ending are covered.
            if (round % 2) {
                const int before = completions;
                waitFor([&] { return completions > before; });
            }
            converter.Destroy();
        }
    };
    // Warms up first, so that whatever is set up once and kept is already part of the figures
    // taken next.
    runRounds(50);
    const long threads = testbed::threadCount(), descriptors = testbed::descriptorCount();
    const long memory = testbed::heapInUse();
    runRounds(200);
    EXPECT_TRUE(testbed::threadCountFallsTo(threads));
    EXPECT_EQ(testbed::descriptorCount(), descriptors);
    // Spread over 200 rounds this allows less than 1000 bytes each, so even a small leak per round
    // shows.
    EXPECT_LT(testbed::heapInUse(), memory + 200000);
}

TEST(Factory, ChecksItsArguments)
{
    // An address that is never used; it only has to differ from null to show that a failed
    // creation resets the pointer.
    auto *converter = reinterpret_cast<IWJ2Gildry *>(8);
    EXPECT_EQ(CreateGildryInstance(WJ2_GILDRY_ID, nullptr), 2);
    EXPECT_EQ(CreateGildryInstance(1, &converter), 2);
    EXPECT_EQ(converter, nullptr);
    EXPECT_EQ(ReleaseGildryInstance(WJ2_GILDRY_ID, nullptr), 2);
    ASSERT_EQ(CreateGildryInstance(WJ2_GILDRY_ID, &converter), 0);
    // The wrong id must leave the converter alive, as it is used and properly released below.
    EXPECT_EQ(ReleaseGildryInstance(1, converter), 2);

    unsigned duration = 0;
    EXPECT_EQ(converter->Open(nullptr), 2);
    EXPECT_EQ(converter->GetConfig(IWJ2Gildry::WJ2_CFG_SPLITTER_DURATION, &duration), 5);
    EXPECT_EQ(converter->SetConfig(IWJ2Gildry::WJ2_CFG_HTTPHEADERS, nullptr), 2);
    EXPECT_EQ(ReleaseGildryInstance(WJ2_GILDRY_ID, converter), 0);
}
