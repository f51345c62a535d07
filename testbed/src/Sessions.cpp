/*
 * Gives out random tokens, each with a user and an end time, and looks them up again.
 */
#include "Sessions.h"

#include "Crypto.h"

namespace testbed {

Sessions::Session Sessions::open(const std::string &user, std::int64_t playsFrom)
{
    return add({randomHex(32), user, now() + day, playsFrom});
}

Sessions::Session Sessions::openForAccount(const std::string &phone)
{
    return add({randomHex(32), phone, now() + accountLength});
}

Sessions::Session Sessions::add(const Session &session)
{
    return m_sessions[session.token] = session;
}

const Sessions::Session *Sessions::find(const std::string &token) const
{
    const auto found = m_sessions.find(token);
    // Expiry is judged at the lookup: a session whose end equals now() is already over. Its entry
    // stays until close().
    return found != m_sessions.end() && found->second.end > now() ? &found->second : nullptr;
}

void Sessions::close(const std::string &token)
{
    m_sessions.erase(token);
}

} // namespace testbed
