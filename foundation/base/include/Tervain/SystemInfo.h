#pragma once

#include <Tervain/Export.h>

#include <string>
#include <vector>

struct SystemInfoDetail
{
    std::string OSName;    // "Debian GNU/Linux 12 (bookworm)"
    std::string OSVersion; // "6.1"
    std::string OSBit;     // "64位" or "32位"
    std::string CPUFrequency;
    std::string Spare;
    std::string CPUType;
    std::string MemoryInfo; // "total 15.53 GB (9.20 GB available)"
};

// Amounts are in MiB: "2048M".
struct AdapterInfoDetail
{
    std::string DedicatedSystemMemory;
    std::string DedicatedVideoMemory;
    std::string SharedSystemMemory;
    std::string Description;
};

// What the machine is and how busy it is.
namespace Base {

// Calls `report` about once a second, on a thread of its own, with the processor load as JSON string:
// {"object":{"rate":42},"type":"CPURate"}. A later call replaces the former receiver, a null one turns the reports off;
// when it returns, the former receiver is not called any more. `report` itself must not call it.
TERVAIN_API void InitPcSysInfo(void (*report)(void *user, const char *json), void *user);

// The share of the memory that is in use, in per cent.
TERVAIN_API void GetWinMemUsage(int &load);

// Lists the disks on the standard output.
TERVAIN_API void GetWinDiskUsage();

// Leaves CPUFrequency and Spare as they are.
TERVAIN_API void GetSystemInfoDetail(SystemInfoDetail &detail);

// Appends the graphics adapters that have memory of their own.
TERVAIN_API void GetAdapterInfoDetail(std::vector<AdapterInfoDetail> &adapters);

} // namespace Base
