/*
 * Receives into one buffer and hands on the complete messages in it. run() alternates between
 * receive() and handOn(), which keeps the length of a message still incomplete, so that its header
 * is read just once. Bodies are views into the buffer and valid only during the callback.
 */
#include "sockets/MessageReader.h"

#include <algorithm>
#include <cstring>

namespace netsdk {

MessageReader::MessageReader(std::size_t headerSize, std::size_t longestBody, ReadHeader readHeader, ReadBody readBody)
    : m_headerSize(headerSize)
    , m_longestBody(longestBody)
    , m_readHeader(std::move(readHeader))
    , m_readBody(std::move(readBody))
    , m_capacity(headerSize + longestBody)
    , m_buffer(new char[m_capacity])
{
}

MessageReader::End MessageReader::run(Connection &connection, const std::atomic<bool> &isRunning)
{
    while (isRunning) {
        moveToStart();
        const long received = connection.receive(m_buffer.get() + m_end, m_capacity - m_end);
        if (received <= 0)
            return isRunning ? End::Connection : End::Stopped;
        m_end += std::size_t(received);
        if (!handOn())
            return End::Stream;
    }
    return End::Stopped;
}

void MessageReader::moveToStart()
{
    // With a header of 16 and bodies up to 100, the capacity is 116. A body of 40 whose header
    // starts at 70 would end at 126, so the message moves to the front.
    if (m_start + m_headerSize + m_bodyLength.value_or(0) <= m_capacity)
        return;
    std::memmove(m_buffer.get(), m_buffer.get() + m_start, m_end - m_start);
    m_end -= m_start;
    m_start = 0;
}

bool MessageReader::handOn()
{
    for (;;) {
        const std::size_t passedOver = std::min(m_passedOver, m_end - m_start);
        m_passedOver -= passedOver;
        m_start += passedOver;
        if (m_end - m_start < m_headerSize)
            break;

        const char *header = m_buffer.get() + m_start;
        if (!m_bodyLength) {
            const std::optional<std::int64_t> length = m_readHeader(header);
            if (!length)
                return false;
            // Only the header is dropped here; the count makes later rounds discard the body as it
            // arrives, even over several receives.
            if (*length <= 0 || std::uint64_t(*length) > m_longestBody) {
                m_start += m_headerSize;
                m_passedOver = std::size_t(std::max<std::int64_t>(*length, 0));
                continue;
            }
            m_bodyLength = std::size_t(*length);
        }
        if (m_end - m_start < m_headerSize + *m_bodyLength)
            break;
        // The bytes stay in place until the next receive, so header and body remain readable after
        // the start has moved.
        m_start += m_headerSize + *m_bodyLength;
        const std::string_view body(header + m_headerSize, *m_bodyLength);
        m_bodyLength.reset();
        if (!m_readBody(header, body))
            return false;
    }
    if (m_start == m_end)
        m_start = m_end = 0;
    return true;
}

} // namespace netsdk
