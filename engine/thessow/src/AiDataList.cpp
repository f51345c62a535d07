/*
 * Parses the detections of a stream and hands them out by frame time. add checks the count against
 * the size before it reads an item, and queues the record; FindAiData first drops old records,
 * then picks one. They share the queue under one mutex, which parsing does not hold.
 */
#include "AiDataList.h"

#include <PlatformMedia/RawPacket.h>

#include <algorithm>
#include <cstring>

namespace vosk {
namespace {

constexpr uint32_t personKind = 1, otherKind = 2;
constexpr size_t kindSize = 4, personSize = 60, otherSize = 20, labelOffset = 28, labelSize = 32;

// Nothing is drawn while the display is hidden, so nothing would drop the old records.
constexpr size_t maxRecords = 256;

AiItem readPerson(const uint8_t *item)
{
    const auto number = [item](size_t offset) { return int32_t(media::readLittleEndian32(item + offset)); };
    const auto *label = reinterpret_cast<const char *>(item + labelOffset);
    // A label may fill its 32 bytes without a terminating zero.
    return {number(4) != 0,
            number(8),
            {number(12), number(16), number(20), number(24)},
            std::string(label, strnlen(label, labelSize))};
}

} // namespace

void AiDataList::add(uint32_t time, const uint8_t *data, size_t size, uint32_t count)
{
    // Data shorter than the kind gives 0 and is dropped, so the subtraction below cannot wrap.
    const uint32_t kind = size >= kindSize ? media::readLittleEndian32(data) : 0;
    if (kind != personKind && kind != otherKind)
        return;
    // Dividing avoids an overflow of count times size: 130 bytes hold 126 / 60 = 2 persons, so a
    // count of 3 is dropped.
    if (count > (size - kindSize) / (kind == personKind ? personSize : otherSize))
        return;
    AiDataRecord record{time, {}};
    for (size_t i = 0; kind == personKind && i < count; ++i)
        record.items.push_back(readPerson(data + kindSize + i * personSize));

    const std::lock_guard lock(m_mutex);
    if (m_records.size() == maxRecords)
        m_records.pop_front();
    m_records.push_back(std::move(record));
}

std::vector<AiItem> AiDataList::FindAiData(uint32_t time)
{
    const std::lock_guard lock(m_mutex);
    // Signed, so that early times do not wrap: at 50 the limit is -50. At 1000, a record of 900
    // stays and one of 899 goes.
    const auto isOld = [time](const AiDataRecord &record) { return int64_t(record.time) < int64_t(time) - 100; };
    m_records.erase(std::remove_if(m_records.begin(), m_records.end(), isOld), m_records.end());
    if (m_records.empty())
        return {};
    const auto match = std::find_if(m_records.begin(), m_records.end(),
                                    [time](const AiDataRecord &record) { return record.time == time; });
    return (match != m_records.end() ? *match : m_records.front()).items;
}

void AiDataList::clear()
{
    const std::lock_guard lock(m_mutex);
    m_records.clear();
}

} // namespace vosk
