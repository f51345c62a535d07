/*
 * Runs complete players on the scripted source and checks what a caller sees: return codes,
 * positions and the stream of reports. The fixture stores each report under a mutex and wakes the
 * test, which waits in reaches() before it gives the next command. To stall, fail or slow down a
 * stream, the tests change fields of the global source, some of them while the player runs.
 * Playback takes real time, so the timing tests judge by a median or quartile, which a few delays
 * don't shift.
 */
#include "ScriptedSource.h"
#include "Support.h"

#include <Ardley/GlobalConfiger.h>
#include <Drosk/AudioRenderInterface.h>
#include <Drosk/MediaPlayerInstance.h>
#include <Quillan/QuillanSplitter.h>

#include <gmock/gmock.h>

#include <condition_variable>
#include <numeric>

using namespace std::chrono_literals;
using namespace vosk;
using testing::ElementsAre;

namespace {

struct Player : testing::Test
{
    Player()
    {
        setenv("PULSE_SERVER", "/nonexistent", 1);
        source = {};
        source.hasAudio = true;
        // A status that isn't 0 also makes the source offer its control interface, through which
        // the player learns of stalls and errors.
        source.status = Vosk_SOURCE_PLAY_STATUS_DATA_READY;
        CreateMediaPlayerInstance(&player);
        player->SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, &config);
        // The callback is a plain function, so the fixture travels along as the user value.
        player->RegisterPlayerCallback(&keepReport, reinterpret_cast<std::int64_t>(this));
    }
    // This runs before the members are destroyed, so reports that arrive until the release still
    // find the mutex and the lists.
    ~Player() override { ReleaseMediaPlayerInstance(player); }

    static void keepReport(_tag_player_callback_data *report, std::int64_t user)
    {
        auto *self = reinterpret_cast<Player *>(user);
        std::lock_guard lock(self->mutex);
        // The position changes from report to report while the status stays. Only a change of
        // status adds an entry, so the list can be compared as a whole.
        if (self->statuses.empty() || self->statuses.back() != report->dwStatus)
            self->statuses.push_back(report->dwStatus);
        self->last = *report;
        // Reports without a size keep the last known one.
        if (report->dwWidth)
            self->size = {report->dwWidth, report->dwHeight};
        if (report->pData)
            self->texts.emplace_back(report->pData);
        self->changed.notify_all();
    }

    // Waits until the latest report has this status and at least this position.
    bool reaches(EngineStatus status, std::uint32_t position = 0)
    {
        std::unique_lock lock(mutex);
        // Only the latest report counts, so a status that is soon followed by another can be
        // missed here; the list of statuses still has it. The limit of 20 s makes a player that is
        // stuck fail the test instead of blocking it.
        return changed.wait_for(lock, 20s, [&] { return last.dwStatus == status && last.dwStatusData1 >= position; });
    }

    void open()
    {
        char url[] = "clip";
        ASSERT_EQ(player->Open(url), VERR_NONE);
        ASSERT_TRUE(reaches(ENGINE_STATUS_READY));
    }

    GlobalConfiger config;
    IOssory *player = nullptr;
    std::mutex mutex; // guards what follows
    std::condition_variable changed;
    std::vector<std::uint32_t> statuses; // without repetitions
    std::vector<std::string> texts;
    std::pair<std::uint32_t, std::uint32_t> size; // of the video
    _tag_player_callback_data last;
};

} // namespace

