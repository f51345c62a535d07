/*
 * Feeds prepared clips to the recorder through its packet callback and checks the MP4 files that
 * come out. A test sets the stream types and the location, sends the configurations, then puts its
 * packets between startrecord and stoprecord, which returns the name of the last file. Camera
 * merges a video and a sound clip and stamps them with a clock that the test chooses, so a pause
 * of a minute takes no real time. The expected numbers rest on 15 pictures a second and a key
 * frame every two seconds. Accepted packets answer 0, whereas the setters answer 1 for success.
 */
#include "RecorderTest.h"

#include <thread>

using namespace kesh;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::Ge;
using testing::Le;

namespace {

// Whole milliseconds: at 15 pictures a second this is 66, not 66.7.
constexpr int frameInterval = 1000 / footage::framesPerSecond;

// The ADTS header of a mono frame at 16 kHz.
std::string adtsHeader(size_t frameSize)
{
    // The length includes the seven header bytes and is split over three of them: two bits, eight
    // bits, then three bits above 0x1F. A frame of 200 bytes gives 207, so these bytes are 0x40,
    // 0x19 and 0xFF. The field has 13 bits, so a frame may have at most 8184 bytes.
    const size_t size = frameSize + 7;
    return {'\xFF', '\xF1', '\x60', char(0x40 | size >> 11), char(size >> 3), char(size << 5 | 0x1F), '\xFC'};
}

// Of the pictures, whether they can be decoded or not.
int sampleCountOf(const std::string &file)
{
    // Counts the packets as the container lists them, so parameter sets stored as a sample of
    // their own would raise the number.
    const std::string command =
        "ffprobe -v error -count_packets -select_streams v -of csv=p=0 -show_entries stream=nb_read_packets ";
    FILE *const pipe = popen((command + file).c_str(), "r");
    // Stays -1 if ffprobe prints no number, which matches no expected count.
    int count = -1;
    EXPECT_EQ(fscanf(pipe, "%d", &count), 1);
    pclose(pipe);
    return count;
}

} // namespace

int RecorderTest::Camera::configure(const StreamDataCallback &stream) const
{
    // Pictures are configured first, and a refusal ends the call, so the result is that of the
    // first packet that failed.
    const int result = push(stream, true, video->config);
    if (result != 0 || !audio)
        return result;
    // With ADTS headers no separate configuration is sent: the recorder has to learn the sound
    // format from the header of a whole frame.
    const std::string &frame = audio->frames[0].data;
    return push(stream, false, hasAdtsHeaders ? adtsHeader(frame.size()) + frame : audio->config);
}

// Works as a merge of two sorted lists: each turn sends the frame that is due first, so packets
// leave in the order of their clip times, as from a live camera.
void RecorderTest::Camera::play(const StreamDataCallback &stream, uint32_t start, uint32_t duration,
                                uint32_t cameraTime) const
{
    uint64_t videoIndex = video->indexAt(start), audioIndex = audio ? audio->indexAt(start) : 0;
    for (;;) {
        // At equal times the picture goes first, so a key frame precedes the sound that begins
        // with it.
        const bool isAudio = audio && audio->timeOf(audioIndex) < video->timeOf(videoIndex);
        const footage::Clip &clip = isAudio ? *audio : *video;
        const uint64_t index = isAudio ? audioIndex++ : videoIndex++;
        // The end is exclusive. The chosen frame is the earlier of the two, so once it reaches the
        // end the other one has as well.
        if (clip.timeOf(index) >= start + duration)
            return;
        const footage::Frame &frame = clip.frameAt(index);
        const std::string header = isAudio && hasAdtsHeaders ? adtsHeader(frame.data.size()) : "";
        // With start 1000 and cameraTime 6000, the picture at 2000 is stamped 2000 - 1000 + 6000 =
        // 7000.
        const uint32_t time = uint32_t(clip.timeOf(index)) - start + cameraTime;
        // A failed ASSERT leaves this function but not the calling test, whose later checks still
        // run.
        ASSERT_EQ(push(stream, !isAudio, header + frame.data, frame.isKey, time, toldDuration), 0);
    }
}

