/*
 * Checks the geometry, handles, copies, grouping and stored form of the shapes through their own
 * getters, without a window. A shape gets its geometry from its constructor or parsePoints(), is
 * changed by stretch() with factors and a fixed point or by control() with a handle and a pointer,
 * and updateCoordinate() moves its position to its centre. Handle numbers run through the eight
 * handles of the box first, so 9 is the first of a shape's own. Items made with new are left to
 * their parent item, while free-standing copies and groups are held in a unique_ptr.
 */
#include <Fennick/GraphicsBezier.h>
#include <Fennick/GraphicsEllipseItem.h>
#include <Fennick/GraphicsItemGroup.h>
#include <Fennick/GraphicsLineItem.h>
#include <Fennick/GraphicsTextItem.h>

#include <QFont>
#include <QLineF>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>

using namespace Fennick;

namespace {

// The using declaration makes createGroup() public, so that the tests can call it without a scene.
struct Group : GraphicsItemGroup
{
    using GraphicsItemGroup::createGroup;
};

} // namespace

TEST(GraphicsRectItem, IsCentredOnItsPosition)
{
    GraphicsRectItem shape({10, 20, 100, 50}, false, nullptr);
    // The centre is (10 + 50, 20 + 25) = (60, 45). It becomes the position, and the rectangle is
    // then given around (0, 0), so setWidth() moves both sides evenly.
    shape.updateCoordinate();
    EXPECT_EQ(shape.rect(), QRectF(-50, -25, 100, 50));
    EXPECT_EQ(shape.pos(), QPointF(60, 45));
    shape.setWidth(40);
    EXPECT_EQ(shape.rect(), QRectF(-20, -25, 40, 50));
}

TEST(GraphicsRectItem, StretchesFromWhereTheDragBegan)
{
    GraphicsRectItem shape({10, 20, 100, 50}, false, nullptr);
    // An edge handle uses one factor only: the top ignores 3 and doubles the height upwards from
    // the fixed y = 70, to -30.
    shape.stretch(HandleTop, 3, 2, shape.opposite(HandleTop));
    EXPECT_EQ(shape.rect(), QRectF(10, -30, 100, 100));
    // Each stretch starts from the rectangle before the first one, not from the last result, or
    // the height would now be 200 instead of 100.
    shape.stretch(HandleBottomRight, 3, 2, {10, 20});
    EXPECT_EQ(shape.rect(), QRectF(10, 20, 300, 100));
    // A factor of -1 mirrors about x = 10, so 10 to 110 becomes -90 to 10, and the width stays
    // positive.
    shape.stretch(HandleRight, -1, 7, {10, 45});
    EXPECT_EQ(shape.rect(), QRectF(-90, 20, 100, 50));
}

TEST(GraphicsRectItem, RoundsItsCornersUpToHalfASide)
{
    const struct
    {
        // Handle 9 runs down the right edge and follows only the pointer's y; handle 10 runs along
        // the top edge and follows only its x. Both stay between the corner (110, 20) and half a
        // side, 25 down or 50 to the left. A pointer at y = 30.9 is 10.9 down and lands at 10,
        // without the fraction.
        int handle;
        QPointF pointer, lands;
    } cases[] = {
        {9, {0, 0}, {110, 20}},  {9, {0, 30.9}, {110, 30}}, {9, {0, 80}, {110, 45}},
        {10, {80, 0}, {80, 20}}, {10, {0, 0}, {60, 20}},    {10, {500, 0}, {110, 20}},
    };
    for (const auto &[handle, pointer, lands] : cases) {
        GraphicsRectItem shape({10, 20, 100, 50}, true, nullptr);
        shape.control(handle, pointer);
        EXPECT_LT((shape.handlePos(handle) - lands).manhattanLength(), 1e-5) << handle << " to " << pointer.x();
    }
}

TEST(GraphicsRectItem, CopiesItsLookButNotItsOwnersTag)
{
    GraphicsRectItem shape({10, 20, 100, 50}, false, nullptr);
    shape.setOperationItemType(1);
    shape.setBrush(Qt::cyan);
    shape.setRotation(15);
    shape.setScale(2);
    const std::unique_ptr<GraphicsRectItem> copy(static_cast<GraphicsRectItem *>(shape.duplicate()));
    EXPECT_EQ(copy->getOperationItemType(), 0);
    EXPECT_EQ(copy->brush(), shape.brush());
    EXPECT_EQ(copy->rotation(), 15);
    EXPECT_EQ(copy->scale(), 2);
}

