/*
 * Tests the software reader through its public interface, from the packets of a splitter to the
 * pixels of a window. ClipSplitter hands out the frames of a clip and can slip in scripted
 * results. The fixture joins it with a configuration and a window on a test screen, where the
 * number read back tells which picture arrived. A test sets the clip, position or script, opens
 * the reader, and then reads and draws step by step.
 */
#include <Thessow/VoskAVReader.h>

#include <Ardley/Results.h>
#include <Footage/Footage.h>
#include <PlatformMedia/Ffmpeg.h>
#include <PlatformMedia/FileDemuxer.h>
#include <PlatformOs/Folders.h>
#include <Quillan/QuillanSplitter.h>
#include <TestScreen/Screen.h>
#include <Testbed/Eventually.h>

#include <gtest/gtest.h>

#include <deque>

using namespace vosk;
using testbed::eventually;

namespace {

// What FFmpeg makes with these options.
footage::Clip makeClip(const std::string &options)
{
    // Each call overwrites the same file, which does no harm because the frames are copied into
    // the clip before it returns.
    const std::string path = os::writableFolder() + "/clip.mp4";
    // The first word of the options is the lavfi source; what follows it are output options such
    // as the codec.
    EXPECT_EQ(std::system(("ffmpeg -nostdin -y -v error -f lavfi -i " + options + " " + path).c_str()), 0);
    const auto file = media::FileDemuxer::open(path);
    const media::Format &format = *file->videoFormat();
    footage::Clip clip{format.codec, "", format.width, format.height, uint32_t(file->duration()), {}};
    while (const std::optional<media::Sample> sample = file->next())
        clip.frames.push_back({{sample->data->begin(), sample->data->end()},
                               uint32_t(sample->time),
                               uint32_t(sample->duration),
                               sample->isKey});
    return clip;
}

// Hands out the frames of a clip. A scripted result takes the place of the next frame.
struct ClipSplitter : IQuillanSplitter
{
    // Not owned: a test that points this at a local clip must keep that clip alive while the
    // reader reads.
    const footage::Clip *clip = &footage::video(footage::Scene::Yard);
    size_t next = 0;
    int seekResult = 0;
    bool isLive = false;
    std::deque<std::pair<int, std::string>> script;

    int GetClipInfo(_tag_clip_info *info) override { return info->bHasVideo = 1, 0; }
    int GetVideoInfo(_tag_video_info *info) override
    {
        *info = {clip->codec, clip->duration, uint32_t(clip->width), uint32_t(clip->height)};
        return 0;
    }
    int ReadVideoFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span,
                       uint32_t *isKey) override
    {
        if (!buffer)
            return VERR_NOT_READY;
        // The end of the clip comes before the script, so a scripted result is handed out only
        // while a frame is left.
        if (next == clip->frames.size())
            return VERR_SPLITER_DATA_END;
        const footage::Frame &frame = clip->frames[next];
        // Filled in before the checks below, so that a buffer that is too small still learns the
        // size it needs, and scripted data carries the time of the frame it precedes.
        std::tie(*size, *time, *span, *isKey) = std::tuple(frame.data.size(), frame.time, frame.duration, frame.isKey);
        if (!script.empty()) {
            // The position stays as it is, so the displaced frame follows with the next read. The
            // size of 1 counts items when the result is AI data.
            const auto [result, data] = script.front();
            script.pop_front();
            std::copy(data.begin(), data.end(), buffer);
            *size = 1;
            return result;
        }
        // The position does not advance here either: for a frame of 40000 bytes the reader grows
        // its buffer to 60000 and asks for the same frame again.
        if (*size > capacity)
            return VERR_SPLITER_BUFFER_TOO_SMALL;
        std::copy(frame.data.begin(), frame.data.end(), buffer);
        ++next;
        return 0;
    }
    int Seek(uint32_t, uint32_t *time) override
    {
        // A refused seek leaves both the position and the caller's time alone.
        if (seekResult != 0)
            return seekResult;
        // Goes to a key frame and reports its time, from which the distance to the wanted time
        // follows: a seek to 3000 lands on 2000.
        next = clip->keyIndexAt(*time);
        *time = clip->frames[next].time;
        return 0;
    }
    int IsSeekable() override { return 1; }

