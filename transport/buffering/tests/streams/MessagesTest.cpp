/*
 * Sends messages from the library to devices and servers, and from the relay to the library, and
 * checks what arrives at the other end. Outgoing messages are looked up in the frames that the
 * relay has received, by kind and command number; an empty device id there stands for the
 * websocket stream. Incoming ones turn into events of the callback that took them. Where a test
 * sends several in a row, it waits for the last and then looks at the earlier ones, which relies
 * on their being handled in order. The final test uploads a log file in chunks.
 */
#include "StreamTest.h"

#include <PlatformOs/Folders.h>

using namespace testing;
using Messages = StreamTest;

namespace {

// The fixed arguments come back in the checks: 4711 as the cmdid of the reply, 9 as value2,
// "someone" as the unified id and "request-1" as the request id.
int sendToDevice(Stream &stream, const char *device, const char *text, bool isRequest = true, bool hasCommandId = true)
{
    return KQ_player_send_xmpprelaymsg(stream.handle, device, text, isRequest, 20000, hasCommandId, 4711, 0, true, 9,
                                       "someone", "request-1", 0);
}

} // namespace

TEST_F(Messages, TheWebsocketStreamSendsApplicationAndServerMessages)
{
    const auto stream = connectWebsocket();
    EXPECT_EQ(stream->await(Event::Lookup, LOOKUP_ASSIGN).at(0).json["deviceid"], "client-1");
    EXPECT_EQ(stream->awaitReport("assign")["data"]["status"], 0);
    const ::Request request = parsed(relay.frames("", RelayFrame::Connect, 6).at(0)).request();
    EXPECT_EQ(request.product_key(), "product-1");

    EXPECT_EQ(KQ_player_send_app_message(stream->handle, R"({"live_gb28181":"x"})", 20000, nullptr), 0);
    const ClientCmd application = parsed(relay.waitForFrames("", RelayFrame::Command, 30).at(0)).client_cmd();
    EXPECT_EQ(application.content(), R"({"live_gb28181":"x"})");
    EXPECT_EQ(application.unified_id(), "unified-1");

    EXPECT_EQ(KQ_player_send_servermsg(stream->handle, "hello", 20000, 7), 0);
    const ClientCmd server = parsed(relay.waitForFrames("", RelayFrame::Command, 38).at(0)).client_cmd();
    EXPECT_EQ(server.value2(), 7u);
    // The channel number is unsigned on the wire, so -1 for no channel shows up as 4294967295.
    EXPECT_EQ(server.channel_no(), 4294967295u);
}

TEST_F(Messages, ADeviceRespondsThroughTheCommonCallback)
{
    const auto stream = connectWebsocket();
    EXPECT_EQ(sendToDevice(*stream, camera.c_str(), R"({"msgContent":{"request":1793,"subRequest":5}})"), 0);
    const RelayFrame sent = relay.waitForFrames("", RelayFrame::Command, 33).at(0);
    const ClientCmd command = parsed(sent).client_cmd();
    EXPECT_EQ(sent.requestId, "request-1");
    EXPECT_EQ(std::tuple(command.value1(), command.value2(), command.unified_id()), std::tuple(1u, 9u, "someone"));

    // The device's answer is itself JSON inside a string. It is parsed and checked apart, then
    // removed, so that the remaining fields can be compared as a whole.
    Json reply = stream->await(Event::Common, COMMON_RELAYED_MESSAGE).at(0).json;
    EXPECT_EQ(Json::parse(reply["relayxmppmsg"].get<std::string>())["msgContent"]["responseSubRequest"], 5);
    reply.erase("relayxmppmsg");
    EXPECT_EQ(reply, (Json{{"type", 4}, {"request", 0}, {"deviceid", camera}, {"cmdid", 4711}}));

    sendToDevice(*stream, "WW24011106", "{}"); // offline
    // The call for the offline device still produces an event, the second of its kind, with an
    // error in place of a reply.
    EXPECT_EQ(stream->await(Event::Common, COMMON_RELAYED_MESSAGE, 2).at(1).json["error"], 2011);
}

