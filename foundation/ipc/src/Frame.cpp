#include "Frame.h"

#include <Tervain/Logger.h>

#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>
#include <charconv>
#include <cstdlib>

namespace IPC {

namespace {

const QByteArray startMarker = "dorvik_start";
const QByteArray endMarker = "dorvik_end";
constexpr int lengthDigits = 8;
constexpr int indexDigits = 4;
const int headerSize = startMarker.size() + lengthDigits;
const int shortestBody = indexDigits + endMarker.size();

// Writes a number with this many digits; a longer one keeps its last digits.
void writeDigits(char *first, int count, int number)
{
    for (char *digit = first + count; digit != first; number /= 10)
        *--digit = static_cast<char>('0' + std::abs(number % 10));
}

} // namespace

QByteArray frameOf(const QByteArray &message, int clientIndex)
{
    char digits[lengthDigits + indexDigits];
    writeDigits(digits, lengthDigits, shortestBody + message.size());
    writeDigits(digits + lengthDigits, indexDigits, clientIndex);
    QByteArray frame;
    frame.reserve(headerSize + shortestBody + message.size());
    return frame.append(startMarker).append(digits, sizeof digits).append(message).append(endMarker);
}

void FrameReader::append(const QByteArray &bytes)
{
    if (m_start == m_bytes.size())
        m_bytes.clear(); // frees the memory of a large message
    else
        m_bytes.remove(0, m_start);
    m_start = 0;
    m_bytes += bytes;
}

bool FrameReader::next(QByteArray &message)
{
    while (findStart()) {
        if (isWhole(m_start)) {
            message = messageOf(m_start);
            m_start = endOfFrame(m_start);
            m_isSkipping = false;
            return true;
        }
        if (mayBecomeWhole(m_start))
            return false;
        skipTo(m_start + 1);
    }
    return false;
}

bool FrameReader::findStart()
{
    const int found = m_bytes.indexOf(startMarker, m_start);
    const int possibleBeginning = m_bytes.size() - startMarker.size() + 1;
    skipTo(found >= 0 ? found : std::max(m_start, possibleBeginning));
    return found >= 0;
}

void FrameReader::skipTo(int position)
{
    if (position > m_start && !m_isSkipping) {
        m_isSkipping = true;
        Log::info("IPC::FrameReader::skipTo", "skips bytes that are no message");
    }
    m_start = position;
}

// The end of the frame according to its length field; 0 while that is incomplete or invalid.
int FrameReader::endOfFrame(int start) const
{
    if (m_bytes.size() < start + headerSize)
        return 0;
    const char *first = m_bytes.constData() + start + startMarker.size();
    const char *last = first + lengthDigits;
    unsigned length = 0;
    const bool isNumber = std::from_chars(first, last, length).ptr == last;
    return isNumber && static_cast<int>(length) >= shortestBody ? start + headerSize + static_cast<int>(length) : 0;
}

bool FrameReader::isWhole(int start) const
{
    const int end = endOfFrame(start);
    return end > 0 && end <= m_bytes.size() &&
           std::equal(endMarker.begin(), endMarker.end(), m_bytes.begin() + end - endMarker.size());
}

bool FrameReader::mayBecomeWhole(int start) const
{
    if (m_bytes.size() < start + headerSize)
        return true;
    return endOfFrame(start) > m_bytes.size() && !endsWithMessage(start + 1);
}

// A frame with too large a length would swallow the following messages. Quotes inside a JSON string are escaped, so no
// message can contain another complete frame: if one ends the buffer, the outer length was wrong.
bool FrameReader::endsWithMessage(int after) const
{
    if (!m_bytes.endsWith(endMarker))
        return false;
    const int start = m_bytes.lastIndexOf(startMarker);
    return start >= after && isWhole(start) && !QJsonDocument::fromJson(messageOf(start)).object().isEmpty();
}

QByteArray FrameReader::messageOf(int start) const
{
    const int first = start + headerSize + indexDigits;
    return m_bytes.mid(first, endOfFrame(start) - endMarker.size() - first);
}

} // namespace IPC
