#pragma once

#include <cstdint>
#include <deque>
#include <mutex>
#include <vector>

namespace vosk {

// A stretch of decoded audio.
struct AudioUnit
{
    std::int32_t size = 0;
    std::uint32_t time = 0;
    std::uint32_t duration = 0;
    bool hasData = false;
    bool formatChanged = false;
    int references = 0;
    std::uint8_t *data = nullptr;
    std::int32_t capacity = 0;
};

// A fixed set of audio units that pass from the player thread to the audio output and back.
class CMQueueBuffer
{
public:
    virtual ~CMQueueBuffer() = default;

    int Init(int count, int size);
    // Frees every unit, whoever holds it.
    int Reset();

    AudioUnit *GetFreeUnit();
    int CommitUnit(AudioUnit *unit, bool filled);

    AudioUnit *PeekFilled();
    // With `consume`, the unit becomes free once nobody else has peeked at it.
    int ReleaseFilled(AudioUnit *unit, bool consume);

    bool IsEmpty();
    bool IsFull();

private:
    void FreeAll();

    std::mutex m_mutex;
    std::vector<std::uint8_t> m_storage;
    std::vector<AudioUnit> m_units;
    std::deque<AudioUnit *> m_filled;
    std::deque<AudioUnit *> m_free;
};

} // namespace vosk
