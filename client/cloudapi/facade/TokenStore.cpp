#include "cloudapi/facade/TokenStore.h"

#include "cloudapi/text/Crypto.h"
#include "cloudapi/transport/NetworkLog.h"

#include <Deployment/Deployment.h>

#include <algorithm>
#include <initializer_list>
#include <map>
#include <mutex>
#include <set>
#include <utility>

namespace qv {

// Holds all strings by their kind and, where a kind has several, by a key.
class MgrPrivateInfo
{
public:
    enum Kind {
        TokenOfKey,
        NameOfDevice,
        ProductKeyOfDevice,
        SecretOfProductKey,
        ProductKey,
        Secret,
        Token,
        UserId,
        UserName,
        UserQrcode,
        VirtualToken,
        VirtualUserId,
        VirtualUserName
    };

    // Never destroyed: threads may use it while the process exits.
    static MgrPrivateInfo &instance()
    {
        static MgrPrivateInfo &store = *new MgrPrivateInfo;
        return store;
    }

    const char *text(Kind kind, const std::string &key = {}) const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        const auto found = m_texts.find({kind, key});
        return found == m_texts.end() ? "" : found->second;
    }

    void setText(Kind kind, const std::string &text, const std::string &key = {})
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_texts[{kind, key}] = m_pool.insert(text).first->c_str();
    }

    std::int64_t virtualDid() const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        return m_virtualDid;
    }

    void setVirtualDid(std::int64_t did)
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_virtualDid = did;
    }

private:
    MgrPrivateInfo()
    {
        for (const std::string group : {"services", "accounts", "start"}) {
            const std::string &key = deployment::text("productKeys." + group + ".key");
            const std::string &secret = deployment::text("productKeys." + group + ".secret");
            setText(SecretOfProductKey, secret, key);
            setText(ProductKey, key); // the last one stays
            setText(Secret, secret);
        }
    }

    mutable std::mutex m_mutex;   // guards all below
    std::set<std::string> m_pool; // every string ever stored, since callers keep pointers to them
    std::map<std::pair<Kind, std::string>, const char *> m_texts;
    std::int64_t m_virtualDid = 0;
};

namespace {

MgrPrivateInfo &store()
{
    return MgrPrivateInfo::instance();
}

// Logs `message` when a string is null.
bool areGiven(std::initializer_list<const char *> texts, const char *function, const char *message)
{
    if (std::find(texts.begin(), texts.end(), nullptr) == texts.end())
        return true;
    NetworkLog::error(function, message);
    return false;
}

std::string decrypted(const char *text)
{
    return *text ? DecryptWithBuiltinKey(text) : "";
}

} // namespace

void CacheToken(const char *key, const char *token)
{
    if (areGiven({key, token}, "qv::CacheToken", "error, aKey token is nullptr\n"))
        store().setText(MgrPrivateInfo::TokenOfKey, token, key);
}

const char *GetTokenByKey(const char *key)
{
    if (!areGiven({key}, "qv::GetTokenByKey", "error, aKey token is nullptr\n"))
        return nullptr;
    return store().text(MgrPrivateInfo::TokenOfKey, key);
}

void CacheDeviceName(const char *deviceId, const char *name)
{
    if (areGiven({deviceId, name}, "qv::MgrPrivateInfo::CacheDeviceName", "error, deviceId or devicename is null\n"))
        store().setText(MgrPrivateInfo::NameOfDevice, name, deviceId);
}

const char *GetDeviceNameByDeviceId(const char *deviceId)
{
    if (!areGiven({deviceId}, "qv::GetDeviceNameByDeviceId", "error, deviceId is null\n"))
        return nullptr;
    return store().text(MgrPrivateInfo::NameOfDevice, deviceId);
}

void CacheDeviceIdPk(const char *deviceId, const char *productKey)
{
    if (areGiven({deviceId, productKey}, "qv::CacheDeviceIdPk", "error, deviceId or produckKey is null\n"))
        store().setText(MgrPrivateInfo::ProductKeyOfDevice, productKey, deviceId);
}

const char *GetPkByDeviceId(const char *deviceId)
{
    if (!areGiven({deviceId}, "qv::GetPkByDeviceId", "error, deviceId is null\n"))
        return nullptr;
    return store().text(MgrPrivateInfo::ProductKeyOfDevice, deviceId);
}

const char *GetCurProductKey()
{
    return store().text(MgrPrivateInfo::ProductKey);
}

void SetCurProductKey(const char *productKey)
{
    store().setText(MgrPrivateInfo::ProductKey, productKey);
}

const char *GetCurSecret()
{
    return store().text(MgrPrivateInfo::Secret);
}

const char *GetSecretByProductKey(const char *productKey)
{
    if (!areGiven({productKey}, "qv::MgrPrivateInfo::GetSecretByProductKey", "error, aProductKey is null\n"))
        return nullptr;
    return store().text(MgrPrivateInfo::SecretOfProductKey, productKey);
}

const char *GetCurToken()
{
    return store().text(MgrPrivateInfo::Token);
}

void SetCurToken(const char *token)
{
    if (areGiven({token}, "qv::SetCurToken", "error, aToken is null\n"))
        store().setText(MgrPrivateInfo::Token, token);
}

const char *GetCurUserId()
{
    return store().text(MgrPrivateInfo::UserId);
}

void SetCurUserId(const char *userId)
{
    store().setText(MgrPrivateInfo::UserId, userId);
}

const char *GetCurUserName()
{
    return store().text(MgrPrivateInfo::UserName);
}

void SetCurUserName(const char *userName)
{
    store().setText(MgrPrivateInfo::UserName, userName);
}

const char *GetCurUserQrcode()
{
    return store().text(MgrPrivateInfo::UserQrcode);
}

void SetCurUserQrcode(const char *code)
{
    store().setText(MgrPrivateInfo::UserQrcode, code);
}

const char *GetCurVirtualToken()
{
    return store().text(MgrPrivateInfo::VirtualToken);
}

void SetCurVirtualToken(const char *token)
{
    if (areGiven({token}, "qv::SetCurVirtualToken", "error, aVirtualToken is null\n"))
        store().setText(MgrPrivateInfo::VirtualToken, token);
}

const char *GetCurVirtualUserId()
{
    return store().text(MgrPrivateInfo::VirtualUserId);
}

void SetCurVirtualUserId(const char *userId)
{
    store().setText(MgrPrivateInfo::VirtualUserId, userId);
}

const char *GetCurVirtualUserName()
{
    return store().text(MgrPrivateInfo::VirtualUserName);
}

void SetCurVirtualUserName(const char *userName)
{
    store().setText(MgrPrivateInfo::VirtualUserName, userName);
}

std::int64_t GetCurVirtualDid()
{
    return store().virtualDid();
}

void SetCurVirtualDid(std::int64_t did)
{
    store().setVirtualDid(did);
}

std::string GetDecryptedProductKey()
{
    return decrypted(GetCurProductKey());
}

std::string GetDecryptedSecret()
{
    return decrypted(GetCurSecret());
}

std::string GetDecryptedToken()
{
    return decrypted(GetCurToken());
}

std::string GetProductSecret(const std::string &productKey)
{
    return decrypted(GetSecretByProductKey(EncryptWithBuiltinKey(productKey).c_str()));
}

} // namespace qv
