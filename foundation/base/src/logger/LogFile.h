#pragma once

#include <spdlog/spdlog.h>

#include <cstddef>
#include <memory>
#include <string>

struct LogFile
{
    std::string folder;
    std::string name;
    std::size_t maximumSize; // in bytes; a full file is rotated
    std::string pattern;     // spdlog's pattern for a line
};

// A logger that writes every line to the file at once; null when the file cannot be opened. The folder is created,
// and where it holds many logs the oldest are removed.
std::shared_ptr<spdlog::logger> openLogFile(const LogFile &file) noexcept;
