/*
 * Tests the smaller item models one by one: branches, device sections, alarms, followed cameras,
 * polling tasks and history. Each test feeds a model the replies or records it takes in the
 * application and reads the rows back through indexes, nodes or outline() text. Watched wraps the
 * models so that a wrongly announced change of rows ends the run. Names and other details of
 * cameras pass through the shared registries, which is why some tests change a record and then
 * look at the model.
 */
#include "ModelTest.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "core/QvDataCore.h"
#include "core/models/JxModelStore.h"
#include "core/models/ModelAlarmMsg.h"
#include "core/models/ModelDevList.h"
#include "core/models/ModelFollow.h"
#include "core/models/ModelHistory.h"
#include "core/models/ModelPollingTask.h"

#include <QJsonDocument>

namespace {

// Each id serves as the mac and as the name, so a row's text tells which camera it shows.
iot::bms::GetStarCameraListResp starList(std::initializer_list<const char *> ids)
{
    iot::bms::GetStarCameraListResp list;
    for (const char *id : ids) {
        iot::bms::DeviceInfo &camera = *list.mutable_data()->add_resultlist();
        camera.set_mac(id);
        camera.set_cameraname(id);
    }
    return list;
}

// Stands in for the view's delegate, from which the history model takes the number of cards in a
// row.
struct ThreeColumns : QObject
{
    int GetColumnCount() const { return 3; }
};

} // namespace

TEST(JxModelStore, ReplacesTheChildBranchesOfABranch)
{
    registerStore("root", 9, 2);
    registerStore("east", 4, 7);
    registerStore("west");
    Watched<JxModelStore> model;
    // There is no root row yet, so this list has nowhere to go; the model must take it without
    // harm.
    model.AppendBmsItems("root", {"east"});
    model.AppendBmsRootItems("root");
    model.AppendBmsItems("root", {"west"});
    model.AppendBmsItems("root", {"east", "west"});
    EXPECT_EQ(outline(model), "root[east west]");
    store_node *east = nullptr;
    ASSERT_TRUE(model.GetModeIndexByStoreId(east, "east", NODE_BRANCH).isValid());
    // hasChildren carries the number of child branches of the record, 7, and onlineCount its
    // number of devices, 4.
    EXPECT_EQ(east->info.hasChildren, 7);
    EXPECT_EQ(east->info.onlineCount, 4);

    StoreMgr::Instance()->GetStore("root")->name = "renamed";
    // An empty list removes the children and also refreshes the name of the branch itself.
    model.AppendBmsItems("root", {}); // somebody has deleted them
    EXPECT_EQ(outline(model), "renamed");
    EXPECT_EQ(store_node::of(model.index(0, 0))->info.hasChildren, 0);

    model.ResetModel();
    EXPECT_FALSE(model.GetModeIndexByStoreId(east, "east", NODE_BRANCH).isValid());
}

TEST(ModelDevList, AlwaysHasItsTwoSections)
{
    Watched<ModelDevList> model;
    iot::api::GetGroupDeviceListResp reply;
    iot::api::GroupDeviceItem &item = *reply.add_data();
    item.set_deviceid("a");
    item.set_devicename("Gate");
    item.set_token("secret");
    // The first section takes the group's devices, the second the cameras. The token isn't kept
    // for the row alone but goes to the registry record.
    model.AppendDevices(model.index(0, 0), reply);
    model.AppendStarCameras(model.index(1, 0), starList({"b"}));
    model.UpdateOrganizationCount("1");
    EXPECT_EQ(outline(model), "Organization(1)[Gate] CurrentLevelDevice[b]");
    EXPECT_EQ(DeviceMgr::Instance()->GetDevice("a")->getToken(), "secret");

    // Setting the count empties the second section and keeps the first, whereas the update above
    // left both filled.
    model.SetOrganizationCount("12");
    EXPECT_EQ(outline(model), "Organization(12)[Gate] CurrentLevelDevice");
    model.ResetSections();
    EXPECT_EQ(outline(model), "Organization CurrentLevelDevice");
}

TEST(ModelAlarmMsg, HasItsHeaderRow)
{
    EXPECT_EQ(Watched<ModelAlarmMsg>().rowCount(), 1);
}

TEST(ModelFollow, KeepsItsGroupUntilAnotherOneArrives)
{
    Watched<ModelFollow> model;
    QSignalSpy expansions(&model, &ModelFollow::signalExpandFollowNode), layouts(&model, &ModelFollow::layoutChanged);
    const auto group = [&] { return follow_node::of(model.index(0, 0)); };
    model.GetGroupDeviceList("", starList({"a", "b"}));
    EXPECT_EQ(group()->info.groupId, "Default group");
    EXPECT_EQ(group()->children.at(1)->info.deviceId, "b");
    model.UpdateThumbnail("b");
    model.UpdateThumbnail("c");
    // b has a row and c has none, so one of the two calls changes the layout.
    EXPECT_EQ(layouts.count(), 1);

    // Closed by the operator: a reload of the same group must neither open it nor ask the view to.
    // A group with another id starts open.
    group()->info.expanded = 0;
    model.GetGroupDeviceList("", starList({}));
    EXPECT_TRUE(group()->children.empty());
    EXPECT_EQ(group()->info.expanded, 0);
    EXPECT_EQ(expansions.count(), 1);

    model.GetGroupDeviceList("7", starList({"c"}));
    EXPECT_EQ(model.rowCount(), 1);
    EXPECT_EQ(group()->info.expanded, 1);
}

