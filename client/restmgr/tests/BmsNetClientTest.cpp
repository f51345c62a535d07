/*
 * Checks how BmsNetClient signs in, signs its requests, notices the end of a session and reports
 * broken answers. Tests sign in through the fixture, or leave that out on purpose, then plant a
 * fault for a path and ask for that path again. A planted fault is used up by the next request to
 * its path, so it has to stand right before the call that it is meant for. The member reply lives
 * as long as the test, and kickouts counts from before the test's body.
 */
#include "restmgr/BmsNetClient.h"

#include "WithService.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"

#include <Quenby/Quenby.h>

#include <QFile>
#include <QNetworkReply>
#include <QSignalSpy>

using testbed::Fault;

namespace {

constexpr int sessionEnded = 34102, wrongSignature = 401;

class BmsNetClientTest : public WithService
{
protected:
    // The answer goes into the member, so after a failure the previous answer can still be seen
    // there.
    int askForOrganisation() { return BmsNetClient::httpRequest(BmsNetClient::Get, "api/v1/orgs/config", {}, reply); }

    QSignalSpy kickouts{QvCore::Instance(), &QvCore::signalKickout};
    QJsonObject reply;
};

} // namespace

// The same code 34102 comes back three times, but the kickout is signalled once: not without a
// session, then for the session of this service, and not again when the login mode says that the
// session belongs elsewhere.
TEST_F(BmsNetClientTest, CarriesTheTokenOfTheSignInUntilTheServiceEndsTheSession)
{
    EXPECT_EQ(askForOrganisation(), sessionEnded) << "nobody has signed in";
    EXPECT_TRUE(service.requests("api/v1/orgs/config").back().headers.count("token"));
    EXPECT_EQ(kickouts.count(), 0) << "there was no session to end";

    ASSERT_EQ(signIn(), 0) << message.toStdString();
    EXPECT_EQ(JsBridgeInst()->loginData["data"].toObject()["token"].toString(), QString(session->m_orgToken));
    // The stored sign-in time must be the very timestamp that was sent, not a later reading of the
    // clock.
    const auto sent = service.requests("app/v1/user/login").at(0);
    EXPECT_NE(sent.body.find("timestamp=" + std::to_string(QvDataCore::Instance()->user.signInTime)),
              std::string::npos);

    EXPECT_EQ(askForOrganisation(), 0);
    EXPECT_TRUE(reply["data"].toObject().contains("dataKey"));
    EXPECT_EQ(kickouts.count(), 0);
    service.addFault("api/v1/orgs/config", {Fault::WrongToken});
    EXPECT_EQ(askForOrganisation(), sessionEnded);
    EXPECT_EQ(kickouts.count(), 1);

    session->m_loginMode = LOGIN_MODE_HALVESK;
    service.addFault("api/v1/orgs/config", {Fault::WrongToken});
    EXPECT_EQ(askForOrganisation(), sessionEnded);
    EXPECT_EQ(kickouts.count(), 1) << "the session is not one of this service";
}

// Requests wait in a nested event loop.
TEST_F(BmsNetClientTest, DoesNotEndASessionThatBeganWhileTheFormerOneWasAsked)
{
    ASSERT_EQ(signIn(), 0);
    service.addFault("api/v1/orgs/config", {Fault::WrongToken});
    // The queued call runs as soon as askForOrganisation() waits for its answer. The refusal
    // therefore belongs to the old token and arrives when a new session exists, which it must not
    // end.
    QMetaObject::invokeMethod(
        session, [this] { EXPECT_EQ(signIn(), 0); }, Qt::QueuedConnection);
    EXPECT_EQ(askForOrganisation(), sessionEnded);
    EXPECT_EQ(kickouts.count(), 0);
    EXPECT_EQ(askForOrganisation(), 0);
}

TEST_F(BmsNetClientTest, ReportsWhyNobodyCouldSignIn)
{
    ASSERT_EQ(signIn(), 0);
    // A failed sign-in also ends the earlier session: its token is gone although no new one came.
    EXPECT_EQ(signIn("135791"), 34019);
    EXPECT_FALSE(message.isEmpty());
    EXPECT_TRUE(session->m_orgToken.isEmpty()) << "the former session is over";

    service.addFault("app/v1/user/login", {Fault::NotJson});
    EXPECT_EQ(signIn(), 500);
    EXPECT_EQ(result["loginResp"].toString(), "{}");
}

