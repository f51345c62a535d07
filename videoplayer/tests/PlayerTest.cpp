/*
 * Drives the player through its public interface and judges it from outside: by its status
 * reports, screenshots of its window, its recordings and the requests that the service has seen.
 * Streams come from the test service, from clips that ffmpeg makes on the spot, or from ffmpeg
 * acting as a server. Reports are counted over the whole test, so a test with several rounds waits
 * for the nth report of a status. Tests that count the frames of a player's recording first stop
 * the player and wait for JX_STATUS_STOPPED.
 */
#include "PlayerTest.h"

#include <Deployment/Deployment.h>
#include <Footage/Footage.h>
#include <Glimmet/IJxDownload.h>
#include <Testbed/ReservedPort.h>
#include <Testbed/SilentNames.h>
#include <Testbed/SoundServer.h>

#include <csignal>
#include <netinet/in.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <functional>
#include <optional>

using testbed::Fault;
using namespace std::chrono_literals;

namespace {

using Player = PlayerTest;

// The parameter says whether the camera's video is protected.
class Recording : public PlayerTest, public testing::WithParamInterface<bool>
{
protected:
    const char *const camera = GetParam() ? protectedCamera : plainCamera;
};

INSTANTIATE_TEST_SUITE_P(Player, Recording, testing::Bool(),
                         [](const auto &test) { return test.param ? "Protected" : "Plain"; });

// The parameter says whether the camera records sound.
class LiveView : public PlayerTest, public testing::WithParamInterface<bool>
{
protected:
    // A second player in a window of its own shows the newest picture, as a yardstick for the one
    // under test.
    LiveView() { other->BindWindow(int(otherWindow)); }

    // Compares the frame numbers read off both windows. They start again after framesPerLoop,
    // hence the modulo: with the newest at 5 and the shown one at framesPerLoop - 10, the distance
    // is 15 frames. Parts of a second are cut off. The result is -1 while either number cannot be
    // read, so callers that ask for a small distance must also ask for at least 0.
    int secondsBehind() const
    {
        using namespace footage;
        const int shown = screen.frameNumber(window), newest = screen.frameNumber(otherWindow);
        return shown < 0 || newest < 0 ? -1 : (newest - shown + framesPerLoop) % framesPerLoop / framesPerSecond;
    }

    const std::string camera = GetParam() ? plainCamera : "WW24013105";
    const uintptr_t otherWindow = screen.createWindow(700, 0, 640, 360);
    const std::unique_ptr<IJxPlayer> other{IJxPlayer::CreatePlayer()};
};

INSTANTIATE_TEST_SUITE_P(Player, LiveView, testing::Bool(),
                         [](const auto &test) { return test.param ? "WithSound" : "WithoutSound"; });

// The nine bytes of an FLV header and the four of the empty tag size behind it.
constexpr size_t flvHeaderSize = 13;

// A plain HTTP server that sends every client on to another URL.
class Redirector
{
public:
    explicit Redirector(const std::string &target)
    {
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(m_listener, reinterpret_cast<sockaddr *>(&address), size) | listen(m_listener, 5), 0);
        // The address asked for port 0, which lets the system choose. Only now is the number
        // known, and the URL can be put together.
        getsockname(m_listener, reinterpret_cast<sockaddr *>(&address), &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/camera.flv";
        m_thread = std::thread([this, response = "HTTP/1.1 302 Found\r\nLocation: " + target +
                                                 "\r\nContent-Length: 0\r\nConnection: close\r\n\r\n"] {
            // Serves one client after another until accept fails, which the destructor brings
            // about.
            for (int client; (client = accept(m_listener, nullptr, nullptr)) >= 0; close(client)) {
                char request[4096];
                // Counts only a client whose request was read and who was sent the whole response.
                requestCount += read(client, request, sizeof request) > 0 &&
                                write(client, response.data(), response.size()) == ssize_t(response.size());
            }
        });
    }
    ~Redirector()
    {
        // On Linux this wakes the thread out of accept. The descriptor is closed only after the
        // join, so that the thread cannot use a number that has been given away again.
        shutdown(m_listener, SHUT_RDWR);
        m_thread.join();
        close(m_listener);
    }

    std::string url;
    std::atomic<int> requestCount{0};

private:
    const int m_listener = socket(AF_INET, SOCK_STREAM, 0);
    std::thread m_thread;
};

// Gives a thread no processor time for a while.
void holdUpThread(const std::string &name, unsigned seconds)
{
    // Static, because a signal handler cannot capture anything.
    static std::atomic<unsigned> length;
    length = seconds;
    // The handler runs on the thread that gets the signal, and its sleep blocks that thread alone.
    std::signal(SIGUSR1, [](int) { sleep(length); });
    for (const auto &task : std::filesystem::directory_iterator("/proc/self/task")) {
        std::string found;
        // The kernel ends the name with a line break and keeps only 15 characters of it, so a
        // longer name would never match.
        if (os::readFile(task.path() / "comm", found) && found == name + '\n')
            syscall(SYS_tgkill, getpid(), std::stoi(task.path().filename()), SIGUSR1);
    }
}

// FFmpeg as a live server for one client.
class IndependentServer : public PlayerTest
{
protected:
    ~IndependentServer() override { stop(); }

    void stop()
    {
        // The player goes first: a server that has lost its client ends, and pclose waits for
        // that. The list is emptied by the exchange, so a second call, as from the destructor,
        // finds nothing to close.
        player->StopPlay();
        for (FILE *process : std::exchange(m_processes, {}))
            pclose(process);
    }

    void play(const std::string &input, const std::string &options = "-f flv", bool isPlayback = false)
    {
        m_port.emplace();
        m_url = "http://127.0.0.1:" + std::to_string(m_port->number()) + (isPlayback ? "/a.mp4" : "/a.flv");
        // With -re, ffmpeg sends at the speed of the time stamps, as a camera does. A recording is
        // sent as fast as the player takes it.
        serve(input, (isPlayback ? "" : "-re "), options);
        // Each attempt ends in one of these two reports. With one earlier PLAYING and two
        // failures, the second attempt waits until their sum is 1 + 2 + 2 = 5. Tests that count
        // failures later must allow for the attempts made before the server listened.
        const int earlier = count(JX_STATUS_PLAYING), failures = count(JX_STATUS_START_FAILED);
        for (int attempt = 1; count(JX_STATUS_PLAYING) == earlier; ++attempt) { // until the server listens
            std::this_thread::sleep_for(200ms);
            player->StopPlay();
            player->StartPlay(m_url.c_str(), isPlayback, false);
            ASSERT_TRUE(eventually([&] {
                return count(JX_STATUS_PLAYING) + count(JX_STATUS_START_FAILED) >= earlier + failures + attempt;
            }));
        }
    }

