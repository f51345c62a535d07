#pragma once

#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

// A microphone for tests: SDL's "disk" driver records from a file in the test's home folder, at the real pace.
namespace testbed {

// Every capture that starts from now on hears these samples, then silence.
inline void feedMicrophone(const std::vector<std::int16_t> &samples)
{
    const std::string path = std::string(std::getenv("HOME")) + "/microphone.raw";
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char *>(samples.data()), std::streamsize(samples.size() * sizeof samples[0]));
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILEIN", path.c_str(), 1);
}

inline void unplugMicrophone()
{
    setenv("SDL_AUDIODRIVER", "none", 1);
}

// A minute of 500 Hz at a level of 77 dB.
inline std::vector<std::int16_t> tone(int sampleRate)
{
    std::vector<std::int16_t> samples(60 * sampleRate);
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = std::int16_t(10000 * std::sin(2 * M_PI * 500 * double(i) / sampleRate));
    return samples;
}

} // namespace testbed
