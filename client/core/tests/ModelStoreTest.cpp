/*
 * Drives the branch and camera tree model through loads, reloads, paging, sorting, counting and
 * ticking, and compares its rows as outline() text. The fixture puts named records into the shared
 * registries, hooks a real QTreeView to the model, and load() builds a small tree that the tests
 * then change. Calls to the model pass ids, while names, states and counts come from the
 * registries, so a test edits a record first and then makes the model read it. The view takes part
 * so that selection and expansion have to survive each change of rows.
 */
#include "core/models/ModelStore.h"

#include "ModelTest.h"
#include "core/QvDataCore.h"
#include "records/JxPermissionsManager.h"

#include <QRandomGenerator>
#include <QTreeView>

namespace {

// The view is connected before the first rows exist, so the expansions requested during load()
// reach it as well.
class OrganisationTree : public testing::Test
{
protected:
    OrganisationTree()
    {
        // The registered 9 differs from the two cameras that load() puts directly below root, so a
        // test can tell a count taken from the record from one made over the rows.
        registerStore("root", 9, 3);
        // "north" is registered but not loaded, which leaves a known branch for the tests that
        // swap one branch for another.
        for (const char *id : {"east", "west", "north"})
            registerStore(id, 3);
        for (const char *id : {"a", "b", "c", "d", "e"})
            registerDevice(id);
        view.setModel(&model);
        QObject::connect(&model, &ModelStore::signalExpandStoreNode, &view, &QTreeView::expand);
        view.show();
    }

    // root[group[a b] east[c d e] west]
    void load(int modelType = ModelStore::PlainTree)
    {
        // The type is set before any row exists, so that the rows are built under it.
        model.setModelType(modelType);
        // Each step hangs rows below a branch that is already in the tree, hence root, then its
        // children, then the cameras of east. A list for an id without a row is dropped.
        model.AppendBmsRootItems("root");
        model.AppendBmsItems("root", {"east", "west"}, {"a", "b"}, false);
        // The last argument says that more cameras are to come, and shows up as moreCameras of the
        // branch.
        model.AppendBmsItems("east", {}, {"c", "d", "e"}, true);
    }

    // A branch and the group below it share one id, so the type decides which of the two is found.
    // The row must exist, because the node is dereferenced unchecked. The reference points into
    // the tree, so fetch it anew after a reload.
    const STORE_ITEM_INFO &info(const QString &id, int type = NODE_BRANCH)
    {
        store_node *node = nullptr;
        model.GetModeIndexByStoreId(node, id, type);
        return node->info;
    }

    // Gives an invalid index when no row shows the camera, which tests use to check for absence.
    QModelIndex camera(const QString &id)
    {
        store_node *node = nullptr;
        return model.GetModeIndexByDeviceId(node, id);
    }

    // Writable, so that a test can tick a camera directly in its node, without the model taking
    // part. The camera must have a row.
    int &checkState(const QString &id) { return store_node::of(camera(id))->info.device.checkState; }
    // Finds the parent through one camera and lists all rows beside it, so the text also shows the
    // order.
    std::string rowsOf(const QString &camerasId) { return outline(model, camera(camerasId).parent()); }

    std::string selected()
    {
        view.grab(); // paints, and so reads every index that the view holds
        // Without a selection, value(0) is an invalid index and the result is an empty string. The
        // tool tip holds the name, so a renamed camera is reported under its new name.
        return view.selectionModel()->selectedRows().value(0).data(Qt::ToolTipRole).toString().toStdString();
    }

    void sortBy(DEV_SORT_ROLE_E role)
    {
        // The notification carries no role, so the new one has to be stored before the model is
        // told.
        data->SetDevSortRole(role);
        model.notifySortRoleChange();
    }

    QvDataCore *const data = QvDataCore::Instance();
    Watched<ModelStore> model;
    // Declared after the model so that it is destroyed before it.
    QTreeView view;
};

} // namespace

