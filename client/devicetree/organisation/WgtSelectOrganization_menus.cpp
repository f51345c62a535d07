/*
 * Builds the five pop-up menus of the organisation page and decides which one opens, with what
 * data and where. slotMore picks the menu by the type of the clicked row; the sort and label menus
 * then open beside the menu that asks for them, or the label menu opens at a point in the tree.
 * Menus that need the service go through prepareMenu, which lets one request run at a time, so
 * code after such a wait works on copies and looks rows up again. createMenus has to run before
 * the other methods, because the menu pointers start as null.
 */
#include "WgtSelectOrganization.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "devicetree/labels/PopupDeviceLabelFeature.h"
#include "devicetree/menus/PopupDeviceFeature.h"
#include "devicetree/menus/PopupDeviceListFeature.h"
#include "devicetree/menus/PopupDeviceSortFeature.h"
#include "devicetree/menus/PopupStoreFeature.h"
#include "devicetree/organisation/SearchOrganization.h"
#include "devicetree/organisation/StoreNodes.h"
#include "widgets/FormParts.h"

#include <QEvent>
#include <QPointer>

namespace {

constexpr int menuShadow = 5;
// Given to the label menu's frame and added on each side of its content in showLabelMenuAt, so
// both uses must keep the same value.
constexpr int labelMenuShadow = 4;

// Global position to the right of `frame`. A frame at (100, 200) that is 180 wide, with gap 5 and
// drop 20, gives (285, 220).
QPoint besideMenu(const QWidget *frame, int gap, int drop)
{
    return frame->pos() + QPoint(frame->width() + gap, drop);
}

} // namespace

void WgtSelectOrganization::createMenus()
{
    using Self = WgtSelectOrganization;
    m_deviceMenu = form::named<WgtPopup<PopupDeviceFeature>>("deviceMenu", this, menuShadow);
    m_groupMenu = form::named<WgtPopup<PopupDeviceListFeature>>("deviceListMenu", this, menuShadow);
    m_storeMenu = form::named<WgtPopup<PopupStoreFeature>>("storeMenu", this, menuShadow);
    m_sortMenu = form::named<WgtPopup<PopupDeviceSortFeature>>("sortMenu", this, menuShadow);
    m_labelMenu = form::named<WgtPopup<PopupDeviceLabelFeature>>("labelMenu", this, labelMenuShadow);
    // Only the two menus that open from another one are filtered, as several pop-ups are open at
    // once then and one click has to close them all.
    m_sortMenu->installEventFilter(this);
    m_labelMenu->installEventFilter(this);

    connect(m_storeMenu->content(), &PopupStoreFeature::signalShowDeviceSortFeature, this,
            &Self::slotShowDeviceSortFeature);
    // Runs inside the emit, so the slot can tell by sender() that the request came from the menu
    // and not from a row.
    connect(m_deviceMenu->content(), &PopupDeviceFeature::signalShowDeviceLabelFeature, this,
            &Self::onDevShowDeviceLabelFeature, Qt::DirectConnection);
    // An open label menu is fitted again at its present position when its content changes size. A
    // hidden one needs nothing, because showLabelMenuAt fits it on opening.
    connect(m_labelMenu->content(), &PopupDeviceLabelFeature::signalResized, this, [this] {
        if (m_labelMenu->isVisible())
            showLabelMenuAt(m_labelMenu->pos());
    });
    connect(m_sortMenu->content(), &PopupDeviceSortFeature::signalDeviceSort, this, &Self::slotDeviceSort);
    connect(m_sortMenu->content(), &PopupDeviceSortFeature::signalStoreDevLabel, this,
            &Self::onStoreShowDeviceLabelFeature);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, [this] {
        for (QWidget *menu : menus())
            menu->close();
    });
}

// Submenus stand before the menus they open from, so a loop over the list closes the innermost
// first.
QWidgetList WgtSelectOrganization::menus() const
{
    return {m_labelMenu, m_sortMenu, m_storeMenu, m_groupMenu, m_deviceMenu};
}

// Qt closes one pop-up for each click outside. A click outside all of them should close them all.
bool WgtSelectOrganization::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress) {
        const QWidgetList all = menus();
        // A closed menu keeps its last geometry, so visibility is tested as well. Both geometry()
        // of a top-level window and QCursor::pos() are global coordinates.
        const bool isOnMenu = std::any_of(all.begin(), all.end(), [](const QWidget *menu) {
            return menu->isVisible() && menu->geometry().contains(QCursor::pos());
        });
        if (!isOnMenu) {
            for (QWidget *menu : all)
                menu->close();
            // Swallows the press, as the menus are closed already. A press on one of the menus is
            // passed on instead.
            return true;
        }
    }
    return false;
}

void WgtSelectOrganization::SwitchOrgMenu()
{
    m_deviceMenu->content()->SwitchOrgMenu();
    m_storeMenu->content()->SwitchOrgMenu();
}

