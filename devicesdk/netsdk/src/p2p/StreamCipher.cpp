/*
 * Encrypts and decrypts the payloads of one medium with AES in CBC mode. set() stores mode, key
 * and IV; encrypt() and decrypt() work on a copy taken under the lock, so a change of key never
 * hits a call halfway. Received data follows the mode in its own header, sent data the stored one.
 */
#include "p2p/StreamCipher.h"

#include "helpers/CAes.h"

#include <algorithm>

namespace netsdk {

namespace {

constexpr int keyBits(int mode)
{
    return mode == 1 ? 128 : 256;
}

// A length of 0 passes even with a null pointer. A negative one fails before the cast could turn
// it into a huge size.
bool fits(const void *bytes, int length, std::size_t most)
{
    return length == 0 || (bytes && length > 0 && std::size_t(length) <= most);
}

// The length must have passed fits() with 32, as the copy does not check it. A 16-byte key leaves
// 16 zeros behind it.
std::array<std::uint8_t, 32> filledUp(const void *bytes, int length)
{
    std::array<std::uint8_t, 32> field{};
    if (bytes)
        std::copy_n(static_cast<const std::uint8_t *>(bytes), length, field.begin());
    return field;
}

} // namespace

bool StreamKeys::isValid(std::size_t longestKeyBlock) const
{
    return fits(keyBlock, keyBlockLength, longestKeyBlock) && fits(key, keyLength, 32) && fits(iv, ivLength, 32);
}

void StreamCipher::set(const StreamKeys &keys)
{
    std::lock_guard lock(m_lock);
    m_state.mode = keys.mode;
    if (keys.keyBlock) {
        m_state.key = filledUp(keys.key, keys.keyLength);
        m_state.iv = filledUp(keys.iv, keys.ivLength);
    }
}

void StreamCipher::setClear()
{
    std::lock_guard lock(m_lock);
    m_state.mode = 0;
}

int StreamCipher::mode() const
{
    return state().mode;
}

std::string_view StreamCipher::decrypt(const EncryptionHeader &header, std::string_view payload,
                                       std::unique_ptr<std::uint8_t[]> &buffer) const
{
    if (header.mode == 0)
        return payload;
    // CBC works on whole blocks of 16 bytes: 20 plain bytes come as 32 encrypted ones, while 20 in
    // 30 is refused.
    if (header.plainLength <= 0 || header.plainLength > header.encryptedLength ||
        std::size_t(header.encryptedLength) > payload.size() || header.encryptedLength % 16 != 0)
        return {};
    const State state = this->state();
    buffer = CAes(keyBits(header.mode))
                 .decrypt_cbc(payload.data(), std::size_t(header.encryptedLength), state.key.data(), state.iv.data());
    return {reinterpret_cast<const char *>(buffer.get()), std::size_t(header.plainLength)};
}

// Mode 0 is not passed through as in decrypt(): it would select 256 bits here.
std::string StreamCipher::encrypt(std::string_view data) const
{
    const State state = this->state();
    std::size_t length = 0;
    const auto encrypted =
        CAes(keyBits(state.mode)).encrypt_cbc(data.data(), data.size(), state.key.data(), state.iv.data(), length);
    return {reinterpret_cast<const char *>(encrypted.get()), length};
}

StreamCipher::State StreamCipher::state() const
{
    std::lock_guard lock(m_lock);
    return m_state;
}

} // namespace netsdk
