/*
 * Checks how the core starts, signs accounts in and out, and hands their data to the parts that
 * keep it. Most tests begin with the first account signed in by SessionTest and read the result
 * back from the core, the player SDK, the permissions and the local database. Others let the
 * service fail or fall silent, to see that a start is retried and that a late platform doesn't
 * hold up the rest. The number of requests seen by the service shows what was really sent.
 */
#include "SessionTest.h"
#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "core/managers/MgrNetUser.h"
#include "core/models/DevSortRole.h"
#include "records/JxPermissionsManager.h"

#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

using SigningIn = SessionTest;

namespace {

class SigningInBeforeTheFacadeHasStarted : public SessionTest
{
protected:
    // Four faults use up all attempts of one start, so the start in the constructor fails while
    // the service answers from then on.
    SigningInBeforeTheFacadeHasStarted() : SessionTest(4) {}
};

} // namespace

TEST(DataCoreStart, TriesTheCloudFacadeFourTimes)
{
    testbed::Service service;
    InitializeCurl();
    const std::string discovery = "service/platform/global/address";
    // One more fault than a start has attempts: the first call uses four and fails, the second
    // meets the fifth and succeeds on its next attempt.
    service.addFault(discovery, {testbed::Fault::CutOff, 0, 5});
    EXPECT_FALSE(QvDataCore::Instance()->InitializePlayerSDK(0, 0));
    EXPECT_EQ(service.requests(discovery).size(), 4u);
    EXPECT_TRUE(QvDataCore::Instance()->InitializePlayerSDK(0, 0));
    UnInitializeCurl();
}

TEST(DataCoreStart, HandlesEventsWhileTheDiscoveryIsSilent)
{
    testbed::Service service;
    InitializeCurl();
    service.silence({"service/platform/global/address"});
    // The timer fires just when the start lets events run. A start that blocked the thread would
    // keep the service silent and run into its own timeout.
    QTimer::singleShot(100, [&] { service.silence({}); });
    QElapsedTimer elapsed;
    elapsed.start();
    EXPECT_TRUE(QvDataCore::Instance()->InitializePlayerSDK(0, 0));
    EXPECT_LT(elapsed.elapsed(), 10000);
    UnInitializeCurl();
}

TEST_F(SigningInBeforeTheFacadeHasStarted, IsMadeUpForOnceItHas)
{
    iot::bms::GetStarCameraListResp cameras;
    // The sign-in went ahead without the facade, so the first request fails. Nothing here signs in
    // again; waiting has to be enough.
    EXPECT_NE(CRestApiInterface::Instance()->GetStarCameraList(cameras), 0);
    EXPECT_TRUE(waitFor([&] { return CRestApiInterface::Instance()->GetStarCameraList(cameras) == 0; }));
}

TEST_F(SigningIn, ReachesEveryPlaceThatKeepsTheAccount)
{
    // The core knows the user by phone number, the player SDK by the id 501.
    EXPECT_EQ(data->getUserId(), firstUser);
    EXPECT_EQ(data->GetAccountName(), "林悦");
    EXPECT_EQ(data->GetManagerOrgId(), "100");
    EXPECT_EQ(JxPermissionsManager::Instance()->rootBranchId.get(), "100");
    EXPECT_EQ(data->GetManagerOrgName(), "Wren & Willow 柳雀生活");
    EXPECT_EQ(data->GetCurrentStoreId(), "100");
    EXPECT_EQ(data->GetCurrentLatitude(false), "31.2286");
    EXPECT_STREQ(qv::GetCurUserId(), "501");
    EXPECT_EQ(QString::fromStdString(qv::GetDecryptedToken()), JxHttpData::Instance()->m_orgToken.get());
    EXPECT_EQ(qv::GetTokenByKey(data->GetVirtualProductKey().toUtf8()), data->GetVirtualToken());

    StruUserInfo row;
    // The account is also read back from the local database, with the code stored as the password.
    ASSERT_TRUE(Pennock::Instance()->QueryUserInfo(row));
    EXPECT_EQ(textOf(row.user_name), firstUser);
    EXPECT_STREQ(row.pass_word, "246810");
}

