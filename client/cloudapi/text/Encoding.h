#pragma once

#include <string>

// Text encodings of binary data.
namespace qv {

std::string Base64Encode(const std::string &bytes);

// Skips characters that are not Base64. Missing padding is accepted.
std::string Base64Decode(const std::string &base64);

// Empty, with a line in the log, when it fails.
std::string Base64EncodeZlib(const std::string &text);

// `sizeHint` is the uncompressed length as stated by the sender, or 0 when unknown. Fails for data longer than the hint
// (4096 bytes without one) or than 16 MiB.
std::string Base64DecodeZlib(const std::string &base64, int sizeHint);

// Form encoding: a space becomes "+".
std::string UrlEncode(const std::string &text);
std::string UrlDecode(const std::string &text); // leaves a "%" without two hexadecimal digits as it is

std::string HexLower(const std::string &bytes); // two digits each
char HexDigitUpper(int value);
int HexDigitValue(char digit); // -1 when it is none

} // namespace qv