std::vector<std::string> RecorderTest::files() const
{
    std::vector<std::string> files;
    for (const auto &entry : std::filesystem::directory_iterator(folder))
        files.push_back(entry.path());
    // The directory iterator promises no order, and the tests rely on file 1 coming before file 2.
    std::sort(files.begin(), files.end());
    return files;
}

void expectSoundInStep(const std::string &file, size_t keyFrameCount)
{
    const std::vector<int> keyFrames = footage::keyFrameTimesOf(file), beeps = footage::beepTimesOf(file);
    // Must stop here on a mismatch, as the loop indexes by the expected count and could run past a
    // shorter list.
    ASSERT_EQ(keyFrames.size(), keyFrameCount);
    // For a key frame at 2000 ms, some beep has to begin between 1970 and 2050 ms.
    for (size_t i = 1; i < keyFrameCount; ++i) // no silence precedes the first beep
        EXPECT_THAT(beeps, Contains(AllOf(Ge(keyFrames[i] - 30), Le(keyFrames[i] + 50))));
}

TEST_F(RecorderTest, RecordsPicturesAndSoundInStep)
{
    const footage::Clip &h265 = footage::video(footage::Scene::Yard, footage::Quality::High, footage::VideoCodec::H265);
    const footage::Clip &g711 = footage::audio(footage::AudioCodec::G711A);
    const struct
    {
        Camera camera;
        int audioType;
        const char *ending;
    } cases[] = {{{&video, &sound}, MP4MUX_AUDIO_AAC, "_1_360p.mp4"},
                 {{&video, &sound, true}, MP4MUX_AUDIO_AAC, "_1_360p.mp4"},
                 {{&h265, &g711}, MP4MUX_AUDIO_G711A, "_1_720p.mp4"},
                 {{&h265, nullptr}, MP4MUX_AUDIO_AAC, "_1_720p.mp4"}};
    for (const auto &test : cases) {
        // The loop variable refers into the array, so the difference of the pointers is the index
        // of the case.
        SCOPED_TRACE(&test - cases);
        int progress = 0;
        void *const other = KQ_mp4mux_proxy_init();
        const StreamDataCallback to = *KQ_mp4mux_proxy_getcb(other);
        EXPECT_EQ(test.camera.configure(to), 2); // no type yet
        // The H.265 cases pass the same 0 as the others, so this argument does not tell the
        // recorder which codec is coming.
        EXPECT_EQ(KQ_mp4mux_proxy_set_av_type(other, test.audioType, 0), 1);
        EXPECT_EQ(KQ_mp4mux_proxy_setlibrary(other, folder.c_str()), 1);
        // The recorder keeps a pointer to a local variable, so it has to be closed before the loop
        // body ends.
        KQ_mp4mux_proxy_set_callback(
            other, [](int value, void *user) { *static_cast<int *>(user) = value; }, &progress);
        EXPECT_EQ(test.camera.configure(to), 0);

        // Sent before recording starts, so none of this second may appear in the file.
        test.camera.play(to, 0, 1000, 5000);
        KQ_mp4mux_proxy_startrecord(other);
        // The first key frame in this stretch is at 2000, so the file covers 2000 to 10000: 8
        // seconds, 120 pictures and four key frames.
        test.camera.play(to, 1000, 9000, 6000); // the first key frame comes after a second
        const std::string file = KQ_mp4mux_proxy_stoprecord(other);
        EXPECT_THAT(file, EndsWith(test.ending));
        EXPECT_EQ(footage::countVideoFrames(file), 8 * footage::framesPerSecond);
        EXPECT_NEAR(footage::durationOf(file), 8000, 70);
        // The last picture begins 7933 ms into the file, so the final report has to include the
        // time for which that picture is shown.
        EXPECT_NEAR(progress, 8000, 1);
        if (test.camera.audio)
            expectSoundInStep(file, 4);

        // An open recorder with nothing to stop answers with an empty string; null is the answer
        // for a handle that is not open.
        EXPECT_STREQ(KQ_mp4mux_proxy_stoprecord(other), "");
        KQ_mp4mux_proxy_uninit(other);
    }
}

