/*
 * Draws the rows of the device trees and of the editors' camera lists, and turns mouse events on
 * them into signals. paint chooses the drawing by the type of the node, and editorEvent chooses
 * the matching press handler in the same way. Both sides compute the places of boxes, badges,
 * icons and buttons separately from the same constants and the same narrowed rectangle, so a
 * change to the drawing needs the same change in the hit areas. Acting on a click is left to the
 * receivers, except that pressBranch stores a newly chosen sort role itself.
 */
#include "DelegateStore.h"

#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "devicetree/labels/Label.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/rows/RowPainter.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/rows/WaitingRows.h"
#include "globals/ScreenPixels.h"
#include "globals/SharedObjects.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"
#include "video/VideoManager.h"

#include <QAbstractItemView>
#include <QPainter>
#include <QScrollBar>
#include <QToolTip>

#include <optional>

namespace {

constexpr int rowHeight = 30;
constexpr int leftMargin = 12;
constexpr int gap = RowPainter::gap;
constexpr int badgeWidth = 40;
constexpr int sortIconGap = 5;
// Must hold the four move buttons: at a pitch of 26 they take 104 of these 120.
constexpr int moveButtonsWidth = 120;
constexpr int moveButtonPitch = 26;

constexpr DEV_SORT_ROLE_E sortRoles[] = {DEV_SORT_DEFAULT, DEV_SORT_ONLINE, DEV_SORT_LABEL};
constexpr DEV_SORT_ROLE_E rowMoves[] = {DEV_SORT_UP, DEV_SORT_DOWN, DEV_SORT_TOP, DEV_SORT_BOTTOM};

const SharedPictures &icons = g_sharedPictures;

int indentOf(const store_node &node)
{
    return leftMargin + node.level * RowPainter::indentPerLevel;
}

// Any state but ticked and unticked gets the disabled box, CHECK_NONE too, so callers must rule
// that one out first.
const QPixmap &checkBox(int state)
{
    return state == CHECK_TICKED ? *icons.checked : state == CHECK_UNTICKED ? *icons.unchecked : *icons.checkDisabled;
}

// Whether the row is a search result, whose heading has no id, or one of an editor's selected cameras.
bool isOutsideItsBranch(const store_node &node)
{
    return node.info.type == NODE_CAMERA && (!node.parent || node.parent->info.storeId.isEmpty());
}

// Leaves room for the scroll bar also while there is none: what is on the right of a row must not move under the
// pointer when a branch opens.
QStyleOptionViewItem besideScrollBar(QStyleOptionViewItem option)
{
    const auto *const view = qobject_cast<const QAbstractItemView *>(option.widget);
    // A visible scroll bar has already narrowed the viewport, so only a hidden one is subtracted.
    // With a bar of 10, a row of 300 becomes 290, the width it will have once the bar appears.
    if (view && !view->verticalScrollBar()->isVisible())
        option.rect.adjust(0, 0, -view->verticalScrollBar()->sizeHint().width(), 0);
    return option;
}

// The area that a click on a check box or badge must hit.
QRect hitArea(const QRect &row, int left, int width)
{
    constexpr int height = 18;
    // Centres the area in the row. For a row of 30 that starts at 60, bottom() is 89, and (89 - 60
    // - 18) / 2 gives 5, so the area reaches from 65 to 82.
    return {left, row.top() + (row.bottom() - row.top() - height) / 2, width, height};
}

bool showsSortIcons(const store_node &node)
{
    // The sort role is a single value in the data core, not one for each branch, so only top-level
    // branches offer it. Rows with a check state and the heading of search results, which has no
    // id, do not.
    return node.info.type == NODE_BRANCH && node.level == 0 && node.info.checkState == CHECK_NONE &&
           !node.info.storeId.isEmpty();
}

const QPixmap &sortIcon(DEV_SORT_ROLE_E role, bool isActive)
{
    if (role == DEV_SORT_LABEL)
        return isActive ? *icons.sortByLabelActive : *icons.sortByLabel;
    if (role == DEV_SORT_ONLINE)
        return isActive ? *icons.sortByStateActive : *icons.sortByState;
    return isActive ? *icons.sortByDefaultActive : *icons.sortByDefault;
}

QRect sortIconRect(const QRect &row, DEV_SORT_ROLE_E role)
{
    // The inactive icon gives the size for both states, so the click area stays the same when a
    // role becomes active.
    const QPixmap &icon = sortIcon(role, false);
    // Counts the places from the right edge, where the label icon has place 1. With an icon of 16
    // and a gap of 5, it starts 21 left of the edge, and a role whose value is one lower starts 42
    // left of it.
    const int placeFromRight = DEV_SORT_LABEL - role + 1;
    return RowPainter::iconRect(row, row.right() - placeFromRight * (sizeInUnits(icon).width() + sortIconGap), icon);
}

// The row must come from besideScrollBar, as it does for painting. With the full rectangle the
// areas would lie too far to the right while the scroll bar is hidden.
std::optional<DEV_SORT_ROLE_E> sortIconAt(const store_node &node, const QRect &row, QPoint point)
{
    for (const DEV_SORT_ROLE_E role : sortRoles) {
        if (showsSortIcons(node) && sortIconRect(row, role).contains(point))
            return role;
    }
    return {};
}

// "12" and "/30", each with a plus sign when the branch has more cameras than are listed. Only "30" as long as nobody
// knows how many are online.
struct Counts
{
    // Only a negative online count means unknown. With 0 of 30 online the texts are "0" and "/30".
    explicit Counts(const STORE_ITEM_INFO &info)
        : online(info.onlineCount < 0 ? QString() : text(info.onlineCount, info))
        , total((online.isEmpty() ? "" : "/") + text(info.deviceCount, info))
    {
    }
    static QString text(int count, const STORE_ITEM_INFO &info)
    {
        return QString::number(count) + (info.moreCameras ? "+" : "");
    }
    int width(const RowPainter &row) const { return row.textWidth(online) + row.textWidth(total); }
    void draw(RowPainter &row) const
    {
        row.drawText(online, rowcolour::onlineCount);
        row.drawText(total, rowcolour::totalCount);
    }

