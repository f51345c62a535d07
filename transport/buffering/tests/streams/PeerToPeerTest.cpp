/*
 * Runs streams over peer-to-peer channels against local STUN and TURN servers, and over a direct
 * access point, and checks how they move between channel and relay. Tests cause trouble through
 * faults of the simulated camera, then read on until the link has changed. The changes are counted
 * from the start of the stream: with the automatic strategy the first leads to the relay, the
 * second to the channel and the third back. Talk is fed in through a microphone that takes the
 * place of the audio library's buffer. Several tests stop or destroy streams while callbacks or
 * other threads are at work.
 */
#include "StreamTest.h"

#include <Hesketh/Hesketh.h>
#include <IceServers/IceServers.h>

#include <future>
#include <thread>

using namespace std::chrono_literals;
using namespace testing;

namespace {

// Stands in for the audio buffer. The library's request for recorded sound stores the callback
// here, and capture() then plays the part of the sound card on the calling thread.
struct Microphone
{
    AudioRecordCallback callback = nullptr;
    void *user = nullptr;

    void capture(unsigned frames) const
    {
        unsigned char frame[320] = {};
        // Each call delivers 320 bytes that last 40 ms, with times from 0 on. capture() must not
        // run while the callback is null.
        for (unsigned time = 0; time < frames * 40; time += 40)
            callback(frame, sizeof frame, time, 40, 0, user);
    }
};

class PeerToPeer : public StreamTest
{
protected:
    PeerToPeer()
    {
        // The base fixture has already started the library without these servers, so it is shut
        // down and started again. The servers are members and thus exist before this body runs,
        // which is what makes their ports available.
        KQ_player_tcpbuffer_uninit();
        _TCPBufferInitParam init{};
        assign(init.workdir, folder);
        assign(init.stunserver, "127.0.0.1");
        assign(init.turnserver, "127.0.0.1");
        init.stunport = iceServers.stunPort();
        init.turnport = iceServers.relayPort();
        EXPECT_EQ(KQ_player_tcpbuffer_init(&init), 0);
    }

    // The text is taken by value because the library wants a pointer to characters that are not
    // const.
    static void configure(Stream &stream, TSRUNNINGCONFIGCMD command, std::string text)
    {
        KQ_player_set_config(stream.handle, command, text.data());
    }

    std::unique_ptr<Stream> playAutomatically()
    {
        auto stream = connect();
        // The relay comes first, so playback starts there and moves to a channel later. With
        // retryTimes at 0, a stream that has fallen back cannot simply try the channel again.
        configure(*stream, CONFIG_LIVE_STRATEGY, R"({"option": {"thumbByP2P": true, "candidates": [
            {"type": "relay", "retryTimes": 0, "RTTThreshold": -1}, {"type": "P2PLocal"}, {"type": "P2P"}]}})");
        stream->play(0, CHANNEL_MODE_AUTO_SELECT);
        return stream;
    }

    // Reads until the stream has reported so many changes of its link, and a few frames more.
    static std::vector<Record> readOverSwitch(Stream &stream, std::size_t count)
    {
        // The count covers the whole life of the stream, including the first change from none to
        // relay, so a count of 2 means the first move away from the relay. The condition is
        // checked as records come in, and the ten further frames show that video flows over the
        // new link.
        std::vector<Record> records = stream.readUntil(
            [&](const Record &) { return stream.events(Event::Typed, NOTIFY_LINK_SWITCH).size() >= count; });
        for (Record &record : stream.readFrames(10))
            records.push_back(std::move(record));
        return records;
    }

    static Json currentLink(Stream &stream)
    {
        return stream.await(Event::Typed, NOTIFY_LINK_SWITCH).back().json["mode2"];
    }

    std::unique_ptr<Stream> openAccessPoint(int port, const testbed::AccessPointKeys &keys)
    {
        _TCPBufferConnectParam direct = record(camera, "client-1_lan");
        assign(direct.servername, "127.0.0.1");
        assign(direct.key, keys.deviceKey);
        assign(direct.apkey, keys.keyText);
        assign(direct.apiv, keys.ivText);
        direct.port = port;
        return open(direct, FLAG_CHECK_HANDLES | FLAG_P2P | FLAG_AP_MODE);
    }

    const testbed::IceServers iceServers;
    // One text is shorter and the other longer than sixteen characters; the test for new
    // parameters uses 32 for both.
    const testbed::AccessPointKeys keys{"device-key", "short", "an-iv-text-of-more-than-16"};
};

