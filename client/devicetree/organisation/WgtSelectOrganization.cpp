/*
 * Puts a search box above a stack of two trees, the organisation and the search results, and
 * forwards the signals of both. A sign-in empties the box and loads the root; from there each
 * listed branch makes reopenBranches() load those children that were open before. Opening and
 * closing rows updates the paths kept in the data core, on which this depends. A search switches
 * to the results, and an emptied box switches back.
 */
#include "WgtSelectOrganization.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "devicetree/organisation/DelegateStore.h"
#include "devicetree/organisation/SearchOrganization.h"
#include "devicetree/organisation/StoreNodes.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"
#include "widgets/FormParts.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Brannock/AbortableRequests.h>

#include <QApplication>
#include <QDebug>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedWidget>

namespace {

// The selectors are the object names given to form::named() below, so a name changed in one place
// must be changed in the other.
const char styleSheetText[] = R"(
#lineEdit_search { border: 1px solid #d9e0eb; border-radius: 4px; background: white; font-size: 12px; padding-left: 14px; }
#lineEdit_search:focus { border-color: #26A5FF; }
#pushButton { border: none; border-radius: 4px; padding: 0; background: #26A5FF; font-size: 13px; color: #FFFFFF; }
#pushButton:hover { background: #52B8FF; }
)";

} // namespace

// m_stack is the parent of both trees, so it has to be declared before them in the class: members
// are initialised in that order.
WgtSelectOrganization::WgtSelectOrganization(QWidget *parent)
    : QWidget(parent)
    , m_searchText(form::named<QLineEdit>("lineEdit_search", this))
    , m_stack(form::named<QStackedWidget>("stackedWidget", this))
    , m_tree(form::named<StoreDelegateBase>("treeView_SelectOrg", m_stack))
    , m_results(form::named<SearchOrganization>("treeView_searchOrg", m_stack))
{
    _InitializeWidget();
    _InitializeConnect();
}

void WgtSelectOrganization::_InitializeWidget()
{
    setStyleSheet(styleSheetText);
    m_searchText->setFixedHeight(30);
    m_searchText->setPlaceholderText(tr("请输入关键词"));
    auto *search = form::named<QPushButton>("pushButton", tr("搜索"), this);
    search->setFixedSize(60, 30);
    connect(search, &QPushButton::clicked, this, &WgtSelectOrganization::slot_BtnSearchClick);
    // The first widget added is the one shown at the start, so the organisation tree comes before
    // the results.
    m_stack->addWidget(m_tree);
    m_stack->addWidget(m_results);

    auto *searchBar = form::row(nullptr, 10, {10, 10, 10, 10});
    searchBar->addWidget(m_searchText);
    searchBar->addWidget(search);
    auto *column = form::column(this);
    column->addLayout(searchBar);
    column->addWidget(m_stack);
    createMenus();
}

void WgtSelectOrganization::_InitializeConnect()
{
    using Self = WgtSelectOrganization;
    for (StoreDelegateBase *tree : {m_tree, static_cast<StoreDelegateBase *>(m_results)}) {
        connect(tree, &StoreDelegateBase::signalDeviceNodeDoubleCllick, this, &Self::signalDeviceNodeDoubleCllick);
        connect(tree, &StoreDelegateBase::signalStoreNodeDoubleClick, this, &Self::signalStoreNodeDoubleClick);
        connect(tree, &StoreDelegateBase::signalMore, this, &Self::slotMore);
        connect(tree, &StoreDelegateBase::signalDevLabel, this, &Self::onDevShowDeviceLabelFeature);
    }
    connect(m_tree, &StoreDelegateBase::signalStoreLabel, this, &Self::onStoreShowDeviceLabelFeature);
    connect(m_tree, &StoreDelegateBase::signalToastNotice, this, [this](const QString &text) {
        // A branch may take long, and a sign-in opens some again. The operator may be on another page or in a dialog.
        const QWidget *const inUse = QApplication::activeWindow();
        if (isVisible() && (!inUse || inUse == window()))
            ShowToast(ToastWarning, text, this, 5);
    });
    connect(m_tree, &QTreeView::expanded, this, &Self::slotExpand);
    connect(m_tree, &QTreeView::collapsed, this, &Self::slotExpand);
    // StoreDelegateBase connected its own slot to this signal when the tree was built. Slots run
    // in the order of connection, so the branch is opened before its children are dealt with.
    connect(m_tree->GetModel(), &ModelStore::signalExpandStoreNode, this, &Self::reopenBranches);
    connect(m_searchText, &QLineEdit::textChanged, this, &Self::slotSearchTextChanged);
    connect(m_searchText, &QLineEdit::returnPressed, this, &Self::slot_BtnSearchClick);

    QvDataCore *const core = QvDataCore::Instance();
    connect(core, &QvDataCore::signalLoginFinish, this, &Self::onLoginFinish);
    connect(core, &QvDataCore::signalGetBmsHistoryItems, this, &Self::slotGetBmsHistoryItems);
    // The box is read when the delay is over, not now; if it is empty by then, only the
    // organisation tree is brought up.
    connect(core, &QvDataCore::signalSgRemoveDevice, this,
            [this] { reloadAfterRemoval(this, [this] { slot_BtnSearchClick(); }); });

    followStaffPage(m_tree->GetModel());
}

