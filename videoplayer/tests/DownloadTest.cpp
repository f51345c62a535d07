/*
 * Runs downloads from the test service and from clips made with ffmpeg, then checks the reported
 * code, the written file and the state of the keys. The callback stores each code in one static
 * atomic. outcome waits for one of the two final codes and puts -1 back, so that a second wait
 * does not see the first result. Codes such as JX_DOWNLOAD_BUSY are read from result directly.
 */
#include "PlayerTest.h"

#include <Glimmet/IJxDownload.h>
#include <Zeddon/Zeddon.h>

#include <atomic>
#include <fstream>

using testbed::Fault;
using namespace std::chrono_literals;

namespace {

class Download : public PlayerTest
{
protected:
    std::unique_ptr<IJxDownload> create(const std::string &user = "1")
    {
        std::unique_ptr<IJxDownload> downloader(
            IJxDownload::CreateDownloader(user.c_str(), protectedCamera, "computer", token.c_str()));
        // The lambda must not capture anything, as it is stored as a plain function pointer. That
        // is why result is static.
        downloader->SetCallback([](int code, int, const void *) { result = code; });
        return downloader;
    }

    static int outcome()
    {
        eventually([] { return result == JX_DOWNLOAD_DONE || result == JX_DOWNLOAD_FAILED; });
        // If no final code came in time, this returns whatever was stored last, or -1 when nothing
        // was.
        return result.exchange(-1);
    }

    static int keyStatus(const std::string &user) { return zeddon_is_inited(user.c_str(), protectedCamera, nullptr); }