TEST_F(BmsNetClientTest, SendsAndChecksVerificationCodes)
{
    EXPECT_EQ(BmsNetClient::getVerifycodes(phone, message), 0);
    EXPECT_EQ(BmsNetClient::getVerifycodes("13900000000", message), 34111);
    const QString reason = message;
    EXPECT_FALSE(reason.isEmpty());
    // A broken connection gives 400 and leaves the message of the earlier refusal, while an empty
    // answer gives 500. checkVerifycodes() below reports a broken connection as 500 instead.
    service.addFault("ms/v1/verifycodes", {Fault::CutOff});
    EXPECT_EQ(BmsNetClient::getVerifycodes(phone, message), 400);
    EXPECT_EQ(message, reason);
    service.addFault("ms/v1/verifycodes", {Fault::Code, 7});
    EXPECT_EQ(BmsNetClient::getVerifycodes(phone, message), 7) << "the service has answered";
    service.addFault("ms/v1/verifycodes", {Fault::Empty});
    EXPECT_EQ(BmsNetClient::getVerifycodes(phone, message), 500);

    EXPECT_EQ(BmsNetClient::checkVerifycodes(phone, "246810", message), 0);
    EXPECT_EQ(BmsNetClient::checkVerifycodes(phone, "135791", message), 34019);
    service.addFault("ms/v1/verifycodes/exists", {Fault::CutOff});
    EXPECT_EQ(BmsNetClient::checkVerifycodes(phone, "246810", message), 500);
}

TEST_F(BmsNetClientTest, SendsEveryMethodAsItSignsIt)
{
    ASSERT_EQ(signIn(), 0);
    // Separators, a space, a non-ASCII letter and a list of mixed types: if the signed text
    // differed from the sent one in any of them, the service would answer 401.
    const QVariantMap params = {{"name", "a b&c=柳"}, {"list", QVariantList{1, "2"}}};
    for (const int method :
         {BmsNetClient::Get, BmsNetClient::PostForm, BmsNetClient::PostJson, BmsNetClient::Put, BmsNetClient::Delete}) {
        SCOPED_TRACE(method);
        // Emptied in each round, so that a code found in it is from this method's own answer.
        reply = {};
        EXPECT_NE(BmsNetClient::httpRequest(method, "api/v1/users/sessions", params, reply), wrongSignature)
            << reply["msg"].toString().toStdString();
        EXPECT_TRUE(reply.contains("code"));
    }
}

TEST_F(BmsNetClientTest, SendsNothingToAServiceThatItDoesNotTrust)
{
    // Without this file the handshake fails before the request is written, so the service has
    // nothing on record.
    ASSERT_TRUE(QFile::remove(QString::fromStdString(deployment::extraCertificateFile())));
    EXPECT_EQ(askForOrganisation(), QNetworkReply::SslHandshakeFailedError);
    EXPECT_TRUE(service.requests("api/v1/orgs/config").empty());
}

TEST_F(BmsNetClientTest, LeavesTheOldAnswerWhenThereIsNoNewOne)
{
    ASSERT_EQ(signIn(), 0);
    ASSERT_EQ(askForOrganisation(), 0);
    const QJsonObject before = reply;
    // An answer that can't be read, or doesn't come in time, gives -1, whereas a connection that
    // breaks gives Qt's own error code.
    const std::pair<Fault, int> faults[] = {{{Fault::Empty}, -1},
                                            {{Fault::NotJson}, -1},
                                            {{Fault::CutOff}, QNetworkReply::RemoteHostClosedError},
                                            {{Fault::Slow, 60000}, -1}}; // the client doesn't wait for so long
    for (const auto &[fault, status] : faults) {
        SCOPED_TRACE(fault.kind);
        service.addFault("api/v1/orgs/config", fault);
        EXPECT_EQ(askForOrganisation(), status);
        EXPECT_EQ(reply, before);
    }
}
