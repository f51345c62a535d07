#pragma once

#include <string>

// The character at index i stands for the six bits of i.
inline const std::string g_base64Chars = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
