#pragma once

#include <cstddef>
#include <cstdint>

namespace playcore {

// Turns the records of a camera into pictures in a window.
class BaseDecoder
{
public:
    virtual ~BaseDecoder() = default;

    // Returns false without a window.
    virtual bool Init(uintptr_t window) = 0;
    virtual void Decode(const uint8_t *record, size_t size) = 0;
};

} // namespace playcore
