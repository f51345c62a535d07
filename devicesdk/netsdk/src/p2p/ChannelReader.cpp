#include "p2p/ChannelReader.h"

#include <udt_trans/Peers.h>

#include <algorithm>

namespace netsdk {

bool ChannelReader::start(int session, int channel, std::function<void()> work)
{
    std::lock_guard owner(m_owners);
    if (m_thread.isActive() && channel == m_channel)
        return true;
    m_thread.stop();
    if (UDTT_Session_Channel_ON(session, channel) != 0)
        return false;
    m_session = session;
    m_channel = channel;
    return m_thread.start(std::move(work), [=] { UDTT_Session_Channel_OFF(session, channel); });
}

bool ChannelReader::stop()
{
    std::lock_guard owner(m_owners);
    return m_thread.stop();
}

bool ChannelReader::read(void *destination, std::size_t length)
{
    constexpr std::size_t most = 1024 * 1024; // at once
    auto *bytes = static_cast<char *>(destination);
    while (length > 0 && m_thread.isRunning()) {
        const int count = UDTT_Session_ReadData(m_session, bytes, int(std::min(length, most)), m_channel);
        if (count < 0)
            return false;
        if (count == 0)
            sleep_ms(1);
        bytes += count;
        length -= std::size_t(count);
    }
    return length == 0;
}

} // namespace netsdk