    // For the next client that opens the same URL.
    void serve(const std::string &input, const std::string &inputOptions, const std::string &options)
    {
        // The time limit ends a server that no client has come to, on which pclose would otherwise
        // wait. With -listen 1 it serves a single client.
        const std::string command = "timeout 50 ffmpeg -nostdin -v quiet " + inputOptions + "-i '" + input +
                                    "' -c copy " + options + " -listen 1 " + m_url;
        m_processes.push_back(popen(command.c_str(), "r"));
    }

private:
    std::optional<testbed::ReservedPort> m_port;
    std::string m_url;
    std::vector<FILE *> m_processes;
};

TEST_F(Player, PlaysAndRecordsPlainAndProtectedLiveStreamsWithSound)
{
    const std::string token = service.openSession();
    player->SetLogPath(file("").c_str());
    int round = 0;
    for (const char *camera : {plainCamera, protectedCamera}) {
        SCOPED_TRACE(camera);
        identify(camera, token);
        player->StartPlay(liveUrl(camera).c_str(), false, true);
        ASSERT_TRUE(reports(JX_STATUS_PLAYING, ++round));
        EXPECT_EQ(count(JX_STATUS_SOUND_ON), round);

        // The percent sign belongs to the name. FFmpeg could take it for the pattern of a numbered
        // series, so the name must reach the disk unchanged.
        const std::string video = file(camera + std::string(".mp4")), image = file(camera + std::string("%d.jpg"));
        player->StartRecord(video.c_str());
        player->Snapshot(image.c_str());
        ASSERT_TRUE(showsFrames(50));
        player->StopPlay();
        ASSERT_TRUE(reports(JX_STATUS_STOPPED, round));

        EXPECT_GT(footage::countVideoFrames(video), 0);
        EXPECT_EQ(outputOf("ffprobe -v error -show_entries stream=codec_name -of csv=p=0 " + video), "h264\naac\n");
        // ffprobe reads from standard input here, so that it does not take the name for a pattern
        // either.
        EXPECT_EQ(outputOf("ffprobe -v error -show_entries stream=width,height -of csv=p=0 - <" + image), "640,360\n");
        std::string sound;
        ASSERT_TRUE(os::readFile(file("sound.pcm"), sound));
        // Silence is all zeros in this format; one other byte proves that sound has been played.
        EXPECT_NE(sound.find_first_not_of('\0'), sound.npos);
    }
    // One fetch serves both rounds, the recording included.
    EXPECT_EQ(service.requests("iot/zeddon/raw").size(), 1u);
    const std::string log = outputOf("cat " + file("JxPlayer-Cold_store-*.log"));
    EXPECT_NE(log.find("Glimmet-V5.20"), log.npos);
    // The URLs played carry tokens, which must not end up in the log.
    EXPECT_EQ(log.find("token="), log.npos);
}

TEST_F(Player, PlaysLiveHls)
{
    const std::string url = service.url() + "/live/WW24011304.m3u8?token=" + service.openSession("live/WW24011304");
    player->StartPlay(url.c_str(), false, false);
    EXPECT_TRUE(showsFrames(100));
}

TEST_F(Player, FollowsAChangeOfTheStreamAndOfTheWindow)
{
    service.addFault("live/WW24011107.flv", {Fault::Resize});
    player->StartPlay(liveUrl(plainCamera).c_str(), false, false);
    ASSERT_TRUE(showsFrames(5));
    // An odd width and height, and another shape than the picture's.
    screen.resize(window, 801, 451);
    EXPECT_TRUE(showsFrames(75));
}

TEST_F(Player, ReportsAStallAndGoesOnAfterIt)
{
    service.addFault("live/WW24011107.flv", {Fault::Stall, 15000});
    player->StartPlay(liveUrl(plainCamera).c_str(), false, false);
    ASSERT_TRUE(reports(JX_STATUS_TIMEOUT));
    EXPECT_EQ(count(JX_STATUS_RECOVERED), 0);
    EXPECT_TRUE(showsFrames(10));
    EXPECT_EQ(count(JX_STATUS_TIMEOUT), 1);
    // The first frame shown after the stall reports the recovery and clears the flag, so there is
    // exactly one report.
    EXPECT_EQ(count(JX_STATUS_RECOVERED), 1);
}

TEST_F(Player, StopsWhileTheServerStallsInMidStream)
{
    service.addFault("live/WW24011107.flv", {Fault::Stall, 60000});
    player->StartPlay(liveUrl(plainCamera).c_str(), false, false);
    ASSERT_TRUE(reports(JX_STATUS_PLAYING));
    ASSERT_TRUE(reports(JX_STATUS_TIMEOUT)); // the read is blocked, and goes on waiting

    // No frame arrives between this start and the stop, so no file may be left behind.
    player->StartRecord(file("nothing.mp4").c_str());
    ASSERT_TRUE(reports(JX_STATUS_RECORDING));

    const auto start = std::chrono::steady_clock::now();
    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED));
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
    EXPECT_FALSE(std::filesystem::exists(file("nothing.mp4"))) << "a recording without a frame";
}

TEST_P(LiveView, CatchesUpAfterAStall)
{
    service.addFault("live/" + camera + ".flv", {Fault::Stall, 5000});
    player->StartPlay(liveUrl(camera).c_str(), false, false);
    ASSERT_TRUE(reports(JX_STATUS_PLAYING));
    other->StartPlay(liveUrl(camera).c_str(), false, false);
    // Makes sure that the player really is late; otherwise the next check would hold without any
    // catching up.
    ASSERT_TRUE(eventually([&] { return secondsBehind() == 3; }));
    // Without sound, only the length of the queue is limited.
    const int tolerated = GetParam() ? 0 : 1;
    EXPECT_TRUE(eventually([&] { return secondsBehind() >= 0 && secondsBehind() <= tolerated; }));
}

TEST_P(LiveView, SkipsWhatALateLineStillHolds)
{
    const std::string path = "live/" + camera + ".flv";
    service.addFault(path, {Fault::Late, 6000});
    player->StartPlay(liveUrl(camera).c_str(), false, false);
    ASSERT_TRUE(reports(JX_STATUS_PLAYING));
    const std::string video = file("late.mp4");
    player->StartRecord(video.c_str());
    const auto start = std::chrono::steady_clock::now();
    other->StartPlay(liveUrl(camera).c_str(), false, false);
    ASSERT_TRUE(reports(JX_STATUS_FELL_BEHIND));
    EXPECT_TRUE(eventually([&] { return secondsBehind() >= 0 && secondsBehind() <= 1; }));
    EXPECT_TRUE(showsFrames(30));
    const auto elapsed = std::chrono::steady_clock::now() - start;
    // One connection of the other player, and two of this one: the first, and the one it made
    // after falling behind.
    EXPECT_EQ(service.requests(path).size(), 3u);
    EXPECT_EQ(count(JX_STATUS_FELL_BEHIND), 1);

    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED));
    // Both connections begin with a key frame.
    constexpr int gopDuration = 1000 * footage::framesPerGop / footage::framesPerSecond;
    // The recording has to last as long as the time that passed, although pictures were skipped.
    // It may be longer by up to a group of pictures, as it starts at a key frame, and half a
    // second is margin.
    EXPECT_NEAR(footage::durationOf(video), elapsed / 1ms, gopDuration + 500) << "what was skipped is missing";
}

