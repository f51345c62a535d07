#pragma once

#include "core/OsdTextMap.h"

class QJsonArray;
namespace iot::bms {
class CustomOsdData;
}

// Read the two forms in which on-screen texts are stored. QvCore::changeOSDTextInfo writes them.

// An own camera's items; the id of each gives its location.
OsdTextMap readOsdTexts(const iot::bms::CustomOsdData &items);

// The "osd_text" array of a configuration document: the lower left text, then the lower right lines.
OsdTextMap readOsdTexts(const QJsonArray &elements);
