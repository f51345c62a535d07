/*
 * Drives an editor with mouse and keys and checks that undo and redo restore its document exactly.
 * A state is the text from saved(), in places together with the number of items in the scene. Each
 * entry of `steps` is run alone by UndoOfStep, which expects it to leave one entry in the history,
 * and then all run in a row in a single session. The other tests cover cases between steps, such
 * as repeated drags and zones that are grouped in the meantime.
 */
#include "EditorUser.h"

#include <Fennick/DrawView.h>

#include <QUndoStack>

#include <gtest/gtest.h>

#include <functional>
#include <map>

using namespace Fennick;

namespace {

constexpr char document[] = R"({"key":"detectMap","minCoorX":0,"minCoorY":0,"maxCoorX":10000,"maxCoorY":10000,"value":[
    {"key":"polygon","value":0,"items":[{"xpos":0,"ypos":0},{"xpos":5003,"ypos":0},{"xpos":4997,"ypos":4001},{"xpos":0,"ypos":3999}]},
    {"key":"polygon","value":1,"items":[{"xpos":6000,"ypos":1000},{"xpos":9000,"ypos":1000},{"xpos":10000,"ypos":5000}]},
    {"key":"line","value":0,"items":[{"xpos":1000,"ypos":9000},{"xpos":4000,"ypos":7000}]},
    {"key":"word","value":0,"items":{"xpos":7000,"ypos":8000,"text":"3 楼","fontSize":20}}]})";

struct Step
{
    const char *name;
    std::function<void(WgtCustomDraw &, EditorUser &)> take;
};

// GoogleTest finds this by argument-dependent lookup and prints the name instead of the bytes of
// the struct.
void PrintTo(const Step &step, std::ostream *out)
{
    *out << step.name;
}

// On an image of 800 x 600, with the zones above.
const Step steps[] = {
    {"DrawPolygon",
     [](auto &, auto &user) {
         user.draw(ShapePolygon, {{450, 350}, {700, 380}, {650, 550}});
         // The corners and this closing right click together must count as one step.
         user.click({500, 500}, Qt::RightButton);
     }},
    {"DrawLine",
     [](auto &editor, auto &user) {
         editor.setDrawShape(ShapeLine);
         user.drag({450, 350}, {700, 380});
     }},
    {"DrawEllipse",
     [](auto &editor, auto &user) {
         editor.setDrawShape(ShapeEllipse);
         user.drag({700, 550}, {450, 350});
     }},
    {"PlaceText",
     [](auto &, auto &user) {
         user.draw(ShapeText, {{450, 350}});
     }},
    {"MoveOne",
     [](auto &, auto &user) {
         // On the right edge of the first zone, which runs down at x = 400.
         user.drag({399, 120}, {430, 77});
     }},
    {"MoveSeveral",
     [](auto &, auto &user) {
         user.click({399, 120});
         user.click({600, 60}, Qt::LeftButton, Qt::ControlModifier);
         // Dragging one of two selected zones is still a single step.
         user.drag({600, 60}, {620, 85});
     }},
    {"MoveByKeys",
     [](auto &, auto &user) {
         user.click({399, 120});
         user.type(Qt::Key_Right);
     }},
    {"StretchByCorner",
     [](auto &, auto &user) {
         user.click({600, 60});
         // The second zone's box reaches from (480, 60) to (800, 300), so this takes its bottom
         // left corner.
         user.drag({482, 298}, {433, 355});
     }},
    {"MirrorByEdge",
     [](auto &, auto &user) {
         user.click({600, 60});
         // Pulls the left edge from 480 past the right one at 800, which turns the zone over.
         user.drag({482, 180}, {850, 190});
     }},
    {"BendPolygon",
     [](auto &, auto &user) {
         user.click({600, 60});
         user.drag({718, 62}, {700, 150});
     }},
    {"BendLine",
     [](auto &, auto &user) {
         user.drag({318, 421}, {400, 300});
     }},
    {"Rotate",
     [](auto &editor, auto &user) {
         user.click({600, 60});
         editor.setDrawShape(ShapeRotate);
         user.drag({480, 60}, {500, 20});
         // The session test goes on with the same editor, so the tool has to be put back for the
         // next step.
         editor.setDrawShape(ShapeSelect);
     }},
    {"RotateLine",
     [](auto &editor, auto &user) {
         user.click({200, 480});
         editor.setDrawShape(ShapeRotate);
         user.drag({320, 420}, {320, 500});
         editor.setDrawShape(ShapeSelect);
     }},
    {"Delete",
     [](auto &, auto &user) {
         user.click({399, 120});
         user.type(Qt::Key_Delete);
     }},
    {"MakeSameSize",
     [](auto &editor, auto &) {
         for (auto *item : editor.getScene()->getAllDetectItems(-1))
             item->setSelected(true);
         editor.getScene()->align(SameHeight);
     }},
};

class Undo : public testing::Test
{
protected:
    Undo() : user(editor)
    {
        // The picture comes first, as the zones are placed by its size.
        editor.updatePixmap(QPixmap(800, 600));
        editor.updateDetectInfo(document);
    }

    QUndoStack &history() { return *editor.findChild<QUndoStack *>(); }

    // Must be declared before `user`, which is constructed with it.
    WgtCustomDraw editor;
    EditorUser user;
};

} // namespace

class UndoOfStep : public Undo, public testing::WithParamInterface<Step>
{
};

