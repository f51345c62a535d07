#include "SystemValues.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace os {

std::string valueIn(const std::string &file)
{
    std::string line;
    std::ifstream stream(file);
    std::getline(stream, line);
    return line;
}

std::vector<std::string> namesIn(const std::string &folder)
{
    std::vector<std::string> names;
    std::error_code error;
    for (const auto &entry : std::filesystem::directory_iterator(folder, error))
        names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
}

std::string linkedName(const std::string &link)
{
    std::error_code error;
    return std::filesystem::read_symlink(link, error).filename();
}

} // namespace os
