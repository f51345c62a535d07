/*
 * Composes rooms, furniture, vehicles and people from boxes, capsules and cylinders, all of which
 * end up appended to `shapes`. Larger things call smaller ones: a rack places pallets, a shelf
 * fills its boards with goods, and walkers and workers work out a pose that `person` turns into
 * limbs. The variety comes from one generator that each draw advances, so adding, removing or
 * reordering a thing that draws numbers changes the look of those built after it. People draw
 * none: their pose follows from the arguments alone.
 */
#include "ShapeBuilder.h"

namespace footage {
namespace {

constexpr float fullTurn = 6.2831853f;
constexpr Colour darkMetal = 0x33373B, tyre = 0x1C1E20, carGlass = 0x2C3A45, skin = 0xD9AE8E;

Vec up(float height)
{
    return {0, height, 0};
}

} // namespace

// Picks one of 1000 even steps, so `low` can occur but `high` cannot: between(2, 5) yields at most
// 4.997. `goods` relies on this for its count.
float ShapeBuilder::between(float low, float high)
{
    return low + (high - low) * float(m_random() % 1000) / 1000;
}

// The size must not be negative, since `from` has to be the lowest corner for the normals and
// distances of a box. The radius of 0 keeps low() and high() at the corners themselves.
void ShapeBuilder::box(Vec at, Vec size, Colour colour, Finish finish)
{
    shapes.push_back({Shape::Box, at, at + size, 0, colour, finish});
}

void ShapeBuilder::capsule(Vec from, Vec to, float radius, Colour colour, Finish finish)
{
    shapes.push_back({Shape::Capsule, from, to, radius, colour, finish});
}

void ShapeBuilder::cylinder(Vec from, Vec to, float radius, Colour colour)
{
    shapes.push_back({Shape::Cylinder, from, to, radius, colour});
}

void ShapeBuilder::surface(Vec at, Vec size, Colour colour, Finish finish)
{
    box(at, size, colour, finish);
    // Changes the shape that `box` has just appended, so nothing may be added in between.
    shapes.back().castsShadow = false;
}

// Floor and walls are slabs 1 thick that lie outside the room, with their inner faces at 0,
// `width` and `depth`. Floor and side walls begin at z = -3, so they reach past the origin towards
// the viewer. There is no ceiling.
void ShapeBuilder::room(float width, float depth, Colour floor, Finish floorFinish, Colour wall, Finish wallFinish)
{
    surface({0, -1, -3}, {width, 1, depth + 3}, floor, floorFinish);
    surface({-1, 0, -3}, {1, 9, depth + 3}, wall, wallFinish);
    surface({width, 0, -3}, {1, 9, depth + 3}, wall, wallFinish);
    surface({0, 0, depth}, {width, 9, 1}, wall, wallFinish);
    for (const float x : {0.f, width - 0.02f})
        surface({x, 0, 1}, {0.02f, 0.1f, depth - 1}, 0x77726B);
    surface({0, 0, depth - 0.02f}, {width, 0.1f, 0.02f}, 0x77726B);
}

// Layers a dark plate, the panes and a tinted strip over the lower 30 %, each a little nearer to
// the viewer so that it is hit first.
void ShapeBuilder::window(Vec at, float width, float height, int panes)
{
    surface(at - Vec{0, 0, 0.04f}, {width, height, 0.04f}, darkMetal);
    // Each pane brings the bar on its left, and the 0.06 taken off first is the last bar on the
    // right. A width of 2.06 with 2 panes gives 1.0 each: 0.06 of bar and 0.94 of glass.
    const float pane = (width - 0.06f) / float(panes);
    for (int i = 0; i < panes; ++i) {
        const Vec corner = at + Vec{0.06f + pane * float(i), 0.06f, -0.05f};
        surface(corner, {pane - 0.06f, height - 0.12f, 0.01f}, 0xDFEAF0, Finish::Glowing);
        surface(corner - Vec{0, 0, 0.003f}, {pane - 0.06f, height * 0.3f, 0.01f}, 0xBFCBC4, Finish::Glowing);
    }
}

void ShapeBuilder::table(Vec at, Vec size, Colour top)
{
    box(at + up(size.y - 0.05f), {size.x, 0.05f, size.z}, top);
    // Legs are 0.05 thick, so starting at 0.05 and at size - 0.1 insets them equally on both
    // sides.
    for (const float x : {0.05f, size.x - 0.1f}) {
        for (const float z : {0.05f, size.z - 0.1f})
            box(at + Vec{x, 0, z}, {0.05f, size.y - 0.05f, 0.05f}, darkMetal);
    }
}

// Stacks a recessed base of 0.1, the ribbed front and a top of 0.05 that juts out by 0.03. The
// front is size.y - 0.15 high, so the whole comes to size.y.
void ShapeBuilder::counter(Vec at, Vec size, Colour front, Colour top)
{
    box(at + Vec{0.04f, 0, 0.04f}, {size.x - 0.08f, 0.1f, size.z - 0.08f}, darkMetal);
    box(at + up(0.1f), size - up(0.15f), front, Finish::Ribs);
    box(at + Vec{-0.03f, size.y - 0.05f, -0.03f}, {size.x + 0.06f, 0.05f, size.z + 0.06f}, top);
}

// `at` is the centre of the base. The back is on the low z side, so the chair faces away from the
// viewer.
void ShapeBuilder::chair(Vec at, Colour colour)
{
    pot(at, 0.26f, 0.04f, darkMetal);
    pot(at, 0.03f, 0.44f, darkMetal);
    box(at + Vec{-0.23f, 0.42f, -0.23f}, {0.46f, 0.08f, 0.46f}, colour);
    box(at + Vec{-0.21f, 0.55f, -0.27f}, {0.42f, 0.45f, 0.06f}, colour);
}

void ShapeBuilder::monitor(Vec at, Colour screen)
{
    pot(at + Vec{0.27f, 0, 0.05f}, 0.1f, 0.02f, darkMetal);
    pot(at + Vec{0.27f, 0, 0.05f}, 0.02f, 0.2f, darkMetal);
    box(at + up(0.12f), {0.54f, 0.34f, 0.03f}, tyre);
    surface(at + Vec{0.02f, 0.14f, -0.004f}, {0.5f, 0.3f, 0.004f}, screen, Finish::Glowing);
    box(at + Vec{0.07f, 0, -0.3f}, {0.4f, 0.02f, 0.13f}, darkMetal);
}

void ShapeBuilder::pot(Vec at, float radius, float height, Colour colour)
{
    cylinder(at, at + up(height), radius, colour);
}

void ShapeBuilder::plant(Vec at, float height)
{
    pot(at, height * 0.14f, height * 0.28f, 0xD8D2C6);
    for (int i = 0; i < 22; ++i) {
        // Braces evaluate their elements from left to right, so the draws go to x, y and z in a
        // fixed order. As arguments of an ordinary function call they could be swapped by another
        // compiler.
        const Vec tip{between(-0.24f, 0.24f), between(0.5f, 1), between(-0.24f, 0.24f)};
        // A leaf starts halfway to its tip, raised by 0.14. The lowest tip, 0.5, thus starts at
        // 0.39 of the height, above the rim of the pot at 0.28.
        capsule(at + (up(0.14f) + tip * 0.5f) * height, at + tip * height, height * 0.04f, i % 2 ? 0x4C7440 : 0x3B6038,
                Finish::Leaves);
    }
}

void ShapeBuilder::tree(Vec at)
{
    pot(at, 0.14f, 2.6f, 0x594636);
    for (int i = 0; i < 16; ++i) {
        const Vec centre = at + Vec{between(-1.1f, 1.1f), between(2.5f, 4.3f), between(-1, 1)};
        // Equal ends make the capsule a sphere, a case that Shape::hit treats separately.
        capsule(centre, centre, between(0.5f, 0.85f), i % 2 ? 0x5B7A49 : 0x4C6B42, Finish::Leaves);
    }
}

// Fills the row with groups of 2 to 4 equal articles that share colour, size and form. Articles
// stand 0.02 apart, and groups 0.07.
void ShapeBuilder::goods(Vec at, Vec size)
{
    static const Colour colours[] = {0xB5533F, 0xE3D9C3, 0x4F7185, 0xD2A648, 0x6F8B63, 0xEDEBE6, 0x39455A, 0xC58F7C};
    const bool alongX = size.x > size.z;
    const float end = alongX ? size.x : size.z;
    // Stopping 0.25 before the end leaves room for at least one article of the group, as none is
    // as wide as 0.2.
    for (float place = 0.05f; place < end - 0.25f; place += 0.05f) {
        const Colour colour = colours[m_random() % std::size(colours)];
        const float width = between(0.08f, 0.2f), height = size.y * between(0.5f, 0.85f);
        const bool isRound = m_random() % 3 == 0;
        for (int count = int(between(2, 5)); count > 0 && place + width < end; --count, place += width + 0.02f) {
            const Vec corner = at + (alongX ? Vec{place, 0, 0.03f} : Vec{0.03f, 0, place});
            const Vec extent = alongX ? Vec{width, height, size.z - 0.06f} : Vec{size.x - 0.06f, height, width};
            // A pot is placed by its centre, a box by its corner.
            if (isRound)
                pot(corner + Vec{extent.x / 2, 0, extent.z / 2}, width / 2, height, colour);
            else
                box(corner, extent, colour);
        }
    }
}

void ShapeBuilder::shelf(Vec at, Vec size, int boards, Colour colour)
{
    const bool alongX = size.x > size.z;
    const Vec side = alongX ? Vec{0.04f, size.y, size.z} : Vec{size.x, size.y, 0.04f};
    box(at, side, colour);
    // This side starts where the boards end, so the shelf is 0.04 longer than `size` says.
    box(at + (alongX ? Vec{size.x, 0, 0} : Vec{0, 0, size.z}), side, colour);
    const float step = size.y / float(boards);
    for (int i = 0; i < boards; ++i) {
        const Vec board = at + up(0.08f + step * float(i));
        box(board, {size.x, 0.04f, size.z}, colour);
        // Of each step, 0.04 goes to the board and 0.04 stays free below the next one. With a step
        // of 0.4 the goods have 0.32 and fill at most 85 % of that.
        goods(board + up(0.04f), {size.x, step - 0.08f, size.z});
    }
}

void ShapeBuilder::pallet(Vec at)
{
    static const Colour cardboard[] = {0xB68F5E, 0xA98253, 0xC29F70, 0xD9D8D2};
    box(at, {1.1f, 0.13f, 1.1f}, 0x94794F, Finish::Planks);
    const Colour colour = cardboard[m_random() % std::size(cardboard)];
    for (const float x : {0.02f, 0.56f}) {
        for (const float z : {0.02f, 0.56f}) {
            // Stacks are 1 to 3 times 0.35 high, which is also the repeat of Finish::Slats, so
            // every 0.35 shows one dark band.
            const float height = 0.35f * float(1 + m_random() % 3);
            box(at + Vec{x, 0.13f, z}, {0.51f, height, 0.51f}, colour, Finish::Slats);
            surface(at + Vec{x + 0.1f, 0.25f, z - 0.004f}, {0.16f, 0.11f, 0.004f}, 0xF0EEE8);
        }
    }
}

// Runs along z with two rows of posts. Beams start at level 1, since the lowest pallets stand on
// the floor, and their tops are at the height where the pallets of that level are placed.
void ShapeBuilder::rack(Vec at, int bays, int levels)
{
    constexpr float bay = 2.6f, level = 1.5f;
    for (const float x : {0.f, 1.15f}) {
        for (int i = 0; i <= bays; ++i)
            box(at + Vec{x, 0, bay * float(i)}, {0.08f, level * float(levels), 0.08f}, 0x35608C);
        for (int i = 1; i < levels; ++i)
            box(at + Vec{x, level * float(i) - 0.1f, 0.08f}, {0.07f, 0.1f, bay * float(bays)}, 0xD27A2C);
    }
    for (int place = 0; place < bays * 2; ++place) {
        for (int i = 0; i < levels; ++i) {
            // Leaves about one place in seven empty. Two pallets share a bay: 1.3 apart and 1.1
            // deep, they keep a gap of 0.2.
            if (m_random() % 7 != 0)
                pallet(at + Vec{0.06f, level * float(i), 0.14f + bay / 2 * float(place)});
        }
    }
}

// Covers 1.8 by 4.3, apart from wheels and lamps that stick out slightly. For a car along x, x and
// z are swapped in positions and sizes alike; unlike a rotation, this keeps the sizes positive, as
// `box` needs.
void ShapeBuilder::car(Vec at, Colour colour, bool alongX)
{
    // The measures are those of a car along z.
    const auto turned = [&](Vec v) { return alongX ? Vec{v.z, v.y, v.x} : v; };
    const auto part = [&](Vec corner, Vec size, Colour paint) { box(at + turned(corner), turned(size), paint); };
    const auto tube = [&](Vec from, Vec to, float radius, Colour paint) {
        capsule(at + turned(from), at + turned(to), radius, paint);
    };
    part({0.02f, 0.22f, 0.15f}, {1.76f, 0.5f, 4.0f}, colour);
    part({0.2f, 0.6f, 0.25f}, {1.4f, 0.3f, 3.8f}, colour);
    part({0.16f, 0.88f, 1.25f}, {1.48f, 0.48f, 2.3f}, carGlass);
    part({0.18f, 1.36f, 1.3f}, {1.44f, 0.07f, 2.2f}, colour);
    // Round off the front and back of the body, which the boxes leave square.
    for (const float z : {0.3f, 4.0f})
        tube({0.3f, 0.6f, z}, {1.5f, 0.6f, z}, 0.3f, colour);
    for (const float x : {0.18f, 1.62f}) {
        tube({x, 0.72f, 0.3f}, {x, 0.72f, 4.0f}, 0.18f, colour);
        tube({x, 1.37f, 1.3f}, {x, 1.37f, 3.5f}, 0.06f, colour);
        tube({x, 0.88f, 0.95f}, {x, 1.37f, 1.3f}, 0.05f, colour);
        tube({x, 0.88f, 2.4f}, {x, 1.37f, 2.4f}, 0.05f, colour);
        tube({x, 0.88f, 3.85f}, {x, 1.37f, 3.5f}, 0.06f, colour);
    }
    for (const float x : {0.15f, 1.3f})
        part({x, 0.62f, -0.01f}, {0.35f, 0.12f, 0.2f}, 0xF2EFE0);
    // One cylinder per axle spans the car and shows as a wheel on both sides. The hub is 0.01
    // longer at each end, or the tyre would hide it.
    for (const float z : {0.85f, 3.4f}) {
        cylinder(at + turned({-0.02f, 0.33f, z}), at + turned({1.82f, 0.33f, z}), 0.33f, tyre);
        cylinder(at + turned({-0.03f, 0.33f, z}), at + turned({1.83f, 0.33f, z}), 0.19f, 0xA9AEB2);
    }
}

void ShapeBuilder::lorry(Vec at, Colour cab)
{
    box(at + Vec{0.1f, 0.45f, 0}, {2.1f, 2.0f, 1.7f}, cab);
    box(at + Vec{0.2f, 1.5f, -0.01f}, {1.9f, 0.75f, 0.1f}, carGlass);
    // Wider than the cab by 0.01 on each side, so this one box shows as a window on both.
    box(at + Vec{0.09f, 1.5f, 0.25f}, {2.12f, 0.7f, 0.9f}, carGlass);
    box(at + Vec{0.05f, 0.4f, -0.08f}, {2.2f, 0.35f, 7}, darkMetal);
    box(at + Vec{0.65f, 0.85f, -0.02f}, {1, 0.4f, 0.1f}, darkMetal);
    box(at + Vec{0, 0.95f, 1.85f}, {2.3f, 2.4f, 5.4f}, 0xE6E8E4);
    box(at + Vec{-0.01f, 1.5f, 1.9f}, {2.32f, 0.35f, 5.3f}, cab);
    for (const float z : {0.9f, 5.6f})
        cylinder(at + Vec{0.02f, 0.45f, z}, at + Vec{2.28f, 0.45f, z}, 0.45f, tyre);
}

// Starts at `from`, reaches `to` at phase 0.5 and is back at 1. The two points must differ, and
// not just in height, or `across` would have no direction.
void ShapeBuilder::walker(Vec from, Vec to, float phase, const Clothes &clothes)
{
    // There and back on a narrow ellipse, so that the turns are smooth.
    const Vec along = (to - from) * 0.5f, across = unit(cross(along, up(1))) * 0.3f;
    const float angle = phase * fullTurn;
    // The derivative of the position below, so the walker faces the way it moves.
    const Vec velocity = along * std::sin(angle) + across * std::cos(angle);
    // Seven whole swings per round let the loop close without a jump. Steps shorten where the walk
    // is slow: at the turns the speed is 0.3, which limits the stride to 0.06.
    const float stride = std::sin(angle * 7) * std::min(0.3f, length(velocity) * 0.2f);
    person(from + along * (1 - std::cos(angle)) + across * std::sin(angle), unit(velocity), stride, 0, 0, clothes);
}

// Sways, turns and moves both arms at 1, 2, 3 and 5 times the phase; whole multiples make the last
// pose lead into the first. `facing` must be level and of length 1, as the sideways vector is
// taken from it unscaled.
void ShapeBuilder::worker(Vec at, Vec facing, float phase, const Clothes &clothes)
{
    const float angle = phase * fullTurn;
    const Vec side = cross(facing, up(1));
    person(at + side * (0.12f * std::sin(angle)), unit(facing + side * (0.4f * std::sin(angle * 2))), 0,
           0.7f + 0.3f * std::sin(angle * 3), 0.7f + 0.3f * std::cos(angle * 5), clothes);
}

// Builds the body in two mirrored halves, one per `sign`, then adds the head. A positive stride
// puts one foot forward and the other back; a reach runs from 0, arm hanging, to 1, forearm level.
void ShapeBuilder::person(Vec at, Vec facing, float stride, float leftReach, float rightReach, const Clothes &clothes)
{
    for (const float sign : {-1.f, 1.f}) {
        const Vec side = cross(facing, up(1)) * sign, hip = at + side * 0.085f + up(0.9f);
        const Vec foot = at + side * 0.09f + facing * (stride * sign) + up(0.06f);
        const Vec knee = (hip + foot) * 0.5f + facing * 0.05f;
        capsule(hip, knee, 0.085f, clothes.trousers);
        capsule(knee, foot + up(0.05f), 0.062f, clothes.trousers);
        capsule(foot, foot + facing * 0.13f, 0.05f, tyre);
        capsule(at + side * 0.06f + up(0.98f), at + side * 0.08f + up(1.35f), 0.12f, clothes.top);

        // The arm swings against the leg of its own side.
        const float reach = sign < 0 ? leftReach : rightReach, swing = -stride * sign;
        const Vec elbow = at + side * 0.24f + facing * (swing * 0.35f + reach * 0.12f) + up(1.12f);
        // At reach 0 the hand is 0.26 below the elbow, at 1 level with it and 0.25 further
        // forward.
        const Vec hand = elbow + facing * (0.05f + swing * 0.4f + reach * 0.25f) + up(0.26f * (reach - 1));
        capsule(at + side * 0.19f + up(1.39f), elbow, 0.055f, clothes.top);
        capsule(elbow, hand, 0.04f, skin);
    }
    capsule(at + up(1.57f) + facing * 0.02f, at + up(1.63f) + facing * 0.02f, 0.088f, skin);
    // Slightly larger than the head but set back and higher, so it covers the crown and leaves the
    // face free.
    capsule(at + up(1.62f) - facing * 0.02f, at + up(1.665f), 0.096f, clothes.hair);
}

} // namespace footage
