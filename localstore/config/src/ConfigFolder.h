#pragma once

#include <string>

// The files of config/. Those that the programs write lie in the writable folder; one that came with the programs
// counts as long as there is no other.
namespace config {

std::string fileToWrite(const std::string &name);

// Empty when there is none.
std::string fileToRead(const std::string &name);

} // namespace config
