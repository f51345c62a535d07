#include "common/CInfoReport.h"

#include "common/Clock.h"
#include "common/Json.h"
#include "common/Log.h"
#include "common/Strings.h"

#include <algorithm>

namespace KESH {

CInfoReport &CInfoReport::GetInstance()
{
    static auto *instance = new CInfoReport;
    return *instance;
}

std::list<CInfoReport::Receiver>::iterator CInfoReport::find(const void *stream)
{
    return std::find_if(m_receivers.begin(), m_receivers.end(),
                        [stream](const Receiver &receiver) { return receiver.stream == stream; });
}

CInfoReport::Receiver &CInfoReport::moveToFront(const void *stream)
{
    const auto found = find(stream);
    if (found == m_receivers.end())
        m_receivers.push_front({stream});
    else
        m_receivers.splice(m_receivers.begin(), m_receivers, found);
    return m_receivers.front();
}

void CInfoReport::SetTypeCallback(const void *stream, PlayerTypeCallback callback)
{
    if (!callback)
        return;
    const std::lock_guard lock(m_mutex);
    Receiver &receiver = moveToFront(stream);
    if (receiver.callback != callback)
        CORVANE_LOG("Set callback:%p\n", reinterpret_cast<void *>(callback));
    receiver.callback = callback;
}

void CInfoReport::SetCbUserData(const void *stream, void *user)
{
    const std::lock_guard lock(m_mutex);
    moveToFront(stream).user = user;
}

void CInfoReport::RemoveStream(const void *stream)
{
    std::unique_lock lock(m_mutex);
    const auto receiver = find(stream);
    if (receiver == m_receivers.end())
        return;
    receiver->stream = nullptr;
    receiver->callback = nullptr;
    m_callEnded.wait(lock, [&] { return receiver->runningCalls == 0; });
    m_receivers.erase(receiver);
}

void CInfoReport::SetReqIdPrefix(const std::string &text)
{
    constexpr std::size_t length = 12;
    const std::lock_guard lock(m_mutex);
    if (text.size() > length)
        m_prefix = text.substr(text.size() - length);
}

std::string CInfoReport::MakeReqId()
{
    const std::lock_guard lock(m_mutex);
    m_counter = m_counter % 9999 + 1;
    return FormatText("%s%lld%04d", m_prefix.c_str(), GetCurrentTimeMs(), m_counter);
}

int CInfoReport::ReportStatisitcs(const Json::Value &data, const std::string &requestId, int level)
{
    std::unique_lock lock(m_mutex);
    const auto receiver =
        std::find_if(m_receivers.begin(), m_receivers.end(), [](const Receiver &each) { return each.callback; });
    if (receiver == m_receivers.end()) {
        CORVANE_LOG("m_pfncbtype is not set\n");
        return -1;
    }
    const Receiver target = *receiver;
    ++receiver->runningCalls;
    lock.unlock();

    const std::string id = requestId.empty() ? MakeReqId() : requestId;
    std::string text = JsonToText(JsonObject({{"reqid", id}, {"level", level}, {"data", data}}));
    CORVANE_LOG("reqid:%s, report info:%s\n", id.c_str(), text.c_str());
    target.callback(NOTIFY_STATISTICS, 2, text.data(), nullptr, target.user);

    lock.lock();
    --receiver->runningCalls;
    m_callEnded.notify_all();
    return 0;
}

} // namespace KESH
