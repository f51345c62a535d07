#pragma once

#include <string>

// Signatures and ciphers for requests. Strings hold raw bytes; a failed decryption gives an empty string.
namespace testbed {

std::string hex(const std::string &bytes);
std::string fromHex(const std::string &text);
std::string toBase64(const std::string &bytes);
std::string fromBase64(const std::string &text);

std::string md5(const std::string &text);
std::string sha256(const std::string &text);
std::string hmacSha256(const std::string &key, const std::string &text);

// AES-128-CBC; the first 16 characters of the key and the IV are used.
std::string encryptAes(const std::string &text, const std::string &key, const std::string &start);
std::string decryptAes(const std::string &cipher, const std::string &key, const std::string &start);

// DES-ECB under a key of 8 characters.
std::string decryptDes(const std::string &cipher, const std::string &key);

// The files hold a private RSA key (PEM). Its public half is given as PEM has it, in one line without the marks.
std::string decryptRsa(const std::string &cipher, const std::string &keyFile);
std::string publicHalf(const std::string &keyFile);

std::string randomHex(int digits);

} // namespace testbed
