#pragma once

#include <cstdint>
#include <map>
#include <string>

// Whether a camera is switched on, in the service's words. 1 is on; the others say why it is not watching.
inline const std::map<std::string, std::int32_t> g_settingModeMap{
    {"On", 1}, {"Off", 4}, {"Auto", 2}, {"OffBySchedule", 3}, {"OffByManual", 4}, {"OffUpdate", 5},
};

// 0 for any other string.
inline std::int32_t settingModeNumber(const std::string &name)
{
    const auto found = g_settingModeMap.find(name);
    return found == g_settingModeMap.end() ? 0 : found->second;
}