void expectEveryFrameOnce(const std::vector<Record> &records)
{
    std::vector<std::uint32_t> numbers;
    for (const Record &record : records) {
        if (record.header.package_type == PACKAGE_VIDEO)
            numbers.push_back(record.header.seq);
    }
    // With no frames the loop below would pass without checking anything, so at least ten are
    // required.
    ASSERT_GE(numbers.size(), 10u);
    for (std::size_t i = 1; i < numbers.size(); ++i)
        ASSERT_EQ(numbers[i], numbers[i - 1] + 1) << "frame " << i;
}

std::int64_t utcOf(const Record &timeRecord)
{
    // A time record keeps the upper 32 bits in seq and the lower ones in start_time. The upper
    // part has to be widened before the shift, or its bits would be lost.
    return std::int64_t{timeRecord.header.seq} << 32 | timeRecord.header.start_time;
}

} // namespace

// Takes the place of the talk-audio library's function in this program.
void KESH::KQ_audio_buffer_set_record_cb(void *buffer, AudioRecordCallback callback, void *user)
{
    *static_cast<Microphone *>(buffer) = {callback, user};
}

TEST_F(PeerToPeer, PlaysLiveViewAndKeepsTheChannelForTheMemoryCard)
{
    const auto websocket = connectWebsocket();
    EXPECT_THAT(relay.waitForFrames("", RelayFrame::Signal, P2P_MSG_GET_SERVER), Not(IsEmpty()));
    // The websocket stream is open before this one, and its request for the servers has already
    // been seen at the relay.
    const auto stream = connect();
    stream->play(0, CHANNEL_MODE_P2P_DYNAMIC);
    std::vector<Record> records = stream->readFrames(20);
    ASSERT_GE(records.size(), 20u);
    EXPECT_EQ(records[0].header.package_type, PACKAGE_VIDEO_CONFIG);
    EXPECT_EQ(records[2].header.package_type, PACKAGE_UTC);
    EXPECT_TRUE(records[3].header.key_frame);
    expectEveryFrameOnce(records);
    EXPECT_EQ(stream->await(Event::Typed, NOTIFY_BASE_TIME).at(0).json["basetime"], utcOf(records[2]));
    EXPECT_EQ(stream->awaitReport("p2phole")["data"]["status"], 0);
    EXPECT_EQ(stream->await(Event::Typed, NOTIFY_ROUND_TRIP).at(0).json["deviceid"], camera);

    const RelayFrame start = relay.frames(camera, RelayFrame::Command, 1).at(0);
    EXPECT_TRUE(start.isPeerToPeer);
    // Over the channel the camera gets the start command straight from the client, so the id in it
    // is the client's.
    EXPECT_THAT(std::tie(start.deviceId, start.content, start.requestId), FieldsAre("client-1", "", "play-1"));
    stream->stop();
    EXPECT_GE(stream->awaitReport("p2plive")["data"]["vcnt"], 20);

    // With a deaf peer no new channel can come about. Playback from the card therefore works only
    // if the channel of the live view has been kept.
    relay.addFault(camera, {StreamFault::PeerDeaf});
    for (const std::int64_t time : {now() - 3600000, now() - 7200000}) {
        stream->play(time, CHANNEL_MODE_P2P_DYNAMIC);
        // The two times are an hour apart, so records left over from the one before cannot meet
        // the limit of ten seconds.
        stream->readUntil([&](const Record &record) {
            return record.header.package_type == PACKAGE_UTC && std::abs(utcOf(record) - time) < 10000;
        });
        stream->readFrames(2);
        EXPECT_NEAR(KQ_player_get_ipcamtime(stream->handle), time, 30000);
    }
    // The parameter is cut to 511 characters. Quotes are used because each needs escaping in JSON:
    // the cut has to count the raw characters, or fewer than 511 would be left after parsing.
    configure(*stream, CONFIG_PLAYBACK_PARAM, std::string(600, '"'));
    EXPECT_EQ(Json::parse(relay.waitForFrames(camera, RelayFrame::Command, 70).at(0).content)["pbparam"],
              std::string(511, '"'));
}

