/*
 * Stands in for the source, the readers and the display, so that the engine plays a clip that
 * exists only as time stamps. The factory functions at the end hand out objects that keep no state
 * of their own: each reads and changes the one global source, which the tests set up and inspect.
 * A read checks first for scripted failures or stalls, then hands out a frame at the current time
 * and moves that time on. Video and audio have separate positions, which only meet when the engine
 * seeks both.
 */
#include "ScriptedSource.h"

#include "Support.h"

#include <Brakka/VoskDisplay.h>
#include <Quillan/QuillanSplitter.h>
#include <Tessary/TessaryReader.h>
#include <Thessow/VoskAVReader.h>

#include <algorithm>
#include <thread>

using namespace vosk;

// Assigning {} resets the script and all records at once, also for readers that already exist.
ScriptedSource source;

namespace {

// T has to match the type that the caller reads through the pointer. Where the field has another
// type it is named explicitly, as with int32_t for the flag of a live source.
template <typename T>
int answer(void *value, T content)
{
    optionValue<T>(value) = content;
    return VERR_NONE;
}

uint32_t nextKeyFrame()
{
    // The result lies after the current position even if that is a key frame itself: both 1000 and
    // 1040 give 2000.
    return (source.videoTime / 1000 + 1) * 1000;
}

// A stall takes precedence over the end. The duration itself is already past the end, as the last
// frame starts before it.
int availability(uint32_t time, int endResult)
{
    if (source.status == Vosk_SOURCE_PLAY_STATUS_BUFFERING)
        return VERR_NOT_READY;
    return time < source.duration ? VERR_NONE : endResult;
}

_tag_video_info videoInfo()
{
    return {fourCC("264 "), source.duration, 640, 360};
}

_tag_audio_info audioInfo()
{
    return {fourCC("711a"), source.duration, 1, 16, 2, 8000};
}

// One object serves as both the source and its control, so the control lives exactly as long as
// the source.
struct Splitter final : IQuillanSplitter, IQuillanSourceControl
{
    int Play() override { return 0; }
    int Pause() override { return 0; }
    int Stop() override { return 0; }
    int GetStatus(uint32_t *status, uint32_t *, uint32_t *) override
    {
        *status = source.status;
        // The error is the return value and the status an output, so both reach the player in one
        // call.
        return source.error;
    }

    int Open(const char *) override { return source.openResult; }
    int Close() override { return 0; }
    int Reset() override { return 0; }
    int GetClipInfo(_tag_clip_info *info) override
    {
        return answer(info, _tag_clip_info{0, source.duration, 640, 360, 0, source.hasAudio, source.hasVideo});
    }
    int GetAudioInfo(_tag_audio_info *info) override { return answer(info, audioInfo()); }
    int GetVideoInfo(_tag_video_info *info) override { return answer(info, videoInfo()); }
    // Frames come only from the readers below, so reading or seeking directly on the source is
    // refused.
    int ReadAudioFrame(uint8_t *, int32_t, int32_t *, uint32_t *, uint32_t *) override { return VERR_UNSUPPORTED; }
    int ReadVideoFrame(uint8_t *, int32_t, int32_t *, uint32_t *, uint32_t *, uint32_t *) override
    {
        return VERR_UNSUPPORTED;
    }
    int Seek(uint32_t, uint32_t *) override { return VERR_UNSUPPORTED; }
    int IsSeekable() override { return !source.isLive; }
    int GetSourceControl(IQuillanSourceControl **control) override
    {
        // A source whose status is 0 offers no control.
        return answer<IQuillanSourceControl *>(control, source.status ? this : nullptr);
    }
    int SwitchDataSource(const char *) override { return 0; }
    int PushMediaData(const uint8_t *, uint32_t) override { return 0; }

    int GetConfig(uint32_t id, void *value) override
    {
        switch (id) {
        case Vosk_OPT_SOURCE_NEXT_KEYFRAME:
            return answer(value, nextKeyFrame());
        case Vosk_OPT_SOURCE_POSITION:
            return answer(value, source.videoTime);
        case Vosk_OPT_SOURCE_IS_LIVE:
            return answer<int32_t>(value, source.isLive);
        default:
            return VERR_UNSUPPORTED;
        }
    }

    int SetConfig(uint32_t, void *) override { return 0; }
};

struct VideoReader final : IVoskAVReader
{
    int Open(IQuillanSplitter *) override { return 0; }
    int Close() override { return 0; }
    int Initialize(IQuillanSplitter *) override { return source.hardwareInitResult; }
    int Uninitialize() override { return 0; }
    int Flush() override { return 0; }
    int GetVideoInfo(_tag_video_info *) override { return 0; }
    int GetAudioInfo(_tag_audio_info *) override { return 0; }
    int ReadAudioFrame(uint8_t *, int32_t, int32_t *, uint32_t *, uint32_t *) override { return 0; }
    int Reserved() override { return 0; }
    int Snapshot(_tagVoskSnapshotInfo **) override { return 0; }

