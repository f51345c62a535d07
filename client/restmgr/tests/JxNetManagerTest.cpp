/*
 * Checks how JxNetManager renews the token of the session and those of devices, and when it
 * repeats a refused request. The fixture signs in and passes the token it got to loginByThird(),
 * so its tests start with a complete session. They plant refusal codes for one path, ask for it,
 * and count the requests to the paths that renew tokens. The session and the device records are
 * shared between threads, which is why several tests renew, ask or sign out at the same time.
 */
#include "restmgr/JxNetManager.h"

#include "WithService.h"
#include "cloudapi/transport/tests/WrittenLog.h"
#include "core/QvCore.h"
#include "records/DeviceMgr.h"

#include <QSignalSpy>
#include <QTimer>

#include <thread>

using testbed::Fault;

namespace {

const QString device = "WW24011107"; // of the second family
const char regions[] = "fusion/appManage/getCameraCurrentRegions";
const char refresh[] = "user/login/refreshToken", login[] = "user/login/loginByThird";
const char deviceToken[] = "api/v1/cameras/refreshJxDeviceJwToken";

class JxNetManagerTest : public WithService
{
protected:
    JxNetManagerTest()
    {
        // The order matters: loginByThird() needs the token that signIn() stores.
        EXPECT_EQ(signIn(), 0);
        EXPECT_EQ(manager->loginByThird(phone, session->m_orgToken), 0);
    }

    // Returns whether an answer came, not whether the service agreed: a refusal with code 1009
    // still gives 0, with the code in reply. That is emptied first, so that no old code is
    // mistaken for a new one.
    int ask(QJsonObject &reply)
    {
        reply = {};
        return manager->httpRequest(JxNetManager::PostJson, regions, {{"macIds", device}}, device, &reply, true);
    }

    int count(const char *path) const { return static_cast<int>(service.requests(path).size()); }

    // Signs out at the moment when the refresh request has arrived but its slowed answer hasn't.
    // The timer fires in the event loop in which the request waits, so this has to be called
    // before ask(), on the same thread.
    void signOutWhileTheTokenIsRenewed()
    {
        service.addFault(refresh, {Fault::Slow, 300});
        QObject::connect(&watch, &QTimer::timeout, [this] {
            if (count(refresh) > 0) {
                watch.stop();
                session->clear();
            }
        });
        watch.start(1);
    }

    JxNetManager *manager = JxNetManager::Instance();
    QJsonObject reply;

private:
    QTimer watch;
};

} // namespace

TEST_F(JxNetManagerTest, RenewsWhatHasRunOutAndAsksOnceMore)
{
    const struct
    {
        int code;
        // The paths asked to put the refusal right. For 5100006 that is the regions path itself,
        // so it is asked three times in all: the refused request, the renewal and the repeat. For
        // the other codes it is asked twice.
        std::vector<const char *> renewals;
    } cases[] = {{1009, {refresh}},
                 {1011, {login}},
                 {1014, {login}},
                 {5100006, {regions}},
                 {5200003, {refresh, deviceToken}},
                 {5200004, {refresh, deviceToken}}};
    for (const auto &c : cases) {
        SCOPED_TRACE(c.code);
        std::map<std::string, int> expected, before;
        // The counts grow from case to case and already include the fixture's login, so each case
        // starts from the present ones.
        for (const char *path : {regions, refresh, login, deviceToken})
            expected[path] = before[path] = count(path);
        expected[regions] += 2;
        for (const char *path : c.renewals)
            ++expected[path];

        service.addFault(regions, {Fault::Code, c.code});
        EXPECT_EQ(ask(reply), 0);
        EXPECT_EQ(reply["code"].toInt(-1), 0);
        for (const auto &[path, times] : expected)
            EXPECT_EQ(count(path.c_str()), times) << path;
    }
    // The repeated request must carry the tokens as they are after the renewal, not copies read
    // before it.
    EXPECT_EQ(service.requests(regions).back().header("AuthorizationToken"),
              QString(session->m_authorizationToken).toStdString());
    EXPECT_EQ(service.requests(regions).back().header("AuthorizationJwtoken"),
              QString(DeviceMgr::Instance()->GetDevice(device)->jwtoken).toStdString());
}

