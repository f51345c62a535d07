#pragma once

#include <QString>

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// The languages that can be sent to a camera when it joins a Wi-Fi network. The client itself supports the first two.
inline const std::map<std::int32_t, std::string> g_languageCodes{
    {0, "zh_CN"}, {1, "en_US"}, {2, "zh_TW"}, {3, "de_DE"}, {4, "it_IT"}, {5, "ja_JA"}, {6, "fr_FR"}, {7, "es_ES"},
};

// Chinese for any other number.
inline const std::string &languageCode(std::int32_t number)
{
    const auto found = g_languageCodes.find(number);
    return found == g_languageCodes.end() ? g_languageCodes.at(0) : found->second;
}

// Each module has a translation file per language. They are loaded in this order; a later translation overrides an
// earlier one.
inline const std::vector<QString> g_translationModules{"dorvik", "qvuicommon", "qvpcsettings", "qvdatacore"};
