/*
 * Converts bytes to and from Base64, URL and hexadecimal text, and packs text with zlib inside
 * Base64. The decoders for Base64 and URLs are lenient: they skip or keep what they can't read.
 * Only the zlib functions can fail, and they log it and return an empty string.
 */
#include "cloudapi/text/Encoding.h"

#include "cloudapi/text/Bytes.h"

#include <Tervain/Logger.h>

#include <openssl/evp.h>
#include <zlib.h>

#include <cctype>
#include <cstring>

namespace qv {

namespace {

const char module[] = "QvUtility";

int base64Value(char character)
{
    if (character >= 'A' && character <= 'Z')
        return character - 'A';
    if (character >= 'a' && character <= 'z')
        return character - 'a' + 26;
    if (character >= '0' && character <= '9')
        return character - '0' + 52;
    return character == '+' ? 62 : character == '/' ? 63 : -1;
}

} // namespace

std::string Base64Encode(const std::string &bytes)
{
    // Four characters for every three bytes begun, and one for the zero that OpenSSL writes at the
    // end: 4 bytes need 9. The resize then drops that zero.
    std::string base64((bytes.size() + 2) / 3 * 4 + 1, '\0');
    base64.resize(EVP_EncodeBlock(bytesOf(base64), bytesOf(bytes), static_cast<int>(bytes.size())));
    return base64;
}

std::string Base64Decode(const std::string &base64)
{
    std::string bytes;
    bytes.reserve(base64.size() / 4 * 3);
    // Collects six bits per character and writes a byte once eight are there. For "TWE=", 19 and
    // 22 make 1238, whose upper eight bits are 77, "M"; four bits remain. With the 4 of "E" they
    // give 97, "a".
    unsigned bits = 0;
    int pending = 0; // bits not yet written to a byte
    for (const char character : base64) {
        const int value = base64Value(character);
        // The bits left over before the padding belong to no byte. Dropping them lets another
        // Base64 text follow directly.
        if (character == '=')
            pending = 0;
        // Skips the padding itself as well as line breaks and other foreign characters.
        if (value < 0)
            continue;
        bits = bits << 6 | static_cast<unsigned>(value);
        pending += 6;
        if (pending >= 8) {
            pending -= 8;
            bytes += static_cast<char>(bits >> pending);
        }
    }
    return bytes;
}

std::string Base64EncodeZlib(const std::string &text)
{
    // The largest size the result can have; compress then sets it to the real one.
    uLongf length = compressBound(text.size());
    std::string compressed(length, '\0');
    if (compress(bytesOf(compressed), &length, bytesOf(text), text.size()) != Z_OK) {
        Log::write(spdlog::level::err, module, "qv::Base64EncodeZlib", "compress failed!\n");
        return {};
    }
    compressed.resize(length);
    return Base64Encode(compressed);
}

std::string Base64DecodeZlib(const std::string &base64, int sizeHint)
{
    constexpr int longest = 16 * 1024 * 1024;
    constexpr uLongf lengthWithoutHint = 4096;

    const std::string compressed = Base64Decode(base64);
    // The hint decides how much memory is taken, so a negative one or one above 16 MiB is refused
    // below.
    const bool isHintSound = sizeHint >= 0 && sizeHint <= longest;
    uLongf length = isHintSound ? static_cast<uLongf>(sizeHint) : 0;
    // A hint of 10 for 18 compressed bytes gives a buffer of 4096. A text that is longer than the
    // buffer fails, as zlib doesn't enlarge it.
    if (length <= compressed.size())
        length = std::max(length, lengthWithoutHint); // incompressible data is shorter than its compressed form
    std::string text(length, '\0');
    if (!isHintSound || uncompress(bytesOf(text), &length, bytesOf(compressed), compressed.size()) != Z_OK) {
        Log::write(spdlog::level::err, module, "qv::Base64DecodeZlib", "uncompress failed! {} {}", base64, length);
        return {};
    }
    text.resize(length);
    return text;
}

std::string UrlEncode(const std::string &text)
{
    std::string encoded;
    for (const char character : text) {
        const unsigned byte = static_cast<unsigned char>(character);
        // The limit of 128 keeps letters of the current locale out. A zero byte needs its own test
        // because strchr also finds the zero that ends its list.
        if ((byte < 128 && std::isalnum(static_cast<int>(byte))) || (byte && std::strchr("-_.~", character)))
            encoded += character;
        else if (character == ' ')
            encoded += '+';
        else
            (encoded += '%').append({HexDigitUpper(byte / 16), HexDigitUpper(byte % 16)});
    }
    return encoded;
}

std::string UrlDecode(const std::string &text)
{
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Both digits must lie within the text. Otherwise, as in "%4" or "%zz", the percent sign
        // is kept as it is.
        const int high = i + 2 < text.size() ? HexDigitValue(text[i + 1]) : -1;
        const int low = i + 2 < text.size() ? HexDigitValue(text[i + 2]) : -1;
        if (text[i] == '%' && high >= 0 && low >= 0) {
            decoded += static_cast<char>(high * 16 + low);
            i += 2;
        } else {
            decoded += text[i] == '+' ? ' ' : text[i];
        }
    }
    return decoded;
}

std::string HexLower(const std::string &bytes)
{
    std::string hex;
    for (const char byte : bytes) {
        // The cast keeps bytes from 128 up from giving a negative index.
        for (const int value : {static_cast<unsigned char>(byte) / 16, byte & 15})
            hex += "0123456789abcdef"[value];
    }
    return hex;
}

char HexDigitUpper(int value)
{
    return "0123456789ABCDEF"[value & 15];
}

int HexDigitValue(char digit)
{
    if (digit >= '0' && digit <= '9')
        return digit - '0';
    // Setting this bit turns "F" into "f" and leaves small letters as they are; no other character
    // lands between "a" and "f".
    const char letter = static_cast<char>(digit | 0x20); // in lower case
    return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

} // namespace qv
