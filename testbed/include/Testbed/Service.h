#pragma once

#include <Testbed/Export.h>
#include <Testbed/Relay.h>

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

// The cloud service on this machine: within a test, or as the program dorvik-testbed for people.
namespace testbed {

struct TESTBED_API IgnoreCase
{
    bool operator()(const std::string &left, const std::string &right) const;
};

// A request as it arrived.
struct Request
{
    std::string method; // "POST"
    std::string path;   // decoded, without the slash at its start: "ms/v1/verifycodes"
    std::string query;  // not decoded
    std::map<std::string, std::string, IgnoreCase> headers;
    std::string body;

    // Empty when the header was not sent.
    TESTBED_API std::string header(const std::string &name) const;
};

// What a path does instead of responding normally.
struct Fault
{
    enum Kind {
        Slow,       // answers after `value` milliseconds
        Held,       // answers when release() is called
        CutOff,     // ends the connection in the middle of the response
        Empty,      // answers without a body
        NotJson,    // answers with a web page
        Moved,      // sends the client on to another address, with a web page about it
        WrongToken, // does not know the caller's token any more
        Repeated,   // repeats the previous response, and adds `value` MB of spaces
        Code,       // refuses with the code `value`
        BareCode,   // the same with the HTTP status 400 and without the code's other name
        Busy,       // answers with the HTTP status 503; with another one and JSON about it if it is `value`
        Stall,      // a video stream pauses for `value` milliseconds, after two to four seconds; a large file halfway
        Resize,     // a video stream changes to the other quality, after two to four seconds
        Late        // from then on, a live stream comes `value` milliseconds late, as if the line held so much of it
    };
    Kind kind;
    int value = 0;
    int times = 1; // how many requests it affects
};

// Delivers a pushed message to a user, or to everybody for an empty name.
using PushHandler = std::function<void(const std::string &user, const std::string &message)>;

// A certificate for "localhost" and its key, as PEM.
struct ServerIdentity
{
    std::string certificate;
    std::string privateKey;
};

class TESTBED_API Service
{
public:
    // For tests. Points the deployment settings (see deployment.json) of this process and its children at the service,
    // so it must be created before anything reads them; no static object may. `settings` holds further overrides.
    explicit Service(const std::string &settings = "{}");

    // Whether the settings name this machine as the place of the service, and not one elsewhere.
    static bool isWantedHere();

    // For dorvik-testbed: listens where the settings say. `message` explains how to sign in, or why the service did not
    // start.
    static std::unique_ptr<Service> start(std::string &message);

    // Open connections end at once.
    ~Service();

    // "https://localhost:24443"
    std::string url() const;

    // What arrived for this path, or for "*", oldest first.
    std::vector<Request> requests(const std::string &path) const;

    // The HTTPS connections that clients have opened so far, and those among them that resumed a TLS session.
    struct Connections
    {
        int opened;
        int resumed;
    };
    Connections connections() const;

    // Enlarges the organisation by so many branches ("Outlet 1", ...) and online cameras, spread evenly over them.
    void generate(int branches, int cameras);

    // A camera as organisation.json lists it, with all that clients have changed since, as JSON.
    std::string storedCamera(const std::string &deviceId) const;
    std::string storedCameras() const; // an array of all of them

    // Applies a JSON merge patch to that entry.
    void changeCamera(const std::string &deviceId, const std::string &patch);

    // Offers a newer client. organisation.json lists the kinds of installer; an empty one ends the offer.
    void offerUpdate(const std::string &installer = "signed", bool isMandatory = false);

    // The time server runs ahead of this machine by so much.
    void setClockOffset(long long seconds);

    // For <PushService/PushService.h>. The previous handler is not called after this has returned.
    void setPushHandler(PushHandler handler);
    ServerIdentity serverIdentity() const;

    // Stops the servers: HTTPS, the relay and the push service, and starts them again on the same ports. Sessions and
    // settings survive. Call both on one thread.
    void pause();
    void resume();
    bool isPaused() const;

    // How long a stream of the second family goes on when no client keeps it alive. 30 seconds at first.
    void setStreamLease(int seconds);

    // How long the sessions last that users open or renew from now on. A day at first.
    void setSessionLength(int seconds);

    // Requests, responses and the relay's streams travel for so long in each direction, on connections that are opened
    // from now on. The push service, the time server and peer-to-peer streams stay near.
    void setDistance(std::chrono::milliseconds oneWay);

    // Faults of one path follow each other.
    void addFault(const std::string &path, const Fault &fault);

    // Sends the responses that are held, and holds no others.
    void release();

    // From now on no request gets a response whose path begins with one of these. Another call ends that for the
    // others; what waited for a response is then cut off.
    void silence(const std::vector<std::string> &prefixes);

    // The relay server, through which cameras stream.
    Relay &relay();

    // A token as after a sign-in, for tests that start below the client.
    std::string openSession(const std::string &user = "13800000001");

    // Whether this user was given this token, and may still use it.
    bool isSignedIn(const std::string &user, const std::string &token) const;

private:
    struct Parts;
    explicit Service(std::unique_ptr<Parts> parts);
    std::unique_ptr<Parts> m_parts;
};

} // namespace testbed
