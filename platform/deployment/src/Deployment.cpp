/*
 * Answers questions from one JSON tree that is built at the first question and not changed
 * afterwards, so threads read it without a lock. The built-in defaults come first, the chosen file
 * is laid over them, and the service address is filled in last so that it also reaches strings
 * from the file. Each question walks a dotted path through the tree and ends the process on a
 * wrong path or kind.
 */
#include <Deployment/Deployment.h>

#include <PlatformOs/Folders.h>

#include "Defaults.h"
#include "Settings.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace deployment {

using nlohmann::json;
namespace fs = std::filesystem;

namespace {

// Exits without running exit handlers: other threads may be running, or main may not have started.
[[noreturn]] void endProgram(const std::string &reason)
{
    std::fprintf(stderr, "%s\n", reason.c_str());
    std::_Exit(2);
}

fs::path settingsFile()
{
    const char *chosen = std::getenv("DORVIK_DEPLOYMENT");
    if (!chosen || !*chosen) {
        const std::string file = os::settingsFile("deployment.json");
        return file.empty() ? os::programFolder() + "/config/deployment.json" : file;
    }
    std::error_code error;
    const fs::path file = fs::absolute(chosen, error);
    // A missing file is still returned: readSettings then keeps the defaults, and relative paths
    // start at its folder.
    if (!fs::exists(file, error))
        std::fprintf(stderr, "%s: DORVIK_DEPLOYMENT names this file, but it is not there; the defaults hold\n", chosen);
    return file;
}

json readSettings(const fs::path &file)
{
    json settings = parse(defaultSettings, "assets/config/deployment.json");
    std::error_code error;
    if (fs::exists(file, error)) {
        std::string content;
        if (!os::readFile(file, content))
            throw SettingsError(file.string() + ": this file cannot be read");
        choose(settings, parse(content, file), file);
    }
    fillInService(settings);
    return settings;
}

struct Deployment
{
    // Must stay the first member, as the next one is initialised from it.
    fs::path file = settingsFile();
    json settings = readSettings(file);
};

// Never destroyed, as exit handlers may still ask.
const Deployment &current()
{
    // The language runs this initialiser once, while other threads that ask wait for it.
    static const Deployment &deployment = *[] {
        try {
            return new Deployment;
        } catch (const SettingsError &error) {
            endProgram(error.what());
        }
    }();
    return deployment;
}

// Only the kind of `sample` counts, not its value. A path such as "a.b" looks up "a", then "b"
// inside it; a step into something that is no group finds nothing and counts as a missing setting.
const json &find(const std::string &path, const json &sample)
{
    const json *found = &current().settings;
    for (size_t start = 0, end; start <= path.size(); start = end + 1) {
        end = std::min(path.find('.', start), path.size());
        const auto item = found->find(path.substr(start, end - start));
        if (item == found->end())
            endProgram("The program asked for the setting \"" + path + "\", which does not exist.");
        found = &*item;
    }
    if (kindOf(*found) != kindOf(sample))
        endProgram("The program asked for the setting \"" + path + "\" as " + kindOf(sample) + ", but it is " +
                   kindOf(*found) + ".");
    return *found;
}

} // namespace

const std::string &text(const std::string &path)
{
    return find(path, "").get_ref<const std::string &>();
}

int number(const std::string &path)
{
    return find(path, 0).get<int>();
}

std::vector<std::string> texts(const std::string &path)
{
    return find(path, json::array()).get<std::vector<std::string>>();
}

std::string filePath(const std::string &path)
{
    const std::string &name = text(path);
    // An absolute name replaces the folder, and an empty one stays empty instead of naming the
    // folder.
    return name.empty() ? name : (current().file.parent_path() / name).lexically_normal().string();
}

std::string extraCertificateFile()
{
    static const std::string &file = *new std::string(filePath("extraCertificateFile")); // asked for at every request
    std::error_code error;
    // The name is remembered but the file is looked for each time, so one that appears later is
    // found.
    return fs::exists(file, error) ? file : std::string();
}

} // namespace deployment
