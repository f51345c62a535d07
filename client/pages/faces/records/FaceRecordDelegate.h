#pragma once

#include "pages/faces/records/RecordTableStyle.h"

#include <QStyledItemDelegate>

// Paints the cells of a FaceTableModel and reports presses on them. Only the user's own organisation gets the check box
// and the delete action.
class FaceRecordDelegate : public QStyledItemDelegate
{
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override;

    static QRect getTextRect(const QRect &cell);
    static QRect getDetailRect(const QRect &cell);
    static QRect getDeleteRect(const QRect &cell);

signals:
    void signaldidSelected(QModelIndex index);
    void signaldidClickedDeleteBtn(QModelIndex index);
    void signaldidClickedShowDetailBtn(QModelIndex index);

private:
    static QString cellText(const QModelIndex &index);
    void paintTime(QPainter *painter, const QRect &cell, const QModelIndex &index) const;
    static void paintActions(QPainter *painter, const QRect &cell);

    RecordTableStyle m_style;
};
