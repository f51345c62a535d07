/*
 * Casts one ray per pixel and keeps the nearest surface it meets. The constructor draws the still
 * shapes with their shadows and stores the result as the background. Each render() restores the
 * tiles that the previous frame changed, adds the moving shapes, and converts the tiles changed
 * now or then to YUV. The caller must therefore pass the same frame content back every time. All
 * tiles start as touched, so the first call fills the whole frame.
 */
#include "Renderer.h"

namespace footage {
namespace {

constexpr int width = 1280, height = 720;
// 80 by 45 tiles, 3600 in all. Width and height must be multiples of tileSize, and tileSize must
// be even because colour is stored per 2x2 pixels.
constexpr int tileSize = 16, tilesPerRow = width / tileSize, tileCount = tilesPerRow * (height / tileSize);
constexpr float focalLength = 820; // pixels

} // namespace

// Keeps a reference to the scene, which must outlive the renderer. The view must not be vertical,
// or the cross product that gives m_right vanishes.
Renderer::Renderer(const SceneDescription &scene)
    : m_scene(scene)
    , m_forward(unit(scene.target - scene.eye))
    , m_right(unit(cross({0, 1, 0}, m_forward)))
    , m_up(cross(m_forward, m_right))
    , m_toLight(unit(scene.toLight))
    , m_pixels(width * height)
    , m_isTileTouched(tileCount, true)
{
    m_rays.reserve(width * height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x)
            m_rays.push_back(
                unit(m_forward * focalLength + m_right * float(x - width / 2) + m_up * float(height / 2 - y)));
    }
    for (const Shape &shape : scene.shapes)
        draw(shape);
    // Shadows need the nearest surface of each pixel, so they wait until every shape is drawn.
    for (const Shape &shape : scene.shapes) {
        castShadow(shape, false);
        darkenSurroundings(shape);
    }
    m_background = m_pixels;
}

void Renderer::render(float phase, AVFrame &frame)
{
    const std::vector<bool> wasTouched = m_isTileTouched;
    for (int tile = 0; tile < tileCount; ++tile) {
        for (int row = 0; wasTouched[tile] && row < tileSize; ++row) {
            const int start = (tile / tilesPerRow * tileSize + row) * width + tile % tilesPerRow * tileSize;
            std::copy_n(&m_background[start], tileSize, &m_pixels[start]);
        }
    }
    m_isTileTouched.assign(tileCount, false);

    ShapeBuilder moving;
    // Shadows come before the shapes; the other way round, the lowest parts of moving shapes would
    // darken themselves.
    m_scene.addMovingShapes(moving, phase);
    for (const Shape &shape : moving.shapes)
        castShadow(shape, true);
    for (const Shape &shape : moving.shapes)
        draw(shape);

    for (int tile = 0; tile < tileCount; ++tile) {
        // A tile that was touched only last time is converted too, or the shape would leave a
        // trace there.
        if (wasTouched[tile] || m_isTileTouched[tile])
            developTile(tile, frame);
    }
}

Renderer::Area Renderer::project(Vec low, Vec high) const
{
    // Collects the screen bounds of the eight corners. A point 0.5 to the right at depth 10 has
    // scale 82 and lands at x = 640 + 41 = 681. `last.z` is the greatest depth; if it is not
    // positive, the whole box lies behind the camera.
    Vec first{1e9f, 1e9f, 0}, last{-1e9f, -1e9f, -1e9f};
    for (int corner = 0; corner < 8; ++corner) {
        const Vec point =
            Vec{corner & 1 ? high.x : low.x, corner & 2 ? high.y : low.y, corner & 4 ? high.z : low.z} - m_scene.eye;
        // A corner behind the camera lands far outside the screen, on its own side.
        const float depth = dot(point, m_forward), scale = focalLength / std::max(depth, 0.01f);
        const Vec onScreen{width / 2 + dot(point, m_right) * scale, height / 2 - dot(point, m_up) * scale, depth};
        first = lowest(first, onScreen);
        last = highest(last, onScreen);
    }
    if (last.z <= 0)
        return {};
    const auto limit = [](float value, int size) { return int(std::clamp(value, 0.f, float(size))); };
    return {limit(first.x, width), limit(first.y, height), limit(last.x + 1, width), limit(last.y + 1, height)};
}

Renderer::Area Renderer::shadowArea(const Shape &shape, bool groundOnly) const
{
    // `fall` is the shift of a shadow per unit of height, so the light must come from above. For
    // the light {0.18, 1, -0.22}, a top at height 2 throws its shadow 0.36 to the left and 0.44
    // further back.
    const Vec low = shape.low(), high = shape.high(), fall = m_toLight * (-1 / m_toLight.y);
    const Vec farLow = low + fall * high.y, farHigh = high + fall * high.y;
    if (!groundOnly)
        return project(highest(lowest(low, farLow), {-1e9f, 0, -1e9f}), highest(high, farHigh));
    const Vec first = lowest(low + fall * low.y, farLow), last = highest(high + fall * low.y, farHigh);
    return project({first.x, 0, first.z}, {last.x, 0, last.z});
}