TEST_F(OrganisationTree, PutsCamerasIntoAGroupOnlyBesideChildBranches)
{
    load();
    // Root has child branches, so a and b go into a group row; east has none and holds its cameras
    // directly.
    EXPECT_EQ(outline(model), "root[CurrentLevelDevice[a b] east[c d e] west]");
    EXPECT_EQ(JxPermissionsManager::Instance()->rootBranchId.get(), "root");
    // The branch shows the 9 of its record, the group the 2 cameras it really holds.
    EXPECT_EQ(info("root").deviceCount, 9);
    EXPECT_EQ(info("root", NODE_GROUP).deviceCount, 2);
    EXPECT_TRUE(info("east").directCameras && info("east").moreCameras);
    // west is registered with 3 devices and no child branches, and still has to count as having
    // children although none of its rows are loaded.
    EXPECT_TRUE(info("west").hasChildren);
    // Counted from 0 at root: east is 1, its cameras are 2.
    EXPECT_EQ(store_node::of(camera("d"))->level, 2);
    EXPECT_EQ(store_node::of(camera("d"))->info.storeId, "east");
    EXPECT_TRUE(view.isExpanded(camera("d").parent()));

    // Created after load(), so the expansions of the first load are not counted.
    QSignalSpy expansions(&model, &ModelStore::signalExpandStoreNode);
    model.AppendBmsItems("unknown", {}, {"a"}, false);
    // An empty final list takes away the cameras of east, and must not ask the view to expand it.
    model.AppendBmsItems("east", {}, {}, false);
    EXPECT_EQ(outline(model), "root[CurrentLevelDevice[a b] east west]");
    EXPECT_FALSE(camera("d").isValid());
    EXPECT_EQ(expansions.count(), 0);
}

TEST_F(OrganisationTree, KeepsSubTreesAndTheSelectionWithTheirBranchesAcrossReloads)
{
    load();
    view.setCurrentIndex(camera("b"));
    // The same three rows in another order: the group, west and east. The cameras of east move
    // along with it although this list doesn't mention them.
    model.AppendBmsItems("root", {"west", "east"}, {"b", "a"}, false);
    EXPECT_EQ(outline(model), "root[CurrentLevelDevice[b a] west east[c d e]]");
    EXPECT_EQ(selected(), "b");
    EXPECT_TRUE(info("east").directCameras);
    EXPECT_TRUE(view.isExpanded(camera("d").parent()));

    // Still three rows, with north in the place of east. The group row stays, and with it the
    // selected b.
    model.AppendBmsItems("root", {"west", "north"}, {"b"}, false);
    EXPECT_EQ(outline(model), "root[CurrentLevelDevice[b] west north]");
    EXPECT_EQ(selected(), "b");

    // Gives west a camera, so that the next reload, from three rows to one, shows that the rebuilt
    // west has lost it.
    model.AppendBmsItems("west", {}, {"c"}, false);
    model.AppendBmsItems("root", {"west"}, {}, false);
    EXPECT_EQ(outline(model), "root[west]") << "another number of rows rebuilds them";
}

TEST_F(OrganisationTree, AnnouncesOnlyTheCamerasThatComeOrGo)
{
    load();
    QSignalSpy inserted(&model, &ModelStore::rowsInserted), removed(&model, &ModelStore::rowsRemoved);
    model.AppendBmsBranchCameraList("root", {"a", "b", "x", "y"}, true);
    EXPECT_TRUE(info("root", NODE_GROUP).moreCameras);
    model.AppendBmsBranchCameraList("root", {"a", "b"}, false);
    // x and y come behind a and b and then go again, so both signals name rows 2 to 3. mid(1, 2)
    // skips the parent, the first argument. A model that replaced the whole list would report 0 to
    // 3 or several changes.
    for (const QSignalSpy *changes : {&inserted, &removed}) {
        ASSERT_EQ(changes->count(), 1);
        EXPECT_EQ(changes->first().mid(1, 2), (QVariantList{2, 3}));
    }
}

