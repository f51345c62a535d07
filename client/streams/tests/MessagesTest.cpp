#include "streams/ZdrWebSocketSession.h"
#include "streams/messages/QvAppMessage.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <QJsonDocument>
#include <QJsonObject>

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

namespace {

// A session without a stream. Each call of a listener becomes a line of text.
class RelayedMessages : public testing::Test
{
protected:
    using Lines = std::vector<std::string>;

    RelayedMessages()
    {
        session.AddDeviceEventListener([](auto id, int code, void *to) { note(to, "event", id, code); }, &m_calls);
        session.AddDeviceActionListener([](auto id, int code, void *to) { note(to, "action", id, code); }, &m_calls);
        session.SetFocusNotifyCallback([](int how, int value, void *to) { note(to, "focus", how, value); }, &m_calls);
        session.SetZoomNotifyCallback([](int how, int value, void *to) { note(to, "zoom", how, value); }, &m_calls);
        session.SetNotifyReasonCallback([](int reason, void *to) { note(to, "reason", reason); }, &m_calls);
        session.AddXmppResponseListener(
            [](int response, auto id, auto, int request, int subRequest, std::int64_t command, void *to) {
                note(to, "response", response, id, request, subRequest, command);
            },
            &m_calls);
        session.SetSmbNotifyCallback([](auto code, auto, auto, auto, auto type, auto, auto, auto time,
                                        void *to) { note(to, "store", code, type, time); },
                                     &m_calls);
    }

    Lines receive(const char *message, QJsonObject envelope = {{"deviceid", "cam"}})
    {
        envelope["relayxmppmsg"] = message;
        ZdrWebSocketSession::WebsocketCommenSessionCallBack(QJsonDocument(envelope).toJson().data(), &session);
        return std::exchange(m_calls, {});
    }

    ZdrWebSocketSession session;

private:
    template <typename... Values>
    static void note(void *calls, std::string line, const Values &...values)
    {
        ((line += fmt::format(" {}", values)), ...);
        static_cast<Lines *>(calls)->push_back(line);
    }

    Lines m_calls;
};

} // namespace

TEST_F(RelayedMessages, ReachTheListenersOfTheirKind)
{
    const std::pair<const char *, Lines> cases[] = {
        {R"({"eventType":302.9,"deviceId":"a"})", {"event a 1"}},
        {R"({"eventType":303,"deviceId":"a"})", {"event a 4"}},
        {R"({"eventType":true,"deviceId":"a"})", {"event a 0"}},
        {R"({"eventType":302,"deviceid":"a"})", {}},
        {R"({"action":"offline","deviceid":"b"})", {"action b 5"}},
        {R"({"action":"Online","deviceid":"b"})", {}},
        {R"({"action":"online"})", {}},
        {R"({"msgContent":{"response":-2,"responseRequest":1793,"responseSubRequest":null}})",
         {"response -2 cam 1793 0 0"}},
        {R"({"msgContent":{"response":"0","responseRequest":1793,"responseSubRequest":5}})", {}},
        {R"({"msgContent":{"responseRequest":2147483648,"responseSubRequest":5}})", {}},
        {R"({"msgContent":{"request":4099,"subRequest":229,"requestParams":{"action":1,"value":20}}})", {"focus 1 20"}},
        {R"({"msgContent":{"request":4099,"subRequest":231,"requestParams":{"action":2,"value":7}}})", {"zoom 2 7"}},
        {R"({"msgContent":{"request":4099,"subRequest":231,"requestParams":{"action":2}}})", {}},
        {R"({"msgContent":{"request":4099,"subRequest":234,"requestParams":{"reason":3}}})", {"reason 3"}},
        {R"({"msgContent":{"request":1793,"subRequest":234,"requestParams":{"reason":3}}})", {}},
        {R"({"code":"c","type":"t","time":"9"})", {"store c t 9"}},
        {R"({"code":"c","type":4,"time":"9"})", {"store c  "}},
        {"no JSON", {"store   "}},
    };
    for (const auto &[message, calls] : cases)
        EXPECT_EQ(receive(message), calls) << message;
}

TEST_F(RelayedMessages, CarryTheCommandIdInEitherSpelling)
{
    const char reply[] = R"({"msgContent":{"responseRequest":1792,"responseSubRequest":16}})";
    EXPECT_THAT(receive(reply, {{"cmdid", 7}, {"cmdId", 8}}), ElementsAre("response 0  1792 16 7"));
    EXPECT_THAT(receive(reply, {{"cmdId", 4294967296LL}}), ElementsAre("response 0  1792 16 4294967296"));
    EXPECT_THAT(receive(reply, {{"error", "1"}}), ElementsAre());
}

TEST_F(RelayedMessages, AreDroppedOnlyWhenTheyRepeatTheLastOne)
{
    const char first[] = R"({"action":"online","deviceid":"a"})", second[] = R"({"action":"delete","deviceid":"a"})";
    EXPECT_EQ(receive(first).size(), 1u);
    EXPECT_EQ(receive(first).size(), 0u);
    EXPECT_EQ(receive(second).size(), 1u);
    EXPECT_EQ(receive(first).size(), 1u);
}

TEST(AppMessage, HasTwoCountersAndEscapesItsStrings)
{
    EXPECT_THAT(qv::BuildAppMessageWifi("b", "WPA2", "\"a\\\t/é\x1f", "k"), EndsWith(R"(,
    "msgSession": 1000000,
    "msgSequence": 0,
    "msgCategory": "camera",
    "msgContent": {
        "request": 1793,
        "subRequest": 17,
        "requestParams": {
            "bssid": "b",
            "encryption": "WPA2",
            "ssid": "\"a\\\t/é\u001F",
            "key": "k"
        }
    }
})"));
    EXPECT_THAT(qv::BuildAppMessageValue96(0), HasSubstr(R"("msgSession": 1000001,)"));
    EXPECT_THAT(qv::BuildPtzAppMessage(QV_PTZ_STEP, 1), HasSubstr(R"("msgSession": 1000001,)"));
    EXPECT_EQ(qv::BuildPtzAppMessage(5, 1), "");
}
