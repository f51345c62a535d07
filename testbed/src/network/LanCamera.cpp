/*
 * Plays a camera that answers encrypted JSON requests over UDP in the local network. One thread
 * waits on a socket for direct requests, one for the multicast group and a descriptor that tells
 * it to end. answer() decrypts and records a request, takes the replies from repliesTo() and sends
 * them back under the same key. A mutex guards the password, the requests and the prepared
 * replies, which the test and the thread share.
 */
#include <Testbed/LanCamera.h>

#include "../Crypto.h"

#include <nlohmann/json.hpp>

#include <arpa/inet.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace testbed {

namespace {

constexpr char searchKey[] = "Tq7#wLp2Zx9!Rb4c", searchIv[] = "Gh5%Ky8@Nw3&Qz6j";
constexpr char group[] = "239.255.255.250";
constexpr int groupPort = 37020, noticePort = 37000;

sockaddr_in addressOf(const char *host, int port)
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(std::uint16_t(port));
    address.sin_addr.s_addr = inet_addr(host);
    return address;
}

int listenOn(int port)
{
    const int descriptor = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    // Bound to all addresses, so that datagrams to the multicast group arrive as well as direct
    // ones.
    const sockaddr_in address = addressOf("0.0.0.0", port);
    if (bind(descriptor, reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0)
        throw std::runtime_error("LanCamera: port " + std::to_string(port) + " is in use");
    return descriptor;
}

void sendTo(int descriptor, const sockaddr_in &address, const std::string &bytes)
{
    sendto(descriptor, bytes.data(), bytes.size(), 0, reinterpret_cast<const sockaddr *>(&address), sizeof address);
}

} // namespace

// The thread uses the other members, so it is started in the body of the constructor, when they
// are all ready, and joined before the descriptors are closed.
struct LanCamera::Parts
{
    Parts(std::string deviceKey, std::string deviceIv, std::string devicePassword)
        : key(std::move(deviceKey)), iv(std::move(deviceIv)), password(std::move(devicePassword))
    {
        // Without the membership, the system need not deliver what is sent to the group.
        // INADDR_ANY leaves the choice of the interface to it.
        const ip_mreq membership{{inet_addr(group)}, {INADDR_ANY}};
        setsockopt(multicast, IPPROTO_IP, IP_ADD_MEMBERSHIP, &membership, sizeof membership);
        thread = std::thread([this] { run(); });
    }

    ~Parts()
    {
        // Makes `end` readable, which wakes the poll() in run() although it has no time limit.
        eventfd_write(end, 1);
        thread.join();
        for (const int descriptor : {unicast, multicast, end})
            close(descriptor);
    }

    void run();
    void answer(int descriptor);
    std::vector<std::string> repliesTo(const nlohmann::json &request); // the caller holds the mutex

    const std::string key, iv;
    const int unicast = listenOn(port), multicast = listenOn(groupPort), end = eventfd(0, EFD_CLOEXEC);

    mutable std::mutex mutex; // guards the members below
    std::string password;
    std::vector<std::string> requests;
    std::map<int, std::vector<std::string>> replies;

    std::thread thread;
};

void LanCamera::Parts::run()
{
    pollfd entries[] = {{unicast, POLLIN, 0}, {multicast, POLLIN, 0}, {end, POLLIN, 0}};
    // The end is looked at before the sockets, so requests that arrive together with it stay
    // unanswered.
    while (poll(entries, std::size(entries), -1) >= 0 && !entries[2].revents) {
        for (const pollfd &entry : {entries[0], entries[1]}) {
            if (entry.revents)
                answer(entry.fd);
        }
    }
}

void LanCamera::Parts::answer(int descriptor)
{
    std::string bytes(65535, '\0');
    sockaddr_in sender{};
    socklen_t size = sizeof sender;
    const ssize_t length =
        recvfrom(descriptor, bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr *>(&sender), &size);
    bytes.resize(length > 0 ? std::size_t(length) : 0);

    // Which key a client used shows in the result: with the wrong one the text is no JSON object,
    // and the next pair is tried. A datagram that fits neither is dropped without a record.
    for (const auto &[cipherKey, cipherIv] : {std::pair(std::string(searchKey), std::string(searchIv)), {key, iv}}) {
        const std::string text = decryptAes(bytes, cipherKey, cipherIv);
        // With false, a text that is not JSON gives a discarded value and no exception, which
        // would end the thread and the process.
        const auto request = nlohmann::json::parse(text, nullptr, false);
        if (!request.is_object())
            continue;
        const std::lock_guard lock(mutex);
        requests.push_back(text);
        // Each text goes out as a datagram of its own. An empty one stands for a reply that cannot
        // be decrypted and is sent as plain bytes.
        for (const std::string &reply : repliesTo(request))
            sendTo(descriptor, sender, reply.empty() ? "noise" : encryptAes(reply, cipherKey, cipherIv));
        return;
    }
}

std::vector<std::string> LanCamera::Parts::repliesTo(const nlohmann::json &request)
{
    const int kind = request.value("request", 0);
    // Prepared replies take the place of the whole handling, so a request of kind 7 then leaves
    // the password as it is. An empty list makes the camera silent for that kind.
    if (const auto found = replies.find(kind); found != replies.end())
        return found->second;
    nlohmann::json reply{{"response", kind}, {"code", 0}};
    if (kind == 1) {
        reply = {{"response", kind}, {"name", "yard"}};
    } else if (kind == 6) {
        if (request.value("username", "") == user && request.value("password", "") == password)
            reply["key3"] = keyText;
        else
            reply["code"] = 5;
    } else if (kind == 7) {
        if (request.value("oldpassword ", "") == password)
            password = request.value("password", "");
        else
            reply["code"] = 1;
    }
    return {reply.dump()};
}

LanCamera::LanCamera(std::string key, std::string iv, std::string password)
    : m_parts(std::make_unique<Parts>(std::move(key), std::move(iv), std::move(password)))
{
}

LanCamera::~LanCamera() = default;

std::string LanCamera::password() const
{
    // The copy is made under the lock, as the thread may be changing the password.
    const std::lock_guard lock(m_parts->mutex);
    return m_parts->password;
}

std::vector<std::string> LanCamera::requests() const
{
    const std::lock_guard lock(m_parts->mutex);
    return m_parts->requests;
}

void LanCamera::setReplies(int request, std::vector<std::string> texts)
{
    const std::lock_guard lock(m_parts->mutex);
    m_parts->replies[request] = std::move(texts);
}

void LanCamera::sendNotice(const std::string &text)
{
    // Uses the key of the search, not the one of the device. No lock is needed, as the descriptor
    // does not change.
    sendTo(m_parts->multicast, addressOf(group, noticePort), encryptAes(text, searchKey, searchIv));
}

} // namespace testbed
