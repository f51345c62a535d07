#pragma once

#include <Sorrin/IP2PEngine.h>

#include <condition_variable>
#include <string>
#include <thread>
#include <vector>

// Runs this process's engine and exchanges its signalling messages, and events, with a host in another process. The
// peer "nobody" gets none, and for the peer "offline" the signalling service refuses them.
class Host
{
public:
    using Channel = std::shared_ptr<zarn::P2PNewChannel>;
    using Session = std::shared_ptr<zarn::_P2PSessionInfo>;

    // Starts a process whose host accepts sessions and sends back what it receives. It waits for the servers, as the
    // event "<STUN port> <relay port> <server list>". It reports "started", "accepted" and "closed", and starts its
    // engine anew at the event "restart". Call it before anything that starts a thread. Returns the socket that leads
    // there.
    static int startCamera();

    // `socket` leads to the other host.
    Host(int socket, int stunPort, int relayPort, std::string serverList);
    ~Host();

    int start();
    void sendEvent(const std::string &name);

    struct Event
    {
        std::string name; // "connected", "accepted" or "closed", or that of an event from the other host
        Channel channel;
        Session session;
        std::string data;
    };

    // Waits for the next event of this name, or of any for an empty one. Without a name when none comes.
    Event next(const std::string &name);
    void forget(); // all events so far

    zarn::IP2PEngine &engine = *zarn::IP2PEngine::Instance();

private:
    static void runCamera(int socket);
    void send(char kind, unsigned char type, const std::string &text);
    void refuse(const std::string &message);
    void receive();
    void record(Event event);

    const int m_socket;
    int m_stunPort, m_relayPort;
    std::string m_serverList;

    std::mutex m_lock; // guards m_events
    std::condition_variable m_changed;
    std::vector<Event> m_events;
    std::thread m_receiver;
};
