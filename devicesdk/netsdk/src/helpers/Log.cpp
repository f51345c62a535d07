#include "helpers/Log.h"

#include <cstdarg>
#include <cstdio>
#include <ctime>

namespace netsdk {

namespace {

// "Class::operation" from "int netsdk::Class::operation(int)".
std::string_view operationIn(std::string_view signature)
{
    signature = signature.substr(0, signature.find('('));
    signature.remove_prefix(signature.find_last_of(" *&") + 1);
    constexpr std::string_view scope = "netsdk::";
    if (signature.substr(0, scope.size()) == scope)
        signature.remove_prefix(scope.size());
    return signature;
}

} // namespace

void log_time_prefix()
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    std::printf("%d:%d:%d", local.tm_hour, local.tm_min, local.tm_sec);
}

void writeLog(std::string_view signature, int line, const char *format, ...)
{
    const std::string_view operation = operationIn(signature);
    std::va_list arguments;
    va_start(arguments, format);
    flockfile(stdout); // the parts of a line stay together
    log_time_prefix();
    std::printf("[%.*s][%d]:", int(operation.size()), operation.data(), line);
    std::vprintf(format, arguments);
    std::fputs("\r\n", stdout);
    funlockfile(stdout);
    va_end(arguments);
}

} // namespace netsdk
