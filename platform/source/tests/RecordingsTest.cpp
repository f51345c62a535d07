/*
 * Plays recordings through the splitter, both a timeline of cloud files from a testbed service and
 * clips written to the home directory. The cloud tests set the timeline and queue the download
 * faults first, then open, because a thread does the fetching and failures may show up only in the
 * status. The file tests get their result from Open itself. Frames come back through the helpers
 * of SplitterTest, and their times are compared with those of the clip, or as UTC with the
 * timeline.
 */
#include "SplitterTest.h"

#include <Deployment/Deployment.h>
#include <Tessary/TessaryReader.h>
#include <Testbed/Service.h>

#include <nlohmann/json.hpp>

#include <fstream>

namespace {

struct Cloud : SplitterTest
{
    // Closed here because the service is destroyed before the base class releases the splitter.
    ~Cloud() override { splitter->Close(); }

    std::string url(const std::string &token)
    {
        // The indentation puts line breaks and tabs into the URL, which the source has to accept.
        // The cloudDid does not fit into 32 bits.
        return "ipcamera://" + nlohmann::json{{"clientId", deployment::text("organisation.accessKey")},
                                              {"cloudDid", 81000011101},
                                              {"deviceId", "WW24011101"},
                                              {"host", service.url()},
                                              {"secretKey", deployment::text("organisation.signingKey")},
                                              {"token", token}}
                                   .dump(1, '\t');
    }

    int64_t utcOf(const ReadFrame &frame)
    {
        // The first two terms add up to the UTC time of frame time 0.
        return config.GetStartTime4WaterMarker() + config.GetStartTimeDiff() + frame.time;
    }

    testbed::Service service;
    // An hour ago in UTC milliseconds, so that the timelines counted from it lie in the past.
    const int64_t start = time(nullptr) * 1000LL - 3600000;
};

using File = SplitterTest;

} // namespace

TEST_F(Cloud, PlaysTheTimelineAcrossFilesAndSeeksWithinIt)
{
    setTimeline(start, start + 70000);
    service.addFault("timeline/file/download", {testbed::Fault::CutOff});
    service.addFault("timeline/file/download", {testbed::Fault::Code, 38040}); // temporary
    service.addFault("timeline/file/download", {testbed::Fault::NotJson});
    ASSERT_EQ(splitter->Open(url(service.openSession()).c_str()), VERR_ASYNC);

    const std::vector<ReadFrame> frames = readUntil(VERR_SPLITER_DATA_END);
    ASSERT_FALSE(frames.empty());
    EXPECT_TRUE(frames[0].isKey);
    // Playing has to begin with a key frame. These are two seconds apart, so the first frame may
    // be up to that much before the start.
    EXPECT_THAT(utcOf(frames[0]), AllOf(Gt(start - 2000), Le(start)));
    EXPECT_NEAR(utcOf(frames.back()), start + 70000, 70);
    // The frame times run on as in one clip, so a gap or a repeated frame where two files meet
    // would fail here.
    for (size_t i = 0; i < frames.size(); ++i)
        ASSERT_EQ(frames[i].time, video.timeOf(i));
    EXPECT_THAT(events, ElementsAre(Vosk_PLAYER_MESSAGE_TIMELINE_NEAR_END));

    uint32_t time = 40000;
    EXPECT_EQ(splitter->Seek(1, &time), VERR_ASYNC);
    const ReadFrame sought = readVideo();
    EXPECT_TRUE(sought.isKey);
    // The seek goes to the last key frame that is not after the wanted time, hence less than two
    // seconds before it.
    EXPECT_THAT(utcOf(sought), AllOf(Gt(start + 38000), Le(start + 40000)));
    time = 70000;
    EXPECT_EQ(splitter->Seek(1, &time), VERR_SPLITER_BEYOND_END);
}

TEST_F(Cloud, GoesOnAfterAnOutageThatEndsBeforeTheQueuedVideo)
{
    setTimeline(start, start + 70000);
    for (const testbed::Fault &fault : {testbed::Fault{testbed::Fault::Slow}, {testbed::Fault::Busy, 0, 5}})
        service.addFault("timeline/file/download", fault);
    ASSERT_EQ(splitter->Open(url(service.openSession()).c_str()), VERR_ASYNC);
    // Nothing is read before the seventh download request, so the source has to get over the
    // outage without a reader taking frames.
    ASSERT_TRUE(eventually([&] { return service.requests("timeline/file/download").size() > 6; }));
    EXPECT_NEAR(utcOf(readUntil(VERR_SPLITER_DATA_END).back()), start + 70000, 70);
}

TEST_F(Cloud, PlaysAFileWhileItArrives)
{
    // Where a file of the service begins. Only its first half arrives before the stall.
    const int64_t phase = 11101 * 733 % footage::loopDuration, fileStart = (start + phase) / 16000 * 16000 - phase;
    // The integer division rounds start + phase down to a multiple of 16000, for example 100000 to
    // 96000, and the subtraction turns that back into UTC. The timeline thus begins exactly with a
    // file, and its first frame is in the half that arrives.
    setTimeline(fileStart, fileStart + 60000);
    service.addFault("timeline/file/download", {testbed::Fault::Stall, 60000, 9});
    ASSERT_EQ(splitter->Open(url(service.openSession()).c_str()), VERR_ASYNC);
    // This proves something only as long as the stall outlasts the wait in readVideo().
    EXPECT_EQ(readVideo().result, VERR_NONE);
}

