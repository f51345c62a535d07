#pragma once

#include <cstddef>
#include <cstdint>

// Reads the units of a video stream with start codes.
class CBaseES
{
public:
    enum FrameKind { NoFrame = 0, IFrame = 1, PFrame = 2, BFrame = 3, KeyFrame = 6 };

    virtual ~CBaseES() = default;

    // Finds the first unit of a type, or of any type for 0, and stores where its header begins. When there is none,
    // `position` becomes `size`.
    virtual bool FindNal(const uint8_t *data, size_t size, int type, size_t &position) const = 0;

    // The kind of the first picture in an access unit.
    virtual FrameKind ParseAccessUnit(const uint8_t *data, size_t size) = 0;

    // Of the pictures, by the last sequence parameter set. 0 before the first one.
    int width() const { return m_width; }
    int height() const { return m_height; }

protected:
    int m_width = 0;
    int m_height = 0;
};