TEST_F(PeerToPeer, ALiveViewThatFallsBehindGoesOnWithTheNewestVideoInANewSession)
{
    const auto stream = connect();
    configure(*stream, CONFIG_LONGEST_DELAY, "1000");
    stream->play(0, CHANNEL_MODE_P2P_DYNAMIC);
    stream->readFrames(10);
    // The delay of 4000 is well beyond the limit of 1000 set above, so the stream gives up its
    // session with an error and sends a second start command.
    relay.addFault(camera, {StreamFault::PeerLate, 4000});
    EXPECT_EQ(stream->readError(), ERR_FELL_BEHIND);
    EXPECT_EQ(relay.waitForFrames(camera, RelayFrame::Command, 1, 2).size(), 2u);
    stream->readUntil([](const Record &record) { return record.header.package_type == PACKAGE_VIDEO_CONFIG; });
    stream->readFrames(40);
    // After 40 frames the stream must be back within two seconds of the camera's present time. A
    // stream that merely went on from where it was would still be about four seconds late.
    EXPECT_LT(std::abs(now() - 4 * 60000 - KQ_player_get_ipcamtime(stream->handle)), 2000)
        << "the camera's clock is slow";
}

TEST_F(PeerToPeer, LiveViewLeavesTheRelayAtAKeyFrameAndReturnsWhenThePeerGoesSilent)
{
    const auto stream = playAutomatically();
    // The frames are read across the change, so the check covers the seam: none may be missing or
    // come twice where the channel takes over.
    expectEveryFrameOnce(readOverSwitch(*stream, 2));
    EXPECT_EQ(stream->events(Event::Typed, NOTIFY_LINK_SWITCH).at(0).json["mode2"], "relay");
    EXPECT_THAT(currentLink(*stream), StartsWith("p2p"));
    // The relay is told to stop exactly once after the channel has taken over.
    EXPECT_THAT(relay.waitForFrames(camera, RelayFrame::Command, 2), SizeIs(1));

    relay.addFault(camera, {StreamFault::PeerSilent});
    readOverSwitch(*stream, 3);
    EXPECT_EQ(currentLink(*stream), "relay");
    EXPECT_EQ(stream->awaitReport("exception")["data"]["reason"], "p2p_no_data");

    // The strategy allows no retry, and the restart must not forget the first attempt.
    const auto refusesToSwitch = [&](const Record &) {
        // The record is ignored, as the answer lies in the statistics events. Not every report has
        // a reason, hence the empty default.
        const std::vector<Event> reports = stream->events(Event::Typed, NOTIFY_STATISTICS);
        return std::any_of(reports.begin(), reports.end(), [](const Event &report) {
            return report.json["data"].value("reason", "") == "exceed_switch_times";
        });
    };
    stream->readUntil(refusesToSwitch);
    // Asked again because reading may also have ended for another reason; an empty record will do.
    EXPECT_TRUE(refusesToSwitch({}));
}

TEST_F(PeerToPeer, LiveViewLeavesTheRelayAgainAfterTheLossOfALinkThatHasLasted)
{
    const auto stream = playAutomatically();
    readOverSwitch(*stream, 2);
    // The channel has to hold for a while before its loss permits a new attempt; 31 seconds are
    // enough for that. Frames are read all along, so the stream does not fall behind meanwhile.
    for (const auto end = std::chrono::steady_clock::now() + 31s; std::chrono::steady_clock::now() < end;)
        stream->readFrames(10);

    relay.addFault(camera, {StreamFault::PeerCut});
    // Four changes: to the relay, to the channel, back to the relay after the cut, and to a new
    // channel.
    readOverSwitch(*stream, 4);
    EXPECT_EQ(stream->events(Event::Typed, NOTIFY_LINK_SWITCH).at(2).json["mode2"], "relay");
    EXPECT_THAT(currentLink(*stream), StartsWith("p2p"));
}