TEST_P(LiveView, CatchesUpWithLiveHlsAfterAnInterruption)
{
    // The value itself has no meaning, because the two clocks start at different points. It stays
    // the same while the video runs at normal speed, and grows by as much as the video falls back.
    const auto delay = [&] {
        return std::chrono::steady_clock::now().time_since_epoch() -
               std::chrono::milliseconds(player->GetCurrentTime());
    };
    const std::string path = "live/" + camera;
    player->StartPlay((service.url() + "/" + path + ".m3u8?token=" + service.openSession(path)).c_str(), false, false);
    ASSERT_TRUE(showsFrames(5));
    const auto usualDelay = delay();
    service.addFault(path + ".m3u8", {Fault::Slow, 14000});
    ASSERT_TRUE(eventually([&] { return delay() > usualDelay + 4s; }));
    // WatchDelay lets the player catch up until the delay is two seconds above the usual one. Half
    // a second is margin.
    EXPECT_TRUE(eventually([&] { return delay() < usualDelay + 2500ms; }));
    EXPECT_TRUE(showsFrames(100));
    EXPECT_LT(delay(), usualDelay + 2500ms);
}

TEST_F(Player, ReportsABrokenConnection)
{
    service.addFault("live/WW24011107.flv", {Fault::CutOff});
    player->StartPlay(liveUrl(plainCamera).c_str(), false, false);
    EXPECT_TRUE(reports(JX_STATUS_TIMEOUT));
}

TEST_P(Recording, PausesZoomsAndSpeedsUpAndReportsItsEndOnce)
{
    identify(camera, service.openSession());
    player->StartPlay(recordingUrl(camera).c_str(), true, true);
    ASSERT_TRUE(showsFrames(5));
    player->Pause();
    ASSERT_TRUE(reports(JX_STATUS_PAUSED));

    player->Zoom(2, 0, 0);
    // Enlarged to double size, the frame number no longer fits its place and cannot be read.
    EXPECT_TRUE(eventually([&] { return screen.frameNumber(window) < 0; }));
    const int position = player->GetCurrentTime();
    player->Zoom(0.9f, 0, 0);
    // While paused, the render thread serves the request from the last frame it has shown.
    player->Snapshot(file("paused.jpg").c_str());
    EXPECT_TRUE(eventually([&] { return std::filesystem::exists(file("paused.jpg")); }));
    EXPECT_TRUE(showsFrames(1));
    // At 15 frames a second one frame lasts 67 milliseconds, so the picture may have moved on by a
    // single frame at most.
    EXPECT_NEAR(player->GetCurrentTime(), position, 70);

    const auto start = std::chrono::steady_clock::now();
    player->SetPlaySpeed(4);
    player->Resume();
    ASSERT_TRUE(reports(JX_STATUS_ENDED));
    // The recording lasts ten seconds. At normal speed the rest would take longer than this limit,
    // at fourfold speed about 2.5 seconds.
    EXPECT_LT(std::chrono::steady_clock::now() - start, 7s);
    // Any speed other than 1 switches the sound off.
    EXPECT_FALSE(player->IsSoundOn());
    EXPECT_GT(player->GetCurrentTime(), 9000);
    EXPECT_EQ(count(JX_STATUS_ENDED), 1);
}

TEST_F(Player, FitsFilesOfOtherFormatsIntoTheWindow)
{
    int round = 0;
    // The cases are reordered frames, chroma halved in width only, ten-bit samples, and an odd
    // width and height.
    for (const std::string format :
         {"-vf scale=200:200,setsar=1 -bf 2 -pix_fmt yuv420p", "-vf scale=200:200,setsar=1 -pix_fmt yuv422p",
          "-vf scale=200:200,setsar=1 -pix_fmt yuv420p10le", "-vf scale=201:199,setsar=1 -pix_fmt yuv444p"}) {
        SCOPED_TRACE(format);
        const std::string clip = file("clip.mp4");
        ASSERT_EQ(outputOf("ffmpeg -nostdin -y -v error -f lavfi -i color=red:d=0.4 " + format + " " + clip), "");
        player->StartPlay(clip.c_str(), true, false);
        ASSERT_TRUE(reports(JX_STATUS_ENDED, ++round));
        const testbed::Screenshot shot = screen.capture(window);
        // The mask keeps the top three bits of each colour, so small coding errors do not matter.
        // A square picture fills the 360 pixels of height and spans 140 to 500 across: the middle
        // is red, and x = 100 lies in the black border.
        EXPECT_EQ(shot.at(320, 180) & 0xE0E0E0, 0xE00000u);
        EXPECT_EQ(shot.at(100, 180) & 0xFFFFFF, 0u);
        player->StopPlay();
    }
}

TEST_F(Player, ShowsPixelsThatAreNotSquareInTheirShape)
{
    const std::string clip = file("analogue.mp4"), image = file("analogue.jpg");
    // 704 pixels, each 12/11 as wide as high, look like 768. 768 to 576 is 4:3, which gives 480 by
    // 360 in this window, with borders of 80 pixels left and right.
    ASSERT_EQ(outputOf("ffmpeg -nostdin -v error -f lavfi -i color=red:s=704x576:d=0.4,setsar=12/11 " + clip), "");
    player->StartPlay(clip.c_str(), true, false);
    ASSERT_TRUE(reports(JX_STATUS_ENDED));
    const testbed::Screenshot shot = screen.capture(window);
    EXPECT_EQ(shot.at(84, 180) & 0xE0E0E0, 0xE00000u) << "480 of the window's 640 pixels";
    EXPECT_EQ(shot.at(76, 180) & 0xFFFFFF, 0u);
    player->Snapshot(image.c_str());
    ASSERT_TRUE(eventually([&] { return std::filesystem::exists(image); }));
    // A snapshot has the shape seen on the screen, not the 704 by 576 of the stored frame.
    EXPECT_EQ(outputOf("ffprobe -v error -show_entries stream=width,height -of csv=p=0 " + image), "480,360\n");
}

