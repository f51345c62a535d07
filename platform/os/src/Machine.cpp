#include <PlatformOs/Machine.h>

#include "SystemValues.h"

#include <sys/utsname.h>

#include <fstream>
#include <sstream>

namespace os {

namespace {

// The line `NAME="Debian GNU/Linux"` of os-release gives `Debian GNU/Linux`.
std::string releaseValue(const std::string &name)
{
    std::ifstream release("/etc/os-release");
    if (!release)
        release.open("/usr/lib/os-release");
    for (std::string line; std::getline(release, line);) {
        if (line.compare(0, name.size() + 1, name + "=") != 0)
            continue;
        std::string value;
        for (auto i = name.size() + 1; i < line.size(); ++i) {
            if (line[i] == '\\' && i + 1 < line.size())
                value += line[++i];
            else if (line[i] != '"' && line[i] != '\'')
                value += line[i];
        }
        return value;
    }
    return "";
}

} // namespace

SystemVersion systemVersion()
{
    utsname kernel = {};
    uname(&kernel);
    const std::string release = kernel.release;
    const std::string machine = kernel.machine;
    const auto major = release.find('.');

    SystemVersion version;
    version.name = releaseValue("PRETTY_NAME");
    version.version = release.substr(0, release.find_first_not_of("0123456789", major + 1));
    version.is64Bit = sizeof(void *) == 8 || machine.find("64") != std::string::npos;
    return version;
}

std::string processorName()
{
    std::ifstream processors("/proc/cpuinfo");
    for (std::string line; std::getline(processors, line);) {
        const auto colon = line.find(": ");
        if (line.compare(0, 10, "model name") == 0 && colon != std::string::npos)
            return line.substr(colon + 2);
    }
    return "";
}

ProcessorTimes processorTimes()
{
    std::string label;
    std::uint64_t user = 0, nice = 0, kernel = 0, idle = 0, waiting = 0, interrupts = 0, softInterrupts = 0;
    std::istringstream(valueIn("/proc/stat")) >> label >> user >> nice >> kernel >> idle >> waiting >> interrupts >>
        softInterrupts;
    return {idle + waiting, kernel + interrupts + softInterrupts, user + nice};
}

bool readMemory(Memory &memory)
{
    Memory read;
    std::ifstream values("/proc/meminfo");
    std::string name, unit;
    for (std::uint64_t kibibytes = 0; values >> name >> kibibytes && std::getline(values, unit);) {
        if (name == "MemTotal:")
            read.total = kibibytes * 1024;
        else if (name == "MemAvailable:")
            read.available = kibibytes * 1024;
    }
    if (read.total == 0)
        return false;
    memory = read;
    return true;
}

} // namespace os
