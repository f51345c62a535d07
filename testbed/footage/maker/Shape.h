#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

// The solids that scenes are built from. Lengths are metres; x points right, y up and z away from the viewer.
namespace footage {

struct Vec
{
    float x = 0, y = 0, z = 0;

    Vec operator+(Vec v) const { return {x + v.x, y + v.y, z + v.z}; }
    Vec operator-(Vec v) const { return {x - v.x, y - v.y, z - v.z}; }
    Vec operator*(float f) const { return {x * f, y * f, z * f}; }
};

inline float dot(Vec a, Vec b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vec cross(Vec a, Vec b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float length(Vec v)
{
    return std::sqrt(dot(v, v));
}
inline Vec unit(Vec v)
{
    return v * (1 / length(v));
}
inline Vec lowest(Vec a, Vec b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
inline Vec highest(Vec a, Vec b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

using Colour = uint32_t; // 0xRRGGBB

enum class Finish { Plain, Tiles, SmallTiles, Planks, Rough, Leaves, Slats, Ribs, Glowing };

struct Shape
{
    enum Kind { Box, Capsule, Cylinder };

    Kind kind;
    Vec from, to; // a box's lowest and highest corner, or the ends of the axis
    float radius;
    Colour colour;
    Finish finish = Finish::Plain;
    bool castsShadow = true;

    Vec low() const { return lowest(from, to) - Vec{radius, radius, radius}; }
    Vec high() const { return highest(from, to) + Vec{radius, radius, radius}; }

    // How far the ray travels until it enters the shape; not positive when it misses. `direction` has length 1.
    float hit(Vec origin, Vec direction) const;
    Vec normalAt(Vec point) const;
    float distanceTo(Vec point) const;

    // The factor by which the finish changes the colour there.
    float patternAt(Vec point, Vec normal) const;
};

} // namespace footage
