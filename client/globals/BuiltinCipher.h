#pragma once

#include <Deployment/Deployment.h>

#include <string>

// Key and initialisation vector of AES-128 in CBC mode, 16 characters each, whose bytes are used as they are. With them
// the client encrypts what it stores, and reads the encrypted values of the deployment. Keep them out of every log.
inline const std::string &g_builtinAesKey()
{
    return deployment::text("ciphers.aesKey");
}

inline const std::string &g_builtinAesIv()
{
    return deployment::text("ciphers.aesIv");
}
