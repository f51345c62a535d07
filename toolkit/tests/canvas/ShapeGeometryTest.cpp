/*
 * Runs the same geometry tests on every entry of a table of shape factories. The fixture builds a
 * shape and gives it an awkward transform; each test then compares points in scene coordinates
 * before and after centring, stretching or copying. withShape hands the item to a generic lambda
 * as its concrete class, because the methods under test are not part of QGraphicsItem. Each
 * stretch is followed by updateCoordinate before the next one begins.
 */
#include <Fennick/GraphicsBezier.h>
#include <Fennick/GraphicsEllipseItem.h>
#include <Fennick/GraphicsItemGroup.h>
#include <Fennick/GraphicsLineItem.h>

#include <gtest/gtest.h>

#include <functional>
#include <memory>

using namespace Fennick;

namespace {

const QVector<QPointF> cornerPoints{{10.5, 20}, {110, 32.25}, {90, 140}, {25, 100}};

// Between 40 and 90 degrees: its own box is a small part of the ellipse's.
QGraphicsItem *slice()
{
    auto *ellipse = new GraphicsEllipseItem({10, 20, 100, 50}, nullptr);
    ellipse->control(10, {60, 0});
    return ellipse;
}

template <typename Shape>
QGraphicsItem *throughPoints(Shape *shape)
{
    shape->parsePoints(cornerPoints);
    return shape;
}

QGraphicsItem *group()
{
    auto *group = new GraphicsItemGroup;
    for (QGraphicsItem *member : {slice(), throughPoints(new GraphicsPolygonItem), throughPoints(new GraphicsLineItem)})
        group->addToGroup(member);
    return group;
}

struct Kind
{
    const char *name;
    std::function<QGraphicsItem *()> make;
};

// GoogleTest finds this by argument-dependent lookup and prints the name in messages in place of
// the object's bytes.
void PrintTo(const Kind &kind, std::ostream *out)
{
    *out << kind.name;
}

const Kind kinds[] = {
    {"Rectangle",
     [] {
         return new GraphicsRectItem({10, 20, 100, 50}, true, nullptr);
     }},
    {"Slice", slice},
    {"Polygon", [] { return throughPoints(new GraphicsPolygonItem); }},
    {"Line", [] { return throughPoints(new GraphicsLineItem); }},
    {"Bezier", [] { return throughPoints(new GraphicsBezier); }},
    {"Group", group},
};

QPolygonF scenePoints(QGraphicsItem *item)
{
    QPolygonF points;
    // These points are compared with scene points as they are, so they are not mapped again.
    if (const auto *polygon = dynamic_cast<GraphicsPolygonItem *>(item))
        return polygon->getPolygonPoint();
    if (item->type() == QGraphicsItemGroup::Type) {
        // A group has no outline of its own to compare, so its members' points are joined in child
        // order. Children with the type of a plain QGraphicsRectItem are skipped.
        for (QGraphicsItem *member : item->childItems()) {
            if (member->type() != QGraphicsRectItem::Type)
                points += scenePoints(member);
        }
        return points;
    }
    // The elements of a curve include its control points. Those move with the shape under any
    // affine map, so comparing them is enough.
    const QPainterPath outline = item->shape();
    for (int i = 0; i < outline.elementCount(); ++i)
        points.append(item->mapToScene(outline.elementAt(i)));
    return points;
}

void expectSamePlace(const QPolygonF &actual, const QPolygonF &expected)
{
    // Stops here on a different count, so the loop never indexes past the end of the shorter
    // polygon.
    ASSERT_EQ(actual.size(), expected.size());
    for (int i = 0; i < actual.size(); ++i)
        EXPECT_LT((actual[i] - expected[i]).manhattanLength(), 1e-6) << "point " << i;
}

} // namespace

class ShapeGeometry : public testing::TestWithParam<Kind>
{
protected:
    // A shape that was moved, turned and scaled, and that a rotated group has left with a transform of its own.
    ShapeGeometry() : item(GetParam().make())
    {
        item->setTransform(QTransform().shear(0.2, 0.1).translate(5, -3));
        item->setPos(13.3, 7.7);
        item->setScale(1.25);
        item->setRotation(30);
        // Comes last, so that the tests start from a shape already centred under all of the above.
        onShape([](auto &shape) { shape.updateCoordinate(); });
    }

