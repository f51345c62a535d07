#pragma once

#include "Shape.h"

#include <random>
#include <vector>

namespace footage {

struct Clothes
{
    Colour top, trousers, hair = 0x2A211C;
};

// Builds the furniture, vehicles and people of a scene from simple shapes.
// `at` is the lower left front corner of a thing, or the centre of its base if it is round.
class ShapeBuilder
{
public:
    std::vector<Shape> shapes;

    void box(Vec at, Vec size, Colour colour, Finish finish = Finish::Plain);
    void capsule(Vec from, Vec to, float radius, Colour colour, Finish finish = Finish::Plain);
    void cylinder(Vec from, Vec to, float radius, Colour colour);

    // Floors, walls and what is flat against them: these cast no shadow.
    void surface(Vec at, Vec size, Colour colour, Finish finish = Finish::Plain);

    // A floor from the origin to (width, depth), with a left, a right and a back wall.
    void room(float width, float depth, Colour floor, Finish floorFinish, Colour wall,
              Finish wallFinish = Finish::Plain);
    void window(Vec at, float width, float height, int panes);
    void table(Vec at, Vec size, Colour top);
    void counter(Vec at, Vec size, Colour front, Colour top);
    void chair(Vec at, Colour colour);
    void monitor(Vec at, Colour screen);
    void pot(Vec at, float radius, float height, Colour colour);
    void plant(Vec at, float height);
    void tree(Vec at);

    // A row of articles along the longer side of `size`.
    void goods(Vec at, Vec size);
    void shelf(Vec at, Vec size, int boards, Colour colour);
    void pallet(Vec at);
    void rack(Vec at, int bays, int levels);
    void car(Vec at, Colour colour, bool alongX);
    void lorry(Vec at, Colour cab);

    // `phase` runs from 0 to 1 within the loop.
    void walker(Vec from, Vec to, float phase, const Clothes &clothes);
    void worker(Vec at, Vec facing, float phase, const Clothes &clothes);

private:
    float between(float low, float high);
    void person(Vec at, Vec facing, float stride, float leftReach, float rightReach, const Clothes &clothes);

    std::minstd_rand m_random;
};

} // namespace footage