TEST_F(Player, TurnsARotatedClipClockwise)
{
    const std::string upright = file("upright.mp4"), clip = file("rotated.mp4");
    // ffmpeg's plain colour source is 320 pixels wide, so the box paints the left half blue.
    // Turned clockwise, the left side comes to lie on top.
    ASSERT_EQ(outputOf("ffmpeg -nostdin -v error -f lavfi -i color=red:d=0.2,drawbox=w=160:c=blue:t=fill " + upright +
                       " && ffmpeg -nostdin -v error -i " + upright + " -c copy -metadata:s:v rotate=270 " + clip),
              "");
    // Checks the clip itself: without the rotation in the file, the test would say nothing about
    // the player.
    ASSERT_EQ(outputOf("ffprobe -v error -show_entries stream_side_data=rotation -of default=nw=1 " + clip),
              "rotation=-90\n");
    player->StartPlay(clip.c_str(), true, false);
    ASSERT_TRUE(reports(JX_STATUS_ENDED));
    const testbed::Screenshot shot = screen.capture(window);
    EXPECT_EQ(shot.at(320, 40) & 0xE0E0E0, 0x0000E0u);
    EXPECT_EQ(shot.at(320, 320) & 0xE0E0E0, 0xE00000u);

    const std::string image = file("turned.jpg");
    player->Snapshot(image.c_str());
    ASSERT_TRUE(eventually([&] { return std::filesystem::exists(image); }));
    // The 320 by 240 picture becomes 240 by 320 when turned, and 270 by 360 when fitted to the
    // window's height.
    EXPECT_EQ(outputOf("ffprobe -v error -show_entries stream=width,height -of csv=p=0 " + image), "270,360\n");
    // Averages the snapshot down to one pixel above another, three bytes each. Byte 2 is the blue
    // of the upper one, byte 3 the red of the lower one.
    const std::string pixels =
        outputOf("ffmpeg -nostdin -v error -i " + image + " -vf scale=1:2:flags=area -pix_fmt rgb24 -f rawvideo -");
    ASSERT_EQ(pixels.size(), 6u);
    EXPECT_GT(uint8_t(pixels[2]), 200) << "blue above";
    EXPECT_GT(uint8_t(pixels[3]), 200) << "red below";
}

TEST_F(Player, MovesAZoomedPictureUpToItsEdge)
{
    const std::string clip = file("halves.mp4");
    ASSERT_EQ(
        outputOf("ffmpeg -nostdin -v error -f lavfi -i color=red:s=640x360:d=0.2,drawbox=w=320:c=blue:t=fill " + clip),
        "");
    player->StartPlay(clip.c_str(), true, false);
    ASSERT_TRUE(reports(JX_STATUS_ENDED));
    // Looks for blue ten pixels left of the edge and red ten pixels right of it. At 640 there is
    // nothing to the right, as the window ends there.
    const auto showsBlueUpTo = [&](int edge) {
        return eventually([&] {
            const testbed::Screenshot shot = screen.capture(window);
            return (shot.at(edge - 10, 180) & 0xE0E0E0) == 0x0000E0 &&
                   (edge == 640 || (shot.at(edge + 10, 180) & 0xE0E0E0) == 0xE00000);
        });
    };
    player->Zoom(2, 0, 0);
    // Zoomed about its centre, the picture still has its colour edge at 320; dragging by 100 moves
    // it to 420.
    player->Drag(0, 0, 100, 0);
    EXPECT_TRUE(showsBlueUpTo(420));
    // The picture is now 1280 wide, and its left edge must not come into the window. So the blue
    // half, 640 wide, just fills it, however far the drag goes.
    player->Drag(0, 0, 1000, 1000);
    EXPECT_TRUE(showsBlueUpTo(640));
    // Back at its first size the picture fits exactly, and nothing of the drag may remain.
    player->Zoom(0.5f, 0, 0);
    EXPECT_TRUE(showsBlueUpTo(320));
}

TEST_F(Player, TellsWhyThereIsNoSound)
{
    player->UnmuteSound();
    EXPECT_TRUE(reports(JX_STATUS_NOT_RUNNING));

    const std::string silent = file("silent.mp4");
    ASSERT_EQ(outputOf("ffmpeg -nostdin -v error -f lavfi -i color=red:d=0.2 " + silent), "");
    player->StartPlay(silent.c_str(), true, false);
    player->UnmuteSound();
    EXPECT_TRUE(reports(JX_STATUS_NO_AUDIO));
    player->StopPlay();

    // SDL has no driver of this name, so opening the device fails. The picture must go on without
    // it.
    setenv("SDL_AUDIODRIVER", "none", 1);
    player->StartPlay(liveUrl(plainCamera).c_str(), false, true);
    EXPECT_TRUE(reports(JX_STATUS_SOUND_FAILED));
    EXPECT_TRUE(showsFrames(3));
    // This driver writes the sound to a file and needs no device.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    player->UnmuteSound();
    EXPECT_TRUE(reports(JX_STATUS_SOUND_ON));
}

TEST_F(Player, IsHeardAfterTheCamerasSoundWasSwitchedOnDuringALiveView)
{
    // The live clip starts with a part without sound, and its header says so. The other clip has
    // sound from its start.
    const std::string next = joinedClip("next.flv", {""}), live = joinedClip("live.flv", {"-an", ""}, flvHeaderSize);
    player->StartPlay(live.c_str(), false, false);
    ASSERT_TRUE(reports(JX_STATUS_PLAYING));
    // The player keeps reading the file it has open; only when it opens the path again does it get
    // the clip with sound.
    ASSERT_EQ(rename(next.c_str(), live.c_str()), 0);
    // Asks again at each attempt, because sound can be offered only after the second part has been
    // reached.
    EXPECT_TRUE(eventually([&] { return player->UnmuteSound(), count(JX_STATUS_SOUND_ON) > 0; }));
    ASSERT_TRUE(reports(JX_STATUS_PLAYING, 2));
    std::this_thread::sleep_for(1s);
    EXPECT_EQ(count(JX_STATUS_PLAYING), 2) << "started again once, however often the sound was asked for";
}

TEST_F(Player, ARecordingOutlastsARequestForLateSound)
{
    const std::string live = joinedClip("live.flv", {"-an", "-output_ts_offset 4"}, flvHeaderSize);
    player->StartPlay(live.c_str(), false, false);
    // Sound begins at four seconds, so here the player has met it although the header did not
    // announce it.
    ASSERT_TRUE(eventually([&] { return player->GetCurrentTime() > 4500; }));
    player->UnmuteSound();
    player->StartRecord(file("a.mp4").c_str());
    ASSERT_TRUE(reports(JX_STATUS_RECORDING));
    // Had the request for sound restarted the stream, the first recording would be over and this
    // one accepted.
    player->StartRecord(file("b.mp4").c_str());
    EXPECT_TRUE(reports(JX_STATUS_RECORDING_FAILED)) << "the first one has not ended";
}

TEST_F(Player, PlaysOnWhenTheSoundServerHangs)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";
    std::string url = recordingUrl(plainCamera);
    // A recording of ten seconds would end before the 15 seconds of pictures that the test asks
    // for.
    player->StartPlay(url.replace(url.find("seconds=10"), 10, "seconds=60").c_str(), true, true);
    ASSERT_TRUE(reports(JX_STATUS_SOUND_ON));
    ASSERT_TRUE(showsFrames(20));
    // The render thread asks once a second whether the sound device is stalled, and then has the
    // sound given up, before its full queue holds up the pictures.
    server.hang();
    EXPECT_TRUE(showsFrames(15 * footage::framesPerSecond)) << "more than the player buffers";
    EXPECT_FALSE(player->IsSoundOn());
}

