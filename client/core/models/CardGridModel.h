#pragma once

#include <QAbstractListModel>

#include <deque>

// A one-column list model that a delegate paints as a grid of cards. Row 0 is an empty header; every further row holds
// as many cards as fit across the view. A card pointer is valid until the model next changes. GUI thread only.
template <typename Card>
class CardGridModel : public QAbstractListModel
{
public:
    enum Role { FirstCardRole = Qt::UserRole + 1, SecondCardRole };

    using QAbstractListModel::QAbstractListModel;

    int rowCount(const QModelIndex &parent = {}) const override
    {
        return parent.isValid() ? 0 : rowsFor(cardCount(), cardsPerRow());
    }

    // For a grid of two columns: a `const Card *`, which is null where the row has no such card.
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override
    {
        if (index.row() <= 0 || (role != FirstCardRole && role != SecondCardRole))
            return {};
        const int number = cardNumber(index, role - FirstCardRole, 2);
        return QVariant::fromValue<const Card *>(number < 0 ? nullptr : &m_cards[number]);
    }

    // A `const Card *`; invalid where there is no card.
    QVariant cellData(const QModelIndex &index, int column, int columnsPerRow) const
    {
        const int number = cardNumber(index, column, columnsPerRow);
        return number < 0 ? QVariant() : QVariant::fromValue<const Card *>(&m_cards[number]);
    }

    int cardCount() const { return int(m_cards.size()); }

protected:
    // At least 1.
    virtual int cardsPerRow() const = 0;

    static int rowsFor(int cards, int columns) { return (cards + columns - 1) / columns + 1; }

    // The place in m_cards, or -1 where there is no card.
    int cardNumber(const QModelIndex &index, int column, int columnsPerRow) const
    {
        if (index.row() <= 0 || column < 0 || column >= columnsPerRow)
            return -1;
        const int number = column + columnsPerRow * (index.row() - 1);
        return number < cardCount() ? number : -1;
    }

    void resetCards(std::deque<Card> cards = {})
    {
        beginResetModel();
        m_cards = std::move(cards);
        endResetModel();
    }

    void announceLayoutChange()
    {
        emit layoutAboutToBeChanged();
        emit layoutChanged();
    }

    std::deque<Card> m_cards;
};
