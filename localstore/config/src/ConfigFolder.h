#pragma once

#include <string>

// The files of config/. Those that the programs write are in the writable folder; a shipped file is used until one
// exists there.
namespace config {

std::string fileToWrite(const std::string &name);

// Empty when there is none.
std::string fileToRead(const std::string &name);

} // namespace config
