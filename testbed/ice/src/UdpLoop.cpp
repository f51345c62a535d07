#include <IceServers/UdpLoop.h>

#include <PlatformOs/Threads.h>

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <vector>

namespace testbed {

UdpLoop::UdpLoop()
    : m_wakeUp(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), m_thread(os::startThread("testbed-udp", [this] { run(); }))
{
}

UdpLoop::~UdpLoop()
{
    {
        const auto held = lock();
        m_stopping = true;
    }
    eventfd_write(m_wakeUp, 1);
    m_thread.join();
    while (!m_sockets.empty())
        close(m_sockets.begin()->first);
    ::close(m_wakeUp);
}

sockaddr_in UdpLoop::loopback(int port)
{
    return {AF_INET, htons(static_cast<std::uint16_t>(port)), {htonl(INADDR_LOOPBACK)}, {}};
}

int UdpLoop::open(int port, Handler handler)
{
    sockaddr_in address = loopback(port);
    socklen_t size = sizeof address;
    auto *generic = reinterpret_cast<sockaddr *>(&address);
    const int descriptor = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (bind(descriptor, generic, size) != 0 || getsockname(descriptor, generic, &size) != 0) {
        ::close(descriptor);
        return 0;
    }
    m_sockets[ntohs(address.sin_port)] = {descriptor, std::move(handler)};
    eventfd_write(m_wakeUp, 1);
    return ntohs(address.sin_port);
}

void UdpLoop::close(int port)
{
    if (const auto entry = m_sockets.extract(port))
        ::close(entry.mapped().descriptor);
}

void UdpLoop::send(int fromPort, const sockaddr_in &receiver, std::string_view datagram)
{
    if (const auto found = m_sockets.find(fromPort); found != m_sockets.end()) {
        sendto(found->second.descriptor, datagram.data(), datagram.size(), 0,
               reinterpret_cast<const sockaddr *>(&receiver), sizeof receiver);
    }
}

void UdpLoop::callAt(Clock::time_point time, std::function<void()> function)
{
    m_timers.emplace(time, std::move(function));
}

void UdpLoop::run()
{
    for (auto held = lock(); !m_stopping;) {
        std::vector<pollfd> watched = {{m_wakeUp, POLLIN, 0}};
        std::vector<int> ports = {0};
        for (const auto &[port, each] : m_sockets) {
            watched.push_back({each.descriptor, POLLIN, 0});
            ports.push_back(port);
        }
        const std::chrono::nanoseconds left =
            m_timers.empty() ? std::chrono::hours(1) : m_timers.begin()->first - Clock::now();
        const long nanoseconds = std::max<long>(left.count(), 0);
        const timespec timeout = {nanoseconds / 1000000000, nanoseconds % 1000000000};
        held.unlock();
        ppoll(watched.data(), watched.size(), &timeout, nullptr);
        held.lock();

        eventfd_t ignored;
        if (watched[0].revents)
            eventfd_read(m_wakeUp, &ignored);
        for (std::size_t i = 1; i < watched.size(); ++i) {
            if (watched[i].revents)
                receive(ports[i]);
        }
        while (!m_timers.empty() && m_timers.begin()->first <= Clock::now())
            m_timers.extract(m_timers.begin()).mapped()();
    }
}

void UdpLoop::receive(int port)
{
    const auto found = m_sockets.find(port);
    if (found == m_sockets.end())
        return;
    char datagram[65536];
    sockaddr_in sender = {};
    socklen_t size = sizeof sender;
    const ssize_t length =
        recvfrom(found->second.descriptor, datagram, sizeof datagram, 0, reinterpret_cast<sockaddr *>(&sender), &size);
    if (length >= 0)
        found->second.handler({datagram, static_cast<std::size_t>(length)}, sender);
}

} // namespace testbed
