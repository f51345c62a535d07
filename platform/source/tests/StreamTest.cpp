/*
 * Feeds the splitter with streams built packet by packet, and checks what its reader and its
 * recorder get. A test either pushes the bytes itself or puts them into Camera, which the source's
 * thread empties. As the source works on its own thread, tests wait for an idle read or a close of
 * the camera before they rely on what is queued. The clips have 15 frames a second and a key frame
 * every 30, and most expected times and counts follow from that.
 */
#include "SplitterTest.h"

#include <Ardley/ExternalCorvaneIo.h>

#include <mutex>
#include <random>

namespace {

constexpr char url[] = "tcpliveview://tcphandle=1";
constexpr int64_t start = 1700000000000;

std::string utcRecord(int64_t utc)
{
    // The 64 bits go into two fields, the low half first. For start these are 3487918080 and 395.
    return footage::packet(6, 0, 0, uint32_t(utc), uint32_t(utc >> 32), "");
}

// A stream buffer that holds `stream` after every start.
struct Camera : IExternalCorvaneIo
{
    int IoOpen(void *) override
    {
        const std::lock_guard lock(mutex);
        // Every start gives the whole stream again, so a source that reopens the camera gets the
        // same beginning.
        unread = stream;
        return ++openCount, 0;
    }
    int IoReopen(void *) override { return IoOpen(nullptr); }
    int IoClose() override { return ++closeCount, 0; }
    int IoRead(char *buffer, int capacity) override
    {
        const std::lock_guard lock(mutex);
        const int size = int(unread.copy(buffer, capacity));
        unread.erase(0, size);
        // An idle read is counted only when all bytes have been taken. It returns the error that
        // the test has set, where 0 just means that nothing is there yet.
        return size > 0 ? size : (++idleReads, error.load());
    }

    // The source's thread reads while the test refills, so unread changes only under this lock
    // once the camera is open.
    std::mutex mutex;
    std::string stream, unread;
    std::atomic<int> error{0}, openCount{0}, closeCount{0}, idleReads{0};
};

struct Stream : SplitterTest
{
    // The source's thread must have left the camera before that is destroyed.
    ~Stream() override { splitter->Close(); }

    void openCamera(const std::string &stream)
    {
        camera.stream = stream;
        // Set before Open, which starts the thread that reads from it. Tests that push leave it
        // unset.
        config.GetConfigBaseData().pCorvaneIo = &camera;
        EXPECT_EQ(splitter->Open(url), VERR_ASYNC);
    }

    Camera camera;
};

} // namespace

TEST_F(Stream, PushedPiecesOfAnySizeGiveEveryFrameAndAnnounceANewFormat)
{
    const footage::Clip &large = footage::video(footage::Scene::Yard, footage::Quality::High);
    // The second part takes the clips from 4000 on and has the stream time 11000, exactly where
    // the first part ends. Only the format changes there.
    const std::string stream =
        footage::rawStream(video, &aac, 4000, 0, 7000) + footage::rawStream(large, &aac, 2000, 4000, 11000) + endMark;
    ASSERT_EQ(splitter->Open(url), VERR_ASYNC);
    std::mt19937 random(1);
    // Pieces have 1 to 3000 bytes and so cut through headers and frames. The fixed seed makes a
    // failure repeatable.
    for (size_t done = 0, size; done < stream.size(); done += size)
        ASSERT_EQ(push(stream.substr(done, size = 1 + random() % 3000)), VERR_NONE);

    const std::vector<ReadFrame> frames = readUntil(VERR_SPLITER_CODEINFO_CHANGED);
    ASSERT_EQ(frames.size(), 60u);
    for (size_t i = 0; i < frames.size(); ++i) {
        const footage::Frame &sent = video.frames[i];
        // The stream begins at 7000, but the reader's times begin at 0.
        EXPECT_TRUE(frames[i].data == sent.data && frames[i].time == sent.time && frames[i].isKey == sent.isKey) << i;
    }
    _tag_video_info info;
    splitter->GetVideoInfo(&info);
    EXPECT_EQ(info.dwPicWidth, 1280u);
    uint32_t nextKeyFrame = SeekNextKeyFrame;
    // The reader stands before the first frame of the new format, itself a key frame, so the seek
    // must not pass over it.
    EXPECT_EQ(splitter->Seek(1, &nextKeyFrame), VERR_NONE);
    EXPECT_EQ(nextKeyFrame, 4000u) << "the one that is in the new format";

    int32_t size = 0;
    // A buffer that is too small yields the size needed and leaves the frame in the queue. All 30
    // frames of the second part can still be read afterwards.
    EXPECT_EQ(splitter->ReadVideoFrame(buffer.data(), 10, &size, nullptr, nullptr, nullptr),
              VERR_SPLITER_BUFFER_TOO_SMALL);
    EXPECT_EQ(size_t(size), large.frames[60].data.size());
    EXPECT_EQ(readUntil(VERR_SPLITER_DATA_END).size(), 30u);
}

