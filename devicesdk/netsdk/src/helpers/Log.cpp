#include "helpers/Log.h"

#include <Onnery/Trace.h>

#include <cstdarg>
#include <cstdio>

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

void writeLog(std::string_view signature, int line, const char *format, ...)
{
    char text[1024];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    const std::string_view operation = operationIn(signature);
    WJ2Trace("[%.*s][%d]:%s", int(operation.size()), operation.data(), line, text);
}

} // namespace netsdk
