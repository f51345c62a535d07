/*
 * Plays live and recorded video over the relay and checks the records that the library hands to
 * its reader. With a playing camera, payloads are compared with the frames of a known clip. With a
 * silent camera, the tests send handmade packages themselves and compare the outcome as one short
 * text per record. Most such series end with a package of type 200, which comes out as a mark:
 * reading up to it shows what passed and also what was dropped. The last test replaces the read
 * buffer with a callback.
 */
#include "StreamTest.h"

#include <Footage/Footage.h>

#include <cstring>

using namespace testing;
using Media = StreamTest;

namespace {

constexpr std::int64_t hour = 3600 * 1000;

std::int64_t utcOf(const Record &record)
{
    // A time record holds 64 bits, and start_time is just where they begin, so eight bytes are
    // copied from its address on. Reading the field alone would lose the upper half, which a
    // current time in milliseconds needs.
    std::int64_t utc;
    std::memcpy(&utc, &record.header.start_time, sizeof utc);
    return utc;
}

bool isVideoConfig(const Record &record)
{
    return record.header.package_type == PACKAGE_VIDEO_CONFIG;
}

bool isMark(const Record &record)
{
    return record.header.package_type == PACKAGE_PLAYBACK_MARK_200;
}

// "type:payload@time" for each record before the closing mark.
std::vector<std::string> summary(std::vector<Record> records)
{
    // The vector is a copy, so the caller keeps its mark. It must not be empty, as pop_back needs
    // an element to remove.
    records.pop_back();
    std::vector<std::string> lines;
    for (const auto &[header, payload] : records)
        lines.push_back(std::to_string(header.package_type) + ":" + payload + "@" + std::to_string(header.start_time));
    return lines;
}

const footage::Clip &clip(footage::Quality quality = footage::Quality::Standard)
{
    return footage::video(footage::Scene::Entrance, quality);
}

std::string videoConfig(footage::Quality quality)
{
    return footage::configPayload(clip(quality), &footage::audio(footage::AudioCodec::Aac), clip(quality).config);
}

} // namespace

TEST_F(Media, LiveViewDeliversTheCamerasFramesByteForByte)
{
    const auto stream = connect();
    stream->play();
    const std::vector<Record> records = stream->readFrames(35);

    ASSERT_GT(records.size(), 35u);
    EXPECT_EQ(records[0].payload, videoConfig(footage::Quality::Standard));
    EXPECT_EQ(records[1].header.package_type, PACKAGE_AUDIO_CONFIG);
    EXPECT_EQ(records[2].header.package_type, PACKAGE_UTC);
    // The simulated camera's clock runs four minutes behind, so the expected time is now() less
    // 240000, give or take a minute.
    EXPECT_NEAR(utcOf(records[2]), now() - 4 * 60000, 60000) << "by the slow clock of the camera";
    // Counting starts at the record after the two configurations and the time record. From there
    // each video frame must have the next number, so a lost or doubled frame shows up at once.
    std::uint32_t sequence = records[3].header.seq;
    int audioFrames = 0;
    for (std::size_t i = 3; i < records.size(); ++i) {
        const auto &[header, payload] = records[i];
        audioFrames += header.package_type == PACKAGE_AUDIO;
        if (header.package_type != PACKAGE_VIDEO)
            continue;
        // Frames are found by content, not by position, because live view may join the clip at any
        // of its key frames.
        const auto frame = std::find_if(clip().frames.begin(), clip().frames.end(),
                                        [&](const footage::Frame &each) { return each.data == records[i].payload; });
        ASSERT_NE(frame, clip().frames.end());
        EXPECT_EQ(header.seq, sequence++);
        EXPECT_EQ(header.key_frame, frame->isKey);
        // A time record stands directly before a key frame and before no other video frame.
        EXPECT_EQ(records[i - 1].header.package_type == PACKAGE_UTC, frame->isKey);
    }
    EXPECT_GT(audioFrames, 30);
    EXPECT_GT(KQ_player_get_ipcamtime(stream->handle), utcOf(records[2]) + 2000);

    EXPECT_EQ(stream->events(Event::Typed, NOTIFY_BASE_TIME).at(0).json["basetime"], utcOf(records[2]));
    EXPECT_EQ(stream->await(Event::Typed, NOTIFY_LIVE_COUNT).at(0).json["livecount"], 1);
    EXPECT_EQ(stream->events(Event::Typed, NOTIFY_LINK_SWITCH).at(0).json,
              (Json{{"deviceid", camera}, {"channelno", -1}, {"mode1", "none"}, {"mode2", "relay"}}));
    EXPECT_EQ(stream->events(Event::Status, TALK_IDLE).at(0).json["value"], 1);
    EXPECT_EQ(relay.frames(camera, RelayFrame::Command, 1).at(0).requestId, "play-1");

    stream->stop();
    // The viewer count is read after the relay has received command 2, the stop. Without this wait
    // the relay might still count the viewer.
    relay.waitForFrames(camera, RelayFrame::Command, 2);
    EXPECT_EQ(relay.viewerCount(camera), 0);
    EXPECT_EQ(KQ_player_get_ipcamtime(stream->handle), 0);
    const Json report = stream->awaitReport("rlive");
    EXPECT_EQ(report["reqid"], "play-1");
    EXPECT_GE(report["data"]["vcnt"], 35);
    EXPECT_EQ(report["data"]["vlost"], 0);
}

