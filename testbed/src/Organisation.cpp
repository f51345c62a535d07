#include "Organisation.h"

#include <PlatformOs/Folders.h>

#include <stdexcept>

namespace testbed {

Organisation::Organisation(const std::string &file)
{
    std::string content;
    if (!os::readFile(file, content))
        throw std::runtime_error(file + " cannot be read");
    const bool throwing = true, withComments = true;
    try {
        m_content = Json::parse(content, nullptr, throwing, withComments);
    } catch (const Json::exception &mistake) {
        throw std::runtime_error(file + ": " + mistake.what());
    }
}

Json *Organisation::find(const std::string &list, const std::string &member, const Json &value)
{
    for (Json &item : m_content.at(list)) {
        if (item.at(member) == value)
            return &item;
    }
    return nullptr;
}

} // namespace testbed
