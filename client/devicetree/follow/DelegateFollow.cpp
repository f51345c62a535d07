/*
 * Paints groups and their cameras and translates mouse events on them into signals. Each group
 * stores whether its cameras appear as cards or as a list, and the painting, row height, clicks,
 * hovering and drag pictures of the cameras all follow that one flag. The small rectangle
 * functions serve both painting and hit tests, so a change to one moves the picture and its click
 * area together. The delegate changes only the view mode and the hover flags in the nodes;
 * loading, expanding and playing are left to whoever receives the signals.
 */
#include "DelegateFollow.h"

#include "core/models/TreeNodes.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/rows/RowPainter.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/rows/WaitingRows.h"
#include "globals/SharedObjects.h"
#include "records/DeviceMgr.h"
#include "video/VideoManager.h"

#include <QAbstractItemView>
#include <QPainter>
#include <QToolTip>

namespace {

constexpr int rowHeight = 30;
// Holds the gap of 8 above the card and the largest card of 112, which leaves 143 - 120 = 23 for
// the name.
constexpr int cardRowHeight = 143;
constexpr QSize largestCard(200, 112);

// A reference, so the pictures are looked up when painting and may be loaded after this is
// initialised.
const SharedPictures &icons = g_sharedPictures;

// The group's `expanded` holds the view mode.
bool showsCards(const follow_node &node)
{
    // A camera takes the mode of its parent, so the cameras of a group share it. One without a
    // parent counts as a card.
    const follow_node *group = node.info.kind == ROW_GROUP ? &node : node.parent;
    return !group || group->info.expanded != 0;
}

int indentOf(const follow_node &node)
{
    return 16 + icons.rowIndent->width() + (node.level - 1) * RowPainter::indentPerLevel;
}

// Leaves space for the `more` icon at the right end. The size is that of asList in both modes, so
// the click area stays put when the icon changes.
QRect viewModeRect(const QRect &row)
{
    return RowPainter::iconRect(row, row.width() - icons.asList->width() - icons.more->width(), *icons.asList);
}

// From 4 past the arrow up to the view mode icon. Its width limits the painted name, and its area
// is where a click opens or closes the group.
QRect groupNameRect(const QRect &row, const follow_node &group)
{
    QRect name = row.adjusted(indentOf(group) + icons.collapsed->width() + 4, 0, 0, 0);
    name.setRight(viewModeRect(row).left() - 1);
    return name;
}

QRect cardRect(const QRect &row)
{
    // Narrow rows shrink the card in proportion: at a width of 150 it is 150 * 112 / 200 = 84
    // high. Wider rows centre a card of 200 by 112.
    const int width = std::min(row.width(), largestCard.width());
    return {row.center().x() - width / 2, row.top() + 8, width, width * largestCard.height() / largestCard.width()};
}

void paintGroup(QPainter *painter, const QStyleOptionViewItem &option, const follow_node &group)
{
    RowPainter row(painter, option);
    if (row.isSelected() || row.isHovered())
        painter->fillRect(option.rect, QColor(row.isSelected() ? 0xF0F7FF : rowcolour::highlight));
    row.x += indentOf(group);
    // The empty id stands for the list as a whole, which FollowDelegateBase::load() marks as
    // waiting, so the groups show the spinner during any load.
    WaitingRows::hasWheel(option.widget, {}) ? row.drawSpinner() : row.drawArrow();
    row.drawName(group.info.name, groupNameRect(option.rect, group).width(), rowcolour::name);
    // Shows the mode that a click would switch to, not the current one.
    if (row.isSelected() || row.isHovered())
        row.drawIconAt(viewModeRect(option.rect).left(), showsCards(group) ? *icons.asList : *icons.asCards);
}

QRgb nameColour(const follow_node &camera)
{
    return VideoManager::Instance()->isDevicePlaying(camera.info.deviceId) ? rowcolour::playing : rowcolour::name;
}

void paintListRow(QPainter *painter, const QStyleOptionViewItem &option, const follow_node &node)
{
    RowPainter row(painter, option);
    if (row.isHovered())
        painter->fillRect(option.rect, QColor(rowcolour::highlight));
    row.x += indentOf(node) + 10;
    row.drawName(node.info.name, row.remainingWidth() - 10, nameColour(node));
}

void paintCardRow(QPainter *painter, const QStyleOptionViewItem &option, const follow_node &node)
{
    const RowPainter row(painter, option, 12);
    const QRect card = cardRect(option.rect);
    // The node's flag may outlast the mouse's stay on the row, so the row's own hover state is
    // checked as well.
    paintCard(painter, card, DeviceMgr::Instance()->GetDevice(node.info.deviceId)->getThumbnail(),
              row.isHovered() && node.info.hovered);

    const QFontMetrics metrics = painter->fontMetrics();
    const QRect name(card.left(), option.rect.bottom() - metrics.height(), card.width(), metrics.height());
    painter->setPen(QColor(nameColour(node)));
    painter->drawText(name, Qt::AlignCenter, metrics.elidedText(node.info.name, Qt::ElideMiddle, name.width()));
}

} // namespace