TEST_F(Stream, StoppingReleasesAPushThatWaits)
{
    splitter->Open(url);
    std::atomic<size_t> pushed{0};
    std::thread pushing([&] {
        const std::string stream = footage::rawStream(video, nullptr, 80000);
        // Nobody reads, so at some point a push waits for room. The loop ends when a push fails.
        while (push(stream) == VERR_NONE)
            pushed += stream.size();
    });
    EXPECT_TRUE(eventually([&] { return pushed > 4u << 20; }));
    // This has to come before the join, which would otherwise wait for a push that nobody
    // releases.
    splitter->Close();
    pushing.join();
}

TEST_F(Stream, LiveVideoThatFellBehindSkipsAheadWithoutAGap)
{
    openCamera(utcRecord(start) + footage::rawStream(video, &aac, 21000));
    // Lets all 21 seconds arrive before the first read, so that the reader really is behind.
    ASSERT_TRUE(eventually([&] { return camera.idleReads > 0; }));

    const ReadFrame first = readVideo();
    EXPECT_EQ(first.time, 0u);
    // Frame 270 is the key frame at 18000, not the newest one at 20000. The reader still gets it
    // as time 0, and the start time moves by the 18 seconds left out.
    EXPECT_TRUE(first.data == video.frameAt(270).data);
    EXPECT_EQ(config.GetStartTime4WaterMarker(), start + 18000);
    int32_t size = 0;
    uint32_t time = UnknownTime;
    EXPECT_EQ(splitter->ReadAudioFrame(buffer.data(), buffer.size(), &size, &time, nullptr), VERR_NONE);
    // The sound must be cut at the same place as the video.
    EXPECT_LT(time, 100u);
}

TEST_F(Stream, LiveVideoThatIsQueuedForLongIsCutUnlessTheLineNeedsIt)
{
    const auto frames = [&](int first, int count) {
        std::string bytes;
        for (int i = first; i < first + count; ++i) {
            const footage::Frame &frame = video.frameAt(i);
            bytes += footage::packet(2, frame.isKey, frame.duration, uint32_t(video.timeOf(i)), i, frame.data);
        }
        return bytes;
    };
    // In frames: 1.2 seconds are queued, and a third of a second arrives at a time.
    constexpr int queued = 18, piece = 5, tenSeconds = 10 * footage::framesPerSecond;
    // Every three seconds an uneven line uses up what is queued.
    for (const int evenLength : {tenSeconds, 3 * footage::framesPerSecond}) {
        splitter->Close();
        camera.idleReads = 0;
        openCamera(footage::packet(4, 0, 0, 0, 0, footage::configPayload(video, nullptr, video.config)) +
                   frames(0, queued));
        // Counts the frames read, how many had been read when the queue last ran low, and how many
        // the source has cut.
        int read = 0, drained = 0, cutTo = 0;
        while (read < tenSeconds && cutTo == 0) {
            ASSERT_TRUE(eventually([&] { return camera.idleReads > 0; }));
            // With an even length of ten seconds this is never true, as the loop ends first. With
            // three, the reader takes 17 of the 18 queued frames every 45.
            const bool drains = read - drained >= evenLength;
            const int count = drains ? queued - 1 : piece;
            if (drains)
                drained = read;
            for (const int end = read + count; read < end && cutTo == 0; ++read) {
                const ReadFrame frame = readVideo();
                ASSERT_EQ(frame.time, video.timeOf(read));
                // Looks for the frame among those sent. Its time has to go on as if nothing were
                // missing, even if its picture is a later one.
                for (int newest = read + queued; frame.data != video.frameAt(read + cutTo).data; ++cutTo)
                    ASSERT_LT(read + cutTo, newest);
            }
            const std::lock_guard lock(camera.mutex);
            // Fills the queue up to 18 frames again. After the first five are read, it sends
            // frames 18 to 22, and 5 to 22 are queued.
            camera.unread = frames(read + queued - count, count);
            camera.idleReads = 0;
        }
        if (evenLength == tenSeconds)
            EXPECT_EQ(read - 1 + cutTo, 3 * footage::framesPerGop) << "the first key frame after five seconds";
        else
            EXPECT_EQ(cutTo, 0);
    }
}

