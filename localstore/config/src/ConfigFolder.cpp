/*
 * Creates the config folder before it returns a path inside, for callers that write.
 */
#include "ConfigFolder.h"

#include <PlatformOs/Folders.h>

namespace config {

std::string fileToWrite(const std::string &name)
{
    const std::string folder = os::writableFolder() + "/config";
    os::makeFolder(folder);
    return folder + "/" + name;
}

} // namespace config
