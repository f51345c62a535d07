/*
 * Drives the editor with simulated mouse and keyboard input and checks the shapes that result as
 * well as the signals by which the scene announces them. The fixture notes the signals in the
 * order they arrive, so a test can demand exactly one report per finished action and none for an
 * abandoned one. Drags have a press, movements and a release, and several tests look at the state
 * in between. The last test does without the fixture, as it needs a window around the editor.
 */
#include "EditorUser.h"

#include <Fennick/DrawView.h>
#include <Fennick/GraphicsRectItem.h>

#include <QCoreApplication>
#include <QMouseEvent>
#include <QVBoxLayout>

#include <gtest/gtest.h>

#include <functional>

using namespace Fennick;

namespace {

struct Report
{
    std::string signal;
    // Null when several shapes were moved together.
    QGraphicsItem *item;
    // The distance of a move, the scale of a resize or the new position of a control point. A
    // rotation puts the old angle into x, and the other signals leave it at zero.
    QPointF value;
};

// QPointF compares with a small tolerance, so rounding in a distance or scale does not fail a
// test.
bool operator==(const Report &left, const Report &right)
{
    return left.signal == right.signal && left.item == right.item && left.value == right.value;
}

// GoogleTest calls this to describe a report when an expectation fails.
void PrintTo(const Report &report, std::ostream *out)
{
    *out << report.signal << ' ' << report.item << ' ' << report.value.x() << ", " << report.value.y();
}

class DrawTools : public testing::Test
{
protected:
    DrawTools() : scene(*editor.getScene()), user(editor)
    {
        editor.updatePixmap(QPixmap(800, 600));
        const auto note = [this](const char *signal, QGraphicsItem *item, const QPointF &value = {}) {
            reports.push_back({signal, item, value});
        };
        const auto on = [&](auto signal, auto use) { QObject::connect(&scene, signal, use); };
        on(&DrawScene::itemAdded, [=](QGraphicsItem *item) { note("added", item); });
        on(&DrawScene::itemMoved, [=](QGraphicsItem *item, const QPointF &delta) { note("moved", item, delta); });
        on(&DrawScene::itemResize,
           [=](QGraphicsItem *item, int, const QPointF &scale) { note("resize", item, scale); });
        on(&DrawScene::itemRotate, [=](QGraphicsItem *item, double old) { note("rotate", item, {old, 0}); });
        on(&DrawScene::itemControl, [=](QGraphicsItem *item, int, const QPointF &pos) { note("control", item, pos); });
        on(&DrawScene::itemsTextSelected, [=](QGraphicsItem *item) { note("text", item); });
    }

    // A square of 100 with its upper left corner there, not selected.
    GraphicsPolygonItem *square(double x, double y)
    {
        // The scene owns the square. A point such as (x + 30, y) lies on its upper edge between
        // two handles, so the tests press there to grab the shape itself rather than resize it.
        auto *zone = new GraphicsPolygonItem;
        zone->parsePoints({{x, y}, {x + 100, y}, {x + 100, y + 100}, {x, y + 100}});
        scene.addItem(zone);
        return zone;
    }

    // Declared first, because the scene reference and the user are initialised from it.
    WgtCustomDraw editor;
    DrawScene &scene;
    EditorUser user;
    std::vector<Report> reports;
};

} // namespace

// The fourth click reaches the limit and must close the polygon without a further corner. Mapping
// the same pixels to the scene at 20 zoom levels and with 20 offsets gives many fractional
// positions, at which rounding could add or lose a corner.
TEST_F(DrawTools, ClosePolygonsAtTheirLimitWithExactlySoManyCorners)
{
    DrawTool::m_nMaxPointCnt = 4;
    DrawTool::c_DrawValue = 1;
    for (int zoom = 0; zoom < 20; ++zoom) {
        for (int i = 0; i < 20; ++i) {
            const QPolygon clicks(QVector<QPoint>{{100 + i, 100}, {199, 110}, {180, 190}, {100 + i, 180}});
            user.draw(ShapePolygon, editor.getView()->mapToScene(clicks));
            ASSERT_EQ(reports.size(), 1u);
            const auto *zone = dynamic_cast<GraphicsPolygonItem *>(reports[0].item);
            ASSERT_EQ(zone->getPolygonPoint().size(), 4) << "zoomed " << zoom << " times";
            EXPECT_EQ(zone->getOperationItemType(), 1);
            EXPECT_EQ(DrawTool::c_drawShape, ShapeSelect);
            // Clearing the scene deletes the polygon, so the reports that point to it have to go
            // as well.
            scene.clear();
            reports.clear();
        }
        editor.getView()->zoomIn();
    }
}

