#include <Eskett/Eskett.h>

#include "UDPSend.h"

#include <openssl/crypto.h>

#include <cstring>
#include <exception>
#include <map>

namespace {

// The handles that are not destroyed yet.
class HandleTable
{
public:
    // Never destroyed, since other threads may still call the library while the process exits.
    static HandleTable &instance()
    {
        static HandleTable &table = *new HandleTable;
        return table;
    }

    void *add(std::shared_ptr<UDPSend> sender)
    {
        void *const handle = sender.get();
        const std::lock_guard lock(m_lock);
        m_senders[handle] = std::move(sender);
        return handle;
    }

    // Null for an unknown handle.
    std::shared_ptr<UDPSend> find(const void *handle)
    {
        const std::lock_guard lock(m_lock);
        const auto found = m_senders.find(handle);
        return found != m_senders.end() ? found->second : nullptr;
    }

    std::shared_ptr<UDPSend> remove(const void *handle)
    {
        const std::lock_guard lock(m_lock);
        const auto entry = m_senders.extract(handle);
        return entry ? entry.mapped() : nullptr;
    }

    void endAll()
    {
        std::unique_lock lock(m_lock);
        const auto senders = m_senders;
        lock.unlock();
        for (const auto &entry : senders)
            entry.second->end();
    }

private:
    std::mutex m_lock; // guards m_senders
    std::map<const void *, std::shared_ptr<UDPSend>> m_senders;
};

// Stops what still runs when the process exits. OpenSSL, which it uses, is initialised first and so cleaned up later.
struct EndOfProcess
{
    EndOfProcess() { OPENSSL_init_crypto(OPENSSL_INIT_LOAD_CRYPTO_STRINGS, nullptr); }
    ~EndOfProcess() { HandleTable::instance().endAll(); }
};

// Calls `operation` for a known handle. Returns `failure` for any other, and when memory or threads run out.
template <typename Result, typename Operation>
Result withHandle(const void *handle, Result failure, Operation operation)
{
    try {
        const std::shared_ptr<UDPSend> sender = HandleTable::instance().find(handle);
        return sender ? operation(*sender) : failure;
    } catch (const std::exception &) {
        return failure;
    }
}

template <typename Operation>
void withHandle(const void *handle, Operation operation)
{
    withHandle(handle, 0, [&](UDPSend &sender) {
        operation(sender);
        return 0;
    });
}

std::string textOrEmpty(const char *text)
{
    return text ? text : "";
}

void copyIfItFits(const std::string &text, char *out, int size)
{
    if (out && size > 0 && text.size() < static_cast<std::size_t>(size))
        std::memcpy(out, text.c_str(), text.size() + 1);
}

int exchange(void *handle, const char *address, ReplyKind kind, const char *first, const char *second,
             const LanDeviceParam *camera, char *out, int outSize)
{
    const std::shared_ptr<UDPSend> sender = HandleTable::instance().find(handle);
    if (!sender || !camera)
        return ESKETT_REFUSED;
    try {
        std::string keyText;
        const int result = sender->ExchangeUserRequest(textOrEmpty(address), *camera, kind, textOrEmpty(first),
                                                       textOrEmpty(second), keyText);
        if (result == ESKETT_OK)
            copyIfItFits(keyText, out, outSize);
        return result;
    } catch (const std::exception &) {
        return kind == UserCheckReply ? ESKETT_NO_MEMORY : ESKETT_REFUSED;
    }
}

} // namespace

void *createUdpSendHanle()
try {
    static const EndOfProcess end;
    return HandleTable::instance().add(std::make_shared<UDPSend>());
} catch (const std::exception &) {
    return nullptr;
}

void destoryUdpSocket(void *handle)
{
    if (const auto sender = HandleTable::instance().remove(handle))
        sender->end();
}

int startUdpSendProcess(void *handle)
{
    return withHandle(handle, -1, [](UDPSend &sender) { return sender.start() ? 0 : -1; });
}

void stopUdpSendProcess(void *handle)
{
    withHandle(handle, [](UDPSend &sender) { sender.stop(); });
}

void setGetDeviceListCallBack(void *handle, GetDeviceListCallBack callback, void *user)
{
    withHandle(handle, [&](UDPSend &sender) { sender.setListCallback(callback, user); });
}

void setGetDeviceInfoNotifyCallBack(void *handle, GetDeviceInfoNotifyCallBack callback, void *user)
{
    withHandle(handle, [&](UDPSend &sender) { sender.setNoticeCallback(callback, user); });
}

void getDeviceListByBroadcast(void *handle)
{
    withHandle(handle, [](UDPSend &sender) { sender.SendDiscovery(); });
}

void getDeviceInfoByUnicast(void *handle, const char *address, char *out, int outSize)
{
    withHandle(handle, [&](UDPSend &sender) {
        const std::string text = sender.QueryDeviceInfo(textOrEmpty(address));
        if (!text.empty())
            copyIfItFits(text, out, outSize);
    });
}

int checkingUserInfo(void *handle, const char *address, const char *userName, const char *password,
                     const LanDeviceParam *camera, char *out, int outSize)
{
    return exchange(handle, address, UserCheckReply, userName, password, camera, out, outSize);
}

int changePassWord(void *handle, const char *address, const char *oldPassword, const char *newPassword,
                   const LanDeviceParam *camera, char *out, int outSize)
{
    return exchange(handle, address, PasswordReply, oldPassword, newPassword, camera, out, outSize);
}
