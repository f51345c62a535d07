#pragma once

#include <QStyledItemDelegate>

// Paints the rows of a ModelPollingTask (organisation, tasks, cameras) and turns the mouse over them into signals.
class DelegatePollingTask : public QStyledItemDelegate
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

signals:
    void signalMore(QModelIndex aIndex, QPoint point); // in viewport coordinates
    void signalExpand(QModelIndex aIndex);
    void signalGetChildren(QModelIndex aIndex);
    void signalAddPoll();
    void signalDeviceNodeDoubleCllick(QString strDevId, QString strName);
};
