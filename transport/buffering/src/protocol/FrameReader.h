#pragma once

#include <string>
#include <string_view>

namespace KESH {

// Reassembles the frames of one relay connection. The caller reads at most missing() bytes into place() and calls
// commit(), so a read never passes the end of a frame.
class FrameReader
{
public:
    enum Result { NeedMore, FrameComplete, FrameTooLong };

    explicit FrameReader(std::size_t headLength);

    char *place() { return m_buffer.data() + m_received; }
    std::size_t missing() const { return m_expected - m_received; }
    // After FrameTooLong the stream is out of step for good.
    Result commit(std::size_t count);

    // Valid after FrameComplete, until the next read.
    std::string_view body() const { return {m_buffer.data(), m_announced}; }
    std::size_t announcedLength() const { return m_announced; }
    bool isInBody() const { return m_isInBody; }

private:
    const std::size_t m_headLength;
    std::string m_buffer;
    std::size_t m_expected;
    std::size_t m_received = 0;
    std::size_t m_announced = 0;
    bool m_isInBody = false;
};

} // namespace KESH
