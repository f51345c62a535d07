/*
 * Shows a tree of branches that is filled step by step from answers of QvDataCore. Requests carry
 * the tree's model as a tag, and the answer slots compare it with m_model, because the same
 * signals also reach other listeners. The answer for the root sets off the request for its
 * children, and deeper levels follow when the delegate asks for them. The model's own signal
 * expands branches, while m_waiting tracks the ones still loading.
 */
#include "JxSelectOrganization.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/models/JxModelStore.h"
#include "devicetree/branches/JxOrgDelegateStore.h"
#include "devicetree/menus/PopupStoreFeature.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/rows/WaitingRows.h"
#include "widgets/FormParts.h"

#include <QTreeView>

JxSelectOrganization::JxSelectOrganization(QWidget *parent)
    : QWidget(parent)
    , m_tree(form::named<QTreeView>("treeView", this))
    , m_model(new JxModelStore(this))
    , m_waiting(new WaitingRows(m_tree))
    , m_menu(form::named<WgtPopup<PopupStoreFeature>>("storeMenu", this, 5))
{
    using Self = JxSelectOrganization;
    setObjectName("JxSelectOrganization");
    form::column(this)->addWidget(m_tree);
    auto *delegate = new JxOrgDelegateStore(m_tree);
    prepareRowTree(m_tree);
    // The view measures one row and uses its height for all, so the delegate has to give every row
    // the same height.
    m_tree->setUniformRowHeights(true);
    m_tree->setItemDelegate(delegate);
    m_tree->setModel(m_model);

    connect(m_model, &JxModelStore::signalExpandStoreNode, m_tree, &QTreeView::expand);
    connect(delegate, &JxOrgDelegateStore::signalExpand, this, &Self::slotExpand);
    connect(delegate, &JxOrgDelegateStore::signalGetChildren, this, &Self::loadChildren);
    connect(delegate, &JxOrgDelegateStore::signalMore, this, &Self::showMenu);
    connect(delegate, &JxOrgDelegateStore::signalStoreNodeDoubleClick, this, &Self::signalStoreNodeDoubleClick);
    // Connected after the forwarding above: direct connections run in that order, so listeners
    // have handled the new choice before the repaint is requested.
    connect(delegate, &JxOrgDelegateStore::signalStoreNodeDoubleClick, this, [this] { m_tree->viewport()->update(); });

    followStaffPage(m_model);
    const QvDataCore *core = QvDataCore::Instance();
    connect(core, &QvDataCore::signalGetBmsStoreRootItems, this, &Self::slotGetBmsStoreRootItems);
    connect(core, &QvDataCore::signalGetBmsStoreItems, this, &Self::slotGetBmsStoreItems);
    connect(core, &QvDataCore::signalBranchLoading, this, [this](const QString &id, bool isLoading, void *model) {
        if (model == m_model)
            isLoading ? m_waiting->add(id) : m_waiting->remove(id);
    });
    connect(core, &QvDataCore::signalResetModel, this, &Self::slotResetModel);
    connect(QvCore::Instance(), &QvCore::signalLogout, m_menu, &QWidget::close);
}

// Empty while the model has no root node.
QString JxSelectOrganization::rootId() const
{
    const store_node *root = store_node::of(m_model->index(0, 0));
    return root ? root->info.storeId : QString();
}

void JxSelectOrganization::RefreshRoot()
{
    // An empty tree has an empty root id, which differs from any real organisation id and so
    // starts the first load.
    if (rootId() != QvDataCore::Instance()->GetManagerOrgId())
        loadRootBranch(m_model);
}

void JxSelectOrganization::slotExpand(QModelIndex aIndex)
{
    toggleExpanded(m_tree, aIndex);
}

void JxSelectOrganization::slotGetBmsStoreRootItems(QString strRootStoreId, void *pObj)
{
    if (pObj != m_model)
        return;
    // The root has to be in the model before rootId() can name the branch whose children are
    // requested next. If nothing was added, there is no such branch and the loading ends here.
    m_model->AppendBmsRootItems(strRootStoreId);
    if (m_model->rowCount() > 0)
        loadBranch(rootId(), m_model, false);
}

void JxSelectOrganization::slotGetBmsStoreItems(QString strStroeId, QVector<QString> vtStoreIds, QVector<QString>, bool,
                                                void *pObj)
{
    if (pObj == m_model)
        m_model->AppendBmsItems(strStroeId, vtStoreIds);
}

void JxSelectOrganization::slotResetModel(void *pObj)
{
    // A null tag resets whichever model is listening; any other tag must be this one.
    if (pObj && pObj != m_model)
        return;
    m_model->ResetModel();
    m_waiting->clear();
}

// Collapses an open branch, else requests its children. It doesn't expand the branch itself: that
// waits for signalExpandStoreNode from the model. The index must belong to a node.
void JxSelectOrganization::loadChildren(const QModelIndex &index)
{
    if (m_tree->isExpanded(index))
        m_tree->collapse(index);
    else
        loadBranch(store_node::of(index)->info.storeId, m_model, false);
}

void JxSelectOrganization::showMenu(const QModelIndex &index, QPoint point)
{
    const store_node *node = store_node::of(index);
    if (!node)
        return;
    // The level is changed for the menu alone, so this works on a copy and leaves the tree's node
    // as it is.
    store_node copy = detachedCopy(*node);
    copy.level = 1; // leaves out the entries of the root, which are about cameras

    PopupStoreFeature *const menu = m_menu->content();
    // Comes before the hiding below, so the two entries end up hidden whatever setData() decides
    // about them.
    menu->setData(copy, m_model);
    for (const auto entry : {PopupStoreFeature::OneKeyPoll, PopupStoreFeature::WifiProvisioning})
        menu->entry(entry)->setEnableVisible(false);
    menu->popUp(mapToGlobal(point) + QPoint(5, 0));
}