TEST_F(Player, HasItsSoundBackAfterEachChangeOfSpeed)
{
    player->StartPlay(recordingUrl(plainCamera).c_str(), true, false);
    player->SetPlaySpeed(2);
    player->SetPlaySpeed(1);
    player->UnmuteSound();
    player->SetPlaySpeed(2);
    player->SetPlaySpeed(1);
    // Playback started without sound, so the first return to speed 1 leaves it off. UnmuteSound
    // gives the first report, and the second return, which finds that sound was on, gives the
    // other.
    EXPECT_TRUE(reports(JX_STATUS_SOUND_ON, 2));
}

// As when an alarm's clip opens beside a live view with sound.
TEST_F(Player, SoundsBesideAnotherPlayer)
{
    const std::unique_ptr<IJxPlayer> other(IJxPlayer::CreatePlayer());
    other->BindWindow(int(screen.createWindow(700, 0, 160, 90)));
    other->StartPlay(liveUrl(plainCamera).c_str(), false, true);
    ASSERT_TRUE(eventually([&] { return other->IsSoundOn(); }));
    player->StartPlay(liveUrl(plainCamera).c_str(), false, true);
    EXPECT_TRUE(reports(JX_STATUS_SOUND_ON));
    EXPECT_TRUE(other->IsSoundOn());
}

// Without its key, the size of a protected stream is unknown.
TEST_F(Player, RestartsALiveStreamThatHasNoSoundFormat)
{
    player->StartPlay(liveUrl(protectedCamera).c_str(), false, false);
    ASSERT_TRUE(reports(JX_STATUS_RETRY));
    player->UnmuteSound();
    EXPECT_TRUE(reports(JX_STATUS_RETRY, 2));
}

TEST_F(IndependentServer, IsPlayed)
{
    play(recordingUrl(plainCamera));
    EXPECT_TRUE(showsFrames(10));
}

// As on a computer that is too slow for its wall of videos. The stream gets a new header meanwhile.
TEST_F(IndependentServer, IsFollowedWithoutWhatCannotBeDecodedInTime)
{
    // Eight parts that start four seconds apart. The size changes at second 8, while the render
    // thread is held up.
    std::vector<std::string> parts;
    for (int start = 0; start < 32; start += 4)
        parts.push_back((start < 8 ? "-output_ts_offset " : "-s 128x96 -output_ts_offset ") + std::to_string(start));
    play(joinedClip("sizes.flv", parts, flvHeaderSize));
    player->StartRecord(file("a.mp4").c_str());
    ASSERT_TRUE(reports(JX_STATUS_RECORDING));

    const auto start = std::chrono::steady_clock::now();
    holdUpThread("player render", 15);
    const int position = player->GetCurrentTime();
    ASSERT_TRUE(eventually([&] { return player->GetCurrentTime() > position + 1000; }));
    const auto passed = std::chrono::steady_clock::now() - start;
    // Proves that the render thread really stood still; the rest would otherwise show nothing.
    EXPECT_GT(passed, 14s);
    // The time passed less the progress of the picture is what the player has fallen back. If 16
    // seconds pass and the picture moves on by 9, that is 7. Without skipping it would be about as
    // long as the hold-up.
    EXPECT_LT(passed - std::chrono::milliseconds(player->GetCurrentTime() - position), 8s);
    EXPECT_TRUE(eventually([&] { return (screen.capture(window).at(625, 180) & 0xE0E0E0) == 0xE0E0E0; }))
        << "the white bar at the edge";

    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED));
    // The recording goes on in a_1.mp4 once the new size begins.
    for (const char *name : {"a.mp4", "a_1.mp4"}) {
        const int frames = footage::countVideoFrames(file(name));
        EXPECT_GE(frames, 100) << name;
        // At 25 frames a second each lasts 40 milliseconds, so the recording has no hole where the
        // view skipped.
        EXPECT_NEAR(footage::durationInHeaderOf(file(name)), frames * 40, 500) << name;
    }
}

// What has come while the stream was opened stays queued, and counts for five seconds here.
TEST_F(IndependentServer, ShowsEveryPictureOfALiveStreamThatNamesAWrongFrameRate)
{
    player->SetLogPath(file("").c_str());
    const std::string clip = file("rate.flv");
    // 300 pictures made at 5 a second get a fifth of their times and so fill 12 seconds, 25 a
    // second. The file still names the rate of 5.
    ASSERT_EQ(outputOf("ffmpeg -nostdin -v error -f lavfi -i testsrc=s=64x48:d=60:r=5 -f lavfi -i sine=r=16000:d=12 "
                       "-c:v libx264 -bf 0 -g 25 -bsf:v setts=ts=TS/5 -c:a aac -b:a 24k " +
                       clip),
              "");
    play(clip);
    const int position = player->GetCurrentTime();
    ASSERT_TRUE(eventually([&] { return player->GetCurrentTime() > position + 6000; }));
    const int earlierStops = count(JX_STATUS_STOPPED); // before the server listened
    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED, earlierStops + 1));
    const std::string shown = outputOf("sed -n 's/.*frames_shown_://p' " + file("*.log") + " | tail -n 1");
    // Six seconds at 25 pictures a second are the 150 that could be shown.
    EXPECT_GT(std::atoi(shown.c_str()), 100) << "of 150";
}

// It names 100 pictures a second and sends 25. Without sound, only the queue tells how late the picture is.
TEST_F(IndependentServer, CatchesUpWithASilentStreamThatNamesAWrongFrameRate)
{
    player->SetLogPath(file("").c_str());
    const std::string clip = file("rate.flv");
    // 1200 pictures made for 12 seconds are stretched over 48.
    ASSERT_EQ(outputOf("ffmpeg -nostdin -v error -f lavfi -i testsrc=s=64x48:d=12:r=100 -c:v libx264 -bf 0 -g 25 "
                       "-bsf:v setts=ts=TS*4 " +
                       clip),
              "");
    play(clip);
    // Three seconds at 25 pictures a second leave about 75 waiting, more than the limit checked
    // below.
    holdUpThread("player render", 3);
    const int position = player->GetCurrentTime();
    ASSERT_TRUE(eventually([&] { return player->GetCurrentTime() > position + 12000; }));
    const int earlierStops = count(JX_STATUS_STOPPED); // before the server listened
    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED, earlierStops + 1));
    // The render thread logs the number of queued packets about every five seconds; the last of
    // these lines counts.
    const std::string queued =
        outputOf("sed -n 's/.*视频缓冲帧数:\\([0-9]*\\).*/\\1/p' " + file("*.log") + " | tail -n 1");
    EXPECT_LT(std::atoi(queued.c_str()), 40) << "the threshold is 30";
}