TEST_F(DrawTools, ClosePolygonsEarlierAtARightClick)
{
    // A right click before the first corner finds nothing to close and must not create a shape.
    user.draw(ShapePolygon, {});
    user.click({50, 50}, Qt::RightButton);
    EXPECT_TRUE(scene.items().isEmpty());
    user.draw(ShapePolygon, {{100, 100}, {200, 100}});
    // The right click sets the third corner itself before it closes the polygon.
    user.click({200, 200}, Qt::RightButton);
    ASSERT_EQ(reports.size(), 1u);
    const QPolygonF corners(QVector<QPointF>{{100, 100}, {200, 100}, {200, 200}});
    EXPECT_EQ(scene.getAllDetectItems(-1).first()->getPolygonPoint(), corners);
}

TEST_F(DrawTools, ClosePolygonsEarlierAtAClickOnTheFirstCorner)
{
    // Five clicks stay below this limit, so the polygon can close in no other way than by
    // returning to its first corner.
    DrawTool::m_nMaxPointCnt = 6;
    // (103, 104) lies 5 units from the first corner, but comes when just two corners are set and
    // becomes the third. (97, 102), about 3.6 units away, comes after four corners and closes the
    // polygon without being added.
    user.draw(ShapePolygon, {{100, 100}, {200, 100}, {103, 104}, {200, 200}, {97, 102}});
    ASSERT_EQ(reports.size(), 1u);
    const QPolygonF corners(QVector<QPointF>{{100, 100}, {200, 100}, {103, 104}, {200, 200}});
    EXPECT_EQ(scene.getAllDetectItems(-1).first()->getPolygonPoint(), corners);
    EXPECT_EQ(DrawTool::c_drawShape, ShapeSelect);
}

TEST_F(DrawTools, LeaveNothingWhereNothingWasDrawn)
{
    for (const DrawShape shape : {ShapeLine, ShapeRectangle, ShapeRoundRect, ShapeEllipse, DrawShape(9)}) {
        user.draw(shape, {{100, 100}});
        EXPECT_TRUE(scene.items().isEmpty()) << shape;
    }
    // A right click on the first corner or at a second point leaves fewer than three different
    // corners, too few for an area, so the polygon is dropped.
    for (const QPointF &second : {QPointF(100, 100), QPointF(200, 100)}) {
        user.draw(ShapePolygon, {{100, 100}});
        user.click(second, Qt::RightButton);
        EXPECT_TRUE(scene.items().isEmpty());
    }
    EXPECT_TRUE(reports.empty());
}

TEST_F(DrawTools, DropWhatIsHalfDrawnWhenItIsGivenUp)
{
    // The ways to give up are the Delete key, a click with the selection tool, and a click with
    // the line tool, which by itself leaves no line.
    const std::function<void()> ways[] = {
        [&] { user.type(Qt::Key_Delete); },
        [&] {
            user.draw(ShapeSelect, {{600, 500}});
        },
        [&] {
            user.draw(ShapeLine, {{600, 500}});
        },
    };
    for (const auto &giveUp : ways) {
        user.draw(ShapePolygon, {{100, 100}, {200, 100}, {200, 200}});
        giveUp();
        EXPECT_TRUE(scene.items().isEmpty());
        // The dropped polygon must not have reached the undo history, from where Ctrl+Z could
        // bring it back.
        user.type(Qt::Key_Z, Qt::ControlModifier);
        EXPECT_TRUE(scene.items().isEmpty());
    }
    EXPECT_TRUE(reports.empty());
}