TEST(GraphicsEllipseItem, LosesTheSliceBetweenItsTwoAngles)
{
    GraphicsEllipseItem shape({0, 0, 100, 100}, nullptr);
    // Seen from the centre, these are at about 21 and 97 degrees. With handle 10 at 0 degrees, the
    // missing slice takes in the first and ends before the second.
    const QPointF at20Degrees(90, 35), at100Degrees(45, 10);
    EXPECT_TRUE(shape.contains(at20Degrees));
    shape.control(10, {100, 50});
    EXPECT_FALSE(shape.contains(at20Degrees));
    EXPECT_TRUE(shape.contains(at100Degrees));
    EXPECT_LT((shape.handlePos(10) - QPointF(100, 50)).manhattanLength(), 1e-9);

    GraphicsEllipseItem tooFar({0, 0, 100, 100}, nullptr);
    tooFar.control(9, {50, 100});
    EXPECT_EQ(tooFar.boundingRect(), QRectF(0, 0, 100, 100)) << "more than a whole turn is a full ellipse again";
}

TEST(GraphicsEllipseItem, IsSlicedWhereThePointerIs)
{
    // In an ellipse twice as wide as high, the angle seen from the centre is not the one in the
    // ellipse's equation: (190, 20) is seen at 18 degrees but belongs to 34. Using 18 unconverted
    // would put the handle at about 9.5 degrees, far outside the tolerance of 2.
    for (const QPointF &pointer : {QPointF(190, 20), QPointF(100, 0), QPointF(20, 10), QPointF(60, 90)}) {
        GraphicsEllipseItem shape({0, 0, 200, 100}, nullptr);
        shape.control(10, pointer);
        const QPointF edge = shape.handlePos(10);
        // remainder() brings the difference between -180 and 180, so 359 degrees counts as 1
        // degree off.
        EXPECT_LT(std::abs(std::remainder(QLineF({100, 50}, edge).angleTo({{100, 50}, pointer}), 360)), 2);
        // As an undo does.
        shape.control(10, edge);
        EXPECT_LT((shape.handlePos(10) - edge).manhattanLength(), 1e-6);
    }
}

TEST(GraphicsPolygonItem, DropsTheLastPointOfADoubleClick)
{
    const struct
    {
        QVector<QPointF> clicks;
        // The last point goes if it is no more than 1 away from the one before: (11, 10) is
        // dropped, (11, 11) stays. Two points remain even if they coincide.
        int kept;
    } cases[] = {
        {{{0, 0}, {10, 0}, {10, 10}, {10, 10}}, 3}, {{{0, 0}, {10, 0}, {10, 10}, {11, 10}}, 3},
        {{{0, 0}, {10, 0}, {10, 10}, {12, 10}}, 4}, {{{0, 0}, {10, 0}, {10, 10}, {11, 11}}, 4},
        {{{0, 0}, {10, 10}, {10, 10}}, 2},          {{{10, 10}, {10, 10}}, 2},
    };
    for (const auto &[clicks, kept] : cases) {
        for (const bool isLine : {false, true}) {
            const auto shape = isLine ? std::make_unique<GraphicsLineItem>() : std::make_unique<GraphicsPolygonItem>();
            // A zoomed view gives positions that no binary fraction holds exactly.
            const QPointF offset(100.1, 33.3 / 7);
            shape->setPos(offset * 1.7);
            for (const QPointF &click : clicks)
                shape->addPoint(click + offset);
            shape->endPoint({});
            EXPECT_EQ(shape->getPolygonPoint().size(), kept);
            // Both kinds count the eight box handles, but a line has only its point handles as
            // child items.
            EXPECT_EQ(shape->handleCount(), 8 + kept);
            EXPECT_EQ(shape->childItems().size(), isLine ? kept : 8 + kept);
        }
    }
}

