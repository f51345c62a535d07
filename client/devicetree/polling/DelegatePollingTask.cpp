/*
 * Draws task and camera rows of the polling tree and translates clicks on them into signals,
 * leaving the work to the receivers. Nothing is kept between calls: the node is looked up from the
 * index each time, and the managers are asked what is running or playing. Painting and mouse
 * handling share addArea, so the add picture and the place that reacts to a click stay together.
 */
#include "DelegatePollingTask.h"

#include "core/models/TreeNodes.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/rows/RowPainter.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/rows/WaitingRows.h"
#include "globals/SharedObjects.h"
#include "records/DeviceMgr.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"

#include <QHelpEvent>

namespace {

constexpr int rowHeight = 32;
constexpr int leftMargin = 12;
// Kept free at the right end of a task row; wider than the 32 pixels of addArea, so the count
// stays clear of the add picture.
constexpr int rightMargin = 48;

// The square at the right end of a row. A row that starts at 0 and is 300 wide gives x from 268 to
// 299.
QRect addArea(const QRect &row)
{
    return {row.left() + row.width() - rowHeight, row.top(), rowHeight, rowHeight};
}

void paintTask(RowPainter &row, const QRect &rect, const polling_node &node, bool isWaiting)
{
    const QPixmap &camera = *g_sharedPictures.camera;
    const QString count = QString::number(node.info.cameraCount);
    // The organisation row at level 0 is never shown as running, whatever its id is.
    const bool isRunning = node.level != 0 && node.info.id == VideoPollManager::Instance()->getPollingId();

    isWaiting ? row.drawSpinner() : row.drawArrow();
    // The name gets what is left after the camera picture, the gap, the count and the margin, so a
    // long name is elided and the count stays visible.
    row.drawName(node.info.name,
                 row.remainingWidth() - camera.width() - RowPainter::gap - row.textWidth(count) - rightMargin,
                 isRunning ? rowcolour::playing : rowcolour::name, Qt::ElideRight);
    row.drawIcon(camera);
    row.drawText(count, rowcolour::totalCount);
    if (node.level == 0)
        row.drawIconAt(addArea(rect).left(), *g_sharedPictures.add);
}

void paintDevice(RowPainter &row, const POLLING_ITEM_INFO &info)
{
    const bool isPlaying = VideoManager::Instance()->isDevicePlaying(info.deviceId);
    row.drawDeviceIcon(*DeviceMgr::Instance()->GetDevice(info.deviceId));
    row.drawName(info.name, row.remainingWidth(), isPlaying ? rowcolour::playing : rowcolour::name, Qt::ElideRight);
}

} // namespace

void DelegatePollingTask::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const polling_node *node = polling_node::of(index);
    if (!node)
        return;

    RowPainter row(painter, option);
    row.highlightIfActive();
    // Each level moves the content further in: a row at level 2 starts 12 pixels plus two indents
    // from where the painter began.
    row.x += leftMargin + node->level * RowPainter::indentPerLevel;
    if (node->info.kind == ROW_GROUP)
        paintTask(row, option.rect, *node, WaitingRows::hasWheel(option.widget, node->info.id));
    else
        paintDevice(row, node->info);
}

// The height is fixed because addArea takes rowHeight for both sides of its square; only the width
// comes from the base class.
QSize DelegatePollingTask::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    return {QStyledItemDelegate::sizeHint(option, index).width(), rowHeight};
}

bool DelegatePollingTask::editorEvent(QEvent *event, QAbstractItemModel *, const QStyleOptionViewItem &option,
                                      const QModelIndex &index)
{
    const polling_node *node = polling_node::of(index);
    if (!node)
        return false;
    const POLLING_ITEM_INFO info = node->info;
    const bool isDevice = info.kind == ROW_DEVICE;

    // The add area is tested first, as it lies inside the organisation row, which otherwise opens
    // like a task. A row without children asks for them on each click; one that has them is
    // expanded. Left clicks on cameras fall through and return false.
    if (const auto *click = mouseEvent(event, QEvent::MouseButtonRelease, Qt::LeftButton); click && !isDevice) {
        if (node->level == 0 && addArea(option.rect).contains(click->pos()))
            emit signalAddPoll();
        else if (node->children.empty())
            emit signalGetChildren(index);
        else
            emit signalExpand(index);
        return true;
    }
    if (const auto *click = mouseEvent(event, QEvent::MouseButtonRelease, Qt::RightButton)) {
        // Only tasks have a menu, so a right click on the organisation or on a camera is left to
        // the view.
        const bool isTask = !isDevice && node->level != 0;
        if (isTask)
            emit signalMore(index, click->pos());
        return isTask;
    }
    if (mouseEvent(event, QEvent::MouseButtonDblClick, Qt::LeftButton)) {
        if (isDevice)
            emit signalDeviceNodeDoubleCllick(info.deviceId, info.name);
        // Also true for rows that are no cameras, without a signal: a tree view that gets true
        // here does not expand or collapse the row itself.
        return true;
    }
    return event->type() == QEvent::MouseMove;
}

bool DelegatePollingTask::helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                                    const QModelIndex &index)
{
    const polling_node *node = polling_node::of(index);
    // Only cameras show the branch tip; other rows and other help events get the default
    // treatment.
    if (!node || node->info.kind != ROW_DEVICE || event->type() != QEvent::ToolTip)
        return QStyledItemDelegate::helpEvent(event, view, option, index);
    showBranchTip(*event, *view, option.rect, DeviceMgr::Instance()->GetDevice(node->info.deviceId)->getBranchId());
    return true;
}
