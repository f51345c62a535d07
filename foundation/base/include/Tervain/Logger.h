#pragma once

#include <Tervain/Export.h>

#include <spdlog/spdlog.h>

#include <memory>
#include <string>

// The program's logger. The returned pointer is never null, but the shared_ptr is empty until BramwickInitialize has
// succeeded. A library that links Bramwick gets the page bridge's logger instead, which opens its own file on first
// use.
TERVAIN_API std::shared_ptr<spdlog::logger> *GetLogInstance();

// Sets the level in spdlog's numbering: 2 information, 3 warning, 4 error.
TERVAIN_API void SetLogLevel(int level);

// Opens the program's log file; called once, early in the main routine. An empty name means the program's own.
TERVAIN_API void BramwickInitialize(std::string logName);

// How the whole system writes its log lines: " <module> <function> <text>". Before the logger is set up they vanish.
// `text` is a format string: pass outside input as arguments. The logger masks secrets that it can recognise by their
// name ("token=...", see <Secrets/Mask.h>); never log a secret without its name.
namespace Log {

// Not a template: instantiating spdlog's own takes seconds in each file that logs.
TERVAIN_API void writeLine(spdlog::level::level_enum level, const char *module, const char *function,
                           fmt::string_view text, fmt::format_args values);

template <typename... Args>
void write(spdlog::level::level_enum level, const char *module, const char *function, fmt::string_view text,
           const Args &...args)
{
    writeLine(level, module, function, text, fmt::make_format_args(args...));
}

template <typename... Args>
void info(const char *function, fmt::string_view text, const Args &...args)
{
    write(spdlog::level::info, "PlaceHolder", function, text, args...);
}

template <typename... Args>
void warn(const char *function, fmt::string_view text, const Args &...args)
{
    write(spdlog::level::warn, "PlaceHolder", function, text, args...);
}

template <typename... Args>
void error(const char *function, fmt::string_view text, const Args &...args)
{
    write(spdlog::level::err, "PlaceHolder", function, text, args...);
}

} // namespace Log
