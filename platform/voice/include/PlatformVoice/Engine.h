#pragma once

#include <PlatformVoice/Export.h>

#include <string>

// The voice engine for cloud broadcasts. There is none for this system, so sign-ins and uploads fail and no call is
// ever open. Results are 0 for success. Any thread may call these functions.
namespace voice {

constexpr int unavailable = -1;

PLATFORMVOICE_API int login(const std::string &appKey, const std::string &appSecret, const std::string &account);
PLATFORMVOICE_API void logout();
PLATFORMVOICE_API bool isInCall();
PLATFORMVOICE_API std::string logFile();
PLATFORMVOICE_API int uploadFile(const std::string &path);

} // namespace voice
