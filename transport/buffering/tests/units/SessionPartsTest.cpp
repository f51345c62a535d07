// What the exported functions cannot reach yet: a capture buffer, the access-point reply, the search by peer id.

#include "Registry.h"
#include "common/CaFile.h"
#include "manager/AudioVideoManager.h"

#include <Corvane/Corvane.h>
#include <Hesketh/Hesketh.h>
#include <PlatformOs/Folders.h>
#include <RelayMessage.pb.h>

#include <gmock/gmock.h>

#include <future>

using namespace KESH;
using namespace testing;

namespace {

// Stands in for a capture buffer: its address is what the tests pass as the buffer, and `time`
// goes on only while a callback is set.
struct Microphone
{
    // Frames of 20 ms and 160 bytes.
    void capture(int frames)
    {
        unsigned char frame[160] = {};
        // The callback is looked up again for each frame, as it may be removed during the loop.
        for (; frames > 0 && callback; --frames, time += 20)
            callback(frame, sizeof frame, time, 20, 0, user);
    }

    AudioRecordCallback callback = nullptr;
    void *user = nullptr;
    unsigned time = 0;
};

class CapturedTalk : public Test
{
protected:
    // The start times of the packages that are due; -1 for an end package.
    std::vector<int> sent()
    {
        std::vector<int> times;
        // An empty message parses without an error, so only the missing type shows that nothing
        // more is due.
        for (RelayMessage message; message.ParsePartialFromString(talk.nextMessage()) && message.has_type();)
            times.push_back(message.media_package().data().empty() ? -1 : message.media_package().start_time());
        return times;
    }

    // The order matters: the session is built from the callbacks, and the sender from the session.
    StreamCallbacks callbacks;
    SessionContext session{0, callbacks};
    TalkSender talk{session};
    Microphone microphone;
};

void *createStream(const char *localId, const char *peerId, int flags)
{
    _TCPBufferConnectParam record{};
    record.mode = 1;
    std::strcpy(record.shareid, "share");
    std::strcpy(record.deviceid, localId);
    std::strcpy(record.dstdeviceid, peerId);
    // The record and its parameter block live only until the call returns.
    _tagtsParam param{&record, nullptr, sizeof record, 0};
    return KQ_player_ts_create(&param, flags | FLAG_LOOKUP | FLAG_CHECK_HANDLES);
}

} // namespace

// The test defines this function itself, so the sender under test attaches to a `Microphone`. A
// null callback detaches it, which the tests read from `callback`.
void KESH::KQ_audio_buffer_set_record_cb(void *buffer, AudioRecordCallback callback, void *user)
{
    static_cast<Microphone *>(buffer)->callback = callback;
    static_cast<Microphone *>(buffer)->user = user;
}

TEST_F(CapturedTalk, RunsOnlyDuringPlaybackAndEndsWithIt)
{
    EXPECT_EQ(talk.AddAudioBuffer(&microphone, false), TALK_UNKNOWN);
    EXPECT_EQ(microphone.callback, nullptr);

    talk.SetInPlaybackProc(true);
    talk.updateStatus("");
    EXPECT_EQ(talk.AddAudioBuffer(&microphone, false), TALK_IDLE);
    EXPECT_EQ(talk.StartSendAudio({}), -1);
    // A package holds 15 frames, or 300 ms. 35 frames fill those that start at 0 and 300; the last
    // 5 frames wait for more.
    microphone.capture(35);
    EXPECT_THAT(sent(), ElementsAre(0, 300));

    // The end of playback detaches the microphone first of all that is checked, then the
    // unfinished package from 600 goes out, followed by the end package.
    talk.SetInPlaybackProc(false);
    EXPECT_EQ(microphone.callback, nullptr);
    EXPECT_THAT(sent(), ElementsAre(600, -1));
}

TEST_F(CapturedTalk, WhatWasSaidWhileTheCameraWasBusyIsNeverSent)
{
    talk.SetInPlaybackProc(true);
    talk.updateStatus("somebody else");
    EXPECT_EQ(talk.AddAudioBuffer(&microphone, false), TALK_BUSY);
    // These 30 frames move the clock to 600 although nothing is queued, so a later start time
    // tells new speech from old.
    microphone.capture(30);
    EXPECT_THAT(sent(), IsEmpty());

    talk.updateStatus("");
    // 16 packages start at 600, 900 and so on. One more than the queue holds, they push out the
    // one from 600.
    microphone.capture(15 * 16);
    const std::vector<int> times = sent();
    ASSERT_EQ(times.size(), 15u);
    EXPECT_EQ(times[0], 900) << "the queue keeps the newest 15";

    talk.shutDown();
    EXPECT_EQ(microphone.callback, nullptr);
}

TEST(TalkFormat, AnUnknownRateOrCodecIsMarked)
{
    // The length is given because the text starts with zero bytes; without it the string would end
    // at the first and be empty.
    EXPECT_EQ(EncodeFormatToWJ2({16000, 0, 2}), std::string("\0\0\0\0 caa\x04\x10", 10));
    EXPECT_EQ(EncodeFormatToWJ2({50000, 4, 1}), std::string("\0\0\0\0\0\0\0\0\x07\x88", 10));
}

