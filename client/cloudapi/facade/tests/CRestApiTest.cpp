#include "FacadeTest.h"

#include "cloudapi/files/Files.h"
#include "cloudapi/schema/BmsBranchApi.pb.h"
#include "cloudapi/schema/CasApi.pb.h"
#include "cloudapi/schema/CdsApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"

using namespace iot;
using namespace testing;
using testbed::Fault;

TEST_F(FacadeTest, StartsWhenItKnowsWhereTheServicesAre)
{
    const std::string discovery = "service/platform/global/address";
    const auto getTime = [&] {
        api::GetUtcTimeResp time;
        return cloud->GetUtcTime(time);
    };
    EXPECT_EQ(getTime(), NotStarted);
    EXPECT_EQ(cloud->Intialize("key", "secret", "", ""), -1);
    EXPECT_EQ(cloud->GetProductKey(), "key");
    EXPECT_THAT(service.requests(discovery), IsEmpty());

    constexpr int success = 200; // but no URLs
    for (const Fault &fault : {Fault{Fault::Code, 500}, Fault{Fault::Code, success}, Fault{Fault::Empty},
                               Fault{Fault::NotJson}, Fault{Fault::CutOff}}) {
        service.addFault(discovery, fault);
        EXPECT_EQ(start(), -1);
        EXPECT_EQ(getTime(), NotStarted);
    }

    EXPECT_EQ(start(), 0);
    EXPECT_EQ(getTime(), 0);
    EXPECT_EQ(cloud->GetProductKey(), qv::GetDecryptedProductKey());
    EXPECT_EQ(cloud->Intialize("another", "one", "", ""), 0);
    EXPECT_EQ(cloud->GetProductKey(), qv::GetDecryptedProductKey());
    EXPECT_EQ(service.requests(discovery).size(), 6u);
}

TEST_F(FacadeTest, RefusesWhatCannotBeSent)
{
    api::EventListData events;
    api::SectionEventListReq time;
    api::RegionListReq device;
    api::RegionListResp regions;
    bms::UpdateCustomOsdReq texts;
    bms::CommResp changed;
    time.set_device_id("");
    device.set_token("");
    for (const int status : {NotStarted, NotSent}) {
        EXPECT_EQ(cloud->EventList(time, events), NotSent);
        EXPECT_EQ(cloud->RegionList(device, regions), NotSent);
        EXPECT_EQ(cloud->UpdateCustomOsd("", texts, changed), NotSent);
        for (int count = texts.data().data().osd_size(); count <= 50; ++count)
            texts.mutable_data()->mutable_data()->add_osd();
        EXPECT_EQ(cloud->UpdateCustomOsd("token", texts, changed), status);
        EXPECT_EQ(start(), 0);
    }
    EXPECT_THAT(service.requests("osd/watermark/edit"), IsEmpty());
}

TEST_F(FacadeTest, TakesBranchesAndCamerasFromFilesToo)
{
    qv::WriteWholeFile(folder + "/data.csv", "华东区,12,old\r\n华南区\nOverseas, 7\r\n华东区,21\r\n");
    qv::WriteWholeFile(folder + "/orglist.json", R"({"nodeList": [
        {"nodeId": "1", "parentId": "9", "name": "Lift", "nodeType": 0, "mac": "A1"}, {"nodeId": "2", "nodeType": 1}]})");
    ASSERT_EQ(start(), 0);
    signIn();

    bms::GetBranchChildrenListResp branches;
    bms::GetBranchInfoReq root;
    root.set_branchid(cloud->GetRootBranchId());
    ASSERT_EQ(cloud->GetBranchChildrenList(root, branches), 0);
    std::map<std::string, int> counts;
    for (const bms::BranchInfo &branch : branches.data().resultlist())
        counts[branch.name()] = branch.devicecount();
    EXPECT_EQ(counts["华东区"], 21);
    EXPECT_EQ(counts["Overseas"], 7);
    EXPECT_EQ(counts["华南区"], 9) << "as the service says";

    bms::GetBranchCamerasListResp cameras;
    EXPECT_EQ(cloud->GetBranchCamerasList(root, cameras), 0);
    ASSERT_EQ(cameras.data().resultlist_size(), 1);
    EXPECT_EQ(cameras.data().resultlist(0).mac(), "9-1");
    EXPECT_EQ(cameras.data().resultlist(0).serialno(), "A1");
    root.set_branchid("111");
    EXPECT_EQ(cloud->GetBranchCamerasList(root, cameras), 0);
    EXPECT_EQ(cameras.data().resultlist_size(), 7);
}
