/*
 * Supplies and paints one column of two-digit values that scrolls past a fixed band. The model
 * puts blank rows around the values, and the delegate highlights whichever row lies across the
 * middle of the list. The number of blank rows and the heights from sizeHint() depend on each
 * other and have to change together.
 */
#include "widgets/pickers/TimeColumn.h"

#include <QPainter>

int QTimeModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : leadingRows + m_valueCount + trailingRows;
}

QVariant QTimeModel::data(const QModelIndex &index, int role) const
{
    if (role == Qt::TextAlignmentRole)
        return Qt::AlignCenter;
    // With three leading rows, row 3 reads 00 and row 10 reads 07.
    if (role == Qt::DisplayRole && holdsValue(index))
        return QString::asprintf("%02d", index.row() - leadingRows);
    return {};
}

Qt::ItemFlags QTimeModel::flags(const QModelIndex &index) const
{
    return holdsValue(index) ? QAbstractListModel::flags(index) : Qt::NoItemFlags;
}

bool QTimeModel::holdsValue(const QModelIndex &index) const
{
    return index.row() >= leadingRows && index.row() < leadingRows + m_valueCount;
}

void QScrollTimeDelegate::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const QString text = index.data().toString();
    if (text.isEmpty())
        return;

    painter->save();
    // The middle line is y = 96; a row at rest in the band spans 87 to 121 and so contains it.
    if (option.rect.top() <= listHeight / 2 && listHeight / 2 <= option.rect.bottom()) {
        painter->fillRect(option.rect, QColor(0x26A5FF));
        painter->setPen(Qt::white);
        if (m_colonFollows)
            painter->drawText(option.rect, Qt::AlignRight | Qt::AlignVCenter, ":");
    } else if (option.state & QStyle::State_MouseOver) {
        painter->fillRect(option.rect, QColor(214, 238, 248));
    }
    painter->drawText(option.rect, Qt::AlignCenter, text);
    painter->restore();
}

QSize QScrollTimeDelegate::sizeHint(const QStyleOptionViewItem &, const QModelIndex &index) const
{
    // The rows above value 0 must add up to bandTop: 35 + 17 + 35 = 87. The two after the last
    // value fill the remaining 70 of 192.
    return {0, index.row() == 1 ? bandTop - 2 * rowHeight : rowHeight};
}
