#include "helpers/Md5.h"

#include <openssl/evp.h>

#include <stdexcept>

namespace netsdk {

namespace {

void require(bool hasSucceeded)
{
    if (!hasSucceeded)
        throw std::runtime_error("MD5 failed");
}

} // namespace

void md5_init(Md5Context &context)
{
    context.state = {EVP_MD_CTX_new(), EVP_MD_CTX_free};
    require(context.state && EVP_DigestInit_ex(context.state.get(), EVP_md5(), nullptr) == 1);
}

void md5_update(Md5Context &context, const void *bytes, std::size_t length)
{
    require(EVP_DigestUpdate(context.state.get(), bytes, length) == 1);
}

void md5_final(std::uint8_t digest[16], Md5Context &context)
{
    require(EVP_DigestFinal_ex(context.state.get(), digest, nullptr) == 1);
}

} // namespace netsdk
