/*
 * Shows zones, lines and floor labels over a snapshot and converts them between device coordinates
 * and pixels of the scene. setDrawing() hands all shapes to the base class as one JSON document,
 * then attaches to the resulting items their stored numbers and the pixels where they landed.
 * Reading goes through read(), which returns the stored numbers for an item that has not moved and
 * converts the pixels of the others. The tool in use and its limits are static members of
 * DrawTool, so they are set anew before drawing starts.
 */
#include "pages/aisettings/common/ZoneCanvas.h"

#include <Fennick/DrawView.h>
#include <Gorrin/StringUtil.h>
#include <Tervain/Logger.h>

#include <QGuiApplication>
#include <QJsonArray>
#include <QKeyEvent>

#include <algorithm>
#include <cmath>

using namespace Fennick;

namespace {

// The keys of QGraphicsItem::data on a loaded shape.
enum ItemData { StoredCorners, LoadedPoints, LabelId };

constexpr int emptySceneSide = 400;
constexpr int storedFontSize = 20;
constexpr int viewMargin = 8; // keeps the handles of corners on the border within reach

template <class Item>
QList<Item *> oldestFirst(QList<Item *> items)
{
    // The scene lists its items with the topmost, and so the latest, first. Reversing gives the
    // order of adding, on which the pairing by index with stored shapes depends.
    std::reverse(items.begin(), items.end());
    return items;
}

Zones enclosing(Zones zones)
{
    // This has to happen before the items are made and paired. If a zone of two corners stayed in
    // the list ahead of one with four, the item of the second could be paired with the numbers of
    // the first.
    const auto isDegenerate = [](const QPolygon &zone) { return zone.size() < 3; };
    zones.erase(std::remove_if(zones.begin(), zones.end(), isDegenerate), zones.end());
    return zones;
}

Zones cornersOf(const QVector<DrawnShape> &shapes)
{
    Zones zones;
    for (const DrawnShape &shape : shapes)
        zones.append(shape.corners);
    return zones;
}

void remember(QGraphicsItem &item, const QPolygon &stored, const QPolygonF &points)
{
    // The two belong together: the pixels tell whether the item has moved, and the device
    // coordinates are what it is read back as if it has not.
    item.setData(StoredCorners, stored);
    item.setData(LoadedPoints, points);
}

template <class Item>
void rememberEach(const QList<Item *> &topmostFirst, const Zones &stored)
{
    const QList<Item *> items = oldestFirst(topmostFirst);
    // The shorter list sets the end, so a difference in number leaves items without stored data,
    // which are then converted from pixels.
    for (int i = 0; i < std::min(items.size(), stored.size()); ++i)
        remember(*items[i], stored[i], items[i]->getPolygonPoint());
}

// Undoing a move may leave a rounding error.
bool isWhereLoaded(const QGraphicsItem &item, const QPolygonF &points)
{
    // An item drawn by hand has no such data and yields an empty polygon, which differs from any
    // polygon with points. An added or removed corner also counts as a change, because the
    // comparison covers the lengths.
    const auto loaded = item.data(LoadedPoints).value<QPolygonF>();
    return std::equal(points.begin(), points.end(), loaded.begin(), loaded.end(),
                      [](QPointF a, QPointF b) { return (a - b).manhattanLength() < 1e-3; });
}

bool isEscape(const QEvent *event)
{
    return (event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress) &&
           static_cast<const QKeyEvent *>(event)->key() == Qt::Key_Escape;
}

int toDevice(double pixels, int extent, ZoneCanvas::Precision precision)
{
    // Converting a double beyond the range of int is undefined, hence the bound.
    constexpr double limit = 1e9; // a shape may be dragged any distance
    // With an extent of 1920, pixel 960.7 becomes 5003; in whole pixels it is first cut to 960 and
    // becomes 5000. The extent must not be 0, which the callers ensure by checking the scene's
    // size.
    const double position = precision == ZoneCanvas::WholePixels ? std::trunc(pixels) : pixels;
    return int(qBound(-limit, position * deviceRange / extent, limit));
}

} // namespace

