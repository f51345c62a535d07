#pragma once

#include <QAbstractListModel>
#include <QItemDelegate>

// The rows of one column of QScrollTime: the two-digit values, with blank rows around them so that the first and the
// last can reach the middle of the list.
class QTimeModel : public QAbstractListModel
{
public:
    static constexpr int leadingRows = 3;
    static constexpr int trailingRows = 2;

    QTimeModel(int valueCount, QObject *parent) : QAbstractListModel(parent), m_valueCount(valueCount) {}

    int rowCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

private:
    bool holdsValue(const QModelIndex &index) const;

    const int m_valueCount;
};

// Paints the rows of a column. The value v rests in the band at the scroll position v * rowHeight.
class QScrollTimeDelegate : public QItemDelegate
{
public:
    static constexpr int rowHeight = 35;
    static constexpr int bandTop = 87;
    static constexpr int listHeight = 192;

    QScrollTimeDelegate(bool colonFollows, QObject *parent) : QItemDelegate(parent), m_colonFollows(colonFollows) {}

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;

private:
    const bool m_colonFollows;
};