    int Open(const char *) override { return 0; }
    int Close() override { return 0; }
    int Reset() override { return 0; }
    int GetAudioInfo(_tag_audio_info *) override { return 0; }
    int ReadAudioFrame(uint8_t *, int32_t, int32_t *, uint32_t *, uint32_t *) override { return 0; }
    int GetSourceControl(IQuillanSourceControl **) override { return 0; }
    int GetConfig(uint32_t id, void *value) override
    {
        if (id == Vosk_OPT_SOURCE_IS_LIVE)
            *static_cast<int32_t *>(value) = isLive;
        return 0;
    }
    int SetConfig(uint32_t, void *) override { return 0; }
    int SwitchDataSource(const char *) override { return 0; }
    int PushMediaData(const uint8_t *, uint32_t) override { return 0; }
};

class Reader : public testing::Test
{
protected:
    Reader()
    {
        CreateSWThessowInstance(WJ2_READER_TYPE_SW, &reader);
        DisplayParam display{reinterpret_cast<WindowHandle>(window), {}, {}};
        reader->SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, &config);
        reader->SetConfig(Vosk_OPT_RENDERER_DISPLAY_PARAM, &display);
        reader->GetConfig(Vosk_OPT_MEIDACODEC_WINTHESSOW_DRAWCALLBACK, &callback);
    }
    // The body runs before the members are destroyed, so the reader goes while its window,
    // configuration and splitter still exist.
    ~Reader() override { ReleaseSWThessowInstance(WJ2_READER_TYPE_SW, reader); }

    // Zero means that a frame was read and the draw callback accepted it; any other result of the
    // read comes back without drawing.
    int showNext()
    {
        const int result = reader->ReadVideoFrame(frame);
        return result ? result : draw();
    }
    // Can be repeated without a read, because the picture stays in the reader until the next frame
    // is delivered.
    int draw() { return callback.draw(frame->pPicture, callback.reader); }

    bool shows(int number)
    {
        // The window may show the picture a little after the draw call returns, so this polls
        // instead of looking once.
        return eventually([&] { return screen.frameNumber(window) == number; });
    }

    // The order matters: the window is created from the screen, so the screen has to be declared
    // first.
    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 640, 360);
    GlobalConfiger config;
    ClipSplitter splitter;
    IVoskAVReader *reader = nullptr;
    DrawCallback callback;
    const std::shared_ptr<VideoFrame> frame = std::make_shared<VideoFrame>();
};

} // namespace

TEST_F(Reader, StartsAtAKeyFrameAndFollowsAChangeOfCodec)
{
    config.GetConfigBaseData().bUseHWCodec = 1;
    // Two frames before the second key frame, so 28 and 29 are refused and 30 is the first one
    // shown.
    splitter.next = footage::framesPerGop - 2;
    ASSERT_EQ(reader->Open(&splitter), 0);
    EXPECT_EQ(config.GetConfigBaseData().bUseHWCodec, 0);
    EXPECT_EQ(showNext(), VERR_PLAYER_WAIT_KEYFRAME);
    EXPECT_EQ(showNext(), VERR_PLAYER_WAIT_KEYFRAME);
    for (int number = 30; number < 60; ++number) {
        ASSERT_EQ(showNext(), 0);
        ASSERT_TRUE(shows(number)) << number;
    }

    // The position stays at 60, which is also a key frame, so the new decoder can start there at
    // once.
    splitter.clip = &footage::video(footage::Scene::Yard, footage::Quality::High, footage::VideoCodec::H265);
    splitter.script = {{VERR_SPLITER_CODEINFO_CHANGED, ""}};
    EXPECT_EQ(showNext(), VERR_MEDIACODEC_RESTART);
    for (int number = 60; number < footage::framesPerLoop; ++number)
        ASSERT_EQ(showNext(), 0) << number;
    EXPECT_TRUE(shows(footage::framesPerLoop - 1));
    // The width of the new clip proves that the video information was taken over with the codec.
    EXPECT_EQ(frame->dwWidth, 1280u);
    EXPECT_EQ(showNext(), VERR_VIDEO_END);
}

