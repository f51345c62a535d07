#pragma once

#include <cstdint>
#include <string>

// The credentials and identity strings of this process; thread-safe. A returned string stays valid until the process
// ends. An unknown value is an empty string; a null key returns null. "Encrypted" means by qv::EncryptWithBuiltinKey().
namespace qv {

// Tokens by any key; the sign-in uses the product keys of the virtual users.
void CacheToken(const char *key, const char *token);
const char *GetTokenByKey(const char *key);

void CacheDeviceName(const char *deviceId, const char *name);
const char *GetDeviceNameByDeviceId(const char *deviceId);

void CacheDeviceIdPk(const char *deviceId, const char *productKey);
const char *GetPkByDeviceId(const char *deviceId);

// The product key and secret of this client, both encrypted. Initially the start-up keys.
const char *GetCurProductKey();
void SetCurProductKey(const char *productKey);
const char *GetCurSecret();
const char *GetSecretByProductKey(const char *productKey);

// The signed-in user. The token is encrypted.
const char *GetCurToken();
void SetCurToken(const char *token);
const char *GetCurUserId();
void SetCurUserId(const char *userId);
const char *GetCurUserName();
void SetCurUserName(const char *userName);
const char *GetCurUserQrcode();
void SetCurUserQrcode(const char *code);

// The first virtual user of this account: the one under which the device services know the cameras.
const char *GetCurVirtualToken();
void SetCurVirtualToken(const char *token);
const char *GetCurVirtualUserId();
void SetCurVirtualUserId(const char *userId);
const char *GetCurVirtualUserName();
void SetCurVirtualUserName(const char *userName);
std::int64_t GetCurVirtualDid();
void SetCurVirtualDid(std::int64_t did);

// In plain form.
std::string GetDecryptedProductKey();
std::string GetDecryptedSecret();
std::string GetDecryptedToken();
std::string GetProductSecret(const std::string &productKey);

} // namespace qv
