#include "relay/SessionContext.h"

#include "common/Strings.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <cerrno>

namespace KESH {

SessionContext::SessionContext(std::uint32_t flags, const StreamCallbacks &callbacks)
    : m_flags(flags), m_callbacks(callbacks), m_wakeEvent(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
{
}

SessionContext::~SessionContext()
{
    if (canWake())
        close(m_wakeEvent);
}

bool SessionContext::isMessageStream() const
{
    return has(FLAG_WEBSOCKET) || has(FLAG_MESSAGE_STREAM) || has(FLAG_AP_MODE) ||
           (has(FLAG_OWN_DEVICE) && params()->streamname != "log");
}

std::shared_ptr<const ConnectParams> SessionContext::params() const
{
    const std::lock_guard lock(m_mutex);
    return m_params;
}

void SessionContext::changeParams(const std::function<void(ConnectParams &)> &change)
{
    const std::lock_guard lock(m_mutex);
    auto changed = std::make_shared<ConnectParams>(*m_params);
    change(*changed);
    m_params = std::move(changed);
}

std::string SessionContext::logPrefix() const
{
    const auto record = params();
    const void *address = this;
    if (has(FLAG_WEBSOCKET))
        return FormatText(" %s_%p:", record->streamname.c_str(), address);
    return FormatText(" %s_%d_%s_%p:", record->dstdeviceid.c_str(), record->channelno, record->streamname.c_str(),
                      address);
}

void SessionContext::stop()
{
    m_isStopping = true;
    wake();
}

void SessionContext::wake() const
{
    eventfd_write(m_wakeEvent, 1);
}

int SessionContext::wait(Millis timeout, int socket, short events) const
{
    pollfd descriptors[] = {{m_wakeEvent, POLLIN, 0}, {socket, events, 0}};
    if (poll(descriptors, 2, static_cast<int>(std::max(timeout, 0LL))) < 0)
        return errno == EINTR ? 0 : -1;
    if (descriptors[0].revents) {
        eventfd_t count;
        eventfd_read(m_wakeEvent, &count);
    }
    return descriptors[1].revents;
}

Json::Value SessionContext::identity() const
{
    const auto record = params();
    Json::Value json = JsonObject({{"channelno", record->channelno}});
    if (!record->dstdeviceid.empty())
        json["deviceid"] = record->dstdeviceid;
    else if (record->mode == 1 && !record->shareid.empty())
        json["deviceid"] = record->shareid;
    return json;
}

void SessionContext::DealWithCallback(TalkStatus status) const
{
    const StreamCallbacks::Set client = m_callbacks.get();
    if (!client.status)
        return;
    Json::Value json = identity();
    json["value"] = status;
    std::string text = JsonToText(json);
    SESSION_LOG(*this, "audiotalk status callback:%s\n", text.c_str());
    client.status(status, text.data(), client.user);
    SESSION_LOG(*this, " audio talk status %d...\n", status);
}

void SessionContext::DealWithTypeCallback(NotificationType type, int subtype, const Json::Value &data,
                                          const char *bytes) const
{
    SESSION_LOG(*this, "dealwith type callback:%x\n", type);
    Json::Value json = identity();
    if (!data.isNull())
        json["data"] = data;
    notify(type, subtype, json, bytes);
}

void SessionContext::DealwithCommonCallback(CommonMessageType type, const Json::Value &data,
                                            const Json::Value &data2) const
{
    const StreamCallbacks::Set client = m_callbacks.get();
    if (!client.common || isStopping())
        return;
    Json::Value json = identity();
    json["type"] = type;
    if (!data.isNull())
        json["data"] = data;
    if (!data2.isNull())
        json["data2"] = data2;
    std::string text = JsonToText(json);
    SESSION_LOG(*this, "common callback json is %s\n", text.c_str());
    client.common(text.data(), client.user);
}

bool SessionContext::notify(NotificationType type, int subtype, const Json::Value &json, const char *bytes) const
{
    const StreamCallbacks::Set client = m_callbacks.get();
    if (!client.typed)
        return false;
    std::string text = JsonToText(json);
    client.typed(type, subtype, text.data(), reinterpret_cast<unsigned char *>(const_cast<char *>(bytes)), client.user);
    return true;
}

void SessionContext::notifyProgress(NotificationType type, long long size, long long offset) const
{
    DealWithTypeCallback(type, 0, JsonToText(JsonObject({{"size", JsonInt64(size)}, {"offset", JsonInt64(offset)}})));
}

} // namespace KESH
