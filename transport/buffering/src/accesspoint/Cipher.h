#pragma once

#include "accesspoint/Md5.h"

#include <optional>
#include <string>

// The encryption of the access-point link.
namespace KESH {

using AesBlock = std::array<unsigned char, 16>;

// AES-128-CBC with PKCS#7 padding. Nothing when the cipher fails or the padding is invalid.
std::optional<std::string> AesCbcEncrypt(const AesBlock &key, const AesBlock &iv, std::string_view plain);
std::optional<std::string> AesCbcDecrypt(const AesBlock &key, const AesBlock &iv, std::string_view encrypted);

// A key from up to four strings. A null `b` counts as an empty string; the others are left out when null.
Md5Digest DeriveKeyMd5(const char *a, const char *b, const char *c, const char *d);

// `data` XOR the repeated key; empty for an empty key.
std::string XorBytes(std::string_view key, std::string_view data);

} // namespace KESH
