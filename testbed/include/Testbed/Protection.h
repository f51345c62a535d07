#pragma once

#include <Testbed/Export.h>

#include <string>

// The camera's and the key server's side of protected content.
namespace testbed {

// The key server's result code for a request with a wrong signature or token.
constexpr int keyRequestRefused = 403;

// The 16 hexadecimal digits that a camera shares with the key server.
TESTBED_API std::string deviceKeyOf(const std::string &serial);

// One encrypted segment, free of start codes. Algorithm 0 is AES; 3 is the block transform, for 176 bytes or more.
TESTBED_API std::string encryptSegment(const std::string &serial, const std::string &plain, int version = 1,
                                       int algorithm = 0);

} // namespace testbed
