#pragma once

#include <string>

namespace config {

// Where a settings file is written. os::settingsFile finds it there, and the shipped one until then.
std::string fileToWrite(const std::string &name);

} // namespace config
