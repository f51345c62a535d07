/*
 * Answers geometric questions about a single shape: where a ray enters it, which way its surface
 * faces, how far off a point is and how the finish tints the colour. Boxes are handled apart,
 * while capsules and cylinders share the arithmetic of an axis with a radius. Patterns come from
 * the position in the scene and an integer hash, with no stored state, so the same point and
 * normal give the same factor in every call.
 */
#include "Shape.h"

namespace footage {
namespace {

// Takes the nearer root of the quadratic, which needs a direction of length 1. A centre 5 ahead
// with radius 1 gives b = -5 and a discriminant of 1, hence 4. From inside the sphere the result
// is negative and so counts as a miss.
float hitSphere(Vec centre, float radius, Vec origin, Vec direction)
{
    const Vec offset = origin - centre;
    const float b = dot(offset, direction), discriminant = b * b - dot(offset, offset) + radius * radius;
    return discriminant < 0 ? -1 : -b - std::sqrt(discriminant);
}

float hitBox(const Shape &box, Vec origin, Vec direction)
{
    const auto steps = [&](Vec corner) {
        const Vec way = corner - origin;
        return Vec{way.x / direction.x, way.y / direction.y, way.z / direction.z};
    };
    // The ray is inside while it is between both planes of all three axes, so the latest entry
    // must not come after the earliest exit. Entries of 2, 3 and 1 with exits of 5, 4 and 6 give
    // 3.
    const Vec a = steps(box.from), b = steps(box.to), enter = lowest(a, b), leave = highest(a, b);
    const float distance = std::max({enter.x, enter.y, enter.z});
    return distance <= std::min({leave.x, leave.y, leave.z}) ? distance : -1;
}

// The point of the axis that is nearest to `point`, from 0 at one end to 1 at the other.
float alongAxis(const Shape &shape, Vec point)
{
    const Vec axis = shape.to - shape.from;
    // The tiny addend keeps equal ends from dividing 0 by 0; they give 0.
    return std::clamp(dot(point - shape.from, axis) / (dot(axis, axis) + 1e-9f), 0.f, 1.f);
}

Vec fromAxis(const Shape &shape, Vec point)
{
    return point - shape.from - (shape.to - shape.from) * alongAxis(shape, point);
}

float random(float u, float v)
{
    // Only the whole parts count, so a cell has one value, from -0.5 to 0.5.
    uint32_t hash = uint32_t(int(u)) * 374761393u + uint32_t(int(v)) * 668265263u;
    hash = (hash ^ hash >> 13) * 1274126177u;
    return float(hash >> 16) / 65535 - 0.5f;
}

float fraction(float value)
{
    // The cast cuts towards zero, so the result lies in 0 to 1 only for values that are not
    // negative.
    return value - float(int(value));
}

float smoothNoise(float u, float v)
{
    const float fu = fraction(u), fv = fraction(v);
    return (random(u, v) * (1 - fu) + random(u + 1, v) * fu) * (1 - fv) +
           (random(u, v + 1) * (1 - fu) + random(u + 1, v + 1) * fu) * fv;
}

float tiles(float u, float v, float jointU, float jointV, float variation)
{
    return fraction(u) < jointU || fraction(v) < jointV ? 0.84f : 1 + variation * random(u, v);
}

} // namespace

float Shape::hit(Vec origin, Vec direction) const
{
    if (kind == Box)
        return hitBox(*this, origin, direction);

    const Vec axis = to - from, offset = origin - from;
    const float axisSquared = dot(axis, axis);
    if (axisSquared == 0)
        return hitSphere(from, radius, origin, direction);

    const float slope = dot(axis, direction), start = dot(axis, offset);
    const float a = axisSquared - slope * slope, b = axisSquared * dot(offset, direction) - start * slope;
    const float c = axisSquared * (dot(offset, offset) - radius * radius) - start * start;
    if (b * b < a * c)
        return -1;
    // `height` is the place along the axis times axisSquared: 0 at `from`, axisSquared at `to`.
    const float root = std::sqrt(b * b - a * c), distance = (-b - root) / a, height = start + distance * slope;
    if (height > 0 && height < axisSquared)
        return distance;
    if (kind == Capsule)
        return hitSphere(height <= 0 ? from : to, radius, origin, direction);
    const float toCap = ((height <= 0 ? 0 : axisSquared) - start) / slope;
    // The ray is within the endless cylinder between the roots (-b ± root) / a, which is this
    // condition solved for the distance.
    return std::abs(b + a * toCap) < root ? toCap : -1;
}

Vec Shape::normalAt(Vec point) const
{
    if (kind == Box) {
        const Vec toLow = point - from, toHigh = to - point, gap = lowest(toLow, toHigh);
        if (gap.y <= gap.x && gap.y <= gap.z)
            return {0, toLow.y < toHigh.y ? -1.f : 1.f, 0};
        if (gap.x <= gap.z)
            return {toLow.x < toHigh.x ? -1.f : 1.f, 0, 0};
        return {0, 0, toLow.z < toHigh.z ? -1.f : 1.f};
    }
    const Vec outwards = fromAxis(*this, point);
    // Points on the side are a full radius from the axis, so one clearly nearer must be on a flat
    // end.
    if (kind == Cylinder && length(outwards) < radius * 0.97f)
        return unit(alongAxis(*this, point) < 0.5f ? from - to : to - from);
    return unit(outwards);
}

float Shape::distanceTo(Vec point) const
{
    // Axes on which the point is within the box add 0, so the distance inside is 0, whereas the
    // round shapes go negative there.
    if (kind == Box)
        return length(highest(highest(from - point, point - to), {}));
    return length(fromAxis(*this, point)) - radius;
}

float Shape::patternAt(Vec point, Vec normal) const
{
    // The offset keeps the coordinates positive.
    const float u = 100 + (std::abs(normal.x) > 0.7f ? point.z : point.x);
    const float v = 100 + (std::abs(normal.y) > 0.7f ? point.z : point.y);
    switch (finish) {
    case Finish::Tiles:
        return tiles(u / 0.6f, v / 0.6f, 0.03f, 0.04f, 0.06f) + 0.05f * smoothNoise(u * 2, v * 2);
    case Finish::SmallTiles:
        return tiles(u / 0.3f, v / 0.15f, 0.05f, 0.1f, 0.04f);
    case Finish::Planks:
        // Each column of planks is shifted by its own random amount, up to 4 lengths either way,
        // so the ends do not line up.
        return tiles(u / 0.18f, v / 1.5f + 5 + 8 * random(u / 0.18f, 0), 0.07f, 0.012f, 0.16f) +
               0.07f * smoothNoise(u * 40, v * 2);
    case Finish::Rough:
        return 1 + 0.13f * smoothNoise(u * 0.5f, v * 0.5f) + 0.07f * smoothNoise(u * 2.3f, v * 2.3f) +
               0.05f * smoothNoise(u * 14, v * 14);
    case Finish::Leaves:
        return 1 + 0.4f * smoothNoise(u * 5, v * 5) + 0.4f * smoothNoise(u * 16, v * 16);
    case Finish::Slats:
        return fraction(v / 0.35f) < 0.14f ? 0.78f : 1;
    case Finish::Ribs:
        return fraction(u / 0.4f) < 0.25f ? 0.88f : 1;
    default:
        return 1;
    }
}

} // namespace footage
