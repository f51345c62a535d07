#pragma once

#include <cstdint>
#include <string>

namespace KESHBase {

// For identifiers only: these two are predictable.
std::string createRandomString(std::size_t length);
std::uint32_t createRandomId();

// For keys and credentials: the same letters, from the cryptographic generator.
std::string createSecretString(std::size_t length);

} // namespace KESHBase