TEST_F(DrawTools, RecordMovesWhileTheRotationToolIsChosen)
{
    GraphicsPolygonItem *left = square(100, 100), *right = square(400, 100);
    left->setSelected(true);
    right->setSelected(true);
    editor.setDrawShape(ShapeRotate);
    // Pressed on the edge and not on a handle, the shapes are moved by (10, 20) despite the
    // rotation tool, and one report covers both.
    user.drag({130, 100}, {140, 120});
    EXPECT_EQ(reports, (std::vector<Report>{{"moved", nullptr, {10, 20}}}));

    scene.clearSelection();
    reports.clear();
    editor.setDrawShape(ShapeRotate);
    // The left square now starts at (110, 120), so this press hits its upper edge. With Control
    // held the drag must neither move it nor leave a report: the list below holds nothing but the
    // drag after it.
    user.drag({140, 120}, {300, 300}, Qt::ControlModifier);
    EXPECT_EQ(left->getPolygonPoint().first(), QPointF(110, 120));
    scene.clearSelection();
    user.drag({140, 120}, {130, 100});
    EXPECT_EQ(reports, (std::vector<Report>{{"moved", left, {-10, -20}}}));
}

TEST_F(DrawTools, DrawARectangleFromCornerToCornerAndAnnounceItOnce)
{
    // The second target lies up and to the left of the start, which would give a negative size if
    // the corners were not put in order.
    for (const QPointF &to : {QPointF(300, 250), QPointF(50, 40)}) {
        editor.setDrawShape(ShapeRectangle);
        user.press({100, 100});
        // The box starts at (101, 101), one unit from the press, so this first movement gives it
        // no width. It still has to grow from there.
        user.moveTo({101, 130});
        user.moveTo(to);
        const QRectF drawn = scene.selectedItems().first()->sceneBoundingRect();
        EXPECT_EQ(drawn, QRectF({101, 101}, to).normalized());
        // While the button is down the rectangle exists and is selected, but is not announced yet;
        // an early report would record an unfinished size.
        EXPECT_TRUE(reports.empty());
        user.release(to);
        EXPECT_EQ(reports, (std::vector<Report>{{"added", scene.selectedItems().first(), {}}}));
        EXPECT_EQ(scene.selectedItems().first()->sceneBoundingRect(), drawn);
        reports.clear();
    }
}

TEST_F(DrawTools, MoveOneShapeWhenTheButtonIsReleased)
{
    GraphicsPolygonItem *zone = square(100, 100);
    user.press({130, 100});
    user.moveTo({150, 140});
    // The shape's own points stay put during the drag and change at the release, by (150, 140) -
    // (130, 100) = (20, 40).
    EXPECT_EQ(zone->getPolygonPoint().first(), QPointF(100, 100));
    user.release({150, 140});
    EXPECT_EQ(zone->getPolygonPoint().first(), QPointF(120, 140));
    EXPECT_EQ(reports, (std::vector<Report>{{"moved", zone, {20, 40}}}));
}

TEST_F(DrawTools, MoveSeveralShapesAtOnce)
{
    const GraphicsPolygonItem *left = square(100, 100), *right = square(400, 100);
    user.click({130, 100});
    // Control adds the second square to the selection instead of replacing the first.
    user.click({430, 100}, Qt::LeftButton, Qt::ControlModifier);
    // The corner of one of them is no handle of both.
    user.drag({400, 100}, {410, 105});
    EXPECT_EQ(left->getPolygonPoint().first(), QPointF(110, 105));
    EXPECT_EQ(right->getPolygonPoint().first(), QPointF(410, 105));
    EXPECT_EQ(reports, (std::vector<Report>{{"moved", nullptr, {10, 5}}}));
}

TEST_F(DrawTools, ReportNoMoveThatEndsWhereItBegan)
{
    square(100, 100);
    square(400, 100);
    for (const Qt::KeyboardModifier keys : {Qt::NoModifier, Qt::ControlModifier}) {
        user.click({430, 100}, Qt::LeftButton, keys);
        user.press({130, 100}, Qt::LeftButton, keys);
        // The pointer wanders off and returns to the point of the press, so the distance is zero
        // and there is nothing to undo. The second round repeats this with Control held.
        user.moveTo({300, 300}, keys);
        user.moveTo({130, 100}, keys);
        user.release({130, 100}, Qt::LeftButton, keys);
    }
    EXPECT_TRUE(reports.empty());
}

