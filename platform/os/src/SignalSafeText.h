#pragma once

#include <cstddef>
#include <cstdint>

namespace os {

// Joins short strings and numbers without allocating, for use in a signal handler. What doesn't fit is cut off.
class SignalSafeText
{
public:
    SignalSafeText &operator<<(const char *text)
    {
        while (*text)
            append(*text++);
        return *this;
    }

    SignalSafeText &operator<<(std::uint64_t number) { return add(number, 10, 1); }
    SignalSafeText &decimal(std::uint64_t number, int digits) { return add(number, 10, digits); }
    SignalSafeText &hexadecimal(std::uint64_t number) { return add(number, 16, 16); }

    const char *data() const { return m_text; }
    size_t size() const { return m_size; }

private:
    SignalSafeText &add(std::uint64_t number, unsigned base, int digits)
    {
        char reversed[20];
        int count = 0;
        for (; number != 0 || count < digits; number /= base)
            reversed[count++] = "0123456789abcdef"[number % base];
        while (count > 0)
            append(reversed[--count]);
        return *this;
    }

    void append(char character)
    {
        if (m_size + 1 < sizeof m_text)
            m_text[m_size++] = character;
    }

    char m_text[512] = {};
    size_t m_size = 0;
};

} // namespace os
