#include "cloudapi/files/Machine.h"

#include "cloudapi/text/Bytes.h"
#include "cloudapi/text/Conversion.h"
#include "cloudapi/text/Encoding.h"
#include "globals/ClientVersion.h"

#include <PlatformOs/Folders.h>
#include <PlatformOs/Machine.h>
#include <PlatformOs/Processes.h>

#include <openssl/rand.h>

#include <cstdarg>
#include <cstdio>
#include <filesystem>

namespace qv {

std::string GetMacAddress()
{
    return "pc_" + os::machineIdentity();
}

std::string GetFileVersion(const std::string &path)
{
    // An update may have removed the file meanwhile.
    std::error_code missing;
    const std::string program = os::programFile();
    const bool isClient = path == program || std::filesystem::equivalent(path, program, missing);
    return isClient ? std::string(g_clientVersion) + ".0" : "0.0.0.0";
}

std::string NewUuid()
{
    std::string bytes(16, '\0');
    RAND_bytes(bytesOf(bytes), static_cast<int>(bytes.size()));
    bytes[6] = static_cast<char>((bytes[6] & 0x0F) | 0x40); // UUID version 4
    bytes[8] = static_cast<char>((bytes[8] & 0x3F) | 0x80);
    return HexLower(bytes);
}

bool IsNetworkConnected()
{
    return os::isNetworkConnected();
}

bool IsProcessRunning(const std::wstring &programName)
{
    return !os::processesOf(WideToUtf8(programName)).empty();
}

void DebugOutput(const char *format, ...)
{
    char text[4096];
    va_list values;
    va_start(values, format);
    std::vsnprintf(text, sizeof text, format, values);
    va_end(values);
    std::fputs(text, stderr);
}

} // namespace qv