TEST_F(DrawTools, SelectMoreWithARubberBandWhileControlIsHeld)
{
    GraphicsPolygonItem *left = square(100, 100), *right = square(400, 100);
    user.click({130, 100});
    // The band starts on empty ground and encloses the right square, which spans 400 to 500 by 100
    // to 200. With Control the left one stays selected; the same band without Control, further
    // down, replaces the selection.
    user.drag({380, 50}, {550, 250}, Qt::ControlModifier);
    EXPECT_TRUE(left->isSelected());
    EXPECT_TRUE(right->isSelected());
    EXPECT_TRUE(reports.empty()) << "nothing was dragged";

    user.drag({380, 50}, {550, 250});
    EXPECT_FALSE(left->isSelected());
    user.click({700, 500});
    EXPECT_TRUE(scene.selectedItems().isEmpty());
    // The view must not stay in rubber band mode once the band is finished.
    EXPECT_EQ(editor.getView()->dragMode(), QGraphicsView::NoDrag);
}

TEST_F(DrawTools, KeepAShapeFromBecomingFlat)
{
    GraphicsPolygonItem *zone = square(100, 100);
    user.click({130, 100});
    user.press({200, 150});
    // (200, 150) is the handle in the middle of the right edge. Dragged to x = 100 it would leave
    // no width, and a scale of zero could not be undone by scaling, so this movement is passed
    // over.
    user.moveTo({100, 170});
    EXPECT_TRUE(reports.empty());
    user.moveTo({150, 190});
    user.release({150, 190});
    EXPECT_EQ(zone->getPolygonPoint().boundingRect(), QRectF(100, 100, 50, 100));
    // The scale is that of the whole drag: 100 wide became 50, hence 0.5. The handle works
    // sideways, so the change in y counts for nothing.
    EXPECT_EQ(reports, (std::vector<Report>{{"resize", zone, {0.5, 1}}}));
}

TEST_F(DrawTools, MoveALabelWhereverItIsGrabbed)
{
    auto *label = new GraphicsTextItem("floor 3", nullptr);
    label->setPos(100, 100);
    scene.addItem(label);
    const QRectF box = label->sceneBoundingRect();
    // The two grips lie near the upper left corner and on the middle of the left edge, where a
    // polygon has handles. A label has to move from there as well. The middle is cut to a whole
    // number, as the mouse moves in pixels.
    for (const QPointF &grip : {box.topLeft() + QPointF(2, 2), QPointF(box.left() + 1, int(box.center().y()))}) {
        label->setPos(100, 100);
        reports.clear();
        user.drag(grip, grip + QPointF(30, 20));
        EXPECT_EQ(label->pos(), QPointF(130, 120));
        // Pressing the label first announces it as the selected text; the move follows at the
        // release.
        EXPECT_EQ(reports, (std::vector<Report>{{"text", label, {}}, {"moved", label, {30, 20}}}));
    }
}

TEST_F(DrawTools, TurnAShapeByAHandleInWholeDegrees)
{
    GraphicsPolygonItem *zone = square(300, 300);
    const struct
    {
        double before;
        QPointF to;
        // Angles are kept within one turn, with their sign: 300 + 90 = 390 becomes 30, and -300 -
        // 90 = -390 becomes -30.
        double after;
    } cases[] = {{0, {400, 300}, 90}, {300, {400, 300}, 30}, {-300, {300, 400}, -30}, {0, {350, 300}, 45}};
    for (const auto &[before, to, after] : cases) {
        reports.clear();
        zone->setRotation(before);
        zone->setSelected(true);
        // The handle is taken from the shape as it is already turned, starting on the side of its
        // upper left corner.
        const QPointF corner = zone->mapToScene(zone->handlePos(9));
        editor.setDrawShape(ShapeRotate);
        // The targets are given for an unturned square. Turning them by the old angle about its
        // centre (350, 350) makes the drag cover the same angle whatever the start.
        const QTransform turned = QTransform().translate(350, 350).rotate(before).translate(-350, -350);
        user.drag(corner, turned.map(to));
        // Whole pixels and whole degrees together may cost up to one degree.
        EXPECT_NEAR(zone->rotation(), after, 1) << "from " << before;
        EXPECT_EQ(zone->rotation(), int(zone->rotation()));
        // The report carries the angle before the drag, which is what undoing needs.
        EXPECT_EQ(reports, (std::vector<Report>{{"rotate", zone, {before, 0}}}));
    }
}