TEST_F(PeerToPeer, LiveViewReturnsToTheRelayWhenTheChannelIsLost)
{
    const auto stream = playAutomatically();
    readOverSwitch(*stream, 2);

    unsigned char *image = nullptr;
    int length = 0;
    EXPECT_EQ(KQ_player_ts_get_thumbnail(stream->handle, &image, &length, {320, 180}, nullptr, "thumb-1", 20000), 0);
    KQ_player_ts_release_thumbnail(stream->handle, &image);
    // The strategy sets thumbByP2P, so the request for the picture has to travel over the channel
    // that is already open.
    EXPECT_TRUE(relay.waitForFrames(camera, RelayFrame::Command, 3).at(0).isPeerToPeer);

    // The deafness comes first, so that the cut cannot be mended by a new channel and the stream
    // has to settle on the relay.
    relay.addFault(camera, {StreamFault::PeerDeaf});
    relay.addFault(camera, {StreamFault::PeerCut});
    readOverSwitch(*stream, 3);
    EXPECT_EQ(currentLink(*stream), "relay");
}

// Talk travels over the relay, whichever way the live view comes.
TEST_F(PeerToPeer, ATalkGoesOnWhenTheRelayReconnectsAndWhenTheChannelIsLost)
{
    Microphone microphone;
    const auto stream = playAutomatically();
    readOverSwitch(*stream, 2);
    KQ_player_add_audiobuffer(stream->handle, &microphone);
    ASSERT_TRUE(microphone.callback);

    relay.addFault(camera, {StreamFault::Cut});
    // The sound must not be captured before the second connection stands, or it could be lost with
    // the first.
    stream->awaitConnections(2);
    microphone.capture(15);
    // Seven captures go into one package, so 15 make two packages and leave one capture over.
    EXPECT_THAT(relay.waitForFrames(camera, RelayFrame::Package, PACKAGE_AUDIO, 2), SizeIs(2));

    relay.addFault(camera, {StreamFault::PeerDeaf});
    relay.addFault(camera, {StreamFault::PeerCut});
    readOverSwitch(*stream, 3);
    ASSERT_EQ(currentLink(*stream), "relay");
    ASSERT_TRUE(microphone.callback);
    microphone.capture(15);
    // By now 30 captures have been made, so at least one package must have followed the first two.
    EXPECT_THAT(relay.waitForFrames(camera, RelayFrame::Package, PACKAGE_AUDIO, 3), SizeIs(Ge(3)));
}

TEST_F(PeerToPeer, APlaybackReconnectsWhenItsChannelIsLost)
{
    const auto stream = connect();
    stream->play(0, CHANNEL_MODE_P2P_DYNAMIC);
    stream->readFrames(1);
    relay.addFault(camera, {StreamFault::PeerCut});
    // The second base time shows that playback has begun anew over another channel.
    stream->await(Event::Typed, NOTIFY_BASE_TIME, 2);
}

TEST_F(PeerToPeer, ASharedChannelOutlivesTheStreamThatOpenedIt)
{
    const auto first = connect(), second = connect();
    KQ_player_pre_setup_p2p_channel(first->handle, nullptr);
    EXPECT_EQ(first->await(Event::Typed, NOTIFY_PRE_SETUP).at(0).json["status"], "1");
    // From here on no new channel can be opened, so the second stream plays only by sharing the
    // one that the first has set up.
    relay.addFault(camera, {StreamFault::PeerDeaf});
    second->play(0, CHANNEL_MODE_P2P_DYNAMIC);
    second->readFrames(1);
    first->destroy();
    // Fifty frames without a gap after the first stream's end show that the channel did not go
    // with it.
    expectEveryFrameOnce(second->readFrames(50));
}

TEST_F(PeerToPeer, AFullCameraSaysSo)
{
    relay.addFault(camera, {StreamFault::PeerFull});
    const auto stream = connect();
    stream->play(0, CHANNEL_MODE_P2P_DYNAMIC);
    EXPECT_EQ(stream->await(Event::Typed, NOTIFY_P2P_CLIENT_LIMIT).at(0).json["deviceid"], camera);
}