ZoneCanvas::ZoneCanvas(QWidget *parent) : WgtCustomDraw(parent)
{
    setDrawShape(ShapeSelect);
    getView()->setObjectName("zoneView");
    getView()->setStyleSheet("#zoneView { border: 1px solid #D9E0EB; background: #F5F8FB; }");
    // Resizing, showing and key presses happen to the view, so eventFilter() has to watch it.
    getView()->installEventFilter(this);
}

void ZoneCanvas::setSnapshot(const QPixmap &snapshot)
{
    m_hasSnapshot = !snapshot.isNull();
    updatePixmap(snapshot);
    fitSnapshot();
}

void ZoneCanvas::setDrawing(const Drawing &drawing)
{
    const Zones detectionZones = enclosing(drawing.detectionZones), shieldZones = enclosing(drawing.shieldZones);
    QJsonArray shapes;
    for (const QPolygon &zone : detectionZones)
        shapes.append(getPolygonJsonObject(zone, DetectionZone));
    for (const QPolygon &line : drawing.lines)
        shapes.append(getLineJsonObject(line, 0));
    for (const QPolygon &zone : shieldZones)
        shapes.append(getPolygonJsonObject(zone, ShieldZone));
    for (const FloorLabel &floor : drawing.floors)
        shapes.append(getWordJsonObject(floor.position, floor.text, 0, storedFontSize));

    // The document's own frame is the device range, so the stored numbers go in unscaled.
    QJsonObject document = getBaseJsonObject(0, 0, deviceRange, deviceRange);
    if (!shapes.isEmpty())
        document["value"] = shapes;
    updateDetectInfo(Gorrin::StringUtil::ConvertJsonToQString(document, QJsonDocument::Compact));

    rememberEach(getScene()->getAllDetectItems(DetectionZone), detectionZones);
    rememberEach(getScene()->getAllDetectItems(ShieldZone), shieldZones);
    rememberEach(getScene()->getAllDetectedLineItems(-1), drawing.lines);
    const QList<GraphicsTextItem *> labels = oldestFirst(getScene()->getAllTexttems(-1));
    for (int i = 0; i < labels.size(); ++i) {
        // The size in the document is a fixed one; the size on screen follows the height of the
        // scene.
        labels[i]->setFontSize(labelFontSize());
        remember(*labels[i], QPolygon() << drawing.floors[i].position, QPolygonF() << labels[i]->pos());
        labels[i]->setData(LabelId, drawing.floors[i].id);
    }
}

Drawing ZoneCanvas::drawing() const
{
    return {cornersOf(zones(DetectionZone)), cornersOf(zones(ShieldZone)), cornersOf(lines()), floors()};
}

void ZoneCanvas::reset()
{
    // The tool is shared static state and would otherwise stay armed after the shapes are gone.
    setDrawShape(ShapeSelect);
    getScene()->clear();
    setSceneRect({0, 0, emptySceneSide, emptySceneSide});
    setSnapshot({});
}

QSize ZoneCanvas::sceneSize() const
{
    return {int(getScene()->width()), int(getScene()->height())};
}

bool ZoneCanvas::checkSize(const char *function) const
{
    const QSize size = sceneSize();
    if (size.isEmpty())
        Log::info(function, "get scence size is {}, {}", size.width(), size.height());
    return !size.isEmpty();
}

QVector<DrawnShape> ZoneCanvas::zones(ZoneType type, Precision precision) const
{
    QVector<DrawnShape> shapes;
    // read() divides by the width and height, so nothing is read without them.
    if (!sceneSize().isEmpty()) {
        for (const GraphicsPolygonItem *item : oldestFirst(getScene()->getAllDetectItems(type)))
            shapes.append(read(*item, item->getPolygonPoint(), precision));
    }
    return shapes;
}

QVector<DrawnShape> ZoneCanvas::lines() const
{
    QVector<DrawnShape> shapes;
    if (!sceneSize().isEmpty()) {
        for (const GraphicsLineItem *item : oldestFirst(getScene()->getAllDetectedLineItems(-1)))
            shapes.append(read(*item, item->getPolygonPoint(), FractionsOfPixels));
    }
    return shapes;
}