TEST_F(Reader, RefusesOtherCodecs)
{
    footage::Clip clip = *splitter.clip;
    clip.codec = fourCC("mjpg");
    splitter.clip = &clip;
    EXPECT_EQ(reader->Open(&splitter), VERR_VIDEOCODEC_UNSUPPORT);
    // The refused Open leaves no decoder behind, which is what the read reports.
    EXPECT_EQ(showNext(), VERR_READER_NOT_INIT);
}

TEST_F(Reader, SeeksToTheKeyFrameOrToTheExactTime)
{
    ASSERT_EQ(reader->Open(&splitter), 0);
    uint32_t time = 8000;
    EXPECT_EQ(reader->Seek(&time), VERR_SPLITER_BEYOND_END);
    EXPECT_EQ(showNext(), VERR_VIDEO_END);

    // This seek also has to lift the end state that the one before it left behind.
    EXPECT_EQ(reader->Seek(&(time = 3000)), 0);
    EXPECT_EQ(time, 2000u);
    EXPECT_EQ(showNext(), 0);
    // Frame 30 is the key frame at 2000 ms, as the clip has 15 frames a second.
    EXPECT_TRUE(shows(30));

    int32_t exact = 0;
    reader->SetConfig(Vosk_OPT_UTILITY_SEEK_MODE, &exact);
    EXPECT_EQ(reader->Seek(&(time = 3000)), 0);
    EXPECT_EQ(showNext(), 0);
    // The frames from 2000 up to 3000 are decoded and dropped within the single read, so the first
    // one handed out has the exact time.
    EXPECT_EQ(frame->dwTimeStamp, 3000u);
}

TEST_F(Reader, GoesOnWithTheNextFrameAfterARefusedSeek)
{
    ASSERT_EQ(reader->Open(&splitter), 0);
    ASSERT_EQ(showNext(), 0);
    splitter.seekResult = VERR_UNSUPPORTED;
    uint32_t time = 3000;
    EXPECT_EQ(reader->Seek(&time), VERR_SOURCE_SEEK_FAILED);
    ASSERT_EQ(showNext(), 0);
    // Frame 1 is no key frame. It can be shown only if the refused seek left the decoder and its
    // reference frames as they were.
    EXPECT_TRUE(shows(1));
}

TEST_F(Reader, ReportsAChangeOfTheFishEyeModeEvenAfterASeek)
{
    ASSERT_EQ(reader->Open(&splitter), 0);
    int32_t mode = 1;
    config.GetConfigBaseData().dwFishEyeMode = mode;
    reader->GlobalConfigObserverUpdate(Vosk_OPT_RENDERER_FISHEYE_MODE, &mode);
    uint32_t time = 2000;
    // Neither the seek nor the flush may clear the pending change, or the reader would go on with
    // the old decoder.
    reader->Seek(&time);
    reader->Flush();
    EXPECT_EQ(reader->ReadVideoFrame(frame), VERR_MEDIACODEC_RESTART);
}

TEST_F(Reader, KeepsAPausedFrameWhenTheWindowIsCoveredHiddenOrResized)
{
    ASSERT_EQ(reader->Open(&splitter), 0);
    ASSERT_EQ(showNext(), 0);
    ASSERT_EQ(showNext(), 0);
    // A larger window at the same place covers the first one and goes away again. Nothing is drawn
    // from here on, so the picture must come back without the reader's caller.
    screen.destroy(screen.createWindow(0, 0, 700, 400));
    EXPECT_TRUE(shows(1));
    screen.setVisible(window, false);
    screen.setVisible(window, true);
    EXPECT_TRUE(shows(1));
    screen.resize(window, 961, 541);
    EXPECT_TRUE(shows(1));

    screen.destroy(window);
    // A draw without a window is skipped silently, so playback goes on.
    EXPECT_EQ(showNext(), 0);
}