TEST(GraphicsPolygonItem, GivesBackTheZoneThatItWasGiven)
{
    const QVector<QPointF> zone{{0, 0}, {100, 0}, {100, 100}};
    GraphicsPolygonItem shape;
    EXPECT_TRUE(shape.parsePoints(zone));
    // The polygon sits at the centre of its box, yet getPolygonPoint() answers in scene
    // coordinates, so the zone comes back unchanged.
    EXPECT_EQ(shape.pos(), QPointF(50, 50));
    EXPECT_EQ(shape.getPolygonPoint(), QPolygonF(zone));
}

TEST(GraphicsPolygonItem, StaysInsideThePictureWhereverItHasBeen)
{
    const QVector<QPointF> zone{{0, 0}, {640, 0}, {640, 480}, {0, 480}};
    GraphicsPolygonItem shape;
    shape.parsePoints(zone);
    // The moves add up to nought, but floating point may leave a tiny rest such as -1e-13. The
    // strict bounds below have no room for it.
    for (const double way : {700.7, 17.7, -700.7, -17.7})
        shape.moveBy(way, way);
    for (const QPointF &corner : shape.getPolygonPoint())
        EXPECT_TRUE(corner.x() >= 0 && corner.x() <= 640 && corner.y() >= 0 && corner.y() <= 480);
}

TEST(GraphicsPolygonItem, IsHitOnItsLineWhicheverWayItWasDrawn)
{
    QVector<QPointF> corners{{0, 0}, {100, 0}, {100, 100}, {0, 100}};
    for (int way = 0; way < 2; ++way) {
        GraphicsPolygonItem shape;
        shape.parsePoints(corners);
        shape.setPen(QPen(Qt::green, 4));
        // A pen of 4 covers 2 on either side of the top edge, so -1.5 and 1.5 are on the line and
        // 50 is inside.
        for (const double y : {-1.5, 0.0, 1.5, 50.0})
            EXPECT_TRUE(shape.contains(shape.mapFromScene(50, y))) << y;
        // The second pass takes the corners the other way round. Where outline and area share one
        // path, the direction can decide whether their overlap counts as inside.
        std::reverse(corners.begin(), corners.end());
    }
}

TEST(GraphicsPolygonItem, MovesAVertexToThePointer)
{
    GraphicsPolygonItem shape;
    shape.parsePoints({{0, 0}, {100, 0}, {100, 100}});
    shape.setRotation(30);
    // The pointer is in scene coordinates, so it has to be mapped into the rotated shape. Handle
    // 10 is the second point.
    shape.control(10, {70, 20});
    EXPECT_LT((shape.getPolygonPoint()[1] - QPointF(70, 20)).manhattanLength(), 1e-9);
    EXPECT_EQ(shape.collidesWithHandle({70, 20}), 10);

    const QPolygonF before = shape.getPolygonPoint();
    // Three points have the handles 9 to 11, so 12 has no point, and HandleTop belongs to the box.
    // Neither may change the polygon.
    shape.control(12, {1, 1});
    shape.control(HandleTop, {1, 1});
    EXPECT_EQ(shape.getPolygonPoint(), before);
}

TEST(GraphicsLineItem, IsItsFirstSegmentOnly)
{
    GraphicsLineItem line;
    line.parsePoints({{0, 0}, {100, 0}, {100, 100}});
    EXPECT_TRUE(line.contains({50, 0}));
    EXPECT_FALSE(line.contains({100, 50}));

    line.setPos(10, 5);
    EXPECT_EQ(line.getLinePoint()[1], QPointF(100, 0));
    EXPECT_EQ(line.getPolygonPoint()[1], QPointF(110, 5));

    const QPointF start(0, 0), end(100, 0);
    // Indexed by handle number: a box handle answers with the end of the line that stays put. 0
    // and 9 are not box handles and give a null point.
    const QPointF fixedEnds[] = {{}, end, end, end, end, start, start, start, end, {}};
    for (int handle = 0; handle <= 9; ++handle)
        EXPECT_EQ(line.opposite(handle), fixedEnds[handle]) << handle;
}

