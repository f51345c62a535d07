#pragma once

#include <string>

// Digests and ciphers that the cloud services expect. All strings hold raw bytes. A failure returns an empty string and
// is logged.
namespace qv {

std::string Md5Hex(const std::string &text); // 32 digits in lower case

// 32 bytes.
std::string Sha256(const std::string &text);
std::string HmacSha256(const std::string &key, const std::string &message);

// AES-128. The first 16 bytes of a key or initialisation vector are used; a shorter one is padded with zeros.
std::string Aes128EcbEncrypt(const std::string &text, const std::string &key);
std::string Aes128EcbDecrypt(const std::string &cipher, const std::string &key);
std::string Aes128CbcEncrypt(const std::string &text, const std::string &key, const std::string &iv);
std::string Aes128CbcDecrypt(const std::string &cipher, const std::string &key, const std::string &iv);
std::string Base64Aes128CbcDecrypt(const std::string &base64, const std::string &key, const std::string &iv);

// With the deployment's key, for values that the client stores encrypted.
std::string Aes128CbcEncrypt(const std::string &text);
std::string EncryptWithBuiltinKey(const std::string &text); // as Base64
std::string DecryptWithBuiltinKey(const std::string &base64);

// DES-ECB under the deployment's key for the device service, in lower-case hexadecimal digits.
std::string DesEcbHex(const std::string &text);

std::string KeyText16(const std::string &key); // its first 16 characters

} // namespace qv