TEST_F(Media, TheSizeChangesAtAKeyFrame)
{
    const auto stream = connect();
    stream->play();
    // Reading one frame takes the first configuration out of the way, so that the next one found
    // belongs to the change of size.
    stream->readFrames(1);

    const std::string high = R"({"msgContent":{"request":1793,"subRequest":30,"requestParams":{"value":1}}})";
    EXPECT_EQ(KQ_player_send_xmpprelaymsg(stream->handle, camera.c_str(), high.c_str(), true, 20000, true, 1, -1, false,
                                          0, nullptr, nullptr, 0),
              0);
    EXPECT_EQ(stream->readUntil(isVideoConfig).back().payload, videoConfig(footage::Quality::High));
    // The first frame of the new size has to be a key frame, since a decoder cannot start a new
    // configuration from a delta frame.
    EXPECT_TRUE(stream->readFrames(1).back().header.key_frame);

    relay.addFault(camera, {StreamFault::Resize});
    EXPECT_EQ(stream->readUntil(isVideoConfig).back().payload, videoConfig(footage::Quality::Standard));
}

TEST_F(Media, GarbageCostsOneFrameAndNotTheConnection)
{
    const auto stream = connect();
    stream->play();
    stream->readFrames(1);
    relay.addFault(camera, {StreamFault::Garbage});
    // Noise is a video record whose payload equals none of the clip's frames.
    const auto isNoise = [](const Record &record) {
        return record.header.package_type == PACKAGE_VIDEO &&
               std::none_of(clip().frames.begin(), clip().frames.end(),
                            [&](const footage::Frame &frame) { return frame.data == record.payload; });
    };
    stream->readUntil(isNoise);
    EXPECT_FALSE(isNoise(stream->readFrames(1).back()));
    // A single link event means that the first connection is still in use.
    EXPECT_EQ(stream->events(Event::Common, COMMON_LINK).size(), 1u);
}

