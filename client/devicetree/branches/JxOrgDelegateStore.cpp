/*
 * Draws the branch rows of a tree and turns mouse events on them into signals, leaving loading and
 * expanding to whoever receives these. The waiting state and the chosen branch are looked up anew
 * at each painting, so a change shows only once the row is repainted.
 */
#include "JxOrgDelegateStore.h"

#include "core/models/TreeNodes.h"
#include "devicetree/rows/RowPainter.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/rows/WaitingRows.h"
#include "pages/faces/FaceManagerCenter.h"

namespace {

constexpr int rowHeight = 30;
constexpr int leftMargin = 24;
constexpr int rightMargin = 40;
constexpr QRgb chosenColour = 0x2AB2FF;

} // namespace

void JxOrgDelegateStore::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const store_node *node = store_node::of(index);
    if (!node || node->info.type != NODE_BRANCH)
        return QStyledItemDelegate::paint(painter, option, index);

    QColor colour = node->level > 0 ? QColor(rowcolour::name) : option.palette.color(QPalette::Text);
    // The chosen branch takes precedence over the colour by level.
    if (node->info.storeId == FaceManagerCenter::Instance()->getOrgId())
        colour = chosenColour;

    RowPainter row(painter, option);
    row.highlightIfActive();
    row.x += leftMargin + node->level * RowPainter::indentPerLevel;
    const bool isWaiting = WaitingRows::hasWheel(option.widget, node->info.storeId);
    isWaiting ? row.drawSpinner() : row.drawArrow(node->info.hasChildren);
    row.drawName(node->info.name, row.remainingWidth() - rightMargin, colour);
}

QSize JxOrgDelegateStore::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    return {QStyledItemDelegate::sizeHint(option, index).width(), rowHeight};
}

bool JxOrgDelegateStore::editorEvent(QEvent *event, QAbstractItemModel *, const QStyleOptionViewItem &option,
                                     const QModelIndex &index)
{
    const store_node *node = store_node::of(index);
    if (!node)
        return false;

    if (mouseEvent(event, QEvent::MouseButtonDblClick, Qt::LeftButton)) {
        // A copy, because a slot that reloads the tree could delete the node while the signal is
        // still being handled.
        const STORE_ITEM_INFO branch = node->info;
        emit signalStoreNodeDoubleClick(branch.storeId, branch.name);
        return true;
    }
    if (mouseEvent(event, QEvent::MouseButtonPress, Qt::LeftButton)) {
        // Children that exist but are not loaded yet are requested first; once there, a press
        // expands the row. A branch without children just swallows the press.
        if (node->info.hasChildren && node->children.empty())
            emit signalGetChildren(index);
        else if (node->info.hasChildren)
            emit signalExpand(index);
        return true;
    }
    if (const auto *press = mouseEvent(event, QEvent::MouseButtonPress, Qt::RightButton)) {
        // The horizontal position is that of the mouse, the vertical one the top of the row.
        emit signalMore(index, {press->x(), option.rect.top()});
        return true;
    }
    return event->type() == QEvent::MouseMove;
}