// Lists a memory card's sections in access-point mode, with a camera that sends `replies`. Returns the request.
static std::string listSections(const _TCP_INTIMELINEPARAM &range, const std::vector<const char *> &replies,
                                _TCP_OUTTIMELINEPARAM &list)
{
    const StreamCallbacks callbacks;
    const SessionContext session(FLAG_AP_MODE, callbacks);
    MsgListManager messages;
    messages.SetSerializer([](const OutgoingMessage &message) { return message.data; });
    DeviceQueries queries(session, messages);

    // The query blocks until its reply comes, so it runs on a thread of its own while this one
    // plays the camera.
    auto result =
        std::async(std::launch::async, [&] { return queries.GetTimelineSectionList(&range, &list, nullptr, 30000); });
    MsgListManager::Taken request;
    // Zero means that there is nothing to send yet. Replies may follow only once the request is
    // out, as before that no query waits for them.
    while (messages.BeforeSendXmppMsg(request) == 0)
        session.wait(1000);
    // In this mode the request goes through the message list and not through the queue that the
    // other queries use.
    EXPECT_EQ(queries.nextMessage(), "");
    for (const char *reply : replies)
        queries.handleAPModeTimeline(ParseJsonObject(reply).value());
    // Only after this may `list` be read, since the other thread fills it.
    EXPECT_EQ(result.get(), 0);
    return request.bytes;
}

TEST(DeviceQueries, InAccessPointModeSectionsTravelAsJson)
{
    _TCP_OUTTIMELINEPARAM list{};
    // The reply of type 101 is passed over, the next one answers the query, and the empty one
    // after it changes nothing. The times need more than 32 bits, and an entry that is no object
    // still counts as a section.
    EXPECT_EQ(listSections({1, 6000000000, 500},
                           {R"({"type":101,"sections":[]})",
                            R"({"type":100,"hasMore":1,"sections":[{"startTime":5000000000,"endTime":7},3]})",
                            R"({"type":100,"sections":[]})"},
                           list),
              R"({"clientId":"","endTime":6000000000,"pageSize":500,"startTime":1,"type":100})");
    ASSERT_EQ(list.sectioncount, 2);
    EXPECT_STREQ(list.sections[0].id, "5000000000");
    EXPECT_EQ(list.hasmore, 1);
    KQ_player_release_timeline_list(&list);
}

TEST(DeviceQueries, ACameraMayRepeatTheSectionWithWhichTheFormerListEnded)
{
    _TCP_OUTTIMELINEPARAM list{};
    // The query starts at 2000. A section that ends at 1999 lies before it, while one that ends at
    // exactly 2000 is accepted. Both start at 1000, so the end time shows which was taken.
    listSections({2000, 9000, 500},
                 {R"({"type":100,"sections":[{"startTime":1000,"endTime":1999}]})",
                  R"({"type":100,"sections":[{"startTime":1000,"endTime":2000}]})"},
                 list);
    ASSERT_EQ(list.sectioncount, 1);
    EXPECT_EQ(list.sections[0].endtime, 2000) << "the other reply is to an earlier query";
    KQ_player_release_timeline_list(&list);
}

TEST(DeviceQueries, ACameraMayRefuse)
{
    const StreamCallbacks callbacks;
    const SessionContext session(0, callbacks);
    MsgListManager messages;
    DeviceQueries queries(session, messages);
    // Fetching the request first makes sure that the query has begun before its reply is handed
    // over.
    const auto respond = [&](std::future<int> result, const char *reply) {
        while (queries.nextMessage().empty())
            session.wait(1000);
        queries.DealwithCameraCmd(reply);
        return result.get();
    };
    SDCardInfo_t card{};
    EXPECT_EQ(respond(std::async(std::launch::async, [&] { return queries.GetSDCardStatus(&card, nullptr); }),
                      R"({"type":7,"result":0,"totalsize":5})"),
              ERR_NO_SDCARD);
    // A result of 0 is a refusal, so the size of 5 that came with it must not be copied.
    EXPECT_EQ(card.totalsize, 0);
    EXPECT_EQ(
        respond(std::async(std::launch::async, [&] { return queries.RemoteSuspend(); }), R"({"type":9,"result":0})"),
        ERR_SUSPEND_REFUSED);
}

TEST(Registry, FindsTheStreamOfASignallingMessage)
{
    EXPECT_EQ(createStream("me", "camera", 0), nullptr) << "there is no certificate file yet";
    ASSERT_TRUE(GenerateCafile());
    // The order of creation counts: of two streams with the same ids, the lookup gives the first
    // until its playback starts, then the second.
    void *first = createStream("me", "camera", 0), *second = createStream("me", "camera", 0);
    void *websocket = createStream("me", "", FLAG_WEBSOCKET);

    EXPECT_EQ(GetInstanceByPeerId("me", "camera"), GetInstance(first));
    KQ_player_start_playback(first, true, 0, CHANNEL_MODE_RELAY, nullptr, nullptr);
    EXPECT_EQ(GetInstanceByPeerId("me", "camera"), GetInstance(second));
    // A websocket stream has no peer id of its own and is found by "relay" or "server"; for
    // "server" the local id doesn't matter either.
    EXPECT_EQ(GetInstanceByPeerId("me", "relay"), GetInstance(websocket));
    EXPECT_EQ(GetInstanceByPeerId("anybody", "server"), GetInstance(websocket));
    EXPECT_EQ(GetInstanceByPeerId("another", "camera"), nullptr);
    for (void *handle : {first, second, websocket})
        EXPECT_EQ(KQ_player_ts_destroy(handle), 0);
}
