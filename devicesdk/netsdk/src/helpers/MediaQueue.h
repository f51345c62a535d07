#pragma once

#include "helpers/RingBuffer.h"

#include <Lobrey/Media.h>

#include <atomic>
#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <mutex>
#include <string_view>

namespace netsdk {

// Media on its way from one thread to another: a ring with its storage and lock. It holds either records or plain
// bytes. When something new finds no room, everything in the queue is dropped in its favour, so that a slow reader
// loses old media and never holds up the device. What is larger than the whole ring is refused.
class MediaQueue
{
public:
    // The size is a power of two. Longer records are refused.
    explicit MediaQueue(std::uint32_t size, std::uint32_t longestRecord = UINT32_MAX);

    void clear();

    // A record consists of these parts. Returns false when it is refused.
    bool putRecord(std::initializer_list<std::string_view> parts);

    // Returns the length of the oldest record, after copying as much of it as fits, and 0 when there is none. With
    // `isWhole`, a record that does not fit stays where it is, and the result is 0.
    std::uint32_t takeRecord(void *destination, std::uint32_t capacity, bool isWhole = false);

    std::size_t recordCount() const;

    // Whether a record of this length would drop nothing.
    bool hasRoomFor(std::size_t recordLength) const;

    bool putBytes(std::string_view bytes);

    // Takes exactly `length` bytes. Returns false, and takes none, when there are fewer.
    bool takeBytes(void *destination, std::uint32_t length);

    // Returns when the queue holds `byteCount` bytes (use 1 for records), or when `isRunning` has become false and
    // wake() was called.
    void waitFor(std::uint32_t byteCount, const std::atomic<bool> &isRunning);
    void wake();

    // Waits for a record, at most so long or until wake().
    void waitForRecord(int milliseconds);

private:
    bool makeRoom(std::size_t length);

    const std::unique_ptr<std::uint8_t[]> m_storage;
    const std::uint32_t m_longestRecord;
    mutable std::mutex m_lock; // guards the next two
    RingBuffer m_ring;
    std::size_t m_recordCount = 0;
    std::condition_variable m_filled;
};

// Pictures for the application. Its buffer has room for `bufferSize` bytes, which depends on the kind of camera: see
// COM_AVD_DEV_GetVideoData. Longer pictures are refused.
class PictureQueue : public MediaQueue
{
public:
    static constexpr std::uint32_t longestPicture = COM_AVD_MAX_FRAME; // of all kinds

    explicit PictureQueue(std::uint32_t bufferSize) : MediaQueue(2 * longestPicture, bufferSize) {}
};

} // namespace netsdk
