#pragma once

#include <memory>

namespace netsdk {

// Holds the text that an exported function returns: a thread_local object of that function.
class ResultText
{
public:
    explicit ResultText(int size) : size(size) {}

    // An empty text with room for `size` bytes.
    char *clear()
    {
        if (!m_text)
            m_text.reset(new char[size]);
        m_text[0] = '\0';
        return m_text.get();
    }

    const int size;

private:
    std::unique_ptr<char[]> m_text;
};

} // namespace netsdk