TEST_F(Player, ReportsEachStateFromOpeningToTheEndOfTheClip)
{
    // Commands are refused according to state: nothing can be played before a clip is open, and a
    // clip that hasn't been played can't be paused.
    EXPECT_EQ(player->Play(), VERR_NOT_READY);
    open();
    EXPECT_EQ(player->Pause(), VERR_WRONG_STATE);
    EXPECT_EQ(player->Play(), VERR_NONE);
    ASSERT_TRUE(reaches(ENGINE_STATUS_PLAY, 100));
    char url[] = "other";
    // A second clip is refused while one plays, and the first goes on undisturbed.
    EXPECT_EQ(player->Open(url), VERR_NOT_READY);

    EXPECT_EQ(player->Pause(), VERR_NONE);
    // 58000 is itself a key frame, so the position is exactly the one asked for. It has to be
    // visible at once, even though the player is paused.
    EXPECT_EQ(player->Seek(58000), VERR_NONE);
    int position = 0;
    player->GetPosition(&position);
    EXPECT_EQ(position, 58000);
    ASSERT_TRUE(reaches(ENGINE_STATUS_BUFFERING, 100));

    PlayerMode fast{PLAY_MODE_RATE, 2};
    EXPECT_EQ(player->SetConfig(Vosk_OPT_ENGINE_MODE, &fast), VERR_NONE);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(player->Play(), VERR_NONE);
    ASSERT_TRUE(reaches(ENGINE_STATUS_STOP));
    // Even at double speed the rest of the clip takes time. A player that stopped right after the
    // seek would fail here.
    EXPECT_GT(std::chrono::steady_clock::now() - start, 800ms);
    EXPECT_EQ(player->Pause(), VERR_WRONG_STATE);
    EXPECT_EQ(player->Close(), VERR_NONE);

    // The second value is 1 when a clip has run to its end and 0 when it was stopped or failed.
    EXPECT_EQ(std::pair(last.resStatus, last.dwStatusData1), std::pair(0, 1u));
    // Buffering follows the first seek, and the notice is the end of the video.
    EXPECT_THAT(statuses, ElementsAre(7, 1, 11, 2, 3, 4, 2, 1000, 2, 6));
}

TEST_F(Player, ReportsTheSizeThatTheVideoHasWithSquarePixels)
{
    // The source announces 640 x 360, but each frame says that it is to be shown 480 wide. The
    // height stays as it is.
    source.shownWidth = 480;
    open();
    player->Play();
    ASSERT_TRUE(reaches(ENGINE_STATUS_PLAY, 100));
    // The player is still running, so reports may arrive during the comparison.
    std::lock_guard lock(mutex);
    EXPECT_EQ(size, std::pair(480u, 360u));
}

TEST_F(Player, PausesAndResumesWhileItBuffers)
{
    // The readers deliver nothing in this status, so the player stays in buffering for as long as
    // the test wants.
    source.status = Vosk_SOURCE_PLAY_STATUS_BUFFERING;
    open();
    player->Play();
    ASSERT_TRUE(reaches(ENGINE_STATUS_BUFFERING));
    EXPECT_EQ(player->Pause(), VERR_NONE);
    ASSERT_TRUE(reaches(ENGINE_STATUS_PAUSE));
    source.status = Vosk_SOURCE_PLAY_STATUS_DATA_READY;
    // Buffering completes although the player is paused, and only Play() lets the position advance
    // again.
    ASSERT_TRUE(reaches(ENGINE_STATUS_BUFFERING, 100));
    EXPECT_EQ(player->Play(), VERR_NONE);
    ASSERT_TRUE(reaches(ENGINE_STATUS_PLAY, 200));

    // Now the source stalls in the middle of playing. A pause and a play that both fall into the
    // stall must leave the player able to go on by itself once data returns.
    source.status = Vosk_SOURCE_PLAY_STATUS_BUFFERING;
    ASSERT_TRUE(reaches(ENGINE_STATUS_BUFFERING));
    EXPECT_EQ(player->Pause(), VERR_NONE);
    EXPECT_EQ(player->Play(), VERR_NONE);
    int position = 0;
    player->GetPosition(&position);
    source.status = Vosk_SOURCE_PLAY_STATUS_DATA_READY;
    EXPECT_TRUE(reaches(ENGINE_STATUS_PLAY, position + 300));
}

TEST_F(Player, APauseRightAfterPlayIsCarriedOutAndReported)
{
    source.status = Vosk_SOURCE_PLAY_STATUS_BUFFERING;
    open();
    // Play() may still be waiting when the pause arrives and makes it pointless, or it may already
    // be under way. Which one happens depends on the threads, hence the many rounds.
    for (int round = 0; round < 20; ++round) {
        EXPECT_EQ(player->Play(), VERR_NONE);
        EXPECT_EQ(player->Pause(), VERR_NONE);
        ASSERT_TRUE(reaches(ENGINE_STATUS_PAUSE)) << "round " << round;
    }
}