TEST_F(Stream, ARecordingHasTheLiveVideoThatItsReadersSkip)
{
    constexpr int groupLength = 2000;
    openCamera(footage::rawStream(video, &aac, groupLength));
    // Keeps its count between calls. It starts at 1 because the camera was opened with the first
    // group.
    auto receiveGroups = [&, received = 1](int count) mutable {
        const std::string bytes =
            footage::rawStream(video, &aac, count * groupLength, received * groupLength, received * groupLength);
        received += count;
        // Bytes and counter change under one lock. Otherwise an idle read in between could pass
        // for the one that follows the new bytes.
        std::unique_lock lock(camera.mutex);
        camera.unread = bytes;
        camera.idleReads = 0;
        lock.unlock();
        ASSERT_TRUE(eventually([&] { return camera.idleReads > 0; }));
    };
    const auto readFrames = [&](int count) {
        while (count-- > 0)
            readVideo();
    };
    readFrames(footage::framesPerGop);
    receiveGroups(1);
    // Frame 39 is now on the screen, so the recording has to begin with key frame 30.
    readFrames(10);

    startRecording();
    receiveGroups(5);
    stopRecording();
    EXPECT_TRUE(readVideo().data == video.frameAt(6 * footage::framesPerGop).data);
    // It begins with the key frame before the one on the screen.
    ASSERT_EQ(recorded.size(), 6u * footage::framesPerGop);
    for (size_t i = 0; i < recorded.size(); ++i)
        ASSERT_EQ(recorded[i], video.timeOf(footage::framesPerGop + i));
}

// A live view that was late goes on over a new connection. That begins with what the relay server has kept, which has
// the time of its key frame.
TEST_F(Stream, ARecordingKeepsTheTimeThatALateLiveViewSkips)
{
    constexpr int skipped = 14000, keptFrames = 10, lateStart = 2 * footage::framesPerGop;
    // Frame 59 has about 3933, the kept frames 60 to 69 all have 18000, and frame 70 has about
    // 18667.
    const auto cameraTime = [&](int index) {
        const bool isKept = index >= lateStart && index < lateStart + keptFrames;
        return uint32_t(video.timeOf(isKept ? lateStart : index) + (index < lateStart ? 0 : skipped));
    };
    // Sends only the configuration, so that the recording is on before the first frame comes.
    openCamera(footage::packet(4, 0, 0, 0, 0, footage::configPayload(video, nullptr, video.config)));
    ASSERT_TRUE(eventually([&] { return camera.idleReads > 0; }));
    startRecording();
    uint32_t lastShown = 0;
    for (int i = 0; i < 3 * footage::framesPerGop; ++i) {
        if (i == lateStart) {
            camera.error = -1; // the stream fell behind
            const int reads = camera.idleReads;
            // The second further idle read shows that the source has met the error and come back
            // for more.
            ASSERT_TRUE(eventually([&] { return camera.idleReads > reads + 1; }));
            camera.error = 0;
        }
        const footage::Frame &frame = video.frameAt(i);
        std::unique_lock lock(camera.mutex);
        camera.unread += footage::packet(2, frame.isKey, frame.duration, cameraTime(i), i, frame.data);
        lock.unlock();
        const uint32_t shown = readVideo().time;
        // The difference is unsigned, so a time that goes backwards becomes huge and fails too.
        EXPECT_LE(shown - lastShown, 70u) << "the picture stands still before frame " << i;
        lastShown = shown;
    }
    stopRecording();
    ASSERT_EQ(recorded.size(), 3u * footage::framesPerGop);
    // The player hides the 14 seconds, whereas the recording has to keep the camera's own times.
    for (int i = 0; i < 3 * footage::framesPerGop; ++i)
        EXPECT_EQ(recorded[i], cameraTime(i)) << i;
}

