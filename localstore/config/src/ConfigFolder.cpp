#include "ConfigFolder.h"

#include <PlatformOs/Folders.h>

#include <filesystem>

namespace config {

std::string fileToWrite(const std::string &name)
{
    const std::string folder = os::writableFolder() + "/config";
    os::makeFolder(folder);
    return folder + "/" + name;
}

std::string fileToRead(const std::string &name)
{
    for (const std::string &folder : {os::writableFolder(), os::programFolder()}) {
        const std::string file = folder + "/config/" + name;
        std::error_code unreadable;
        if (std::filesystem::exists(file, unreadable))
            return file;
    }
    return "";
}

} // namespace config
