#pragma once

#include <QString>

// The levels of config/log_config.json, from 0 (trace) to 6 (off).
struct LogLevels
{
    // The first member that is missing or not an integer ends the reading; the rest keep their defaults.
    static LogLevels read(const QString &fileName);

    int PlayerLevel = 0;
    int TcpBufferLevel = 0;
    int DorvikClientLevel = 2;
};
