/*
 * Drives decoders through the library's plain functions, using clips whose pictures carry readable
 * numbers, and checks which of them reach the screen, the recordings and the snapshots. input()
 * builds a record and picturesIn() reads the numbers back with the ffmpeg program, so ffmpeg and
 * ffprobe must be installed. Requests to record or to save are carried out by the next record, and
 * the display draws on its own thread. The tests therefore send pictures after a request, poll the
 * screen, and read a file once a later record or the release has completed it.
 */
#include <Fallowmere/Fallowmere.h>
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <Lobrey/Lobrey.h>
#include <TestScreen/Screen.h>
#include <Testbed/NetworkCamera.h>
#include <Testbed/OpenResources.h>

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <functional>
#include <thread>

using footage::Clip;
using footage::Quality;
using footage::VideoCodec;

namespace {

const Clip &clip(VideoCodec codec = VideoCodec::H264, Quality quality = Quality::Standard)
{
    return footage::video(footage::Scene::Yard, quality, codec);
}

// A record is the time in milliseconds as eight bytes in the machine's own order, one byte of
// hint, and then the encoded picture.
int input(int decoder, const std::string &picture, uint64_t time, char hint)
{
    const std::string record = std::string(reinterpret_cast<const char *>(&time), sizeof time) + hint + picture;
    return InputData(decoder, record.data(), int(record.size()));
}

// Some pictures of a clip, as a camera sends them.
void inputRange(int decoder, const Clip &clip, int from, int to)
{
    for (int i = from; i < to; ++i)
        EXPECT_EQ(input(decoder, clip.frameAt(i).data, 1'700'000'000'000 + clip.timeOf(i), clip.frameAt(i).isKey), 0);
}

std::string path(const std::string &name)
{
    return std::string(getenv("HOME")) + "/" + name;
}

// Returns when the command closes its output. The bytes are appended by count, so zeros in raw
// pixels are kept. The exit status is not looked at: a command that fails shows up as output that
// is too short.
std::string outputOf(const std::string &command)
{
    std::string output;
    FILE *pipe = popen(command.c_str(), "r");
    std::vector<char> buffer(1 << 20);
    while (const size_t count = fread(buffer.data(), 1, buffer.size(), pipe))
        output.append(buffer.data(), count);
    pclose(pipe);
    return output;
}

// The numbers of the pictures in a file, as the ffmpeg program decodes it.
std::vector<int> picturesIn(const std::string &file)
{
    // Passthrough keeps ffmpeg from repeating or dropping pictures to even out the times, which
    // would falsify the list. With -xerror it stops at the first error, so a damaged file gives
    // fewer numbers.
    const std::string pixels = outputOf("ffmpeg -v error -xerror -i " + file +
                                        " -vsync passthrough -vf scale=640:360 -f rawvideo -pix_fmt bgra -");
    const size_t size = 640 * 360 * 4;
    std::vector<int> numbers;
    // Each picture takes 640 * 360 * 4 = 921,600 bytes, whatever its size in the file. An
    // incomplete one at the end is ignored, and one without a readable mark counts as -1.
    for (size_t at = 0; at + size <= pixels.size(); at += size) {
        const auto mark = footage::readMark(&pixels[at], 640, 360, 640 * 4);
        numbers.push_back(mark ? mark->number : -1);
    }
    return numbers;
}

// The numbers from 'from' up to but not including 'to', starting again at 0 after framesPerLoop as
// the marks in the clip do.
std::vector<int> range(int from, int to)
{
    std::vector<int> numbers;
    for (int i = from; i < to; ++i)
        numbers.push_back(i % footage::framesPerLoop);
    return numbers;
}

// Polls every 5 ms and gives up after 20 seconds. The condition is tested before the clock, so it
// is tried at least once.
bool waitUntil(const std::function<bool()> &condition)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return true;
}

} // namespace

