/*
 * Draws devices of the local network either as plain rows or as up to two cards in a row.
 * Painting, height and mouse handling each read CardModeRole from the index, so the model alone
 * decides the mode. cardsOf() computes the geometry for both painting and hit tests, which keeps
 * clicks in line with the picture. Mouse moves write the hover flag into the items, and the next
 * paint reads it.
 */
#include "DelegateLanPlay.h"

#include "devicetree/rows/RowPainter.h"
#include "devicetree/rows/RowViews.h"
#include "globals/SharedObjects.h"
#include "records/DeviceMgr.h"

#include <QPainter>

namespace {

constexpr QSize cardSize(119, 72);
constexpr int cardGap = 10;
constexpr QSize markSize(14, 14);

struct Card
{
    LAN_PLAY_ITEM *item;
    QRect image;
};

bool showsCards(const QModelIndex &index)
{
    return index.data(DelegateLanPlay::CardModeRole).toBool();
}

// The roles hold const pointers, but the hover flag and the play signal need a mutable item, hence
// the cast. A role without such a pointer gives null.
LAN_PLAY_ITEM *itemOf(const QModelIndex &index, int role)
{
    return const_cast<LAN_PLAY_ITEM *>(index.data(role).value<const LAN_PLAY_ITEM *>());
}

std::vector<Card> cardsOf(const QModelIndex &index, const QRect &row)
{
    std::vector<Card> cards;
    // Centres a pair of cards. In a row 268 wide the margin is (268 - 238 - 10) / 2 = 10, so the
    // cards start at x 10 and 139. A single card still takes the left place.
    QRect image({(row.width() - 2 * cardSize.width() - cardGap) / 2, row.top() + 10}, cardSize);
    for (const int role : {DelegateLanPlay::LeftCardRole, DelegateLanPlay::RightCardRole}) {
        // A missing left card ends the list, so a right card is shown only beside a left one.
        LAN_PLAY_ITEM *const item = itemOf(index, role);
        if (!item)
            break;
        cards.push_back({item, image});
        image.translate(cardSize.width() + cardGap, 0);
    }
    return cards;
}

void paintMarkIfVerified(QPainter *painter, const LAN_PLAY_ITEM &item, QPoint corner)
{
    if (DeviceMgr::Instance()->GetDevice(item.deviceId)->IsLanAuthorized())
        painter->drawPixmap(QRect(corner, markSize), *g_sharedPictures.verified);
}

void paintListRow(QPainter *painter, const QStyleOptionViewItem &option, const LAN_PLAY_ITEM &item)
{
    const QRect &rect = option.rect;
    RowPainter row(painter, option);
    row.highlightIfActive();
    painter->drawPixmap(rect.topLeft() + QPoint(46, 8), *g_sharedPictures.camera);
    painter->setPen(QColor(rowcolour::name));
    painter->drawText(QRectF(rect.left() + 66, rect.top() + 5, 105, 20), item.name, QTextOption());
    paintMarkIfVerified(painter, item, {rect.right() - 36, rect.top() + 8});
}

void paintCards(QPainter *painter, const QStyleOptionViewItem &option, const std::vector<Card> &cards)
{
    const RowPainter row(painter, option, 12);
    painter->setPen(QColor(rowcolour::name));
    for (const auto &[item, image] : cards) {
        // A model without a picture gets a null pixmap.
        const auto model = g_sharedPictures.models.find(item->model);
        // The item's flag changes only with mouse moves over its row and may stay set once the
        // mouse has left, so the row must be hovered too.
        paintCard(painter, image, model == g_sharedPictures.models.end() ? QPixmap() : *model->second,
                  row.isHovered() && item->hovered);

        const QRect name(image.left(), option.rect.top() + 87, 90, 17);
        painter->drawText(name, Qt::AlignLeft | Qt::AlignVCenter,
                          painter->fontMetrics().elidedText(item->name, Qt::ElideRight, name.width()));
        paintMarkIfVerified(painter, *item, name.topLeft() + QPoint(106, 2));
    }
}

} // namespace

void DelegateLanPlay::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    if (showsCards(index))
        paintCards(painter, option, cardsOf(index, option.rect));
    else if (const LAN_PLAY_ITEM *item = itemOf(index, ItemRole))
        paintListRow(painter, option, *item);
}

// A card row ends with the name, which starts 87 below the top and is 17 high: 87 + 17 = 104.
QSize DelegateLanPlay::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    return {QStyledItemDelegate::sizeHint(option, index).width(), showsCards(index) ? 104 : 30};
}

bool DelegateLanPlay::editorEvent(QEvent *event, QAbstractItemModel *, const QStyleOptionViewItem &option,
                                  const QModelIndex &index)
{
    const bool isCardMode = showsCards(index);
    if (const auto *click = mouseEvent(event, QEvent::MouseButtonRelease, Qt::LeftButton)) {
        // In list mode the whole row counts as the item; in card mode nothing is clicked until an
        // image contains the point.
        LAN_PLAY_ITEM *clicked = isCardMode ? nullptr : itemOf(index, ItemRole);
        for (const Card &card : isCardMode ? cardsOf(index, option.rect) : std::vector<Card>()) {
            if (card.image.contains(click->pos()))
                clicked = card.item;
        }
        if (clicked)
            emit signalPlayDevice(clicked);
        // Consumed even when the click fell between the cards.
        return true;
    }
    if (const auto *move = mouseEvent(event, QEvent::MouseMove); move && isCardMode) {
        // Goes through both cards, so moving from one to the other clears the first flag as it
        // sets the second.
        for (const Card &card : cardsOf(index, option.rect))
            setHovered(card.item->hovered, card.image.contains(move->pos()), option);
        return true;
    }
    return false;
}
