#pragma once

#include <string>

// Every table of constants, in readable form.
std::string describeConstants();