// A new connection repeats the last key frame and what followed it. The stream buffer puts that a second after the last
// picture of the former connection.
TEST_F(Stream, ARecordingLeavesOutNoTimeTwiceWhenANewConnectionRepeatsPictures)
{
    // With 30 frames to a group, the first connection ends before frame 90. The second repeats
    // from key frame 30 and reaches new times at frame 148.
    constexpr int gop = footage::framesPerGop, key = gop, broken = 3 * gop, now = 5 * gop - 2, end = now + 3 * gop;
    openCamera(footage::packet(4, 0, 0, 0, 0, footage::configPayload(video, nullptr, video.config)));
    ASSERT_TRUE(eventually([&] { return camera.idleReads > 0; }));
    startRecording();
    const auto send = [&](int i, uint32_t time) {
        const footage::Frame &frame = video.frameAt(i);
        // The clip's own key frames are overridden, so that 30 is the last one before the break.
        const bool isKey = i == 0 || i == key || (i > now && (i - now) % gop == 0);
        std::unique_lock lock(camera.mutex);
        if (isKey)
            camera.unread += utcRecord(start + video.timeOf(i));
        camera.unread += footage::packet(2, isKey, frame.duration, time, i, frame.data);
        lock.unlock();
        readVideo();
    };
    for (int i = 0; i < broken; ++i)
        send(i, uint32_t(video.timeOf(i)));
    const uint32_t continued = uint32_t(video.timeOf(broken - 1)) + 1000;
    // Frames 30 to 147 all get the same time. Frame 148 then gets its distance from frame 30 on
    // top, although much of that was already sent.
    for (int i = key; i < end; ++i)
        send(i, continued + (i < now ? 0 : uint32_t(video.timeOf(i) - video.timeOf(key))));
    stopRecording();
    // The last frame belongs at about 15800, but the stream puts it at 20733. The margin covers
    // the added second, not the repeated pictures.
    EXPECT_NEAR(double(recorded.back()), double(video.timeOf(end - 1)), 1100);
}

TEST_F(Stream, ARecordingGoesOnWhenTheCameraSetsItsClockAhead)
{
    constexpr int gop = footage::framesPerGop;
    for (const int streamJump : {0, 30000}) { // or only that of its UTC time
        SCOPED_TRACE(streamJump);
        splitter->Close();
        // Otherwise the wait below could end on an idle read of the round before.
        camera.idleReads = 0;
        recorded.clear();
        openCamera(footage::packet(4, 0, 0, 0, 0, footage::configPayload(video, nullptr, video.config)));
        ASSERT_TRUE(eventually([&] { return camera.idleReads > 0; }));
        startRecording();
        for (int i = 0; i < 3 * gop; ++i) {
            const footage::Frame &frame = video.frameAt(i);
            const bool isAhead = i >= gop;
            std::unique_lock lock(camera.mutex);
            if (frame.isKey)
                camera.unread += utcRecord(start + video.timeOf(i) + (isAhead ? 30000 : 0));
            camera.unread += footage::packet(2, frame.isKey, frame.duration,
                                             uint32_t(video.timeOf(i) + (isAhead ? streamJump : 0)), i, frame.data);
            lock.unlock();
            readVideo();
        }
        stopRecording();
        // The recording ends near 5933 in both rounds, without the 30 seconds by which only the
        // clock moved.
        EXPECT_NEAR(double(recorded.back()), double(video.timeOf(3 * gop - 1)), 100);
    }
}

