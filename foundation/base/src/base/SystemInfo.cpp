#include <Tervain/SystemInfo.h>

#include "LoadReporter.h"

#include <PlatformOs/Machine.h>

#include <fmt/format.h>

#include <iostream>
#include <memory>

namespace Base {

namespace {

constexpr int mebibyteBits = 20;

double gibibytes(std::uint64_t bytes)
{
    return static_cast<double>(bytes >> mebibyteBits) / 1024;
}

std::string mebibyteText(std::uint64_t bytes)
{
    return std::to_string(bytes >> mebibyteBits) + "M";
}

const char *kindName(os::Disk::Kind kind)
{
    switch (kind) {
    case os::Disk::Kind::Unknown:
        return "Unknown Device";
    case os::Disk::Kind::Removable:
        return "Removable Disk";
    case os::Disk::Kind::Hard:
        return "Hard Disk";
    case os::Disk::Kind::Network:
        return "Network Disk";
    case os::Disk::Kind::Optical:
        return "CD-ROM";
    case os::Disk::Kind::Memory:
        return "Virtual RAM Disk";
    }
    return "";
}

} // namespace

void InitPcSysInfo(void (*report)(void *user, const char *json), void *user)
{
    static std::mutex mutex; // guards reporter
    static std::unique_ptr<LoadReporter> reporter;
    const std::lock_guard<std::mutex> lock(mutex);
    reporter.reset();
    if (report)
        reporter = std::make_unique<LoadReporter>(report, user);
}

void GetWinMemUsage(int &load)
{
    os::Memory memory;
    const bool isKnown = os::readMemory(memory) && memory.total > 0;
    load = isKnown ? static_cast<int>(100 * (memory.total - memory.available) / memory.total) : 0;
}

void GetWinDiskUsage()
{
    const std::vector<os::Disk> disks = os::disks();
    std::cout << "Logical Disk Number:" << disks.size() << '\n';
    for (const os::Disk &disk : disks) {
        const std::string space = disk.isReady ? fmt::format(" totalspace:{} MB freespace:{} MB",
                                                             disk.total >> mebibyteBits, disk.available >> mebibyteBits)
                                               : " 设备未准备好";
        std::cout << kindName(disk.kind) << space << std::endl;
    }
}

void GetSystemInfoDetail(SystemInfoDetail &detail)
{
    const os::SystemVersion system = os::systemVersion();
    detail.OSName = system.name;
    detail.OSVersion = system.version;
    detail.OSBit = system.is64Bit ? "64位" : "32位";

    const std::string processor = os::processorName();
    if (!processor.empty())
        detail.CPUType = processor;

    os::Memory memory;
    detail.MemoryInfo = os::readMemory(memory) ? fmt::format("total {:.2f} GB ({:.2f} GB available)",
                                                             gibibytes(memory.total), gibibytes(memory.available))
                                               : "";
}

void GetAdapterInfoDetail(std::vector<AdapterInfoDetail> &adapters)
{
    for (const os::GraphicsAdapter &adapter : os::graphicsAdapters()) {
        if (adapter.dedicatedVideoMemory > 0)
            adapters.push_back({mebibyteText(0), mebibyteText(adapter.dedicatedVideoMemory),
                                mebibyteText(adapter.sharedSystemMemory), adapter.description});
    }
}

} // namespace Base
