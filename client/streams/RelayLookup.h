#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

struct GBDeviceExt;

// The stream that a session asks the relay for.
inline constexpr char relayChannel[] = "720p";

// The stream buffer's request for the address of a relay server.
struct ZdrRelayRequest
{
    // Nothing for a text that is no JSON object or has a member of the wrong type. Members may be missing or null.
    static std::optional<ZdrRelayRequest> parse(const char *json);

    std::string channelName;
    int channelNo = 0;
    std::string deviceId;
    std::string shareId;
    std::string streamName;
    int timeout = 0;
    std::string token;
};

// Responds to the relay lookups of one stream. The cloud is asked on a worker thread, so that destroying a stream does
// not have to wait for a slow request. Thread-safe.
class RelayLookup : public std::enable_shared_from_this<RelayLookup>
{
public:
    // Returns the reply for the stream buffer, or an empty string to leave its request unanswered.
    using Resolver = std::function<std::string(const ZdrRelayRequest &)>;

    explicit RelayLookup(void *stream) : m_stream(stream) {}

    // For the stream's internal callback; `type` is a KESH::LookupType. Both return at once.
    void start(int type, const char *json);
    void start(const char *json, Resolver resolver);

    // Must be called before the stream is destroyed. Later replies are dropped.
    void close();

    // Asks the cloud and returns the reply {"sdkCode", "sdkData"}. Tells whether it has refused to list the relays.
    static std::string askCloud(int type, const ZdrRelayRequest &request, bool &isRefused);
    // The same reply for a woken national-standard stream.
    static std::string replyFor(const GBDeviceExt &ids, const std::string &clientId);

    // Runs a task beside the lookups.
    static void runOnWorker(std::function<void()> task);

    // Returns when no lookup of any stream runs, and no task.
    static void waitForAll();

private:
    bool isOpen();
    void send(const std::string &reply);
    bool renewToken(const ZdrRelayRequest &refused);

    std::mutex m_mutex; // guards the following two
    void *m_stream;
    std::chrono::steady_clock::time_point m_nextRenewal; // a service that refuses every token is not asked all the time
};