TEST_F(Stream, ARecordingKeepsTheTimeInWhichNothingCame)
{
    constexpr int gop = footage::framesPerGop, silence = 3000;
    openCamera(footage::packet(4, 0, 0, 0, 0, footage::configPayload(video, nullptr, video.config)));
    ASSERT_TRUE(eventually([&] { return camera.idleReads > 0; }));
    startRecording();
    for (int i = 0; i < 3 * gop; ++i) {
        // The pause has to be real: times that jump while no time passes are a clock change, which
        // a recording leaves out.
        if (i == gop)
            std::this_thread::sleep_for(std::chrono::milliseconds(silence));
        const footage::Frame &frame = video.frameAt(i);
        const int shift = i >= gop ? silence : 0;
        std::unique_lock lock(camera.mutex);
        if (frame.isKey)
            camera.unread += utcRecord(start + video.timeOf(i) + shift);
        camera.unread +=
            footage::packet(2, frame.isKey, frame.duration, uint32_t(video.timeOf(i) + shift), i, frame.data);
        lock.unlock();
        readVideo();
    }
    stopRecording();
    EXPECT_NEAR(double(recorded.back()), double(video.timeOf(3 * gop - 1) + silence), 100);
}

TEST_F(Stream, ACardRecordingEndsWithItsTimelineAndTheNextOneFollows)
{
    setTimeline(start + 500, start + 3000);
    openCamera(utcRecord(start) + footage::rawStream(video, nullptr, 8000));
    eventually([&] { return tryVideo().result == VERR_SPLITER_DATA_END || !events.empty(); });
    EXPECT_THAT(events, ElementsAre(Vosk_PLAYER_MESSAGE_TIMELINE_NEAR_END));
    EXPECT_EQ(config.GetStartTime4WaterMarker(), start + 500);
    // Together with the start time this gives start, the UTC time of frame time 0.
    EXPECT_EQ(config.GetStartTimeDiff(), -500);

    // Has to be set before the switch, which starts on the configuration's timeline.
    setTimeline(start, start + 1000);
    EXPECT_EQ(splitter->SwitchDataSource(url), VERR_NONE);
    readUntil(VERR_SPLITER_SOURCE_CHANGED);
    const std::vector<ReadFrame> next = readUntil(VERR_SPLITER_DATA_END);
    ASSERT_EQ(next.size(), 15u);
    // The first recording ended at start + 3000, and the times go on from there.
    EXPECT_EQ(next[0].time, 3000u);
    splitter->Close();
    EXPECT_EQ(std::pair(camera.openCount.load(), camera.closeCount.load()), std::pair(2, 2));
}

TEST_F(Stream, AFailureIsReportedAfterTheLastFrame)
{
    for (const auto &[readError, result] : {std::pair(-31, VERR_TCPBUFFER), {-7, VERR_RECV_TIMEOUT}}) {
        camera.error = readError;
        config.GetConfigBaseData().dwRecvTimeout = result == VERR_RECV_TIMEOUT ? 200 : 30000;
        const int closeCount = camera.closeCount;
        openCamera(footage::rawStream(video, nullptr, 200));
        // The feed has failed before the first read, yet the status stays ready while its three
        // frames are queued.
        ASSERT_TRUE(eventually([&] { return camera.closeCount > closeCount; }));
        EXPECT_EQ(waitForStatus(Vosk_SOURCE_PLAY_STATUS_DATA_READY), VERR_NONE);
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(tryVideo().result, VERR_NONE);
        EXPECT_EQ(waitForStatus(Vosk_SOURCE_PLAY_STATUS_STOPPED), result);
    }
}