TEST_F(RecorderTest, BeginsAnotherFileWhenThePictureSizeChanges)
{
    const footage::Clip &large = footage::video(footage::Scene::Yard, footage::Quality::High);
    KQ_mp4mux_proxy_set_av_type(recorder, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
    ASSERT_EQ((Camera{&video, &sound}.configure(stream)), 0);
    const std::string named = folder + "/named.v1.mp4";
    // A folder lets the recorder make up the names. A file name is used as it is for the first
    // file, and the next one gets _2 before the extension, which begins at the last dot:
    // named.v1.mp4, then named.v1_2.mp4.
    for (const std::string &location : {folder, named}) {
        // Emptied in each round, since files() lists everything in the folder and the checks
        // expect exactly two.
        std::filesystem::remove_all(folder);
        std::filesystem::create_directory(folder);
        KQ_mp4mux_proxy_setlibrary(recorder, location.c_str());
        KQ_mp4mux_proxy_startrecord(recorder);
        Camera{&video, &sound}.play(stream, 0, 6000, 0);
        // No new configuration is sent. The recorder has to notice the other size from the
        // parameter sets at the front of the key frame at 6000, while the camera's clock runs on
        // without a gap.
        Camera{&large, &sound}.play(stream, 6000, 4000, 6000);
        const std::string last = KQ_mp4mux_proxy_stoprecord(recorder);

        const std::vector<std::string> made = files();
        if (location == named)
            EXPECT_THAT(made, ElementsAre(named, folder + "/named.v1_2.mp4"));
        else
            EXPECT_THAT(made, ElementsAre(EndsWith("_1_360p.mp4"), EndsWith("_2_720p.mp4")));
        // The check above does not end the test when it fails, so this one guards made[1].
        ASSERT_EQ(made.size(), 2u);
        EXPECT_EQ(made[1], last);
        EXPECT_EQ(footage::countVideoFrames(made[0]), 90);
        EXPECT_EQ(footage::countVideoFrames(made[1]), 60);
        expectSoundInStep(made[0], 3);
        expectSoundInStep(made[1], 2);
    }
}

// The camera stops for a minute, then its clock is set back. Pictures alone pause in between while the sound goes on.
// The caller does not set the packets' durations.
TEST_F(RecorderTest, LeavesOutPausesAndKeepsSoundInStep)
{
    KQ_mp4mux_proxy_set_av_type(recorder, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
    // Every packet carries this meaningless duration, so the lengths in the file have to come from
    // the time stamps.
    const Camera camera{&video, &sound, false, 0xCDCDCDCD};
    ASSERT_EQ(camera.configure(stream), 0);
    KQ_mp4mux_proxy_startrecord(recorder);
    camera.play(stream, 0, 3900, 100000);
    // The first stretch ends near 103900 and this one begins at 164000, a gap of a minute.
    camera.play(stream, 4000, 3900, 164000);
    // The stamps fall from about 167900 to 20000.
    camera.play(stream, 8000, 4000, 20000);
    const footage::Clip mute{sound.codec, sound.config, 0, 0, sound.duration, sound.frames};
    // Two seconds of sound alone, stamped 24000 to 26000, which joins the stretches before and
    // after it without a gap.
    for (uint64_t i = mute.indexAt(12000); mute.timeOf(i) < 14000; ++i)
        push(stream, false, mute.frameAt(i).data, false, uint32_t(mute.timeOf(i)) + 12000);
    camera.play(stream, 14000, 4000, 26000);

    const std::string file = KQ_mp4mux_proxy_stoprecord(recorder);
    // The stretches add up to 3.9 + 3.9 + 4 + 2 + 4 = 17.8 seconds. The minute is left out, but
    // the time with sound alone counts.
    EXPECT_NEAR(footage::durationOf(file), 18000, 200);
    // Key frames were sent at 0, 2000, 4000, 6000, 8000, 10000, 14000 and 16000; the one at 12000
    // falls in the time without pictures.
    expectSoundInStep(file, 8);
}

// As when a camera asks a time server. Sound from before that is still on its way.
TEST_F(RecorderTest, LosesNothingWhenTheClockIsSetBackALittle)
{
    KQ_mp4mux_proxy_set_av_type(recorder, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
    const Camera camera{&video, &sound};
    ASSERT_EQ(camera.configure(stream), 0);
    for (const uint32_t setBackBy : {700u, 3000u}) {
        SCOPED_TRACE(setBackBy);
        KQ_mp4mux_proxy_startrecord(recorder);
        camera.play(stream, 0, 4000, 100000);
        const uint64_t next = video.indexAt(4000);
        // The key frame due at 104000 arrives as 103300 or 101000, earlier than pictures already
        // recorded.
        push(stream, true, video.frameAt(next).data, true, 104000 - setBackBy);
        // Still on the old clock, so it is stamped 690 or 2990 ms after the picture just sent
        // although it belongs beside it.
        push(stream, false, sound.frameAt(sound.indexAt(4000)).data, false, 103990);
        const footage::Clip rest{video.codec, video.config, 0, 0, video.duration, video.frames};
        for (uint64_t picture = next + 1, i = sound.indexAt(4000) + 1; picture < next + 60; ++picture) {
            push(stream, true, video.frameAt(picture).data, video.frameAt(picture).isKey,
                 uint32_t(video.timeOf(picture)) + 100000 - setBackBy);
            // Sends the sound due before the next picture, which keeps the two streams interleaved
            // on the new clock.
            for (; sound.timeOf(i) < video.timeOf(picture + 1); ++i)
                push(stream, false, sound.frameAt(i).data, false, uint32_t(sound.timeOf(i)) + 100000 - setBackBy);
        }
        const std::string file = KQ_mp4mux_proxy_stoprecord(recorder);
        // Four seconds on each clock, with nothing cut out or added at the change.
        EXPECT_NEAR(footage::durationOf(file), 8000, 150);
        expectSoundInStep(file, 4);
    }
}

TEST_F(RecorderTest, PutsParameterSetsThatComeAloneInFrontOfTheNextPicture)
{
    const footage::Clip &large = footage::video(footage::Scene::Yard, footage::Quality::High);
    KQ_mp4mux_proxy_set_av_type(recorder, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
    ASSERT_EQ((Camera{&video, &sound}.configure(stream)), 0);
    KQ_mp4mux_proxy_startrecord(recorder);
    uint32_t time = 0;
    // The time runs on across both clips, so only the new parameter sets can be the reason for a
    // second file.
    for (const footage::Clip *clip : {&video, &large}) {
        for (int i = 0; i < 60; ++i, time += frameInterval) {
            const footage::Frame &frame = clip->frameAt(i);
            if (frame.isKey) {
                // Makes sure that the key frame begins with the configuration, as the next step
                // cuts that many bytes off its front.
                ASSERT_EQ(frame.data.find(clip->config), 0u);
                EXPECT_EQ(push(stream, true, clip->config, false, time), 0);
            }
            EXPECT_EQ(push(stream, true, frame.data.substr(frame.isKey ? clip->config.size() : 0), frame.isKey, time),
                      0);
        }
    }
    KQ_mp4mux_proxy_stoprecord(recorder);
    const std::vector<std::string> made = files();
    ASSERT_THAT(made, ElementsAre(EndsWith("_1_360p.mp4"), EndsWith("_2_720p.mp4")));
    for (const std::string &file : made) {
        EXPECT_EQ(footage::countVideoFrames(file), 60);
        // Each clip sends two configurations by themselves. Stored as samples of their own, they
        // would make this 62.
        EXPECT_EQ(sampleCountOf(file), 60);
    }
}

// As in the dark.
TEST_F(RecorderTest, KeepsTheSpeedOfACameraThatBecomesSlow)
{
    KQ_mp4mux_proxy_set_av_type(recorder, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
    const Camera camera{&video, nullptr};
    ASSERT_EQ(camera.configure(stream), 0);
    KQ_mp4mux_proxy_startrecord(recorder);
    camera.play(stream, 0, 4000, 0);
    // Twenty pictures half a second apart. If these gaps were cut like pauses to the usual 67 ms,
    // the file would last little more than 5 seconds instead of 14.
    for (uint32_t time = 4000; time < 14000; time += 500)
        push(stream, true, video.frames[0].data, true, time);
    EXPECT_NEAR(footage::durationOf(KQ_mp4mux_proxy_stoprecord(recorder)), 14000, 1000);
}

TEST_F(RecorderTest, RefusesStreamsThatItCannotRecord)
{
    // Each row begins with a fresh recorder, sends one bad packet and then a good video
    // configuration. A nextResult of 2 means that the first packet spoiled the stream for good, 0
    // that the recorder recovered.
    const struct
    {
        bool isVideo;
        std::string data;
        int result;
        int nextResult;
    } firstPackets[] = {
        {true, "", 17, 2},
        {true, std::string("\0\0\1\x09\xF0", 5), 17, 2},
        {false, video.config, 2, 2},                                   // not a picture
        {true, video.config + std::string(2048, '\1'), 2, 2},          // too long
        {true, video.config.substr(0, video.config.size() / 3), 2, 0}, // damaged: the next packet may be better
    };
    for (const auto &test : firstPackets) {
        SCOPED_TRACE(&test - firstPackets);
        void *const other = KQ_mp4mux_proxy_init();
        const StreamDataCallback to = *KQ_mp4mux_proxy_getcb(other);
        KQ_mp4mux_proxy_set_av_type(other, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
        EXPECT_EQ(push(to, test.isVideo, test.data), test.result);
        EXPECT_EQ(push(to, true, video.config), test.nextResult);
        KQ_mp4mux_proxy_uninit(other);
    }

    const struct
    {
        int audioType;
        std::string config;
    } audioConfigs[] = {{MP4MUX_AUDIO_AAC, "\x16\x88"}, {MP4MUX_AUDIO_AAC, "\x15"}, {1, "\x15\x88"}};
    // The second configuration is the third without its last byte, and the third is paired with
    // another type. The pictures are accepted first, so the 2 belongs to the sound.
    for (const auto &test : audioConfigs) {
        void *const other = KQ_mp4mux_proxy_init();
        const StreamDataCallback to = *KQ_mp4mux_proxy_getcb(other);
        KQ_mp4mux_proxy_set_av_type(other, test.audioType, MP4MUX_VIDEO_H264);
        EXPECT_EQ(push(to, true, video.config), 0);
        EXPECT_EQ(push(to, false, test.config), 2);
        KQ_mp4mux_proxy_uninit(other);
    }
}

TEST_F(RecorderTest, NamesOnlyFilesThatCanBePlayed)
{
    KQ_mp4mux_proxy_set_av_type(recorder, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
    const Camera camera{&video, &sound};
    ASSERT_EQ(camera.configure(stream), 0);

    KQ_mp4mux_proxy_startrecord(recorder);
    // The second picture is due at 67 ms, so these 10 ms hold just one.
    camera.play(stream, 0, 10, 0);
    const std::string onePicture = KQ_mp4mux_proxy_stoprecord(recorder);
    EXPECT_EQ(footage::countVideoFrames(onePicture), 1);
    // Removed so that the check for an empty folder below sees only what the failed recordings
    // leave.
    std::filesystem::remove(onePicture);

    // No key frame, and a folder that does not exist.
    KQ_mp4mux_proxy_startrecord(recorder);
    // Covers 200 to 1200 of the clip, between the key frames at 0 and 2000. The packets are still
    // accepted, as play() expects 0 for each.
    camera.play(stream, 200, 1000, 0);
    EXPECT_STREQ(KQ_mp4mux_proxy_stoprecord(recorder), "");
    KQ_mp4mux_proxy_setlibrary(recorder, "/no/such/folder");
    KQ_mp4mux_proxy_startrecord(recorder);
    camera.play(stream, 0, 1000, 0);
    EXPECT_STREQ(KQ_mp4mux_proxy_stoprecord(recorder), "");
    EXPECT_TRUE(files().empty());

    KQ_mp4mux_proxy_setlibrary(recorder, folder.c_str());
    KQ_mp4mux_proxy_startrecord(recorder);
    {
        // Even when the file cannot be written the packets have to answer 0, so the failure shows
        // in the folder and in the result of stoprecord.
        const footage::FileSizeLimit limit(10);
        camera.play(stream, 0, 6000, 0);
        EXPECT_TRUE(files().empty());
    }
    {
        const footage::FileSizeLimit limit(100000);
        // Nothing is started again after the first block, so this continues the same recording,
        // with the camera's time back at 0.
        camera.play(stream, 0, 6000, 0);
        EXPECT_STREQ(KQ_mp4mux_proxy_stoprecord(recorder), "");
    }
    // What was written up to the limit stays in the folder, though stoprecord did not name it.
    EXPECT_EQ(files().size(), 1u);
}

TEST_F(RecorderTest, ChecksItsArguments)
{
    EXPECT_STREQ(KQ_mp4mux_proxy_get_version(), "1.0.0.11");
    EXPECT_STREQ(KQ_mp4mux_get_version(), "1.0.0.8308");
    // 259 characters is the longest location accepted.
    EXPECT_EQ(KQ_mp4mux_proxy_setlibrary(recorder, std::string(259, 'a').c_str()), 1);
    EXPECT_EQ(KQ_mp4mux_proxy_setlibrary(recorder, std::string(260, 'a').c_str()), 0);
    EXPECT_EQ(KQ_mp4mux_proxy_setlibrary(recorder, ""), 0);
    EXPECT_EQ(stream.function(nullptr, stream.user), 2);

    void *const closed = KQ_mp4mux_proxy_init();
    KQ_mp4mux_proxy_uninit(closed);
    // A closed handle has to be recognised as such and get the same answers as null.
    for (void *handle : {static_cast<void *>(nullptr), closed}) {
        EXPECT_EQ(KQ_mp4mux_proxy_uninit(handle), 0);
        EXPECT_EQ(KQ_mp4mux_proxy_set_av_type(handle, 0, 1), 0);
        EXPECT_EQ(KQ_mp4mux_proxy_setlibrary(handle, "/tmp"), 0);
        EXPECT_EQ(KQ_mp4mux_proxy_getcb(handle), nullptr);
        EXPECT_EQ(KQ_mp4mux_proxy_stoprecord(handle), nullptr);
        EXPECT_EQ(KQ_mp4mux_proxy_startgildry(handle, "a", "b"), 0);
        KQ_mp4mux_proxy_set_callback(handle, nullptr, nullptr);
        KQ_mp4mux_proxy_startrecord(handle);
        KQ_mp4mux_proxy_cancelgildry(handle);
        // 1 stands for a handle that is not open, unlike the 2 for a missing packet above.
        EXPECT_EQ(push({handle, stream.function}, true, video.config), 1);
    }
}