TEST_F(Cloud, FailsWithoutAccessOrRecordings)
{
    setTimeline(start, start + 5000);
    EXPECT_EQ(splitter->Open("ipcamera://[1]"), VERR_SOURCE_OPEN_FAILED);
    EXPECT_EQ(splitter->Open(url("a\r\nHost: b").c_str()), VERR_SOURCE_OPEN_FAILED);
    splitter->Open(url("expired").c_str());
    EXPECT_EQ(waitForStatus(Vosk_SOURCE_PLAY_STATUS_STOPPED), VERR_PLAYBACK_SOURCE);

    // An hour from now, as start is an hour ago.
    setTimeline(start + 7200000, start + 7205000);
    splitter->Open(url(service.openSession()).c_str());
    EXPECT_EQ(waitForStatus(Vosk_SOURCE_PLAY_STATUS_STOPPED), VERR_PLAYBACK_SOURCE);
}

TEST_F(File, AnMp4GivesAnnexBAndSeeksToKeyFrames)
{
    std::ofstream stream(path("clip.h264"));
    for (const footage::Frame &frame : video.frames)
        stream << frame.data;
    stream.close();
    // A plain cd goes to the home directory, where path() puts the clip. The raw stream has no
    // frame times, so ffmpeg needs the rate.
    ASSERT_EQ(system("cd && ffmpeg -v error -r 15 -i clip.h264 -c copy clip.mp4"), 0);

    ASSERT_EQ(splitter->Open(("file://" + path("clip.mp4")).c_str()), VERR_NONE);
    _tag_clip_info clip;
    splitter->GetClipInfo(&clip);
    EXPECT_EQ(std::tuple(clip.dwWidth, clip.dwDuration, clip.bHasAudio), std::tuple(640u, 8000u, 0));

    uint32_t time = 5000;
    EXPECT_EQ(splitter->Seek(1, &time), VERR_NONE);
    EXPECT_EQ(time, 4000u);
    // The length is needed because the text begins with a zero byte. Without it the string would
    // be empty and match everything.
    EXPECT_THAT(readVideo().data, StartsWith(std::string("\0\0\0\1", 4)));
    startRecording();
    time = SeekNextKeyFrame;
    EXPECT_EQ(splitter->Seek(1, &time), VERR_NONE);
    EXPECT_EQ(time, 6000u);
    EXPECT_EQ(recorded.size(), 30u) << "a recording needs the frames that the player skips";
    EXPECT_EQ(readUntil(VERR_SPLITER_DATA_END).size(), 30u);
    EXPECT_EQ(splitter->GetConfig(Vosk_OPT_SOURCE_NEXT_KEYFRAME, &time), VERR_UNSUPPORTED);
}

TEST_F(File, TheAudioReaderGivesUnbrokenPcmThroughAChangeOfCodec)
{
    // The last two arguments are where in the clips a part begins and its time in the stream. The
    // AAC part therefore starts the clips again at 4000.
    std::ofstream(path("clip.raw")) << footage::rawStream(video, &footage::audio(footage::AudioCodec::G711A), 4000)
                                    << footage::rawStream(video, &aac, 4000, 0, 4000);
    ASSERT_EQ(splitter->Open(path("clip.raw").c_str()), VERR_NONE);
    ITessaryReader *reader = nullptr;
    CreateTessaryInstance(kTessaryReaderId, &reader);
    ASSERT_EQ(reader->Open(splitter), VERR_NONE);

    std::vector<int> beeps; // in tenths of a second
    int16_t pcm[800];
    int32_t size = 0;
    uint32_t time = 0, span = 0, end = 0;
    int result = 0;
    while (!(result = reader->ReadFrame(reinterpret_cast<uint8_t *>(pcm), sizeof pcm, &size, &time, &span))) {
        // exchange() returns the former end and stores the new one, so each frame has to begin
        // exactly where the one before it ended.
        EXPECT_EQ(time, std::exchange(end, time + span));
        // The size is in bytes, two for each sample. A loud frame counts as a new beep only if it
        // is at least 0.6 seconds after the last one counted.
        if (*std::max_element(pcm, pcm + size / 2) > 3000 && (beeps.empty() || int(time / 100) > beeps.back() + 5))
            beeps.push_back(time / 100);
    }
    EXPECT_EQ(result, VERR_AUDIO_END);
    EXPECT_NEAR(end, 8000, 70);
    // If there were fewer than four, the zeros that this adds would fail the comparison.
    beeps.resize(4); // the last frame reaches into the next beep
    EXPECT_THAT(beeps, ElementsAre(0, 20, 40, 60));
    ReleaseTessaryInstance(kTessaryReaderId, reader);
}
