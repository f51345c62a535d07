#pragma once

#include "Datagrams.h"

#include <Eskett/Eskett.h>

#include <cstddef>

// The text of a field that need not end with a zero.
template <std::size_t size>
std::string textOf(const char (&field)[size])
{
    return std::string(field, size).c_str();
}

// Checks a login (UserCheckReply, user name and password) or changes a password (PasswordReply, old and new).
std::string BuildUserRequest(ReplyKind kind, const LanDeviceParam &camera, const std::string &first,
                             const std::string &second);

// 16 bytes that mix the texts of the record.
std::string DeriveDeviceKey(const LanDeviceParam &camera);

// `text` XORed with the repeated key; empty for an empty key.
std::string XorWithKey(const std::string &key, std::string text);

// What enciphers these requests and their replies.
CipherPair cipherOf(const LanDeviceParam &camera);