TEST_F(Stream, ALiveViewEndsWhenItsCameraGetsSoundThatNobodyReads)
{
    const auto receive = [&](uint32_t silentTime, bool isLive) {
        splitter->Close();
        setTimeline(isLive ? 0 : start, 0);
        // Taken after Close, so that only a close by the source itself counts.
        const int closeCount = camera.closeCount;
        openCamera((silentTime > 0 ? footage::rawStream(video, nullptr, silentTime) : "") +
                   footage::rawStream(video, &aac, 2000, silentTime, silentTime));
        const int idleReads = camera.idleReads;
        EXPECT_TRUE(eventually([&] { return camera.idleReads > idleReads || camera.closeCount > closeCount; }));
        // True if the source kept its connection after the sound arrived.
        return camera.closeCount == closeCount;
    };
    EXPECT_TRUE(receive(2000, true)) << "a camera may announce its sound late at each start";
    EXPECT_TRUE(receive(20000, false)) << "a recording";
    EXPECT_FALSE(receive(20000, true));
    // The failure shows only when the queue is empty.
    while (tryVideo().result == VERR_NONE) {
    }
    EXPECT_EQ(waitForStatus(Vosk_SOURCE_PLAY_STATUS_STOPPED), VERR_RECV_TIMEOUT);

    // The calls depend on their order, as the splitter remembers whether reopening brought sound
    // from the start. Here it did not, so the source stays open. The next stream has sound at
    // once, which makes it try again.
    EXPECT_TRUE(receive(20000, true)) << "opening it again was no use";
    EXPECT_TRUE(receive(0, true));
    EXPECT_FALSE(receive(20000, true)) << "it was, the last time";
}

TEST_F(Stream, ContinuesWithoutAGapAfterVideoThatTheRelayServerHadKept)
{
    constexpr uint32_t keyTime = 7000;
    constexpr int keptFrames = 15;
    for (const bool hasSound : {false, true}) {
        const footage::Clip *audio = hasSound ? &aac : nullptr;
        std::string stream = footage::packet(4, 0, 0, 0, 0, footage::configPayload(video, audio, video.config)) +
                             footage::packet(3, 0, 0, 0, 0, footage::configPayload(video, audio, aac.config));
        // The kept frames have the time of their key frame.
        for (int i = 0; i < 2 * keptFrames; ++i) {
            const footage::Frame &frame = video.frames[i];
            // Frames 0 to 14 have 7000 and frame 15 has 8000, a jump that the reader must not see.
            const uint32_t time = keyTime + (i < keptFrames ? 0 : frame.time);
            if (hasSound && i == keptFrames)
                stream += footage::packet(1, 0, aac.frames[0].duration, time, 0, aac.frames[0].data);
            stream += footage::packet(2, frame.isKey, frame.duration, time, i, frame.data);
        }
        splitter->Open(url);
        push(stream + endMark);
        const std::vector<ReadFrame> frames = readUntil(VERR_SPLITER_DATA_END);
        ASSERT_EQ(frames.size(), 2u * keptFrames);
        const ReadFrame &lastKept = frames[keptFrames - 1];
        EXPECT_EQ(frames[keptFrames].time, lastKept.time + lastKept.span);
        EXPECT_EQ(frames.back().time - frames[keptFrames].time,
                  video.frames[2 * keptFrames - 1].time - video.frames[keptFrames].time);
        if (hasSound) {
            int32_t size = 0;
            uint32_t time = UnknownTime;
            EXPECT_EQ(splitter->ReadAudioFrame(buffer.data(), buffer.size(), &size, &time, nullptr), VERR_NONE);
            // The sound has to move by as much as the picture, or the two would drift apart.
            EXPECT_EQ(time, frames[keptFrames].time);
        }
        splitter->Close();
    }
}

TEST_F(Stream, RecoversFromADamagedHeaderAtTheNextKeyFrame)
{
    splitter->Open(url);
    // The packet after the damaged bytes is intact but no key frame, so it is dropped as well. The
    // 15 frames before the damage and the 15 from the next key frame remain.
    push(footage::rawStream(video, nullptr, 1000) + std::string(37, '\xFF') +
         footage::packet(2, 0, 66, 1000, 0, video.frames[15].data) +
         footage::rawStream(video, nullptr, 1000, 2000, 2000) + endMark);
    const std::vector<ReadFrame> frames = readUntil(VERR_SPLITER_DATA_END);
    ASSERT_EQ(frames.size(), 30u);
    EXPECT_TRUE(frames[15].data == video.frames[30].data);
}