TEST_F(OrganisationTree, ShowsTheFirstCamerasOfABranchWhileTheOthersAreOnTheirWay)
{
    load();
    for (const char *id : {"v", "w", "x", "y", "z"})
        registerDevice(id);
    // Differs from the 3 devices registered for west and from the 2 cameras of the first page, so
    // the 4 expected below can come from here alone.
    StoreMgr::Instance()->GetStore("west")->levelDeviceCount = 4;
    QSignalSpy expansions(&model, &ModelStore::signalExpandStoreNode);
    model.appendPage("west", {}, {"v", "w"});
    EXPECT_EQ(rowsOf("v"), "v w");
    EXPECT_TRUE(view.isExpanded(camera("v").parent()));
    EXPECT_EQ(info("west").deviceCount, 4);

    view.setCurrentIndex(camera("w"));
    view.collapse(camera("v").parent());
    // A page repeats the cameras that came before it, and just x is new.
    model.appendPage("west", {}, {"v", "w", "x"});
    EXPECT_EQ(rowsOf("v"), "v w x");
    registerDevice("w")->name = "renamed";
    // The final list replaces what the pages have built up: v goes and y comes, while w keeps its
    // selection and takes its new name from the registry.
    model.AppendBmsItems("west", {}, {"w", "x", "y"}, false); // somebody has removed the first one meanwhile
    EXPECT_EQ(rowsOf("w"), "renamed x y");
    EXPECT_EQ(selected(), "renamed");
    EXPECT_FALSE(view.isExpanded(camera("w").parent())) << "the operator has closed it";
    // The one signal belongs to the first page; later ones must not reopen a closed branch.
    EXPECT_EQ(expansions.count(), 1);

    // A branch that is loaded again keeps what it has until the last page has come.
    model.appendPage("root", {"east", "west"}, {"b", "z"});
    // b is there already and isn't doubled, z is added, and a stays although the page lacks it.
    EXPECT_EQ(rowsOf("a"), "a b z");
}

TEST_F(OrganisationTree, StaysConsistentUnderRandomReloadsAndSorts)
{
    load();
    // The fixed seed repeats the same sequence in each run, so a failure can be reproduced.
    QRandomGenerator random(8);
    const auto pick = [&](std::vector<QString> ids) {
        // The bound is exclusive, so zero to three ids are picked.
        QVector<QString> picked(random.bounded(4));
        for (QString &id : picked) // the same id may come twice
            id = ids[random.bounded(int(ids.size()))];
        return picked;
    };
    for (int step = 0; step < 500; ++step) {
        const QVector<QString> cameras = pick({"a", "b", "c", "d", "e"});
        // While c has no row the index is invalid, which clears the current row; otherwise the
        // selection has to live through the next change.
        view.setCurrentIndex(camera("c"));
        registerDevice(cameras.value(0))->onlineStatus = step % 2;
        if (step % 4 == 0)
            model.AppendBmsItems("root", pick({"east", "west", "north"}), cameras, false);
        else if (step % 4 == 1)
            model.AppendBmsItems("east", {}, cameras, false);
        else if (step % 4 == 2)
            model.AppendBmsBranchCameraList("root", cameras, false);
        else
            sortBy(DEV_SORT_ROLE_E(random.bounded(3)));
        // Called for its painting, which would touch a stale index; the result doesn't matter.
        selected();
        const std::string shown = ' ' + outline(model).substr(4) + ' ';
        // None of the branch names, nor that of the group, contains a small b, so the letter
        // appears exactly when the camera is shown.
        ASSERT_EQ(camera("b").isValid(), shown.find('b') != std::string::npos) << shown;
    }
}

TEST_F(OrganisationTree, CountsOwnCamerasItselfAndTakesTheOtherCountsFromTheService)
{
    load();
    registerDevice("a")->onlineStatus = 1;
    registerDevice("c")->onlineStatus = 1;
    model.UpdateStoreStatus("root");
    model.UpdateStoreStatus("east");
    // Root takes the 7 from orgData, not the 5 that subOrgList also has for it. The 3 for east
    // must not replace the 1 counted over its own cameras, while west has none loaded and takes
    // the 2.
    model.UpdateDeviceOnlineCount("root", R"({"data": {"orgData": {"branchId": "root", "value": 7}, "subOrgList": [
        {"branchId": "east", "value": 3}, {"branchId": "west", "value": 2}, {"branchId": "root", "value": 5}]}})");
    model.UpdateDeviceOnlineCount("root", "{}");
    EXPECT_EQ(info("root").onlineCount, 7);
    EXPECT_EQ(info("root", NODE_GROUP).onlineCount, 1);
    EXPECT_EQ(info("east").onlineCount, 1);
    EXPECT_EQ(info("west").onlineCount, 2);

    // Without cameras of its own root has nothing to count, so the update must leave the 7 alone
    // instead of writing 0.
    model.AppendBmsItems("root", {"east", "west"}, {}, false);
    model.UpdateStoreStatus("root");
    EXPECT_EQ(info("root").onlineCount, 7) << "a branch without cameras of its own has none to count";
}

