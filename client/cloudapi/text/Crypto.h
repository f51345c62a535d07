#pragma once

#include <string>

// Digests and ciphers that the cloud services expect. All texts hold bytes. What can't be enciphered or deciphered
// gives an empty text and a line in the log.
namespace qv {

std::string Md5Hex(const std::string &text); // 32 digits in lower case

// 32 bytes.
std::string Sha256(const std::string &text);
std::string HmacSha256(const std::string &key, const std::string &message);

// AES-128. Of a key or initialisation vector the first 16 bytes count; zeros fill up a shorter one.
std::string Aes128EcbEncrypt(const std::string &text, const std::string &key);
std::string Aes128EcbDecrypt(const std::string &cipher, const std::string &key);
std::string Aes128CbcEncrypt(const std::string &text, const std::string &key, const std::string &iv);
std::string Aes128CbcDecrypt(const std::string &cipher, const std::string &key, const std::string &iv);
std::string Base64Aes128CbcDecrypt(const std::string &base64, const std::string &key, const std::string &iv);

// Under the deployment's own key, for what the client keeps enciphered.
std::string Aes128CbcEncrypt(const std::string &text);
std::string EncryptWithBuiltinKey(const std::string &text); // as Base64
std::string DecryptWithBuiltinKey(const std::string &base64);

// DES-ECB under the deployment's key for the device service, in lower-case hexadecimal digits.
std::string DesEcbHex(const std::string &text);

std::string KeyText16(const std::string &key); // its first 16 characters

} // namespace qv