TEST_F(JxNetManagerTest, SignsInAgainWhenTheTokenCannotBeRenewedAnyMore)
{
    const int logins = count(login);
    // A chain of two refusals: the request fails, the refresh is refused with 1011, and a new
    // login gives the token with which the request succeeds.
    service.addFault(regions, {Fault::WrongToken});
    service.addFault(refresh, {Fault::Code, 1011});
    EXPECT_EQ(ask(reply), 0);
    EXPECT_EQ(reply["code"].toInt(-1), 0);
    EXPECT_EQ(count(login), logins + 1);
}

TEST_F(JxNetManagerTest, KeepsTokensOutOfTheLog)
{
    // Begins before the sign-in, so that the tokens in the login answers are covered too.
    const WrittenLog log;
    ASSERT_EQ(signIn(), 0);
    ASSERT_EQ(manager->loginByThird(phone, session->m_orgToken), 0);
    QString token;
    ASSERT_EQ(manager->refreshDeviceJwToken(device, token), 0);
    ASSERT_EQ(ask(reply), 0);
    // Proves that requests are logged at all; otherwise the missing tokens would mean nothing.
    EXPECT_NE(log.text().find(regions), std::string::npos);
    for (const QString &secret : {token, QString(session->m_orgToken), QString(session->m_authorizationToken)})
        EXPECT_EQ(log.text().find(secret.toStdString()), std::string::npos);
}

TEST_F(JxNetManagerTest, GivesUpWhenTheServiceRepeatsItself)
{
    // The third number repeats the fault, here far more often than the manager may ask. It must
    // stop after one repeat and hand 1009 to the caller.
    for (const char *path : {regions, refresh, login})
        service.addFault(path, {Fault::Code, 1009, 100});
    EXPECT_EQ(ask(reply), 0);
    EXPECT_EQ(reply["code"], 1009);
    EXPECT_EQ(count(regions), 2);
    EXPECT_LE(count(refresh), 2);
}

TEST_F(JxNetManagerTest, ServesManyThreadsWhileSomeRenewTheTokens)
{
    std::vector<std::thread> threads;
    for (int i = 0; i < 16; ++i) {
        threads.emplace_back([this, i] {
            QString text;
            QJsonObject answer;
            for (int round = 0; round < 3; ++round) {
                // Threads 0, 4, 8 and 12 renew both tokens, while the other twelve ask. A token
                // may be replaced while a request is under way, and the caller must not notice.
                if (i % 4 == 0) {
                    EXPECT_EQ(manager->refreshToken(&text), 0);
                    EXPECT_EQ(manager->refreshDeviceJwToken(device, text), 0);
                } else {
                    EXPECT_EQ(ask(answer), 0);
                    EXPECT_EQ(answer["code"].toInt(-1), 0);
                }
            }
        });
    }
    for (std::thread &thread : threads)
        thread.join();
}

TEST_F(JxNetManagerTest, LogsInOnceForAllRequestsThatNeedIt)
{
    const int logins = count(login);
    session->m_authorizationToken = QString();
    // Enough refusals for the first request of each thread. The slow login gives the others time
    // to need one as well, and they have to share its result instead of logging in again.
    service.addFault(regions, {Fault::Code, 1014, 8});
    service.addFault(login, {Fault::Slow, 500});
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) {
        threads.emplace_back([this] {
            QJsonObject answer;
            EXPECT_EQ(ask(answer), 0);
            EXPECT_EQ(answer["code"].toInt(-1), 0);
        });
    }
    for (std::thread &thread : threads)
        thread.join();
    EXPECT_EQ(count(login), logins + 1);
}

TEST_F(JxNetManagerTest, AsksANewDeviceAtItsOwnServiceWithItsToken)
{
    const char path[] = "dcs/device/anything";
    const auto record = DeviceMgr::Instance()->GetDevice(device);
    // Without an address and a token the record looks like that of a new device, so both must be
    // fetched before the request can go out.
    record->dcsUrl = QString();
    record->jwtoken = QString();
    manager->httpRequest(JxNetManager::Get, path, {{"macId", device}}, device, &reply, true);
    EXPECT_EQ(QString(record->dcsUrl).toStdString(), service.url());
    ASSERT_EQ(count(path), 1);
    EXPECT_NE(QString(record->jwtoken), "");
    EXPECT_EQ(service.requests(path)[0].header("AuthorizationJwtoken"), QString(record->jwtoken).toStdString());
    EXPECT_EQ(count(refresh), 0) << "the session's token has not ended";
}

