/*
 * Paints shapes and compares single pixels with the colours expected there. The simpler tests hand
 * a shape straight to paint() through painted() and read the picture back with at(). The handle
 * tests add a QGraphicsScene to get hover events and magnification. The last test shows a whole
 * editor window and compares what is on the screen with the same window after a forced repaint.
 */
#include <Fennick/DrawView.h>
#include <Fennick/GraphicsBezier.h>
#include <Fennick/GraphicsEllipseItem.h>
#include <Fennick/GraphicsItemGroup.h>
#include <Fennick/GraphicsLineItem.h>
#include <Fennick/WgtCustomDraw.h>

#include <QCoreApplication>
#include <QGraphicsSceneHoverEvent>
#include <QPainter>
#include <QScreen>
#include <QStyleOptionGraphicsItem>

#include <gtest/gtest.h>

using namespace Fennick;

namespace {

// The shape on white, at twice the device pixels when `zoom` is 2. Its own point (0, 0) is pixel (20, 20).
QImage painted(QGraphicsItem &shape, QStyle::State state = QStyle::State_None, double zoom = 1)
{
    QImage picture(140, 140, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    // Translating before scaling keeps the shape's origin on pixel (20, 20) at any zoom.
    painter.translate(20, 20);
    painter.scale(zoom, zoom);
    QStyleOptionGraphicsItem option;
    option.state = state;
    shape.paint(&painter, &option, nullptr);
    return picture;
}

// Takes the shape's own coordinates, from -20 to 119, and fits only pictures painted at zoom 1.
QColor at(const QImage &picture, int x, int y)
{
    return picture.pixelColor(x + 20, y + 20);
}

// Grabs what the screen holds instead of rendering the widget anew, which would hide stale pixels.
// Pending paint events have to run first.
QImage onScreen(QWidget &window)
{
    QCoreApplication::processEvents();
    return window.screen()->grabWindow(window.winId()).toImage();
}

// The corners are those of the rectangle {100, 100, 81, 61}, so the shapes of the last test cover
// the same box.
template <typename Shape>
Shape *throughPoints(Shape *shape)
{
    shape->parsePoints({{100, 100}, {181, 100}, {181, 161}, {100, 161}});
    return shape;
}

// Equals red with alpha 100 on white: 255 - 100 = 155 in green and blue.
const QColor paleRed(255, 155, 155);
const QColor white(Qt::white);
const QColor frameBlue("lightskyblue");

} // namespace

TEST(ShapePainting, FillsARectangleAndMarksTheFixedPointOfItsStretch)
{
    GraphicsRectItem shape({0, 0, 100, 60}, false, nullptr);
    // Factors of 1 leave the rectangle as it is and only set the fixed point (30, 20). The blue
    // pixels checked below lie 5 to its left and 5 beneath it.
    shape.stretch(HandleBottomRight, 1, 1, {30, 20});
    const QImage plain = painted(shape);
    EXPECT_EQ(at(plain, 50, 50), paleRed);
    EXPECT_EQ(at(plain, 1, 1), paleRed);
    EXPECT_EQ(at(plain, -1, 30), white);
    EXPECT_EQ(at(plain, 25, 20), QColor(Qt::blue));
    EXPECT_EQ(at(plain, 30, 25), QColor(Qt::blue));

    shape.setOperationItemType(1);
    shape.setPen(QPen(Qt::black, 3));
    EXPECT_EQ(at(painted(shape), 50, 0), QColor(255, 125, 125));

    GraphicsRectItem rounded({0, 0, 100, 60}, true, nullptr);
    EXPECT_EQ(at(painted(rounded), 1, 1), white);
    EXPECT_EQ(at(painted(rounded), 50, 1), paleRed);
}

TEST(ShapePainting, LeavesTheMissingSliceOfAnEllipseOpen)
{
    GraphicsEllipseItem shape({0, 0, 100, 100}, nullptr);
    EXPECT_EQ(at(painted(shape), 90, 35), paleRed);
    EXPECT_EQ(at(painted(shape), 2, 2), white);
    // Puts handle 10 at 0 degrees, which opens the slice above it. Seen from the centre, (90, 35)
    // is at about 21 degrees and falls into the gap; (90, 65) is at -21 degrees and stays filled.
    shape.control(10, {100, 50});
    EXPECT_EQ(at(painted(shape), 90, 35), white);
    EXPECT_EQ(at(painted(shape), 90, 65), paleRed);
}

TEST(ShapePainting, TellsDetectionZonesFromShieldZonesByTheirOutline)
{
    GraphicsPolygonItem zone;
    for (const QPointF &corner : {QPointF(0, 0), QPointF(100, 0), QPointF(100, 100), QPointF(0, 100)})
        zone.addPoint(corner);
    EXPECT_EQ(at(painted(zone), 50, 0), QColor(Qt::green));
    EXPECT_EQ(at(painted(zone), 50, 50), white);
    zone.setOperationItemType(1);
    // This is the edge from the last corner back to the first, which was never added a second
    // time.
    EXPECT_EQ(at(painted(zone), 0, 50), QColor(Qt::red));
    EXPECT_EQ(zone.pen().width(), 2);
}

TEST(ShapePainting, DrawsTheFirstSegmentOfALineFivePixelsWide)
{
    GraphicsLineItem line;
    line.parsePoints({{0, 50}, {100, 50}, {100, 100}});
    const QImage picture = painted(line);
    // Five pixels centred on y = 50 reach from 47.5 to 52.5, so rows 48 and 51 are red and 54 is
    // not. The point (100, 80) is on the second segment.
    EXPECT_EQ(at(picture, 50, 48), QColor(Qt::red));
    EXPECT_EQ(at(picture, 50, 51), QColor(Qt::red));
    EXPECT_EQ(at(picture, 50, 54), white);
    EXPECT_EQ(at(picture, 100, 80), white);
}

TEST(ShapePainting, ShowsTheControlPointsOfASelectedCurve)
{
    GraphicsBezier curve;
    for (const QPointF &point : {QPointF(0, 100), QPointF(0, 0), QPointF(100, 0), QPointF(100, 100)})
        curve.addPoint(point);
    // Halfway along, the curve is at y = (100 + 3 * 0 + 3 * 0 + 100) / 8 = 25. The point (50, 0)
    // is midway between the two inner control points, where only a selected curve shows its guide
    // line.
    EXPECT_EQ(at(painted(curve), 50, 25), QColor(Qt::black));
    EXPECT_EQ(at(painted(curve), 50, 0), white);
    EXPECT_EQ(at(painted(curve, QStyle::State_Selected), 50, 0), QColor(Qt::lightGray));
}

TEST(ShapePainting, FramesASelectedShapeUnlessItIsTooSmallToSee)
{
    GraphicsRectItem shape({0, 0, 100, 60}, false, nullptr);
    shape.setBrush(Qt::NoBrush);
    const QImage selected = painted(shape, QStyle::State_Selected);
    EXPECT_EQ(at(selected, 50, 60), frameBlue);
    EXPECT_EQ(at(selected, 100, 30), frameBlue);
    EXPECT_EQ(at(selected, 50, 30), white);
    EXPECT_EQ(at(painted(shape), 50, 60), white);

    // Searches the whole picture because at() does not follow the zoom. At 0.05 the shape measures
    // 5 by 3 pixels and keeps its frame.
    const auto showsFrame = [&](double zoom) {
        const QImage picture = painted(shape, QStyle::State_Selected, zoom);
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x) {
                if (picture.pixelColor(x, y) == frameBlue)
                    return true;
            }
        }
        return false;
    };
    EXPECT_TRUE(showsFrame(0.05));
    EXPECT_FALSE(showsFrame(0.016)) << "0.96 pixels high";
}

