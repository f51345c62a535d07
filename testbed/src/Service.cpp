#include <Testbed/Service.h>

#include "Authority.h"
#include "Cameras.h"
#include "Distance.h"
#include "HttpServer.h"
#include "Publisher.h"
#include "RequestHandler.h"
#include "TimeServer.h"
#include "relay/RelayServer.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/Folders.h>

#include <strings.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <limits>
#include <optional>

namespace testbed {

namespace {

// Of "https://localhost:24443"; 0 stands for any free port. Empty when the URL is not one of this machine.
std::optional<int> localPort(const std::string &url)
{
    const auto colon = std::min(url.find(':', url.find("//")), url.size());
    const std::string host = url.substr(0, colon);
    if (host != "https://localhost" && host != "https://127.0.0.1")
        return std::nullopt;
    // atoi stops at the first character that is no digit, so a path may follow the port. Without a
    // port, 443 is the default of HTTPS.
    return colon == url.size() ? 443 : std::atoi(url.c_str() + colon + 1);
}

std::string publisherFileBeside(const std::string &authorityFile)
{
    // "/a/authority.pem" gives "/a/publisher.pem". Parts and the settings both use this function,
    // so that they agree on the place.
    return std::filesystem::path(authorityFile).replace_filename("publisher.pem");
}

// A constructor has no result to report a failure with, and a test must not go on without its
// service, so the process ends here.
[[noreturn]] void endTest(const std::string &reason)
{
    std::fprintf(stderr, "This test has no service: %s\n", reason.c_str());
    std::abort();
}

} // namespace

// A strict order, as a map needs it. Of "Host" and "host" neither is less than the other, so as
// keys they are the same.
bool IgnoreCase::operator()(const std::string &left, const std::string &right) const
{
    return strcasecmp(left.c_str(), right.c_str()) < 0;
}

std::string Request::header(const std::string &name) const
{
    // A missing header and an empty one both give an empty text.
    const auto found = headers.find(name);
    return found != headers.end() ? found->second : "";
}

// The order of the members matters. They are constructed as they are declared and destroyed the
// other way round, and the callbacks given to the relay and the server use the authority, the
// distance and the handler, which therefore stand before them.
struct Service::Parts
{
    // `folder` holds organisation.json and the keys.
    Parts(int port, const std::string &authorityFile, const std::string &folder)
        : authority(authorityFile)
        , handler({folder, Organisation(folder + "/organisation.json"), {}, {}, {}})
        , relay([this](SSL_CTX *context) { authority.certifyWithoutAddress(context); }, distance,
                [this](const std::function<void(State &)> &use) { handler.withState(use); })
        , server(
              port, [this](SSL_CTX *context) { authority.certify(context); }, distance,
              [this](const Request &request) { return handler.answer(request); })
    {
        // The state holds plain pointers to members of this object, so they must stay in place as
        // long as the handler can answer. The handler gets them here, as the relay does not exist
        // yet when the handler is constructed.
        publisher.saveCertificate(publisherFileBeside(authorityFile));
        handler.withState([this](State &state) {
            state.relay = &relay;
            state.distance = &distance;
            state.publisher = &publisher;
        });
    }

    // The client does without it, as when another service on this machine has the port.
    void startTimeServer(int port)
    {
        // When the constructor of TimeServer throws, the optional stays empty. Code that uses the
        // time server afterwards has to reckon with that.
        try {
            timeServer.emplace(port);
        } catch (const std::runtime_error &) {
        }
    }

    // With empty key texts, as the client has them. A port that is in use is passed over.
    void openAccessPoints()
    {
        // The ports are copied out first and the access points opened after withState() has
        // returned, because the relay has a callback into withState() itself. Of two entries with
        // the same deviceId, the later port counts.
        std::map<std::string, int> ports;
        handler.withState([&](State &state) {
            for (const Json &camera : state.organisation["cameras"]) {
                if (camera.contains("accessPointPort"))
                    ports[camera.at("deviceId")] = camera["accessPointPort"];
            }
        });
        for (const auto &[camera, port] : ports)
            relay.openAccessPoint(camera, {}, port);
    }