TEST(Fallowmere, ShowsRecordsAndSavesPictures)
{
    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 640, 360);
    for (const VideoCodec codec : {VideoCodec::H264, VideoCodec::H265}) {
        SCOPED_TRACE(int(codec));
        const int decoder = CreateDecoder(window);
        ASSERT_GT(decoder, 0);
        EXPECT_EQ(StopRecord(decoder), 0);
        EXPECT_EQ(StartRecord(decoder, path("second.mp4").c_str()), 1);
        EXPECT_EQ(StartRecord(decoder, path("other.mp4").c_str()), 0);
        inputRange(decoder, clip(codec), 0, 15);
        // Pictures are drawn on another thread, so the last one appears some time after
        // inputRange() has returned.
        EXPECT_TRUE(waitUntil([&] { return screen.frameNumber(window) == 14; }));

        EXPECT_EQ(StopRecord(decoder), 1);
        EXPECT_EQ(StopRecord(decoder), 0);
        EXPECT_EQ(StartRecord(decoder, path("other.mp4").c_str()), 0) << "the file is not finished yet";
        EXPECT_EQ(CatchJpg(decoder, path("picture.jpg").c_str()), 1);
        // This one picture carries out both requests: it finishes second.mp4 without being added
        // to it, and it becomes the snapshot. Hence the recording holds 0 to 14 and the JPEG shows
        // 15.
        inputRange(decoder, clip(codec), 15, 16);
        EXPECT_EQ(picturesIn(path("second.mp4")), range(0, 15));
        EXPECT_NEAR(footage::durationOf(path("second.mp4")), 1000, 30);
        EXPECT_EQ(picturesIn(path("picture.jpg")), range(15, 16));

        EXPECT_EQ(StartRecord(decoder, path("last.mp4").c_str()), 1);
        inputRange(decoder, clip(codec), 16, 20);
        // No record follows to finish last.mp4, so the release itself must do it.
        EXPECT_EQ(ReleaseDecoder(decoder), 0);
        EXPECT_EQ(picturesIn(path("last.mp4")), range(16, 20));
        // Both requests for this file were refused, so it must not have been created in either
        // round.
        EXPECT_FALSE(std::filesystem::exists(path("other.mp4")));
    }
}

// All pictures are sent as fast as they are decoded, which leaves a backlog. At 50 ms each the
// display would need pictureCount * 50 ms; it must reach the last picture in less than half of
// that by shortening its pauses.
TEST(Fallowmere, KeepsUpWithAFastStream)
{
#ifdef __SANITIZE_THREAD__
    GTEST_SKIP() << "a picture may take half a second to be drawn";
#endif
    testbed::Screen screen;
    constexpr int pictureCount = footage::framesPerLoop;
    const auto keepsUp = [&] {
        const uintptr_t window = screen.createWindow(0, 0, 320, 180);
        const int decoder = CreateDecoder(window);
        inputRange(decoder, clip(), 0, pictureCount);
        const auto start = std::chrono::steady_clock::now();
        EXPECT_TRUE(waitUntil([&] { return screen.frameNumber(window) == pictureCount - 1; }));
        const auto delay = std::chrono::steady_clock::now() - start;
        ReleaseDecoder(decoder);
        return delay < std::chrono::milliseconds(pictureCount * 50) / 2;
    };
    // Later attempts run only if the one before was too slow. A picture that does not appear
    // within 20 seconds fails the test regardless, because keepsUp() expects it itself.
    EXPECT_TRUE(keepsUp() || keepsUp() || keepsUp()) << "a busy machine may draw slowly for a while";
}

