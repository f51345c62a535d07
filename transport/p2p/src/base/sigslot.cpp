#include "base/sigslot.h"

#include <algorithm>

namespace sigslot {

hasSlots::~hasSlots()
{
    for (const auto &sender : m_senders) {
        if (const auto alive = sender.lock())
            alive->slotDisconnect(this);
    }
}

void hasSlots::signalConnect(std::weak_ptr<_signalBase> sender)
{
    const std::lock_guard lock(m_lock);
    const auto isGone = [](const auto &each) { return each.expired(); };
    m_senders.erase(std::remove_if(m_senders.begin(), m_senders.end(), isGone), m_senders.end());
    m_senders.push_back(std::move(sender));
}

void hasSlots::signalDisconnect(const _signalBase *sender)
{
    const std::lock_guard lock(m_lock);
    const auto isSender = [&](const auto &each) { return each.lock().get() == sender; };
    m_senders.erase(std::remove_if(m_senders.begin(), m_senders.end(), isSender), m_senders.end());
}

} // namespace sigslot