TEST(ModelPollingTask, KeepsTheCameraCountsInStep)
{
    // With equal ids for the store and a task, a lookup by id alone could hit the wrong level.
    QvDataCore::Instance()->m_orgId = QString("2"); // the same as a task's id
    Watched<ModelPollingTask> model;
    model.setPollSettings(QJsonDocument::fromJson(R"([{"id": 1, "interval": 45, "cameraCount": 800},
        {"id": 2, "interval": 120, "cameraCount": 10}, {"id": 3}])")
                              .array());
    const polling_node &store = *polling_node::of(model.index(0, 0));
    // An interval of 45 is brought down to 30, while 120 is kept as it is.
    EXPECT_EQ(store.children.at(0)->info.interval, 30);
    EXPECT_EQ(store.children.at(1)->info.interval, 120);
    // The 800 cameras of the first task count as 500, the second adds 10, and the third has no
    // count: 510.
    EXPECT_EQ(store.info.cameraCount, 510);

    model.setPollSettingInfo("2", {"a", "b", "c"});
    EXPECT_EQ(store.children.size(), 3u);
    EXPECT_EQ(store.children.at(1)->children.at(2)->info.deviceId, "c");
    // The three cameras replace the 10 that were announced: 500 + 3.
    EXPECT_EQ(store.info.cameraCount, 503);

    // With a limit of 0 not even one camera may be kept.
    QvDataCore::Instance()->SetPollDeviceLimit(0);
    model.setPollSettingInfo("2", {"a"});
    EXPECT_TRUE(store.children.at(1)->children.empty());

    model.delPollSetting("2");
    // Task 3 moves up from row 2 to row 1, and its stored row must follow.
    EXPECT_EQ(store.children.at(1)->row, 1);
    EXPECT_EQ(store.info.cameraCount, 500);
    model.delPollSetting("1");
    // Task 3 is still there; the model counts as empty once the last task is gone.
    EXPECT_FALSE(model.isEmpty());
    model.delPollSetting("3");
    EXPECT_TRUE(model.isEmpty());
}

TEST(ModelHistory, KeepsTheNewest64DevicesAndRestoresThemFromTheDatabase)
{
    // The history is stored by user, so this id must match the one in the query below.
    qv::SetCurUserId("501");
    ThreeColumns delegate;
    Watched<ModelHistory> model;
    model.set(&delegate);
    const auto card = [&](int row, int column) {
        return model.cellData(model.index(row), column, 3).value<const HISTORY_ITEM_INFO *>();
    };
    // 65 devices for 64 places, so "0", the oldest, drops out.
    for (int i = 0; i <= 64; ++i)
        model.AddHistoryRecord(QString::number(i));
    registerDevice("10")->setShareId("share");
    registerDevice("10")->branchId = QString("east");
    // Adding a device again moves it to the front instead of doubling it. Its share id and branch
    // are set before, so that they belong to the record.
    model.AddHistoryRecord("10");

    model.ResetHistory();
    std::vector<StruHistoryInfo> stored;
    ASSERT_TRUE(Pennock::Instance()->QueryAllHistory("501", stored));
    EXPECT_EQ(model.rowCount(), 1);
    // With the registry empty, the share id and branch checked at the end can come from the
    // database alone.
    DeviceMgr::Instance()->Clear();
    model.slotAddHistoryFromDb(stored);

    // 64 cards at three in a row fill 21 rows and start a 22nd, and the header makes 23.
    ASSERT_EQ(model.rowCount(), 23);
    EXPECT_EQ(card(1, 0)->deviceId, "10");
    EXPECT_EQ(card(1, 1)->deviceId, "64");
    // The last row holds just the 64th card, the oldest device left, so its second place is empty.
    // Row 0 is the header and has no card.
    EXPECT_EQ(card(22, 0)->deviceId, "1");
    EXPECT_EQ(card(22, 1), nullptr);
    EXPECT_EQ(card(0, 0), nullptr);
    EXPECT_EQ(model.index(2).data(ModelHistory::SecondCardRole).value<const HISTORY_ITEM_INFO *>(), card(2, 0));
    EXPECT_EQ(registerDevice("10")->getBranchId(), "east");
    EXPECT_STREQ(registerDevice("10")->GetDeviceInfo().detail.shareId, "share");
}
