#pragma once

#include "Worker.h"

#include <cmath>

// Keeps the video in step with the sound. Times are in seconds. The audio thread sets the audio time; the rest belongs
// to the render thread.
class SyncClock
{
public:
    void SetAudioTime(double time) { m_audioTime = time; }

    // Sets the moment at which the last frame was due: `delay` from now.
    void ResetWall(double delay = 0)
    {
        m_wall = Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(delay));
    }

    // How long to wait before a frame that comes `step` after the last one; 0 or less when it is late. Each frame makes
    // up for about a tenth of its distance from the sound, so that corrections are not visible.
    double ComputeDelay(double time, double step) const
    {
        double lead = time - m_audioTime;
        if (std::abs(lead) > 0.003) {
            const int characters = int(std::log10(std::abs(lead) * 1e6)) + (lead < 0 ? 2 : 1);
            lead *= std::pow(1.0160119, characters) - 1;
        }
        return step > 0 ? step + lead - std::chrono::duration<double>(Clock::now() - m_wall).count() : 0;
    }

private:
    std::atomic<double> m_audioTime{0};
    Clock::time_point m_wall;
};
