#pragma once

#include "CBaseES.h"
#include "HevcSets.h"

// Reads an H.265 stream. It remembers the parameter sets between the calls.
class CH265 final : public CBaseES
{
public:
    bool FindNal(const uint8_t *data, size_t size, int type, size_t &position) const override;
    FrameKind ParseAccessUnit(const uint8_t *data, size_t size) override;

    // Takes a sequence parameter set. False when it is damaged; the size stays as it was then.
    bool ParseSps(const media::NalUnit &unit);

private:
    FrameKind readSlice(const media::NalUnit &unit, int type) const;

    std::optional<HevcSps> m_sps;
    std::optional<HevcPps> m_pps;
};
