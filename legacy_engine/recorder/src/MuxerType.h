#pragma once

#include <cstdint>

// The four-character code of the container that a path asks for, or else the one given. 16390 when there is neither.
uint32_t muxerType(const char *path, uint32_t containerType);
