#pragma once

#include <string>
#include <vector>

// How /proc and /sys say things: one value a file, one thing a folder.
namespace os {

// The first line of a file; empty when it cannot be read.
std::string valueIn(const std::string &file);

// What a folder holds, sorted by name.
std::vector<std::string> namesIn(const std::string &folder);

// The name of the folder that a link leads to; empty without a link.
std::string linkedName(const std::string &link);

} // namespace os
