#include <Fennick/WgtCustomDraw.h>

#include <Fennick/GraphicsBezier.h>
#include <Fennick/GraphicsEllipseItem.h>
#include <Gorrin/StringUtil.h>
#include <Tervain/Logger.h>

#include <QJsonArray>

using Gorrin::StringUtil;

namespace Fennick {

namespace {

constexpr char loading[] = "Fennick::WgtCustomDraw::updateDetectInfo";

// A missing number counts as 0. The limit keeps sums of coordinates within an int.
qint64 number(const QJsonObject &object, const char *key)
{
    if (!object.contains(key))
        Log::info(loading, "a shape has no {}", key);
    constexpr qint64 limit = 1 << 28;
    return qBound(-limit, StringUtil::getLongData(object, key), limit);
}

// From the device's coordinates to those of the image.
struct Scale
{
    double deviceWidth, deviceHeight;
    int width, height;

    // Single precision leaves the shapes enough spare digits to add and subtract these numbers without loss: a corner
    // on the edge of the image stays there and does not get outside by a rounding error.
    QPointF toScene(const QJsonObject &point) const
    {
        return {float(number(point, "xpos")) / float(deviceWidth) * float(width),
                float(number(point, "ypos")) / float(deviceHeight) * float(height)};
    }
};

template <typename Shape>
Shape *throughPoints(Shape *shape, const QJsonArray &items, const Scale &scale)
{
    QVector<QPointF> points;
    for (const QJsonValue point : items)
        points.append(scale.toScene(point.toObject()));
    shape->parsePoints(points);
    return shape;
}

GraphicsTextItem *word(const QJsonObject &items, const Scale &scale)
{
    auto *text = new GraphicsTextItem(StringUtil::getString(items, "text"), nullptr);
    // Truncated instead of rounded, it would drift to the upper left with each load and save.
    text->setPos(scale.toScene(items).toPoint());
    return text;
}

QRect box(const QJsonObject &items)
{
    return {int(number(items, "xpos")), int(number(items, "ypos")), int(number(items, "width")),
            int(number(items, "height"))};
}

// Shapes are drawn and stretched round their own middle.
GraphicsRectItem *centred(GraphicsRectItem *shape)
{
    shape->updateCoordinate();
    return shape;
}

// Null when the object is no shape, or one that nobody could see.
QGraphicsItem *shapeOf(const QJsonObject &object, const Scale &scale)
{
    const QString kind = StringUtil::getString(object, "key");
    const QJsonObject items = StringUtil::getObject(object, "items");
    const QJsonArray points = StringUtil::getArray(object, "items");
    const auto tagged = [&](auto *shape) -> QGraphicsItem * {
        shape->setOperationItemType(StringUtil::getInt(object, "value"));
        return shape;
    };
    if (points.isEmpty() && (kind == "polygon" || kind == "bezierLine" || kind == "line")) {
        Log::info(loading, "a {} without points is left out", kind.toStdString());
        return nullptr;
    }
    if (kind == "polygon")
        return tagged(throughPoints(new GraphicsPolygonItem, points, scale));
    if (kind == "bezierLine")
        return tagged(throughPoints(new GraphicsBezier, points, scale));
    if (kind == "line")
        return tagged(throughPoints(new GraphicsLineItem, points, scale));
    if (kind == "word")
        return tagged(word(items, scale));
    if (kind == "rectangle")
        return tagged(centred(new GraphicsRectItem(box(items), false, nullptr)));
    if (kind == "ellipse")
        return tagged(centred(new GraphicsEllipseItem(box(items), nullptr)));
    return nullptr;
}

QJsonObject pointObject(const QPointF &point)
{
    return {{"xpos", point.x()}, {"ypos", point.y()}};
}

QJsonObject shapeObject(const char *kind, int value, const QJsonValue &items)
{
    return {{"key", kind}, {"value", value}, {"items", items}};
}

QJsonObject pointsObject(const char *kind, const QPolygonF &points, int value)
{
    QJsonArray items;
    for (const QPointF &point : points)
        items.append(pointObject(point));
    return shapeObject(kind, value, items);
}

QJsonObject boxObject(const char *kind, const QPolygonF &points, int value)
{
    QJsonObject items = pointObject(points[0]);
    items["width"] = points[1].x();
    items["height"] = points[1].y();
    return shapeObject(kind, value, items);
}

bool areTwo(const QPolygonF &points, const char *function)
{
    if (points.size() != 2)
        Log::info(function, "points is not 2,is {}", points.size());
    return points.size() == 2;
}

} // namespace

void WgtCustomDraw::updateDetectInfo(const QString &text)
{
    m_scene->clear();
    Scale scale{0, 0, int(m_scene->width()), int(m_scene->height())};
    if (scale.width == 0 || scale.height == 0) {
        Log::info(loading, "get graphicsScene size is {}, {}", scale.width, scale.height);
        return;
    }

    const QJsonObject document = StringUtil::ConvertQStringToJson(text);
    if (StringUtil::getString(document, "key") != "detectMap")
        return;
    const auto bound = [&](const char *key) { return double(StringUtil::getLongData(document, key)); };
    scale.deviceWidth = bound("maxCoorX") - bound("minCoorX");
    scale.deviceHeight = bound("maxCoorY") - bound("minCoorY");
    if (scale.deviceWidth < 1 || scale.deviceHeight < 1) {
        Log::info(loading, "get max info is {}, {}", scale.deviceWidth, scale.deviceHeight);
        scale.deviceWidth = scale.deviceHeight = 10000;
    }

    const QJsonArray shapes = StringUtil::getArray(document, "value");
    if (shapes.isEmpty())
        Log::info(loading, "get detectMap is null, {}", text.toStdString());
    for (const QJsonValue object : shapes) {
        if (QGraphicsItem *shape = shapeOf(object.toObject(), scale))
            m_scene->addItem(shape);
    }
}

QJsonObject WgtCustomDraw::getBaseJsonObject(qint64 minX, qint64 minY, qint64 maxX, qint64 maxY) const
{
    return {{"key", "detectMap"}, {"minCoorX", minX}, {"minCoorY", minY}, {"maxCoorX", maxX}, {"maxCoorY", maxY}};
}

QJsonObject WgtCustomDraw::getPolygonJsonObject(const QPolygonF &points, int value) const
{
    return pointsObject("polygon", points, value);
}

QJsonObject WgtCustomDraw::getBezierLineJsonObject(const QPolygonF &points, int value) const
{
    return pointsObject("bezierLine", points, value);
}

QJsonObject WgtCustomDraw::getWordJsonObject(const QPointF &pos, const QString &text, int value,
                                             signed char fontSize) const
{
    QJsonObject items = pointObject(pos);
    items["text"] = text;
    items["fontSize"] = fontSize;
    return shapeObject("word", value, items);
}

QJsonObject WgtCustomDraw::getLineJsonObject(const QPolygonF &points, int value) const
{
    return areTwo(points, "Fennick::WgtCustomDraw::getLineJsonObject") ? pointsObject("line", points, value)
                                                                       : QJsonObject();
}

QJsonObject WgtCustomDraw::getRectangleJsonObject(const QPolygonF &points, int value) const
{
    return areTwo(points, "Fennick::WgtCustomDraw::getRectangleJsonObject") ? boxObject("rectangle", points, value)
                                                                            : QJsonObject();
}

QJsonObject WgtCustomDraw::getEllipseJsonObject(const QPolygonF &points, int value) const
{
    return areTwo(points, "Fennick::WgtCustomDraw::getEllipseJsonObject") ? boxObject("ellipse", points, value)
                                                                          : QJsonObject();
}

} // namespace Fennick