TEST(Fallowmere, TakesTheRecordsOfTheNetworkSdk)
{
    const testbed::NetworkCamera camera;
    std::vector<char> record(COM_AVD_MAX_FRAME);
    COM_AVD_DEV_Init();
    for (const int connectType : {COM_AVD_CONNECT_PEER, COM_AVD_CONNECT_RELAY}) {
        void *handle = nullptr;
        ASSERT_EQ(COM_AVD_DEV_OpenCamera(&handle, camera.address().c_str(), 0, "", 0, 0, 0, camera.user,
                                         camera.password, camera.peerName, 0, 1, connectType, 0),
                  1);
        EXPECT_TRUE(waitUntil([&] { return COM_AVD_DEV_EventNotify(handle) == COM_AVD_EVENT_CONNECTED; }));
        COM_AVD_DEV_Start_Real_Play(handle, 0);
        const int decoder = CreateDecoder(0);
        const std::string file = path(std::to_string(connectType) + ".jpg");
        // Requested before any data arrives, so the first picture that can be decoded is the one
        // saved, which is number 0.
        CatchJpg(decoder, file.c_str());
        // Each poll fetches at most one record and passes it on unchanged. No data yet is no
        // failure; the wait ends when the snapshot exists and the last record, if there was one,
        // was accepted.
        EXPECT_TRUE(waitUntil([&] {
            const int length = COM_AVD_DEV_GetVideoData(handle, record.data());
            return (length <= 0 || InputData(decoder, record.data(), length) == 0) && std::filesystem::exists(file);
        }));
        EXPECT_EQ(picturesIn(file), range(0, 1));
        ReleaseDecoder(decoder);
        COM_AVD_DEV_CloseCamera(handle);
    }
    COM_AVD_DEV_DeInit();
}

// Runs both codecs with either hint, so a hint that does not fit the stream must not keep the
// codec from being found.
TEST(Fallowmere, FindsTheCodecWhereverAStreamBegins)
{
    for (const VideoCodec codec : {VideoCodec::H264, VideoCodec::H265}) {
        for (const char hint : {0, 1}) {
            for (const int first : {0, 20}) {
                SCOPED_TRACE(testing::Message() << int(codec) << ' ' << int(hint) << ' ' << first);
                const int decoder = CreateDecoder(0);
                CatchJpg(decoder, path("first.jpg").c_str());
                for (int i = first; i < 35; ++i)
                    input(decoder, clip(codec).frames[i].data, clip(codec).timeOf(i), hint);
                ReleaseDecoder(decoder);
                // A stream entered at picture 20 is expected to give nothing before picture 30, so
                // the waiting snapshot must survive the records that yield no picture.
                EXPECT_EQ(picturesIn(path("first.jpg")), range(first ? 30 : 0, first ? 31 : 1));
            }
        }
    }
}

TEST(Fallowmere, GoesOnWhenThePictureSizeChanges)
{
    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 640, 360);
    const int decoder = CreateDecoder(window);
    StartRecord(decoder, path("sizes.mp4").c_str());
    inputRange(decoder, clip(), 0, 5);
    // The other quality stands for a camera that changes its resolution. The recording keeps the
    // size of its first picture and scales these to it, so all 15 end up in one file.
    inputRange(decoder, clip(VideoCodec::H264, Quality::High), 30, 35);
    inputRange(decoder, clip(), 60, 65);
    EXPECT_TRUE(waitUntil([&] { return screen.frameNumber(window) == 64; }));
    ReleaseDecoder(decoder);
    EXPECT_EQ(picturesIn(path("sizes.mp4")), (std::vector<int>{0, 1, 2, 3, 4, 30, 31, 32, 33, 34, 60, 61, 62, 63, 64}));
}

// The recorder encodes decoded pictures anew and does not copy the stream, so one file can go on
// across both changes of codec.
TEST(Fallowmere, GoesOnWhenTheCodecChanges)
{
    const int decoder = CreateDecoder(0);
    StartRecord(decoder, path("codecs.mp4").c_str());
    inputRange(decoder, clip(VideoCodec::H265), 0, 5);
    inputRange(decoder, clip(VideoCodec::H264), 30, 35);
    inputRange(decoder, clip(VideoCodec::H265), 60, 65);
    ReleaseDecoder(decoder);
    EXPECT_EQ(picturesIn(path("codecs.mp4")),
              (std::vector<int>{0, 1, 2, 3, 4, 30, 31, 32, 33, 34, 60, 61, 62, 63, 64}));
}

