#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace KESH {

using Md5Digest = std::array<unsigned char, 16>;

// MD5 (RFC 1321), from which the access-point link derives its keys.
struct Md5Context
{
    std::uint32_t state[4];
    std::uint64_t byteCount;
    unsigned char block[64];
};

void Md5Init(Md5Context &context);
void Md5Update(Md5Context &context, std::string_view data);
Md5Digest Md5Final(Md5Context &context);

} // namespace KESH
