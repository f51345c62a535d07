#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace vosk {

// Plays 16-bit PCM a little faster or slower, by interpolation between its samples. The pitch changes with the speed.
class SpeedChange
{
public:
    // The result is valid until the next call. It lags behind the input by two frames.
    const std::vector<std::int16_t> &apply(const std::int16_t *samples, std::size_t frames, std::size_t channels,
                                           double speed)
    {
        if (m_input.size() != Overlap * channels) {
            m_input.clear();
            for (std::size_t i = 0; frames > 0 && i < Overlap; ++i)
                m_input.insert(m_input.end(), samples, samples + channels);
        }
        m_input.insert(m_input.end(), samples, samples + frames * channels);
        m_output.clear();
        for (; m_position < double(frames); m_position += speed) {
            const auto first = std::size_t(m_position);
            const double part = m_position - double(first);
            for (std::size_t channel = 0; channel < channels; ++channel)
                m_output.push_back(between(&m_input[first * channels + channel], channels, part));
        }
        m_position -= double(frames);
        m_input.erase(m_input.begin(), m_input.end() - std::ptrdiff_t(Overlap * channels));
        return m_output;
    }

private:
    static constexpr std::size_t Overlap = 3; // with the next input

    // The cubic curve through four samples, `part` of the way from the second to the third.
    static std::int16_t between(const std::int16_t *samples, std::size_t step, double part)
    {
        const double a = samples[0], b = samples[step], c = samples[2 * step], d = samples[3 * step];
        const double value = b + part / 2 * (c - a + part * (2 * a - 5 * b + 4 * c - d + part * (3 * (b - c) + d - a)));
        return std::int16_t(std::lround(std::clamp(value, -32768.0, 32767.0)));
    }

    std::vector<std::int16_t> m_input;
    std::vector<std::int16_t> m_output;
    double m_position = 0;
};

} // namespace vosk
