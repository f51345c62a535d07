/*
 * Describes each scene as a list of still shapes, a camera, a light and a function that adds the
 * moving shapes for a given phase. describe() picks the builder by the value of the enum, and the
 * renderer later calls the stored function once per frame. In all scenes x runs to the right, y up
 * and z away from the camera, which stands near z = 0. Boxes and surfaces are placed by their
 * lowest corner, followed by their size, so things stand on each other when one's y equals the
 * other's height.
 */
#include "SceneDescription.h"

namespace footage {
namespace {

constexpr Colour oak = 0xB8935F, walnut = 0x6E5139, steel = 0xB4BABD, white = 0xECEAE4, green = 0x3F5F55;
constexpr Colour yellowPaint = 0xD6B64C, whitePaint = 0xDEDDD5;

constexpr Clothes staff{green, 0x23262B}, cook{0xF1F1EE, 0x2B2E33, 0xF4F4F2}, safetyVest{0xD9D23C, 0x2F3B4A, 0xF0F0EA};
constexpr Clothes redCoat{0xA8432F, 0x30343B}, blueShirt{0x7C9CBC, 0x3A3F4A, 0x4A3526}, beigeCoat{0xCDB592, 0x38506B};

// Directions for worker(): the first faces the camera, the second turns its back to it.
constexpr Vec towardsViewer{0, 0, -1}, away{0, 0, 1};

// The door is the middle window, which reaches down to the floor and spans x from 3.4 to 5.6. The
// glowing sign, the two handles and the first walker's start are centred on x = 4.5 and the mat
// has the door's width, so they have to move together.
void entrance(SceneDescription &scene)
{
    scene.eye = {2.2f, 3.2f, 0.2f};
    scene.target = {4.9f, 0.5f, 5.6f};
    scene.room(9, 7.5f, 0xCBC5B9, Finish::Tiles, 0xDDD8CC);
    scene.window({3.4f, 0, 7.5f}, 2.2f, 2.4f, 2);
    scene.window({0.5f, 0.5f, 7.5f}, 2.6f, 1.9f, 2);
    scene.window({5.9f, 0.5f, 7.5f}, 2.7f, 1.9f, 2);
    scene.surface({4.25f, 2.48f, 7.42f}, {0.5f, 0.18f, 0.08f}, 0x3FA765, Finish::Glowing);
    scene.surface({3.4f, 0, 6}, {2.2f, 0.015f, 1.45f}, 0x4A4D4F, Finish::Rough);
    for (const float x : {4.4f, 4.57f})
        scene.box({x, 0.8f, 7.38f}, {0.03f, 0.7f, 0.03f}, steel);
    for (const float x : {3.2f, 5.75f})
        scene.box({x, 0, 6.1f}, {0.06f, 1.5f, 0.4f}, 0xC9CFD2);
    scene.plant({2.5f, 0, 6.9f}, 1.5f);
    scene.plant({8.3f, 0, 6.8f}, 1.7f);
    scene.shelf({8.55f, 0, 2.2f}, {0.45f, 2.1f, 3.8f}, 5, oak);
    scene.table({5.9f, 0, 3.2f}, {1.6f, 0.8f, 0.9f}, oak);
    scene.goods({5.9f, 0.8f, 3.25f}, {1.6f, 0.2f, 0.35f});
    scene.goods({5.9f, 0.8f, 3.7f}, {1.6f, 0.35f, 0.35f});
    scene.table({0.6f, 0, 6.5f}, {1.4f, 0.45f, 0.5f}, walnut);
    scene.box({6.3f, 0, 6.6f}, {0.55f, 0.7f, 0.38f}, 0xB5533F, Finish::SmallTiles);
    // Captures nothing, because it is called long after this function has returned. The different
    // offsets added to `phase` keep the two walkers out of step.
    scene.addMovingShapes = [](ShapeBuilder &moving, float phase) {
        moving.walker({4.5f, 0, 6.8f}, {3.9f, 0, 3.3f}, phase + 0.1f, redCoat);
        moving.walker({5.9f, 0, 5.2f}, {7.9f, 0, 4.9f}, phase + 0.6f, beigeCoat);
    };
}

// The first worker stands at z = 4.85, in the gap between the front counter, which ends at 4.45,
// and the back counter, which begins at 5.45. What lies on the front counter has y = 0.95, its
// height.
void till(SceneDescription &scene)
{
    scene.eye = {6.2f, 3.1f, 0.3f};
    scene.target = {3.7f, 0.7f, 4.2f};
    scene.room(8, 6, 0xA98A63, Finish::Planks, 0xD9D6CB);
    // Starts at 5.97 and is 0.03 deep, so it ends exactly at the back wall of the room, which is 6
    // deep.
    scene.surface({0.8f, 0.1f, 5.97f}, {5.4f, 3, 0.03f}, green);
    scene.counter({1, 0, 5.45f}, {5, 0.9f, 0.5f}, white, oak);
    scene.shelf({1, 1.2f, 5.65f}, {5, 1.2f, 0.3f}, 3, oak);
    scene.goods({1, 0.9f, 5.55f}, {2, 0.25f, 0.3f});
    scene.counter({1.6f, 0, 3.7f}, {4, 0.95f, 0.75f}, walnut, white);
    scene.monitor({2.2f, 0.95f, 4.15f}, 0x9CC3D9);
    scene.monitor({4.6f, 0.95f, 4.15f}, 0xBFD9C4);
    scene.box({3.3f, 0.95f, 3.85f}, {0.32f, 0.36f, 0.16f}, 0xB68F5E);
    scene.box({4.25f, 0.95f, 3.8f}, {0.09f, 0.06f, 0.17f}, 0x2B2E33);
    scene.plant({1.85f, 0.95f, 4}, 0.5f);
    scene.shelf({0, 0, 1.5f}, {0.4f, 2, 3.4f}, 5, white);
    scene.plant({6.8f, 0, 5.4f}, 1.5f);
    scene.addMovingShapes = [](ShapeBuilder &moving, float phase) {
        moving.worker({3.9f, 0, 4.85f}, towardsViewer, phase, staff);
        moving.worker({3.7f, 0, 3.3f}, away, phase + 0.3f, blueShirt);
        moving.walker({1.1f, 0, 3.1f}, {2.6f, 0, 2.1f}, phase, beigeCoat);
    };
}

void shop(SceneDescription &scene)
{
    scene.eye = {4.2f, 3.6f, 0};
    scene.target = {5.6f, 0.4f, 6.5f};
    scene.room(12, 12, 0xD3D0C8, Finish::Tiles, 0xE2DDD2);
    scene.shelf({0.6f, 0, 11.5f}, {10.8f, 2.3f, 0.45f}, 5, walnut);
    scene.shelf({11.5f, 0, 4}, {0.45f, 2.3f, 7}, 5, walnut);
    scene.shelf({0, 0, 5}, {0.45f, 2.3f, 6}, 5, walnut);
    // The three free-standing shelves end at z = 9.8 and the back shelf begins at 11.5. The
    // walkers' paths depend on these gaps: one goes between the first two shelves at x from 4.6 to
    // 4.8, the other behind them at z = 10.7.
    for (const float x : {2.7f, 6.1f, 8.8f})
        scene.shelf({x, 0, 5.6f}, {0.6f, 1.6f, 4.2f}, 4, white);
    scene.surface({6, 0, 2.6f}, {3, 0.012f, 2}, 0x8B9A97, Finish::Rough);
    scene.table({6.5f, 0, 3.1f}, {2, 0.75f, 1}, oak);
    scene.goods({6.5f, 0.75f, 3.15f}, {2, 0.18f, 0.4f});
    scene.goods({6.5f, 0.75f, 3.65f}, {2, 0.35f, 0.4f});
    scene.plant({3, 0, 5.1f}, 1.1f);
    scene.addMovingShapes = [](ShapeBuilder &moving, float phase) {
        moving.walker({4.6f, 0, 4.4f}, {4.8f, 0, 8.8f}, phase + 0.15f, beigeCoat);
        moving.walker({3.5f, 0, 10.7f}, {8, 0, 10.7f}, phase, redCoat);
        moving.worker({8.2f, 0, 6.3f}, {1, 0, 0}, phase, staff);
    };
}

// Both cooks have to stay clear of the furniture. One works at z = 3.95, between the table's edge
// at 3.65 and the counter at 5.2; the other walks at x from 5.4 to 5.6, between the table's end at
// 5.0 and the counter at 6.25.
void kitchen(SceneDescription &scene)
{
    scene.eye = {1.2f, 3, 0.2f};
    scene.target = {3.8f, 0.7f, 4.3f};
    scene.room(7, 6, 0x94604B, Finish::SmallTiles, 0xE7E9E6, Finish::SmallTiles);
    scene.counter({1.5f, 0, 5.2f}, {5.45f, 0.9f, 0.78f}, 0x9BA2A6, steel);
    scene.counter({6.25f, 0, 1.5f}, {0.72f, 0.9f, 3.6f}, 0x9BA2A6, steel);
    scene.box({0.3f, 0, 5.2f}, {1.1f, 2, 0.78f}, steel);
    scene.box({0.82f, 0.7f, 5.16f}, {0.04f, 0.9f, 0.04f}, 0x33373B);
    scene.box({2.6f, 0.9f, 5.25f}, {2.2f, 0.03f, 0.65f}, 0x26282A);
    scene.box({2.5f, 2.05f, 5.3f}, {2.4f, 0.5f, 0.7f}, steel, Finish::Ribs);
    // The hob is 0.03 thick on a counter 0.9 high, hence 0.93 for the pots on it.
    scene.pot({2.95f, 0.93f, 5.55f}, 0.2f, 0.3f, 0xCED3D5);
    scene.pot({3.7f, 0.93f, 5.55f}, 0.17f, 0.14f, 0xA9653A);
    scene.pot({4.4f, 0.93f, 5.55f}, 0.22f, 0.22f, 0xCED3D5);
    scene.shelf({5.1f, 1.4f, 5.68f}, {1.7f, 0.8f, 0.3f}, 2, steel);
    scene.shelf({6.68f, 1.4f, 2}, {0.3f, 0.8f, 3}, 2, steel);
    scene.box({6.35f, 0.9f, 3}, {0.5f, 0.005f, 0.9f}, 0x666D71);
    scene.table({2.6f, 0, 2.7f}, {2.4f, 0.9f, 0.95f}, steel);
    scene.goods({2.7f, 0, 2.9f}, {2.2f, 0.45f, 0.5f});
    scene.box({3.4f, 0.9f, 3.15f}, {0.6f, 0.03f, 0.4f}, 0x5E9C62);
    for (const float x : {2.9f, 4.3f, 4.7f})
        scene.pot({x, 0.9f, 3.05f}, 0.14f, x / 30, white);
    // Stands on the floor, unlike the other pots.
    scene.pot({1.9f, 0, 4.8f}, 0.22f, 0.6f, 0x35608C);
    scene.addMovingShapes = [](ShapeBuilder &moving, float phase) {
        moving.worker({3.7f, 0, 3.95f}, towardsViewer, phase, cook);
        moving.walker({5.6f, 0, 2.3f}, {5.4f, 0, 4.7f}, phase, cook);
    };
}

void stockroom(SceneDescription &scene)
{
    scene.eye = {5.6f, 4.2f, 0};
    scene.target = {4.7f, 0.8f, 7.5f};
    scene.room(11, 16, 0x9C9E9A, Finish::Rough, 0xBFC3C1, Finish::Ribs);
    scene.rack({1.2f, 0, 4.6f}, 4, 3);
    scene.rack({7.6f, 0, 4.6f}, 4, 3);
    scene.surface({3.4f, 0, 15.9f}, {3.2f, 3.2f, 0.1f}, 0x62798B, Finish::Slats);
    // The stripes rise 0.004 above the floor. At the same height they would tie with it, and the
    // renderer keeps what it drew first at equal distance.
    for (const float x : {2.8f, 7.1f})
        scene.surface({x, 0, 2}, {0.1f, 0.004f, 13.9f}, yellowPaint, Finish::Rough);
    scene.pallet({3.05f, 0, 5.4f});
    scene.pallet({5.9f, 0, 12.5f});
    scene.addMovingShapes = [](ShapeBuilder &moving, float phase) {
        moving.walker({5.2f, 0, 5}, {4.6f, 0, 9.6f}, phase + 0.2f, safetyVest);
        moving.worker({7, 0, 8}, {1, 0, 0}, phase, blueShirt);
    };
}

void outdoors(SceneDescription &scene)
{
    // Lower than the default light and from the left, so shadows are longer: 0.67 sideways per
    // unit of height instead of 0.18. The vector need not have unit length, as the renderer
    // normalises it.
    scene.toLight = {-0.6f, 0.9f, -0.35f};
    scene.shadowStrength = 0.4f;
    // The slab reaches from y = -1 to 0, so its upper side is the ground on which the outdoor
    // scenes stand.
    scene.surface({-80, -1, -5}, {160, 1, 150}, 0x7E8284, Finish::Rough);
}

void carPark(SceneDescription &scene)
{
    // A 0 marks an empty space, so pure black cannot be used as a paint.
    static const Colour paints[] = {0xE4E5E2, 0x31556F, 0,        0x9B2F2A, 0xA9AEB2,
                                    0x2A2D31, 0,        0xE4E5E2, 0x55675B, 0xB9A98C};
    scene.eye = {9, 7.5f, -1};
    scene.target = {12.5f, 0, 13};
    outdoors(scene);
    scene.surface({-30, 0, 19.5f}, {90, 0.14f, 60}, 0x6F8557, Finish::Rough);
    scene.surface({-30, 0, 19.3f}, {90, 0.16f, 0.2f}, 0xB9B9B2);
    scene.box({-10, 0, 26}, {60, 7, 8}, 0xB79C86, Finish::Tiles);
    for (int i = 0; i < 12; ++i) {
        const float x = 2.7f * float(i) - 1;
        scene.window({x * 1.5f - 2, 1, 26}, 2.4f, 1.6f, 2);
        for (const int row : {0, 1}) {
            const float z = row == 0 ? 14.2f : 3.2f;
            scene.surface({x, 0, z}, {0.11f, 0.004f, 4.9f}, whitePaint, Finish::Rough);
            // The offset of 9 shifts the second row by one space against the first: the far row is
            // empty at i = 2 and 6, the near one at i = 3 and 7.
            if (const Colour paint = paints[(i + row * 9) % std::size(paints)])
                scene.car({x + 0.5f, 0, z + 0.3f}, paint, false);
        }
        // Trees stand at i = 0, 3, 6 and 9, which is x = 2, 10.1, 18.2 and 26.3.
        if (i % 3 == 0)
            scene.tree({x + 3, 0, 22});
    }
    scene.pot({15.3f, 0, 19.9f}, 0.07f, 7, 0x565F61);
    scene.addMovingShapes = [](ShapeBuilder &moving, float phase) {
        // Drives from x = 30 to -8 in the lane between the two rows. fmod wraps the shifted phase,
        // so at phase 0 the car is at 14.8 and at 0.6 it jumps back to 30. Both ends lie outside
        // the picture, which hides the jump.
        moving.car({30 - 38 * std::fmod(phase + 0.4f, 1.f), 0, 10}, 0xC9A23A, true);
        moving.walker({8, 0, 13.2f}, {12.5f, 0, 13.2f}, phase, redCoat);
    };
}

void office(SceneDescription &scene)
{
    scene.eye = {7.2f, 3, 0.2f};
    scene.target = {4.2f, 0.6f, 4.8f};
    scene.room(8.5f, 7.5f, 0x77808A, Finish::Tiles, 0xE3E2DC);
    scene.window({1.2f, 0.9f, 7.5f}, 4.6f, 1.6f, 4);
    scene.surface({0, 1, 4.2f}, {0.03f, 1.1f, 2.2f}, 0xF7F7F5, Finish::Glowing);
    scene.shelf({0, 0, 1.2f}, {0.4f, 1.9f, 2.5f}, 5, white);
    scene.counter({6.2f, 0, 7}, {2, 1, 0.48f}, white, oak);
    scene.box({6.5f, 1, 7.03f}, {0.6f, 0.35f, 0.42f}, 0x4A4D52);
    // The four desks are 1.65 wide and 1.7 apart, so neighbours almost touch. Everything on a desk
    // is placed relative to its corner, and the chair stands 0.3 nearer to the camera.
    for (const float x : {1.9f, 3.6f}) {
        for (const float z : {3.1f, 5.8f}) {
            scene.table({x, 0, z}, {1.65f, 0.75f, 0.85f}, 0xD9C5A0);
            scene.monitor({x + 0.5f, 0.75f, z + 0.55f}, z > 4 ? 0xDCE6EE : 0x7FA6C9);
            scene.box({x + 1.25f, 0.75f, z + 0.15f}, {0.22f, 0.03f, 0.3f}, 0xF7F7F5);
            scene.pot({x + 0.25f, 0.75f, z + 0.3f}, 0.04f, 0.1f, 0xB5533F);
            scene.chair({x + 0.8f, 0, z - 0.3f}, 0x2E3B4E);
        }
    }
    scene.plant({0.6f, 0, 6.9f}, 1.6f);
    scene.addMovingShapes = [](ShapeBuilder &moving, float phase) {
        moving.walker({6.6f, 0, 6.4f}, {6, 0, 3.4f}, phase + 0.1f, blueShirt);
        // Faces the left wall, in front of the glowing board that spans z from 4.2 to 6.4.
        moving.worker({0.65f, 0, 5.2f}, {-1, 0, 0}, phase, redCoat);
    };
}

void yard(SceneDescription &scene)
{
    scene.eye = {22, 7, 0};
    scene.target = {13.5f, 1, 15};
    outdoors(scene);
    scene.box({-14, 0, 20}, {34, 8, 12}, 0xC4C8C5, Finish::Ribs);
    scene.box({-14, 4.5f, 18.8f}, {34, 0.2f, 1.2f}, 0x6C7577);
    for (int i = 0; i < 6; ++i) {
        // The gates begin at x = -9.5, -4.5, 0.5, 5.5, 10.5 and 15.5. The one at 10.5 is dark, and
        // the lorries at 6 and -4 stand in front of those at 5.5 and -4.5.
        const float x = 5 * float(i) - 9.5f;
        scene.surface({x, 0, 19.9f}, {3.4f, 3.9f, 0.1f}, i == 4 ? 0x22282D : 0x62798B, Finish::Slats);
        scene.surface({x - 0.8f, 0, 11.5f}, {0.14f, 0.004f, 8.4f}, yellowPaint, Finish::Rough);
        scene.pot({x - 0.3f, 0, 19.5f}, 0.1f, 1, yellowPaint);
    }
    for (int i = 0; i < 12; ++i)
        scene.surface({1.4f * float(i) + 8, 0, 9.3f}, {0.6f, 0.004f, 1.5f}, whitePaint, Finish::Rough);
    scene.lorry({6, 0, 12.4f}, 0x31556F);
    scene.lorry({-4, 0, 12.4f}, 0x9B2F2A);
    for (const Vec at : {Vec{15.5f, 0, 18}, Vec{16.8f, 0, 18}, Vec{16.8f, 0, 16.6f}, Vec{10.8f, 0, 17.5f}})
        scene.pallet(at);
    scene.surface({21.5f, 0, 19}, {40, 0.1f, 60}, 0x6F8557, Finish::Rough);
    scene.tree({23.5f, 0, 24});
    scene.tree({22.5f, 0, 31});
    scene.car({21.5f, 0, 13}, 0xE4E5E2, false);
    scene.addMovingShapes = [](ShapeBuilder &moving, float phase) {
        moving.walker({13, 0, 18.5f}, {15, 0, 14}, phase, safetyVest);
        moving.worker({17.3f, 0, 16}, away, phase, safetyVest);
        // Crosses from x = 29 to -15, both outside the picture, and is at 15.8 when the phase is
        // 0.
        moving.car({29 - 44 * std::fmod(phase + 0.3f, 1.f), 0, 7}, 0x55675B, true);
    };
}

} // namespace

SceneDescription describe(Scene scene)
{
    // The order must be that of enum Scene, whose value is the index. A scene added to the enum
    // and to sceneCount but not here would leave a null pointer.
    static void (*const builders[sceneCount])(SceneDescription &) = {entrance,  till,    shop,   kitchen,
                                                                     stockroom, carPark, office, yard};
    SceneDescription description;
    builders[int(scene)](description);
    return description;
}

} // namespace footage
