/*
 * Measures how long one mouse move takes, with its repaint, while one of 500 overlapping zones is
 * dragged. The same zones and the same circling pointer are used on plain Qt polygons and on the
 * editor, so their times can be compared. The setup lies outside the measured loop in drag, which
 * the benchmarks share.
 */
#include <Fennick/DrawView.h>
#include <Fennick/WgtCustomDraw.h>

#include <benchmark/benchmark.h>

#include <QApplication>
#include <QMouseEvent>
#include <QtMath>

#include <cmath>

using namespace Fennick;

namespace {

const QSize pictureSize(1280, 720);
constexpr int zoneCount = 500;
constexpr int cornerCount = 20;
constexpr double radius = 50;

// A frame may take 8 ms, so that a drag keeps up with the screen.

void startQt()
{
    // QApplication keeps references to these, so they must live as long as it does. Being static,
    // the application is made once and shared by the benchmarks.
    static int argc = 1;
    static char name[] = "benchmark";
    static char *argv[] = {name, nullptr};
    // The 0 leaves a platform that the caller has chosen as it is.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    static const QApplication application(argc, argv);
}

QPolygonF zoneAround(const QPointF &centre)
{
    QPolygonF zone;
    for (int i = 0; i < cornerCount; ++i) {
        const double angle = 2 * M_PI * i / cornerCount;
        // Corners lie 18 degrees apart and alternate between 50 and 35 from the centre, which
        // makes a star.
        zone.append(centre + QPointF(std::cos(angle), std::sin(angle)) * (i % 2 ? radius * 0.7 : radius));
    }
    return zone;
}

// All over the image, about five deep; the last one in its middle.
QVector<QPolygonF> zones()
{
    QVector<QPolygonF> zones;
    // Starts at 1 to leave room for the zone in the middle. The remainders keep centres within 100
    // to 1179 and 100 to 619, so no zone leaves the image; i = 30 gives (130, 130).
    for (int i = 1; i < zoneCount; ++i)
        zones.append(zoneAround(QPoint(100 + i * 37 % 1080, 100 + i * 53 % 520)));
    zones.append(zoneAround(QRectF({}, pictureSize).center()));
    return zones;
}

void sendMouse(QWidget *canvas, QEvent::Type type, const QPointF &place)
{
    const bool isMove = type == QEvent::MouseMove;
    // A move is caused by no button, yet reports the left one as held, which makes it a drag.
    QMouseEvent event(type, place, canvas->mapToGlobal(place.toPoint()), isMove ? Qt::NoButton : Qt::LeftButton,
                      Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(canvas, &event);
}

// Holds the button at that place of the image and moves the pointer in a circle, with a repaint at each move.
void drag(benchmark::State &state, QGraphicsView &view, const QPointF &from)
{
    // Lets the window that was just shown settle, as the mapping from the scene depends on its
    // layout.
    QApplication::processEvents();
    const QPointF start = view.mapFromScene(from);
    sendMouse(view.viewport(), QEvent::MouseButtonPress, start);
    int step = 0;
    for (auto _ : state) {
        // Steps of 5 degrees make 72 moves a turn. The pointer stays 50 pixels from the start, so
        // the load does not grow with the number of rounds.
        const double angle = qDegreesToRadians(5.0 * ++step);
        sendMouse(view.viewport(), QEvent::MouseMove, start + QPointF(std::cos(angle), std::sin(angle)) * 50);
        // The repaint asked for by the move happens here, inside the measured time.
        QApplication::processEvents();
    }
    sendMouse(view.viewport(), QEvent::MouseButtonRelease, start);
}

void dragPlainPolygon(benchmark::State &state)
{
    startQt();
    QGraphicsScene scene(QRectF({}, pictureSize));
    for (const QPolygonF &zone : zones()) {
        QGraphicsPolygonItem *item = scene.addPolygon(zone, QPen(Qt::green, 2), QColor(255, 0, 0, 0));
        item->setFlags(QGraphicsItem::ItemIsMovable | QGraphicsItem::ItemIsSelectable);
    }
    QGraphicsView view(&scene);
    view.setRenderHint(QPainter::Antialiasing);
    view.resize(1300, 740);
    view.show();
    // The zone in the middle was added last and so lies on top, where the press meets it.
    drag(state, view, QRectF({}, pictureSize).center());
}
BENCHMARK(dragPlainPolygon)->Name("DragOneOf500Zones/plain")->Unit(benchmark::kMillisecond);

void dragZone(benchmark::State &state, const QPointF &grip)
{
    startQt();
    WgtCustomDraw editor;
    editor.updatePixmap(QPixmap(pictureSize));
    for (const QPolygonF &zone : zones()) {
        auto *item = new GraphicsPolygonItem;
        item->parsePoints(zone);
        editor.getScene()->addItem(item);
    }
    editor.getScene()->getAllDetectItems(-1).first()->setSelected(true);
    editor.resize(1300, 740);
    editor.show();
    // The grip is counted from the centre of the middle zone and decides what the press takes hold
    // of.
    drag(state, *editor.getView(), QRectF({}, pictureSize).center() + grip);
}

void moveZone(benchmark::State &state)
{
    dragZone(state, {0, 0});
}
BENCHMARK(moveZone)->Name("DragOneOf500Zones/ours")->Unit(benchmark::kMillisecond);

void bendZone(benchmark::State &state)
{
    // At angle 0 the first corner lies a full radius to the right of the centre, so the press
    // lands on a corner and bends the zone instead of moving it.
    dragZone(state, {radius, 0});
}
BENCHMARK(bendZone)->Name("BendOneOf500Zones")->Unit(benchmark::kMillisecond);

} // namespace
