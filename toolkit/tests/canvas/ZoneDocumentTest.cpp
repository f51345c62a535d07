/*
 * Feeds JSON documents of zones to WgtCustomDraw and compares the scene items that come out, then
 * checks the builders that go the other way, from points to JSON. The fixture gives the editor a
 * picture of 640x480 and sends the log into a string, so a test can check both shapes and
 * messages. load() wraps shape entries into a whole document, passes it to updateDetectInfo and
 * returns the top-level items of the scene. With the default bounds of 10000 each way, a point at
 * 5000,5000 lands at 320,240.
 */
#include "EditorUser.h"

#include <Fennick/GraphicsBezier.h>
#include <Fennick/GraphicsEllipseItem.h>
#include <Tervain/Logger.h>

#include <spdlog/sinks/ostream_sink.h>

#include <QJsonArray>
#include <QJsonDocument>

#include <gmock/gmock.h>

#include <sstream>

using namespace Fennick;
using testing::HasSubstr;

namespace {

class ZoneDocument : public testing::Test
{
protected:
    // The sink refers to this fixture's own stream, so each fixture installs a new logger before
    // it hands the editor a picture.
    ZoneDocument()
    {
        *GetLogInstance() =
            std::make_shared<spdlog::logger>("test", std::make_shared<spdlog::sinks::ostream_sink_mt>(log));
        editor.updatePixmap(QPixmap(640, 480));
    }

    // What the editor makes of a document with these shapes.
    QList<QGraphicsItem *> load(const QString &shapes, const QString &bounds = R"("maxCoorX":10000,"maxCoorY":10000)")
    {
        editor.updateDetectInfo(R"({"key":"detectMap",)" + bounds + R"(,"value":[)" + shapes + "]}");
        QList<QGraphicsItem *> items;
        // Ascending order lists items from the bottom of the stack up. Items of equal height come
        // in the order of their insertion, which lets a test find a shape by its place in the
        // document.
        for (QGraphicsItem *item : editor.getScene()->items(Qt::AscendingOrder)) {
            // Children belong to a shape that is already counted, so only items without a parent
            // stand for an entry.
            if (!item->parentItem())
                items.append(item);
        }
        return items;
    }

    // Declared before the editor and so destroyed after it: whatever the editor logs while it is
    // being destroyed still has a stream to go to.
    std::ostringstream log;
    WgtCustomDraw editor;
};

} // namespace

TEST_F(ZoneDocument, BecomesOneShapeForEachEntryItKnows)
{
    const QList<QGraphicsItem *> shapes = load(R"(
        {"key":"polygon","value":1,"items":[{"xpos":0,"ypos":0},{"xpos":5000,"ypos":"2500"},{"xpos":10000,"ypos":9999.6}]},
        {"key":"Polygon","value":1,"items":[{"xpos":0,"ypos":0}]}, 7,
        {"key":"bezierLine","value":2,"items":[{"xpos":0,"ypos":0},{"xpos":5000,"ypos":5000}]},
        {"key":"line","value":0,"items":[{"xpos":0,"ypos":0},{"xpos":5000,"ypos":5000}]},
        {"key":"word","value":3,"items":{"xpos":3333,"ypos":5000,"text":"3 楼","fontSize":40}},
        {"key":"rectangle","value":4,"items":{"xpos":0,"ypos":20,"width":30,"height":40}},
        {"key":"ellipse","value":5,"items":{"xpos":10,"ypos":20,"width":30,"height":40}})");
    // Eight entries give six shapes: "Polygon" with a capital and the bare 7 are passed over, and
    // the empty log at the end shows that this happens without a message.
    ASSERT_EQ(shapes.size(), 6);

    const auto *polygon = dynamic_cast<GraphicsPolygonItem *>(shapes[0]);
    EXPECT_EQ(polygon->getOperationItemType(), 1);
    // Points are scaled and rounded to whole pixels, and a number may come as a string: "2500"
    // gives 2500 * 480 / 10000 = 120, and 9999.6 gives 479.98, which becomes 480.
    EXPECT_EQ(polygon->getPolygonPoint(), QPolygonF(QVector<QPointF>{{0, 0}, {320, 120}, {640, 480}}));
    EXPECT_EQ(dynamic_cast<GraphicsBezier *>(shapes[1])->getOperationItemType(), 2);
    EXPECT_EQ(dynamic_cast<GraphicsLineItem *>(shapes[2])->getLinePoint(), (QVector<QPointF>{{0, 0}, {320, 240}}));
    const auto *word = dynamic_cast<GraphicsTextItem *>(shapes[3]);
    EXPECT_EQ(word->geText(), "3 楼");
    EXPECT_EQ(word->getOperationItemType(), 3);
    // 3333 * 640 / 10000 is 213.3, so the text stands at 213.
    EXPECT_EQ(word->pos(), QPointF(213, 240));
    // Rectangles and ellipses keep the numbers of the document; unlike the points above they are
    // not scaled to the picture.
    EXPECT_EQ(shapes[4]->sceneBoundingRect(), QRectF(0, 20, 30, 40));
    EXPECT_EQ(dynamic_cast<GraphicsEllipseItem *>(shapes[5])->sceneBoundingRect(), QRectF(10, 20, 30, 40));
    EXPECT_EQ(log.str(), "");
}

