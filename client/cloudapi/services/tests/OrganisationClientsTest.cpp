#include "ClientTest.h"

#include "cloudapi/services/BmsBranchApi.h"
#include "cloudapi/services/BmsOrgApi.h"
#include "cloudapi/services/BmsStarApi.h"

#include <map>
#include <set>

using namespace iot;
using namespace testing;

using OrganisationClients = ClientTest;

TEST_F(OrganisationClients, ReadTheTreeWithTheTokenOfTheSignIn)
{
    BmsBranchApi branches(key, secret, host);
    branches.UpdateToken(signIn());

    bms::GetBranchChildrenListResp list;
    ASSERT_EQ(branches.GetRootBranchList(list), 0);
    bms::GetBranchInfoReq request;
    request.set_branchid(list.data().resultlist(0).id());
    ASSERT_EQ(branches.GetBranchChildrenList(request, list), 0);
    ASSERT_EQ(list.data().resultlist_size(), 4);
    std::map<std::string, int> deviceCounts;
    for (const auto &branch : list.data().resultlist())
        deviceCounts[branch.name()] = branch.devicecount();
    EXPECT_EQ(deviceCounts["华东区"], 17);

    request.set_branchid("111");
    bms::GetBranchCamerasListResp cameras;
    EXPECT_EQ(branches.GetBranchCamerasList(request, cameras), 0);
    EXPECT_EQ(cameras.data().resultlist_size(), 7);
    std::set<std::string> serialNumbers;
    for (const auto &camera : cameras.data().resultlist())
        serialNumbers.insert(camera.mac());
    EXPECT_EQ(serialNumbers.count("WW24011101"), 1u);

    // An id never leads to another resource.
    request.set_branchid("../orgs/3001?");
    bms::GetBranchInfoResp branch;
    EXPECT_EQ(branches.GetBranchInfo(request, branch), ServiceCode + 404);
    EXPECT_EQ(service.requests("api/v1/branches/../orgs/3001?").size(), 1u);
}

TEST_F(OrganisationClients, KeepASession)
{
    BmsUserApi users(key, secret, host);
    bms::PreLoginBmsReq user;
    user.set_username(phone);
    user.set_verifycode("246810");
    user.set_productkey("another");
    bms::PreLoginBmsResp organisations;
    EXPECT_EQ(users.PreLoginBms(user, organisations), 0);
    ASSERT_EQ(organisations.data_size(), 1);

    const std::string token = signIn();
    users.UpdateToken(token);
    bms::UpdateClientNameReq name;
    name.set_clientname("柜台 1");
    bms::UpdateClientNameResp named;
    EXPECT_EQ(users.UpdateClientName(name, named), 0);
    bms::UpdateBmsTokenResp renewed;
    EXPECT_EQ(users.UpdateBmsToken(renewed), 0);
    EXPECT_NE(renewed.data().token(), token);
    users.UpdateToken(renewed.data().token());
    bms::LoginBmsResp session;
    EXPECT_EQ(users.LoginBmsByToken({}, session), 0);
    EXPECT_EQ(session.data().user().clientname(), "柜台 1");

    BmsOrgApi organisation(key, secret, host);
    organisation.UpdateToken(renewed.data().token());
    bms::StarCameraReq id;
    id.set_cameraid(organisations.data(0).id());
    bms::CommonResp reply;
    EXPECT_EQ(organisation.GetOrgsInfo(id, reply), 0);

    EXPECT_EQ(users.LogoutBms(reply), 0);
    EXPECT_EQ(users.LoginBmsByToken({}, session), ServiceCode + 34102);
}

TEST_F(OrganisationClients, SendNothingBeforeTheSignInButWhatNeedsNoToken)
{
    bms::GetBranchInfoReq request;
    request.set_branchid("100");
    bms::GetBranchInfoResp branch;
    EXPECT_EQ(BmsBranchApi(key, secret, host).GetBranchInfo(request, branch), NotSent);
    EXPECT_THAT(service.requests("api/v1/branches/100"), IsEmpty());

    bms::CommonResp reply;
    EXPECT_EQ(BmsUserApi(key, secret, host).LogoutBms(reply), ServiceCode + 34102);
    EXPECT_EQ(service.requests("api/v1/users/sessions").at(0).headers.count("token"), 1u);
}

TEST_F(OrganisationClients, MarkFavourites)
{
    BmsStarApi favourites(key, secret, host);
    favourites.UpdateToken(signIn());
    bms::StarCameraReq camera;
    camera.set_cameraid(13101);
    bms::CommonResp reply;
    EXPECT_EQ(favourites.StarCamera(camera, reply), 0);

    bms::GetStarCameraListResp list;
    EXPECT_EQ(favourites.GetStarCameraList(list), 0);
    ASSERT_EQ(list.data().resultlist_size(), 1);
    bms::GetStarCameraInfoReq request;
    request.set_starid(list.data().resultlist(0).starid());
    bms::GetStarCameraInfoResp favourite;
    EXPECT_EQ(favourites.GetStarCameraInfo(request, favourite), 0);
    EXPECT_EQ(favourite.data().cameraname(), "Main entrance");

    EXPECT_EQ(favourites.UnStarCamera(camera, reply), 0);
    EXPECT_EQ(favourites.GetStarCameraList(list), 0);
    EXPECT_EQ(list.data().resultlist_size(), 0);
}
