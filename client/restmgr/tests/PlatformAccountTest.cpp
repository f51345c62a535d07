/*
 * Checks the manager's account calls: broadcast access with its SMS codes, the client's name, and
 * applications and rights. The calls return 0 for success and put what they learn into output
 * arguments or the session, so the tests look at both. A fault is added to the service just before
 * the call it is meant to spoil.
 */
#include "WithPlatform.h"

using testbed::Fault;

using PlatformAccount = WithPlatform;

TEST_F(PlatformAccount, MayUseTheCloudBroadcastWithACode)
{
    bool isOpen = false;
    EXPECT_EQ(manager->checkBroadcast(phone, isOpen), 0);
    EXPECT_TRUE(isOpen);
    const QString token = session->m_broadcastToken;
    EXPECT_FALSE(token.isEmpty());
    bool hasResponse = true;
    // isOpen is still true from the first call and hasResponse was preset to true, so the check
    // below proves that a cut-off reply resets both.
    service.addFault("fusion/manage/third/checkBroadcast", {Fault::CutOff});
    EXPECT_NE(manager->checkBroadcast(phone, isOpen, &hasResponse), 0);
    EXPECT_FALSE(isOpen || hasResponse);
    service.addFault("fusion/manage/third/checkBroadcast", {Fault::Code, 7});
    EXPECT_EQ(manager->checkBroadcast(phone, isOpen, &hasResponse), 7);
    EXPECT_TRUE(hasResponse) << "so it is not asked for again and again";
    // Neither the lost reply nor code 7 replaces the token gained by the first call.
    EXPECT_EQ(QString(session->m_broadcastToken), token);

    EXPECT_EQ(manager->getBroadcastSmsCode(phone, &message), 0);
    for (const Fault::Kind fault : {Fault::CutOff, Fault::Empty}) {
        service.addFault("fusion/manage/third/getBroadcastSmsCode", {fault});
        EXPECT_NE(manager->getBroadcastSmsCode(phone, &message), 0);
    }
    EXPECT_EQ(manager->checkBroadcastSmsCode(phone, "246810"), 0);
    EXPECT_EQ(manager->checkBroadcastSmsCode(phone, "111111"), 8005);
}

// Requests wait in a nested event loop.
TEST_F(PlatformAccount, LeavesNoBroadcastTokenBehindWhenTheUserSignsOutMeanwhile)
{
    // Queued, so that clear() runs inside the wait of checkBroadcast; a direct call would empty
    // the session before the request began.
    QMetaObject::invokeMethod(
        session, [this] { session->clear(); }, Qt::QueuedConnection);
    bool isOpen = false;
    EXPECT_EQ(manager->checkBroadcast(phone, isOpen), -1);
    EXPECT_TRUE(session->m_broadcastToken.isEmpty());
}

TEST_F(PlatformAccount, MayNameTheClient)
{
    int checkResult = 0;
    QString enabled, latest;
    EXPECT_EQ(manager->fetchContentInfo(checkResult, enabled, latest), 0);
    EXPECT_EQ(checkResult, 200);
    EXPECT_EQ(latest, "Willow View");

    // The call takes no phone, so changing the session's is enough to ask about another user. It
    // still returns 0, with checkResult -1 telling that there is no name, and latest loses the
    // earlier one.
    session->m_phone = "13800000002"; // who has not done so
    EXPECT_EQ(manager->fetchContentInfo(checkResult, enabled, latest), 0);
    EXPECT_EQ(checkResult, -1);
    EXPECT_EQ(latest, "");
}

TEST_F(PlatformAccount, HasApplicationsAndRights)
{
    QJsonObject applications;
    EXPECT_EQ(manager->fetchBranchEntrance("111", applications), 0);
    EXPECT_EQ(applications["map"], true);
    EXPECT_EQ(manager->fetchAllAvailablePrivs(), 0);
    EXPECT_EQ(count("api/v1/users/getAllAvailablePrivs"), 1);
}
