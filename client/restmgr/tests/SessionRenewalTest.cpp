#include "restmgr/SessionRenewal.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "core/managers/MgrNetStore.h"
#include "core/tests/SessionTest.h"
#include "player/DeviceCommands.h"

#include <Brannock/H5Url.h>
#include <Quenby/Quenby.h>

namespace {

constexpr int sessionEnded = 34102;
const std::string sessions = "api/v1/users/sessions", someRequest = "api/v1/orgs/config";

// Signed in for four seconds. The service has said so, and gets the request for a new token after half of the time.
class Renewal : public SessionTest
{
protected:
    Renewal()
    {
        service.setSessionLength(4);
        signIn(firstUser);
        SessionRenewal::Instance()->start();
        EXPECT_TRUE(waitFor([&] { return requestCount(sessions) == 1; }));
    }

    bool begins()
    {
        return waitFor([&] { return requestCount(sessions) == 2; });
    }

    static int ask()
    {
        QJsonObject reply;
        return BmsNetClient::httpRequest(BmsNetClient::Get, QString::fromStdString(someRequest), {}, reply);
    }

    JxHttpData *const session = JxHttpData::Instance();
    QSignalSpy renewals{SessionRenewal::Instance(), &SessionRenewal::tokenReplaced};
    QSignalSpy kickouts{core, &QvCore::signalKickout};
};

} // namespace

TEST_F(Renewal, ReachesEveryPlaceThatKeepsTheToken)
{
    const QString former = session->m_orgToken;
    ASSERT_TRUE(waitFor([&] { return renewals.count() == 1; }));
    const QString token = session->m_orgToken;
    EXPECT_NE(token, former);
    EXPECT_EQ(QString::fromStdString(qv::GetDecryptedToken()), token);
    EXPECT_EQ(QString::fromStdString(CRestApiInterface::Instance()->GetUserToken()), token);
    EXPECT_EQ(JsBridgeInst()->loginData["data"].toObject()["token"].toString(), token);
    EXPECT_EQ(JsonObjectFromString(JsBridgeInst()->loginResp), JsBridgeInst()->loginData);
    const std::string url = qv::GetH5Url(qv::H5URL_SYSTEM_MANAGE, false);
    EXPECT_NE(url.find("bmsToken=" + token.toStdString()), std::string::npos) << url;
    EXPECT_NE(url.find("bmsUsername=user-501"), std::string::npos) << url;

    iot::bms::GetStarCameraListResp cameras;
    EXPECT_EQ(CRestApiInterface::Instance()->GetStarCameraList(cameras), 0);
    EXPECT_EQ(ask(), 0);
}

// Online states and the message link use the token of the organisation's virtual user.
TEST_F(Renewal, IncludesTheVirtualUser)
{
    using testbed::RelayFrame;
    const QString camera = "WW24011101";
    const std::string messageStream;
    testbed::Relay &relay = service.relay();
    onWorker([&] { data->RequestBmsStoreList("111", nullptr, true); });
    ASSERT_TRUE(waitFor([&] { return renewals.count() == 3; })); // the tokens of the sign-in have ended
    const std::string virtualUser = data->GetVirtualUserName().toStdString();
    EXPECT_TRUE(waitFor([&] { return service.isSignedIn(virtualUser, data->user.virtualToken.get().toStdString()); }));

    device(camera)->onlineStatus = 0;
    data->GetMgrNetStore()->StartOnlineStateQuery({camera}, [] {});
    EXPECT_TRUE(waitFor([&] { return device(camera)->isOnline(); }));

    static std::atomic<bool> isHeard{false};
    qv::AddDeviceActionListener([](const char *, int, void *) { isHeard = true; }, nullptr);
    const std::size_t connects = relay.frames(messageStream, RelayFrame::Connect).size();
    relay.addFault(messageStream, {testbed::StreamFault::Cut});
    ASSERT_GT(relay.waitForFrames(messageStream, RelayFrame::Connect, -1, connects + 1).size(), connects);
    EXPECT_TRUE(waitFor([&] {
        relay.sendDeviceMessage(camera.toStdString(), R"({"action":"offline","deviceid":"WW24011101"})");
        return isHeard.load();
    }));
}

TEST_F(Renewal, DoesNotLetARequestWithTheFormerTokenEndTheSession)
{
    service.setSessionLength(1000); // after the renewal, so that no second one follows
    service.addFault(sessions, {Fault::Slow, 1000});
    ASSERT_TRUE(begins());
    service.addFault(someRequest, {Fault::WrongToken});
    EXPECT_EQ(ask(), sessionEnded);
    EXPECT_EQ(renewals.count(), 0) << "this response is to arrive before the new token";
    service.addFault(someRequest, {Fault::Slow, 2000});
    EXPECT_EQ(ask(), sessionEnded);
    EXPECT_EQ(renewals.count(), 1);
    EXPECT_EQ(kickouts.count(), 0);

    EXPECT_EQ(ask(), 0);
    service.addFault(someRequest, {Fault::WrongToken});
    EXPECT_EQ(ask(), sessionEnded);
    EXPECT_EQ(kickouts.count(), 1);
}

TEST_F(Renewal, LeavesTheSessionAsItIsWhenTheServiceRefuses)
{
    service.addFault(sessions, {Fault::Code, 34029});
    ASSERT_TRUE(begins());
    EXPECT_EQ(ask(), 0);
    EXPECT_TRUE(waitFor([] { return ask() == sessionEnded; }));
    EXPECT_EQ(kickouts.count(), 1);
    EXPECT_EQ(requestCount(sessions), 2);
}

TEST_F(Renewal, ChangesNothingAfterASignOut)
{
    service.addFault(sessions, {Fault::Slow, 1000});
    ASSERT_TRUE(begins());
    core->RequestLogout(false);
    signIn(secondUser);
    const QString token = session->m_orgToken;
    QThreadPool::globalInstance()->waitForDone(); // the response has arrived
    QCoreApplication::processEvents();
    EXPECT_EQ(renewals.count(), 0);
    EXPECT_EQ(session->m_orgToken.get(), token);
    EXPECT_EQ(QString::fromStdString(CRestApiInterface::Instance()->GetUserToken()), token);
}
