#include "StreamTest.h"

#include <Footage/Footage.h>

#include <future>
#include <thread>

using namespace testing;

namespace {

constexpr std::int64_t minute = 60 * 1000;

class Queries : public StreamTest
{
protected:
    long thumbnail(Stream &stream, std::string &image, int timeout = 20000)
    {
        unsigned char *bytes = nullptr;
        int length = -1;
        const long result =
            KQ_player_ts_get_thumbnail(stream.handle, &bytes, &length, {320, 180}, nullptr, "t-1", timeout);
        image.assign(bytes, bytes + length);
        KQ_player_ts_release_thumbnail(stream.handle, &bytes);
        return result;
    }

    // A stream whose relay reads nothing. It logs each query that it sends.
    std::unique_ptr<Stream> connectStalled()
    {
        relay.addFault(camera, {StreamFault::Stall, 100000});
        return connect();
    }

    void awaitLog(const std::string &text)
    {
        for (const auto deadline = now() + 20000; log().find(text) == std::string::npos && now() < deadline;)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }

    const std::string &still = footage::still(footage::Scene::Entrance);
};

} // namespace

TEST_F(Queries, ListTheSectionsAndEventsOfTheMemoryCard)
{
    const auto stream = connect();
    const std::int64_t start = (now() / (30 * minute) - 10) * 30 * minute + 15 * minute;
    _TCP_INTIMELINEPARAM range{start, start + 120 * minute, 3};
    _TCP_OUTTIMELINEPARAM list{};

    ASSERT_EQ(KQ_player_get_timeline_section_list(stream->handle, &range, &list, "q-1", 20000), 0);
    ASSERT_EQ(list.sectioncount, 3);
    EXPECT_EQ(list.hasmore, 1);
    EXPECT_EQ(list.sections[2].id, std::to_string(start + 60 * minute));
    EXPECT_EQ(list.sections[2].starttime, start + 60 * minute);
    EXPECT_EQ(list.sections[2].endtime, start + 90 * minute);
    const RelayFrame query = relay.waitForFrames(camera, RelayFrame::Command, 4, 2).back();
    EXPECT_EQ(query.deviceId, camera);

    range.pagesize = 500;
    ASSERT_EQ(KQ_player_get_timeline_event_list(stream->handle, &range, &list, nullptr, 20000), 0);
    ASSERT_GE(list.eventcount, 10);
    EXPECT_EQ(list.hasmore, 0);
    EXPECT_STREQ(list.events[1].type, "1");
    EXPECT_EQ(list.events[1].endtime - list.events[1].starttime, 20000);

    EXPECT_EQ(KQ_player_release_timeline_list(&list), 1);
    EXPECT_EQ(list.sections, nullptr);
    EXPECT_EQ(KQ_player_get_timeline_event_list(stream->handle, nullptr, &list, nullptr, 1), ERR_NULL_RECORD);
}

TEST_F(Queries, TellTheCardsSizeAndSuspendTheCamera)
{
    const auto stream = connect();
    SDCardInfo_t card{};
    ASSERT_EQ(KQ_player_query_sdcard_info(stream->handle, &card, nullptr), 0);
    EXPECT_EQ(card.totalsize, 64LL << 30);
    EXPECT_THAT(card.freesize, AllOf(Gt(4LL << 30), Lt(card.totalsize)));
    EXPECT_EQ(card.bwriting, 1);
    EXPECT_EQ(KQ_player_remote_suspend(stream->handle), 0);
}

TEST_F(Queries, EndWithATimeOutOrWhenTheyAreStopped)
{
    const auto stream = connectStalled();
    _TCP_INTIMELINEPARAM range{0, now(), 500};
    _TCP_OUTTIMELINEPARAM list{}, other{};
    std::string image;
    EXPECT_EQ(KQ_player_get_timeline_event_list(stream->handle, &range, &list, nullptr, 50), ERR_QUERY_TIMEOUT);
    EXPECT_EQ(thumbnail(*stream, image, 50), -1);
    EXPECT_EQ(image, "");

    auto sections = std::async(std::launch::async, KQ_player_get_timeline_section_list, stream->handle, &range, &list,
                               nullptr, 50000);
    awaitLog("to query timeline section");
    EXPECT_EQ(KQ_player_get_timeline_section_list(stream->handle, &range, &other, nullptr, 1), ERR_QUERY_RUNNING);
    EXPECT_EQ(KQ_player_stop_sdcard_query(stream->handle), 0);
    EXPECT_EQ(sections.get(), ERR_QUERY_STOPPED);
}