// The camera's clock seems to run at half its speed. The new stream begins with the sound, the first one with the
// picture.
TEST_F(IndependentServer, MayChangeTheOrderOfItsStreamsWhenALateViewConnectsAgain)
{
    const auto clip = [](const std::string &colour) {
        const std::string path = file(colour + ".mkv");
        EXPECT_EQ(outputOf("ffmpeg -nostdin -y -v error -f lavfi -i color=" + colour +
                           ":s=64x48:d=40 -f lavfi -i sine=r=16000:d=40 -c:v libx264 -bf 0 -g 25 -c:a aac " + path),
                  "");
        return path;
    };
    const std::string white = clip("white");
    // Halved time stamps let the video advance by one second in two, so the view falls ever
    // further behind the clock.
    play(clip("black"), "-bsf:v setts=ts=TS/2 -bsf:a setts=ts=TS/2 -f flv");
    const int failures = count(JX_STATUS_START_FAILED); // before the server listened
    // Waits at the same URL for the next connection. It may start only after the first server has
    // got its client, or the player could meet it too early.
    serve(white, "-re ", "-map 0:a -map 0:v -f flv");
    ASSERT_TRUE(reports(JX_STATUS_FELL_BEHIND));
    // White has a high blue value and black has none, so this shows that the picture comes from
    // the second server.
    EXPECT_TRUE(eventually([&] { return (screen.capture(window).at(320, 180) & 0xFF) > 200; }));
    EXPECT_EQ(count(JX_STATUS_START_FAILED), failures);
}

// A server without ranges sends all pictures of a fragment in front of their sound, or behind it.
TEST_F(IndependentServer, PlaysLongFragmentsAtTheirSpeed)
{
    for (const std::string order : {"-map 0 -map 1", "-map 1 -map 0"}) {
        SCOPED_TRACE(order);
        const std::string clip = file("long.mp4");
        // A key frame every 250 pictures, and none at a change of scene, makes groups of ten
        // seconds at 25 a second. As a fragment is cut at each key frame, it is that long too.
        ASSERT_EQ(outputOf("ffmpeg -nostdin -y -v error -f lavfi -i testsrc=s=64x48:d=30 -f lavfi -i sine=r=16000:d=30 "
                           "-c:v libx264 -bf 0 -g 250 -keyint_min 250 -sc_threshold 0 -c:a aac -b:a 24k " +
                           order + " " + clip),
                  "");
        play(clip, "-map 0 -f mp4 -movflags frag_keyframe+empty_moov", true);
        const int start = player->GetCurrentTime();
        const auto startTime = std::chrono::steady_clock::now();
        int position = start;
        auto moveTime = startTime, now = startTime;
        std::chrono::nanoseconds longestStop{0};
        ASSERT_TRUE(eventually([&] {
            now = std::chrono::steady_clock::now();
            if (std::exchange(position, player->GetCurrentTime()) != position)
                moveTime = now;
            longestStop = std::max(longestStop, now - moveTime);
            return position > start + 16000;
        }));
        // 16 seconds of video cross at least one border between fragments. They may take three
        // seconds longer than that in all, and the picture may not stand still for two.
        EXPECT_LT(now - startTime, 19s);
        EXPECT_LT(longestStop, 2s);
        stop();
    }
}

TEST_F(Player, ReportsAWrongOrMissingKey)
{
    int round = 0;
    // First the key of another camera than the one played, then no key at all.
    for (const bool hasKey : {true, false}) {
        player->SetUserInfoAndDevInfo("1", plainCamera, "name", "computer", service.openSession().c_str(), hasKey);
        for (const bool isPlayback : {true, false}) {
            SCOPED_TRACE(testing::Message() << "key " << hasKey << ", playback " << isPlayback);
            const std::string url = isPlayback ? recordingUrl(protectedCamera) : liveUrl(protectedCamera);
            player->StartPlay(url.c_str(), isPlayback, false);
            ++round;
            // Each start ends in exactly one of the two reports, so their sum follows the rounds.
            ASSERT_TRUE(eventually([&] { return count(JX_STATUS_START_FAILED) + count(JX_STATUS_RETRY) == round; }));
            player->StopPlay();
        }
    }
    EXPECT_EQ(count(JX_STATUS_PLAYING) + count(JX_STATUS_ENDED), 0);
}

// As after a camera has got a new key.
TEST_F(Player, FetchesTheKeyAgainWhenItDidNotFit)
{
    for (int starts = 1; starts <= 3; ++starts) {
        if (starts != 2) // which goes on with the camera of the first
            player->SetUserInfoAndDevInfo("1", plainCamera, "name", "computer", service.openSession().c_str(), true);
        player->StartPlay(recordingUrl(protectedCamera).c_str(), true, false);
        ASSERT_TRUE(reports(JX_STATUS_START_FAILED, starts));
        player->StopPlay();
        // A key that did not fit is not kept: the second start fetches it again although no camera
        // was set anew, which gives one, two and three requests.
        EXPECT_EQ(service.requests("iot/zeddon/raw").size(), starts);
    }
}

// As when somebody else turns the encryption on. The next start fetches the key.
TEST_F(IndependentServer, ReportsALiveStreamThatBecomesProtected)
{
    const std::string plain = file("plain.ts"), encrypted = file("protected.ts");
    for (const auto &[camera, piece, target] : {std::tuple{plainCamera, "/1700000000.ts?seconds=4", plain},
                                                {protectedCamera, "/1700000004.ts?seconds=60", encrypted}}) {
        const std::string token = service.openSession(std::string("live/") + camera);
        outputOf("ffmpeg -nostdin -v quiet -i '" + service.url() + "/pieces/" + camera + piece + "&token=" + token +
                 "' -an -c copy " + target);
    }
    // FFmpeg reads the two transport streams as one, so the protection begins after four seconds,
    // in the middle of a connection.
    play("concat:" + plain + "|" + encrypted);
    EXPECT_TRUE(reports(JX_STATUS_TIMEOUT));
}

TEST_F(Player, StopsPromptlyFromEveryState)
{
    // Each state has its threads wait at another place: for room in a queue, for the end of the
    // pause, or for nothing more to come.
    const std::pair<const char *, std::function<bool()>> states[] = {
        {"playing with full queues", [&] { return showsFrames(3); }},
        {"paused", [&] { return player->Pause(), reports(JX_STATUS_PAUSED); }},
        {"ended", [&] { return player->SetPlaySpeed(4), reports(JX_STATUS_ENDED); }}};
    int round = 0;
    for (const auto &[name, enter] : states) {
        SCOPED_TRACE(name);
        player->StartPlay(recordingUrl(plainCamera).c_str(), true, false);
        ASSERT_TRUE(reports(JX_STATUS_PLAYING, ++round));
        ASSERT_TRUE(enter());

        const auto start = std::chrono::steady_clock::now();
        player->StopPlay();
        ASSERT_TRUE(reports(JX_STATUS_STOPPED, round));
        EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
    }
}

