#pragma once

#include <string>

namespace qv {

// Identifies this computer to the service's web pages: "pc_" and 12 digits.
std::string GetPcMacAddress();

} // namespace qv
