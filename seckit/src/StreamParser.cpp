#include "StreamParser.h"

#include "Segment.h"

#include <Zeddon/Zeddon.h>

#include <utility>

using namespace zeddon;

namespace {

constexpr size_t maxSegmentSize = 64 * 1024 * 1024;
constexpr size_t heldBack = startMarker.size() - 1;

} // namespace

int zeddon_stream_ctx::zeddon_stream_parse(const uint8_t *content, size_t size)
{
    m_pending.append(reinterpret_cast<const char *>(content), size);
    const size_t undecided = m_pending.size() - std::min(m_pending.size(), heldBack);
    size_t position = 0;
    for (;;) {
        if (!m_isInside) {
            const size_t start = m_pending.find(startMarker, position);
            m_isInside = start != m_pending.npos;
            const size_t plainEnd = m_isInside ? start : std::max(position, undecided);
            output.append(m_pending, position, plainEnd - position);
            m_searched = position = plainEnd;
            if (!m_isInside)
                break;
        }

        const size_t marker = m_pending.find(endMarker, m_searched);
        const size_t end = marker == m_pending.npos ? m_pending.size() : marker + endMarker.size();
        if (end - position > maxSegmentSize) {
            m_isInside = false;
            position += maxSegmentSize;
            continue;
        }
        if (marker == m_pending.npos) {
            m_searched = undecided;
            break;
        }
        m_isInside = false;
        if (const int result = decrypt(position, end - position); result != ZEDDON_OK && result != ZEDDON_ERR_DATA) {
            m_pending.clear();
            return result;
        }
        position = end;
    }
    m_pending.erase(0, position);
    m_searched -= position;
    return ZEDDON_OK;
}

int zeddon_stream_ctx::decrypt(size_t start, size_t size)
{
    const size_t outputSize = output.size();
    size_t plainSize = 0;
    output.resize(outputSize + size);
    const int result = decryptSegment(m_request, reinterpret_cast<uint8_t *>(&m_pending[start]), size,
                                      reinterpret_cast<uint8_t *>(&output[outputSize]), plainSize);
    output.resize(outputSize + plainSize);
    return result;
}

void zeddon_stream_ctx::zeddon_stream_parse_flush()
{
    if (!m_isInside)
        output += std::exchange(m_pending, {});
}