TEST_F(Media, MemoryCardPlaybackStartsAtTheKeyFrameBeforeItsTime)
{
    const auto stream = connect();
    stream->play();
    stream->readFrames(1);

    const std::int64_t time = now() - 5 * hour;
    stream->play(time);
    // Live records may still arrive after the switch. Their times lie about four minutes back, so
    // asking for more than an hour skips them and stops at the first time record of the playback.
    const std::int64_t first = utcOf(stream
                                         ->readUntil([&](const Record &r) {
                                             return r.header.package_type == PACKAGE_UTC && utcOf(r) < now() - hour;
                                         })
                                         .back());
    // Playback starts at or before the requested time, but less than two seconds before it.
    EXPECT_THAT(first, AllOf(Le(time), Gt(time - 2000)));
    EXPECT_EQ(Json::parse(relay.waitForFrames(camera, RelayFrame::Command, 1, 2).at(1).content),
              (Json{{"hd_sd", 1}, {"start_time", time}, {"end_time", time + 600}}));

    stream->play(now() - 100 * hour);
    EXPECT_EQ(stream->readError(), ERR_STREAM_ENDED) << "the card holds nothing that old";
    // The failed request must leave the stream usable, so the earlier time is played once more.
    stream->play(time);
    stream->readFrames(1);
}

TEST_F(Media, AutomaticModesUseTheRelayWhenPeerToPeerIsOutOfReach)
{
    const auto stream = connect();
    char live[] = R"({"option":{"candidates":[{"type":"relay","timeout":3000},{"type":"P2P","RTTThreshold":200}]}})";
    char card[] = R"({"option":{"candidates":[{"type":"P2P_reTurn","timeout":100},{"type":"relay"}]}})";
    KQ_player_set_config(stream->handle, CONFIG_LIVE_STRATEGY, live);
    KQ_player_set_config(stream->handle, CONFIG_PLAYBACK_STRATEGY, card);

    stream->play(0, CHANNEL_MODE_AUTO_SELECT);
    stream->readFrames(1);
    stream->play(now() - hour, CHANNEL_MODE_AUTO_SELECT);
    // The recording starts no later than the requested time and now() has moved on since, so its
    // first time record meets the condition while those of the live view do not.
    stream->readUntil([&](const Record &r) { return r.header.package_type == PACKAGE_UTC && utcOf(r) < now() - hour; });
}

TEST_F(Media, NothingPassesBeforeTheConfigurationAndNoVideoBeforeAKeyFrame)
{
    // The three packages before the configuration are dropped, and so is the delta frame at 20,
    // for want of a key frame; audio at 90 need not wait for one. The key frame's UTC of 5000
    // becomes a record of its own in front of it. The package that declares 6 bytes but carries
    // the 5 of "short" is dropped, as is the unknown type 77. A key frame without a UTC gets no
    // time record.
    const auto stream = playSilentCamera();
    RelayMessage key = package(2, "key", 100, true), wrongSize = package(2, "short", 150);
    key.mutable_media_package()->set_utc_time(5000);
    wrongSize.mutable_media_package()->set_data_size(6);
    for (const RelayMessage &message :
         {package(3, "early"), package(1, "early"), package(2, "early", 10, true), package(4, "config"),
          package(2, "early", 20), package(1, "audio", 90), key, package(2, "delta", 140), wrongSize,
          package(13, "box", 140), package(77, "unknown"), package(2, "no utc", 180, true), package(200, "")})
        send(message);

    EXPECT_THAT(summary(stream->readUntil(isMark)), ElementsAre("4:config@0", "1:audio@90", "6:@5000", "2:key@100",
                                                                "2:delta@140", "13:box@140", "2:no utc@180"));
    // UTC 5000 belongs to stream time 100, and the last frame is at 180, which gives 5000 + (180 -
    // 100) = 5080.
    EXPECT_EQ(KQ_player_get_ipcamtime(stream->handle), 5080);
}

