#pragma once

#include <PlatformOs/Export.h>

#include <cstdint>
#include <string>
#include <vector>

// What the machine consists of.
namespace os {

struct NetworkAdapter
{
    enum class Kind { Wired, Wireless, Bluetooth, Other }; // Other: bridges, tunnels, USB, loopback

    std::string name;
    Kind kind = Kind::Other;
    // The permanent address, in lower-case hexadecimal digits without separators; may be empty.
    std::string hardwareAddress;
};

// In the system's order; `system` is where the kernel describes its devices.
PLATFORMOS_API std::vector<NetworkAdapter> networkAdapters(const std::string &system = "/sys");

struct AdapterAddress
{
    std::string adapter;
    std::string address; // numeric, IPv4 or IPv6
};
// The addresses of all adapters that are up and running, loopback included.
PLATFORMOS_API std::vector<AdapterAddress> adapterAddresses();

// Whether an adapter other than loopback is up and has an address.
PLATFORMOS_API bool isNetworkConnected();

// Identifies this machine to services: the hardware address of its first wired adapter, else wireless, else Bluetooth.
// Where none has a globally unique address (many virtual machines, containers), 12 random digits that are saved for the
// user.
PLATFORMOS_API std::string machineIdentity(const std::string &system = "/sys");

struct SystemVersion
{
    std::string name;    // "Debian GNU/Linux 12 (bookworm)"
    std::string version; // of the kernel, "6.1"
    bool is64Bit = true;
};
PLATFORMOS_API SystemVersion systemVersion();

// The processor's brand text; empty when it has none.
PLATFORMOS_API std::string processorName();

struct ProcessorTimes // of all processors since the start, in the system's ticks
{
    std::uint64_t idle = 0;
    std::uint64_t busyKernel = 0;
    std::uint64_t user = 0;
};
PLATFORMOS_API ProcessorTimes processorTimes();

struct Memory
{
    std::uint64_t total = 0;
    std::uint64_t available = 0;
};
PLATFORMOS_API bool readMemory(Memory &memory);

struct Disk
{
    enum class Kind { Unknown, Removable, Hard, Network, Optical, Memory };

    std::string folder; // where it is mounted; empty while it is not
    Kind kind = Kind::Unknown;
    bool isReady = false;
    std::uint64_t total = 0;
    std::uint64_t available = 0;
};
// Mounted drives, including network ones, and removable drives with or without a medium.
PLATFORMOS_API std::vector<Disk> disks();

struct GraphicsAdapter
{
    std::string description; // its driver and its vendor and device ids, "amdgpu 1002:73BF"
    std::uint64_t dedicatedVideoMemory = 0;
    std::uint64_t sharedSystemMemory = 0;
};
PLATFORMOS_API std::vector<GraphicsAdapter> graphicsAdapters(const std::string &system = "/sys");

} // namespace os
