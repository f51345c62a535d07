#include "UDPSend.h"

#include "DeviceUser.h"

#include <PlatformOs/Machine.h>
#include <PlatformOs/Threads.h>

#include <json/json.h>

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <thread>

using namespace std::chrono_literals;

namespace {

constexpr int broadcastPort = 37010, multicastPort = 37000; // where the answers arrive
constexpr int camerasPort = 9999, camerasGroupPort = 37020;
constexpr char camerasGroup[] = "239.255.255.250";

constexpr auto replyTime = 300ms;
constexpr auto queryInterval = 200ms, longestQuery = 3000ms;
constexpr int queryIntervals = 6; // without any datagram

constexpr std::size_t longestMac = 64, longestKey = 32;

// This machine's IPv4 addresses, one for each network that may have cameras.
std::vector<std::string> localAddresses()
{
    std::vector<std::string> addresses;
    for (const os::AdapterAddress &entry : os::adapterAddresses()) {
        const bool isIpv4 = entry.address.find(':') == std::string::npos;
        if (isIpv4 && entry.address.compare(0, 4, "127.") != 0)
            addresses.push_back(entry.address);
    }
    return addresses;
}

// The object whose listener runs on this thread.
thread_local const UDPSend *listeningFor = nullptr;

} // namespace

struct UDPSend::Listener
{
    ~Listener()
    {
        if (thread.joinable())
            thread.detach(); // a callback has destroyed the handle, and nobody waits
        ::close(wakeUp);
    }

    bool open()
    {
        const bool isOpen = wakeUp != -1 && broadcast.open() && broadcast.allowBroadcast() &&
                            broadcast.bind(broadcastPort) && multicast.open() &&
                            (multicast.shareAddress(), multicast.bind(multicastPort));
        if (isOpen)
            joinNetworks();
        return isOpen;
    }

    // Those that it has joined already stay so.
    void joinNetworks()
    {
        for (const std::string &address : localAddresses())
            multicast.joinGroup(camerasGroup, address); // where it fails, broadcasts may still work
    }

    UdpSocket broadcast, multicast;
    const int wakeUp = eventfd(0, EFD_CLOEXEC);
    std::atomic<bool> isEnding = false;
    std::thread thread;
};

std::unique_lock<std::mutex> UDPSend::lockStarting()
{
    // Another thread may hold the mutex while it waits for the end of this one.
    return listeningFor == this ? std::unique_lock<std::mutex>() : std::unique_lock(m_starting);
}

bool UDPSend::start()
{
    const auto starting = lockStarting();
    endListener();
    auto listener = std::make_shared<Listener>();
    if (!listener->open())
        return false;
    const std::lock_guard lock(m_lock); // a callback that stops has to find the listener
    if (m_hasEnded)
        return false;
    listener->thread = os::startThread("lan-discovery", [self = shared_from_this(), listener] {
        listeningFor = self.get();
        self->listen(*listener);
    });
    m_listener = std::move(listener);
    return true;
}

void UDPSend::stop()
{
    const auto starting = lockStarting();
    endListener();
}

void UDPSend::end()
{
    {
        const std::lock_guard lock(m_lock);
        m_hasEnded = true;
        m_listCallback = {}; // an exchange on another thread may still go on
        m_noticeCallback = {};
    }
    stop();
}

void UDPSend::endListener()
{
    std::unique_lock lock(m_lock);
    const std::shared_ptr<Listener> listener = std::move(m_listener);
    const bool isOwnThread = listener && listener->thread.get_id() == std::this_thread::get_id();
    std::vector<std::shared_ptr<Listener>> ended;
    if (isOwnThread)
        m_ended.push_back(listener); // the next call from outside waits for the rest of this callback
    else if (listeningFor != this)
        ended.swap(m_ended);
    lock.unlock();

    if (listener) {
        listener->isEnding = true;
        eventfd_write(listener->wakeUp, 1);
        if (!isOwnThread)
            listener->thread.join();
        listener->broadcast.close();
        listener->multicast.close();
    }
    for (const auto &each : ended)
        each->thread.join();
}

void UDPSend::listen(Listener &listener)
{
    while (!listener.isEnding) {
        pollfd entries[] = {{listener.broadcast.descriptor(), POLLIN, 0},
                            {listener.multicast.descriptor(), POLLIN, 0},
                            {listener.wakeUp, POLLIN, 0}};
        poll(entries, std::size(entries), -1);
        for (UdpSocket *socket : {&listener.broadcast, &listener.multicast}) {
            if (const auto datagram = listener.isEnding ? std::nullopt : socket->receive())
                HandleReply(*datagram, discoveryPair());
        }
    }
}

