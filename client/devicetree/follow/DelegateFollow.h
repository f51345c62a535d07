#pragma once

#include "devicetree/rows/DeviceDrag.h"

#include <QStyledItemDelegate>

// Paints the rows of a ModelFollow, the cameras as cards or as a plain list, and turns the mouse over them into
// signals. Points are in viewport coordinates.
class DelegateFollow : public QStyledItemDelegate
{
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override;
    bool helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                   const QModelIndex &index) override;

    // For enableDeviceDrag().
    static DraggedDevice deviceToDrag(const QAbstractItemView *view, const QModelIndex &index, const QRect &row);

signals:
    void signalExpand(QModelIndex aIndex);
    void signalGetChildren(QModelIndex aIndex);
    void signalPlayDevice(QModelIndex aIndex);
    void signalChangeViewMode(QModelIndex aIndex);
    void signalShowRightBtnMune(QModelIndex index, QPoint point);

private:
    void clickGroup(const QModelIndex &index, const QRect &row, QPoint point);
    void moveOverDevice(const QModelIndex &index, const QStyleOptionViewItem &option, const QMouseEvent &event);
};
