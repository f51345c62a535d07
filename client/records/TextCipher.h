#pragma once

#include <QString>

#include <string>

// Names, phone numbers and coordinates travel enciphered, each under a key of its own: a text of 16 digits and letters.

QString generateRandomKey16();

// AES-128-CBC in Base64, escaped for a form. Empty when the text or the key is.
QString aesCbcEncryptText(const std::string &text, const std::string &key16);