    // The order of declaration matters: total is initialised after online and looks at it to
    // decide on the slash.
    const QString online, total;
};

void paintBranch(RowPainter &row, const QRect &rect, const store_node &node, const QColor &nameColour, bool isWaiting)
{
    const Counts counts(node.info);
    const int sortIconPitch = icons.sortByState->width() + sortIconGap;
    // What stands to the right of the name is measured before anything is drawn, because the name
    // gets only the width that is left. With a pitch of 21, three sort icons reserve 63, and a row
    // without them still keeps 42 free.
    const int rightMargin = gap + (showsSortIcons(node) ? 3 : 2) * sortIconPitch;
    isWaiting ? row.drawSpinner() : row.drawArrow(node.info.hasChildren);
    row.drawName(node.info.name,
                 row.remainingWidth() - gap - icons.camera->width() - gap - counts.width(row) - rightMargin,
                 nameColour);
    // A row without an id, such as the heading of search results, ends with its name.
    if (node.info.storeId.isEmpty())
        return;

    row.drawIcon(*icons.camera);
    counts.draw(row);
    if (!showsSortIcons(node))
        return;
    // Read anew at each paint, so the first repaint after pressBranch has stored a role shows the
    // right icon as active.
    const int activeRole = QvDataCore::Instance()->GetDevSortRole();
    for (const DEV_SORT_ROLE_E role : sortRoles)
        row.drawIconAt(sortIconRect(rect, role).left(), sortIcon(role, role == activeRole));
}

void paintBadge(QPainter *painter, const QRect &row, const QString &label)
{
    // In a row of 30 the badge is 18 high, like hitArea, and pressCamera computes its left edge
    // with the same sum. Change both together, or clicks will miss the badge.
    const QRect badge(row.right() - badgeWidth - gap, row.top() + 6, badgeWidth, row.height() - 12);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(Qt::NoPen);
    painter->setBrush(QColor(0x4DB5FF));
    painter->drawRoundedRect(badge, 3, 3);

    QFont font = painter->font();
    font.setPixelSize(12);
    painter->setFont(font);
    painter->setPen(Qt::white);
    // The metrics are taken after the font is set, so the text is measured at the size in which it
    // is drawn. Subtracting 4 leaves 2 free on either side of a shortened label.
    painter->drawText(badge, Qt::AlignCenter, painter->fontMetrics().elidedText(label, Qt::ElideRight, badgeWidth - 4));
}

void paintCamera(QPainter *painter, RowPainter &row, const QRect &rect, const store_node &node)
{
    const DEVICE_ITEM_INFO &item = node.info.device;
    const auto device = DeviceMgr::Instance()->GetDevice(item.deviceId);
    // Move buttons need both a check box and a list row, while a badge needs both to be absent.
    // The two can therefore never compete for the right end of a row.
    const bool hasCheckBox = item.checkState != CHECK_NONE;
    const bool hasMoveButtons = hasCheckBox && node.info.listRow;
    const bool hasBadge = !hasCheckBox && !node.info.listRow && !device->GetLabelList().isEmpty();
    const bool hasGatewayMark = device->getType() == DEVICE_FACTORY_GB && !node.info.listRow;
    const bool isMarked = device->fireAlarmShown || VideoManager::Instance()->isDevicePlaying(item.deviceId);

    if (hasCheckBox)
        row.drawIcon(checkBox(item.checkState));
    row.drawDeviceIcon(*device);

    const int badgeRoom = hasBadge ? badgeWidth + gap : 0;
    const int gatewayRoom = hasGatewayMark ? icons.gateway->width() + gap : 0;
    const int rightMargin = hasMoveButtons ? moveButtonsWidth : std::max(2 * gap, badgeRoom + gatewayRoom + gap);
    row.drawName(item.name, row.remainingWidth() - rightMargin, isMarked ? rowcolour::playing : rowcolour::name);

    // Without a badge its room is 0, and the mark moves right into that place.
    if (hasGatewayMark)
        row.drawIconAt(rect.width() - badgeRoom - gatewayRoom, *icons.gateway);
    if (hasMoveButtons && (row.isSelected() || row.isHovered())) {
        row.x = rect.width() - moveButtonsWidth + gap;
        // Padding each icon to the pitch keeps the buttons evenly spaced, as pressCamera expects.
        // Their order must follow the values from DEV_SORT_UP on, because pressCamera finds a
        // button's place by subtracting that value.
        for (const auto &button : {icons.moveUp, icons.moveDown, icons.moveToTop, icons.moveToBottom})
            row.drawIcon(*button, moveButtonPitch - button->width());
    }
    if (hasBadge)
        paintBadge(painter, rect, labelText(device->GetLabelName()));
}

} // namespace