TEST_F(Player, ThePositionAdvancesWhenAnnouncedAudioNeverComes)
{
    // The clip still claims to have audio, but its reader answers that it isn't ready each time.
    // The clock must not wait for an output that never corrects it.
    source.sendsAudio = false;
    open();
    player->Play();
    ASSERT_TRUE(reaches(ENGINE_STATUS_PLAY, 600));
    int position = 0;
    player->GetPosition(&position);
    EXPECT_GE(position, 600);
}

TEST_F(Player, StopsWithTheErrorOfTheSourceOrOfAComponentAndOpensAgain)
{
    // The three rounds end by an error of the source, by an error that a component reports, and by
    // the caller, whose stop carries no error. No round closes the player, so the next open() also
    // shows that a stopped player can be used again.
    for (const int expected : {int(VERR_RECV_TIMEOUT), 60016, 0}) {
        // The first round leaves an error and the stopped status in the source, which would end
        // the next clip at once.
        source.error = 0;
        source.status = Vosk_SOURCE_PLAY_STATUS_DATA_READY;
        open();
        player->Play();
        ASSERT_TRUE(reaches(ENGINE_STATUS_PLAY));
        if (expected == VERR_RECV_TIMEOUT) {
            // The error is set before the status, so that the player can't see a stopped source
            // without its error.
            source.error = expected;
            source.status = Vosk_SOURCE_PLAY_STATUS_STOPPED;
        } else if (expected != 0) {
            config.onErrorCallback(expected, "display", "lost", 1);
        } else {
            player->Stop(1);
        }
        ASSERT_TRUE(reaches(ENGINE_STATUS_STOP));
        EXPECT_EQ(std::pair(last.resStatus, last.dwStatusData1), std::pair(expected, 0u));
    }
}

TEST_F(Player, ShowsFramesAtTheIntervalsOfTheCamera)
{
    source.hasAudio = false;
    open();
    player->Play();
    ASSERT_TRUE(reaches(ENGINE_STATUS_PLAY, 3000));
    player->Stop(1);
    ASSERT_TRUE(reaches(ENGINE_STATUS_STOP));

    std::vector<std::int64_t> intervals(source.readTimes.size());
    // The first element is a copy of the first time, not an interval. As a single outlier it
    // doesn't move the median.
    std::adjacent_difference(source.readTimes.begin(), source.readTimes.end(), intervals.begin());
    ASSERT_GT(intervals.size(), 50u);
    // Frames that a busy machine has delayed don't move the median.
    std::nth_element(intervals.begin(), intervals.begin() + intervals.size() / 2, intervals.end());
    EXPECT_NEAR(intervals[intervals.size() / 2], 40, 5);
}

TEST_F(Player, ALiveViewCatchesUpAtOnceAfterAHoldUp)
{
    source.hasAudio = false;
    source.isLive = true;
    source.frameSpan = 30; // as long as a turn of the player takes at least when nothing is late
    // The reader compares this with the time stamp for equality, so it must be a multiple of the
    // frame span: 1500 / 30 makes it frame 50.
    source.slowFrameTime = 1500;
    open();
    player->Play();
    ASSERT_TRUE(reaches(ENGINE_STATUS_PLAY, 3000));
    player->Stop(1);
    ASSERT_TRUE(reaches(ENGINE_STATUS_STOP));

    // Ten frames were due by the end of the hold-up.
    const std::size_t slow = source.slowFrameTime / source.frameSpan;
    ASSERT_GT(source.readTimes.size(), slow + 10);
    std::vector<std::int64_t> intervals(10);
    // The slow frame's time is noted after its delay, so these are the ten intervals that follow
    // the hold-up.
    for (std::size_t i = 0; i < intervals.size(); ++i)
        intervals[i] = source.readTimes[slow + i + 1] - source.readTimes[slow + i];
    std::nth_element(intervals.begin(), intervals.begin() + 5, intervals.end());
    // Frames on schedule would come 30 ms apart, so a median below 15 means that the late ones are
    // read without waiting.
    EXPECT_LT(intervals[5], 15);
}