TEST_F(PeerToPeer, ACallbackMayStopThePlayback)
{
    struct Client
    {
        void *handle;
        int stopsAt;
        std::promise<int> result;
    };
    relay.addFault(camera, {StreamFault::PeerFull});
    // The first comes from the stream's worker, the second from the transport's thread.
    for (const int type : {NOTIFY_PRE_SETUP, NOTIFY_P2P_CLIENT_LIMIT}) {
        const auto stream = connect();
        Client client{stream->handle, type, {}};
        std::future<int> result = client.result.get_future();
        // The library takes a plain function, so the callback cannot capture the client and finds
        // it through this static pointer.
        static Client *current;
        current = &client;
        KQ_player_set_type_callback(stream->handle, [](int type, int, void *, unsigned char *, void *) {
            if (type == current->stopsAt)
                current->result.set_value(
                    KQ_player_start_playback(current->handle, false, 0, CHANNEL_MODE_NONE, nullptr, nullptr));
        });
        if (type == NOTIFY_PRE_SETUP)
            KQ_player_pre_setup_p2p_channel(stream->handle, nullptr);
        else
            stream->play(0, CHANNEL_MODE_P2P_DYNAMIC);
        // A stop that waited for its own thread would never return, and the test would hang here.
        EXPECT_EQ(result.get(), 0);
        // The stream goes before the client leaves its scope, as a late callback would otherwise
        // reach a client that no longer exists.
        stream->destroy();
    }
}

TEST_F(PeerToPeer, ACallbackAndAnotherThreadMayStopThePlaybackAtOnce)
{
    const auto stream = connect();
    std::promise<void> isCalled;
    std::promise<int> result;
    static std::function<void()> onPreSetup;
    onPreSetup = [&] {
        // The loop that follows depends on the wording of a log line: if that text changes in the
        // library, the callback spins for ever.
        isCalled.set_value();
        // By then the test's own stop is waiting for this thread.
        while (log().find("stop p2p thread begin") == std::string::npos)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        result.set_value(KQ_player_start_playback(stream->handle, false, 0, CHANNEL_MODE_NONE, nullptr, nullptr));
    };
    KQ_player_set_type_callback(stream->handle, [](int type, int, void *, unsigned char *, void *) {
        if (type == NOTIFY_PRE_SETUP)
            onPreSetup();
    });
    KQ_player_pre_setup_p2p_channel(stream->handle, nullptr);
    // The stop must begin while the callback is still running, so this waits until it has been
    // entered.
    isCalled.get_future().wait();
    stream->stop();
    EXPECT_EQ(result.get_future().get(), 0);

    // Two stops at once must not leave the stream in a state in which it can no longer play.
    stream->play(0, CHANNEL_MODE_P2P_DYNAMIC);
    EXPECT_FALSE(stream->readFrames(1).empty());
}

TEST_F(PeerToPeer, TheMemoryCardMovesToTheRelayWhenNoChannelComesAbout)
{
    relay.addFault(camera, {StreamFault::PeerDeaf});
    const auto stream = connect();
    // The channel gets 300 before the relay is next in line, and the deaf peer ensures that it
    // fails.
    configure(*stream, CONFIG_PLAYBACK_STRATEGY,
              R"({"option": {"candidates": [{"type": "P2P_reTurn", "timeout": 300}, {"type": "relay"}]}})");
    stream->play(now() - 3600000, CHANNEL_MODE_AUTO_SELECT);
    stream->readFrames(1);
    EXPECT_EQ(currentLink(*stream), "relay");
}

TEST_F(PeerToPeer, TheLibraryEndsWhileStreamsPlay)
{
    std::vector<std::unique_ptr<Stream>> streams;
    for (int client = 0; client < 8; ++client) {
        // Each stream has a client id of its own, so the camera counts eight viewers and not one.
        streams.push_back(connect(camera, "client-" + std::to_string(client)));
        streams.back()->play(0, CHANNEL_MODE_P2P_DYNAMIC);
    }
    for (const auto &stream : streams)
        stream->readFrames(1);
    EXPECT_EQ(relay.peerViewerCount(camera), 8);
    // One stream is destroyed on another thread while the whole library shuts down. The future
    // waits in its destructor, which runs before that of the streams, so the thread never touches
    // a stream that is gone.
    const auto destroyed = std::async(std::launch::async, [&] { streams[0]->destroy(); });
    EXPECT_EQ(KQ_player_tcpbuffer_uninit(), 0);
}