TEST_F(DrawTools, TurnALabelAboutItsMiddle)
{
    auto *label = new GraphicsTextItem("floor 3", nullptr);
    label->setPos(300, 300);
    scene.addItem(label);
    label->setSelected(true);
    const QPointF middle = label->sceneBoundingRect().center();
    const QPointF corner = label->sceneBoundingRect().topLeft();
    editor.setDrawShape(ShapeRotate);
    // The target is the corner mirrored through the middle, which makes half a turn. It may come
    // out as 180 or -180, hence the absolute value below.
    user.drag(corner, 2 * middle - corner);
    EXPECT_NEAR(std::abs(label->rotation()), 180, 2);
    EXPECT_NEAR(QLineF(label->sceneBoundingRect().center(), middle).length(), 0, 0.01);
    EXPECT_EQ(reports, (std::vector<Report>{{"rotate", label, {}}}));
}

TEST_F(DrawTools, EndADragWhoseReleaseWentElsewhere)
{
    GraphicsPolygonItem *zone = square(100, 100);
    user.click({130, 100});
    user.press({200, 150});
    user.moveTo({250, 150});
    // A movement without a pressed button shows that the release was missed. The drag must end at
    // (250, 150), the last point reached with the button down, which makes the square 150 wide;
    // (300, 300) must not count.
    QMouseEvent hover(QEvent::MouseMove, QPointF(300, 300), Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(editor.getView()->viewport(), &hover);
    EXPECT_EQ(zone->getPolygonPoint().boundingRect(), QRectF(100, 100, 150, 100));
    EXPECT_EQ(reports.size(), 1u);
    user.release({300, 300});

    // Even when another tool was used before the mouse came back.
    user.press({130, 100});
    user.moveTo({140, 120});
    user.draw(ShapeText, {{500, 500}});
    user.moveTo({600, 100});
    // The square rests where the drag had brought it, (10, 20) further on. Neither the new label's
    // click nor the later movement may carry it along.
    EXPECT_EQ(zone->getPolygonPoint().first(), QPointF(110, 120));
}

TEST_F(DrawTools, KeepTheKeyboardFromChangingWhatIsDragged)
{
    GraphicsPolygonItem *zone = square(100, 100);
    // This finished move gives Ctrl+Z something to undo, so that the key press during the next
    // drag is a real test.
    user.drag({130, 100}, {130, 150});
    user.press({130, 150});
    user.moveTo({140, 150});
    user.type(Qt::Key_Z, Qt::ControlModifier);
    user.type(Qt::Key_Right);
    user.type(Qt::Key_Delete);
    user.release({140, 150});
    // Had one of the three keys worked during the drag, the square would be gone or lie elsewhere.
    // The drag itself still counts, as 10 to the right.
    EXPECT_EQ(zone->getPolygonPoint().first(), QPointF(110, 150));
    user.type(Qt::Key_Z, Qt::ControlModifier);
    user.type(Qt::Key_Z, Qt::ControlModifier);
    // Two undo steps, one for each drag, lead back to the start.
    EXPECT_EQ(zone->getPolygonPoint().first(), QPointF(100, 100));
}

TEST(DrawTool, KeepsThePressFromTheWindowBelow)
{
    // Counts the presses and double-clicks that reach it. Qt passes a mouse event on to the parent
    // when the widget under the pointer does not accept it.
    struct Window : QWidget
    {
        void mousePressEvent(QMouseEvent *) override { ++presses; }
        void mouseDoubleClickEvent(QMouseEvent *) override { ++presses; }
        int presses = 0;
    } window;
    QVBoxLayout layout(&window);
    // Declared after the window, which becomes its parent through the layout. It is thus destroyed
    // first and leaves the window, which would otherwise delete an object on the stack.
    WgtCustomDraw editor;
    layout.addWidget(&editor);
    window.show();
    for (const DrawShape shape : {ShapeSelect, ShapeRotate, ShapeRectangle, ShapePolygon, ShapeText}) {
        for (const QEvent::Type type :
             {QEvent::MouseButtonPress, QEvent::MouseButtonRelease, QEvent::MouseButtonDblClick}) {
            // Chosen anew for each event, since a tool may fall back to selecting once it has
            // finished a shape.
            editor.setDrawShape(shape);
            QMouseEvent event(type, QPointF(50, 50), Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
            QCoreApplication::sendEvent(editor.getView()->viewport(), &event);
        }
        EXPECT_EQ(window.presses, 0) << shape;
    }
}
