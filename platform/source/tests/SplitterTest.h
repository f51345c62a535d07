/*
 * Gives each test a splitter with a configuration of its own, and turns its polling interface into
 * calls that wait. Callbacks get the address of the fixture or of its list as an integer and
 * append to the lists that the tests check. The read helpers build on each other: one tries once,
 * one waits while nothing is ready, and one collects frames up to a final result. Tests set the
 * timeline before they open or switch the source, which takes it from the configuration.
 */
#pragma once

#include <Ardley/Results.h>
#include <Footage/Footage.h>
#include <Quillan/QuillanSplitter.h>
#include <Testbed/Eventually.h>

#include <gmock/gmock.h>

using namespace testing;
using testbed::eventually;
using namespace vosk;

struct ReadFrame
{
    int result = VERR_NOT_READY;
    std::string data;
    uint32_t time = 0;
    uint32_t span = 0;
    uint32_t isKey = 0;
};

// A splitter with its configuration, and the events that it has sent.
struct SplitterTest : Test
{
    SplitterTest()
    {
        // The lambda cannot capture anything, as it has to become a plain function pointer. The
        // fixture travels in the user value instead.
        _tag_WJ2SPLITERCallback callback{reinterpret_cast<int64_t>(this), [](const SourceMessage *event, int64_t user) {
                                             if (event->dwType == MESSAGE_KIND_SOURCE)
                                                 reinterpret_cast<SplitterTest *>(user)->events.push_back(
                                                     event->dwCode);
                                             return 0;
                                         }};
        config.SetConfig(Vosk_OPT_SOURCE_EVENT_CALLBACK, &callback);
        CreateSourceInstance(&splitter);
        splitter->SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, &config);
    }
    // Members of a derived fixture are gone by now. One whose source uses them has to close the
    // splitter in its own destructor.
    ~SplitterTest() override { ReleaseSourceInstance(splitter); }

    // The times of the video frames that a recorder receives from now on.
    std::vector<uint32_t> &startRecording()
    {
        WJ2SPLITTERRECORDCALLBACK sink{
            reinterpret_cast<int64_t>(&recorded), [](const StreamPacket *frame, int64_t user) {
                if (frame->bVideo)
                    reinterpret_cast<std::vector<uint32_t> *>(user)->push_back(frame->timestart);
                return 0;
            }};
        // Cleared before the callback is set, so that nothing it receives is lost.
        recorded.clear();
        config.SetConfig(Vosk_OPT_SOURCE_RECORD_CALLBACK, &sink);
        return recorded;
    }
    void stopRecording() { config.SetConfig(Vosk_OPT_SOURCE_RECORD_CALLBACK, nullptr); }

    // Both are UTC milliseconds. The tests use a start of 0 for a live view.
    void setTimeline(int64_t start, int64_t end)
    {
        int64_t timeline[] = {1, start, end};
        config.SetConfig(Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, timeline);
    }

    int push(const std::string &bytes)
    {
        return splitter->PushMediaData(reinterpret_cast<const uint8_t *>(bytes.data()), bytes.size());
    }

    // The error, once the source has this status.
    int waitForStatus(QuillanSourceStatus wanted)
    {
        IQuillanSourceControl *control = nullptr;
        splitter->GetSourceControl(&control);
        uint32_t status = 0;
        int error = 0;
        // Each poll stores the error and then compares the status, so the error returned belongs
        // to the same call as the status.
        EXPECT_TRUE(eventually([&] { return error = control->GetStatus(&status, nullptr, nullptr), status == wanted; }))
            << status << ", error " << error;
        return error;
    }

    ReadFrame tryVideo()
    {
        ReadFrame frame;
        int32_t size = 0;
        frame.result =
            splitter->ReadVideoFrame(buffer.data(), buffer.size(), &size, &frame.time, &frame.span, &frame.isKey);
        // After a failure the size may be the one that was needed, which can exceed the buffer, so
        // it counts only on success.
        frame.data.assign(buffer.begin(), buffer.begin() + (frame.result == VERR_NONE ? size : 0));
        return frame;
    }

    ReadFrame readVideo()
    {
        ReadFrame frame;
        // If the wait runs out, the frame still says VERR_NOT_READY, which also ends readUntil().
        eventually([&] { return (frame = tryVideo()).result != VERR_NOT_READY; });
        return frame;
    }

    // The frames up to the first result that is not 0, which must be `last`.
    std::vector<ReadFrame> readUntil(int last)
    {
        std::vector<ReadFrame> frames;
        // The result that ends the loop is appended too, and is taken off again after the check.
        while (frames.emplace_back(readVideo()).result == VERR_NONE) {
        }
        EXPECT_EQ(frames.back().result, last);
        frames.pop_back();
        return frames;
    }

    static std::string path(const std::string &name) { return std::string(getenv("HOME")) + '/' + name; }

    const footage::Clip &video = footage::video(footage::Scene::Yard);
    const footage::Clip &aac = footage::audio(footage::AudioCodec::Aac);
    // Makes a stream end with VERR_SPLITER_DATA_END once its frames are read.
    const std::string endMark = footage::packet(201, 0, 0, 0, 0, "");
    GlobalConfiger config;
    IQuillanSplitter *splitter = nullptr;
    std::vector<uint32_t> events;
    std::vector<uint32_t> recorded;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(1 << 20);
};
