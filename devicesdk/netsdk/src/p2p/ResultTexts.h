#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

namespace netsdk {

// The JSON strings that an application has asked the camera for, until it fetches them. When too many wait, all are
// dropped in favour of the new one. Thread-safe.
class ResultTexts
{
public:
    struct Result
    {
        std::string text;
        int count = 0;
    };

    void put(Result result);
    std::optional<Result> take(); // the oldest

private:
    std::mutex m_lock; // guards m_results
    std::deque<Result> m_results;
};

// Text as a JSON string, with its quotes.
std::string quoted(std::string_view text);

// The text of a field that is filled up with zeros.
template <std::size_t size>
std::string_view textOf(const char (&field)[size])
{
    const std::string_view text(field, size);
    return text.substr(0, text.find('\0'));
}

} // namespace netsdk