TEST_F(Messages, ThoseThatCannotBeSentAreRefused)
{
    const auto stream = connectWebsocket();
    // One byte more than the largest text that is accepted, 1038336.
    const std::string huge(1038337, 'x');
    EXPECT_EQ(sendToDevice(*stream, "device", ""), 1);
    EXPECT_EQ(sendToDevice(*stream, "device", huge.c_str()), 1);
    EXPECT_EQ(sendToDevice(*stream, nullptr, "response", false), 1);
    // This response has no command id, so the call reports success without sending anything: the
    // first command 34 that the relay sees below is the large one.
    EXPECT_EQ(sendToDevice(*stream, "device", "response", false, false), 0) << "nobody waits for it";
    EXPECT_EQ(KQ_player_send_buffermsg(stream->handle, huge.data(), 0, huge.size(), nullptr), 1);
    // Skipping the first character leaves exactly 1038336, the longest text that passes. Responses
    // travel as command 34, requests as command 33.
    EXPECT_EQ(sendToDevice(*stream, "device", huge.c_str() + 1, false), 0);
    EXPECT_EQ(relay.waitForFrames("", RelayFrame::Command, 34).at(0).content.size(), 1038336u);

    // Without the message flag a stream carries media but refuses application messages.
    const auto mediaOnly = open(record(camera), cameraFlags & ~FLAG_MESSAGE_STREAM);
    EXPECT_EQ(KQ_player_send_app_message(mediaOnly->handle, "{}", 20000, nullptr), 1);
    Stream unconnected(record(camera), cameraFlags, [](int, const Json &) { return ""; });
    EXPECT_EQ(KQ_player_send_app_message(unconnected.handle, "{}", 60, nullptr), 1);
}

TEST_F(Messages, PreparedAndPropertyMessagesGoOutWithoutAWaitingSender)
{
    const auto stream = connect();
    // The message is serialised here and has to reach the relay byte for byte, which the
    // comparison with the received bytes shows.
    RelayMessage ping;
    ping.set_type(RELAY_PING);
    ping.mutable_ping()->set_value(42);
    const std::string bytes = ping.SerializeAsString();
    EXPECT_EQ(KQ_player_send_buffermsg(stream->handle, bytes.data(), -1, bytes.size(), nullptr), 0);
    EXPECT_EQ(relay.waitForFrames(camera, RelayFrame::Ping).at(0).bytes, bytes);

    // Properties are separated by "|" and split at ":". The "b" has no value and is left out, so
    // two remain and the second is c with 2. The data has a zero byte in the middle, so its length
    // of 3 is passed along; taken as a C string it would end after "x".
    char properties[] = "a:1|b|c:2", data[] = "x\0y";
    EXPECT_EQ(KQ_player_send_message_cmd(stream->handle, 3, 260, properties, data, 3, 0), 0);
    const MessageInfo info =
        parsed(relay.waitForFrames(camera, RelayFrame::MessageCommand, 3).at(0)).message_cmd().infos(0);
    // The 260 passed in arrives as 4, which is 260 - 256.
    EXPECT_EQ(info.info_type(), 4u);
    EXPECT_EQ(info.data(), std::string(data, 3));
    ASSERT_EQ(info.properties_size(), 2);
    EXPECT_EQ(info.properties(1).key() + info.properties(1).value(), "c2");
}

TEST_F(Messages, ReachTheMostSpecificCallback)
{
    const auto stream = connectWebsocket();
    RelayMessage typed = serverCommand(38), incomplete = serverCommand(33);
    typed.mutable_server_cmd()->set_content("typed");
    typed.mutable_server_cmd()->set_msg_type(7);
    incomplete.mutable_server_cmd()->set_device_id(camera);

    // This command lacks its content and must not cause an event. The message after it proves
    // that, being the first to reach the common callback.
    send(incomplete, "");
    relay.sendDeviceMessage(camera, "first");
    EXPECT_EQ(stream->await(Event::Common, 4).at(0).json,
              (Json{{"type", 4}, {"request", 1}, {"deviceid", camera}, {"relayxmppmsg", "first"}}));

    // From here on a message of type 7 goes to the callback for that type, and another one on the
    // websocket goes to the websocket's callback. The common callback keeps the single event it
    // had before.
    KQ_player_set_common_callback(stream->handle, Stream::onJson<Event::PerType>, 7);
    KQ_player_set_extra_websocket_common_callback(stream->handle, Stream::onJson<Event::Websocket>);
    send(typed, "");
    relay.sendDeviceMessage("", "second");
    // "typed" was sent before "second", so once the latter has arrived the former can be checked
    // without waiting.
    EXPECT_EQ(stream->await(Event::Websocket, 4).at(0).json["relayxmppmsg"], "second");
    EXPECT_EQ(stream->events(Event::PerType, 4).at(0).json["relayxmppmsg"], "typed");
    EXPECT_EQ(stream->events(Event::Common, 4).size(), 1u);
}

