#pragma once

#include <string>

// Base64 in pieces, and AES-128-CBC with Base64 output. All strings hold raw bytes.
namespace qv {

// What is left over between two pieces of one stream. Start with an empty one.
struct Base64State
{
    std::string pending;
    bool hasEnded = false;
};

// Each returns the output that is complete so far. No line breaks are written.
std::string Base64EncodeBlock(Base64State &state, const std::string &bytes);
std::string Base64EncodeEnd(Base64State &state);
// The stream ends at the first character outside the alphabet, such as "=".
std::string Base64DecodeBlock(Base64State &state, const std::string &base64);

// 0; -3 when key or IV is not 16 bytes long; -1 when the cipher fails.
int AesEncryptToBase64(const std::string &plain, const std::string &key, const std::string &iv, std::string &base64);
int AesDecryptFromBase64(const std::string &base64, const std::string &key, const std::string &iv, std::string &plain);

} // namespace qv
