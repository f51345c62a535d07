#include "FacadeTest.h"

#include "cloudapi/schema/BmsBranchApi.pb.h"
#include "cloudapi/services/BmsUserApi.h"
#include "cloudapi/services/SmbApi.h"
#include "cloudapi/text/Crypto.h"

#include <Deployment/Deployment.h>

#include <atomic>
#include <thread>
#include <vector>

using namespace iot;
using namespace testing;

namespace {

class Login : public FacadeTest
{
protected:
    Login() { start(); }

    int listStores()
    {
        api::GetStoreListReq request;
        api::GetStoreListResp stores;
        return cloud->GetStoreList(request, stores);
    }

    int listBranches()
    {
        bms::GetBranchChildrenListResp branches;
        return cloud->GetRootBranchList(branches);
    }
};

} // namespace

TEST_F(Login, IsThatOfTheLatestAccount)
{
    signIn();
    const std::string organisationToken = cloud->GetUserToken(), virtualToken = cloud->GetVirtualToken();
    EXPECT_EQ(cloud->GetUserId(), "501");
    EXPECT_EQ(cloud->GetVirtualUserId(), "7001");
    EXPECT_EQ(cloud->GetRootBranchId(), "100");
    EXPECT_EQ(listBranches(), 0);

    ASSERT_EQ(signInToStore("13800000002"), 0);
    EXPECT_EQ(cloud->GetUserId(), "502");
    EXPECT_NE(cloud->GetUserToken(), organisationToken);
    EXPECT_NE(cloud->GetVirtualToken(), virtualToken);
    EXPECT_EQ(listStores(), 0);

    signIn("13800000003");
    EXPECT_EQ(cloud->GetUserId(), "503");
    EXPECT_NE(cloud->GetVirtualToken(), virtualToken);
    EXPECT_EQ(listStores(), 0);
}

TEST_F(Login, AtTheStoreServiceReplacesTheOneBefore)
{
    EXPECT_EQ(cloud->GetVirtualToken(), "");
    std::string virtualToken;
    for (const std::string user : {"1", "2"}) {
        ASSERT_EQ(signInToStore("1380000000" + user), 0);
        EXPECT_EQ(cloud->GetUserId(), "50" + user);
        EXPECT_NE(cloud->GetVirtualToken(), virtualToken);
        EXPECT_EQ(cloud->GetVirtualDid(), 70020001);
        EXPECT_EQ(cloud->GetProductKey(), qv::DecryptWithBuiltinKey(deployment::text("productKeys.accounts.key")));
        EXPECT_EQ(listStores(), 0);
        EXPECT_EQ(listBranches(), 0);
        virtualToken = cloud->GetVirtualToken();
    }
}

TEST_F(Login, IsNeverMixedWithAnotherInOneRequest)
{
    struct
    {
        api::LoginSmbReq request;
        api::LoginSmbResp session;
    } users[2];
    for (int i = 0; i < 2; ++i) {
        users[i].request.set_username("1380000000" + std::to_string(i + 1));
        users[i].request.set_password("246810");
        users[i].request.set_timestamp("1700000000000");
        ASSERT_EQ(cloud->LoginSmb(users[i].request, users[i].session), 0);
    }

    std::atomic<int> running = 4;
    std::vector<std::thread> threads;
    for (int i = running; i > 0; --i) {
        threads.emplace_back([&] {
            for (int round = 0; round < 50; ++round) {
                api::GetPollSettingReq request;
                api::GetPollSettingResp tasks;
                EXPECT_EQ(cloud->GetPollSetting(request, tasks), 0);
            }
            --running;
        });
    }
    for (int i = 0; running > 0; ++i) {
        const auto &user = users[i % 2];
        cloud->UpdateSmbLoginInfo(user.session, user.request.timestamp() + user.request.username());
    }
    for (std::thread &thread : threads)
        thread.join();
}

TEST_F(Login, StaysWhenAReplyHoldsNone)
{
    ASSERT_EQ(signInToStore("13800000001"), 0);
    const std::string token = cloud->GetUserToken();

    constexpr int success = 200; // but no user
    bms::LoginBmsReq request;
    bms::LoginBmsResp nobody;
    service.addFault("api/v1/users/sessions", {testbed::Fault::Code, success});
    EXPECT_EQ(cloud->LoginBms(request, nobody), UnreadableReply);
    service.addFault("app/v1/user/login", {testbed::Fault::Code, 0});
    EXPECT_EQ(signInToStore("13800000002"), UnreadableReply);
    cloud->UpdateSmbLoginInfo({}, "key");
    cloud->UpdateBmsLoginInfo({});
    cloud->UpdateloginInfoBaseOnBms("token", "");
    cloud->UpdateToken("");
    EXPECT_EQ(cloud->GetUserToken(), token);
    EXPECT_EQ(cloud->GetUserId(), "501");
    EXPECT_EQ(listStores(), 0);

    // Without a readable secret the client goes on with the keys that it has.
    api::LoginSmbResp session;
    session.mutable_data()->set_id("501");
    session.mutable_data()->set_token(token);
    session.mutable_data()->set_secert("bm8gc2VjcmV0");
    cloud->UpdateSmbLoginInfo(session, "key");
    EXPECT_EQ(listStores(), 0);
}

TEST_F(Login, GoesOnWithARenewedToken)
{
    signIn();
    BmsUserApi user(qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.key")),
                    qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.secret")), service.url() + "/");
    user.UpdateToken(cloud->GetUserToken());
    bms::UpdateBmsTokenResp renewed;
    ASSERT_EQ(user.UpdateBmsToken(renewed), 0);
    EXPECT_EQ(listBranches(), ServiceCode + 34102);

    cloud->UpdateToken(renewed.data().token());
    EXPECT_EQ(cloud->GetUserToken(), renewed.data().token());
    EXPECT_EQ(listBranches(), 0);
    EXPECT_EQ(listStores(), 0);
}

// As after a failed discovery at the start of the client.
TEST_F(FacadeTest, SignsInAUserWhoCameBeforeTheServicesWereFound)
{
    service.addFault("service/platform/global/address", {testbed::Fault::Empty});
    ASSERT_EQ(start(), -1);

    const SmbApi store(qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.key")),
                       qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.secret")), service.url() + "/");
    api::LoginSmbReq request;
    request.set_username("13800000001");
    request.set_password("246810");
    request.set_timestamp("1700000000000");
    api::LoginSmbResp session;
    ASSERT_EQ(store.LoginSmb(request, session), 0);
    cloud->UpdateSmbLoginInfo(session, request.timestamp() + request.username());

    ASSERT_EQ(start(), 0);
    bms::GetBranchChildrenListResp branches;
    EXPECT_EQ(cloud->GetRootBranchList(branches), 0);
    api::GetStoreListReq all;
    api::GetStoreListResp stores;
    EXPECT_EQ(cloud->GetStoreList(all, stores), 0);
}
