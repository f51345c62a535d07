#include "StreamTest.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/Folders.h>

#include <curl/curl.h>

#include <cstring>
#include <thread>
#include <utility>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

constexpr auto patience = 30s;

void *create(_TCPBufferConnectParam record, int flags)
{
    _tagtsParam param{&record, nullptr, sizeof record, 0};
    return KQ_player_ts_create(&param, flags);
}

std::string post(const std::string &url, const std::string &body)
{
    const std::unique_ptr<CURL, void (*)(CURL *)> curl(curl_easy_init(), curl_easy_cleanup);
    const std::unique_ptr<curl_slist, void (*)(curl_slist *)> headers(
        curl_slist_append(nullptr, "Content-Type: application/json"), curl_slist_free_all);
    std::string response;
    const curl_write_callback append = [](char *bytes, size_t, size_t count, void *text) {
        static_cast<std::string *>(text)->append(bytes, count);
        return count;
    };
    curl_easy_setopt(curl.get(), CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_CAINFO, deployment::extraCertificateFile().c_str());
    curl_easy_setopt(curl.get(), CURLOPT_HTTPHEADER, headers.get());
    curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDS, body.c_str());
    curl_easy_setopt(curl.get(), CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &response);
    EXPECT_EQ(curl_easy_perform(curl.get()), CURLE_OK);
    return response;
}

} // namespace

Stream::Stream(const _TCPBufferConnectParam &record, int flags, Lookup lookup)
    : handle(create(record, flags)), m_lookup(std::move(lookup))
{
    KQ_player_set_cbuser(handle, this);
    KQ_player_set_common_callback(handle, onJson<Event::Common>, 0);
    KQ_player_set_callback(handle, [](int status, void *json, void *user) {
        static_cast<Stream *>(user)->add({Event::Status, status, 0, Json::parse(static_cast<char *>(json)), {}});
    });
    KQ_player_set_type_callback(handle, [](int type, int subtype, void *json, unsigned char *bytes, void *user) {
        static_cast<Stream *>(user)->add({Event::Typed, type, subtype, Json::parse(static_cast<char *>(json)),
                                          bytes ? std::string(bytes, bytes + subtype) : ""});
    });
    KQ_player_set_internal_callback(handle, [](int type, char *json, void *user) {
        auto *self = static_cast<Stream *>(user);
        const Json request = Json::parse(json);
        if (const std::string response = self->m_lookup(type, request); !response.empty())
            KQ_player_update_relay_address(self->handle, response.c_str(), -1);
        self->add({Event::Lookup, type, 0, request, {}});
    });
}

void Stream::destroy()
{
    if (handle && !std::exchange(m_isDestroyed, true)) {
        EXPECT_EQ(KQ_player_ts_destroy(handle), 0);
    }
}

void Stream::play(std::int64_t time, EuChannelMode mode)
{
    EXPECT_EQ(KQ_player_start_playback(handle, true, time, mode, "play-1", nullptr), 0);
}

void Stream::stop()
{
    EXPECT_EQ(KQ_player_start_playback(handle, false, 0, CHANNEL_MODE_RELAY, nullptr, nullptr), 0);
    m_unread.clear();
}

void Stream::add(Event event)
{
    const std::lock_guard lock(m_mutex);
    m_events.push_back(std::move(event));
    m_changed.notify_all();
}

std::vector<Event> Stream::await(Event::Source source, int type, std::size_t count)
{
    std::vector<Event> found;
    std::unique_lock lock(m_mutex);
    const bool hasArrived = m_changed.wait_for(lock, patience, [&] {
        found.clear();
        std::copy_if(m_events.begin(), m_events.end(), std::back_inserter(found),
                     [&](const Event &event) { return event.source == source && event.type == type; });
        return found.size() >= count;
    });
    EXPECT_TRUE(hasArrived) << "callback " << source << ", type " << type;
    return found;
}

Json Stream::awaitReport(const std::string &action)
{
    for (std::size_t count = 1;; ++count) {
        const std::vector<Event> reports = await(Event::Typed, NOTIFY_STATISTICS, count);
        if (reports.size() < count)
            return nullptr;
        if (reports[count - 1].json["data"]["action"] == action)
            return reports[count - 1].json;
    }
}

void Stream::awaitConnections(int count)
{
    const auto isUp = [](const Event &event) {
        return event.source == Event::Common && event.type == COMMON_LINK && event.json["data"] == 1;
    };
    std::unique_lock lock(m_mutex);
    EXPECT_TRUE(m_changed.wait_for(lock, patience,
                                   [&] { return std::count_if(m_events.begin(), m_events.end(), isUp) >= count; }));
}

// The library has no way to wait for data: readers poll.
long Stream::readMore()
{
    m_buffer.resize(MEDIA_BUFFER_SIZE);
    const long size = KQ_player_read_data(handle, m_buffer.data(), MEDIA_BUFFER_SIZE);
    errorCount += size < 0;
    for (long offset = 0; offset < size;) {
        Record &record = m_unread.emplace_back();
        std::memcpy(&record.header, &m_buffer[offset], sizeof record.header);
        offset += sizeof record.header;
        record.payload.assign(&m_buffer[offset], &m_buffer[offset] + record.header.data_size);
        offset += record.header.data_size;
    }
    if (size <= 0)
        std::this_thread::sleep_for(5ms);
    return size;
}

