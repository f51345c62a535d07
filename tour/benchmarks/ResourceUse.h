/*
 * Reads /proc to sum up memory, threads and open descriptors of this process and of all its
 * descendants, grouped by program name. resourceUse() takes a fresh snapshot on each call, and
 * printResourceUse() prints a line of it together with this process's own heap, so that lines from
 * different moments can be compared.
 */
#pragma once

// What the client and its child processes hold, to see whether it grows.

#include <PlatformOs/Folders.h>

#include <malloc.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <map>
#include <string>

namespace driver {

// Of /proc/<process>/status; 0 when the process has ended.
inline double processStatus(const std::string &process, const std::string &field)
{
    std::string status;
    os::readFile("/proc/" + process + "/status", status);
    // The line break before the name keeps "Pid" from matching inside "PPid". The 2 added below
    // skips that break and the colon.
    const size_t found = status.find("\n" + field + ':');
    return found == std::string::npos ? 0 : std::atof(status.c_str() + found + field.size() + 2);
}

struct ResourceUse
{
    int processes = 0;
    double megabytes = 0; // resident, without files
    double threads = 0;
    double descriptors = 0;

    void add(const std::string &process)
    {
        std::error_code error;
        // With an error code the iterator does not throw: a folder that cannot be opened counts as
        // having no entries.
        const std::filesystem::directory_iterator files("/proc/" + process + "/fd", error);
        ++processes;
        megabytes += processStatus(process, "RssAnon") / 1024;
        threads += processStatus(process, "Threads");
        descriptors += double(std::distance(begin(files), end(files)));
    }
};

// This process under "", and the programs that it has started by their names.
inline std::map<std::string, ResourceUse> resourceUse()
{
    std::map<std::string, std::string> parents;
    std::error_code error;
    for (const auto &entry : std::filesystem::directory_iterator("/proc", error)) {
        const std::string process = entry.path().filename();
        if (std::isdigit(process[0]))
            parents[process] = std::to_string(int(processStatus(process, "PPid")));
    }
    const std::string self = std::to_string(getpid());
    std::map<std::string, ResourceUse> use;
    use[""].add(self);
    for (const auto &[process, parent] : parents) {
        std::string ancestor = parent;
        // Climbs until it meets this process or a parent that is not in the snapshot. If 100 is
        // this process, 300 started by 200 started by 100 is counted too.
        while (ancestor != self && parents.count(ancestor))
            ancestor = parents[ancestor];
        std::string name;
        if (ancestor == self && os::readFile("/proc/" + process + "/comm", name))
            use[name.substr(0, name.find('\n'))].add(process);
    }
    return use;
}

inline void printResourceUse(const std::string &moment)
{
    const struct mallinfo2 heap = mallinfo2();
    std::printf("%s: %zu MB of heap", moment.c_str(), (heap.uordblks + heap.hblkhd) >> 20);
    for (const auto &[name, use] : resourceUse()) {
        // Linux cuts these names to 15 characters, hence the shortened "QtWebEngineProc".
        if (name.empty() || name == "Kilbury" || name == "QtWebEngineProc")
            std::printf("; %s %.0f MB, %.0f threads, %.0f descriptors", name.c_str(), use.megabytes, use.threads,
                        use.descriptors);
    }
    std::printf("\n");
    std::fflush(stdout);
}

} // namespace driver
