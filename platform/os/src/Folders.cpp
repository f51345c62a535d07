#include <PlatformOs/Folders.h>

#include "Descriptor.h"
#include "ProgramLink.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <sstream>
#include <vector>

namespace os {

namespace {

const char userDataName[] = "/OrvaneNew";

bool isFolder(const std::string &path)
{
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

std::string parentFolder(const std::string &path)
{
    const auto end = path.find_last_of('/');
    return end == std::string::npos ? std::string() : path.substr(0, end);
}

std::string environment(const char *variable)
{
    const char *value = getenv(variable);
    return value ? value : "";
}

// XDG variables are valid only when they hold absolute paths.
std::string environmentFolder(const char *variable)
{
    std::string folder = environment(variable);
    while (folder.size() > 1 && folder.back() == '/')
        folder.pop_back();
    return folder.empty() || folder.front() != '/' ? std::string() : folder;
}

std::string homeFolder()
{
    const std::string home = environmentFolder("HOME");
    if (!home.empty())
        return home;
    std::vector<char> buffer(16 * 1024);
    passwd entry;
    passwd *found = nullptr;
    getpwuid_r(getuid(), &entry, buffer.data(), buffer.size(), &found);
    return found ? found->pw_dir : "/tmp";
}

// Only this user can have put anything into such a folder.
bool isPrivateFolder(const std::string &path)
{
    struct stat status;
    return lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid() &&
           (status.st_mode & 077) == 0;
}

// Reads `XDG_DOCUMENTS_DIR="$HOME/Documents"`; in front of the path stands nothing or $HOME.
std::string documentsFolderOf(const std::string &userFolders, const std::string &home)
{
    static const std::string key = "XDG_DOCUMENTS_DIR=\"";
    static const std::string homeVariable = "$HOME";
    std::string folder;
    std::istringstream lines(userFolders);
    for (std::string line; std::getline(lines, line);) {
        const auto start = line.find_first_not_of(" \t");
        if (start == std::string::npos || line.compare(start, key.size(), key) != 0)
            continue;
        folder.clear();
        for (auto i = start + key.size(); i < line.size() && line[i] != '"'; ++i) {
            if (line[i] == '\\' && i + 1 < line.size())
                ++i;
            folder += line[i];
        }
        if (folder.compare(0, homeVariable.size(), homeVariable) == 0)
            folder.replace(0, homeVariable.size(), home);
    }
    while (folder.size() > 1 && folder.back() == '/')
        folder.pop_back();
    return folder.empty() || folder.front() != '/' ? std::string() : folder;
}

bool writeAll(int descriptor, const std::string &content)
{
    for (size_t written = 0; written < content.size();) {
        const ssize_t count = write(descriptor, content.data() + written, content.size() - written);
        if (count < 0 && errno != EINTR)
            return false;
        written += count > 0 ? count : 0;
    }
    return true;
}

// Resolves a symbolic link, so that a file that the user linked elsewhere stays linked.
std::string linkTarget(const std::string &path)
{
    char target[PATH_MAX];
    return realpath(path.c_str(), target) ? target : path;
}

} // namespace

std::string programFile()
{
    return programOf("self");
}

std::string programFolder()
{
    return parentFolder(programFile());
}

std::string writableFolder()
{
    const std::string chosen = environmentFolder("DORVIK_WRITABLE_FOLDER");
    if (!chosen.empty()) {
        makeFolder(chosen);
        return chosen;
    }
    const std::string folder = programFolder();
    const bool isInstalled = access((folder + "/installed").c_str(), F_OK) == 0;
    const bool isWritable = faccessat(AT_FDCWD, folder.c_str(), W_OK | X_OK, AT_EACCESS) == 0;
    return isWritable && !isInstalled ? folder : userDataFolder();
}

std::string settingsFile(const std::string &name)
{
    for (const std::string &folder : {writableFolder(), programFolder()}) {
        const std::string file = folder + "/config/" + name;
        if (access(file.c_str(), F_OK) == 0)
            return file;
    }
    return "";
}

std::string userDataFolder()
{
    const std::string data = environmentFolder("XDG_DATA_HOME");
    const std::string folder = (data.empty() ? homeFolder() + "/.local/share" : data) + userDataName;
    makeFolder(folder, 0700);
    return folder;
}

std::string runtimeFolder()
{
    const std::string session = environmentFolder("XDG_RUNTIME_DIR");
    if (!session.empty() && isPrivateFolder(session))
        return session;

    // Everybody may create names in /tmp, so the folder there may be somebody else's.
    const std::string shared = "/tmp/dorvik-" + std::to_string(geteuid());
    makeFolder(shared, 0700);
    if (isPrivateFolder(shared))
        return shared;

    const std::string own = userDataFolder() + "/run";
    makeFolder(own, 0700);
    return own;
}

std::string documentsFolder()
{
    const std::string home = homeFolder();
    const std::string settings = environmentFolder("XDG_CONFIG_HOME");
    std::string userFolders;
    readFile((settings.empty() ? home + "/.config" : settings) + "/user-dirs.dirs", userFolders);
    const std::string folder = documentsFolderOf(userFolders, home);
    return folder.empty() ? home + "/Documents" : folder;
}

std::string systemCertificateFile()
{
    return "/etc/ssl/certs/ca-certificates.crt";
}

bool makeFolder(const std::string &path, unsigned mode)
{
    if (mkdir(path.c_str(), mode) == 0)
        return true;
    if (errno != ENOENT)
        return isFolder(path);
    const std::string parent = parentFolder(path);
    return !parent.empty() && makeFolder(parent, mode) && (mkdir(path.c_str(), mode) == 0 || isFolder(path));
}

bool readFile(const std::string &path, std::string &content)
{
    const Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    if (!file)
        return false;
    std::string all;
    char part[64 * 1024];
    while (const ssize_t count = read(file.number(), part, sizeof part)) {
        if (count > 0)
            all.append(part, count);
        else if (errno != EINTR)
            return false;
    }
    content = std::move(all);
    return true;
}

bool replaceFile(const std::string &path, const std::string &content, unsigned mode)
{
    const std::string target = linkTarget(path);
    struct stat old;
    if (stat(target.c_str(), &old) == 0) {
        if (!S_ISREG(old.st_mode))
            return false;    // devices such as /dev/null are no files to replace
        mode &= old.st_mode; // keep the old file's permissions
    }

    // No other living thread uses this name; a file that lies there was left by a killed one.
    const std::string folder = target.substr(0, target.find_last_of('/') + 1);
    const std::string fresh = folder + std::to_string(gettid()) + ".new"; // `target` may have a name of maximum length
    unlink(fresh.c_str());
    Descriptor file(open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode));
    if (!file)
        return false;
    const bool isWritten = writeAll(file.number(), content) && fsync(file.number()) == 0;
    if (file.close() && isWritten && rename(fresh.c_str(), target.c_str()) == 0)
        return true;
    unlink(fresh.c_str());
    return false;
}

} // namespace os
