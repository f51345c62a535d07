#include <PlatformOs/Processes.h>

namespace os {

std::string programFileName(const std::string &name)
{
    static const std::string suffix = ".exe";
    if (name.size() > suffix.size() && name.compare(name.size() - suffix.size(), suffix.size(), suffix) == 0)
        return name.substr(0, name.size() - suffix.size());
    return name;
}

} // namespace os