TEST_F(OrganisationTree, CountsNoCameraAsOfflineWhoseStateIsOnItsWay)
{
    load();
    registerDevice("a")->onlineStatus = 1;
    for (const char *id : {"b", "d"})
        registerDevice(id)->isStateAwaited = true;
    // Refreshes both branches before reading, so each comparison also shows that a refresh doesn't
    // spoil a count that came from the service.
    const auto counts = [&] {
        model.UpdateStoreStatus("root");
        model.UpdateStoreStatus("east");
        return std::pair(info("root", NODE_GROUP).onlineCount, info("east").onlineCount);
    };
    // -1 stands for an unknown count: one awaited camera, b or d, is enough, even though a is
    // known to be online.
    EXPECT_EQ(counts(), std::pair(-1, -1));
    model.UpdateDeviceOnlineCount("root", R"({"data": {"subOrgList": [{"branchId": "east", "value": 3}]}})");
    EXPECT_EQ(counts(), std::pair(-1, 3)) << "the service has no count for a group";
    for (const char *id : {"b", "d"})
        registerDevice(id)->isStateAwaited = false;
    // With every state known, the own count replaces the 3 of the service: a is online in the
    // group, none in east.
    EXPECT_EQ(counts(), std::pair(1, 0));
}

TEST_F(OrganisationTree, AGroupCanBeTickedOnceAllItsCamerasAreThere)
{
    load(ModelStore::PollingSource);
    for (const char *id : {"v", "w", "x"})
        registerDevice(id);
    StoreMgr::Instance()->GetStore("west")->levelDeviceCount = 3;
    // The child branch "inner" is what makes the cameras of west go into a group. Two of three
    // have come, so ticking the group would miss one; the cameras themselves can be ticked.
    model.appendPage("west", {"inner"}, {"v", "w"});
    EXPECT_EQ(info("west", NODE_GROUP).checkState, CHECK_DISABLED);
    EXPECT_EQ(checkState("v"), CHECK_UNTICKED);
    model.AppendBmsItems("west", {"inner"}, {"v", "w", "x"}, false);
    EXPECT_EQ(info("west", NODE_GROUP).checkState, CHECK_UNTICKED);
}

TEST_F(OrganisationTree, SortsCamerasWithTheirSelectionAndTicks)
{
    load(ModelStore::PollingSource);
    view.setCurrentIndex(camera("c"));
    checkState("c") = CHECK_TICKED;
    registerDevice("e")->onlineStatus = 1;
    // d gets label 7 and e label 9, c none. With 7 listed before 9 in the record of root, the
    // label order is d e c.
    registerDevice("d")->labelList = QVariantList{7};
    registerDevice("e")->labelList = QVariantList{9};
    data->m_orgId = QString("root");
    StoreMgr::Instance()->GetStore("root")->labelList = QVariantList{7, 9};

    const std::pair<DEV_SORT_ROLE_E, std::string> orders[] = {
        {DEV_SORT_ONLINE, "e c d"}, {DEV_SORT_LABEL, "d e c"}, {DEV_SORT_DEFAULT, "c d e"}};
    // The roles follow one another on the same rows, so the default order has to bring back c d e
    // from d e c.
    for (const auto &[role, order] : orders) {
        sortBy(role);
        EXPECT_EQ(rowsOf("c"), order);
        EXPECT_EQ(selected(), "c");
        EXPECT_EQ(checkState("c"), CHECK_TICKED);
    }

    sortBy(DEV_SORT_ONLINE);
    registerDevice("b")->onlineStatus = 1;
    // The role was set while b was still offline; the status update has to sort again.
    model.UpdateStoreStatus("root");
    EXPECT_EQ(rowsOf("a"), "b a");

    sortBy(DEV_SORT_LABEL);
    model.AppendBmsItems("west", {}, {"a", "d"}, false);
    model.UpdateStoreStatus("west");
    // d now has a row in east and another in west, so the branch is addressed by position: row 2
    // below root, after the group and east. Its d carries a label and moves before a.
    EXPECT_EQ(outline(model, model.index(2, 0, model.index(0, 0))), "d a") << "a branch that is opened later";
}

TEST_F(OrganisationTree, OffersNoSensorsForPolling)
{
    load(ModelStore::PollingSource);
    for (const char *id : {"a", "b", "c"})
        registerDevice(id)->type = DEVICE_FACTORY_SMOKE_DETECTOR;
    // c is checked but is a sensor, so it stays disabled. It doesn't hold back east, which is
    // ticked because d and e are. The group holds sensors alone and is disabled as a whole.
    data->SetCheckedDeviceIds({"c", "d", "e"});
    model.UpdateStoreStatus("root");
    model.UpdateStoreStatus("east");
    EXPECT_EQ(info("root", NODE_GROUP).checkState, CHECK_DISABLED);
    EXPECT_EQ(checkState("c"), CHECK_DISABLED);
    EXPECT_EQ(info("east").checkState, CHECK_TICKED);
}