TEST_F(SigningIn, AsAnotherUserLeavesNothingOfTheFirst)
{
    ASSERT_EQ(BmsNetClient::fetchAllAvailablePrivs(), 0);
    // From here each line leaves something of the first user behind: a branch list, a total,
    // checked and watched cameras, an expired trial view, a sort role, labels. Each is looked for
    // again after the second sign-in.
    data->RequestBmsStoreList("111", nullptr, true);
    data->UpdateShowDevTotal(7);
    data->SetCheckedDeviceIds({"WW24011101"});
    core->AddLiveDeviceList("WW24011101");
    core->tryViewExpired = true;
    data->SetDevSortRole(DEV_SORT_LABEL);
    store("100")->setLabelList({5});
    const QString virtualToken = data->GetVirtualToken();
    ASSERT_EQ(data->GetCount(), 2);

    QStringList order;
    // The lambdas note the order in which the signals arrive. The trees and the polling page are
    // reset before the logout is announced, and the last one reads the organisation id while it is
    // still "100"; it is empty once RequestLogout returns.
    QObject::connect(data, &QvDataCore::signalResetModel, [&](void *model) { order << (model ? "?" : "trees"); });
    QObject::connect(data, &QvDataCore::signalResetPollModel, [&] { order << "polling"; });
    QObject::connect(core, &QvCore::signalLogout, [&] { order << "out of " + data->GetManagerOrgId(); });
    core->RequestLogout(true);
    EXPECT_EQ(order, (QStringList{"trees", "polling", "out of 100"}));
    EXPECT_EQ(requestCount("api/v1/users/sessions"), 1);
    EXPECT_FALSE(data->IsUserLogin());
    EXPECT_EQ(data->GetManagerOrgId(), "");
    EXPECT_TRUE(JxHttpData::Instance()->m_orgToken.isEmpty());

    // Requests that were still waiting for a worker.
    data->RequestBmsStoreList("111", nullptr, true);
    data->RequestSgDevList(true, "1", nullptr);
    // Still the one request from before the logout: without a signed-in user nothing may be sent.
    EXPECT_EQ(requestCount("api/v1/branches/111/children"), 1);
    EXPECT_EQ(requestCount("api/v1/star/cameras"), 0);

    // Created after the logout, so that it counts the second sign-in alone.
    QSignalSpy finished(data, &QvDataCore::signalLoginFinish);
    signIn(secondUser);
    EXPECT_EQ(finished.count(), 1);
    EXPECT_STREQ(qv::GetCurUserId(), "502");
    EXPECT_NE(data->GetVirtualToken(), virtualToken);
    EXPECT_EQ(qv::GetCurVirtualToken(), data->GetVirtualToken());
    EXPECT_EQ(data->GetCount(), 0);
    // The records of the first user's cameras and branches are gone from both registries.
    EXPECT_EQ(DeviceMgr::Instance()->GetCount() + StoreMgr::Instance()->GetCount(), 0);
    EXPECT_EQ(data->GetPollDeviceLimit(), 500);
    EXPECT_EQ(data->GetDevSortRole(), DEV_SORT_DEFAULT);
    EXPECT_TRUE(data->GetCheckedDeviceIds().isEmpty());
    EXPECT_EQ(JxPermissionsManager::Instance()->osdPrivilege, 0);
    EXPECT_FALSE(core->tryViewExpired);
    QStringList watched;
    EXPECT_EQ(core->GetLiveDeviceList(watched), 0);
}