TEST_P(UndoOfStep, GivesBackTheSameZonesAndRedoTheNewOnes)
{
    const std::string before = saved(editor);
    const int count = editor.getScene()->items().size();
    GetParam().take(editor, user);
    const std::string after = saved(editor);
    const int newCount = editor.getScene()->items().size();
    ASSERT_EQ(history().count(), 1);
    // A step may show in the saved text or only in the number of items.
    EXPECT_TRUE(after != before || newCount != count);
    EXPECT_TRUE(editor.getView()->isModified());
    // Several rounds show differences that would add up, such as rounding errors.
    for (int round = 0; round < 3; ++round) {
        user.type(Qt::Key_Z, Qt::ControlModifier);
        EXPECT_EQ(saved(editor), before);
        EXPECT_EQ(editor.getScene()->items().size(), count);
        user.type(Qt::Key_Y, Qt::ControlModifier);
        EXPECT_EQ(saved(editor), after);
        EXPECT_EQ(editor.getScene()->items().size(), newCount);
    }

    // The same once more takes the place of the step that is undone.
    user.type(Qt::Key_Z, Qt::ControlModifier);
    // Handles of a zone that is still selected could catch the clicks of the repeated step.
    editor.getScene()->clearSelection();
    GetParam().take(editor, user);
    EXPECT_EQ(saved(editor), after);
    user.type(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(saved(editor), before);
}

// The names become parts of the test names, so they must be unique and made of letters, digits or
// underscores.
INSTANTIATE_TEST_SUITE_P(Steps, UndoOfStep, testing::ValuesIn(steps),
                         [](const auto &info) { return std::string(info.param.name); });

TEST_F(Undo, GivesBackABoxAtTheEdgeOfThePicture)
{
    // Without a coordinate range the numbers are taken as pixels, as the rectangles expected below
    // show.
    editor.updateDetectInfo(R"({"key":"detectMap","value":[
        {"key":"rectangle","items":{"xpos":0,"ypos":0,"width":100,"height":50}}]})");
    // Ascending order starts at the bottom of the stack, so the box comes before the handles on
    // top of it.
    QGraphicsItem *box = editor.getScene()->items(Qt::AscendingOrder).first();
    user.click({50, 25});
    user.drag({100, 50}, {300, 200});
    EXPECT_EQ(box->sceneBoundingRect(), QRectF(0, 0, 300, 200));
    history().undo();
    EXPECT_EQ(box->sceneBoundingRect(), QRectF(0, 0, 100, 50));
}

TEST_F(Undo, TakesBackOneDragAtATime)
{
    const GraphicsPolygonItem *zone = editor.getScene()->getAllDetectItems(1).first();
    user.click({600, 60});
    const struct
    {
        QPointF from, first, second;
    } handles[] = {{{718, 62}, {700, 150}, {650, 100}}, {{798, 298}, {780, 320}, {700, 400}}};
    for (const auto &[from, first, second] : handles) {
        const int before = history().index();
        user.drag(from, first);
        const QPolygonF afterOne = zone->getPolygonPoint();
        // Starts where the first drag ended and so takes the same handle again. The two must not
        // be merged into one step.
        user.drag(first, second);
        EXPECT_EQ(history().index(), before + 2);
        history().undo();
        EXPECT_EQ(zone->getPolygonPoint(), afterOne);
    }
}

TEST_F(Undo, GoesOnAfterAGroupWasTakenApart)
{
    DrawScene &scene = *editor.getScene();
    const std::string before = saved(editor);
    user.click({600, 60});
    user.drag({718, 62}, {700, 150});
    for (QGraphicsItem *zone : scene.getAllDetectItems(-1))
        zone->setSelected(true);
    GraphicsItemGroup *group = scene.createGroup(scene.selectedItems(), true);
    group->setSelected(true);
    user.drag({300, 200}, {340, 230});
    EXPECT_EQ(history().count(), 2);
    // The last step moved the group, so undoing it now has to reach the former members.
    scene.destroyGroup(group);
    history().undo();
    history().undo();
    EXPECT_EQ(saved(editor), before);
}

TEST_F(Undo, RemovesAgainWhatIsInAGroupMeanwhile)
{
    DrawScene &scene = *editor.getScene();
    GraphicsPolygonItem *zone = scene.getAllDetectItems(1).first();
    const QPolygonF place = zone->getPolygonPoint();
    editor.removeItem(zone);
    history().undo();
    // Neither grouping nor moveBy() may add to the history here, since a new entry would discard
    // the step that redo() needs.
    scene.createGroup({zone, scene.getAllDetectItems(0).first()}, true)->moveBy(10, 20);
    history().redo();
    // The zone is out of the scene but used again below, so the removal has to keep the item
    // alive.
    EXPECT_EQ(zone->scene(), nullptr);
    history().undo();
    EXPECT_EQ(zone->getPolygonPoint(), place.translated(10, 20));
}

TEST_F(Undo, OfAWholeSessionGivesBackEachStateOnTheWay)
{
    std::map<int, std::string> states{{0, saved(editor)}};
    for (const Step &step : steps) {
        step.take(editor, user);
        states[history().index()] = saved(editor);
    }
    // Earlier steps move zones away from under later clicks, so some steps may have no effect in a
    // session.
    EXPECT_GT(states.size(), 10u);
    const std::string last = saved(editor);
    for (const int index : {0, history().count(), 0, history().count() / 2, history().count()}) {
        while (history().index() != index) {
            history().index() > index ? history().undo() : history().redo();
            // Only indexes at which a step ended have a stored text, so this also fails if a step
            // adds two entries.
            EXPECT_EQ(saved(editor), states[history().index()]) << "after " << history().index() << " steps";
        }
    }

    WgtCustomDraw next;
    next.updatePixmap(QPixmap(800, 600));
    next.updateDetectInfo(QString::fromStdString(last));
    // Loading the saved text and saving it again must change nothing.
    EXPECT_EQ(saved(next), last);
}
