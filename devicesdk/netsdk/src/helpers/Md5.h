#pragma once

#include <openssl/types.h>

#include <cstddef>
#include <cstdint>
#include <memory>

namespace netsdk {

// MD5 of a message that may come in pieces. Only for the logins that demand it.
struct Md5Context
{
    std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX *)> state{nullptr, nullptr};
};

void md5_init(Md5Context &context);
void md5_update(Md5Context &context, const void *bytes, std::size_t length);
void md5_final(std::uint8_t digest[16], Md5Context &context);

} // namespace netsdk
