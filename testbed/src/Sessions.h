#pragma once

#include "Clock.h"

#include <map>
#include <string>

namespace testbed {

// The sessions and their tokens.
class Sessions
{
public:
    static constexpr std::int64_t day = 24 * 60 * 60 * 1000;

    struct Session
    {
        std::string token;
        std::string user;
        std::int64_t end = 0;       // as now()
        std::int64_t playsFrom = 0; // the relay streams the recording of that time to this session; 0 for live video
    };

    // For a day.
    Session open(const std::string &user, std::int64_t playsFrom = 0);

    // After a sign-in or a renewal.
    Session openForAccount(const std::string &phone);
    std::int64_t accountLength = day;

    // Null for a token that was never given out, has expired or was closed.
    const Session *find(const std::string &token) const;

    void close(const std::string &token);

private:
    Session add(const Session &session);

    std::map<std::string, Session> m_sessions; // by token
};

} // namespace testbed
