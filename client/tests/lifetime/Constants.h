#pragma once

#include <string>

// Every table of constants, for people to read.
std::string describeConstants();