// `function` returns whether it has changed the pixel.
template <typename Function>
void Renderer::forEachPixel(const Area &area, Function function)
{
    for (int y = area.top; y < area.bottom; ++y) {
        for (int x = area.left; x < area.right; ++x) {
            if (function(m_pixels[y * width + x], m_rays[y * width + x]))
                m_isTileTouched[y / tileSize * tilesPerRow + x / tileSize] = true;
        }
    }
}

void Renderer::draw(const Shape &shape)
{
    const Vec colour = Vec{float(shape.colour >> 16), float(shape.colour >> 8 & 255), float(shape.colour & 255)};
    forEachPixel(project(shape.low(), shape.high()), [&](Pixel &pixel, Vec ray) {
        const float distance = shape.hit(m_scene.eye, ray);
        // Written as a negation so that NaN counts as a miss too. Pixels start at distance 1000,
        // beyond which nothing is drawn.
        if (!(distance > 0 && distance < pixel.distance))
            return false;
        const Vec point = m_scene.eye + ray * distance, normal = shape.normalAt(point);
        pixel = {distance, normal, colour * (shape.patternAt(point, normal) / 255), shape.finish == Finish::Glowing};
        return true;
    });
}

void Renderer::castShadow(const Shape &shape, bool groundOnly)
{
    if (!shape.castsShadow)
        return;
    forEachPixel(shadowArea(shape, groundOnly), [&](Pixel &pixel, Vec ray) {
        if (pixel.isInShadow)
            return false;
        // The small step off the surface keeps the ray to the light from hitting the surface it
        // starts on.
        const Vec point = m_scene.eye + ray * pixel.distance + pixel.normal * 0.01f;
        return pixel.isInShadow = (!groundOnly || point.y < 0.1f) && shape.hit(point, m_toLight) > 0;
    });
}

// Corners and the ground around a thing get less of the ambient light.
void Renderer::darkenSurroundings(const Shape &shape)
{
    const Vec size = shape.high() - shape.low();
    const float thickness = std::min({size.x, size.y, size.z}), reach = std::min(0.45f, thickness * 0.7f);
    if (thickness < 0.12f || shape.kind == Shape::Cylinder)
        return;
    const Vec margin = Vec{reach, reach, reach} * 2;
    forEachPixel(project(shape.low() - margin, shape.high() + margin), [&](Pixel &pixel, Vec ray) {
        // Probes a point `reach` above the surface. Ground right beside a wall gives closeness 1
        // and keeps 78% of its colour; at closeness 0.5 it keeps 94.5%.
        const float closeness = 1 - shape.distanceTo(m_scene.eye + ray * pixel.distance + pixel.normal * reach) / reach;
        if (closeness > 0.01f && !pixel.glows)
            pixel.colour = pixel.colour * (1 - 0.22f * std::min(closeness * closeness, 1.f));
        // The tile is not marked, which is enough only because this runs in the constructor, where
        // all tiles are marked already.
        return false;
    });
}

Vec Renderer::shade(int x, int y) const
{
    const Pixel &pixel = m_pixels[y * width + x];
    float light = 1;
    if (!pixel.glows) {
        const float sun = pixel.isInShadow ? 0 : std::max(0.f, dot(pixel.normal, m_toLight));
        const float ambient = 0.93f + 0.1f * pixel.normal.y - 0.07f * pixel.normal.z - 0.03f * pixel.normal.x;
        // With the default light and strength 0.2, level ground gets about 1.11 in the sun and
        // 0.92 in shadow.
        light = ambient * (1.05f - m_scene.shadowStrength * 0.8f) + sun * m_scene.shadowStrength;
    }
    const float lens = dot(m_rays[y * width + x], m_forward); // darkens the corners
    return lowest(pixel.colour * (light * (0.15f + 0.85f * lens)), {1, 1, 1});
}

void Renderer::developTile(int tile, AVFrame &frame) const
{
    const int left = tile % tilesPerRow * tileSize, top = tile / tilesPerRow * tileSize;
    for (int y = top; y < top + tileSize; y += 2) {
        for (int x = left; x < left + tileSize; x += 2) {
            Vec mean;
            for (int i = 0; i < 4; ++i) {
                const Vec colour = shade(x + i % 2, y + i / 2);
                // Limited-range YUV: black becomes 16 and white 16 + 219 = 235, with 0.5 added for
                // rounding.
                frame.data[0][(y + i / 2) * frame.linesize[0] + x + i % 2] =
                    uint8_t(16.5f + dot(colour, {65.5f, 128.5f, 25}));
                mean = mean + colour * 0.25f;
            }
            frame.data[1][y / 2 * frame.linesize[1] + x / 2] = uint8_t(128.5f + dot(mean, {-37.8f, -74.2f, 112}));
            frame.data[2][y / 2 * frame.linesize[2] + x / 2] = uint8_t(128.5f + dot(mean, {112, -93.8f, -18.2f}));
        }
    }
}

} // namespace footage
