#pragma once

#include <string>

// Enciphers `data` for the owner of an RSA key (PKCS #1 v1.5) and gives the cipher in Base64; empty when the key can't
// be read or the data is too long for it. The key is a PEM text, or the Base64 of a
// SubjectPublicKeyInfo in one line.
//
// The services encrypt parts of their responses with a key that the client generates for each request. It is sent like
// this:
//
//     const std::string key = generateRandomKey16().toStdString();
//     RsaEncryptByPublicKey(key, publicKey); // the request's security key
std::string RsaEncryptByPublicKey(const std::string &data, const std::string &publicKeyText);
