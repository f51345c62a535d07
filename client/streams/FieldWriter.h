#pragma once

#include "streams/PlayerLog.h"

#include <string>

// Copies strings into the fixed-width fields of the stream buffer's records, and remembers whether all of them fitted.
class FieldWriter
{
public:
    explicit FieldWriter(const char *logName) : m_logName(logName) {}

    // A string that is too long leaves the field as it is. Only its name is logged: values may be secrets.
    template <std::size_t width>
    void set(const char *name, char (&field)[width], const std::string &value)
    {
        if (value.size() < width) {
            field[value.copy(field, width - 1)] = '\0';
            return;
        }
        PlayerLog::error(m_logName, "the value of field {} is longer than {} bytes", name, width - 1);
        m_isComplete = false;
    }

    bool isComplete() const { return m_isComplete; }

private:
    const char *const m_logName;
    bool m_isComplete = true;
};
