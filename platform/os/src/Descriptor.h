#pragma once

#include <unistd.h>

#include <utility>

namespace os {

// Owns a file descriptor and closes it.
class Descriptor
{
public:
    explicit Descriptor(int number = -1) : m_number(number) {}
    ~Descriptor() { close(); }
    Descriptor(Descriptor &&other) noexcept : m_number(other.release()) {}
    Descriptor &operator=(Descriptor &&other) noexcept
    {
        close();
        m_number = other.release();
        return *this;
    }

    explicit operator bool() const { return m_number >= 0; }
    int number() const { return m_number; }
    int release() { return std::exchange(m_number, -1); }

    // Some file systems report a failed write only on close.
    bool close() { return m_number < 0 || ::close(release()) == 0; }

private:
    int m_number;
};

} // namespace os
