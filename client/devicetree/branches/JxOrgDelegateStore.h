#pragma once

#include <QStyledItemDelegate>

// Paints the branches of a JxModelStore, the one whose face libraries are shown in blue, and turns the mouse over them
// into signals.
class JxOrgDelegateStore : public QStyledItemDelegate
{
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override;

signals:
    void signalExpand(QModelIndex aIndex);
    void signalGetChildren(QModelIndex aIndex);
    void signalStoreNodeDoubleClick(QString orgId, QString orgName);
    void signalMore(QModelIndex aIndex, QPoint point); // the x of the press and the top of the row
};
