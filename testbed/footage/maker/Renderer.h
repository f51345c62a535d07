#pragma once

#include "Encoder.h"
#include "SceneDescription.h"

namespace footage {

// Renders a scene at 1280x720 by casting rays at each shape within its bounds on the screen.
// What stands still is rendered once; a frame only renders the tiles that moving shapes touch.
class Renderer
{
public:
    explicit Renderer(const SceneDescription &scene);

    // Updates `frame`, which holds the result of the previous call.
    void render(float phase, AVFrame &frame);

private:
    struct Pixel
    {
        float distance = 1000;
        Vec normal;
        Vec colour{0.78f, 0.83f, 0.87f}; // the sky
        bool glows = true;
        bool isInShadow = false;
    };
    struct Area
    {
        int left = 0, top = 0, right = 0, bottom = 0;
    };

    Area project(Vec low, Vec high) const;
    Area shadowArea(const Shape &shape, bool groundOnly) const;
    template <typename Function>
    void forEachPixel(const Area &area, Function function);

    void draw(const Shape &shape);
    void castShadow(const Shape &shape, bool groundOnly);
    void darkenSurroundings(const Shape &shape);
    Vec shade(int x, int y) const;
    void developTile(int tile, AVFrame &frame) const;

    const SceneDescription &m_scene;
    Vec m_forward, m_right, m_up, m_toLight;
    std::vector<Vec> m_rays;
    std::vector<Pixel> m_pixels, m_background;
    std::vector<bool> m_isTileTouched;
};

} // namespace footage