void WgtSelectOrganization::onLoginFinish()
{
    m_searchText->clear();
    // Clearing a box that is already empty emits no textChanged, so the tree is brought up
    // explicitly.
    m_stack->setCurrentWidget(m_tree);
    loadRootBranch(m_tree->GetModel());
}

void WgtSelectOrganization::slotGetBmsHistoryItems(void *pObj)
{
    if (pObj == m_tree->GetModel())
        QvDataCore::Instance()->RestoreStoreExpandPaths();
}

void WgtSelectOrganization::slotExpand(QModelIndex aIndex)
{
    const store_node &node = *store_node::of(aIndex);
    if (node.info.type != NODE_BRANCH)
        return;
    if (m_tree->isExpanded(aIndex))
        QvDataCore::Instance()->AddStoreExpandPath(node.info.storeId, ancestorIds(node));
    else
        QvDataCore::Instance()->UpdateStoreExpandPath(node.info.storeId);
}

// The child branches of a branch have been listed. Those that were open before a sign-out, or before their rows were
// replaced, are loaded too, which opens them.
void WgtSelectOrganization::reopenBranches(const QModelIndex &index)
{
    QStringList ids;
    for (const auto &child : store_node::of(index)->children) {
        // A child with rows has been loaded already. Deeper levels follow by themselves: if A and
        // B inside it were open, listing the root requests A, and A's listing then leads here
        // again for B.
        if (child->info.type == NODE_BRANCH && child->children.empty() &&
            QvDataCore::Instance()->expandedPaths.contains(child->info.storeId))
            ids.append(child->info.storeId);
    }
    if (ids.isEmpty())
        return;
    runInBackground([ids, model = m_tree->GetModel(), guard = RequestGuard()] {
        requestSideBySide(guard, ids.size(), [&](int index) {
            QvDataCore::Instance()->RequestBmsStoreList(ids[index], model, true);
            return true;
        });
    });
}

void WgtSelectOrganization::slot_BtnSearchClick()
{
    if (!QvCore::Instance()->CheckNetworkConnected()) {
        qDebug() << "connect failed:";
        return;
    }
    // Blanks around the keyword don't count, and blanks alone bring up the organisation tree like
    // an empty box.
    const QString keyword = m_searchText->text().trimmed();
    if (keyword.isEmpty())
        return m_stack->setCurrentWidget(m_tree);

    m_results->GetModel()->clearModel(); // after a failure, the former results would pass for those of this search
    m_stack->setCurrentWidget(m_results);
    RunTaskInside(tr("searching..."), m_results, [keyword, guard = RequestGuard(this, m_searches)] {
        // Has to be a named object that lives until the search returns. It lets a search whose
        // guard is no longer wanted be given up.
        const AbortableRequests requests([guard] { return !guard.isWanted(); });
        // Only a failure is dealt with here; SearchOrganization takes the results from
        // signalSearchResultInfo.
        if (BmsNetClient::searchBranchCameras(keyword, true) != 0)
            QvDataCore::Instance()->Deliver(guard, noticeMissingResponse);
    });
}

void WgtSelectOrganization::slotSearchTextChanged(QString text)
{
    // Other changes leave the view alone until a search is started. Nothing is trimmed here, so
    // blanks alone don't count as empty.
    if (text.isEmpty())
        m_stack->setCurrentWidget(m_tree);
}
