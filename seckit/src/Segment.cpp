#include "Segment.h"

#include "KeyManager.h"

#include <Zeddon/Zeddon.h>

#include <cstring>
#include <utility>

namespace zeddon {
namespace {

enum Offset : size_t {
    EscapeByte = 7,
    Version = 8,
    Algorithm = 9,
    Checksum = 14,
    EncryptedLength = 30,
    OriginalLength = 34,
    Payload = 38
};
enum AlgorithmId : uint8_t { AesCbc = 0, BlockTransform = 3 };

constexpr size_t overhead = Payload + endMarker.size();
constexpr size_t leadingBlocks = 11;

size_t readLittleEndian32(const uint8_t *bytes)
{
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | size_t(bytes[3]) << 24;
}

// Cameras write 00 00 01 as e, e + 1, e + 2, so that a segment holds no start codes.
void undoEscapes(uint8_t *segment, size_t size)
{
    const int escape = std::exchange(segment[EscapeByte], 0);
    if (escape == 0)
        return;
    uint8_t *const end = segment + size - endMarker.size();
    for (uint8_t *at = segment; (at = static_cast<uint8_t *>(std::memchr(at, escape, end - at))); ++at) {
        if (at[1] == escape + 1 && at[2] == escape + 2)
            std::memcpy(at, "\0\0\1", 3);
    }
}

bool hasValidChecksum(const std::string &deviceId, const Block &key, const uint8_t *segment)
{
    std::string input = std::string(bytesOf(key)) + deviceId;
    input.append(segment + EscapeByte, segment + Checksum);
    return std::memcmp(md5(input).data(), segment + Checksum, blockSize) == 0;
}

// Only the first block is encrypted with AES. It yields the mask for the next ten blocks and every second one after.
bool block_transform(const Block &key, const uint8_t *payload, size_t size, uint8_t *output)
{
    const size_t blocks = size / blockSize;
    if (blocks < leadingBlocks)
        return false;
    Block derivedKey{}, mask;
    for (size_t i = blockSize - 1; i > 0; --i)
        derivedKey[i - 1] = derivedKey[i] ^ key[i];
    decryptAes(derivedKey, payload, blockSize, mask.data());

    std::memcpy(output, payload, size);
    for (size_t block = 1; block < blocks; block += block < leadingBlocks ? 1 : 2) {
        for (size_t i = 0; i < blockSize; ++i)
            output[block * blockSize + i] = payload[block * blockSize + 15 - i] ^ uint8_t(mask[15 - i] + block);
    }
    for (size_t i = blocks * blockSize; i < size; ++i)
        output[i] ^= mask[i % blockSize];
    decryptAes(derivedKey, mask.data(), blockSize, output);
    return true;
}

bool decrypt_aes(const Block &key, const uint8_t *payload, size_t size, size_t originalSize, uint8_t *result)
{
    if (originalSize > size || size % blockSize != 0)
        return false;
    decryptAes(key, payload, size, result);
    return true;
}

bool decrypt_v3(const Block &key, const uint8_t *payload, size_t size, size_t originalSize, uint8_t *result)
{
    return originalSize == size && block_transform(key, payload, size, result);
}

} // namespace

int decryptSegment(const KeyRequest &request, uint8_t *segment, size_t size, uint8_t *result, size_t &resultSize)
{
    if (size <= overhead || std::memcmp(segment + size - endMarker.size(), endMarker.data(), endMarker.size()) != 0)
        return ZEDDON_ERR_DATA;
    undoEscapes(segment, size);

    StreamKeys keys;
    const size_t version = segment[Version];
    if (segment[EscapeByte] != 0 || version < 1 || version > keys.size())
        return ZEDDON_ERR_DATA;
    if (const int status = KeyManager::instance().status(request, &keys); status != ZEDDON_OK)
        return status;
    if (segment[Algorithm] != AesCbc && segment[Algorithm] != BlockTransform)
        return ZEDDON_ERR_DATA;
    const Block &key = keys[version - 1];
    if (!hasValidChecksum(request.deviceId, key, segment))
        return ZEDDON_ERR_PARAM;

    const size_t payloadSize = size - overhead, originalSize = readLittleEndian32(segment + OriginalLength);
    const auto decrypt = segment[Algorithm] == AesCbc ? decrypt_aes : decrypt_v3;
    if (readLittleEndian32(segment + EncryptedLength) != payloadSize ||
        !decrypt(key, segment + Payload, payloadSize, originalSize, result))
        return ZEDDON_ERR_DATA;
    resultSize = originalSize;
    result[resultSize] = 0;
    return ZEDDON_OK;
}

} // namespace zeddon
