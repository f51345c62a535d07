/*
 * Shows a scene with rulers along the top and left edges and zooms it. Zooming, scrolling and
 * resizing end in updateRuler(), which turns the visible stretch into scene units for both rulers,
 * while mouse moves pass the cursor to them and report the scene position. New code that changes
 * the transform has to call updateRuler() as well.
 */
#include <Fennick/DrawView.h>

#include <Fennick/QtRuleBar.h>

#include <QFileInfo>
#include <QMouseEvent>

#include <cmath>

namespace Fennick {

namespace {

constexpr int rulerThickness = 16;
constexpr double zoomStep = 1.2;

} // namespace

DrawView::DrawView(QGraphicsScene *scene)
    : QGraphicsView(scene)
    , m_hruler(new QtRuleBar(Qt::Horizontal, this))
    , m_vruler(new QtRuleBar(Qt::Vertical, this))
    , m_corner(new QtCornerBox(this))
{
    // Mouse tracking belongs to the viewport widget, so it has to be set after the viewport is
    // replaced.
    setViewport(new QWidget);
    viewport()->setMouseTracking(true);
    setViewportMargins(rulerThickness - 1, rulerThickness - 1, 0, 0);
    setAttribute(Qt::WA_DeleteOnClose);
    updateRuler();
}

void DrawView::zoomIn()
{
    zoom(zoomStep);
}

void DrawView::zoomOut()
{
    zoom(1 / zoomStep);
}

void DrawView::updateRuler()
{
    if (!scene())
        return;
    const QPointF origin = mapFromScene(sceneRect().topLeft());
    // Scene units per pixel. At zoom 2, with the origin at x = 100 and a width of 816, the
    // horizontal ruler runs from -100 / 2 = -50 to 700 / 2 = 350.
    const double unit = 1 / transform().m11();
    const auto show = [unit](QtRuleBar *ruler, double lower, double upper) {
        ruler->setRange(lower * unit, upper * unit, (upper - lower) * unit);
    };
    show(m_hruler, -origin.x(), width() - rulerThickness - origin.x());
    // Counts downwards as negative numbers.
    show(m_vruler, origin.y(), origin.y() - (height() - rulerThickness));
}

QString DrawView::userFriendlyCurrentFile() const
{
    return QFileInfo(m_curFile).fileName();
}

void DrawView::setCurrentFile(const QString &path)
{
    // Empty for a file that does not exist, so the file must be there before this call.
    m_curFile = QFileInfo(path).canonicalFilePath();
    setWindowModified(false);
    setWindowTitle(userFriendlyCurrentFile() + "[*]");
}

void DrawView::mouseMoveEvent(QMouseEvent *event)
{
    const QPointF place = mapToScene(event->pos());
    m_hruler->updatePosition(event->pos());
    m_vruler->updatePosition(event->pos());
    emit positionChanged(int(place.x()), int(place.y()));
    QGraphicsView::mouseMoveEvent(event);
}

void DrawView::wheelEvent(QWheelEvent *event)
{
    // A notch of a mouse wheel is one step. Touchpads send many small turns, also of 0.
    constexpr double notch = QWheelEvent::DefaultDeltasPerStep;
    // Powers make part turns add up: 120 gives 1.2, and two turns of 60 give the same together.
    if (const int turn = event->angleDelta().y())
        zoom(std::pow(zoomStep, turn / notch));
    QGraphicsView::wheelEvent(event);
}

void DrawView::resizeEvent(QResizeEvent *event)
{
    QGraphicsView::resizeEvent(event);
    m_hruler->setGeometry(rulerThickness, 0, width() - rulerThickness - 1, rulerThickness);
    m_vruler->setGeometry(0, rulerThickness, rulerThickness, height() - rulerThickness - 1);
    m_corner->setGeometry(0, 0, rulerThickness, rulerThickness);
    updateRuler();
}

void DrawView::scrollContentsBy(int dx, int dy)
{
    QGraphicsView::scrollContentsBy(dx, dy);
    updateRuler();
}

void DrawView::zoom(double factor)
{
    scale(factor, factor);
    updateRuler();
}

} // namespace Fennick
