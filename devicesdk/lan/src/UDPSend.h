#pragma once

#include "Datagrams.h"
#include "UdpSocket.h"

#include <Eskett/Eskett.h>

#include <memory>
#include <mutex>

// What a handle stands for: the search for cameras with its thread, and the exchanges with one camera. Thread-safe.
class UDPSend : public std::enable_shared_from_this<UDPSend>
{
public:
    // Listens on new sockets. The thread keeps the object alive until stop().
    bool start();
    void stop();

    // Stops for good, whatever other threads are about to start or set.
    void end();

    void setListCallback(GetDeviceListCallBack function, void *user);
    void setNoticeCallback(GetDeviceInfoNotifyCallBack function, void *user);

    void SendDiscovery();

    // The camera's answer, or an empty string.
    static std::string QueryDeviceInfo(const std::string &address);

    // Returns an EskettResult. `kind` is UserCheckReply, with user name and password, or PasswordReply, with the old
    // and the new password. `keyText` is set after a success.
    int ExchangeUserRequest(const std::string &address, const LanDeviceParam &camera, ReplyKind kind,
                            const std::string &first, const std::string &second, std::string &keyText);

private:
    struct Listener;

    struct Reply
    {
        std::optional<int> kind; // none when the datagram makes no sense
        int result = ESKETT_OK;
        std::string keyText;
    };

    template <typename Function>
    struct Callback
    {
        Function function = nullptr;
        void *user = nullptr;
    };

    std::unique_lock<std::mutex> lockStarting();
    void endListener();
    void listen(Listener &listener);
    Reply HandleReply(const Datagram &datagram, const CipherPair &pair);

    std::mutex m_starting; // held by start() and stop(), except in callbacks of the listener's thread

    std::mutex m_lock; // guards the members below, and is never held during a callback
    bool m_hasEnded = false;
    std::shared_ptr<Listener> m_listener;
    std::vector<std::shared_ptr<Listener>> m_ended; // by their own callbacks, which may still run
    Callback<GetDeviceListCallBack> m_listCallback;
    Callback<GetDeviceInfoNotifyCallBack> m_noticeCallback;
    std::string m_keyText; // from the last successful user check
};