TEST_F(ZoneDocument, KeepsZonesOnTheEdgeWithinThePicture)
{
    // A page refuses to save a zone with a corner outside, be it by a rounding error.
    for (int width = 300; width < 2000; width += 7) {
        editor.updatePixmap(QPixmap(width, width / 3 * 2));
        const QRectF picture = editor.getScene()->sceneRect();
        // The three corners touch the top, right and bottom edges in turn. Their other coordinates
        // vary with the width but stay below 6000, so they never reach an edge themselves.
        load(
            QString(
                R"({"key":"polygon","items":[{"xpos":%1,"ypos":0},{"xpos":10000,"ypos":%1},{"xpos":%2,"ypos":10000}]})")
                .arg(width)
                .arg(width * 3));
        const QRectF zone = editor.getScene()->getAllDetectItems(-1).first()->getPolygonPoint().boundingRect();
        // The comparison is exact on purpose: a right edge that is off by a fraction of a pixel
        // already lies outside the picture.
        ASSERT_EQ(zone.right(), picture.right());
        ASSERT_EQ(zone.top(), 0);
        ASSERT_EQ(zone.bottom(), picture.bottom());
    }
}

TEST_F(ZoneDocument, SaysWhatIsWrongWithItAndLoadsTheRest)
{
    const QString dot = R"({"key":"polygon","value":0,"items":[{"xpos":5000,"ypos":5000}]})";
    const struct
    {
        QString shapes, bounds;
        int loaded;
        const char *message;
    } cases[] = {
        {dot, R"("minCoorX":500,"maxCoorX":500,"maxCoorY":100)", 1, "updateDetectInfo get max info is 0, 100"},
        {"", R"("maxCoorX":10000,"maxCoorY":10000)", 0, "updateDetectInfo get detectMap is null, {\"key\""},
        {R"({"key":"polygon","items":[{"xpos":1}]},)" + dot, R"("maxCoorX":10000,"maxCoorY":10000)", 2, "has no ypos"},
        {R"({"key":"polygon","value":0},)" + dot, R"("maxCoorX":10000,"maxCoorY":10000)", 1, "polygon without points"},
    };
    // In turn: a range of 500 - 500 = 0, an empty list of shapes, a point without ypos, and a
    // polygon without items. The point without ypos is reported but its polygon still loads, hence
    // 2, while the polygon without items is dropped.
    for (const auto &[shapes, bounds, loaded, message] : cases) {
        // Emptied for each case, so that a message left by an earlier one can't satisfy the check.
        log.str("");
        EXPECT_EQ(load(shapes, bounds).size(), loaded);
        EXPECT_THAT(log.str(), HasSubstr(message));
    }
    EXPECT_EQ(editor.getScene()->getAllDetectItems(-1).first()->getPolygonPoint().first(), QPointF(320, 240));

    log.str("");
    // Text that is no document of zones clears the scene without a message. The dot is loaded
    // first so that there is something to clear.
    for (const char *text : {"", "{", "[]", R"({"key":"DetectMap","value":[{"key":"word"}]})"}) {
        load(dot);
        editor.updateDetectInfo(text);
        EXPECT_TRUE(editor.getScene()->items().isEmpty()) << text;
    }
    EXPECT_EQ(log.str(), "");

    // A scene narrower than one pixel counts as 0 wide and is reported, just as an empty range of
    // coordinates is.
    editor.setSceneRect({0, 0, 0.5, 100});
    load(dot);
    EXPECT_THAT(log.str(), HasSubstr("updateDetectInfo get graphicsScene size is 0, 100"));
}

TEST_F(ZoneDocument, IsBuiltFromPartsThatKeepTheirNumbers)
{
    const QPolygonF two(QVector<QPointF>{{1.5, 2}, {3, 4}});
    // Compares parsed objects instead of text, so the order of the keys doesn't matter.
    const auto expectJson = [](const QJsonObject &object, const char *text) {
        EXPECT_EQ(object, QJsonDocument::fromJson(text).object()) << text;
    };
    expectJson(editor.getBaseJsonObject(0, 1, 10000, 20000),
               R"({"key":"detectMap","minCoorX":0,"minCoorY":1,"maxCoorX":10000,"maxCoorY":20000})");
    expectJson(editor.getPolygonJsonObject({}, 1), R"({"key":"polygon","value":1,"items":[]})");
    expectJson(editor.getBezierLineJsonObject(two, 0),
               R"({"key":"bezierLine","value":0,"items":[{"xpos":1.5,"ypos":2},{"xpos":3,"ypos":4}]})");
    expectJson(editor.getLineJsonObject(two, 0),
               R"({"key":"line","value":0,"items":[{"xpos":1.5,"ypos":2},{"xpos":3,"ypos":4}]})");
    // The second point is taken as width and height, not as the opposite corner: {3, 4} becomes
    // width 3 and height 4. The ellipse does the same.
    expectJson(editor.getRectangleJsonObject(two, 0),
               R"({"key":"rectangle","value":0,"items":{"xpos":1.5,"ypos":2,"width":3,"height":4}})");
    expectJson(editor.getEllipseJsonObject(two, 0),
               R"({"key":"ellipse","value":0,"items":{"xpos":1.5,"ypos":2,"width":3,"height":4}})");
    expectJson(editor.getWordJsonObject({1, 2}, "a", 0, -5),
               R"({"key":"word","value":0,"items":{"xpos":1,"ypos":2,"text":"a","fontSize":-5}})");
    EXPECT_EQ(log.str(), "");

    // A line needs exactly two points and two + two has four. The wrong number gives an empty
    // object and a message.
    EXPECT_TRUE(editor.getLineJsonObject(two + two, 0).isEmpty());
    EXPECT_TRUE(editor.getRectangleJsonObject({}, 0).isEmpty());
    EXPECT_TRUE(editor.getEllipseJsonObject({}, 0).isEmpty());
    EXPECT_THAT(log.str(), HasSubstr("PlaceHolder Fennick::WgtCustomDraw::getLineJsonObject points is not 2,is 4"));
}