std::vector<Record> Stream::readUntil(const std::function<bool(const Record &)> &isLast)
{
    std::vector<Record> records;
    for (const auto deadline = Clock::now() + patience; Clock::now() < deadline; readMore()) {
        while (!m_unread.empty()) {
            records.push_back(std::move(m_unread.front()));
            m_unread.pop_front();
            if (isLast(records.back()))
                return records;
        }
    }
    ADD_FAILURE() << "the awaited record is not among " << records.size();
    return records;
}

std::vector<Record> Stream::readFrames(int count)
{
    return readUntil([&](const Record &record) { return record.header.package_type == PACKAGE_VIDEO && --count == 0; });
}

long Stream::readError(std::chrono::seconds timeout)
{
    long result = 0;
    for (const auto deadline = Clock::now() + timeout; result >= 0 && Clock::now() < deadline;)
        result = readMore();
    m_unread.clear();
    return result;
}

StreamTest::StreamTest(const std::string &settings) : service(settings), folder(os::writableFolder())
{
    curl_global_init(CURL_GLOBAL_DEFAULT);
    KQ_player_set_log_path(folder.c_str());
    _TCPBufferInitParam init{};
    assign(init.workdir, folder);
    EXPECT_EQ(KQ_player_tcpbuffer_init(&init), 0);
}

_TCPBufferConnectParam StreamTest::record(const std::string &serial, const std::string &clientId) const
{
    _TCPBufferConnectParam record{};
    assign(record.servername, service.url() + "/lookup/getRelayIPList");
    assign(record.streamname, serial.empty() ? "websocket" : "720p");
    assign(record.username, "lin");
    assign(record.password, "willow-password");
    assign(record.devicename, clientId);
    assign(record.deviceid, clientId);
    assign(record.dstdeviceid, serial);
    assign(record.cloudtoken, token);
    assign(record.unifiedid, "unified-1");
    assign(record.productkey, "product-1");
    record.port = 50921;
    record.channelno = -1;
    return record;
}

std::unique_ptr<Stream> StreamTest::open(const _TCPBufferConnectParam &record, int flags)
{
    return std::make_unique<Stream>(record, flags, [this](int type, const Json &json) { return lookUp(type, json); });
}

std::unique_ptr<Stream> StreamTest::connect(const std::string &serial, const std::string &clientId)
{
    auto stream = open(record(serial, clientId), serial.empty() ? websocketFlags : cameraFlags);
    stream->awaitConnections();
    return stream;
}

std::unique_ptr<Stream> StreamTest::connectWebsocket(const std::string &clientId)
{
    return connect("", clientId);
}

std::unique_ptr<Stream> StreamTest::playSilentCamera()
{
    relay.addFault(camera, {StreamFault::NoMedia});
    auto stream = connect();
    stream->play();
    stream->await(Event::Typed, NOTIFY_LIVE_COUNT);
    return stream;
}

std::string StreamTest::lookUp(int type, const Json &request)
{
    if (type == LOOKUP_ASSIGN)
        return assignment("localhost");
    return Json{{"sdkCode", 0}, {"sdkData", post(service.url() + "/lookup/getRelayIPList", request.dump())}}.dump();
}

std::string StreamTest::assignment(const std::string &domainName)
{
    const Json data = {{"failflag", "0"},
                       {"failmsg", ""},
                       {"relayhost", "127.0.0.1"},
                       {"relayport", std::to_string(relay.port())},
                       {"relayDomainName", domainName}};
    return Json{{"sdkCode", 0}, {"sdkData", data.dump()}}.dump();
}

void StreamTest::send(const RelayMessage &message, const std::string &serial)
{
    relay.send(serial, message.SerializePartialAsString());
}

std::string StreamTest::log() const
{
    std::string text;
    os::readFile(folder + "/corvane.log", text);
    return text;
}

RelayMessage package(unsigned type, const std::string &payload, unsigned time, bool isKey)
{
    RelayMessage message;
    message.set_type(RELAY_MEDIA_PACKAGE);
    MediaPackage &body = *message.mutable_media_package();
    body.set_package_type(type);
    body.set_number_2(0);
    body.set_key_frame(isKey);
    body.set_duration(40);
    body.set_data_size(payload.size());
    body.set_start_time(time);
    body.set_seq(0);
    body.set_data(payload);
    return message;
}

RelayMessage serverCommand(unsigned command)
{
    RelayMessage message;
    message.set_type(RELAY_SERVER_CMD);
    message.mutable_server_cmd()->set_value(0);
    message.mutable_server_cmd()->set_cmd(command);
    return message;
}

RelayMessage parsed(const RelayFrame &frame)
{
    RelayMessage message;
    EXPECT_TRUE(message.ParseFromString(frame.bytes));
    return message;
}

std::int64_t now()
{
    return std::chrono::system_clock::now().time_since_epoch() / 1ms;
}