QVector<FloorLabel> ZoneCanvas::floors() const
{
    QVector<FloorLabel> labels;
    if (!sceneSize().isEmpty()) {
        // A label passes through read() as a polygon of one point, so an unmoved one keeps its
        // stored position. A label from addFloor() has no LabelId and gets the id 0.
        for (const GraphicsTextItem *item : oldestFirst(getScene()->getAllTexttems(-1)))
            labels.append({item->geText(), read(*item, QPolygonF() << item->pos(), FractionsOfPixels).corners.first(),
                           item->data(LabelId).toInt()});
    }
    return labels;
}

void ZoneCanvas::startZone(ZoneType type, int maxCorners)
{
    DrawTool::finishUnfinished(); // or the clicks would continue a zone of another type
    DrawTool::m_nMaxPointCnt = unsigned(maxCorners);
    DrawTool::c_DrawValue = unsigned(type);
    setDrawShape(ShapePolygon);
    getView()->setFocus(); // for the Escape key
}

void ZoneCanvas::addFloor(const QString &text, QPoint scenePosition)
{
    // The scene owns the label once it is added. The label carries no stored position, so floors()
    // converts its pixels.
    auto *label = new GraphicsTextItem(text, nullptr);
    label->setFontSize(labelFontSize());
    label->setPos(scenePosition);
    getScene()->addItem(label);
    // Adding an item directly does not emit this signal of the scene, so it is emitted by hand for
    // its listeners.
    emit getScene()->itemAdded(label);
    getScene()->update();
}

bool ZoneCanvas::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize || event->type() == QEvent::Show)
        fitSnapshot();
    // Qt offers a key as ShortcutOverride before it sends the KeyPress. Both are consumed while a
    // drawing tool is active, but just the KeyPress drops the shape. With a mouse button held, the
    // key is swallowed and drawing goes on. In selection mode Escape goes to the base class.
    if (DrawTool::c_drawShape != ShapeSelect && isEscape(event)) {
        // A drag has to end first.
        if (event->type() == QEvent::KeyPress && QGuiApplication::mouseButtons() == Qt::NoButton) {
            DrawTool::dropUnfinished();
            setDrawShape(ShapeSelect);
        }
        event->accept(); // or the key would close the window
        return true;
    }
    return WgtCustomDraw::eventFilter(watched, event);
}

DrawnShape ZoneCanvas::read(const QGraphicsItem &item, const QPolygonF &points, Precision precision) const
{
    const int width = sceneSize().width(), height = sceneSize().height();
    DrawnShape shape;
    for (const QPointF &point : points) {
        // On a scene 400 wide, x = 400 is on the border and inside, while 400.5 is outside.
        shape.cornersOutside += point.x() < 0 || point.x() > width || point.y() < 0 || point.y() > height;
        shape.touchesBorder |= point.x() == 0 || point.x() == width || point.y() == 0 || point.y() == height;
        shape.corners << QPoint(toDevice(point.x(), width, precision), toDevice(point.y(), height, precision));
    }
    // This replaces just the corners; the count and the border flag still come from the pixels.
    // Without it, a stored 3333 might come back as 3332, because toDevice() cuts off the fraction,
    // and saving repeatedly could make a zone creep.
    if (isWhereLoaded(item, points))
        shape.corners = item.data(StoredCorners).value<QPolygon>();
    return shape;
}

void ZoneCanvas::fitSnapshot()
{
    // maximumViewportSize() leaves out scroll bars, so their coming and going does not alter the
    // scale. The margin is taken from all four sides.
    const QSizeF space = getView()->maximumViewportSize().shrunkBy(QMargins() + viewMargin);
    const QSizeF scene = sceneSize();
    if (space.isEmpty() || scene.isEmpty())
        return;
    // The smaller ratio makes both sides fit. A scene of 1920 by 1080 in a space of 960 by 600
    // gives 0.5 and about 0.56; 0.5 is used, and the picture fills 960 by 540.
    const double scale = std::min(space.width() / scene.width(), space.height() / scene.height());
    // Setting the transform replaces the previous one, so repeated calls do not add up.
    getView()->setTransform(QTransform::fromScale(scale, scale));
    getView()->updateRuler();
}

// Labels are scaled with the snapshot, and must stay readable on a large one.
int ZoneCanvas::labelFontSize() const
{
    // A height of 1080 gives 49. Below 352 the quotient would drop under 16, so 16 is used.
    return std::max(16, sceneSize().height() / 22);
}
