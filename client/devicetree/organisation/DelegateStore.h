#pragma once

#include "core/models/DevSortRole.h"
#include "core/models/TreeNodes.h"

#include <QStyledItemDelegate>

class QMouseEvent;
class RowPainter;

// Paints the rows of a ModelStore and turns the mouse over them into signals; it never changes the model. Points are in
// viewport coordinates: the x of the press and the top of the row.
class DelegateStore : public QStyledItemDelegate
{
    Q_OBJECT

public:
    // `showCounts` is about group rows; branches always show theirs.
    DelegateStore(QObject *parent, bool showCounts);

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override;
    bool helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                   const QModelIndex &index) override;

signals:
    void signalSelectThis(const store_node &node);
    void signalExpand(QModelIndex aIndex);
    void signalGetChildren(QModelIndex aIndex);
    void signalGetDeviceList(QString strStroeId);
    void signalDeviceNodeDoubleCllick(QString strDevId, QString strName);
    void signalStoreNodeDoubleClick(QString orgId, QString orgName);
    void signalMore(QModelIndex aIndex, QPoint point);
    void signalChangeCheckBox(QModelIndex aIndex);
    void signalDevLabel(QString devId, QPoint pos);
    void signalStoreLabel(QString storeId, QPoint pos);
    void signalPollDevSort(QModelIndex aIndex, DEV_SORT_ROLE_E sortType);

private:
    void paintGroup(RowPainter &row, const store_node &node, const QColor &nameColour) const;

    void pressBranch(const QModelIndex &index, const QRect &row, QPoint point);
    void pressGroup(const QModelIndex &index, const QRect &row, QPoint point);
    void pressCamera(const QModelIndex &index, const QRect &row, QPoint point);
    void moveMouse(const QMouseEvent &event, const QStyleOptionViewItem &option, const store_node &node);

    const bool m_showCounts;
};