TEST_F(Player, RecordsSoundAndReorderedFramesAtTheirTimes)
{
    // Gives the seconds by which the last sound packet starts after the last picture, negative if
    // it starts before. Reordered pictures are not stored by time, so awk keeps the highest time
    // of each kind instead of the last one listed.
    const auto endOfSoundAfterVideo = [](const std::string &path) {
        return std::stod(outputOf("ffprobe -v error -show_entries packet=codec_type,pts_time -of csv=p=0 " + path +
                                  " | awk -F, '$2 > end[$1] { end[$1] = $2 } END { print end[\"audio\"] - "
                                  "end[\"video\"] }'"));
    };
    // In a transport stream, the sound comes some tenths of a second behind the frames, and in another format than
    // MP4's. Some cameras announce sound long before they send any.
    int round = 0;
    // The first clip has sound from the start, the second only in its last four seconds.
    for (const auto &[name, soundStart] : {std::pair{"reordered.ts", 0}, {"late.flv", 20}}) {
        SCOPED_TRACE(name);
        const std::string clip = file(name), video = clip + ".mp4", start = std::to_string(soundStart);
        ASSERT_EQ(outputOf("ffmpeg -nostdin -v error -f lavfi -i testsrc=s=64x48:d=24 -itsoffset " + start +
                           " -f lavfi -i sine=r=16000:d=" + std::to_string(24 - soundStart) +
                           " -c:v libx264 -bf 2 -g 25 -c:a aac -b:a 24k " + clip),
                  "");
        playAndRecord(clip, video);
        ASSERT_TRUE(reports(JX_STATUS_ENDED, ++round));
        player->StopPlay();
        ASSERT_TRUE(reports(JX_STATUS_STOPPED, round));

        EXPECT_EQ(count(JX_STATUS_RECORDING_FAILED), 0);
        const int frames = footage::countVideoFrames(video);
        EXPECT_GT(frames, 0);
        // A recording begins at a key frame, one in 25 pictures, and runs to the end of the clip.
        // Any other count means that pictures were lost.
        EXPECT_EQ(frames % 25, 0) << "whole groups of pictures";
        EXPECT_NEAR(footage::durationInHeaderOf(video), frames * 40, 200);
        // Sound and picture must end as far apart as in the clip, to a hundredth of a second.
        EXPECT_NEAR(endOfSoundAfterVideo(video), endOfSoundAfterVideo(clip), 0.01);
    }
}

// The player reads some seconds ahead of the picture, and near the end all that is left.
TEST_F(Player, RecordsFromTheLastKeyFrameThatWasShown)
{
    constexpr int length = 20;
    std::string url = recordingUrl(plainCamera);
    url.replace(url.find("seconds=10"), 10, "seconds=" + std::to_string(length));
    int round = 0;
    for (const int keyFrameTime : {4, 16}) {
        SCOPED_TRACE(keyFrameTime);
        const std::string video = file(std::to_string(keyFrameTime) + ".mp4");
        // The time is relative to the key frame: for the one at 4 seconds, -1500 means 2.5 seconds
        // and 200 means 4.2.
        const auto playUntil = [&](int time) {
            return eventually([&] { return player->GetCurrentTime() > keyFrameTime * 1000 + time; });
        };
        player->StartPlay(url.c_str(), true, false);
        ASSERT_TRUE(reports(JX_STATUS_PLAYING, ++round));
        player->SetPlaySpeed(4);
        ASSERT_TRUE(playUntil(-1500));
        // Back to normal speed before the key frame; at fourfold speed the recording could start
        // well behind it.
        player->SetPlaySpeed(1);
        ASSERT_TRUE(playUntil(200));
        player->StartRecord(video.c_str());
        ASSERT_TRUE(reports(JX_STATUS_RECORDING, round));
        player->SetPlaySpeed(4);
        ASSERT_TRUE(reports(JX_STATUS_ENDED, round));

        player->StopRecord();
        player->StartRecord(file("nothing.mp4").c_str());
        EXPECT_TRUE(reports(JX_STATUS_RECORDING_FAILED, round)) << "there is nothing left";
        player->StopPlay();
        ASSERT_TRUE(reports(JX_STATUS_STOPPED, round));
        // From the key frame to the end at 15 frames a second: 16 seconds give 240, and 4 seconds
        // give 60. Starting at what had been read instead of shown would give fewer.
        EXPECT_EQ(footage::countVideoFrames(video), (length - keyFrameTime) * footage::framesPerSecond);
    }
}

TEST_F(Player, RecordsOnWhenTheCamerasClockIsSetBack)
{
    const std::string clip = clipWithClockSetBack("clock.flv", flvHeaderSize), video = file("clock.mp4");
    playAndRecord(clip, video);
    ASSERT_TRUE(reports(JX_STATUS_ENDED));
    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED));
    EXPECT_GT(footage::countVideoFrames(video), 125);
}

// Some cameras store a file for each minute.
TEST_F(Player, GoesOnWithTheNextFileOfARecording)
{
    const auto clip = [](const std::string &name, const std::string &options) {
        EXPECT_EQ(outputOf("ffmpeg -nostdin -v error -f lavfi -i testsrc=s=64x48:d=8 -f lavfi -i sine=r=16000:d=8 "
                           "-c:v libx264 -bf 2 -g 25 -c:a aac -b:a 24k " +
                           options + " " + file(name)),
                  "");
        return file(name);
    };
    // The two files count time in different units, so their times cannot simply be copied into one
    // recording.
    const std::string first = clip("first.mp4", "-video_track_timescale 90000"), second = clip("second.mp4", ""),
                      silent = clip("silent.mp4", "-an"), video = file("joined.mp4");
    playAndRecord(first, video);
    // The second argument is the position, in milliseconds, at which the next file starts.
    player->SetNext(second.c_str(), 60'000);
    ASSERT_TRUE(reports(JX_STATUS_NEXT));
    player->SetNext(silent.c_str(), 120'000); // the sound device has been opened
    ASSERT_TRUE(reports(JX_STATUS_ENDED));
    // The second file starts at 60 seconds and lasts 8, so its last picture falls into second 67.
    // The silent file would have led past 120.
    EXPECT_EQ(player->GetCurrentTime() / 1000, 67) << "of the second file";
    EXPECT_EQ(count(JX_STATUS_NEXT), 1);

    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED));
    // Two files of 8 seconds at 25 pictures a second.
    EXPECT_EQ(footage::countVideoFrames(video), 400);
    EXPECT_NEAR(footage::durationInHeaderOf(video), 16000, 200);
}

TEST_F(Player, RecordsWithoutSoundThatTheFormatDoesNotTake)
{
    const std::string sound = "-c:a pcm_alaw -ar 8000 -output_ts_offset ", video = file("g711.mp4");
    // MP4 has no place for this sound, so the recording has to consist of the picture alone and
    // still succeed.
    playAndRecord(joinedClip("g711.flv", {sound + "0", sound + "4", sound + "8"}, flvHeaderSize), video);
    ASSERT_TRUE(reports(JX_STATUS_ENDED));
    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED));
    EXPECT_EQ(count(JX_STATUS_RECORDING_FAILED), 0);
    EXPECT_GE(footage::countVideoFrames(video), 50);

    // Here it is the picture that the format does not take. Nothing is left to record, so the
    // recording fails and leaves no file.
    player->StartPlay(joinedClip("old.flv", {"-c:v flv"}).c_str(), true, false);
    player->StartRecord(file("old.mp4").c_str());
    EXPECT_TRUE(reports(JX_STATUS_RECORDING_FAILED));
    EXPECT_FALSE(std::filesystem::exists(file("old.mp4")));
}