TEST(ShapePainting, KeepsThePenAndBrushOfAPreview)
{
    GraphicsBezier curve;
    for (const QPointF &point : {QPointF(2, 32), QPointF(62, 32)})
        curve.addPoint(point);
    const QImage preview = curve.image().toImage();
    EXPECT_EQ(preview.size(), QSize(64, 64));
    EXPECT_EQ(preview.pixelColor(30, 32), QColor(Qt::black));
    EXPECT_EQ(preview.pixelColor(30, 10).alpha(), 0);
    // Read after image(), so a pen or brush that was changed for the preview and not put back
    // would show here.
    EXPECT_EQ(curve.pen(), QPen(Qt::black));
    EXPECT_EQ(curve.brush(), QBrush(Qt::white));
}

TEST(ShapePainting, DrawsBoxHandlesAsSquaresAndPointsAsDots)
{
    QGraphicsScene scene;
    auto *square = new SizeHandleRect(nullptr, HandleTop, false);
    scene.addItem(square);
    EXPECT_FALSE(square->isVisible());
    EXPECT_EQ(at(painted(*square), 0, 0), white);
    EXPECT_EQ(at(painted(*square), -4, -4), QColor(Qt::black));

    square->setState(HandleVisible);
    QGraphicsSceneHoverEvent enter(QEvent::GraphicsSceneHoverEnter);
    scene.sendEvent(square, &enter);
    // Setting the same state again must not take away the hover colour.
    square->setState(HandleVisible);
    EXPECT_EQ(at(painted(*square), 0, 0), QColor(Qt::blue));
    square->setState(HandleVisibleActive);
    EXPECT_EQ(at(painted(*square), 0, 0), white);

    SizeHandleRect dot(nullptr, 9, true);
    EXPECT_EQ(at(painted(dot), 0, 0), QColor(Qt::green));
    EXPECT_EQ(at(painted(dot), -3, 0), QColor(Qt::red));
    EXPECT_EQ(at(painted(dot), -4, -4), white);
}

