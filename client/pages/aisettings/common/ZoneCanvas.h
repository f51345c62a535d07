#pragma once

#include "pages/aisettings/common/Drawing.h"

#include <Fennick/WgtCustomDraw.h>

constexpr int quadrilateralCorners = 4; // of each zone for kitchens and e-bikes

// A zone or line as it lies on the canvas.
struct DrawnShape
{
    QPolygon corners;       // in device coordinates
    int cornersOutside = 0; // beyond the snapshot; its border counts as inside
    bool touchesBorder = false;

    bool isInside() const { return cornersOutside == 0; }
    bool isQuadrilateralInside() const { return isInside() && corners.size() == quadrilateralCorners; }
};

// The zone editor in device coordinates. Converting to pixels and back loses precision, so a shape that is still where
// it was loaded is read back with its stored numbers. Shapes are listed in the order in which they were added.
class ZoneCanvas : public Fennick::WgtCustomDraw
{
    Q_OBJECT

public:
    enum Precision { FractionsOfPixels, WholePixels };

    explicit ZoneCanvas(QWidget *parent = nullptr);

    // Call setDrawing() afterwards: shapes do not follow a change of size.
    void setSnapshot(const QPixmap &snapshot);
    bool hasSnapshot() const { return m_hasSnapshot; }

    // Replaces all shapes. Zones with fewer than three corners enclose nothing and are left out.
    void setDrawing(const Drawing &drawing);
    Drawing drawing() const;

    // No snapshot and no shapes, as after construction.
    void reset();

    QSize sceneSize() const;

    // Logs the size for `function` if there is none.
    bool checkSize(const char *function) const;

    // These are empty while the scene has no size.
    QVector<DrawnShape> zones(ZoneType type, Precision precision = FractionsOfPixels) const;
    QVector<DrawnShape> lines() const;
    QVector<FloorLabel> floors() const;

    // The next clicks draw a zone.
    void startZone(ZoneType type, int maxCorners);
    void addFloor(const QString &text, QPoint scenePosition);

    template <class Item>
    void removeEach(const QList<Item *> &items)
    {
        for (Item *item : items)
            removeItem(item);
    }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    DrawnShape read(const QGraphicsItem &item, const QPolygonF &points, Precision precision) const;
    void fitSnapshot();
    int labelFontSize() const;

    bool m_hasSnapshot = false;
};