TEST_F(Messages, ServerCommandsBecomeNotifications)
{
    const auto stream = playSilentCamera();
    RelayMessage count = serverCommand(30), registered = serverCommand(12), refused = serverCommand(12);
    count.mutable_server_cmd()->set_content(R"({"live_count":3})");
    registered.mutable_server_cmd()->set_error_code(0);
    registered.mutable_server_cmd()->set_value(8);
    // Longer than the notification can hold: 2047 of the 3000 characters arrive.
    registered.mutable_server_cmd()->set_content(std::string(3000, 'x'));
    refused.mutable_server_cmd()->set_error_code(5);
    for (const RelayMessage &message : {count, registered, refused, serverCommand(20), serverCommand(200)})
        send(message);

    // The last command leads to this notification, so those of the commands before it are in by
    // then.
    stream->await(Event::Typed, NOTIFY_DISCONNECT_REQUEST);
    EXPECT_EQ(stream->events(Event::Typed, NOTIFY_TRANSCODING).at(0).subtype, 1);
    EXPECT_EQ(stream->events(Event::Typed, NOTIFY_LIVE_COUNT).size(), 1u) << "once for each start";
    // The content sent here is the second application reply of this stream, hence index 1.
    EXPECT_EQ(stream->events(Event::Typed, NOTIFY_APP_REPLY).at(1).json["msg"], R"({"live_count":3})");
    const Json success = stream->events(Event::Common, COMMON_FACE_REGISTERED).at(0).json;
    EXPECT_EQ(success["data"], std::string(2047, 'x'));
    EXPECT_EQ(success["data2"], 8);
    // A refusal carries the error code, 5, in data2, where a success carries the value, 8.
    EXPECT_EQ(stream->events(Event::Common, COMMON_FACE_REFUSED).at(0).json,
              (Json{{"deviceid", camera}, {"channelno", -1}, {"type", 3}, {"data2", 5}}));
}

TEST_F(Messages, ReportsNeverGoToADestroyedStream)
{
    const auto first = connect();
    // The second stream is gone before the first one plays, and the report must still find its way
    // to the first.
    connect("WW24011102").reset();
    first->play();
    first->stop();
    EXPECT_EQ(first->awaitReport("rlive")["data"]["peerid"], camera);
}

TEST_F(Messages, ALogFileGoesUpInChunks)
{
    const auto stream = connect();
    std::string content;
    // Each step appends the current length, so the text differs from place to place and chunks
    // that were swapped or repeated would be noticed. The last number may overshoot, which the
    // resize cuts off.
    while (content.size() < 12000)
        content += std::to_string(content.size());
    content.resize(12000);
    const std::string path = folder + "/upload.log";
    ASSERT_TRUE(os::replaceFile(path, content));
    ASSERT_TRUE(os::replaceFile(folder + "/empty.log", ""));
    // A missing file, an empty one, a folder and an empty path are all refused before an upload
    // starts.
    for (const std::string &bad : {folder + "/missing.log", folder + "/empty.log", folder, std::string()})
        EXPECT_EQ(KQ_player_send_log_file(stream->handle, bad.c_str()), -1) << bad;

    EXPECT_EQ(KQ_player_send_log_file(stream->handle, path.c_str()), 0);
    const std::vector<RelayFrame> chunks = relay.waitForFrames(camera, RelayFrame::Package, PACKAGE_LOG_FILE, 4);
    ASSERT_EQ(chunks.size(), 4u);
    EXPECT_EQ(chunks[0].content.size(), 5120u);
    // Joined in order of arrival, the four chunks must give back the 12000 characters, with
    // nothing lost or doubled.
    EXPECT_EQ(chunks[0].content + chunks[1].content + chunks[2].content + chunks[3].content, content);
    EXPECT_EQ(parsed(chunks[0]).media_package().file_name(), "upload.log");
    EXPECT_EQ(parsed(chunks[3]).media_package().number_2(), 19u);
    EXPECT_EQ(stream->await(Event::Typed, NOTIFY_LOG_END).at(0).subtype, 0);
    EXPECT_EQ(stream->events(Event::Typed, NOTIFY_LOG_PROGRESS).at(0).json["data"], R"({"offset":12000,"size":12000})");

    // Ten million bytes keep the upload busy long enough for the second call to be refused and for
    // the cut to hit it midway. The end is then reported a second time, now with -7.
    ASSERT_TRUE(os::replaceFile(path, std::string(10000000, 'x')));
    EXPECT_EQ(KQ_player_send_log_file(stream->handle, path.c_str()), 0);
    EXPECT_EQ(KQ_player_send_log_file(stream->handle, path.c_str()), -1);
    relay.addFault(camera, {StreamFault::Cut});
    EXPECT_EQ(stream->await(Event::Typed, NOTIFY_LOG_END, 2).at(1).subtype, -7);
}