TEST_F(Reader, LeavesItsPictureToTheNextSourceUnlessItWasStopped)
{
    for (int32_t isShown : {1, 0}) {
        SCOPED_TRACE(isShown);
        splitter.next = 0;
        ASSERT_EQ(reader->Open(&splitter), 0);
        ASSERT_EQ(showNext(), 0);
        EXPECT_TRUE(shows(0));
        reader->SetConfig(Vosk_OPT_RENDERER_STATUS, &isShown);
        reader->Close();
        screen.setVisible(window, false);
        // The height differs between the passes, 542 and then 541, so that the second resize is a
        // real change too.
        screen.resize(window, 961, 541 + isShown);
        screen.setVisible(window, true);
        if (isShown)
            EXPECT_TRUE(shows(0));
        else
            EXPECT_EQ(screen.capture(window).at(10, 10), 0xFF000000);
    }
}

TEST_F(Reader, DrawsDetectionsAndZoomsAroundThePointer)
{
    // A man at (100, 100), 40 by 60 pixels.
    const int32_t person[16] = {1, 0, 1, 7, 100, 100, 40, 60};
    // The item takes the time of frame 0, which is how the overlay is found when that frame is
    // drawn.
    splitter.script = {{VERR_SPLITER_AI_DATA, {reinterpret_cast<const char *>(person), sizeof person}}};
    config.GetConfigBaseData().dwFaceParamLen = 1;
    const auto isGreenAt = [&](int x, int y) {
        return eventually([&] { return screen.capture(window).at(x, y) == 0xFF00FF00; });
    };
    ASSERT_EQ(reader->Open(&splitter), 0);
    EXPECT_EQ(showNext(), VERR_NOT_READY);
    EXPECT_EQ(showNext(), 0);
    // The middle of the right edge: 100 + 40 across and 100 + 60 / 2 down. Video and window are
    // both 640x360, so nothing is scaled.
    EXPECT_TRUE(isGreenAt(140, 130));

    ViewState &view = config.GetConfigBaseData().viewState;
    {
        const std::lock_guard lock(view.viewMutex);
        view.dZoomScale = 2;
        view.dZoomCentreX = view.dZoomCentreY = 100;
    }
    // Draws the same picture again, so only the view has changed.
    draw();
    // A point p moves to 100 + 2 * (p - 100): the right edge goes from 140 to 180 and the middle
    // from 130 to 160. The left edge lies on the centre and stays at 100.
    EXPECT_TRUE(isGreenAt(180, 160));
    EXPECT_TRUE(isGreenAt(100, 160));
}

TEST_F(Reader, WritesSnapshotsAtTheSizeOfTheWindowOrOfTheVideo)
{
    const std::string path = os::writableFolder() + "/snapshot.jpg";
    const auto snapshot = [&](bool isOriginalSize) {
        _tagVoskSnapshotInfo request{path.c_str(), isOriginalSize}, *address = &request;
        std::string jpeg;
        // An empty string stands for a failed snapshot or an unreadable file.
        return reader->Snapshot(&address) == 0 && os::readFile(path, jpeg) ? jpeg : "";
    };
    const auto width = [&] { return media::FileDemuxer::open(path)->videoFormat()->width; };
    // Half the size of the video, so that the width of the file tells which of the two sizes was
    // used.
    screen.resize(window, 320, 180);
    ASSERT_EQ(reader->Open(&splitter), 0);
    EXPECT_EQ(snapshot(true), "") << "nothing has been shown yet";

    ASSERT_EQ(showNext(), 0);
    ASSERT_NE(snapshot(false), "");
    EXPECT_EQ(width(), 320);
    const std::string plain = snapshot(true);
    EXPECT_EQ(width(), 640);

    char font[] = "/usr/share/fonts/opentype/inter/Inter-Regular.otf";
    config.SetConfig(Vosk_OPT_RENDERER_FONT_PATH, font);
    config.SetStartTime4WaterMarker(1700000000000);
    config.GetConfigBaseData().bSnapshotWithPosition = 1;
    // The watermark needs the font, the start time and the option together. It forces the size of
    // the video, so the plain picture of that size is the right one to compare with.
    EXPECT_NE(snapshot(false), plain) << "the watermark is missing";
    EXPECT_EQ(width(), 640);
}