TEST(Fallowmere, RecordsInStepWithTheCamerasClockUntilThatIsSet)
{
    const int decoder = CreateDecoder(0);
    StartRecord(decoder, path("times.mp4").c_str());
    // The first picture lies at 0, whatever its time. Steps of 40 and 960 ms are kept: 40, 1000. A
    // repeated time, a step back, and a step of more than an hour each count as 1 ms: 1001, 1002,
    // 1043, 1044. Between and after them normal steps go on from there: 1002 + 40 = 1042 and 1044
    // + 70 = 1114.
    const uint64_t times[] = {90'000, 90'040, 91'000, 91'000, 1000, 1040, uint64_t(1) << 63, 0, 70};
    for (const uint64_t &time : times)
        input(decoder, clip().frames[&time - times].data, time, 1);
    ReleaseDecoder(decoder);
    EXPECT_EQ(outputOf("ffprobe -v error -show_entries packet=pts_time -of csv=p=0 " + path("times.mp4")),
              "0.000000\n0.040000\n1.000000\n1.001000\n1.002000\n1.042000\n1.043000\n1.044000\n1.114000\n");
}

TEST(Fallowmere, RefusesWhatItCannotDo)
{
    const int released = CreateDecoder(0);
    ReleaseDecoder(released);
    // Besides 0 and -1 this tries a number that is no longer valid and one that has not been
    // handed out yet. Both must give -1, whereas a valid decoder answers unusable arguments with
    // 0.
    for (const int decoder : {0, -1, released, released + 1}) {
        EXPECT_EQ(input(decoder, clip().frames[0].data, 0, 1), -1);
        EXPECT_EQ(StartRecord(decoder, "a"), -1);
        EXPECT_EQ(StopRecord(decoder), -1);
        EXPECT_EQ(CatchJpg(decoder, "a"), -1);
        EXPECT_EQ(ReleaseDecoder(decoder), -1);
    }

    const int decoder = CreateDecoder(0);
    EXPECT_EQ(StartRecord(decoder, nullptr), 0);
    EXPECT_EQ(CatchJpg(decoder, ""), 0);
    EXPECT_EQ(InputData(decoder, nullptr, 100), 0);
    EXPECT_EQ(input(decoder, "", 0, 1), 0);

    // A recording begins as soon as its folder exists.
    StartRecord(decoder, path("new/late.mp4").c_str());
    // Unlike the recording, a snapshot is tried only once: picture 0 uses up the request while the
    // folder is missing, so creating the folder later must not bring the file about.
    CatchJpg(decoder, path("new/lost.jpg").c_str());
    inputRange(decoder, clip(), 0, 3);
    std::filesystem::create_directory(path("new"));
    inputRange(decoder, clip(), 3, 6);
    ReleaseDecoder(decoder);
    // Picture 3 can open the file because the decoder has already seen 0 to 2 and the recorder
    // encodes the result afresh.
    EXPECT_EQ(picturesIn(path("new/late.mp4")), range(3, 6));
    EXPECT_FALSE(std::filesystem::exists(path("new/lost.jpg")));
}