    int ReadVideoFrame(std::shared_ptr<VideoFrame> frame) override
    {
        // Scripted results come before anything else and leave the position alone, so a failed
        // read doesn't cost a frame.
        if (!source.videoResults.empty()) {
            const int result = source.videoResults.front();
            source.videoResults.pop_front();
            return result;
        }
        if (const int result = availability(source.videoTime, VERR_VIDEO_END))
            return result;
        // The hold-up happens in the middle of a read, as with a network that stalls. The position
        // moves on afterwards, so the next read is fast again.
        if (source.slowFrameTime != 0 && source.videoTime == source.slowFrameTime)
            std::this_thread::sleep_for(std::chrono::milliseconds(400));
        frame->dwTimeStamp = source.videoTime;
        frame->dwTimeSpan = source.frameSpan;
        frame->dwShownWidth = source.shownWidth;
        source.videoTime += source.frameSpan;
        // The time is noted after any hold-up, so it tells when the frame was handed out and not
        // when it was asked for.
        source.readTimes.push_back(monotonicMs());
        return 0;
    }

    int Seek(uint32_t *time) override
    {
        ++source.seeks;
        // Other times are rounded down to a key frame, 2500 to 2000, and the caller gets the time
        // that was really reached.
        source.videoTime = *time = *time == SeekNextKeyFrame ? nextKeyFrame() : *time / 1000 * 1000;
        return 0;
    }

    int SetConfig(uint32_t id, void *) override
    {
        // Once set, the flag survives other options; only a new reader clears it.
        source.hasReaderSplitterMutex |= id == Vosk_OPT_MEIDACODEC_SPLITTER_MUTEX;
        return 0;
    }

    int GetConfig(uint32_t id, void *value) override
    {
        return id == Vosk_OPT_DEMUXER_FRAMEINFO ? answer(value, FrameInfo{640, 360}) : VERR_UNSUPPORTED;
    }
};

struct AudioReader final : ITessaryReader
{
    int Open(IQuillanSplitter *) override { return 0; }
    int Close() override { return 0; }
    int Flush() override { return 0; }
    int SetConfig(uint32_t, void *) override { return 0; }
    int GetConfig(uint32_t, void *) override { return VERR_UNSUPPORTED; }

    int ReadFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span) override
    {
        // Audio that is announced but not sent looks like audio that is late, not like the end of
        // the track.
        if (const int result = source.sendsAudio ? availability(source.audioTime, VERR_AUDIO_END) : VERR_NOT_READY)
            return result;
        if (source.cameraSpeed != 0) {
            // The camera is taken to have started 250 ms before the first read, so some sound is
            // ready at once: at a speed of 0.96 it is 240 ms, three units of 80.
            source.cameraStart = source.cameraStart ? source.cameraStart : monotonicMs() - 250;
            // A unit is available only when the camera has recorded it to its end by its own
            // clock, which runs at cameraSpeed.
            if (source.audioTime + capacity / 16 > double(monotonicMs() - source.cameraStart) * source.cameraSpeed)
                return VERR_NOT_READY;
        }
        // The bytes differ from 0, so a listener can tell this sound from silence.
        std::fill_n(buffer, *size = capacity, 0x11);
        *time = source.audioTime;
        // 8000 samples a second of 2 bytes are 16 bytes a millisecond, so a buffer of 1280 bytes
        // holds 80 ms.
        source.audioTime += *span = capacity / 16;
        source.audioReadTimes.push_back(monotonicMs());
        return 0;
    }

    int Seek(uint32_t *time) override
    {
        // The audio goes exactly where it is told. It lands on a key frame only if the engine
        // passes on the time that the video reader returned.
        source.audioTime = *time;
        return 0;
    }
};

int createVideoReader(int id, IVoskAVReader **reader)
{
    // Hardware and software readers behave alike here and differ only in the recorded id, which
    // shows the order in which they were tried.
    source.createdReaders.push_back(id);
    source.hasReaderSplitterMutex = false;
    *reader = new VideoReader;
    return 0;
}

template <typename T>
int release(T *object)
{
    delete object;
    return 0;
}

} // namespace

int CreateSourceInstance(IQuillanSplitter **splitter)
{
    return answer<IQuillanSplitter *>(splitter, new Splitter);
}
int ReleaseSourceInstance(IQuillanSplitter *splitter)
{
    return release(splitter);
}
int CreateTessaryInstance(int, ITessaryReader **reader)
{
    return answer<ITessaryReader *>(reader, new AudioReader);
}
int ReleaseTessaryInstance(int, ITessaryReader *reader)
{
    // The object is deleted as the type that CreateTessaryInstance() has made, so this doesn't
    // rely on a virtual destructor in the interface. It holds only for readers that come from
    // there.
    return release(static_cast<AudioReader *>(reader));
}
int CreateHWThessowInstance(int id, IVoskAVReader **reader)
{
    return createVideoReader(id, reader);
}
int CreateSWThessowInstance(int id, IVoskAVReader **reader)
{
    return createVideoReader(id, reader);
}
int ReleaseHWThessowInstance(int, IVoskAVReader *reader)
{
    return release(reader);
}
int ReleaseSWThessowInstance(int, IVoskAVReader *reader)
{
    return release(reader);
}

std::shared_ptr<DisplayConfigKit> CreateVoskDisplay(DisplayConfig *, GlobalConfiger *)
{
    // There is no display, so the player has to run without one; frames are read but not drawn.
    return nullptr;
}
