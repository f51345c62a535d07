#pragma once

#include "ShapeBuilder.h"

#include <Footage/Footage.h>

#include <functional>

namespace footage {

// A scene: what stands still, what moves, and the camera.
struct SceneDescription : ShapeBuilder
{
    Vec eye, target;
    Vec toLight{0.18f, 1, -0.22f};
    float shadowStrength = 0.2f;
    std::function<void(ShapeBuilder &, float phase)> addMovingShapes;
};

SceneDescription describe(Scene scene);

} // namespace footage