// The flag concerns group rows only. Branch rows with an id show their counts in either case.
DelegateStore::DelegateStore(QObject *parent, bool showCounts) : QStyledItemDelegate(parent), m_showCounts(showCounts)
{
}

void DelegateStore::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const store_node *node = store_node::of(index);
    if (!node)
        return;

    // The highlight gets the full row, including the strip kept for the scroll bar. The content is
    // then laid out in the narrower rectangle that the press handlers also use.
    RowPainter(painter, option).highlightIfActive();
    const QStyleOptionViewItem content = besideScrollBar(option);
    RowPainter row(painter, content);
    row.x += indentOf(*node);
    const QColor nameColour = node->level > 0 ? QColor(rowcolour::name) : option.palette.color(QPalette::Text);
    if (node->info.type == NODE_BRANCH)
        paintBranch(row, content.rect, *node, nameColour, WaitingRows::hasWheel(option.widget, node->info.storeId));
    else if (node->info.type == NODE_GROUP)
        paintGroup(row, *node, nameColour);
    else if (node->info.type == NODE_CAMERA)
        paintCamera(painter, row, content.rect, *node);
}

void DelegateStore::paintGroup(RowPainter &row, const store_node &node, const QColor &nameColour) const
{
    const Counts counts(node.info);
    const bool hasCheckBox = node.info.checkState != CHECK_NONE;
    row.drawArrow(node.info.hasChildren);
    if (hasCheckBox)
        row.drawIcon(checkBox(node.info.checkState));
    // The room for the counts is subtracted even if m_showCounts is off, so the flag does not
    // change where a long name ends.
    row.drawName(node.info.name, row.remainingWidth() - icons.camera->width() - gap - counts.width(row) - leftMargin,
                 nameColour);
    if (!hasCheckBox)
        row.drawIcon(*icons.camera);
    if (m_showCounts)
        counts.draw(row);
}