// A live view has only two blocks of 80 ms, one of which is being played.
TEST_F(Player, RefillsTheSoundAlsoBetweenTheFramesOfASlowCamera)
{
    struct Listener : IAudioPlayCallback
    {
        int OnAudioPlayed(const std::uint8_t *, int) override
        {
            times.push_back(monotonicMs());
            return 0;
        }
        int OnAudioOutputRelease() override { return 0; }
        std::vector<std::int64_t> times;
    } listener;
    source.isLive = true;
    // If the sound were refilled only once per frame, a refill could take up to 58 ms, well above
    // the limit of 35 below.
    source.frameSpan = 58;
    open();
    void *output = nullptr;
    player->GetConfig(Vosk_OPT_GET_AUDIO_OUTPUT_HANDLE, &output);
    ASSERT_TRUE(output);
    static_cast<IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(&listener);
    player->Play();
    EXPECT_TRUE(reaches(ENGINE_STATUS_PLAY, 5000));
    // The listener is taken off before its times are read, as the output adds to them while it
    // plays.
    static_cast<IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(nullptr);
    player->Stop(1);
    ASSERT_TRUE(reaches(ENGINE_STATUS_STOP));

    std::vector<std::int64_t> delays;
    for (const std::int64_t time : listener.times) {
        // Both lists are in ascending order, so this finds the first read of audio at or after the
        // moment when a block was played.
        const auto refill = std::lower_bound(source.audioReadTimes.begin(), source.audioReadTimes.end(), time);
        if (refill != source.audioReadTimes.end())
            delays.push_back(*refill - time);
    }
    ASSERT_GT(delays.size(), 40u);
    // The slowest quarter may be due to a busy machine.
    std::nth_element(delays.begin(), delays.begin() + delays.size() * 3 / 4, delays.end());
    EXPECT_LT(delays[delays.size() * 3 / 4], 35);
}

TEST_F(Player, ACameraWithASlowClockDoesNotInterruptTheSoundAgainAndAgain)
{
    struct Listener : IAudioPlayCallback
    {
        int OnAudioPlayed(const std::uint8_t *data, int) override
        {
            gaps += std::exchange(isSilent, data[0] == 0) < isSilent;
            return 0;
        }
        int OnAudioOutputRelease() override { return 0; }
        bool isSilent = false;
        int gaps = 0;
    } listener;
    source.isLive = true;
    source.cameraSpeed = 0.96; // far more than real ones, so that each second lacks two blocks of silence
    open();
    void *output = nullptr;
    player->GetConfig(Vosk_OPT_GET_AUDIO_OUTPUT_HANDLE, &output);
    ASSERT_TRUE(output);
    player->Play();
    EXPECT_TRUE(reaches(ENGINE_STATUS_PLAY, 3000));
    // The listener joins after three seconds, so the time that the pace needs to adapt to the
    // camera isn't counted.
    static_cast<IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(&listener);
    EXPECT_TRUE(reaches(ENGINE_STATUS_PLAY, 11000));
    static_cast<IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(nullptr);
    EXPECT_LE(listener.gaps, 5);
}

TEST_F(Player, PassesStreamMessagesOnAsJson)
{
    open();
    // The same content is sent with each code, so the code alone decides which fields are passed
    // on and in what form: 42 is a number as edgeId and a string as deviceId. Code 28690 passes
    // the text on unchanged, and an unknown code gives an empty object.
    for (const std::uint32_t code : {28684, 28689, 28685, 28686, 28688, 28690, 1})
        config.SendSourceMessage({MESSAGE_KIND_STREAM, code, -5, 1700000000000, "42"});
    // There is no wait before this, so the reports have to arrive within the calls that send the
    // messages.
    EXPECT_THAT(texts, ElementsAre("{\"errorCode\":-5}\n", "{\"time\":1700000000000}\n",
                                   "{\"edgeId\":42,\"time\":1700000000000}\n", "{\"audioTalkStatus\":-5}\n",
                                   "{\"deviceId\":\"42\",\"p2pStatus\":-5}\n", "42", "{}\n"));
}