TEST_F(Queries, AnAnswerThatComesTooLateIsNotTakenForTheNextOne)
{
    relay.addFault(camera, {StreamFault::Stall, 1500});
    const auto stream = connect();
    _TCP_INTIMELINEPARAM range{now() - 60 * minute, now(), 500};
    _TCP_OUTTIMELINEPARAM list{};
    EXPECT_EQ(KQ_player_get_timeline_section_list(stream->handle, &range, &list, nullptr, 300), ERR_QUERY_TIMEOUT);

    range = {now() - 300 * minute, now() - 240 * minute, 500};
    ASSERT_EQ(KQ_player_get_timeline_section_list(stream->handle, &range, &list, nullptr, 20000), 0);
    ASSERT_GT(list.sectioncount, 0);
    EXPECT_LT(list.sections[0].starttime, range.endtime);
    KQ_player_release_timeline_list(&list);
}

TEST_F(Queries, EndWhenTheirStreamIsDestroyed)
{
    const auto stream = connectStalled();
    SDCardInfo_t card{};
    std::string image;
    auto size = std::async(std::launch::async, KQ_player_query_sdcard_info, stream->handle, &card, nullptr);
    auto suspend = std::async(std::launch::async, KQ_player_remote_suspend, stream->handle);
    auto picture = std::async(std::launch::async, [&] { return thumbnail(*stream, image, 500000); });
    for (const char *line : {"to query sdcard info", "cmd 4 remote suspend", "get live thumbnail package"})
        awaitLog(line);
    std::string second;
    EXPECT_EQ(thumbnail(*stream, second, 500000), -1) << "one at a time";

    stream->destroy();
    EXPECT_EQ(size.get(), ERR_QUERY_STOPPED);
    EXPECT_EQ(suspend.get(), ERR_STOPPING);
    EXPECT_EQ(picture.get(), -1);
}

TEST_F(Queries, AThumbnailComesFromTheCameraOrOnceFromTheCache)
{
    const auto stream = connect();
    send(package(PACKAGE_THUMBNAIL, "unasked"));
    send(serverCommand(507));
    stream->await(Event::Common, COMMON_EVENT_CALL);

    std::string image;
    EXPECT_EQ(thumbnail(*stream, image), 0);
    EXPECT_EQ(image, "unasked");
    EXPECT_EQ(thumbnail(*stream, image), 0);
    EXPECT_EQ(image, still);

    const std::vector<RelayFrame> requests = relay.waitForFrames(camera, RelayFrame::Command, 3);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].requestId, "t-1");
    EXPECT_EQ(parsed(requests[0]).client_cmd().value2(), 180u);
    const Json report = stream->awaitReport("thumb");
    EXPECT_EQ(report["level"], 1);
    EXPECT_EQ(report["data"]["size"], 7);
}

TEST_F(Queries, ABinaryThumbnailIsAsLongAsItsBytes)
{
    const auto stream = connect();
    RelayMessage reply = serverCommand(10);
    reply.mutable_server_cmd()->set_data_size(9999);
    const std::string head("\0\0\0\x67\0\0\0\x02\0\0\0\x05\0\0\x13\x88", 16);
    for (const std::string &data : {head.substr(0, 7), head.substr(0, 15), head + "jpeg"}) {
        reply.mutable_server_cmd()->set_data(data);
        send(reply);
    }
    const Event event = stream->await(Event::Typed, NOTIFY_THUMBNAIL).at(0);
    EXPECT_EQ(event.bytes, "jpeg");
    EXPECT_EQ(event.json, (Json{{"deviceid", camera}, {"channelno", -1}, {"seq", 2}, {"sum", 5}}));
}

TEST_F(Queries, FacesTravelBothWays)
{
    const auto stream = connect();
    EXPECT_EQ(KQ_player_get_face_image(stream->handle, 0, 60), -1);
    EXPECT_EQ(KQ_player_get_face_image(stream->handle, 5, 60), 0);
    const Event face = stream->await(Event::Typed, NOTIFY_FACE_DETECTION).at(0);
    EXPECT_EQ(face.bytes, still);
    EXPECT_EQ(Json::parse(face.json["data"].get<std::string>())["personAge"], "34");
    const MessageInfo query =
        parsed(relay.waitForFrames(camera, RelayFrame::MessageCommand, 6).at(0)).message_cmd().infos(0);
    EXPECT_EQ(query.properties(1).key() + "=" + query.properties(1).value(), "timeSpanMax=60");

    char description[] = R"({"timeStamp":1700000000000,"data":{"faceFeature":{"age":30}}})", image[] = "jpeg",
         bad[] = "{";
    EXPECT_EQ(KQ_player_report_face_infomation(stream->handle, bad, image, 4, 0), -1);
    EXPECT_EQ(KQ_player_report_face_infomation(stream->handle, description, image, 4, 0), 0);
    const MessageInfo report =
        parsed(relay.waitForFrames(camera, RelayFrame::MessageCommand, 8).at(0)).message_cmd().infos(0);
    EXPECT_EQ(report.data().substr(94), "jpeg");
    EXPECT_EQ(report.properties(4).value(), "1700000000000");
}
