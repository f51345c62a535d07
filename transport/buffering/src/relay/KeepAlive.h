#pragma once

#include "common/Clock.h"

namespace KESH {

// Decides when a relay connection needs a ping and when it is dead.
class KeepAlive
{
public:
    enum Verdict {
        Alive,
        SendPing,
        AwaitPong, // the pong is overdue but frames still arrive: send nothing else
        Dead,
    };

    static constexpr Millis pingInterval = 20000;
    static constexpr Millis longestSilence = 15000;

    explicit KeepAlive(Millis now = 0) : m_reference(now), m_lastReceive(now) {}

    void frameReceived(Millis now) { m_lastReceive = now; }
    void pingOrPongReceived(Millis now)
    {
        m_reference = now;
        m_isPingOutstanding = false;
    }

    // After SendPing the ping counts as sent.
    Verdict check(Millis now)
    {
        if (now - m_reference <= pingInterval)
            return Alive;
        if (m_isPingOutstanding)
            return now - m_lastReceive > longestSilence ? Dead : AwaitPong;
        m_isPingOutstanding = true;
        m_reference = now;
        return SendPing;
    }

private:
    Millis m_reference;
    Millis m_lastReceive;
    bool m_isPingOutstanding = false;
};

} // namespace KESH
