#pragma once

#include <QByteArray>
#include <QString>

#include <algorithm>
#include <cstddef>

// The strings of the database's records are UTF-8 in arrays of a fixed width, with a zero at their end.

// A string that is too long keeps the beginning that fits; no character is cut.
template <std::size_t width>
void setText(char (&field)[width], const QByteArray &utf8)
{
    const auto isInsideCharacter = [&](int position) { return (utf8.constData()[position] & 0xC0) == 0x80; };
    int length = std::min(utf8.size(), static_cast<int>(width) - 1);
    while (length > 0 && isInsideCharacter(length))
        --length;
    std::fill(std::copy_n(utf8.constData(), length, field), field + width, '\0');
}

template <std::size_t width>
QString textOf(const char (&field)[width])
{
    return QString::fromUtf8(field, static_cast<int>(qstrnlen(field, width)));
}
