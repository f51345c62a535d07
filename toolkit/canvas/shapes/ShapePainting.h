#pragma once

#include <QColor>
#include <QPainterPath>

class QGraphicsItem;
class QPainter;
class QPen;
class QStyleOptionGraphicsItem;

namespace Fennick {

// The outline colour that sets shapes of operation item type 0 apart from all others.
QColor outlineRed(int operationItemType);

// The thin frame round a selected shape; draws nothing while the option does not say that it is selected.
void paintSelectionFrame(const QGraphicsItem &shape, QPainter *painter, const QStyleOptionGraphicsItem *option);

// What a click on an outline drawn with this pen hits: the stroke and what it encloses.
QPainterPath strokedHitShape(const QPainterPath &outline, const QPen &pen);

} // namespace Fennick