TEST(ShapePainting, KeepsTheHandlesOfAZoomedShapeSmall)
{
    QGraphicsScene scene(0, 0, 100, 100);
    auto *handle = new SizeHandleRect(nullptr, HandleTop, false);
    scene.addItem(handle);
    handle->setPos(50, 50);
    handle->setState(HandleVisible);
    QImage picture(400, 400, QImage::Format_RGB32);
    picture.fill(Qt::red);
    QPainter painter(&picture);
    // Rendering 100 units onto 400 pixels magnifies four times and puts the handle at (200, 200).
    // Its corner, 4 out at zoom 1, would reach 16 pixels out if it grew too, but 6 pixels out must
    // be background.
    scene.render(&painter);
    EXPECT_EQ(picture.pixelColor(197, 197), white);
    EXPECT_EQ(picture.pixelColor(194, 200), QColor(Qt::red));
    EXPECT_EQ(picture.pixelColor(206, 200), QColor(Qt::red));
}

TEST(ShapePainting, LeavesNothingBehindAtAnyZoom)
{
    for (const double zoom : {1, 6}) {
        // Each item goes into the scene of its own editor, so the shapes are made anew for each
        // zoom. A pen of 7 reaches 3.5 beyond the outline, and that margin has to be repainted as
        // well.
        auto *outlined = new GraphicsRectItem({100, 100, 81, 61}, true, nullptr);
        outlined->setPen(QPen(Qt::red, 7));
        auto *ellipse = new GraphicsEllipseItem({100, 100, 81, 61}, nullptr);
        ellipse->setPen(QPen(Qt::red, 7));
        auto *group = new GraphicsItemGroup;
        group->addToGroup(throughPoints(new GraphicsPolygonItem));
        for (QGraphicsItem *item : std::initializer_list<QGraphicsItem *>{
                 new GraphicsRectItem({100, 100, 81, 61}, false, nullptr), outlined, ellipse, group,
                 throughPoints(new GraphicsPolygonItem), throughPoints(new GraphicsLineItem),
                 throughPoints(new GraphicsBezier)}) {
            WgtCustomDraw editor;
            editor.resize(900, 700);
            editor.getView()->scale(zoom, zoom);
            editor.getView()->centerOn(150, 130);
            editor.show();
            // The first grab shows what the shape's own updates left, the second what a full
            // repaint gives. They differ if a change leaves old pixels behind, for instance
            // because a bounding rectangle is too small.
            const auto expectCleanScreen = [&](const char *after) {
                const QImage seen = onScreen(editor);
                editor.getView()->viewport()->update();
                EXPECT_TRUE(seen == onScreen(editor)) << typeid(*item).name() << ' ' << after << " at " << zoom;
            };
            // The steps call updateCoordinate(), stretch() and opposite(), which QGraphicsItem
            // lacks, so the shape comes in under its own type.
            withShape(item, [&](auto &shape) {
                shape.updateCoordinate();
                editor.getScene()->addItem(item);
                item->setSelected(true);
                expectCleanScreen("selected");
                item->moveBy(20, 15);
                expectCleanScreen("moved");
                shape.stretch(HandleBottomRight, 0.8, 0.7, shape.opposite(HandleBottomRight));
                expectCleanScreen("being stretched");
                shape.updateCoordinate();
                expectCleanScreen("stretched");
                item->setSelected(false);
                expectCleanScreen("deselected");
                item->hide();
                expectCleanScreen("gone");
            });
        }
    }
}
