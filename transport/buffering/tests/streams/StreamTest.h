#pragma once

#include <Corvane/Corvane.h>
#include <RelayMessage.pb.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

using namespace KESH;
using Json = nlohmann::json;
using testbed::RelayFrame;
using testbed::StreamFault;

// The flags with which the client creates its streams.
constexpr int cameraFlags = 4710, websocketFlags = 198;
inline const std::string camera = "WW24011101";

struct Record
{
    _TCPRelayHeader header;
    std::string payload;
};

struct Event
{
    enum Source { Status, Common, Typed, Lookup, Websocket, PerType };
    Source source;
    int type = 0; // for JSON callbacks, its member "type"
    int subtype = 0;
    Json json;
    std::string bytes;
};

// A stream handle with a client behind it, which serves its lookups and keeps what its callbacks report.
class Stream
{
public:
    // The response to a lookup; an empty one is not passed on.
    using Lookup = std::function<std::string(int type, const Json &request)>;

    Stream(const _TCPBufferConnectParam &record, int flags, Lookup lookup);
    ~Stream() { destroy(); }
    void destroy();

    void play(std::int64_t time = 0, EuChannelMode mode = CHANNEL_MODE_RELAY);
    void stop();

    // The events of this kind, once there are `count` of them; fewer after a time-out.
    std::vector<Event> await(Event::Source source, int type, std::size_t count = 1);
    std::vector<Event> events(Event::Source source, int type) { return await(source, type, 0); }
    // The first statistics report with this "action"; null after a time-out.
    Json awaitReport(const std::string &action);
    void awaitConnections(int count = 1);

    // Reads up to the first record that `isLast` accepts.
    std::vector<Record> readUntil(const std::function<bool(const Record &)> &isLast);
    std::vector<Record> readFrames(int count);
    // Reads until the stream gives an error, and returns it.
    long readError(std::chrono::seconds timeout = std::chrono::seconds(20));

    template <Event::Source source>
    static void onJson(char *json, void *user)
    {
        const Json parsed = Json::parse(json);
        static_cast<Stream *>(user)->add({source, parsed.value("type", 0), 0, parsed, {}});
    }

    void *const handle;
    int errorCount = 0; // of the reads so far

private:
    void add(Event event);
    long readMore();

    const Lookup m_lookup;
    bool m_isDestroyed = false;
    std::vector<unsigned char> m_buffer;
    std::deque<Record> m_unread;
    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::vector<Event> m_events;
};

class StreamTest : public testing::Test
{
protected:
    // `settings` overrides the deployment's.
    explicit StreamTest(const std::string &settings = "{}");
    ~StreamTest() override { KQ_player_tcpbuffer_uninit(); }

    // As the client fills it. An empty serial number gives the record of the websocket stream.
    _TCPBufferConnectParam record(const std::string &serial, const std::string &clientId = "client-1") const;
    std::unique_ptr<Stream> open(const _TCPBufferConnectParam &record, int flags = cameraFlags);
    // Connected when these return.
    std::unique_ptr<Stream> connect(const std::string &serial = camera, const std::string &clientId = "client-1");
    std::unique_ptr<Stream> connectWebsocket(const std::string &clientId = "client-1");
    // A playing stream whose camera is silent, for tests that send the packages themselves.
    std::unique_ptr<Stream> playSilentCamera();

    std::string lookUp(int type, const Json &request);
    std::string assignment(const std::string &domainName);
    void send(const RelayMessage &message, const std::string &serial = camera);
    std::string log() const;

    testbed::Service service;
    testbed::Relay &relay = service.relay();
    const std::string token = service.openSession();
    const std::string folder;
};

RelayMessage package(unsigned type, const std::string &payload, unsigned time = 0, bool isKey = false);
RelayMessage serverCommand(unsigned command);
RelayMessage parsed(const RelayFrame &frame);
std::int64_t now();

template <std::size_t size>
void assign(char (&field)[size], const std::string &text)
{
    std::snprintf(field, size, "%s", text.c_str());
}
