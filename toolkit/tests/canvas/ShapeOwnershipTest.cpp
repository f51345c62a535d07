/*
 * Checks that no shape outlives its editor, whatever the user or the page did before it closed.
 * Each scenario starts from one drawn triangle in an editor that is then destroyed, often in the
 * middle of a gesture, while guarded pointers to every shape reported by itemAdded are kept
 * outside. They must all be null afterwards. A second editor then has to draw, move and undo as
 * usual, which shows that no state carried over from the first gets in its way.
 */
#include "EditorUser.h"

#include <Fennick/ShapeCommands.h>

#include <gtest/gtest.h>

#include <functional>
#include <memory>

using namespace Fennick;

namespace {

const QVector<QPointF> triangle{{100, 100}, {200, 100}, {200, 200}};

// Events after the first zone has been drawn. Each of these once left a dangling shape pointer in a tool or an undo
// command, or leaked a shape.
struct Scenario
{
    const char *name;
    std::function<void(std::unique_ptr<WgtCustomDraw> &, EditorUser &)> run;
};

void PrintTo(const Scenario &scenario, std::ostream *out)
{
    *out << scenario.name;
}

void drawTriangle(EditorUser &user)
{
    user.draw(ShapePolygon, triangle);
    // The right click ends the polygon; without it the three corners remain a half-drawn shape.
    user.click({150, 250}, Qt::RightButton);
}

void undoAndRedoAll(EditorUser &user)
{
    for (const int key : {Qt::Key_Z, Qt::Key_Y}) {
        // Five of each outnumber the steps that come before, so the keys are also pressed when
        // nothing is left to undo or redo.
        for (int i = 0; i < 5; ++i)
            user.type(key, Qt::ControlModifier);
    }
}

// Leaves the button down, so the caller decides what happens in mid-gesture. The start (125, 175)
// is outside the triangle's outline but within its box, which is enough to grab it.
void beginDrag(WgtCustomDraw &editor, EditorUser &user, DrawShape shape)
{
    editor.setDrawShape(shape);
    user.press({125, 175});
    user.moveTo({300, 320});
}

const Scenario scenarios[] = {
    {"CloseAfterDrawing", [](auto &, auto &) {}},
    {"CloseAfterUndo", [](auto &, auto &user) { user.type(Qt::Key_Z, Qt::ControlModifier); }},
    {"CloseAfterDelete", [](auto &, auto &user) { user.type(Qt::Key_Delete); }},
    {"DrawAfterUndo",
     [](auto &, auto &user) {
         // The undone triangle is no longer in the scene, so deleting the scene's items would not
         // free it.
         user.type(Qt::Key_Z, Qt::ControlModifier);
         drawTriangle(user);
     }},
    {"CloseAfterRemovingAGroup",
     [](auto &editor, auto &user) {
         drawTriangle(user);
         editor->removeItem(editor->getScene()->createGroup(editor->getScene()->selectedItems(), true));
     }},
    {"UndoAfterThePageHasClearedTheScene",
     [](auto &editor, auto &user) {
         // Deleted first, the shape is out of the scene when that is cleared, while the undo
         // history can still bring it back.
         user.type(Qt::Key_Delete);
         editor->getScene()->clear();
         undoAndRedoAll(user);
     }},
    {"UndoAfterTheSceneWasClearedAsAnyOther",
     [](auto &editor, auto &user) {
         user.drag({125, 175}, {160, 140});
         // QGraphicsScene::clear is not virtual, so the cast calls the base version and passes
         // over whatever DrawScene's own clear does.
         static_cast<QGraphicsScene *>(editor->getScene())->clear();
         undoAndRedoAll(user);
     }},
    {"UndoAfterLoading",
     [](auto &editor, auto &user) {
         editor->updateDetectInfo(QString::fromStdString(saved(*editor)));
         undoAndRedoAll(user);
     }},
    {"UndoAfterThePageHasDeletedTheShape",
     [](auto &editor, auto &user) {
         user.drag({200, 150}, {230, 160});
         user.drag({230, 160}, {200, 150});
         // The destructor takes the item out of its scene, but nothing here tells the undo
         // history, which has two drags of it to replay.
         delete editor->getScene()->getAllDetectItems(-1).first();
         undoAndRedoAll(user);
     }},
    {"UndoAfterARectangleWasDraggedBackToNothing",
     [](auto &editor, auto &user) {
         editor->setDrawShape(ShapeRectangle);
         user.press({300, 300});
         user.moveTo({350, 350});
         // Back at the starting point, the rectangle has no size on release, though it was 50 by
         // 50 in between.
         user.moveTo({300, 300});
         user.release({300, 300});
         undoAndRedoAll(user);
     }},
    {"CloseWithAHalfDrawnPolygon", [](auto &, auto &user) { user.draw(ShapePolygon, triangle); }},
    {"ClearAHalfDrawnPolygon",
     [](auto &editor, auto &user) {
         user.draw(ShapePolygon, triangle);
         editor->getScene()->clear();
         // A move would normally stretch the open polygon to the pointer, and that polygon is gone
         // by now.
         user.moveTo({300, 300});
         drawTriangle(user);
     }},
    {"DeleteAHalfDrawnPolygon",
     [](auto &, auto &user) {
         user.draw(ShapePolygon, triangle);
         user.type(Qt::Key_Delete);
         drawTriangle(user);
         undoAndRedoAll(user);
     }},
    {"DrawOnInAnotherEditor",
     [](auto &, auto &user) {
         user.draw(ShapePolygon, triangle);
         // Both editors are alive here, and the first still has an open polygon. The clicks in the
         // second must make one zone of its own and not add corners to the first one's.
         WgtCustomDraw other;
         EditorUser otherUser(other);
         drawTriangle(otherUser);
         EXPECT_EQ(other.getScene()->getAllDetectItems(-1).size(), 1);
     }},
    {"CloseWhileMoving", [](auto &editor, auto &user) { beginDrag(*editor, user, ShapeSelect); }},
    {"CloseWhileRotating",
     [](auto &editor, auto &user) {
         editor->setDrawShape(ShapeRotate);
         // The press is on a corner of the triangle and is never released.
         user.press({100, 100});
         user.moveTo({150, 100});
     }},
    {"CloseWhileDrawingARectangle", [](auto &editor, auto &user) { beginDrag(*editor, user, ShapeRectangle); }},
    {"CloseWhileDrawingALine", [](auto &editor, auto &user) { beginDrag(*editor, user, ShapeLine); }},
    {"CloseWhilePlacingAText", [](auto &editor, auto &user) { beginDrag(*editor, user, ShapeText); }},
    {"ClearWhileMoving",
     [](auto &editor, auto &user) {
         beginDrag(*editor, user, ShapeSelect);
         // The shape vanishes with the button still down, so the move and release that follow have
         // nothing left to act on.
         editor->getScene()->clear();
         user.moveTo({310, 310});
         user.release({310, 310});
     }},
};

} // namespace

