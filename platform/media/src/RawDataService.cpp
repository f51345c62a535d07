/*
 * Builds the headers that sign a request for raw data, and looks for two codes in the answer. The
 * signature takes two rounds of HMAC-SHA256: the access key, time and path, joined by bars, are
 * the key for hashing the secret key, and the result is the key for hashing the body's SHA-256
 * digest. Path and body must be sent exactly as they were signed.
 */
#include <PlatformMedia/RawDataService.h>

#include <openssl/hmac.h>
#include <openssl/sha.h>

#include <chrono>

namespace media {
namespace {

const unsigned char *bytesOf(const std::string &text)
{
    return reinterpret_cast<const unsigned char *>(text.data());
}

std::string sha256(const std::string &text)
{
    unsigned char digest[SHA256_DIGEST_LENGTH];
    SHA256(bytesOf(text), text.size(), digest);
    return {std::begin(digest), std::end(digest)};
}

std::string hmacSha256(const std::string &key, const std::string &text)
{
    unsigned char digest[SHA256_DIGEST_LENGTH];
    HMAC(EVP_sha256(), key.data(), int(key.size()), bytesOf(text), text.size(), digest, nullptr);
    return {std::begin(digest), std::end(digest)};
}

std::string toHex(const std::string &bytes)
{
    std::string hex;
    // Unsigned, as a negative byte would give a negative index; 0xAF becomes "af".
    for (const unsigned char byte : bytes)
        hex += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
    return hex;
}

} // namespace

std::map<std::string, std::string> signRawDataRequest(const std::string &accessKey, const std::string &secretKey,
                                                      const std::string &path, const std::string &body)
{
    using namespace std::chrono;
    // Made once, since the header must carry the same text that went into the key.
    const std::string time =
        std::to_string(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count());
    const std::string key = hmacSha256(accessKey + "|" + time + "|" + path, secretKey);
    return {{"Accept-AccessKey", accessKey},
            {"Accept-Time", time},
            {"Accept-Sign", toHex(hmacSha256(key, sha256(body)))},
            {"Content-Type", "application/json"}};
}

bool isTemporaryRefusal(const std::string &response)
{
    return response.find("38040") != response.npos || response.find("38006") != response.npos;
}

} // namespace media
