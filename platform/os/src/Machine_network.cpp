#include <PlatformOs/Machine.h>

#include <PlatformOs/Folders.h>

#include "Descriptor.h"
#include "SystemValues.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <ifaddrs.h>
#include <linux/ethtool.h>
#include <linux/sockios.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <functional>
#include <random>

namespace os {

using Kind = NetworkAdapter::Kind;

namespace {

const size_t identityDigits = 12;

std::string hexadecimal(const unsigned char *bytes, size_t count)
{
    static const char digits[] = "0123456789abcdef";
    std::string text;
    for (size_t i = 0; i < count; ++i) {
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 15];
    }
    return text;
}

// An address of zeros stands for none.
std::string orNone(std::string address)
{
    return address.find_first_not_of('0') == std::string::npos ? std::string() : address;
}

// The adapter's permanent address. The current one may be random: wireless adapters change theirs while scanning.
std::string permanentAddress(const std::string &adapter)
{
    const size_t longest = 32;
    alignas(ethtool_perm_addr) unsigned char answer[sizeof(ethtool_perm_addr) + longest] = {};
    auto &address = *reinterpret_cast<ethtool_perm_addr *>(answer);
    address.cmd = ETHTOOL_GPERMADDR;
    address.size = longest;
    ifreq request = {};
    adapter.copy(request.ifr_name, sizeof request.ifr_name - 1);
    request.ifr_data = reinterpret_cast<char *>(answer);

    const Descriptor socket(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    if (!socket || ioctl(socket.number(), SIOCETHTOOL, &request) != 0)
        return "";
    return orNone(hexadecimal(address.data, std::min<size_t>(address.size, longest)));
}

std::string addressIn(const std::string &file)
{
    std::string address = valueIn(file);
    address.erase(std::remove(address.begin(), address.end(), ':'), address.end());
    return orNone(address);
}

Kind kindOf(const std::string &adapterFolder)
{
    const std::string bus = linkedName(adapterFolder + "/device/subsystem");
    if (bus == "bluetooth")
        return Kind::Bluetooth;
    if (bus != "pci" && bus != "virtio")
        return Kind::Other;
    const bool isWireless =
        std::filesystem::exists(adapterFolder + "/wireless") || std::filesystem::exists(adapterFolder + "/phy80211");
    return isWireless ? Kind::Wireless : Kind::Wired;
}

NetworkAdapter adapterOf(const std::string &folder, const std::string &name)
{
    NetworkAdapter adapter;
    adapter.name = name;
    adapter.kind = kindOf(folder);
    adapter.hardwareAddress = permanentAddress(name);
    if (adapter.hardwareAddress.empty())
        adapter.hardwareAddress = addressIn(folder + "/address");
    return adapter;
}

// Locally administered addresses, as virtual machines have, are marked by a bit in their first byte. They need not be
// unique.
bool isUniqueToTheAdapter(const std::string &address)
{
    return address.size() >= 2 && (std::strtoul(address.substr(0, 2).c_str(), nullptr, 16) & 2) == 0;
}

std::string makeIdentity()
{
    std::random_device random;
    unsigned char bytes[identityDigits / 2];
    std::generate(std::begin(bytes), std::end(bytes), std::ref(random));
    bytes[0] = (bytes[0] & ~1) | 2; // marked as locally administered, so that it matches no real adapter
    return hexadecimal(bytes, sizeof bytes);
}

std::string keptIdentity()
{
    const std::string folder = userDataFolder();
    const std::string file = folder + "/machine-identity";

    // Processes that start at the same time all use the id that the first one creates.
    const Descriptor lock(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    flock(lock.number(), LOCK_EX);
    std::string kept;
    if (readFile(file, kept) && kept.size() == identityDigits)
        return kept;
    static const std::string made = makeIdentity(); // stays the same in this process where it cannot be kept
    replaceFile(file, made, 0600);
    return made;
}

bool isReachableAddress(const ifaddrs &entry)
{
    if (!entry.ifa_addr || (entry.ifa_flags & IFF_LOOPBACK) || !(entry.ifa_flags & IFF_UP) ||
        !(entry.ifa_flags & IFF_RUNNING))
        return false;
    if (entry.ifa_addr->sa_family == AF_INET)
        return true;
    // An adapter gives itself a link-local address, also where there is no network.
    return entry.ifa_addr->sa_family == AF_INET6 &&
           !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6 *>(entry.ifa_addr)->sin6_addr);
}

} // namespace

std::vector<NetworkAdapter> networkAdapters(const std::string &system)
{
    const std::string folder = system + "/class/net/";
    std::vector<std::string> names = namesIn(folder);
    const auto indexOf = [&](const std::string &name) {
        return std::atoi(valueIn(folder + name + "/ifindex").c_str());
    };
    std::stable_sort(names.begin(), names.end(),
                     [&](const std::string &a, const std::string &b) { return indexOf(a) < indexOf(b); });

    std::vector<NetworkAdapter> adapters;
    for (const std::string &name : names)
        adapters.push_back(adapterOf(folder + name, name));
    return adapters;
}

std::vector<AdapterAddress> adapterAddresses()
{
    ifaddrs *entries = nullptr;
    if (getifaddrs(&entries) != 0)
        return {};
    std::vector<AdapterAddress> addresses;
    for (const ifaddrs *entry = entries; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || !(entry->ifa_flags & IFF_UP) || !(entry->ifa_flags & IFF_RUNNING))
            continue;
        const int family = entry->ifa_addr->sa_family;
        const void *bytes = nullptr;
        if (family == AF_INET)
            bytes = &reinterpret_cast<const sockaddr_in *>(entry->ifa_addr)->sin_addr;
        else if (family == AF_INET6)
            bytes = &reinterpret_cast<const sockaddr_in6 *>(entry->ifa_addr)->sin6_addr;
        char text[INET6_ADDRSTRLEN];
        if (bytes && inet_ntop(family, bytes, text, sizeof text))
            addresses.push_back({entry->ifa_name, text});
    }
    freeifaddrs(entries);
    return addresses;
}

bool isNetworkConnected()
{
    ifaddrs *addresses = nullptr;
    if (getifaddrs(&addresses) != 0)
        return false;
    bool isConnected = false;
    for (const ifaddrs *entry = addresses; entry && !isConnected; entry = entry->ifa_next)
        isConnected = isReachableAddress(*entry);
    freeifaddrs(addresses);
    return isConnected;
}

std::string machineIdentity(const std::string &system)
{
    const std::vector<NetworkAdapter> adapters = networkAdapters(system);
    for (const Kind wanted : {Kind::Wired, Kind::Wireless, Kind::Bluetooth}) {
        for (const NetworkAdapter &adapter : adapters) {
            if (adapter.kind == wanted && isUniqueToTheAdapter(adapter.hardwareAddress))
                return adapter.hardwareAddress;
        }
    }
    return keptIdentity();
}

} // namespace os
