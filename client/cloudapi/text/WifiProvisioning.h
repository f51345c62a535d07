#pragma once

#include <string>

namespace qv {

// Shifts the printable characters by a random offset, which is encoded in an added character. This is obfuscation, not
// encryption.
std::string ScramblePrintable(const std::string &text);

// What a camera reads from a QR code to join a Wi-Fi network. Strings are UTF-8; `language` is a number of
// g_languageCodes.
std::string GenerateWifiQrPayload(const std::string &network, const std::string &password, int language,
                                  bool isOverseas);

} // namespace qv