TEST_F(SigningIn, IsNotFinishedByAResponseWithoutAStoreOrToken)
{
    // Begins signed out, so IsUserLogin() can't be true because of the constructor's sign-in.
    core->RequestLogout(false);
    QSignalSpy finished(data, &QvDataCore::signalLoginFinish);
    // A token without a store, a store without a token, and text that can't be parsed; each must
    // leave the user signed out and send no signal.
    for (const char *response : {R"({"code":0,"data":{"token":"t","storeVirUsrList":[]}})",
                                 R"({"code":0,"data":{"storeVirUsrList":[{}]}})", "not JSON"}) {
        const QJsonObject result = {{"username", QString(200, u'名')}, {"loginResp", response}};
        data->bmsUserLoginFinish(JsonObjectToString(result, QJsonDocument::Compact).toStdString());
        EXPECT_FALSE(data->IsUserLogin()) << response;
    }
    EXPECT_EQ(finished.count(), 0);
    StruUserInfo row;
    ASSERT_TRUE(Pennock::Instance()->QueryUserInfo(row));
    // The name is stored even though the sign-in isn't finished. Its 200 characters are cut to 35,
    // which is 105 bytes in UTF-8, with no torn character at the end.
    EXPECT_EQ(textOf(row.user_name), QString(35, u'名'));
}

TEST_F(SigningIn, AtTheOrganisationSendsACodeInBothFields)
{
    const auto lastBody = [&](const char *path) {
        // Takes the latest request for the path, so at least one must have been sent.
        return JsonObjectFromString(QString::fromStdString(service.requests(path).back().body));
    };
    MgrNetUser users;
    QSignalSpy attempts(data, &QvDataCore::signalLoginRespErr);

    users.slotBmsUserLogin(secondUser, "246810", false);
    // The first of the two requests carries an empty password; the code goes out with the second,
    // as password and as verification code.
    EXPECT_EQ(lastBody("ms/v1/users/sessions/pre")["pwd"].toString(), "");
    EXPECT_EQ(lastBody("api/v1/users/sessions")["pwd"], "246810");
    EXPECT_EQ(lastBody("api/v1/users/sessions")["verifyCode"], "246810");
    EXPECT_EQ(users.GetLoginBmsResp().data().user().id(), 502);
    EXPECT_STREQ(qv::GetCurUserId(), "502");
    EXPECT_EQ(JxHttpData::Instance()->m_phone.get(), secondUser);
    EXPECT_EQ(BmsNetClient::fetchAllAvailablePrivs(), 0);
    // The privileges are fetched again for the new user; 502 shows that they no longer belong to
    // the constructor's account.
    EXPECT_EQ(JxPermissionsManager::Instance()->userId, 502);

    users.slotBmsUserLogin(firstUser, "wrong", true);
    // A refused sign-in clears the response but leaves the player SDK with the user who was signed
    // in before.
    EXPECT_FALSE(users.GetLoginBmsResp().has_data());
    EXPECT_STREQ(qv::GetCurUserId(), "502");
    // The signal comes once for each attempt, the accepted and the refused one.
    EXPECT_EQ(attempts.count(), 2);

    users.slotUserLogin(firstUser, "246810");
    EXPECT_STREQ(qv::GetCurUserId(), "501");
}

TEST_F(SigningIn, AnnouncesTheFeaturesOfTheOrganisation)
{
    QSignalSpy name(core, &QvCore::signalchangeAppName), broadcast(core, &QvCore::signalHalveskPermission),
        alarms(core, &QvCore::signalShowAlarm);
    // What the organisation itself reports must still arrive while the platform is silent, so the
    // alarms and the flags are checked before the silence ends.
    service.silence({"fusion/"}); // the video platform
    onWorker([&] { core->RefreshFeatureFlags(); });
    EXPECT_EQ(alarms.value(0), QVariantList{true});
    EXPECT_TRUE(data->user.hasOfflineAlarms);
    EXPECT_TRUE(store("100")->cloudMass);
    EXPECT_EQ(name.count(), 0) << "the sign-in waits for the platform";
    service.silence({});

    onWorker([&] { core->RefreshFeatureFlags(); });
    // Counted over both runs, so the spies must exist before the first.
    EXPECT_TRUE(waitFor([&] { return broadcast.count() == 2; }));
    EXPECT_TRUE(name.contains(QVariantList{"Willow View"}));
}
