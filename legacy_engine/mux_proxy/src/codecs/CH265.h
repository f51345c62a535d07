#pragma once

#include "HevcSets.h"

// Tells the pictures of an H.265 stream apart. It remembers the parameter sets between the calls.
class CH265
{
public:
    enum FrameKind { NoFrame = 0, IFrame = 1, PFrame = 2, BFrame = 3, KeyFrame = 6 };

    // The kind of the first picture in an access unit with start codes.
    FrameKind ParseAccessUnit(const uint8_t *data, size_t size);

private:
    FrameKind readSlice(const media::NalUnit &unit, int type) const;

    std::optional<HevcSps> m_sps;
    std::optional<HevcPps> m_pps;
};
