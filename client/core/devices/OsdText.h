#pragma once

#include <QString>

#include <string>

// The encoding in which cameras of the own families store their on-screen text: UTF-8.

inline std::string osdBytes(const QString &text)
{
    return text.toStdString();
}

inline QString osdText(const std::string &bytes)
{
    return QString::fromStdString(bytes);
}
