#pragma once

#include <string>

namespace qv {

// Shifts the printable characters by a random offset, which an added character tells. It keeps a text from being read
// at a glance, no more.
std::string ScramblePrintable(const std::string &text);

// What a camera reads from a QR code to join a Wi-Fi network. Texts are UTF-8; `language` is a number of
// g_languageCodes.
std::string GenerateWifiQrPayload(const std::string &network, const std::string &password, int language,
                                  bool isOverseas);

} // namespace qv