TEST_F(Reader, TellsTheShapeOfPixelsThatAreNotSquare)
{
    const footage::Clip clip = makeClip("testsrc2=size=704x576:duration=0.2,setsar=12/11 -c:v libx264 -bf 0");
    splitter.clip = &clip;
    ASSERT_EQ(reader->Open(&splitter), 0);
    ASSERT_EQ(showNext(), 0);
    EXPECT_EQ(frame->dwWidth, 704u);
    // 704 * 12 / 11 = 768, while dwWidth keeps the stored width.
    EXPECT_EQ(frame->dwShownWidth, 768u);

    const std::string path = os::writableFolder() + "/snapshot.jpg";
    _tagVoskSnapshotInfo request{path.c_str(), true}, *address = &request;
    ASSERT_EQ(reader->Snapshot(&address), 0);
    EXPECT_EQ(media::FileDemuxer::open(path)->videoFormat()->width, 768);
}

// Large frames of a recording are decoded by several threads, which return them later.
TEST_F(Reader, GivesEachFrameItsOwnTimeAndReturnsTheLastOnes)
{
    for (const std::string size : {"640x360", "2560x1440"}) {
        for (const std::string codec :
             {"libx264 -bf 0", "libx264 -bf 3", "libx265 -x265-params log-level=none:bframes=3"}) {
            SCOPED_TRACE(size + " " + codec);
            // The frames become brighter.
            const footage::Clip clip = makeClip("color=black:size=32x18:rate=25:duration=0.8,"
                                                "geq=lum=16+10*N:cb=128:cr=128,scale=" +
                                                size + " -c:v " + codec + " -preset ultrafast");
            // The clip has 0.8 * 25 = 20 frames of 40 ms. Brightness rises by 10 a frame, so a
            // tolerance of 4 cannot take a frame for its neighbour.
            splitter.clip = &clip;
            splitter.next = 0;
            ASSERT_EQ(reader->Open(&splitter), 0);
            int count = 0, result = 0;
            while (result != VERR_VIDEO_END) {
                result = reader->ReadVideoFrame(frame);
                // A decoder that reorders or uses threads first takes packets without returning a
                // frame; those it still holds come out before the end is reported.
                if (result != 0)
                    continue;
                EXPECT_EQ(frame->dwTimeStamp, count * 40u);
                EXPECT_NEAR(static_cast<AVFrame *>(frame->pPicture)->data[0][0], 16 + 10 * count, 4);
                ++count;
            }
            EXPECT_EQ(count, 20);

            uint32_t time = 0;
            // Frames and times left from the first run must not appear after the seek, so the next
            // frame has to be the one at 0 again.
            EXPECT_EQ(reader->Seek(&time), 0);
            do
                result = reader->ReadVideoFrame(frame);
            while (result == VERR_SPLITER_NEED_MORE);
            EXPECT_EQ(result, 0);
            EXPECT_EQ(frame->dwTimeStamp, 0u);
            reader->Close();
        }
    }
}

TEST_F(Reader, DelaysNoFrameOfALiveView)
{
    const footage::Clip clip =
        makeClip("testsrc2=size=2560x1440:rate=25:duration=0.4 -c:v libx264 -bf 0 -preset ultrafast");
    // Without B-frames there is no reordering, so any delay at this size would come from decoding
    // in several threads.
    splitter.clip = &clip;
    splitter.isLive = true;
    ASSERT_EQ(reader->Open(&splitter), 0);
    for (const footage::Frame &sent : clip.frames) {
        // A single read must give the frame just sent; a result that asks for more data fails the
        // test.
        ASSERT_EQ(reader->ReadVideoFrame(frame), 0);
        EXPECT_EQ(frame->dwTimeStamp, sent.time);
    }
}
