/*
 * Drives a recorder with clips from memory and checks the MP4 files it leaves: names, lengths,
 * picture counts and reported errors. The fixture sets the location and an event callback;
 * setFormats then passes on the codecs and fetches the record callback, so it has to come before
 * play. play interleaves pictures and sound and sends them through deliver, and stop ends a
 * recording and returns its file name. The last test does this from several threads at once.
 */
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <Gildry/MatMP4Recorder.h>

#include <gmock/gmock.h>

#include <thread>

using namespace testing;
using footage::Clip;

namespace {

// Takes the place of the source parser: hands each frame to the record callback.
struct Recorder : Test
{
    Recorder()
    {
        // This body runs once all members exist, and folder is declared before recorder, so it
        // also outlives it. The fixture's address goes in as an unsigned long and comes back as
        // the void pointer of onEvent.
        recorder.SetMP4RecordCallBack(onEvent, reinterpret_cast<unsigned long>(this));
        recorder.SetConfig(MatMP4Recorder::WJ2_CFG_RECORD_FILE_PATH, folder.data());
    }

    static void onEvent(int event, int value, void *self)
    {
        auto *const test = static_cast<Recorder *>(self);
        if (event == MatMP4Recorder::RECORD_EVENT_PROGRESS)
            test->progress = value;
        else
            test->errors.push_back(value);
    }

    void setFormats(const Clip &video, const Clip &audio)
    {
        // The bytes need not outlive the call.
        const auto setData = [&](unsigned option, std::string bytes) {
            WJ2SpecificData data{reinterpret_cast<const uint8_t *>(bytes.data()), uint32_t(bytes.size()), {}};
            recorder.SetConfig(option, &data);
        };
        setData(MatMP4Recorder::WJ2_CFG_VIDEO_SPECIFIC_DATA, video.config);
        setData(MatMP4Recorder::WJ2_CFG_AUDIO_SPECIFIC_DATA, audio.config);
        WJ2VideoInfo videoInfo{};
        videoInfo.codec = video.codec;
        recorder.SetConfig(MatMP4Recorder::WJ2_CFG_VIDEO_INFO, &videoInfo);
        WJ2AudioInfo audioInfo{};
        audioInfo.codec = audio.codec;
        recorder.SetConfig(MatMP4Recorder::WJ2_CFG_AUDIO_INFO, &audioInfo);
        recorder.Init();
        // Comes after Init: the first test asks earlier and gets null. deliver relies on this
        // pointer.
        recorder.GetConfig(MatMP4Recorder::WJ2_CFG_SPLITTER_RECORD_CALLBACK_2, &callback);
    }

    void deliver(const footage::Frame &frame, uint64_t time, bool isVideo)
    {
        const WJ2SPLITTERRECORDCBDATA record{isVideo,
                                             reinterpret_cast<const uint8_t *>(frame.data.data()),
                                             uint32_t(frame.data.size()),
                                             frame.isKey,
                                             uint32_t(time),
                                             frame.duration};
        callback->function(&record, callback->user);
    }

    void play(const Clip &video, const Clip &audio, uint64_t from, uint64_t to)
    {
        // Sound follows the picture it overlaps. With pictures 67 ms and AAC frames 64 ms apart,
        // the sound of 0 and 64 ms is sent after the first picture. `next` runs on, so no sound is
        // sent twice.
        uint64_t next = audio.indexAt(from);
        for (uint64_t index = video.indexAt(from); video.timeOf(index) < to; ++index) {
            deliver(video.frameAt(index), video.timeOf(index), true);
            for (; audio.timeOf(next) < video.timeOf(index + 1); ++next)
                deliver(audio.frameAt(next), audio.timeOf(next), false);
        }
    }

    std::string stop(int uninitialize)
    {
        char *file = nullptr;
        recorder.StopRecord(&file, uninitialize);
        // "none" means that StopRecord named nothing; "" means that it gave an empty name, as the
        // tests expect of a recording that failed.
        return file ? file : "none";
    }

    std::string folder = getenv("HOME");
    const Clip &video = footage::video(footage::Scene::Yard);
    const Clip &aac = footage::audio(footage::AudioCodec::Aac);
    MatMP4Recorder recorder;
    WJ2SPLITTERRECORDCALLBACK *callback = nullptr;
    std::atomic<int> progress{0};
    std::vector<int> errors;
};

} // namespace

