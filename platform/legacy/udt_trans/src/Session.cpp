#include "Session.h"

#include <udt_trans/PlainNetwork.h>

#include <PlatformOs/KeepAlive.h>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cstring>
#include <random>
#include <system_error>

namespace {

constexpr int usualPort = 10240;
constexpr timeval readTimeout{0, 100'000};
constexpr timeval writeTimeout{2, 0};

// Every connection to a device begins with this.
struct Greeting
{
    char magic[4];
    std::int32_t channel;
    std::uint64_t session;
    char deviceName[64];
};
static_assert(sizeof(Greeting) == 80);

std::uint64_t randomId()
{
    std::random_device random;
    return std::uint64_t(random()) << 32 | random();
}

} // namespace

Link::Link(int socket) : m_socket(socket)
{
    const int isOn = 1;
    setsockopt(m_socket, IPPROTO_TCP, TCP_NODELAY, &isOn, sizeof isOn);
    setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &readTimeout, sizeof readTimeout);
    setsockopt(m_socket, SOL_SOCKET, SO_SNDTIMEO, &writeTimeout, sizeof writeTimeout);
    os::enableKeepAlive(m_socket);
}

Link::~Link()
{
    ::close(m_socket);
}

int Link::read(void *buffer, int length)
{
    const ssize_t received = recv(m_socket, buffer, std::size_t(length), 0);
    if (received < 0 && (errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR))
        return 0;
    return received > 0 ? int(received) : -1;
}

int Link::write(const char *bytes, int length)
{
    std::lock_guard lock(m_writing);
    for (int written = 0; written < length;) {
        const ssize_t sent = send(m_socket, bytes + written, std::size_t(length - written), MSG_NOSIGNAL);
        if (sent > 0) {
            written += int(sent);
        } else if (errno != EINTR) {
            end(); // the device may have got a part
            return -1;
        }
    }
    return length;
}

void Link::end()
{
    shutdown(m_socket, SHUT_RDWR);
}

void Link::waitForEnd()
{
    pollfd polled{m_socket, POLLRDHUP, 0};
    while (poll(&polled, 1, -1) < 0 && errno == EINTR) {
    }
}

Session::Session(std::string deviceName, UDTT_SessionState callback)
    : deviceName(std::move(deviceName)), m_callback(callback), m_id(randomId())
{
}

bool Session::connect(const std::string &address, int port)
{
    const std::size_t colon = address.find(':');
    m_host = address.substr(0, colon);
    m_port = port == 0 ? usualPort : port;
    if (colon != std::string::npos) {
        const char *const end = address.data() + address.size();
        const auto [rest, error] = std::from_chars(address.data() + colon + 1, end, m_port);
        if (error != std::errc() || rest != end)
            return false;
    }
    return !m_host.empty() && m_port > 0 && m_port <= 0xFFFF && open(0);
}

bool Session::watch(void *userData)
{
    std::lock_guard lock(m_lock);
    if (m_watcher.joinable() || m_isClosing)
        return false;
    const auto report = [this, userData, commands = m_links.at(0)] {
        if (m_callback)
            m_callback(0, userData, 1);
        commands->waitForEnd();
        if (m_callback && !m_isClosing)
            m_callback(0, userData, 0);
    };
    try {
        m_watcher = std::thread(report);
    } catch (const std::system_error &) {
        return false;
    }
    return true;
}

void Session::close()
{
    std::thread watcher;
    {
        std::lock_guard lock(m_lock);
        m_isClosing = true;
        for (const auto &[channel, link] : m_links)
            link->end();
        watcher.swap(m_watcher);
    }
    if (watcher.joinable())
        watcher.join();
}

bool Session::open(int channel)
{
    if (channel < 0 || channel > 0xFF)
        return false;
    if (find(channel))
        return true;
    const std::shared_ptr<Link> link = connect(channel);
    std::lock_guard lock(m_lock);
    if (!link || m_isClosing)
        return false;
    m_links.emplace(channel, link); // unless another thread was faster
    return true;
}

void Session::close(int channel)
{
    std::lock_guard lock(m_lock);
    const auto found = m_links.find(channel);
    if (channel == 0 || found == m_links.end())
        return;
    found->second->end();
    m_links.erase(found);
}

std::shared_ptr<Link> Session::find(int channel) const
{
    std::lock_guard lock(m_lock);
    const auto found = m_links.find(channel);
    return found == m_links.end() ? nullptr : found->second;
}

std::shared_ptr<Link> Session::connect(int channel) const
{
    const int socket = connect_http_server(m_host.c_str(), m_port, "");
    if (socket == -1)
        return nullptr;
    auto link = std::make_shared<Link>(socket);
    Greeting greeting{{'U', 'D', 'T', 'T'}, channel, m_id, {}};
    std::memcpy(greeting.deviceName, deviceName.data(), std::min(deviceName.size(), sizeof greeting.deviceName - 1));
    if (link->write(reinterpret_cast<const char *>(&greeting), sizeof greeting) == -1)
        return nullptr;
    return link;
}
