/*
 * Tests what the scene does with shapes that already lie in it: listing, aligning, distributing,
 * grouping and painting, with the undo steps of moves and groups. Most tests use a bare scene and
 * read the geometry back through getPolygonPoint(). Those that need key presses or pixels build a
 * whole editor and inspect its view and, for keys, its undo stack.
 */
#include "EditorUser.h"

#include <Fennick/DrawView.h>
#include <Fennick/GraphicsBezier.h>
#include <Fennick/ShapeCommands.h>

#include <QScrollBar>
#include <QUndoStack>
#include <qpa/qwindowsysteminterface.h>

#include <gmock/gmock.h>

using namespace Fennick;

namespace {

// The corners run clockwise from the upper left. The scene owns the shape and stacks it above
// those added before, on which the tests of order rely.
template <typename Shape>
Shape *add(DrawScene &scene, const QRectF &box, int type = 0)
{
    auto *shape = new Shape;
    shape->parsePoints({box.topLeft(), box.topRight(), box.bottomRight(), box.bottomLeft()});
    shape->setOperationItemType(type);
    // Whole numbers, without the share of a pen.
    shape->setPen(Qt::NoPen);
    scene.addItem(shape);
    return shape;
}

GraphicsTextItem *addText(DrawScene &scene, int type)
{
    auto *text = new GraphicsTextItem("floor", nullptr);
    text->setOperationItemType(type);
    scene.addItem(text);
    return text;
}

} // namespace

// A type of -1 stands for every type, other numbers filter. Shapes inside a group are left out of
// the polygon lists, but labels inside a group are still listed. The Bezier curve and the plain
// rectangle must turn up in neither the polygon nor the line list.
TEST(DrawScene, ListsEachKindOfShapeFromTheTop)
{
    DrawScene scene({});
    auto *zone = add<GraphicsPolygonItem>(scene, {0, 0, 50, 50});
    auto *shield = add<GraphicsPolygonItem>(scene, {10, 10, 50, 50}, 1);
    auto *line = add<GraphicsLineItem>(scene, {20, 20, 50, 50});
    add<GraphicsBezier>(scene, {0, 0, 50, 50});
    scene.addRect(0, 0, 10, 10);
    GraphicsTextItem *text = addText(scene, 0), *groupedText = addText(scene, 3);
    GraphicsItemGroup *group = scene.createGroup({add<GraphicsPolygonItem>(scene, {0, 0, 9, 9}), groupedText}, true);

    EXPECT_EQ(scene.getAllDetectItems(-1), (QList<GraphicsPolygonItem *>{shield, zone}));
    EXPECT_EQ(scene.getAllDetectItems(0), QList<GraphicsPolygonItem *>{zone});
    EXPECT_EQ(scene.getAllDetectedLineItems(-1), QList<GraphicsLineItem *>{line});
    EXPECT_THAT(scene.getAllTexttems(-1), testing::UnorderedElementsAre(text, groupedText));
    EXPECT_EQ(scene.getAllTexttems(3), QList<GraphicsTextItem *>{groupedText});

    // The shield stays unselected, and the members of the selected group must not count as
    // selected themselves.
    for (QGraphicsItem *item : QList<QGraphicsItem *>{zone, line, text, group})
        item->setSelected(true);
    EXPECT_EQ(scene.getSelectDetectItems(-1), QList<GraphicsPolygonItem *>{zone});
    EXPECT_EQ(scene.getSelectDetectedLineItems(-1), QList<GraphicsLineItem *>{line});
    EXPECT_EQ(scene.getSelectTexttems(-1), QList<GraphicsTextItem *>{text});
    scene.setSelected(false);
    EXPECT_TRUE(scene.selectedItems().isEmpty());
}