TEST_F(Recorder, EachStartWritesAFileOfItsOwnAndTheProgressGoesOnWhenAsked)
{
    EXPECT_EQ(recorder.GetConfig(MatMP4Recorder::WJ2_CFG_SPLITTER_RECORD_CALLBACK_2, &callback), 0);
    EXPECT_EQ(callback, nullptr);
    setFormats(video, aac);
    play(video, aac, 0, 60000); // nobody records yet

    // Pictures come 15 a second, so 45 of them span 44 * 66.67 = 2933 ms from first to last. The
    // second run continues from there: 2 * 2933 = 5866. The third counts from zero again.
    const struct
    {
        int continueProgress, uninitialize, progress;
    } runs[] = {{0, 0, 2933}, {1, 1, 5866}, {0, 0, 2933}};
    std::set<std::string> files;
    for (const auto &run : runs) {
        EXPECT_EQ(recorder.StartRecord(run.continueProgress), 0);
        // A start during a recording is accepted, and must not reset the progress that the second
        // run continues.
        EXPECT_EQ(recorder.StartRecord(0), 0);
        play(video, aac, 61000, 65000);
        const std::string file = stop(run.uninitialize);
        files.insert(file);
        EXPECT_NEAR(progress, run.progress, 2);
        EXPECT_EQ(footage::countVideoFrames(file), 45);
        EXPECT_THAT(footage::beepTimesOf(file), Contains(AllOf(Ge(1980), Le(2020))));
    }
    // The set drops equal names, so 3 proves that no run reused a file.
    EXPECT_EQ(files.size(), 3u);
    EXPECT_EQ(stop(0), "none");
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Recorder, EncodesSoundThatIsNotAac)
{
    Clip g726 = footage::audio(footage::AudioCodec::G711A); // any bytes are G.726, at half the size
    g726.codec = WJ2_CODEC_G726;
    for (footage::Frame &frame : g726.frames)
        frame.data.resize(frame.data.size() / 2);
    // as_const gives both entries the type const Clip *, which the list needs to deduce its
    // element type.
    for (const Clip *audio : {&footage::audio(footage::AudioCodec::G711A), &std::as_const(g726)}) {
        setFormats(video, *audio);
        recorder.StartRecord(0);
        play(video, *audio, 0, 4000);
        const std::string file = stop(1);
        EXPECT_EQ(footage::countVideoFrames(file), 60); // fails for sound that cannot be decoded
        EXPECT_NEAR(footage::durationOf(file), 4000, 100);
    }
}

TEST_F(Recorder, ReportsAFolderThatCannotBeWrittenTo)
{
    setFormats(video, aac);
    std::string missing = folder + "/missing";
    recorder.SetConfig(MatMP4Recorder::WJ2_CFG_RECORD_FILE_PATH, missing.data());
    recorder.StartRecord(0);
    play(video, aac, 0, 2000);
    EXPECT_EQ(stop(1), "");
    // One error for the whole recording, not one for each frame that follows the failure.
    EXPECT_THAT(errors, ElementsAre(vosk::MUXER_ERROR_WRITE));
}

TEST_F(Recorder, NamesNoFileThatCannotBePlayed)
{
    setFormats(video, aac);
    recorder.StartRecord(0);
    // Set after the start and lifted only when the test ends, so it also covers the completion of
    // the file in stop.
    const footage::FileSizeLimit limit(100000);
    play(video, aac, 0, 20000);
    EXPECT_EQ(stop(1), "");
    EXPECT_THAT(errors, ElementsAre(vosk::MUXER_ERROR_WRITE));
}

TEST_F(Recorder, StartsAndStopsWhileFramesArrive)
{
    setFormats(video, aac);
    std::atomic<bool> isPlaying{true};
    std::thread parser([&] {
        for (uint64_t time = 0; isPlaying; time += 2000)
            play(video, aac, time, time + 2000);
    });
    std::thread settings([&] {
        for (int level = 0; isPlaying; level = 0)
            recorder.SetConfig(MatMP4Recorder::WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL, &level);
    });
    // Sleeps of 0, 5 and 10 ms meet both kinds of stop. The pairs repeat every 6 rounds, so each
    // comes 5 times.
    for (int round = 0; round < 30; ++round) {
        EXPECT_EQ(recorder.StartRecord(0), 0);
        std::this_thread::sleep_for(std::chrono::milliseconds(round % 3 * 5));
        stop(round % 2);
    }
    // The threads use locals and the fixture, so both are joined before these go.
    isPlaying = false;
    parser.join();
    settings.join();
}
