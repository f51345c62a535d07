#pragma once

#include <QUrl>

#include <string>
#include <string_view>

// The part of a response that a log line shows: the first 2 KB, and the length of a longer one.
inline std::string logExcerpt(std::string_view response)
{
    constexpr std::size_t longest = 2048;
    if (response.size() <= longest)
        return std::string(response);
    std::size_t end = longest;
    while (end > 0 && (response[end] & 0xC0) == 0x80) // inside a character of UTF-8
        --end;
    return std::string(response.substr(0, end)) + "... (" + std::to_string(response.size()) + " bytes)";
}

// A URL for the log, without its query and login, which may hold tokens. A page can have its query behind the fragment.
inline std::string withoutQuery(const QString &url)
{
    return QUrl(url.section('?', 0, 0)).toString(QUrl::RemoveUserInfo).toStdString();
}
