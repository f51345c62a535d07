#include <PlatformOs/NameLookup.h>

#include <PlatformOs/Threads.h>

#include <netdb.h>

#include <future>
#include <map>
#include <mutex>
#include <system_error>

namespace os {

namespace {

using Addresses = std::vector<std::string>;

constexpr std::chrono::milliseconds checkInterval{20};

Addresses resolve(const std::string &name, int family, int flags)
{
    addrinfo hints{};
    hints.ai_family = family;
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = flags;
    addrinfo *list = nullptr;
    if (name.empty() || getaddrinfo(name.c_str(), nullptr, &hints, &list) != 0)
        return {};
    Addresses addresses;
    for (const addrinfo *entry = list; entry; entry = entry->ai_next) {
        char text[NI_MAXHOST];
        if (getnameinfo(entry->ai_addr, entry->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0)
            addresses.emplace_back(text);
    }
    freeaddrinfo(list);
    return addresses;
}

// Those who ask for the same name while it is looked up share one thread, so hanging lookups do not pile up.
// The result is not valid when no thread could be started.
std::shared_future<Addresses> startLookup(const std::string &name, int family)
{
    // Never destroyed, since a lookup may still run when the program ends.
    static auto &mutex = *new std::mutex; // guards the next one
    static auto &running = *new std::map<std::pair<std::string, int>, std::shared_future<Addresses>>;

    const std::lock_guard lock(mutex);
    const std::pair key(name, family);
    if (const auto found = running.find(key); found != running.end())
        return found->second;
    std::promise<Addresses> promise;
    const std::shared_future<Addresses> result = promise.get_future().share();
    try {
        startThread("name lookup", [key, promise = std::move(promise)]() mutable {
            Addresses addresses = resolve(key.first, key.second, 0);
            {
                const std::lock_guard lock(mutex);
                running.erase(key);
            }
            promise.set_value(std::move(addresses));
        }).detach();
    } catch (const std::system_error &) {
        return {};
    }
    return running[key] = result;
}

} // namespace

std::vector<std::string> lookUpHost(const std::string &name, int family, const std::function<bool()> &isCancelled)
{
    Addresses literal = resolve(name, family, AI_NUMERICHOST);
    if (!literal.empty() || name.empty())
        return literal;
    const std::shared_future<Addresses> result = startLookup(name, family);
    if (!result.valid())
        return {};
    while (result.wait_for(checkInterval) != std::future_status::ready) {
        if (isCancelled())
            return {};
    }
    return result.get();
}

} // namespace os
