#pragma once

#include <QString>

#include <vector>

// Each module has a translation file per language. They are loaded in this order; a later translation overrides an
// earlier one.
inline const std::vector<QString> g_translationModules{"dorvik", "qvuicommon", "qvpcsettings", "qvdatacore"};
