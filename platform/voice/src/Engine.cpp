/*
 * Answers each call with a fixed result, ignoring its arguments and keeping no state.
 */
#include <PlatformVoice/Engine.h>

namespace voice {

int login(const std::string &, const std::string &, const std::string &)
{
    return unavailable;
}

void logout() {}

bool isInCall()
{
    return false;
}

std::string logFile()
{
    return {};
}

int uploadFile(const std::string &)
{
    return unavailable;
}

} // namespace voice