// As when somebody chooses another quality: the stream goes on with a new header.
TEST_F(Player, RecordsIntoANewFileWhenTheSizeOfThePictureChanges)
{
    std::vector<std::string> parts;
    // Three parts in the first size, from 0 to 8 seconds, and three in 128x96, from 12 to 20.
    for (int start = 0; start < 24; start += 4)
        parts.push_back((start < 12 ? "-output_ts_offset " : "-s 128x96 -output_ts_offset ") + std::to_string(start));
    playAndRecord(joinedClip("sizes.flv", parts, flvHeaderSize), file("a.mp4"));
    // The second file shows that the larger size has begun. The recording started below therefore
    // holds that size alone, though headers go on coming with each part.
    ASSERT_TRUE(eventually([&] { return std::filesystem::exists(file("a_1.mp4")); }));
    player->StopRecord();
    player->StartRecord(file("b.mp4").c_str());
    ASSERT_TRUE(reports(JX_STATUS_ENDED));
    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED));
    for (const auto &[name, size] : {std::pair{"a.mp4", "64,48\n"}, {"b.mp4", "128,96\n"}}) {
        EXPECT_GE(footage::countVideoFrames(file(name)), 50) << name;
        EXPECT_EQ(
            outputOf("ffprobe -v error -select_streams v -show_entries stream=width,height -of csv=p=0 " + file(name)),
            size);
    }
    EXPECT_FALSE(std::filesystem::exists(file("b_1.mp4"))) << "the same header again";
}

TEST_F(Player, StopsWhileTheServerOrTheKeyServerIsSilent)
{
    int round = 0;
    for (const std::string path : {"live/WW24014004.flv", "iot/zeddon/raw"}) {
        service.addFault(path, {Fault::Slow, 60000});
        // A new user for each round, so that no key from the round before can be used.
        player->SetUserInfoAndDevInfo(std::to_string(round).c_str(), protectedCamera, "name", "computer", "token", 1);
        player->StartPlay(liveUrl(protectedCamera).c_str(), false, false);
        ASSERT_TRUE(eventually([&] { return int(service.requests("live/WW24014004.flv").size()) > round; }));
        // No wait in the first round, 1.5 seconds in the second.
        std::this_thread::sleep_for(1500ms * round); // until the player has begun to wait for the key

        const auto start = std::chrono::steady_clock::now();
        player->StopPlay();
        ASSERT_TRUE(reports(JX_STATUS_STOPPED, ++round));
        EXPECT_LT(std::chrono::steady_clock::now() - start, 1s) << path;
    }
    EXPECT_EQ(count(JX_STATUS_PLAYING) + count(JX_STATUS_START_FAILED), 0);
}

TEST_F(Player, StopsWhileNoNameServerResponds)
{
    player->StartPlay("https://camera.silent/live.flv", false, false);
    std::this_thread::sleep_for(500ms); // it reports nothing before the stream is open
    const auto start = std::chrono::steady_clock::now();
    player->StopPlay();
    ASSERT_TRUE(reports(JX_STATUS_STOPPED));
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
}

TEST_F(Player, FollowsARedirect)
{
    const Redirector redirector(liveUrl(plainCamera));
    player->StartPlay(redirector.url.c_str(), false, false);
    EXPECT_TRUE(showsFrames(3));
}

TEST_F(Player, RefusesAServerThatItCannotVerifyAlsoBehindARedirect)
{
    // Without this file the player has no reason to accept the certificate of the test service.
    std::filesystem::remove(deployment::extraCertificateFile());
    const Redirector redirector(liveUrl(plainCamera));
    int round = 0;
    for (const std::string &url : {liveUrl(plainCamera), redirector.url}) {
        player->StartPlay(url.c_str(), false, false);
        EXPECT_TRUE(reports(JX_STATUS_START_FAILED, ++round));
        player->StopPlay();
        ASSERT_TRUE(reports(JX_STATUS_STOPPED, round));
    }
    EXPECT_GT(redirector.requestCount, 0);
    // The redirect was followed, but the connection ended before a request, with its token, was
    // sent.
    EXPECT_TRUE(service.requests("live/WW24011107.flv").empty());
}

TEST_F(Player, PlaysTheLastOfManyQuickStarts)
{
    EXPECT_EQ(player->StartPlay("abcd", false, false), 0);
    // Stops and starts without waiting for any report. Only the last URL exists, so a late failure
    // of an earlier start must not end it.
    for (int i = 0; i < 300; ++i) {
        player->StopPlay();
        player->StartPlay(i < 299 ? "/no/such/file" : liveUrl(plainCamera).c_str(), false, false);
    }
    EXPECT_TRUE(showsFrames(3));
    EXPECT_EQ(player->GetLastError(), 3);
}

TEST_P(Recording, IsDownloadedOrTheFailureReported)
{
    // Static for the sake of the callbacks, which cannot capture. Both downloaders write to it, so
    // it is set to -1 before each start.
    static std::atomic<int> result;
    const std::unique_ptr<IJxDownload> downloader(
        IJxDownload::CreateDownloader("1", camera, "computer", service.openSession().c_str()));
    downloader->SetCallback([](int code, int, const void *) { result = code; });
    const auto download = [&](const std::string &url, const std::string &path) {
        result = -1;
        downloader->Start(url.c_str(), path.c_str());
        eventually([] { return result == JX_DOWNLOAD_DONE || result == JX_DOWNLOAD_FAILED; });
        return result.load();
    };

    const std::string video = file("download.mp4");
    ASSERT_EQ(download(recordingUrl(camera), video), JX_DOWNLOAD_DONE);
    // Ten seconds at 15 frames a second.
    EXPECT_EQ(footage::countVideoFrames(video), 150);
    EXPECT_NEAR(downloader->GetValue2(), 10, 1);

    // Opening this device works, but each write fails as on a full disk. The link gives it a name
    // that ends in .mp4.
    std::filesystem::create_symlink("/dev/full", file("full.mp4"));
    EXPECT_EQ(download(recordingUrl(camera), file("full.mp4")), JX_DOWNLOAD_FAILED);
    // The URL lacks a token, so the service does not deliver the stream.
    EXPECT_EQ(download(service.url() + "/live/WW24011107.flv", video), JX_DOWNLOAD_FAILED);

    // The stream of another camera than the one whose key was fetched.
    const std::unique_ptr<IJxDownload> other(
        IJxDownload::CreateDownloader("1", plainCamera, "computer", service.openSession().c_str()));
    other->SetCallback([](int code, int, const void *) { result = code; });
    result = -1;
    other->Start(recordingUrl(protectedCamera).c_str(), video.c_str());
    EXPECT_TRUE(eventually([] { return result == JX_DOWNLOAD_FAILED; }));
}

} // namespace