    static inline std::atomic<int> result{-1};
    const std::string token = service.openSession(), video = file("download.mp4");
};

TEST_F(Download, RefusesASecondStartAndFinishesTheFileAtAStop)
{
    const auto downloader = create();
    // Two characters are one less than the shortest path accepted, so the refusal is reported
    // before Start returns.
    EXPECT_EQ(downloader->Start("url", "ab"), -1);
    EXPECT_EQ(result, JX_DOWNLOAD_SETUP_FAILED);
    ASSERT_EQ(downloader->Start(liveUrl(protectedCamera).c_str(), video.c_str()), 0);
    // The speed stays 0 for the first two seconds, so from here on the copy is surely under way.
    ASSERT_TRUE(eventually([&] { return downloader->GetValue1() > 0; }));
    EXPECT_EQ(downloader->Start("url", video.c_str()), -10);
    EXPECT_EQ(result, JX_DOWNLOAD_BUSY);
    downloader->Stop();
    // Read without waiting: the worker must have reported by the time Stop returns.
    EXPECT_EQ(result, JX_DOWNLOAD_DONE);
    EXPECT_GT(footage::countVideoFrames(video), 0);
}

TEST_F(Download, StopsWhileTheKeyServerOrTheServerIsSilent)
{
    size_t round = 0;
    for (const char *path : {"iot/zeddon/raw", "live/WW24014004.flv"}) {
        // A minute is longer than the downloader's own time-out, so an end within a second can
        // only come from the stop.
        service.addFault(path, {Fault::Slow, 60000});
        const auto downloader = create();
        downloader->Start(liveUrl(protectedCamera).c_str(), video.c_str());
        ++round;
        // The stream is requested in both rounds, also when it is the key server that keeps
        // silent, and the requests add up.
        ASSERT_TRUE(eventually([&] { return service.requests("live/WW24014004.flv").size() == round; }));
        std::this_thread::sleep_for(1500ms); // until it has begun to wait

        const auto start = std::chrono::steady_clock::now();
        downloader->Stop();
        EXPECT_LT(std::chrono::steady_clock::now() - start, 1s) << path;
    }
}

TEST_F(Download, FailsWhenTheConnectionBreaks)
{
    service.addFault("live/WW24011107.flv", {Fault::CutOff});
    const auto downloader = create();
    downloader->Start(liveUrl(plainCamera).c_str(), video.c_str());
    ASSERT_TRUE(eventually([&] { return !service.requests("live/WW24011107.flv").empty(); }));
    std::this_thread::sleep_for(10s); // it takes over 30 seconds
    EXPECT_EQ(outcome(), JX_DOWNLOAD_FAILED);
}

TEST_F(Download, SkipsADamagedPacket)
{
    const std::string clip = file("clip.mkv");
    // One second of the test picture at ffmpeg's usual 25 frames, each a JPEG image of its own.
    ASSERT_EQ(outputOf("ffmpeg -nostdin -v error -f lavfi -i testsrc=d=1 -c:v mjpeg " + clip), "");
    std::string bytes;
    ASSERT_TRUE(os::readFile(clip, bytes));
    // The last frame becomes a segment that never ends.
    std::ofstream(clip) << bytes.replace(bytes.rfind("\xFF\xD8\xFF"), 7, "JXWLWAQ");

    const auto downloader = create();
    downloader->Start(clip.c_str(), video.c_str());
    ASSERT_EQ(outcome(), JX_DOWNLOAD_DONE);
    // 25 frames less the damaged one.
    EXPECT_EQ(outputOf("ffprobe -v error -show_entries stream=nb_frames -of csv=p=0 " + video), "24\n");
}

TEST_F(Download, CopiesARecordingInWhichTheCameraHasSetItsClockBack)
{
    const auto downloader = create();
    downloader->Start(clipWithClockSetBack("clock.ts").c_str(), video.c_str());
    ASSERT_EQ(outcome(), JX_DOWNLOAD_DONE);
    EXPECT_EQ(footage::countVideoFrames(video), 400);
    // The position has to go on across the set-back instead of falling with the camera's clock.
    EXPECT_NEAR(downloader->GetValue2(), 15, 1);
}

TEST_F(Download, GivesH265TheTagThatAllPlayersKnow)
{
    const auto downloader = create();
    downloader->Start(joinedClip("h265.ts", {"-c:v libx265 -x265-params log-level=none"}).c_str(), video.c_str());
    ASSERT_EQ(outcome(), JX_DOWNLOAD_DONE);
    // FFmpeg by itself would write hev1, which some players refuse.
    EXPECT_EQ(outputOf("ffprobe -v error -select_streams v -show_entries stream=codec_tag_string -of csv=p=0 " + video),
              "hvc1\n");
}

TEST_F(Download, KeepsTokensOutOfTheConsole)
{
    const std::string list = file("list.m3u8");
    // The list is complete but its only segment does not exist, so messages about the failure
    // would tend to name the segment with its token.
    std::ofstream(list) << "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nmissing.ts?token=secret\n#EXT-X-ENDLIST\n";
    const auto downloader = create();
    // Begins before Start and ends after the outcome, so that it catches what the worker prints in
    // between.
    testing::internal::CaptureStderr();
    downloader->Start(list.c_str(), video.c_str());
    EXPECT_EQ(outcome(), JX_DOWNLOAD_FAILED);
    const std::string printed = testing::internal::GetCapturedStderr();
    EXPECT_EQ(printed.find("secret"), printed.npos) << printed;
}

TEST_F(Download, AFullKeyCacheLosesOnlyTheKeysThatNobodyUses)
{
    const auto inUse = create("in use");
    // The downloader returned is destroyed at once, so nobody holds this key any longer.
    create("unused");
    ASSERT_TRUE(eventually([] { return keyStatus("in use") == ZEDDON_OK && keyStatus("unused") == ZEDDON_OK; }));
    // With the two keys above these make 512, and the next one has to displace an entry.
    for (int user = 0; user < 510; ++user) // a fetch keeps its place while it waits for the next attempt
        ASSERT_EQ(zeddon_init_async(std::to_string(user).c_str(), protectedCamera, nullptr, 3600, 0), ZEDDON_OK);

    const auto newest = create("newest");
    // Its fetch may still be running; what counts is that it has got a place.
    EXPECT_NE(keyStatus("newest"), ZEDDON_ERR_NOT_INITED);
    EXPECT_EQ(keyStatus("in use"), ZEDDON_OK);
    EXPECT_EQ(keyStatus("unused"), ZEDDON_ERR_NOT_INITED);
}

} // namespace
