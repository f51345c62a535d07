/*
 * These tests check the rulers by reading tick marks back from grabbed pixels, and the view by
 * sending it synthetic events or comparing its coordinates with the scene's. Events go straight to
 * the viewport with sendEvent, so their effects can be checked on the next line without an event
 * loop. Only the test that compares rulers with the scene shows the view, because it needs a
 * finished layout.
 */
#include <Fennick/DrawScene.h>
#include <Fennick/DrawView.h>
#include <Fennick/QtRuleBar.h>

#include <QCoreApplication>
#include <QDir>
#include <QWheelEvent>

#include <gtest/gtest.h>

#include <map>

using namespace Fennick;

namespace {

// The places of the ruler's ticks that are at least so long, as its pixels show them.
std::vector<int> ticks(QtRuleBar &ruler, int length)
{
    const QImage picture = ruler.grab().toImage();
    const bool isHorizontal = picture.width() > picture.height();
    const int thickness = qMin(picture.width(), picture.height());
    std::vector<int> places;
    // Starts at 1, so a mark on the very first pixel is left out. That is why the expected places
    // below begin one step in and not at 0.
    for (int place = 1; place < qMax(picture.width(), picture.height()); ++place) {
        int dark = 0;
        const auto isDark = [&](int depth) {
            return qGray(isHorizontal ? picture.pixel(place, depth) : picture.pixel(depth, place)) < 128;
        };
        // Counts the unbroken dark run inwards from the bottom or right edge. A dark pixel beyond
        // a light gap adds nothing to the length.
        while (dark < thickness && isDark(thickness - 1 - dark))
            ++dark;
        if (dark >= length)
            places.push_back(place);
    }
    return places;
}

} // namespace

TEST(QtRuleBar, DividesItsRangeIntoRoundNumbers)
{
    QtRuleBar ruler(Qt::Horizontal);
    ruler.resize(600, 16);
    ruler.setRange(0, 10000, 10000);
    // 10000 units on 600 pixels put 150 pixels at 2500 units and 30 pixels at 500. The 39 shortest
    // marks below fit one every 15 pixels, from 15 to 585.
    EXPECT_EQ(ticks(ruler, 15), (std::vector<int>{150, 300, 450}));
    std::vector<int> expected;
    for (int place = 30; place < 600; place += 30)
        expected.push_back(place);
    EXPECT_EQ(ticks(ruler, 7), expected);
    EXPECT_EQ(ticks(ruler, 4).size(), 39u);

    // An empty range must give no ticks, yet the pointer's mark is still drawn across the full 16
    // pixels.
    ruler.setRange(5, 5, 0);
    EXPECT_TRUE(ticks(ruler, 2).empty());
    ruler.updatePosition({77, 3});
    EXPECT_EQ(ticks(ruler, 16), std::vector<int>{77});
}

TEST(DrawView, KeepsItsRulersAlongsideTheScene)
{
    // At first smaller than the view, which shows it in its middle.
    DrawScene scene({});
    scene.setSceneRect(0, 0, 700, 500);
    DrawView view(&scene);
    view.resize(816, 616);
    view.show();
    QCoreApplication::processEvents();
    const QList<QtRuleBar *> rulers = view.findChildren<QtRuleBar *>();
    for (int zoom = 0; zoom < 4; ++zoom) {
        view.centerOn(400, 300);
        for (QtRuleBar *ruler : rulers) {
            const bool isHorizontal = ruler->width() > ruler->height();
            const std::vector<int> majors = ticks(*ruler, 15);
            ASSERT_GE(majors.size(), 2u);
            for (const int place : majors) {
                // The same number serves as x and y, since only the coordinate along the ruler is
                // used below.
                const QPoint pointer = view.viewport()->mapFrom(&view, ruler->mapTo(&view, QPoint(place, place)));
                const QPointF point = view.mapToScene(pointer);
                const double value = isHorizontal ? point.x() : point.y();
                // The value must lie near a multiple of 50: 148.9 rounds to 3 steps, or 150, and
                // is 1.1 off.
                EXPECT_NEAR(value, qRound(value / 50) * 50, 2.5) << "at " << place << ", zoomed " << zoom << " times";
            }
        }
        view.zoomIn();
    }
}

TEST(DrawView, ZoomsByTheWheelAndBack)
{
    DrawScene scene({});
    scene.setSceneRect(0, 0, 400, 400);
    DrawView view(&scene);
    const auto turn = [&](int delta) {
        QWheelEvent event({50, 50}, {50, 50}, {}, {0, delta}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(view.viewport(), &event);
    };
    turn(120);
    turn(0);
    EXPECT_DOUBLE_EQ(view.transform().m11(), 1.2);
    EXPECT_DOUBLE_EQ(view.transform().m22(), 1.2);
    // Fifteen turns of -8 add up to -120, which undoes the single turn of 120.
    for (int part = 0; part < 15; ++part) // as a touchpad does
        turn(-8);
    EXPECT_NEAR(view.transform().m11(), 1, 1e-9);
}

TEST(DrawView, ReportsWhereThePointerIsInTheScene)
{
    DrawScene scene({});
    scene.setSceneRect(0, 0, 400, 400);
    DrawView view(&scene);
    // At ten pixels to a unit, 12.9 keeps its fraction when mapped to a whole pixel, so the test
    // can tell 12 from a rounded 13.
    view.scale(10, 10);
    QPoint told;
    QObject::connect(&view, &DrawView::positionChanged, [&](int x, int y) { told = {x, y}; });
    const QPoint pointer = view.mapFromScene(12.9, 7.2);
    QMouseEvent event(QEvent::MouseMove, pointer, Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(view.viewport(), &event);
    EXPECT_EQ(told, QPoint(12, 7));
}

TEST(DrawView, KnowsTheFileOfItsDrawing)
{
    DrawScene scene({});
    DrawView view(&scene);
    QFile file(QDir::home().filePath("zones.json"));
    // Opening creates the file. canonicalFilePath is empty for a path that does not exist, so the
    // file must be there first.
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    view.setCurrentFile(QDir::homePath() + "/./zones.json");
    EXPECT_EQ(view.currentFile(), QFileInfo(file).canonicalFilePath());
    EXPECT_EQ(view.userFriendlyCurrentFile(), "zones.json");
    EXPECT_EQ(view.windowTitle(), "zones.json[*]");
    view.setCurrentFile("/nowhere/zones.json");
    EXPECT_EQ(view.currentFile(), "");
    EXPECT_EQ(view.windowTitle(), "[*]");
}