QSize DelegateStore::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    return {QStyledItemDelegate::sizeHint(option, index).width(), rowHeight};
}

bool DelegateStore::editorEvent(QEvent *event, QAbstractItemModel *, const QStyleOptionViewItem &option,
                                const QModelIndex &index)
{
    if (!index.isValid())
        return false;
    // Receivers may wait for the service, and the model may lose the node meanwhile.
    const store_node node = detachedCopy(*store_node::of(index));

    if (const auto *press = mouseEvent(event, QEvent::MouseButtonPress, Qt::LeftButton)) {
        // Receivers of the signals sent by the press handlers may take so long that this delegate
        // is no longer wanted afterwards. In that case no member is touched again, and returning
        // true keeps the view from going on with the press.
        const RequestGuard guard(this);
        const QRect row = besideScrollBar(option).rect;
        if (node.info.type == NODE_BRANCH)
            pressBranch(index, row, press->pos());
        else if (node.info.type == NODE_GROUP)
            pressGroup(index, row, press->pos());
        else if (node.info.type == NODE_CAMERA)
            pressCamera(index, row, press->pos());
        if (!guard.isWanted())
            return true;
        // Sends the copy made above, because the index may no longer lead to the same node after
        // the handler's signals.
        emit signalSelectThis(node);
        return false; // the view goes on to select the row
    }
    // Qt delivers the second press of a double click as this event, not as another press. The
    // press handler has thus run once, for the first click, and a branch is not opened and closed
    // again.
    if (mouseEvent(event, QEvent::MouseButtonDblClick, Qt::LeftButton)) {
        emit signalSelectThis(node);
        if (node.info.type == NODE_BRANCH)
            emit signalStoreNodeDoubleClick(node.info.storeId, node.info.name);
        else if (node.info.type == NODE_CAMERA)
            emit signalDeviceNodeDoubleCllick(node.info.device.deviceId, node.info.device.name);
        return true;
    }
    if (const auto *press = mouseEvent(event, QEvent::MouseButtonPress, Qt::RightButton)) {
        // Returning true keeps the view from selecting the row by itself. The point combines the
        // pointer's x with the top of the row, wherever in its height the click was.
        emit signalMore(index, {press->x(), option.rect.top()});
        return true;
    }
    // Without mouse tracking on the view, Qt sends moves only while a button is held, so the tips
    // of the sort icons depend on it.
    if (const auto *move = mouseEvent(event, QEvent::MouseMove)) {
        moveMouse(*move, option, node);
        return true;
    }
    return false;
}

void DelegateStore::pressBranch(const QModelIndex &index, const QRect &row, QPoint point)
{
    // This is the model's own node, which a receiver may remove. The method does not read it again
    // after sending a signal.
    const store_node &node = *store_node::of(index);
    const auto role = sortIconAt(node, row, point);
    // An empty optional equals no role, so this is false for a click beside the icons. The next
    // test asks whether there is a role at all, not whether its value is zero, so the default role
    // passes too.
    if (role == DEV_SORT_LABEL) {
        emit signalStoreLabel(node.info.storeId, {point.x(), row.top()});
    } else if (role) {
        QvDataCore::Instance()->SetDevSortRole(*role);
        emit QvDataCore::Instance()->signalNotifySortRoleChange();
    } else if (node.children.empty() || node.info.isPartial) {
        emit signalGetChildren(index);
    } else {
        emit signalExpand(index);
    }
}