TEST(GraphicsLineItem, CanBeStretchedAsSoonAsItIsLoaded)
{
    GraphicsLineItem line;
    line.parsePoints({{0, 0}, {100, 10}});
    // No updateCoordinate() comes in between, so parsePoints() alone must prepare what stretch()
    // starts from.
    line.stretch(HandleRight, 2, 1, {});
    EXPECT_EQ(line.getPolygonPoint(), QPolygonF(QVector<QPointF>{{0, 0}, {200, 10}}));
}

TEST(GraphicsBezier, TakesThreePointsForEachCurve)
{
    const struct
    {
        bool curved;
        // After the first point, every three more make a curve and the rest are joined by lines: 5
        // points give (5 - 1) / 3 = 1 curve and 1 line.
        int points, curves, lines;
    } cases[] = {{true, 0, 0, 0}, {true, 3, 0, 2}, {true, 4, 1, 0}, {true, 5, 1, 1}, {true, 7, 2, 0}, {false, 7, 0, 6}};
    for (const auto &[curved, points, curves, lines] : cases) {
        GraphicsBezier shape(curved);
        shape.setPen(Qt::NoPen);
        QVector<QPointF> through;
        for (int i = 0; i < points; ++i)
            through.append(QPointF(i * 10, i % 2 * 50));
        shape.parsePoints(through);

        const QPainterPath path = shape.shape();
        int foundCurves = 0, foundLines = 0;
        for (int i = 0; i < path.elementCount(); ++i) {
            // A cubic curve takes three path elements, of which only the first is a
            // CurveToElement, so each curve counts once.
            foundCurves += path.elementAt(i).type == QPainterPath::CurveToElement;
            foundLines += path.elementAt(i).type == QPainterPath::LineToElement;
        }
        EXPECT_EQ(foundCurves, curves) << points << " points";
        EXPECT_EQ(foundLines, lines) << points << " points";
    }
}

TEST(GraphicsTextItem, IsABoldGreenLabelThatIsNotEditedInPlace)
{
    GraphicsTextItem label("3 layer", nullptr);
    EXPECT_EQ(label.geText(), "3 layer");
    EXPECT_EQ(label.defaultTextColor(), QColor(Qt::green));
    EXPECT_EQ(label.textInteractionFlags(), Qt::NoTextInteraction);
    label.setFontSize(24);
    EXPECT_EQ(label.font().family(), "Microsoft YaHei");
    EXPECT_EQ(label.font().pixelSize(), 24);
    EXPECT_TRUE(label.font().bold());
    label.seText("4 layer");
    EXPECT_EQ(label.geText(), "4 layer");
}

TEST(GraphicsItemGroup, StretchesItsMembersAboutTheFixedPoint)
{
    GraphicsItemGroup group;
    auto *left = new GraphicsRectItem({0, 0, 10, 20}, false, nullptr);
    auto *right = new GraphicsRectItem({50, 0, 10, 20}, false, nullptr);
    group.addToGroup(left);
    group.addToGroup(right);
    group.updateCoordinate();
    const QRectF before = group.boundingRect();

    // The right edge uses the factor 2 and ignores 3: widths go from 10 to 20, and left sides 50
    // apart end up 100 apart.
    group.stretch(HandleRight, 2, 3, group.opposite(HandleRight));
    EXPECT_EQ(left->rect().size(), QSizeF(20, 20));
    EXPECT_EQ(right->rect().left() - left->rect().left(), 100);
    EXPECT_EQ(group.boundingRect(), QRectF(before.topLeft(), QSizeF(before.width() * 2, before.height())));
}

TEST(GraphicsItemGroup, CopiesTheMembersThatCanBeCopied)
{
    GraphicsItemGroup group;
    group.addToGroup(new GraphicsTextItem("label", nullptr));
    group.addToGroup(new GraphicsRectItem({0, 0, 10, 20}, false, nullptr));
    group.updateCoordinate();
    const std::unique_ptr<QGraphicsItem> copy(group.duplicate());
    int members = 0;
    for (QGraphicsItem *child : copy->childItems())
        members += dynamic_cast<GraphicsRectItem *>(child) != nullptr;
    EXPECT_EQ(members, 1);
    // The eight box handles of the new group and the rectangle; the label is not copied.
    EXPECT_EQ(copy->childItems().size(), 8 + 1);
}

