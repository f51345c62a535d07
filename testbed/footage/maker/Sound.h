#pragma once

#include <Footage/Footage.h>

namespace footage {

// Throws std::runtime_error.
Clip makeSound(AudioCodec codec);

} // namespace footage
