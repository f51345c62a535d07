#pragma once

#include <cstdint>
#include <string_view>

namespace tour {

// The random choices of one action. They depend on the run's seed and the action's number only, so a run whose timing
// differs a little does not lose its way at once.
class Random
{
public:
    Random(unsigned seed, unsigned action) : m_state(mix((std::uint64_t(seed) << 32) + action)) {}

    // From 0 up to but not including `end`.
    int below(int end) { return int(next() % std::uint64_t(end)); }

    bool happens(double probability) { return fraction(next()) < probability; }

    template <class List>
    const auto &oneOf(const List &list)
    {
        return *(std::begin(list) + below(int(std::size(list))));
    }

    // From 0 to 1. Does not depend on which other names are asked for: the one with the highest rank stays the same
    // when others appear.
    double rank(std::string_view name) const
    {
        std::uint64_t hash = m_state;
        for (const char character : name)
            hash = mix(hash ^ std::uint8_t(character));
        return fraction(hash);
    }

private:
    // The finaliser of SplitMix64.
    static std::uint64_t mix(std::uint64_t value)
    {
        value += 0x9e3779b97f4a7c15;
        value = (value ^ (value >> 30)) * 0xbf58476d1ce4e5b9;
        value = (value ^ (value >> 27)) * 0x94d049bb133111eb;
        return value ^ (value >> 31);
    }

    static double fraction(std::uint64_t bits) { return double(bits >> 11) / double(1ull << 53); }

    std::uint64_t next() { return m_state = mix(m_state); }

    std::uint64_t m_state;
};

} // namespace tour
