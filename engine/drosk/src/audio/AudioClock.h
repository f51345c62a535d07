#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>

namespace vosk {

// Works out the stream's time from the amount of audio that the output has taken. Small irregularities of the time
// stamps are smoothed away; gaps, overlaps and inserted silence are accounted for. All values are milliseconds, and
// `played` is the output's total, already scaled by the playback rate.
class AudioClock
{
public:
    // Returns the time at which a package that starts at `time` begins to play.
    std::int64_t onPackage(std::int64_t time, std::int64_t span, std::int64_t played, std::int64_t unitLength)
    {
        constexpr std::int64_t tolerance = 60;
        if (!m_hasStarted || played < m_lastPlayed)
            anchor(time, played);
        else if (const std::int64_t gap = time - m_expectedTime; std::abs(gap) > tolerance)
            m_offset += gap;

        if (std::abs(played + m_offset - time) > 2 * unitLength)
            anchor(time > unitLength ? time - unitLength : time, played);
        m_hasStarted = true;
        m_expectedTime = time + span;
        m_lastPlayed = played;
        return std::max<std::int64_t>(0, played + m_offset);
    }

    void onSilence(std::int64_t span) { m_offset -= span; }
    void onResume(std::int64_t played) { anchor(m_expectedTime, played); }

private:
    void anchor(std::int64_t time, std::int64_t played) { m_offset = time - played; }

    bool m_hasStarted = false;
    std::int64_t m_offset = 0; // from the played total to the stream's time
    std::int64_t m_expectedTime = 0;
    std::int64_t m_lastPlayed = 0;
};

} // namespace vosk
