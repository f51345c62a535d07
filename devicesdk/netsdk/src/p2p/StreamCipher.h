#pragma once

#include "p2p/PeerProtocol.h"

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace netsdk {

// What an application passes for an encrypted medium.
struct StreamKeys
{
    int mode;
    const void *keyBlock; // for the camera
    int keyBlockLength;
    const void *key;
    int keyLength;
    const void *iv;
    int ivLength;

    // Whether everything fits into its field.
    bool isValid(std::size_t longestKeyBlock) const;

    std::string_view keyBlockText() const { return {static_cast<const char *>(keyBlock), std::size_t(keyBlockLength)}; }
};

// How one medium is encrypted. Thread-safe.
class StreamCipher
{
public:
    // Keeps the key it has when there is no key block.
    void set(const StreamKeys &keys);
    void setClear();

    int mode() const;

    // Returns the plain bytes: the payload itself, or what `buffer` then holds. An empty result says that the lengths
    // contradict each other.
    std::string_view decrypt(const EncryptionHeader &header, std::string_view payload,
                             std::unique_ptr<std::uint8_t[]> &buffer) const;

    std::string encrypt(std::string_view data) const;

private:
    struct State
    {
        int mode = 0;
        std::array<std::uint8_t, 32> key{};
        std::array<std::uint8_t, 32> iv{};
    };
    State state() const;

    mutable std::mutex m_lock; // guards m_state
    State m_state;
};

} // namespace netsdk
