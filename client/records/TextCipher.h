#pragma once

#include <QString>

#include <string>

// Names, phone numbers and coordinates travel enciphered, each under a key of its own: a text of 16 digits and letters.

QString generateRandomKey16();

// AES-128-CBC in Base64, escaped for a form. Empty when the text or the key is.
QString aesCbcEncryptText(const std::string &text, const std::string &key16);

// The reverse, for a padded cipher text. Empty when it cannot be decrypted or the key has fewer than 16 bytes.
QString aesCbcDecryptText(const std::string &cipherText, const std::string &key16);
