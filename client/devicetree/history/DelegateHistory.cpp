#include "DelegateHistory.h"

#include "core/models/ModelHistory.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/rows/RowPainter.h"
#include "devicetree/rows/RowViews.h"
#include "globals/SharedObjects.h"
#include "records/DeviceMgr.h"

#include <QHelpEvent>
#include <QPainter>

namespace {

constexpr QSize thumbnailSize(90, 67);
constexpr int cardPitch = 100;
constexpr int nameHeight = 23;
constexpr int headerHeight = 5;
constexpr int rowHeight = 101;

// The device's present name: a record of an earlier session was made before the device was known.
QString captionOf(const HISTORY_ITEM_INFO &record)
{
    const QString name = DeviceMgr::Instance()->GetDevice(record.deviceId)->getDeviceName();
    return name.isEmpty() ? record.deviceId : name;
}

} // namespace

DelegateHistory::DelegateHistory(QWidget *page) : QStyledItemDelegate(page), m_page(page) {}

bool DelegateHistory::UpdateColumnCount()
{
    const int count = std::max(1, m_page->width() / cardPitch);
    return std::exchange(m_columnCount, count) != count;
}

std::vector<DelegateHistory::Card> DelegateHistory::cardsOf(const QModelIndex &index, const QRect &row) const
{
    std::vector<Card> cards;
    const auto *model = qobject_cast<const ModelHistory *>(index.model());
    for (int column = 0; model && column < m_columnCount; ++column) {
        const auto *record = model->cellData(index, column, m_columnCount).value<const HISTORY_ITEM_INFO *>();
        if (!record)
            break;
        const int left = (m_page->width() - m_columnCount * cardPitch) / 2 + column * cardPitch;
        cards.push_back({record, QRect({left, row.top()}, thumbnailSize),
                         QRect(left, row.bottom() - nameHeight, thumbnailSize.width(), nameHeight)});
    }
    return cards;
}

void DelegateHistory::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const RowPainter row(painter, option, 12);
    painter->setPen(QColor(rowcolour::name));
    for (const Card &card : cardsOf(index, option.rect)) {
        const auto device = DeviceMgr::Instance()->GetDevice(card.record->deviceId);
        paintCard(painter, card.thumbnail, device->getThumbnail(), row.isHovered() && card.record->hovered);
        painter->drawText(
            card.name, Qt::AlignHCenter | Qt::AlignTop,
            painter->fontMetrics().elidedText(captionOf(*card.record), Qt::ElideMiddle, card.name.width()));
    }
}

QSize DelegateHistory::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    return {option.rect.width(), index.row() == 0 ? headerHeight : rowHeight};
}

bool DelegateHistory::editorEvent(QEvent *event, QAbstractItemModel *, const QStyleOptionViewItem &option,
                                  const QModelIndex &index)
{
    if (const auto *click = mouseEvent(event, QEvent::MouseButtonRelease, Qt::LeftButton)) {
        for (const Card &card : cardsOf(index, option.rect)) {
            if (card.thumbnail.contains(click->pos())) {
                emit signalPlayDevice(card.record->deviceId); // resets the model
                break;
            }
        }
        return true;
    }
    if (const auto *move = mouseEvent(event, QEvent::MouseMove)) {
        moveMouse(*move, option, index);
        return true;
    }
    return false;
}

void DelegateHistory::moveMouse(const QMouseEvent &event, const QStyleOptionViewItem &option, const QModelIndex &index)
{
    QString caption;
    for (const Card &card : cardsOf(index, option.rect)) {
        setHovered(card.record->hovered, card.thumbnail.contains(event.pos()), option);
        if (card.name.contains(event.pos()))
            caption = captionOf(*card.record);
    }
    m_tip.update(caption, event.globalPos());
}

bool DelegateHistory::helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                                const QModelIndex &index)
{
    if (event->type() != QEvent::ToolTip)
        return QStyledItemDelegate::helpEvent(event, view, option, index);
    for (const Card &card : cardsOf(index, option.rect)) {
        if (const QRect area = card.thumbnail | card.name; area.contains(event->pos()))
            showBranchTip(*event, *view, area, DeviceMgr::Instance()->GetDevice(card.record->deviceId)->getBranchId());
    }
    return true;
}

DraggedDevice DelegateHistory::deviceToDrag(const QModelIndex &index, const QRect &row, QPoint point) const
{
    for (const Card &card : cardsOf(index, row)) {
        const auto device = DeviceMgr::Instance()->GetDevice(card.record->deviceId);
        if (!card.thumbnail.contains(point) || device->getDeviceName().isEmpty())
            continue;
        const QPixmap thumbnail = device->getThumbnail();
        return {card.record->deviceId, device->getDeviceName(),
                shrinkForDrag(thumbnail.isNull() ? *g_sharedPictures.dragged : thumbnail)};
    }
    return {};
}