void DelegateStore::pressGroup(const QModelIndex &index, const QRect &row, QPoint point)
{
    const store_node &node = *store_node::of(index);
    // The box stands to the right of the arrow, hence the arrow's width and 4 more on top of the
    // indent.
    const QRect box = hitArea(row, row.left() + indentOf(node) + icons.expanded->width() + 4, 18);
    // A disabled box passes this test and sends the signal as well; toggleInTree leaves a group in
    // that state unchanged.
    if (node.info.checkState != CHECK_NONE && box.contains(point))
        emit signalChangeCheckBox(index);
    else if (node.info.hasChildren)
        emit signalExpand(index);
    else
        emit signalGetDeviceList(node.info.storeId);
}

void DelegateStore::pressCamera(const QModelIndex &index, const QRect &row, QPoint point)
{
    const store_node &node = *store_node::of(index);
    const QString deviceId = node.info.device.deviceId;
    // Without a check box only the badge reacts here. A click elsewhere just selects the row,
    // which editorEvent sees to afterwards.
    if (node.info.device.checkState == CHECK_NONE) {
        const bool hasBadge = !DeviceMgr::Instance()->GetDevice(deviceId)->GetLabelList().isEmpty();
        if (hasBadge && hitArea(row, row.right() - badgeWidth - gap, badgeWidth).contains(point))
            emit signalDevLabel(deviceId, {point.x(), row.top()});
        return;
    }
    if (hitArea(row, row.left() + indentOf(node), 18).contains(point)) {
        emit signalChangeCheckBox(index);
        return;
    }
    for (const DEV_SORT_ROLE_E move : rowMoves) {
        const int left = row.width() - moveButtonsWidth + gap + (move - DEV_SORT_UP) * moveButtonPitch;
        // Areas of 23 at a pitch of 26 leave 3 free between them, so a click sends at most one
        // move. Counted from the first button, the third area covers 50 to 72 and the fourth
        // begins at 76.
        if (QRect(left - 2, row.top(), 23, row.height()).contains(point))
            emit signalPollDevSort(index, move);
    }
}

void DelegateStore::moveMouse(const QMouseEvent &event, const QStyleOptionViewItem &option, const store_node &node)
{
    if (const auto role = sortIconAt(node, besideScrollBar(option).rect, event.pos())) {
        // Indexed by the value of the role, so the order must follow the values of the roles in
        // sortRoles, and a further role there needs its tip here.
        const QString tips[] = {tr("Default sort"), tr("Online sort"), tr("Label sort")};
        QToolTip::showText(event.globalPos(), tips[*role]);
    } else {
        QToolTip::hideText();
    }
}

bool DelegateStore::helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                              const QModelIndex &index)
{
    if (!index.isValid() || event->type() != QEvent::ToolTip)
        return QStyledItemDelegate::helpEvent(event, view, option, index);
    const store_node &node = *store_node::of(index);
    if (isOutsideItsBranch(node)) {
        // A row that carries a branch id of its own is explained by that one. Otherwise the id
        // comes from the device's record.
        const QString &found = node.info.storeId;
        showBranchTip(*event, *view, option.rect,
                      found.isEmpty() ? DeviceMgr::Instance()->GetDevice(node.info.device.deviceId)->getBranchId()
                                      : found);
    } else if (!sortIconAt(node, besideScrollBar(option).rect, event->pos())) {
        // Over a sort icon nothing is hidden, because moveMouse has put its tip there. Returning
        // true in either case keeps the default tool tip of the base class away.
        QToolTip::hideText();
    }
    return true;
}