void WgtSelectOrganization::slotMore(QModelIndex aIndex, QPoint point, void *pObj)
{
    // While a camera's menu waits for the service, a second request is dropped, not queued.
    const store_node *node = store_node::of(aIndex);
    if (!node || m_isPreparingMenu || !QvCore::Instance()->CheckNetworkConnected())
        return;
    // The top row of the search results has no menu, while the top row of the tree does.
    if (node->level == 0 && aIndex.model() == m_results->model())
        return;

    const QPoint position = m_tree->mapToGlobal(point) + QPoint(5, 5); // both trees cover the same area
    // The tree may be reloaded during the wait in prepareMenu, which would leave `node` dangling,
    // so only the copy is used from here on.
    const store_node copy = detachedCopy(*node);
    StoreDelegateBase *const view = aIndex.model() == m_tree->model() ? m_tree : m_results;
    view->selectForMenu(aIndex);
    if (copy.info.type == NODE_BRANCH) {
        m_storeMenu->content()->setData(copy, pObj);
        m_storeMenu->content()->popUp(position);
    } else if (copy.info.type == NODE_GROUP) {
        m_groupMenu->content()->setStoreNode(copy, pObj);
        m_groupMenu->content()->popUp(position);
    } else if (prepareMenu([&] { return m_deviceMenu->content()->setDeviceNode(copy, pObj); })) {
        selectAgain(view, copy.info.device.deviceId);
        m_deviceMenu->content()->popUp(position);
    }
}

// The operator may have clicked another row, or reloaded the tree, while the service was asked about this camera.
void WgtSelectOrganization::selectAgain(StoreDelegateBase *view, const QString &deviceId)
{
    store_node *camera = nullptr;
    // Searches by id, as an index taken before the wait may be stale. If the camera has left the
    // view, the selection is cleared so that no other row seems to own the menu.
    const QModelIndex index = view->GetModel()->GetModeIndexByDeviceId(camera, deviceId);
    if (index.isValid())
        view->selectForMenu(index);
    else
        view->clearSelection();
}

bool WgtSelectOrganization::prepareMenu(const std::function<bool()> &askService)
{
    // A nested call gets false here and leaves the flag set, as it belongs to the outer call that
    // is still waiting.
    if (std::exchange(m_isPreparingMenu, true))
        return false;
    // The page may be destroyed while askService waits; after that not even the flag may be
    // touched.
    const QPointer<WgtSelectOrganization> self(this);
    const bool isReady = askService();
    if (!self)
        return false;
    m_isPreparingMenu = false;
    // An answer that arrives after the page was hidden opens no menu.
    return isReady && isVisible();
}

void WgtSelectOrganization::slotShowDeviceSortFeature(bool bShow)
{
    if (bShow)
        showInsideScreen(m_sortMenu, besideMenu(m_storeMenu, 0, 60));
    else
        m_sortMenu->close();
}

void WgtSelectOrganization::slotDeviceSort(DEV_SORT_ROLE_E enSortRole)
{
    // The role is stored before the signal goes out, so a receiver that reads it back gets the new
    // one.
    QvDataCore::Instance()->SetDevSortRole(enSortRole);
    emit QvDataCore::Instance()->signalNotifySortRoleChange();
    m_sortMenu->hide();
    m_storeMenu->hide();
}

void WgtSelectOrganization::onDevShowDeviceLabelFeature(QString devId, QPoint pos)
{
    PopupDeviceLabelFeature *const labels = m_labelMenu->content();
    auto *const clickedView = qobject_cast<StoreDelegateBase *>(sender()); // null for the entry of the device menu
    if (!prepareMenu(
            [&] { return clickedView ? labels->leftClickedShowWgt(devId) : labels->rightClickedShowWgt(devId); }))
        return;
    // Needed only for a click in a view; for the menu entry, slotMore has already selected the
    // row.
    if (clickedView)
        selectAgain(clickedView, devId);
    showLabelMenu(pos, m_deviceMenu);
}

void WgtSelectOrganization::onStoreShowDeviceLabelFeature(QString /*storeId*/, QPoint pos)
{
    if (prepareMenu([this] { return m_labelMenu->content()->labelSortShowWgt(); }))
        showLabelMenu(pos, m_sortMenu);
}

void WgtSelectOrganization::showLabelMenu(QPoint pointInTree, const QWidget *openingMenu)
{
    // A null point is exactly (0, 0) and means beside `openingMenu`, which must still be open to
    // give a position. A real point in the tree does not depend on that menu.
    if (pointInTree.isNull() && !openingMenu->isVisible()) // closed while the labels were requested
        return;
    showLabelMenuAt(pointInTree.isNull() ? besideMenu(openingMenu, 5, 20) : m_tree->mapToGlobal(pointInTree));
}

void WgtSelectOrganization::showLabelMenuAt(QPoint position)
{
    // The size is set first, so that the placement works with the final one. Content of 200 x 150
    // needs a frame of 208 x 158, with 4 pixels of shadow on each side.
    m_labelMenu->setFixedSize(m_labelMenu->content()->size() + 2 * QSize(labelMenuShadow, labelMenuShadow));
    showInsideScreen(m_labelMenu, position);
}