TEST_F(PeerToPeer, AnAccessPointCarriesMessagesAndQueriesAndTakesNewParameters)
{
    const auto stream = openAccessPoint(relay.openAccessPoint(camera, keys), keys);
    // The id serves both as the command id and as the number of replies awaited so far, so calls
    // have to use 1, 2 and so on without a gap.
    const auto ask = [&](unsigned id) {
        EXPECT_EQ(KQ_player_send_xmpprelaymsg(stream->handle, camera.c_str(), R"({"ssid":"shop-network"})", true, 20000,
                                              true, id, -1, false, 0, nullptr, nullptr, 0),
                  0);
        const Json reply = stream->await(Event::Common, COMMON_RELAYED_MESSAGE, id).at(id - 1).json;
        EXPECT_EQ(reply["cmdid"], id);
        EXPECT_EQ(reply["deviceid"], camera);
    };
    ask(1);
    // The text of the message must not appear in the log.
    EXPECT_EQ(log().find("shop-network"), std::string::npos);

    _TCP_INTIMELINEPARAM range{now() - 7200000, now(), 3};
    _TCP_OUTTIMELINEPARAM list{};
    EXPECT_EQ(KQ_player_get_timeline_section_list(stream->handle, &range, &list, nullptr, 20000), 0);
    EXPECT_NE(list.sections, nullptr);
    KQ_player_release_timeline_list(&list);

    // The texts fill their fields without a terminator.
    const testbed::AccessPointKeys newKeys{keys.deviceKey, std::string(32, 'k'), std::string(32, 'i')};
    _APModeUpdateParam update{"localhost", relay.openAccessPoint(camera, newKeys), {}, {}};
    newKeys.keyText.copy(update.apkey, sizeof update.apkey);
    newKeys.ivText.copy(update.apiv, sizeof update.apiv);
    // Counted before the update, so that the two link events it causes can be told from earlier
    // ones: first 0 for the lost link, then 1 for the new one.
    const std::size_t reports = stream->events(Event::Common, COMMON_LINK).size();
    EXPECT_EQ(KQ_player_update_apmode_param(stream->handle, &update), 0);
    const std::vector<Event> states = stream->await(Event::Common, COMMON_LINK, reports + 2);
    EXPECT_EQ(states.at(reports).json["data"], 0);
    EXPECT_EQ(states.at(reports + 1).json["data"], 1);
    // A reply now proves that the new port and keys are in use.
    ask(2);
}

TEST_F(PeerToPeer, AnAccessPointPlaysAndTakesTalk)
{
    const auto stream = openAccessPoint(relay.openAccessPoint(camera, keys), keys);
    stream->play(0, CHANNEL_MODE_P2P_DYNAMIC);
    expectEveryFrameOnce(stream->readFrames(10));

    Microphone microphone;
    KQ_player_add_audiobuffer(stream->handle, &microphone);
    ASSERT_TRUE(microphone.callback);
    microphone.capture(15);
    // The second package has number 1, starts at 280 and lasts 280, as seven captures of 40 ms
    // each went into the first and again into this one.
    const MediaPackage second = parsed(relay.waitForFrames(camera, RelayFrame::Package, 1, 2).at(1)).media_package();
    EXPECT_THAT(std::tuple(second.seq(), second.start_time(), second.duration(), second.data().size()),
                FieldsAre(1u, 280u, 280u, 7u * 320));

    KQ_player_remove_audiobuffer(stream->handle);
    EXPECT_FALSE(microphone.callback);
    // Removing the buffer ends the talk with an empty package. The left-over capture may come
    // before it, so the loop goes on from the third package until it meets the empty one.
    for (std::size_t count = 3;
         !relay.waitForFrames(camera, RelayFrame::Package, 1, count).at(count - 1).content.empty();)
        ++count;
}
