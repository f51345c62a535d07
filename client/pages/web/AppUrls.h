#pragma once

#include <QString>

// The URLs of the application centre's items.

// Fills in the placeholders of a template. For a partner's item it waits for a token in a nested event loop.
QString replaceUrlParams(const QString &url, const QString &itemCode, bool isPartner);

// Replaces the query by "param=" and the encrypted JSON object of its pairs, which is empty above 245 bytes.
QString encryptThirdSsoParam(const QString &url);