TEST_F(JxNetManagerTest, KeepsItsTokensWhenTheServiceGivesNoNewOnes)
{
    const QString token = session->m_authorizationToken;
    QString deviceTokenText;
    // Fetches a device token first, so that there is one to lose.
    ASSERT_EQ(manager->refreshDeviceJwToken(device, deviceTokenText), 0);
    for (const Fault::Kind fault : {Fault::Empty, Fault::NotJson, Fault::CutOff}) {
        SCOPED_TRACE(fault);
        // All three ways to a token fail in each round, and afterwards both old tokens must still
        // be in place.
        for (const char *path : {refresh, login, deviceToken})
            service.addFault(path, {fault});
        QString ignored;
        EXPECT_NE(manager->refreshToken(&ignored), 0);
        EXPECT_NE(manager->loginByThird(phone, session->m_orgToken), 0);
        EXPECT_NE(manager->refreshDeviceJwToken(device, ignored), 0);
    }
    EXPECT_EQ(QString(session->m_authorizationToken), token);
    EXPECT_EQ(QString(DeviceMgr::Instance()->GetDevice(device)->jwtoken), deviceTokenText);

    QSignalSpy kickouts(QvCore::Instance(), &QvCore::signalKickout);
    // This code is returned like others but also signals a kickout.
    service.addFault(login, {Fault::Code, 1040});
    EXPECT_EQ(manager->loginByThird(phone, session->m_orgToken), 1040);
    EXPECT_EQ(kickouts.count(), 1);
}

TEST_F(JxNetManagerTest, ReadsAPlainAnswer)
{
    const QString url = QString::fromStdString(service.url());
    QString text;
    // The first argument 0 fetches and 1 posts the given text. The header is passed as one text
    // with a colon.
    EXPECT_EQ(JxNetManager::curlRequest(0, url + "/files/3", {"token:abc"}, "", &text), 0);
    EXPECT_EQ(text, "xxx");
    EXPECT_EQ(service.requests("files/3")[0].header("token"), "abc");
    service.addFault("files/4", {Fault::CutOff});
    // A failed request leaves the text of the former one.
    EXPECT_NE(JxNetManager::curlRequest(0, url + "/files/4", {}, "", &text), 0);
    EXPECT_EQ(text, "xxx");
    JxNetManager::curlRequest(1, url + "/files/5", {}, "a=1", &text);
    EXPECT_EQ(service.requests("files/5")[0].body, "a=1");
}

// Requests wait in a nested event loop.
TEST_F(JxNetManagerTest, LeavesNoTokenBehindWhenTheUserSignsOutMeanwhile)
{
    // Runs while refreshToken() waits, so the new token arrives after the sign-out and has to be
    // dropped.
    QMetaObject::invokeMethod(
        session, [this] { session->clear(); }, Qt::QueuedConnection);
    QString ignored;
    manager->refreshToken(&ignored);
    EXPECT_TRUE(session->m_authorizationToken.isEmpty());
}

TEST_F(JxNetManagerTest, AsksNothingMoreForAUserWhoSignsOutWhileTheTokenIsRenewed)
{
    service.addFault(regions, {Fault::Code, 1009});
    signOutWhileTheTokenIsRenewed();
    // The refresh may well succeed, but its user has gone: the refused request must not be
    // repeated, so the service sees it once.
    EXPECT_EQ(ask(reply), -1);
    EXPECT_EQ(count(regions), 1);
}

TEST_F(JxNetManagerTest, RenewsNoDeviceTokenForAUserWhoSignsOutMeanwhile)
{
    // This code needs two renewals, first the session's token and then the device's. The sign-out
    // falls into the first, so the second must not begin.
    service.addFault(regions, {Fault::Code, 5200003});
    signOutWhileTheTokenIsRenewed();
    EXPECT_EQ(ask(reply), -1);
    EXPECT_EQ(count(deviceToken), 0);
}

TEST(RequestTexts, EscapeValuesOnlyWhereAsked)
{
    // The map sorts by key, so a comes first. When escaped, the space becomes %20 and not a plus
    // sign, the letter becomes its three UTF-8 bytes, and the tilde stays.
    const QVariantMap params = {{"b", "a b&柳~"}, {"a", 1}};
    EXPECT_EQ(JxNetManager::buildQueryText(params), "a=1&b=a b&柳~");
    EXPECT_EQ(JxNetManager::buildEscapedQuery(params), "a=1&b=a%20b%26%E6%9F%B3~");
}