void UDPSend::setListCallback(GetDeviceListCallBack function, void *user)
{
    const std::lock_guard lock(m_lock);
    if (!m_hasEnded)
        m_listCallback = {function, user};
}

void UDPSend::setNoticeCallback(GetDeviceInfoNotifyCallBack function, void *user)
{
    const std::lock_guard lock(m_lock);
    if (!m_hasEnded)
        m_noticeCallback = {function, user};
}

void UDPSend::SendDiscovery()
{
    const std::string datagram = EncryptDatagram(discoveryPair(), BuildDiscoveryRequest());
    const std::lock_guard lock(m_lock);
    if (!m_listener)
        return;
    m_listener->joinNetworks(); // one may have been connected since the start
    for (const std::string &address : localAddresses()) {
        m_listener->broadcast.send(datagram, "255.255.255.255", camerasPort, address);
        m_listener->multicast.send(datagram, camerasGroup, camerasGroupPort, address);
    }
}

std::string UDPSend::QueryDeviceInfo(const std::string &address)
{
    UdpSocket socket;
    if (!socket.open() || !socket.send(EncryptDatagram(discoveryPair(), BuildDiscoveryRequest()), address, camerasPort))
        return {};
    const auto end = UdpSocket::Clock::now() + longestQuery;
    for (int misses = 0; misses < queryIntervals && UdpSocket::Clock::now() < end;) {
        const auto datagram = socket.receive(std::min(UdpSocket::Clock::now() + queryInterval, end));
        if (!datagram) {
            ++misses;
            continue;
        }
        std::string text = DecryptDatagram(discoveryPair(), datagram->bytes);
        if (kindOf(parseObject(text)) == DeviceReply)
            return text;
    }
    return {};
}

int UDPSend::ExchangeUserRequest(const std::string &address, const LanDeviceParam &camera, ReplyKind kind,
                                 const std::string &first, const std::string &second, std::string &keyText)
{
    const std::string request = BuildUserRequest(kind, camera, first, second);
    const CipherPair pair = cipherOf(camera);
    UdpSocket socket;
    if (!socket.open())
        return ESKETT_NO_SOCKET;
    if (!socket.send(EncryptDatagram(pair, request), address, camera.port))
        return ESKETT_NOT_SENT;

    int result = ESKETT_NO_REPLY;
    const auto end = UdpSocket::Clock::now() + replyTime;
    while (const auto datagram = socket.receive(end)) {
        Reply reply = HandleReply(*datagram, pair);
        if (reply.kind == kind) {
            keyText = std::move(reply.keyText);
            return reply.result;
        }
        if (!reply.kind)
            result = reply.result; // the right reply may still come
    }
    return result;
}

UDPSend::Reply UDPSend::HandleReply(const Datagram &datagram, const CipherPair &pair)
{
    const std::string text = DecryptDatagram(pair, datagram.bytes);
    if (text.find("response") == std::string::npos)
        return {std::nullopt, ESKETT_REFUSED, {}};
    const Json::Value message = parseObject(text);
    const std::optional<int> kind = kindOf(message);
    if (!kind)
        return {std::nullopt, ESKETT_BAD_REPLY, {}};

    std::unique_lock lock(m_lock);
    switch (*kind) {
    case DeviceReply: {
        const auto callback = m_listCallback;
        lock.unlock();
        if (callback.function)
            callback.function(text.c_str(), datagram.sender.c_str(), callback.user);
        break;
    }
    case DeviceNotice: {
        const auto callback = m_noticeCallback;
        lock.unlock();
        if (callback.function)
            callback.function(textIn(message, "mac").substr(0, longestMac).c_str(), datagram.sender.c_str(),
                              textIn(message, "key2").substr(0, longestKey).c_str(),
                              textIn(message, "iv2").substr(0, longestKey).c_str(), numberIn(message, "status"),
                              numberIn(message, "passwd"), numberIn(message, "netstatus"), callback.user);
        break;
    }
    case UserCheckReply:
        if (!isAccepted(message) || !message["key3"].isString())
            return {kind, ESKETT_WRONG_LOGIN, {}};
        m_keyText = textIn(message, "key3");
        return {kind, ESKETT_OK, m_keyText};
    case PasswordReply:
        return {kind, isAccepted(message) ? ESKETT_OK : ESKETT_REFUSED, m_keyText};
    }
    return {kind, ESKETT_OK, {}};
}