TEST(Fallowmere, TracesRecordingsThatFail)
{
    setenv("DORVIK_LEGACY_TRACE", "1", 1);
    // The capture must last beyond ReleaseDecoder(), since the recorder traces its failure when it
    // is destroyed.
    const auto errorsOf = [](const std::string &file) {
        const int decoder = CreateDecoder(0);
        StartRecord(decoder, file.c_str());
        testing::internal::CaptureStderr();
        inputRange(decoder, clip(), 0, 30);
        ReleaseDecoder(decoder);
        return testing::internal::GetCapturedStderr();
    };
    EXPECT_THAT(errorsOf("/missing/a.mp4"), testing::HasSubstr("No picture could be recorded to '/missing/a.mp4'\n"));
    const std::string device = path("device.mp4");
    // Writing to /dev/full fails for lack of space. The path existed before the recording, so
    // cleaning up after the failure must leave the link alone.
    std::filesystem::create_symlink("/dev/full", device);
    errorsOf(device);
    EXPECT_TRUE(std::filesystem::is_symlink(device));
    // The limit leaves room to begin the file but not for 30 pictures, so this recording fails at
    // its end and gives the other message. It holds until the test ends.
    const footage::FileSizeLimit fullDisk(20'000);
    EXPECT_THAT(errorsOf(path("cut.mp4")),
                testing::HasSubstr("Could not finish the recording '" + path("cut.mp4") + "'\n"));
}

// Two threads send pictures while others start and stop recordings and request snapshots, all on
// one decoder. Their results are not checked, because a call may come before or after the release.
TEST(Fallowmere, MayBeReleasedWhileItsCallsAreUnderWay)
{
    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 320, 180);
    for (int round = 0; round < 10; ++round) {
        const int decoder = CreateDecoder(window);
        std::atomic<bool> isOver = false;
        const std::function<void(int)> calls[] = {
            [&](int i) { input(decoder, clip().frameAt(i).data, clip().timeOf(i), 1); },
            [&](int i) { input(decoder, clip().frameAt(i).data, clip().timeOf(i), 1); },
            [&](int) { StartRecord(decoder, path("a.mp4").c_str()), StopRecord(decoder); },
            [&](int) { CatchJpg(decoder, path("a.jpg").c_str()); },
        };
        std::vector<std::thread> threads;
        for (const auto &call : calls) {
            // 'call' refers to an entry of the array, so each thread keeps its own when the loop
            // moves on. The array outlives the threads, which are joined before the round ends.
            threads.emplace_back([&] {
                for (int i = 0; !isOver; ++i)
                    call(i);
            });
        }
        // The delay grows from 0 to 180 ms, so the release meets the threads at different stages,
        // from barely started to well under way.
        std::this_thread::sleep_for(std::chrono::milliseconds(20 * round));
        EXPECT_EQ(ReleaseDecoder(decoder), 0);
        // Set only after the release, so that the threads also go on calling with a number that is
        // no longer valid.
        isOver = true;
        for (std::thread &thread : threads)
            thread.join();
    }
}

TEST(Fallowmere, LeavesNothingBehind)
{
    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 320, 180);
    // The remainders by 2, 3 and 5 vary whether a recording or a snapshot is requested and whether
    // 0 to 4 pictures follow. With none, the requests are still pending at the release.
    const auto useOnce = [&](int round) {
        const int decoder = CreateDecoder(window);
        if (round % 2)
            StartRecord(decoder, path("a.mp4").c_str());
        if (round % 3)
            CatchJpg(decoder, path("a.jpg").c_str());
        inputRange(decoder, clip(), 0, round % 5);
        if (round == 4) { // the first picture on the screen loads the font, which stays
            EXPECT_TRUE(waitUntil([&] { return screen.frameNumber(window) >= 0; }));
        }
        ASSERT_EQ(ReleaseDecoder(decoder), 0);
    };
    // Thirty rounds go through every combination of the three remainders once, so whatever is
    // loaded on first use is there before the counts are taken.
    for (int round = 0; round < 30; ++round)
        useOnce(round);
    const long threads = testbed::threadCount(), descriptors = testbed::descriptorCount();
    const long memory = testbed::heapInUse();
    for (int round = 0; round < 200; ++round)
        useOnce(round);
    EXPECT_TRUE(testbed::threadCountFallsTo(threads));
    EXPECT_LE(testbed::descriptorCount(), descriptors);
    // The allowance is 5,000 bytes for each of the 200 rounds, so a picture lost in every round
    // would exceed it.
    EXPECT_LE(testbed::heapInUse(), memory + 1'000'000);
}
