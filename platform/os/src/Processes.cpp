#include <PlatformOs/Processes.h>

#include "Descriptor.h"
#include "ProgramLink.h"

#include <PlatformOs/Folders.h>

#include <dirent.h>
#include <poll.h>
#include <signal.h>
#include <strings.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <climits>
#include <cstdlib>
#include <memory>
#include <sstream>

namespace os {

namespace {

bool endsWith(const std::string &text, const char *end, size_t length)
{
    return text.size() > length && strcasecmp(text.c_str() + text.size() - length, end) == 0;
}

bool isOwn(const std::string &process)
{
    struct stat status;
    return stat(("/proc/" + process).c_str(), &status) == 0 && status.st_uid == geteuid();
}

// Instance locks lie in the session's runtime folder, so a process with another one belongs to another instance.
bool isInThisSession(int id)
{
    if (id == getpid())
        return true;
    const std::string prefix = "XDG_RUNTIME_DIR=";
    const char *const own = std::getenv("XDG_RUNTIME_DIR");
    std::string environment;
    readFile("/proc/" + std::to_string(id) + "/environ", environment);
    std::istringstream variables(environment);
    for (std::string variable; std::getline(variables, variable, '\0');) {
        if (variable.rfind(prefix, 0) == 0)
            return own && variable == prefix + own;
    }
    return !own;
}

// Waits until the process has given back its files and locks, so that a successor can take them.
void waitForEnd(const Descriptor &process)
{
    const int longestMilliseconds = 2000;
    pollfd waiting{process.number(), POLLIN, 0};
    if (process)
        poll(&waiting, 1, longestMilliseconds);
}

} // namespace

std::string programOf(const std::string &process)
{
    char target[PATH_MAX];
    const ssize_t length = readlink(("/proc/" + process + "/exe").c_str(), target, sizeof target);
    std::string file(target, length > 0 ? length : 0);

    // The kernel's suffix for a program whose file was replaced while it runs, by an update for example.
    static const std::string mark = " (deleted)";
    if (endsWith(file, mark.c_str(), mark.size()) && access(file.c_str(), F_OK) != 0)
        file.resize(file.size() - mark.size());
    return file;
}

std::string programFileName(const std::string &name)
{
    static const std::string suffix = ".exe";
    return endsWith(name, suffix.c_str(), suffix.size()) ? name.substr(0, name.size() - suffix.size()) : name;
}

std::vector<int> processesOf(const std::string &programName)
{
    const std::string wanted = programFileName(programName);
    const int self = getpid();
    bool isSelfWanted = false;
    std::vector<int> found;

    const std::unique_ptr<DIR, int (*)(DIR *)> processes(opendir("/proc"), closedir);
    while (const dirent *entry = processes ? readdir(processes.get()) : nullptr) {
        const int id = atoi(entry->d_name);
        if (id <= 0 || !isOwn(entry->d_name))
            continue;
        const std::string file = programOf(entry->d_name);
        if (file.empty() || strcasecmp(file.c_str() + file.find_last_of('/') + 1, wanted.c_str()) != 0)
            continue;
        if (id == self)
            isSelfWanted = true;
        else
            found.push_back(id);
    }
    if (isSelfWanted)
        found.push_back(self);
    return found;
}

int killProcesses(const std::string &programName)
{
    int ended = 0;
    for (const int id : processesOf(programName)) {
        const Descriptor process(static_cast<int>(syscall(SYS_pidfd_open, id, 0)));
        if (!isInThisSession(id) || kill(id, SIGKILL) != 0)
            continue;
        waitForEnd(process);
        ++ended;
    }
    return ended;
}

} // namespace os
