#pragma once

#include <algorithm>
#include <cstdint>
#include <deque>

namespace vosk {

// How fast a live view is played, so that its delay stays what its line needs although the camera's clock is a little
// faster or slower than ours. All times are milliseconds.
class LivePace
{
public:
    // Nobody hears a difference of one or two percent.
    static constexpr double LargestChange = 0.015;

    // `reserve` is how much more has arrived than is needed just now. Returns the speed, which is 1 as long as the
    // reserve is neither used up nor larger than necessary.
    double update(std::int64_t now, std::int64_t reserve)
    {
        if (m_smallest.empty() || now - m_periodStart >= Period) {
            m_periodStart = now;
            m_smallest.push_front(reserve);
            if (m_smallest.size() > LongMemory)
                m_smallest.pop_back();
        }
        m_smallest.front() = std::min(m_smallest.front(), reserve);

        const auto recent = m_smallest.begin() + std::min<std::size_t>(ShortMemory, m_smallest.size());
        const std::int64_t missing = SmallestReserve - *std::min_element(m_smallest.begin(), recent);
        if (missing > 0)
            return 1 - std::min(LargestChange, double(missing) * ChangePerMissing);
        // An uneven line needs its reserve only now and then.
        const std::int64_t spare = *std::min_element(m_smallest.begin(), m_smallest.end()) - LargestReserve;
        if (spare > 0 && m_smallest.size() == LongMemory)
            return 1 + std::min(LargestChange, double(spare) * ChangePerSpare);
        return 1;
    }

private:
    static constexpr std::int64_t SmallestReserve = 60, LargestReserve = 140;
    static constexpr double ChangePerMissing = 0.0002, ChangePerSpare = 0.00004; // for each millisecond

    // The smallest reserve of each period, newest first. The memories are numbers of periods.
    static constexpr std::int64_t Period = 1000;
    static constexpr std::size_t ShortMemory = 2, LongMemory = 10;
    std::deque<std::int64_t> m_smallest;
    std::int64_t m_periodStart = 0;
};

} // namespace vosk