    // This body runs before any member is destroyed. Requests that wait in the handler are let go
    // first, so that the server, the next to end, need not wait for them.
    ~Parts() { handler.stopWaiting(); }

    std::optional<TimeServer> timeServer;
    const Authority authority;
    const Publisher publisher;
    Distance distance;
    RequestHandler handler;
    RelayServer relay;
    std::atomic<bool> isPaused{false};
    HttpServer server; // ends first, as its threads use the others
};

Service::Service(const std::string &settings)
{
    const std::string folder = os::writableFolder() + "/testbed";
    const std::string settingsFile = folder + "/deployment.json", authorityFile = folder + "/authority.pem";
    try {
        separateClocks();
        // Port 0 lets the system choose, so the URL is known once the parts exist, and the
        // settings can be completed after that.
        m_parts = std::make_unique<Parts>(0, authorityFile, TESTBED_DATA);
        Json content = Json::parse(settings);
        // Assignment replaces what the test gave, for the service must be this one. The calls of
        // emplace() below leave a value alone that the test has set, such as its own time server.
        content["service"] = url();
        // Unlike startTimeServer(), this lets the exception through, so a test without a time
        // server ends in the handler below.
        const int timePort = m_parts->timeServer.emplace(0).port();
        content.emplace("timeServer", Json{{"host", "127.0.0.1"}, {"port", timePort}});
        content["extraCertificateFile"] = authorityFile;
        content.emplace("publisherCertificateFile", publisherFileBeside(authorityFile));
        if (!os::replaceFile(settingsFile, content.dump()))
            endTest(settingsFile + " cannot be written.");
    } catch (const std::exception &problem) {
        endTest(problem.what());
    }
    // The variable must be set before the first read of the settings. The check after it compares
    // the URL that was read with the one of this service.
    setenv("DORVIK_DEPLOYMENT", settingsFile.c_str(), 1);
    if (deployment::text("service") != url())
        endTest("something has read the settings before it started. Let the service be the first thing in the test.");
}

bool Service::isWantedHere()
{
    // start() takes the value of the same localPort(), so it fails with a message where this is
    // false.
    return localPort(deployment::text("service")).has_value();
}

std::unique_ptr<Service> Service::start(std::string &message)
{
    const std::string authorityFile = deployment::filePath("extraCertificateFile");
    try {
        auto parts = std::make_unique<Parts>(localPort(deployment::text("service")).value(), authorityFile,
                                             os::programFolder() + "/testbed");
        // A time server is started if the settings send clients to this machine for the time. For
        // another host the optional stays empty.
        if (deployment::text("timeServer.host") == "127.0.0.1")
            parts->startTimeServer(deployment::number("timeServer.port"));
        parts->openAccessPoints();
        std::unique_ptr<Service> service(new Service(std::move(parts)));
        message = "The local service is at " + service->url() + ". Sign in with one of these phone numbers:\n" +
                  service->m_parts->handler.accounts() + "Clients trust it by " + authorityFile + ".";
        return service;
    } catch (const Json::exception &error) {
        // Json::exception derives from std::exception, so its handler has to come first to be
        // reached.
        message = std::string("The local service cannot start, organisation.json lacks something: ") + error.what();
    } catch (const std::exception &problem) {
        message = std::string("The local service cannot start: ") + problem.what();
    }
    return nullptr;
}

Service::Service(std::unique_ptr<Parts> parts) : m_parts(std::move(parts)) {}

// Defined here because unique_ptr needs the complete Parts to delete it, and Parts is complete in
// this file alone.
Service::~Service() = default;

std::string Service::url() const
{
    return "https://localhost:" + std::to_string(m_parts->server.port());
}

std::vector<Request> Service::requests(const std::string &path) const
{
    return m_parts->handler.requests(path);
}

Service::Connections Service::connections() const
{
    return m_parts->server.connections();
}

void Service::generate(int branches, int cameras)
{
    m_parts->handler.generate(branches, cameras);
}

std::string Service::storedCamera(const std::string &deviceId) const
{
    std::string json;
    // The text is made inside the callback, so no reference into the state outlives withState().
    m_parts->handler.withState([&](State &state) { json = cameraWith(state, deviceId).dump(); });
    return json;
}

std::string Service::storedCameras() const
{
    std::string json;
    m_parts->handler.withState([&](State &state) { json = state.organisation["cameras"].dump(); });
    return json;
}

void Service::changeCamera(const std::string &deviceId, const std::string &patch)
{
    // In a merge patch null removes a member, and an array replaces the old one as a whole: {"a":
    // null, "b": [1]} deletes "a" and sets "b". A text that is not JSON throws before the camera
    // changes.
    m_parts->handler.withState([&](State &state) { cameraWith(state, deviceId).merge_patch(Json::parse(patch)); });
}

void Service::offerUpdate(const std::string &installer, bool isMandatory)
{
    m_parts->handler.withState([&](State &state) {
        // Other members of "update" keep their values.
        state.organisation["update"].update({{"installer", installer}, {"isMandatory", isMandatory}});
    });
}

void Service::setClockOffset(long long seconds)
{
    // Throws std::bad_optional_access when no time server runs, as after start() with another host
    // or a port in use.
    m_parts->timeServer.value().setOffset(seconds);
}

void Service::setPushHandler(PushHandler handler)
{
    m_parts->handler.withState([&](State &state) { state.pushHandler = std::move(handler); });
}

ServerIdentity Service::serverIdentity() const
{
    return m_parts->authority.serverIdentity();
}

void Service::pause()
{
    // The flag is set before the relay and the server are dealt with, and resume() clears it after
    // both. Another thread that sees false therefore does not meet a pause half done.
    m_parts->isPaused = true;
    m_parts->relay.addFault("", {StreamFault::Cut, std::numeric_limits<int>::max()});
    m_parts->server.pause();
}

void Service::resume()
{
    m_parts->server.resume();
    m_parts->relay.addFault("", {StreamFault::Cut, 1});
    m_parts->isPaused = false;
}

bool Service::isPaused() const
{
    return m_parts->isPaused;
}

void Service::setStreamLease(int seconds)
{
    m_parts->handler.withState([&](State &state) { state.leaseSeconds = seconds; });
}

void Service::setSessionLength(int seconds)
{
    // In milliseconds, like now(). The factor is a long long because 3,000,000 seconds would
    // already overflow an int. Sessions that are open keep their end, which was fixed when they
    // were added.
    m_parts->handler.withState([&](State &state) { state.sessions.accountLength = seconds * 1000LL; });
}

void Service::setDistance(std::chrono::milliseconds oneWay)
{
    m_parts->distance.set(oneWay);
}

void Service::addFault(const std::string &path, const Fault &fault)
{
    m_parts->handler.addFault(path, fault);
}

void Service::release()
{
    m_parts->handler.release();
}

void Service::silence(const std::vector<std::string> &prefixes)
{
    m_parts->handler.silence(prefixes);
}

Relay &Service::relay()
{
    return m_parts->relay;
}

std::string Service::openSession(const std::string &user)
{
    std::string token;
    m_parts->handler.withState([&](State &state) { token = state.sessions.openForAccount(user).token; });
    return token;
}

bool Service::isSignedIn(const std::string &user, const std::string &token) const
{
    bool isSignedIn = false;
    m_parts->handler.withState([&](State &state) {
        // The pointer leads into the state, so it is compared within the callback. An expired
        // token and one of another user both give false.
        const Sessions::Session *session = state.sessions.find(token);
        isSignedIn = session && session->user == user;
    });
    return isSignedIn;
}

} // namespace testbed
