#pragma once

#include <string>
#include <vector>

// Readers for /proc and /sys, which have one value per file and one folder per object.
namespace os {

// The first line of a file; empty when it cannot be read.
std::string valueIn(const std::string &file);

// What a folder holds, sorted by name.
std::vector<std::string> namesIn(const std::string &folder);

// The name of the folder that a link leads to; empty without a link.
std::string linkedName(const std::string &link);

} // namespace os
