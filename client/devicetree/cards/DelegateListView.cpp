/*
 * Lays each row of a ModelListView out as as many alarm cards as fit across the parent widget.
 * cardsOf() asks the model for the alarm in each cell and computes the rectangles, which painting,
 * clicks and hovering all share. The model finds an alarm from row, column and column count, so
 * the count passed to it must be the one used for the layout. Clicks either toggle a check mark
 * through the model or make the alarm current and emit a play signal.
 */
#include "DelegateListView.h"

#include "core/models/ModelListView.h"
#include "devicetree/rows/RowPainter.h"
#include "devicetree/rows/RowViews.h"
#include "globals/ScreenPixels.h"
#include "globals/SharedObjects.h"

#include <QPainter>

namespace {

constexpr int headerHeight = 51;
constexpr int gapAbove = 10;
constexpr int gapBeside = 20;
constexpr int captionHeight = 17;

// Near the top right corner of the image, for painting and for clicks. The top follows the
// picture's height: a box 16 high starts 16 - 5 = 11 below the image's top.
QRect checkBoxRect(const QRect &image)
{
    const QSize size = g_sharedPictures.unchecked->size();
    return {QPoint(image.right() - size.width() - 10, image.top() + size.height() - 5), size};
}

// Null for most types.
QPixmap typeIcon(const QString &type)
{
    if (type == "1" || type == "MoveDetection")
        return QPixmap(":/Orvane/Assets/Image/alarm_move.png");
    if (type == "2" || type == "VOICE")
        return QPixmap(":/Orvane/Assets/Image/alarm_voice.png");
    if (type == "68" || type == "FACIAL_MASK")
        return QPixmap(":/Orvane/Assets/Image/alarm_mask.png");
    return {};
}

void paintCaption(QPainter *painter, const QRect &line, const LISTVIEW_ITEM_INFO &alarm)
{
    constexpr int alignment = Qt::AlignLeft | Qt::AlignVCenter;
    const QFontMetrics metrics = painter->fontMetrics();
    const QString time = metrics.elidedText(alarm.startTime, Qt::ElideMiddle, line.width());
    painter->setPen(QColor(rowcolour::name));
    painter->drawText(line, alignment, time);

    const QPixmap icon = typeIcon(alarm.typeCode);
    const int iconWidth = sizeInUnits(icon).width();
    // QRect::right() is the last pixel inside, hence the + 1: on a line from 0 to 319, an icon 16
    // wide starts at 304 and ends at 319.
    painter->drawPixmap(line.right() - iconWidth + 1, line.top(), icon);
    // What is left between time and icon. With a time 120 wide and an icon of 16, a line from 0 to
    // 319 leaves 132 to 303. If nothing is left, the rectangle is invalid and the type name is
    // dropped.
    const QRect rest = line.adjusted(metrics.horizontalAdvance(time) + 12, 0, -iconWidth, 0);
    if (rest.isValid())
        painter->drawText(rest, alignment, metrics.elidedText(alarm.typeName, Qt::ElideRight, rest.width()));
}

} // namespace

int DelegateListView::columnCount() const
{
    const auto *page = qobject_cast<const QWidget *>(parent());
    // A page 1000 wide holds 1000 / 340 = 2 cards. setItemWidth() keeps the divisor at 1 or more.
    return page ? std::max(1, page->width() / m_itemSize.width()) : 0;
}

std::vector<DelegateListView::Card> DelegateListView::cardsOf(const QModelIndex &index, const QRect &row) const
{
    std::vector<Card> cards;
    const auto *model = qobject_cast<const ModelListView *>(index.model());
    // With another kind of model there are no columns and so no cards.
    const int columns = model ? columnCount() : 0;
    for (int column = 0; column < columns; ++column) {
        const auto *alarm = model->cellData(index, column, columns).value<const LISTVIEW_ITEM_INFO *>();
        // The first empty cell ends the row, as in a last row that is only partly filled.
        if (!alarm)
            break;
        const int pitch = m_itemSize.width();
        // The cast holds because columns is above 0 only if the parent is a widget. On a page 1000
        // wide with two cards of 340, the margin is (1000 - 680) / 2 = 160, so the cards start at
        // 160 and 500. Each image is 340 - 20 = 320 wide and 209 - 10 - 17 = 182 high.
        const int left = (static_cast<const QWidget *>(parent())->width() - columns * pitch) / 2 + column * pitch;
        const QRect image(left, row.top() + gapAbove, pitch - gapBeside,
                          m_itemSize.height() - gapAbove - captionHeight);
        cards.push_back({alarm, column, image, QRect(left, image.bottom() + 1, image.width(), captionHeight)});
    }
    return cards;
}

void DelegateListView::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const RowPainter row(painter, option, 12);
    for (const Card &card : cardsOf(index, option.rect)) {
        paintCard(painter, card.image, card.alarm->thumbnail, row.isHovered() && card.alarm->hovered);
        if (m_isSelectMode) {
            painter->drawPixmap(checkBoxRect(card.image).topLeft(),
                                card.alarm->checked ? *g_sharedPictures.checked : *g_sharedPictures.unchecked);
        }
        paintCaption(painter, card.caption, *card.alarm);
    }
}

// Row 0 keeps its fixed height whatever the card size. A height from setItemHeight() shows only
// once the view lays out its rows again.
QSize DelegateListView::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    return {option.rect.width(), index.row() == 0 ? headerHeight : m_itemSize.height()};
}

bool DelegateListView::editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                                   const QModelIndex &index)
{
    if (const auto *click = mouseEvent(event, QEvent::MouseButtonRelease, Qt::LeftButton)) {
        auto *alarms = qobject_cast<ModelListView *>(model);
        for (const Card &card : cardsOf(index, option.rect)) {
            if (m_isSelectMode && checkBoxRect(card.image).contains(click->pos())) {
                alarms->toggleCheck(index, card.column, columnCount());
                repaintRow(option);
            } else if (!m_isSelectMode && card.image.contains(click->pos())) {
                // Set before playing, so that a slot of the play signal already finds this alarm
                // as the current one.
                alarms->setCurrentItem(*card.alarm);
                play(*card.alarm);
                break;
            }
        }
        return true;
    }
    if (const auto *move = mouseEvent(event, QEvent::MouseMove)) {
        QString tip;
        for (const Card &card : cardsOf(index, option.rect)) {
            // Passes false in selection mode, which also clears a flag left from before the mode
            // was switched on.
            setHovered(card.alarm->hovered, !m_isSelectMode && card.image.contains(move->pos()), option);
            if (card.caption.contains(move->pos()))
                tip = card.alarm->startTime;
        }
        // The tip gives the start time in full, as the caption may have shortened it. Away from
        // the captions the text is empty.
        m_tip.update(tip, move->globalPos());
        return true;
    }
    return false;
}

// Works on a copy, so the strings stay intact if a slot refills the model while the signal is
// being delivered.
void DelegateListView::play(LISTVIEW_ITEM_INFO alarm)
{
    if (alarm.fromPage) {
        emit signalPlayForUpdateDevice(alarm.startTime, alarm.endTime, alarm.deviceId, alarm.deviceName, alarm.typeCode,
                                       alarm.videoUrl, alarm.source);
    } else {
        emit signalPlay(alarm.startTime, alarm.endTime, alarm.deviceId, alarm.deviceName, alarm.typeCode,
                        alarm.videoUrl);
    }
}
