#pragma once

#include <QEvent>
#include <QMouseEvent>

class QAbstractItemView;
class QModelIndex;
class QStyleOptionViewItem;
class QTreeView;

// Sets up a view whose delegate paints and handles whole rows, arrows and indentation included.
void prepareRowView(QAbstractItemView *view);
void prepareRowTree(QTreeView *tree);

void toggleExpanded(QTreeView *tree, const QModelIndex &index);

// Repaints the view whenever a device starts or stops playing, since the names of playing devices are blue.
void repaintOnPlayChange(QAbstractItemView *view);

void repaintRow(const QStyleOptionViewItem &row);

// Sets the hover flag of a card, and repaints its row when the flag changes.
void setHovered(qint16 &flag, bool isHovered, const QStyleOptionViewItem &row);

// The event as a mouse event if it is of that type and for that button; else null.
inline const QMouseEvent *mouseEvent(const QEvent *event, QEvent::Type type, Qt::MouseButton button = Qt::NoButton)
{
    const auto *mouse = event->type() == type ? static_cast<const QMouseEvent *>(event) : nullptr;
    return mouse && (button == Qt::NoButton || mouse->button() == button) ? mouse : nullptr;
}
