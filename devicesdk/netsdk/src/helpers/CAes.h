#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace netsdk {

// AES in CBC mode for encrypted streams. Made for one buffer, on the thread that needs it.
class CAes
{
public:
    // 128, 192 or 256; throws std::invalid_argument("Incorrect key length") for anything else.
    explicit CAes(int keyBits);

    // `key` has as many bytes as the constructor says, `iv` 16. The input is filled up with zeros to whole blocks,
    // without a mark of its length.
    std::unique_ptr<std::uint8_t[]> encrypt_cbc(const void *input, std::size_t length, const void *key, const void *iv,
                                                std::size_t &outLength) const;

    // `length` must be a multiple of 16. The zeros at the end stay.
    std::unique_ptr<std::uint8_t[]> decrypt_cbc(const void *input, std::size_t length, const void *key,
                                                const void *iv) const;

private:
    void transform(bool isEncrypting, const void *input, std::size_t length, const void *key, const void *iv,
                   void *output) const;

    int m_keyBits;
};

} // namespace netsdk