TEST_F(OrganisationTree, FollowsTheCheckedDeviceList)
{
    load(ModelStore::LabelSource);
    checkState("c") = CHECK_TICKED;
    // The list wins over the tick set by hand on c. An id without a row, "elsewhere", is skipped,
    // and east stays unticked because c is missing from the list.
    data->SetCheckedDeviceIds({"d", "e", "elsewhere"});
    model.UpdateStoreStatus("east");
    EXPECT_EQ(checkState("c"), CHECK_UNTICKED);
    EXPECT_EQ(checkState("d"), CHECK_TICKED);
    EXPECT_EQ(info("east").checkState, CHECK_UNTICKED);

    model.untickSelectedDevices();
    data->SetCheckedDeviceIds({"a", "b", "e"});
    model.tickSelectedDevices();
    EXPECT_EQ(checkState("d"), CHECK_UNTICKED);
    EXPECT_EQ(checkState("e"), CHECK_TICKED);
    // a and b are both in the new list, which ticks their group.
    EXPECT_EQ(info("root", NODE_GROUP).checkState, CHECK_TICKED);
}

TEST_F(OrganisationTree, MovesTheRowsOfASelectedList)
{
    model.setModelType(ModelStore::SelectedList);
    data->SetCheckedDeviceIds({"a", "b", "c"});
    const struct
    {
        const char *camera;
        DEV_SORT_ROLE_E move;
        const char *order;
    } moves[] = {{"b", DEV_SORT_UP, "b a c"},     {"b", DEV_SORT_DOWN, "a c b"}, {"c", DEV_SORT_TOP, "c a b"},
                 {"a", DEV_SORT_BOTTOM, "b c a"}, {"a", DEV_SORT_UP, "a b c"},   {"c", DEV_SORT_DOWN, "a b c"}};
    for (const auto &move : moves) {
        // Each move starts again from a b c: for CheckedDevices the rows come from the checked
        // list, not from the ids passed. The last two moves start at an end and change nothing.
        model.resetDeviceList({"ignored"}, ModelStore::CheckedDevices);
        model.pollDevSort(camera(move.camera), move.move);
        EXPECT_EQ(outline(model), move.order);
    }

    model.resetDeviceList({"e", "d", "c"}, ModelStore::GivenDevices);
    checkState("d") = CHECK_TICKED;
    QStringList ticked, unticked;
    model.getCheckedDeviceIds(ticked, unticked, ModelStore::SelectedList);
    EXPECT_EQ(ticked, QStringList{"d"});
    // The ids come in row order, not sorted.
    EXPECT_EQ(unticked, (QStringList{"e", "c"}));
}

TEST_F(OrganisationTree, ShowsSearchResultsThatCanBeOpened)
{
    model.setSearchResultInfo(R"({"data": {"branchList": [{"id": "east", "name": "east", "deviceCount": 3}],
                                           "cameraList": [{"cameraName": "Gate", "mac": "c", "branchId": "east"}]}})");
    // A found branch is filled by the same call as one in the tree.
    model.AppendBmsItems("east", {}, {"c", "d"}, false);
    // c has two rows, one below east and one as a result of its own, and both must take the new
    // name.
    model.updateDeviceName("c", "Door");
    EXPECT_EQ(outline(model), "search results[east[Door d] Door]");

    // A reply that isn't JSON replaces the earlier results with a single message row.
    model.setSearchResultInfo("<html>");
    EXPECT_EQ(outline(model), "no results found...");
}

TEST_F(OrganisationTree, GivesOutCopiesThatOutliveTheModel)
{
    load();
    // The node goes into a QVariant and out again by value. The pointers to the parents must lead
    // into the copy at each level, since the model's own nodes are cleared next.
    const store_node copy = QVariant::fromValue(*store_node::of(model.index(0, 0))).value<store_node>();
    model.clearModel();
    const store_node &east = *copy.children.at(1);
    EXPECT_EQ(east.parent, &copy);
    EXPECT_EQ(east.children.at(2)->parent, &east);
    EXPECT_EQ(east.children.at(2)->info.device.deviceId, "e");
}