    template <typename Use>
    void onShape(Use use)
    {
        // Fails the test if withShape does not know the item's class; otherwise the lambda's
        // checks would be skipped in silence.
        ASSERT_TRUE(withShape(item.get(), use));
    }

    std::unique_ptr<QGraphicsItem> item;
};

TEST_P(ShapeGeometry, StaysInPlaceWhenItIsCentred)
{
    // Needs a new shape, because the fixture has already centred its own.
    const std::unique_ptr<QGraphicsItem> fresh(GetParam().make());
    fresh->setPos(13.3, 7.7);
    fresh->setRotation(30);
    const QPolygonF before = scenePoints(fresh.get());
    withShape(fresh.get(), [](auto &shape) { shape.updateCoordinate(); });
    expectSamePlace(scenePoints(fresh.get()), before);
}

TEST_P(ShapeGeometry, ComesBackFromAnyStretch)
{
    const QPolygonF before = scenePoints(item.get());
    // A negative factor mirrors the shape. The same item goes through all stretches in turn, so
    // each round must restore it for the next.
    for (const QPointF &scale : {QPointF(2, 3), QPointF(-1.5, 0.5), QPointF(0.5, -2), QPointF(-2, -0.25)}) {
        for (int handle = HandleTopLeft; handle <= HandleLeft; ++handle) {
            SCOPED_TRACE(testing::Message() << "handle " << handle << ", " << scale.x() << " x " << scale.y());
            onShape([&](auto &shape) {
                // The handle opposite the dragged one is the anchor and must not move in the
                // scene.
                const QPointF fixed = shape.mapToScene(shape.opposite(handle));
                shape.stretch(handle, scale.x(), scale.y(), shape.opposite(handle));
                const QPolygonF stretched = scenePoints(item.get());
                shape.updateCoordinate();
                expectSamePlace(scenePoints(item.get()), stretched);

                // After mirroring, the anchor has another number. Handle 1 stretched by (-1.5,
                // 0.5) becomes 3, whose opposite is 7: the old bottom right corner is now the
                // bottom left. A result of 0 means that the handle keeps its number.
                const int swapped = shape.swapHandle(handle, scale);
                const int back = swapped ? swapped : handle;
                expectSamePlace({{shape.mapToScene(shape.opposite(back))}}, {{fixed}});
                // The reciprocal undoes the stretch, sign included: -1.5 * (1 / -1.5) = 1.
                shape.stretch(back, 1 / scale.x(), 1 / scale.y(), shape.opposite(back));
                shape.updateCoordinate();
                expectSamePlace(scenePoints(item.get()), before);
            });
        }
    }
}

TEST_P(ShapeGeometry, LiesUnderItsCopy)
{
    onShape([&](auto &shape) {
        // Stretched first, so the copy must take over the changed geometry and not just what the
        // factory made.
        shape.stretch(HandleRight, 1.37, 1, shape.opposite(HandleRight));
        shape.updateCoordinate();
        shape.setPen(QPen(Qt::blue, 3));
        const std::unique_ptr<QGraphicsItem> copy(shape.duplicate());
        expectSamePlace(scenePoints(copy.get()), scenePoints(item.get()));
        EXPECT_DOUBLE_EQ(copy->zValue(), 0.1);
        withShape(copy.get(), [&](auto &copied) {
            EXPECT_EQ(copied.itemType(), shape.itemType());
            EXPECT_EQ(copied.pen(), shape.pen());
            EXPECT_EQ(copied.handleCount(), shape.handleCount());
        });
    });
}

// The names become the last part of the test names, so they must be unique and made of letters,
// digits or underscores.
INSTANTIATE_TEST_SUITE_P(Kinds, ShapeGeometry, testing::ValuesIn(kinds),
                         [](const auto &info) { return std::string(info.param.name); });
