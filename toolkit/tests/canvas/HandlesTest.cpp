/*
 * Checks the handles of rectangles and polygons, which are child items of their shape: when they
 * show, where they lie, which one a drag continues with after mirroring, and how near a point must
 * be to hit one. Numbers 1 to 8 run clockwise round the box from its top left corner, and a
 * polygon's vertices follow from 9.
 */
#include <Fennick/GraphicsPolygonItem.h>
#include <Fennick/GraphicsRectItem.h>

#include <QGraphicsScene>
#include <QGraphicsView>

#include <gtest/gtest.h>

using namespace Fennick;

namespace {

int shownHandles(const QGraphicsItem &shape)
{
    int shown = 0;
    for (const QGraphicsItem *handle : shape.childItems())
        shown += handle->isVisible();
    return shown;
}

} // namespace

TEST(Handles, ShowOnTheBoxOfASelectedShapeOnly)
{
    QGraphicsScene scene;
    auto *shape = new GraphicsRectItem({10, 20, 100, 50}, false, nullptr);
    scene.addItem(shape);
    EXPECT_EQ(shownHandles(*shape), 0);
    shape->setSelected(true);
    EXPECT_EQ(shownHandles(*shape), 8);
    shape->setSelected(false);
    EXPECT_EQ(shownHandles(*shape), 0);

    const QPointF clockwise[] = {{10, 20}, {60, 20}, {110, 20}, {110, 45}, {110, 70}, {60, 70}, {10, 70}, {10, 45}};
    for (int i = 0; i < 8; ++i) {
        // Opposite handles are four numbers apart: handle 1 at (10, 20) faces handle 5 at (110,
        // 70). Numbers beyond the box give a null point.
        EXPECT_EQ(shape->handlePos(i + 1), clockwise[i]);
        EXPECT_EQ(shape->opposite(i + 1), clockwise[(i + 4) % 8]);
    }
    EXPECT_EQ(shape->handlePos(9), QPointF());
    EXPECT_EQ(shape->opposite(9), QPointF());
}

TEST(Handles, StayHiddenInAGroup)
{
    QGraphicsScene scene;
    QGraphicsItemGroup group;
    scene.addItem(&group);
    // Declared after its group, the shape is destroyed first and detaches itself, so the group
    // never deletes a child that lives on the stack.
    GraphicsRectItem shape({0, 0, 100, 50}, false, &group);
    shape.setSelected(true);
    EXPECT_FALSE(shape.isSelected());
    EXPECT_EQ(shownHandles(shape), 0);
    scene.removeItem(&group);
}

TEST(Handles, ChangePlacesWhenTheShapeIsMirrored)
{
    // Mirroring both ways takes corner 1 to 5, and left to right only takes it to 3. The result is
    // 0 when the handle keeps its number, as for the top edge 2 mirrored left to right, or when it
    // is not on the box.
    const struct
    {
        int dragged;
        QPointF scale;
        int becomes;
    } cases[] = {
        {1, {-1, -1}, 5}, {1, {1, -1}, 7}, {1, {-1, 1}, 3}, {1, {0, -1}, 3},  {3, {-1, -1}, 7},
        {3, {1, -1}, 5},  {3, {-1, 1}, 1}, {5, {1, -1}, 3}, {5, {-1, 1}, 7},  {7, {1, -1}, 1},
        {7, {-1, 1}, 5},  {2, {-1, 1}, 0}, {2, {1, -1}, 6}, {6, {1, -1}, 2},  {4, {-1, 1}, 8},
        {8, {-1, 1}, 4},  {4, {1, -1}, 0}, {3, {2, 2}, 0},  {9, {-1, -1}, 0}, {0, {-1, -1}, 0},
    };
    const GraphicsPolygonItem shape;
    for (const auto &[dragged, scale, becomes] : cases)
        EXPECT_EQ(shape.swapHandle(dragged, scale), becomes) << dragged << " by " << scale.x() << ", " << scale.y();
}

TEST(Handles, AreHitWhereTheyArePaintedAtAnyZoom)
{
    QGraphicsScene scene(0, 0, 400, 400);
    GraphicsPolygonItem shape;
    shape.parsePoints({{100, 100}, {300, 100}, {300, 300}, {120, 300}});
    scene.addItem(&shape);
    const auto hitBeside = [&](double distance) { return shape.collidesWithHandle({300 + distance, 300 + distance}); };

    // The third vertex is 9 + 2 = 11, and it wins over box handle 5 at the same point.
    EXPECT_EQ(hitBeside(0), 11) << "the vertex lies over the corner of the box";
    EXPECT_EQ(shape.collidesWithHandle({100, 300}), HandleBottomLeft);
    EXPECT_EQ(hitBeside(3.5), 11);
    EXPECT_EQ(hitBeside(6), HandleNone);

    QGraphicsView view(&scene);
    // The reach is kept in pixels: 14 units at a quarter scale are 3.5 pixels and hit. At 0.25 *
    // 16 = 4, 0.9 units are 3.6 pixels and hit, while 2 units are 8 and miss.
    view.scale(0.25, 0.25);
    EXPECT_EQ(hitBeside(14), 11);
    view.scale(16, 16);
    EXPECT_EQ(hitBeside(0.9), 11);
    EXPECT_EQ(hitBeside(2), HandleNone);
    scene.removeItem(&shape);
}
