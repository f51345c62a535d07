#pragma once

#include <cstdint>
#include <map>
#include <string>

// The languages that a camera can be told when it joins a Wi-Fi network.
inline const std::map<std::int32_t, std::string> g_languageCodes{
    {0, "zh_CN"}, {1, "en_US"}, {2, "zh_TW"}, {3, "de_DE"}, {4, "it_IT"}, {5, "ja_JA"}, {6, "fr_FR"}, {7, "es_ES"},
};

namespace qv {

// Shifts the printable characters by a random offset, which is encoded in an added character. This is obfuscation, not
// encryption.
std::string ScramblePrintable(const std::string &text);

// What a camera reads from a QR code to join a Wi-Fi network. Strings are UTF-8. `language` is a key of
// g_languageCodes; any other number means Chinese.
std::string GenerateWifiQrPayload(const std::string &network, const std::string &password, int language,
                                  bool isOverseas);

} // namespace qv
