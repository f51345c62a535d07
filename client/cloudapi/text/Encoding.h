#pragma once

#include <string>

// How bytes travel as text.
namespace qv {

std::string Base64Encode(const std::string &bytes);

// Skips what is no Base64 character. Missing "=" at the end are no matter.
std::string Base64Decode(const std::string &base64);

// Empty, with a line in the log, when it fails.
std::string Base64EncodeZlib(const std::string &text);

// `sizeHint` is the length of the text, as its sender told; 0 when it is not known. Longer texts than told (or than
// 4096 bytes) and than 16 MiB are refused.
std::string Base64DecodeZlib(const std::string &base64, int sizeHint);

// Form encoding: a blank becomes "+".
std::string UrlEncode(const std::string &text);
std::string UrlDecode(const std::string &text); // leaves a "%" without two hexadecimal digits as it is

std::string HexLower(const std::string &bytes); // two digits each
char HexDigitUpper(int value);
int HexDigitValue(char digit); // -1 when it is none

} // namespace qv