class ShapeOwnership : public testing::TestWithParam<Scenario>
{
};

TEST_P(ShapeOwnership, EndsWithTheEditorAndLeavesTheNextOneWorking)
{
    // Declared outside the block so that the pointers outlast the editor. A ShapePointer tests
    // false once its shape has been deleted.
    QList<ShapePointer> shapes;
    {
        auto editor = std::make_unique<WgtCustomDraw>();
        // Connected before the first drawing, or the first triangle would go unrecorded.
        QObject::connect(editor->getScene(), &DrawScene::itemAdded, [&](QGraphicsItem *item) { shapes.append(item); });
        EditorUser user(*editor);
        drawTriangle(user);
        ASSERT_EQ(editor->getScene()->getAllDetectItems(-1).size(), 1);
        GetParam().run(editor, user);
    }
    // Without this, the loop below would pass with nothing recorded.
    ASSERT_FALSE(shapes.isEmpty());
    for (const ShapePointer &shape : shapes)
        EXPECT_FALSE(shape);

    WgtCustomDraw next;
    EditorUser user(next);
    // Some scenarios close the editor with the left button down. This release has no press in the
    // new editor and must do no harm.
    user.release({});
    drawTriangle(user);
    // Moves by (10, 20), so the first corner goes from (100, 100) to (110, 120).
    user.drag({125, 175}, {135, 195});
    const QList<GraphicsPolygonItem *> zones = next.getScene()->getAllDetectItems(-1);
    ASSERT_EQ(zones.size(), 1);
    EXPECT_EQ(zones.first()->getPolygonPoint().first(), QPointF(110, 120));
    // The first undo takes back the move and the second the drawing, which leaves the scene empty.
    user.type(Qt::Key_Z, Qt::ControlModifier);
    user.type(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(next.getScene()->items().isEmpty());
}

INSTANTIATE_TEST_SUITE_P(Scenarios, ShapeOwnership, testing::ValuesIn(scenarios),
                         [](const auto &info) { return std::string(info.param.name); });
