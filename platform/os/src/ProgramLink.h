#pragma once

#include <string>

namespace os {

// The program file of a process, named as in /proc ("self" or its number); empty when it cannot be read.
std::string programOf(const std::string &process);

} // namespace os