void DelegateFollow::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const follow_node *node = follow_node::of(index);
    if (!node)
        return;
    if (node->info.kind == ROW_GROUP)
        paintGroup(painter, option, *node);
    else if (showsCards(*node))
        paintCardRow(painter, option, *node);
    else
        paintListRow(painter, option, *node);
}

// The height depends on the group's mode, so the view has to measure the camera rows again after a
// switch.
QSize DelegateFollow::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const follow_node *node = follow_node::of(index);
    const bool isCard = node && node->info.kind != ROW_GROUP && showsCards(*node);
    return {option.rect.width(), isCard ? cardRowHeight : rowHeight};
}

bool DelegateFollow::editorEvent(QEvent *event, QAbstractItemModel *, const QStyleOptionViewItem &option,
                                 const QModelIndex &index)
{
    const follow_node *node = follow_node::of(index);
    if (!node)
        return false;
    const bool isGroup = node->info.kind == ROW_GROUP;

    if (const auto *click = mouseEvent(event, QEvent::MouseButtonRelease, Qt::LeftButton)) {
        if (isGroup)
            clickGroup(index, option.rect, click->pos());
        else if (!showsCards(*node) || cardRect(option.rect).contains(click->pos()))
            emit signalPlayDevice(index);
        return true;
    }
    // The menu signal goes out on the press below; the release is merely consumed.
    if (mouseEvent(event, QEvent::MouseButtonRelease, Qt::RightButton))
        return true;
    if (const auto *press = mouseEvent(event, QEvent::MouseButtonPress, Qt::RightButton)) {
        emit signalShowRightBtnMune(index, press->pos());
        return false;
    }
    if (const auto *move = mouseEvent(event, QEvent::MouseMove)) {
        if (!isGroup)
            moveOverDevice(index, option, *move);
        return true;
    }
    return false;
}

void DelegateFollow::clickGroup(const QModelIndex &index, const QRect &row, QPoint point)
{
    follow_node &group = *follow_node::of(index);
    if (viewModeRect(row).contains(point)) {
        // Flipped before the signal, so that the receiver refreshes the rows in the new mode.
        group.info.expanded = !group.info.expanded;
        emit signalChangeViewMode(index);
    } else if (groupNameRect(row, group).contains(point)) {
        // A group without children asks for them; otherwise it only opens or closes.
        if (group.children.empty())
            emit signalGetChildren(index);
        else
            emit signalExpand(index);
    }
}

void DelegateFollow::moveOverDevice(const QModelIndex &index, const QStyleOptionViewItem &option,
                                    const QMouseEvent &event)
{
    follow_node &node = *follow_node::of(index);
    // List rows don't use the flag, as they are highlighted as a whole.
    if (showsCards(node))
        setHovered(node.info.hovered, cardRect(option.rect).contains(event.pos()), option);
}

// A group gives an empty DraggedDevice. A camera in card mode is pictured by its card alone,
// grabbed from the viewport without the name below, and in list mode by its row. The index must
// belong to a node.
DraggedDevice DelegateFollow::deviceToDrag(const QAbstractItemView *view, const QModelIndex &index, const QRect &row)
{
    const follow_node &node = *follow_node::of(index);
    if (node.info.kind == ROW_GROUP)
        return {};
    return {node.info.deviceId, node.info.name,
            showsCards(node) ? shrinkForDrag(view->viewport()->grab(cardRect(row))) : grabRow(view, row, node.level)};
}

bool DelegateFollow::helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                               const QModelIndex &index)
{
    if (const follow_node *node = follow_node::of(index); node && event->type() == QEvent::ToolTip) {
        if (node->info.kind == ROW_GROUP && viewModeRect(option.rect).contains(event->pos())) {
            // Names the mode that a click brings, matching the icon.
            QToolTip::showText(event->globalPos(), showsCards(*node) ? tr("List Mode") : tr("Card Mode"));
            return true;
        }
        if (node->info.kind != ROW_GROUP) {
            const auto device = DeviceMgr::Instance()->GetDevice(node->info.deviceId);
            showBranchTip(*event, *view, option.rect, device->getBranchId());
            return true;
        }
        // Elsewhere on a group, a tip left from the icon is taken down before the base class
        // decides.
        QToolTip::hideText();
    }
    return QStyledItemDelegate::helpEvent(event, view, option, index);
}