TEST(DrawScene, AlignsTheSelectionWithItsTopmostShape)
{
    const QRectF reference(75.5, 100.5, 50, 40), other(300, 200, 100, 20);
    // The reference's right edge ends at 75 + 50 = 125 for AlignRights, so the other shape, 100
    // wide, starts at 25. For AlignCenterY the reference's centre is at 100.5 + 20 = 120.5, so the
    // other, 20 high, starts at 110.5. The Same... types keep the upper left corner.
    const struct
    {
        AlignType type;
        QRectF reference, other;
    } cases[] = {
        // Edges are lined up with the reference's centre in whole units, so that the reference itself moves, too.
        {AlignTops, {75.5, 100, 50, 40}, {300, 100, 100, 20}}, {AlignBottoms, {75.5, 100, 50, 40}, {300, 120, 100, 20}},
        {AlignLefts, {75, 100.5, 50, 40}, {75, 200, 100, 20}}, {AlignRights, {75, 100.5, 50, 40}, {25, 200, 100, 20}},
        {AlignCenterY, reference, {300, 110.5, 100, 20}},      {AlignCenterX, reference, {50.5, 200, 100, 20}},
        {AlignCenters, reference, {50.5, 110.5, 100, 20}},     {SameWidth, reference, {300, 200, 50, 20}},
        {SameHeight, reference, {300, 200, 100, 40}},          {SameSize, reference, {300, 200, 50, 40}},
    };
    for (const auto &[type, newReference, newOther] : cases) {
        SCOPED_TRACE(type);
        DrawScene scene({});
        auto *below = add<GraphicsPolygonItem>(scene, other);
        auto *top = add<GraphicsPolygonItem>(scene, reference);
        auto *text = addText(scene, 0);
        // The label goes to the bottom, so that among the selected items the reference is the
        // topmost. The shape added next lies higher still, but is not selected and must neither
        // move nor serve as reference.
        text->stackBefore(below);
        auto *untouched = add<GraphicsPolygonItem>(scene, other);
        for (QGraphicsItem *item : QList<QGraphicsItem *>{below, top, text})
            item->setSelected(true);
        scene.align(type);
        EXPECT_EQ(top->getPolygonPoint().boundingRect(), newReference);
        EXPECT_EQ(below->getPolygonPoint().boundingRect(), newOther);
        EXPECT_EQ(untouched->getPolygonPoint().boundingRect(), other);
    }
}

TEST(DrawScene, DistributesTheSelectionWithEqualGaps)
{
    DrawScene scene({});
    // With nothing selected, the call has to return without harm.
    scene.align(DistributeVertically);
    QList<GraphicsPolygonItem *> shapes;
    for (const double x : {300, 0, 20, 100})
        shapes.append(add<GraphicsPolygonItem>(scene, {x, x / 10, 40, 10}));
    const auto lefts = [&] {
        QList<double> lefts;
        for (const GraphicsPolygonItem *shape : shapes)
            lefts.append(shape->getPolygonPoint().boundingRect().left());
        return lefts;
    };
    shapes[0]->setSelected(true);
    // A single selected shape has no neighbours to be spaced from, so nothing may move.
    scene.align(DistributeHorizontally);
    EXPECT_EQ(lefts(), (QList<double>{300, 0, 20, 100}));
    for (GraphicsPolygonItem *shape : shapes)
        shape->setSelected(true);
    scene.align(DistributeHorizontally);
    // The outermost shapes stay at 0 and 300. Between 0 and 340 lie four shapes of 40, which
    // leaves (340 - 160) / 3 = 60 for each gap and puts the inner two at 100 and 200. The list
    // keeps the order of creation, not that of position.
    EXPECT_EQ(lefts(), (QList<double>{300, 0, 100, 200}));
}

TEST(DrawScene, GroupsShapesAndTakesThemApartWhereTheyAre)
{
    DrawScene scene({});
    EXPECT_EQ(scene.createGroup({}, true), nullptr);
    auto *left = add<GraphicsPolygonItem>(scene, {0, 0, 50, 50});
    auto *right = add<GraphicsPolygonItem>(scene, {100, 100, 50, 50});
    GraphicsItemGroup *group = scene.createGroup({right, left}, true);
    // Ascending order begins at the bottom: the group lies beneath its own members.
    EXPECT_EQ(scene.items(Qt::AscendingOrder).first(), group);
    // Doubling about the scene's origin turns the right square's corner from (100, 100) into (200,
    // 200) and its side from 50 into 100. The move then adds (10, 20), hence (210, 220). Both
    // changes must survive when the group is taken apart, which also leaves the members selected.
    group->stretch(HandleBottomRight, 2, 2, group->mapFromScene(0, 0));
    group->updateCoordinate();
    group->moveBy(10, 20);
    scene.destroyGroup(group);
    EXPECT_EQ(scene.getSelectDetectItems(-1), (QList<GraphicsPolygonItem *>{right, left}));
    EXPECT_EQ(left->getPolygonPoint().boundingRect(), QRectF(10, 20, 100, 100));
    EXPECT_EQ(right->getPolygonPoint().boundingRect(), QRectF(210, 220, 100, 100));
}