TEST_F(Media, TimeContinuesAfterTheCameraRestartsItsClock)
{
    // A delta frame that goes back to 8000 keeps its time. The key frame at 3000 counts as a
    // restart: it takes over the last highest time, 9000, and the shift of 6000 then applies to
    // audio (3020 to 9020) and to type 13 (3040 to 9040), but not to type 17.
    const auto stream = playSilentCamera();
    for (const RelayMessage &message :
         {package(4, ""), package(2, "a", 9000, true), package(2, "back", 8000), package(2, "reset", 3000, true),
          package(1, "b", 3020), package(13, "c", 3040), package(17, "d", 3040), package(200, "")})
        send(message);
    EXPECT_THAT(summary(stream->readUntil(isMark)),
                ElementsAre("4:@0", "2:a@9000", "2:back@8000", "2:reset@9000", "1:b@9020", "13:c@9040", "17:d@3040"));
}

TEST_F(Media, VideoThatTheRelayHadBufferedSharesItsKeyFramesTime)
{
    // Commands 5 and 6 enclose the buffered part. Between them audio is dropped and the delta
    // frame at 1040 takes its key frame's time of 1000; after command 6 the frame at 1080 keeps
    // its own.
    const auto stream = playSilentCamera();
    for (const RelayMessage &message :
         {package(4, ""), serverCommand(5), package(2, "a", 1000, true), package(1, "dropped", 1020),
          package(2, "b", 1040), serverCommand(6), package(2, "c", 1080), package(200, "")})
        send(message);
    EXPECT_THAT(summary(stream->readUntil(isMark)), ElementsAre("4:@0", "2:a@1000", "2:b@1000", "2:c@1080"));
}

TEST_F(Media, AFullBufferDropsUnreadMediaButNotForDetectionRecords)
{
    const auto stream = playSilentCamera();
    const std::string large(800000, 'x');
    // Command 507 serves as a barrier: its event shows that the packages sent before it have been
    // handled. The events add up over the test, so the awaited count grows by one with each round.
    auto sendAll = [&, round = 0](std::initializer_list<RelayMessage> messages) mutable {
        for (const RelayMessage &message : messages)
            send(message);
        send(serverCommand(507));
        stream->await(Event::Common, COMMON_EVENT_CALL, ++round);
    };
    std::vector<unsigned char> buffer(MEDIA_BUFFER_SIZE);
    const auto read = [&](int capacity) { return KQ_player_read_data(stream->handle, buffer.data(), capacity); };

    sendAll({package(4, ""), package(2, large, 1, true), package(2, large, 2), package(13, large, 2)});
    // Each record takes a header of 16 bytes plus its payload: 16 for the empty configuration and
    // 2 * 800016 for the videos make 1600048. The record of type 13 no longer fitted and was left
    // out, and one byte less of capacity yields nothing.
    EXPECT_EQ(read(1600047), 0) << "all or nothing";
    EXPECT_EQ(read(1600048), 1600048);

    // Two of these frames fit and the third does not. This time the unread ones give way, so a
    // single record of 800016 bytes remains.
    sendAll({package(2, large, 3), package(2, large, 4), package(2, large, 5)});
    EXPECT_EQ(read(MEDIA_BUFFER_SIZE), 800016);
    // This header byte tells the frames apart: 5 belongs to the last one sent.
    EXPECT_EQ(buffer[8], 5);
}

TEST_F(Media, AStreamCallbackTakesThePlaceOfTheBuffer)
{
    const auto stream = connect();
    // The callback has to be a plain function, so the lambda captures nothing and gets the stream
    // through the user pointer.
    const PlayerStreamCallback report = [](_TCPRelayHeader *header, void *, void *user) {
        Stream::onJson<Event::PerType>(Json{{"type", header->package_type}}.dump().data(), user);
    };
    EXPECT_EQ(KQ_player_set_stream_callback(stream->handle, report, stream.get()), 0);
    stream->play();
    stream->await(Event::PerType, PACKAGE_VIDEO, 3);
    std::vector<unsigned char> buffer(MEDIA_BUFFER_SIZE);
    // Three video records have reached the callback by now, yet the buffer has nothing to read.
    EXPECT_EQ(KQ_player_read_data(stream->handle, buffer.data(), MEDIA_BUFFER_SIZE), 0);
}
