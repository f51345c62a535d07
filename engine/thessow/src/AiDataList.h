#pragma once

#include <PlatformDisplay/VideoWindow.h>

#include <deque>
#include <mutex>

namespace vosk {

// A detected person, in pixels of the frame.
struct AiItem
{
    bool isMale = false;
    int32_t number = 0;
    display::Rect rect;
    std::string label;
};

// The detections that arrive in a stream, until the frames that they belong to have been drawn. Thread-safe.
class AiDataList
{
public:
    // `data` holds the kind, then `count` items. Unknown kinds and truncated data are dropped.
    void add(uint32_t time, const uint8_t *data, size_t size, uint32_t count);

    // The items of the frame with this time, else the oldest ones. Drops those that are more than 100 ms older.
    std::vector<AiItem> FindAiData(uint32_t time);

    void clear();

private:
    struct AiDataRecord
    {
        uint32_t time;
        std::vector<AiItem> items; // empty for kind 2, which is not drawn
    };

    std::mutex m_mutex; // guards m_records
    std::deque<AiDataRecord> m_records;
};

} // namespace vosk