TEST(DrawScene, ReportsAHeldArrowKeyOnce)
{
    WgtCustomDraw editor;
    EditorUser user(editor);
    // The picture makes the scene larger than the view, so that there is something to scroll.
    editor.updatePixmap(QPixmap(3000, 3000));
    auto *zone = add<GraphicsPolygonItem>(*editor.getScene(), {100, 100, 50, 50});
    const auto press = [&](QEvent::Type type, bool repeated) {
        // Goes in through the window system's interface, which can mark a press as repeated, and
        // is delivered before the call returns.
        QWindowSystemInterface::handleKeyEvent<QWindowSystemInterface::SynchronousDelivery>(
            editor.windowHandle(), type, Qt::Key_Right, Qt::NoModifier, {}, repeated);
    };
    const int scrolled = editor.getView()->horizontalScrollBar()->value();
    zone->setSelected(true);
    press(QEvent::KeyPress, false);
    // A held key arrives as pairs of release and press marked as repeats. With the first press
    // that makes five steps, from 100 to 105, but the real release at the end must leave a single
    // undo step.
    for (int i = 0; i < 4; ++i) {
        press(QEvent::KeyRelease, true);
        press(QEvent::KeyPress, true);
    }
    press(QEvent::KeyRelease, false);
    EXPECT_EQ(zone->getPolygonPoint().first(), QPointF(105, 100));
    EXPECT_EQ(editor.findChild<QUndoStack *>()->count(), 1);
    EXPECT_EQ(editor.getView()->horizontalScrollBar()->value(), scrolled);

    // Without a selection the same key scrolls the view and records nothing.
    zone->setSelected(false);
    user.type(Qt::Key_Right);
    EXPECT_EQ(editor.findChild<QUndoStack *>()->count(), 1);
    EXPECT_GT(editor.getView()->horizontalScrollBar()->value(), scrolled);
}

TEST(DrawScene, ShowsTheNewestPictureUnderAGrid)
{
    WgtCustomDraw editor;
    const EditorUser user(editor);
    // Scene coordinates have to be mapped first, as the scene need not start at the viewport's
    // corner.
    const auto colourAt = [&](int x, int y) {
        const QPoint place = editor.getView()->mapFromScene(x, y);
        return editor.getView()->viewport()->grab().toImage().pixelColor(place);
    };
    EXPECT_EQ(colourAt(30, 30), QColor(Qt::white));
    // A grid line passes through x = 20, and below one is expected at y = 20; (30, 30) lies
    // between the lines and shows the bare background.
    EXPECT_NE(colourAt(20, 30), QColor(Qt::white));
    // The second round proves that a new picture replaces the one before.
    for (const QColor &colour : {QColor(Qt::blue), QColor(Qt::red)}) {
        QPixmap picture(400, 400);
        picture.fill(colour);
        editor.updatePixmap(picture);
        EXPECT_EQ(colourAt(30, 30), colour);
        EXPECT_NE(colourAt(30, 20), colour);
    }
}

TEST(GroupCommands, JoinAndSeparateTheSameShapes)
{
    DrawScene scene({});
    QUndoStack history;
    auto *left = add<GraphicsPolygonItem>(scene, {0, 0, 50, 50});
    auto *right = add<GraphicsPolygonItem>(scene, {100, 100, 50, 50});
    const QPolygonF place = left->getPolygonPoint();
    // A grouped pair is missing from the list of polygons and counts as one selected item, the
    // group. The place of the left square must be the same in either state.
    const auto expectGrouped = [&](bool grouped) {
        EXPECT_EQ(scene.getAllDetectItems(-1).size(), grouped ? 0 : 2);
        EXPECT_EQ(scene.selectedItems().size(), grouped ? 1 : 2);
        EXPECT_EQ(left->group() && left->group() == right->group(), grouped);
        EXPECT_EQ(left->getPolygonPoint(), place);
    };

    GraphicsItemGroup *group = scene.createGroup({left, right}, true);
    // push() runs the command's redo() at once, although createGroup() has already joined the
    // shapes, so redo() must cope with a group that exists.
    history.push(new GroupShapeCommand(group, &scene));
    expectGrouped(true);
    history.push(new UnGroupShapeCommand(group, &scene));
    // Each round goes back over both commands and forward again, ending separated as it began. The
    // second round shows that the commands can be repeated.
    for (int round = 0; round < 2; ++round) {
        expectGrouped(false);
        history.undo();
        expectGrouped(true);
        EXPECT_EQ(group->childItems().size(), 8 + 2) << "its handles stay in it";
        history.undo();
        expectGrouped(false);
        history.redo();
        expectGrouped(true);
        history.redo();
    }
    const ShapePointer watched = group;
    // The history ends with the shapes separated and the group out of use. Clearing it must delete
    // the group, which empties the watching pointer, but leave the two squares in the scene.
    history.clear();
    EXPECT_FALSE(watched);
    EXPECT_EQ(scene.getAllDetectItems(-1).size(), 2);
}