TEST(GraphicsItemGroup, GathersShapesBelowWhatTheyHaveInCommon)
{
    const Group groups;
    QGraphicsRectItem page;
    auto *first = new GraphicsRectItem({0, 0, 10, 10}, false, &page);
    auto *second = new GraphicsRectItem({20, 0, 10, 10}, false, first);
    auto *third = new GraphicsRectItem({40, 0, 10, 10}, false, &page);
    GraphicsRectItem stranger({60, 0, 10, 10}, false, nullptr);

    // The second shape is below the first, and the first and third are below the page, so the page
    // is the nearest item above both.
    EXPECT_EQ(groups.createGroup({second, third})->parentItem(), &page);
    EXPECT_EQ(second->parentItem(), third->parentItem());

    const std::unique_ptr<GraphicsItemGroup> mixed(groups.createGroup({first, &stranger}));
    EXPECT_EQ(mixed->parentItem(), nullptr);
    EXPECT_EQ(first->parentItem(), stranger.parentItem());
    // The group is destroyed before `stranger` and deletes its children, so this item on the stack
    // has to leave it first.
    mixed->removeFromGroup(&stranger);
}

TEST(GraphicsItemGroup, NeverBecomesPartOfItself)
{
    Group outer;
    auto *inner = new GraphicsRectItem({0, 0, 10, 10}, false, nullptr);
    outer.addToGroup(inner);
    // `outer` is already above `inner`; as a member of the new group it would be its own ancestor.
    // It is left out and becomes the parent instead.
    EXPECT_EQ(outer.createGroup({inner, &outer})->parentItem(), &outer);
    EXPECT_EQ(outer.parentItem(), nullptr);
}

TEST(Shapes, AreStyledThroughTheirProperties)
{
    GraphicsPolygonItem polygon;
    GraphicsItemGroup group;
    GraphicsTextItem text("label", nullptr);
    for (QObject *shape : std::initializer_list<QObject *>{&polygon, &group, &text}) {
        shape->setProperty("pen", QColor(Qt::cyan));
        shape->setProperty("brush", QColor(Qt::blue));
        shape->setProperty("position", QPointF(3, 4));
        EXPECT_EQ(shape->property("pen").value<QColor>(), QColor(Qt::cyan));
        EXPECT_EQ(shape->property("brush").value<QColor>(), QColor(Qt::blue));
        EXPECT_EQ(shape->property("position").toPointF(), QPointF(3, 4));
    }
    // setProperty() with an unknown name makes a dynamic property that reads back just as well.
    // Only a direct getter shows that the shape itself has changed.
    EXPECT_EQ(polygon.pen(), QPen(Qt::cyan));
    text.setProperty("width", 120.5);
    EXPECT_EQ(text.width(), 120.5);
}

TEST(Shapes, KeepTheirPlaceInXml)
{
    struct Stored : GraphicsRectItem
    {
        using GraphicsRectItem::GraphicsRectItem;
        using GraphicsRectItem::readBaseAttributes;
        using GraphicsRectItem::writeBaseAttributes;
    };
    Stored written({0, 0, 100, 50}, false, nullptr);
    written.setPos(12.5, -3);
    written.setRotation(30);
    written.setZValue(2);
    QString text;
    QXmlStreamWriter writer(&text);
    writer.writeStartElement("shape");
    // Only attributes are written, so the start element must be open already. In the same way, the
    // reader has to stand on the element before readBaseAttributes().
    EXPECT_TRUE(written.writeBaseAttributes(&writer));
    writer.writeEndElement();
    EXPECT_EQ(text, R"(<shape rotate="30" x="12.5" y="-3" z="2" width="100" height="50"/>)");

    Stored read({0, 0, 1, 1}, false, nullptr);
    QXmlStreamReader reader(text);
    reader.readNextStartElement();
    EXPECT_TRUE(read.readBaseAttributes(&reader));
    EXPECT_EQ(read.pos(), written.pos());
    EXPECT_EQ(read.rotation(), 30);
    EXPECT_EQ(read.zValue(), 2);
    EXPECT_EQ(read.width(), 100);
    EXPECT_EQ(read.height(), 50);
}
