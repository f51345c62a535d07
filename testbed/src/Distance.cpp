/*
 * Delays the bytes of connections by putting a socket pair between the client and the server.
 * lengthen queues a Line under the mutex and wakes the thread through the event; from then on only
 * that thread touches the Line. It waits in poll for sockets and arrival times, and each Line
 * moves bytes through two Directions, which keep them in a queue until they are due. The end of a
 * connection travels through the same queue, so it cannot overtake the data before it.
 */
#include "Distance.h"

#include <PlatformOs/Threads.h>

#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <deque>
#include <string>
#include <vector>

namespace testbed {

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::size_t mostUnderway = 4 << 20; // bytes in one direction; then the sender has to wait

// What is on its way from one socket to the other.
class Direction
{
public:
    Direction(int from, int to, std::chrono::milliseconds delay, Clock::time_point opening)
        : m_from(from), m_to(to), m_delay(delay), m_opening(opening)
    {
    }

    bool isOver() const { return m_isOver; }
    // With no more reading, the socket's own buffer fills up and holds the sender back. The limit
    // is tested before a read, so one read can exceed it by almost 64 KiB.
    short wantedFrom() const { return m_hasEnded || m_size >= mostUnderway ? 0 : POLLIN; }
    // Asked for only when something is due, as a socket that can be written to would end every
    // poll at once.
    short wantedTo() const { return isDue() ? POLLOUT : 0; }
    Clock::time_point nextArrival() const
    {
        // A piece that is due no longer counts. Its past time would make the wait in carryBytes
        // zero, and the loop would spin while the receiver takes nothing.
        return m_underway.empty() || isDue() ? Clock::time_point::max() : m_underway.front().arrival;
    }

    void receive()
    {
        std::string bytes(64 * 1024, '\0');
        const ssize_t count = recv(m_from, bytes.data(), bytes.size(), MSG_DONTWAIT);
        if (count < 0 && errno == EAGAIN)
            return;
        // An error other than EAGAIN is treated like the end of the connection: both leave an
        // empty piece.
        bytes.resize(std::max<ssize_t>(count, 0));
        m_hasEnded = bytes.empty();
        m_size += bytes.size();
        // With a delay of 50 ms, a client accepted at 0 has its opening at 100: bytes read at 10
        // arrive at 150, those read at 200 arrive at 250. Arrivals never decrease, so looking at
        // the front piece is enough.
        m_underway.push_back({std::max(Clock::now(), m_opening) + m_delay, std::move(bytes)});
    }

    void deliver()
    {
        while (isDue()) {
            std::string &bytes = m_underway.front().bytes;
            // Without MSG_NOSIGNAL, a receiver that has closed would raise SIGPIPE, which ends the
            // process by default.
            const ssize_t count =
                bytes.empty() ? 0 : send(m_to, bytes.data(), bytes.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
            if (count < 0 && errno == EAGAIN)
                return;
            if (count <= 0) { // the sender has closed the connection, or the receiver has
                // Only this direction is shut, so the other can still deliver. The sockets are
                // closed with the Line.
                shutdown(m_to, SHUT_WR);
                shutdown(m_from, SHUT_RD);
                m_hasEnded = m_isOver = true;
                m_underway.clear();
                return;
            }
            // send may take only a part. The rest stays at the front, already due.
            m_size -= count;
            bytes.erase(0, count);
            if (bytes.empty())
                m_underway.pop_front();
        }
    }

private:
    struct Piece
    {
        Clock::time_point arrival;
        std::string bytes; // empty at the end of the connection
    };

    bool isDue() const { return !m_underway.empty() && m_underway.front().arrival <= Clock::now(); }

    const int m_from, m_to;
    const std::chrono::milliseconds m_delay;
    const Clock::time_point m_opening;
    std::deque<Piece> m_underway;
    std::size_t m_size = 0;
    bool m_hasEnded = false, m_isOver = false;
};

} // namespace

// A client's connection, and the one that leads to the server. Opening a connection takes a round trip, but this
// machine has opened it at once; so what the client sends first leaves that much later.
class Distance::Line
{
public:
    Line(int client, int server, std::chrono::milliseconds delay)
        : m_client(client)
        , m_server(server)
        , m_toServer(client, server, delay, Clock::now() + 2 * delay)
        , m_toClient(server, client, delay, {})
    {
    }
    Line(const Line &) = delete;
    ~Line()
    {
        close(m_client);
        close(m_server);
    }

