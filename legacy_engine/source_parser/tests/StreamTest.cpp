/*
 * Checks the parser on a live stream that it reads through a handle of the stream buffer. The
 * fixture starts the service, connects the buffer to its relay server and names the handle in the
 * address. Each test calls play before it reads, and then compares the frames, events and codes
 * that Reader has collected. The handle has to outlive the parser's use of it, which fixes the
 * order of the clean-up.
 */
#include "Reader.h"

#include <Corvane/Corvane.h>
#include <Footage/Footage.h>
#include <Testbed/Service.h>

#include <chrono>
#include <cstdio>
#include <mutex>

using namespace testing;
using namespace std::chrono_literals;

namespace {

constexpr char camera[] = "WW24011101";

// A live camera behind the testbed's relay server, and the stream buffer that a host has connected to it.
struct Stream : Test
{
    Stream()
    {
        KESH::_TCPBufferInitParam init{};
        snprintf(init.workdir, sizeof init.workdir, "%s", getenv("DORVIK_WRITABLE_FOLDER"));
        EXPECT_EQ(KESH::KQ_player_tcpbuffer_init(&init), 0);

        KESH::_TCPBufferConnectParam connection{};
        // The field is taken by reference and so stays an array: sizeof gives its full size, and a
        // text that is too long is cut with its final null in place.
        const auto set = [](auto &field, const std::string &text) {
            snprintf(field, sizeof field, "%s", text.c_str());
        };
        set(connection.servername, "127.0.0.1");
        connection.port = service.relay().port();
        set(connection.streamname, "720p");
        set(connection.username, "lin");
        set(connection.password, "willow-password");
        set(connection.devicename, "client-1");
        set(connection.deviceid, "client-1");
        set(connection.dstdeviceid, camera);
        set(connection.cloudtoken, service.openSession());
        set(connection.unifiedid, "unified-1");
        connection.channelno = -1;
        KESH::_tagtsParam param{&connection, nullptr, sizeof connection, 0};
        handle = KESH::KQ_player_ts_create(&param, KESH::FLAG_CHECK_HANDLES | KESH::FLAG_MESSAGE_STREAM);
        // HandleStream::open reads the handle back from this decimal number.
        address = "tcpliveview://tcphandle=" + std::to_string(intptr_t(handle));
    }
    ~Stream() override
    {
        // The parser reads from the handle, so it closes first. The reader itself is destroyed
        // only after this body, when the handle is gone.
        reader.parser->Close();
        KESH::KQ_player_ts_destroy(handle);
        KESH::KQ_player_tcpbuffer_uninit();
    }

    void play()
    {
        EXPECT_EQ(KESH::KQ_player_start_playback(handle, true, 0, KESH::CHANNEL_MODE_RELAY, "play-1", nullptr), 0);
    }

    testbed::Service service;
    void *handle = nullptr;
    std::string address;
    Reader reader;
};

struct Recorder
{
    // Guards the frames, so that the callback may come on another thread. The test looks at them
    // only after Close.
    std::mutex mutex;
    std::vector<std::pair<uint32_t, std::string>> frames[2]; // by isVideo
};

} // namespace

TEST_F(Stream, LiveFramesGoToTheReaderAndToTheRecordCallback)
{
    Recorder recorder;
    reader.set(WJ2_CFG_SPLITTER_RECORD_CALLBACK,
               WJ2SPLITTERRECORDCALLBACK{&recorder, [](const WJ2SPLITTERRECORDCBDATA *frame, void *user) {
                                             auto &self = *static_cast<Recorder *>(user);
                                             const std::lock_guard lock(self.mutex);
                                             self.frames[frame->isVideo].emplace_back(
                                                 frame->time, std::string(frame->data, frame->data + frame->size));
                                             return 0;
                                         }});
    play();
    ASSERT_EQ(reader.read(address, [this] { return reader.video.size() >= 150; }), 0);

    const auto begin = std::chrono::steady_clock::now();
    reader.parser->Close();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 1s);

    EXPECT_TRUE(reader.video[0].isKey);
    EXPECT_EQ(reader.video[0].time, 0u);
    // At 15 pictures a second this is 10000; the last of 150 pictures has the number 149 and the
    // time 9933, within the 100 allowed.
    EXPECT_NEAR(reader.video.back().time, 150 * 1000 / footage::framesPerSecond, 100);
    EXPECT_NEAR(reader.audio.back().time, reader.video.back().time, 200);
    const double cameraTime = (time(nullptr) - 4 * 60) * 1000.0; // its clock is slow
    // 150 live pictures take about 10 s to arrive, so the stream began that long ago by the
    // camera's clock.
    EXPECT_NEAR(reader.descriptions[0].startTime, cameraTime - 10000, 5000);
    for (const bool isVideo : {false, true}) {
        const std::vector<Reader::Frame> &read = isVideo ? reader.video : reader.audio;
        // The callback may have had frames that the test did not read any more, so only the
        // beginning of its list is compared.
        ASSERT_GE(recorder.frames[isVideo].size(), read.size());
        for (size_t i = 0; i < read.size(); ++i)
            ASSERT_EQ(recorder.frames[isVideo][i], std::pair(read[i].time, read[i].data)) << i;
    }
}

TEST_F(Stream, AStallIsReportedAndLosesNothing)
{
    play();
    service.relay().addFault(camera, {testbed::StreamFault::Stall, 2000});
    ASSERT_EQ(reader.read(address, [this] { return reader.video.size() >= 90; }), 0);
    reader.parser->Close();
    // Other events may come as well, and the order is not checked.
    EXPECT_THAT(reader.events, IsSupersetOf({WJ2_SPLITTER_BUFFERING_BEGAN, WJ2_SPLITTER_BUFFERING_ENDED}));
    // A lost picture would show as a step of about 133 ms.
    for (size_t i = 1; i < reader.video.size(); ++i)
        ASSERT_NEAR(reader.video[i].time - reader.video[i - 1].time, 66, 2) << i;
}

TEST_F(Stream, AnEndedOrMissingStreamEndsInOneCode)
{
    play();
    service.relay().addFault(camera, {testbed::StreamFault::Error, 5});
    // No isEnough here: the read goes on until the source fails.
    EXPECT_EQ(reader.read(address), WJ2_ERR_UNKNOWN);
    EXPECT_EQ(Reader().read("rtpliveview://tcphandle=12345"), WJ2_ERR_OPEN_FAILED);
}
