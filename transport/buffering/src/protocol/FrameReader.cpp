#include "protocol/FrameReader.h"

#include "common/Strings.h"
#include "protocol/Framing.h"

namespace KESH {

FrameReader::FrameReader(std::size_t headLength)
    : m_headLength(headLength), m_buffer(headLength, '\0'), m_expected(headLength)
{
}

FrameReader::Result FrameReader::commit(std::size_t count)
{
    m_received += count;
    if (m_received < m_expected)
        return NeedMore;
    m_received = 0;
    if (m_isInBody) {
        m_isInBody = false;
        m_expected = m_headLength;
        return FrameComplete;
    }
    m_announced = ReadBigEndian(m_buffer, 0, m_headLength);
    if (m_announced > largestReceivedBody)
        return FrameTooLong;
    if (m_announced > m_buffer.size())
        m_buffer.resize(m_announced);
    if (m_announced > 0) {
        m_isInBody = true;
        m_expected = m_announced;
    }
    return NeedMore;
}

} // namespace KESH