    bool isOver() const { return m_toServer.isOver() && m_toClient.isOver(); }
    Clock::time_point nextArrival() const { return std::min(m_toServer.nextArrival(), m_toClient.nextArrival()); }

    // A socket that nothing is wanted of is left out, as poll would report its end over and over.
    void addTo(std::vector<pollfd> &sockets) const
    {
        // Each socket is read for one direction and written for the other.
        const short client = m_toServer.wantedFrom() | m_toClient.wantedTo();
        const short server = m_toClient.wantedFrom() | m_toServer.wantedTo();
        // poll skips a descriptor of -1 and reports nothing for it. The entry is still added,
        // because carryBytes counts two for each line.
        sockets.push_back({client ? m_client : -1, client, 0});
        sockets.push_back({server ? m_server : -1, server, 0});
    }

    void carry(short atClient, short atServer)
    {
        // POLLHUP and POLLERR come unasked and must lead to a read, which finds the end.
        // wantedFrom is asked again because they can also come for a socket that was polled only
        // for writing.
        if (atClient & ~POLLOUT && m_toServer.wantedFrom())
            m_toServer.receive();
        if (atServer & ~POLLOUT && m_toClient.wantedFrom())
            m_toClient.receive();
        // Called whatever poll reported, since pieces also become due by time alone.
        m_toServer.deliver();
        m_toClient.deliver();
    }

private:
    const int m_client, m_server;
    Direction m_toServer, m_toClient;
};

Distance::Distance() : m_wakeEvent(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
{
    // Started in the body, when all the members that the thread uses exist.
    m_thread = os::startThread("testbed-line", [this] { carryBytes(); });
}

Distance::~Distance()
{
    {
        const std::lock_guard lock(m_mutex);
        m_isEnding = true;
    }
    // Wakes a poll that may have no time limit. The event can be closed only after the join, as
    // the thread uses it until then.
    eventfd_write(m_wakeEvent, 1);
    m_thread.join();
    close(m_wakeEvent);
}

int Distance::lengthen(int client)
{
    const std::chrono::milliseconds delay = m_oneWay;
    int ends[2];
    // Without a delay, or if no pair can be made, the client's own socket is served directly.
    if (delay.count() <= 0 || socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        return client;
    // The replacement takes over the status flags, such as O_NONBLOCK, so it behaves like the
    // accepted socket.
    fcntl(ends[1], F_SETFL, fcntl(client, F_GETFL));
    {
        const std::lock_guard lock(m_mutex);
        // From here on the Line owns the client's socket and closes it. The returned end is not
        // closed here.
        m_new.emplace_back(client, ends[0], delay);
    }
    eventfd_write(m_wakeEvent, 1);
    return ends[1];
}

void Distance::carryBytes()
{
    std::list<Line> lines;
    std::vector<pollfd> sockets;
    for (;;) {
        {
            const std::lock_guard lock(m_mutex);
            if (m_isEnding)
                return;
            // Moves the elements without copying, which Line forbids, and leaves m_new empty.
            lines.splice(lines.end(), m_new);
        }
        sockets = {{m_wakeEvent, POLLIN, 0}};
        auto next = Clock::time_point::max();
        for (const Line &line : lines) {
            line.addTo(sockets);
            next = std::min(next, line.nextArrival());
        }
        // Rounded up, 2.3 ms become 3. Rounded down, poll would wake too early and then spin with
        // a wait of 0.
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(next - Clock::now()).count();
        poll(sockets.data(), sockets.size(),
             next == Clock::time_point::max() ? -1 : static_cast<int>(std::max<long long>(left, 0)));
        eventfd_t count;
        // Resets the event, which would otherwise end each later poll at once. It does not block
        // when nothing was written.
        eventfd_read(m_wakeEvent, &count);
        // The entries after the event follow the order of the lines, which must not change between
        // poll and this loop. That is why finished lines are removed only afterwards.
        auto socket = sockets.begin() + 1;
        for (Line &line : lines) {
            line.carry(socket[0].revents, socket[1].revents);
            socket += 2;
        }
        lines.remove_if([](const Line &line) { return line.isOver(); });
    }
}

} // namespace testbed
