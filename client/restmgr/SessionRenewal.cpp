#include "restmgr/SessionRenewal.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/services/BmsUserApi.h"
#include "cloudapi/text/Crypto.h"
#include "cloudapi/text/CurrentTime.h"
#include "core/QvCore.h"
#include "records/JsonValues.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/Credentials.h"

#include <Brannock/H5Url.h>
#include <Brannock/QvHostConfig.h>
#include <Quenby/Quenby.h>
#include <Tervain/Logger.h>

#include <QCoreApplication>

#include <utility>

using namespace std::chrono;

namespace {

// How long before its end a session is renewed, with `left` until then.
qint64 reserveOf(qint64 left)
{
    // Time to get over an outage. No more, because not all open web pages get the new token.
    constexpr qint64 ofShortSession = milliseconds(3h).count();
    // Over a longer session the computer may sleep for a night or a weekend, and the pages still have days.
    constexpr qint64 longSession = milliseconds(48h).count();
    return left > longSession ? left / 2 : std::min(left / 2, ofShortSession);
}

// With the keys of the sign-in.
struct UserClient : iot::BmsUserApi
{
    explicit UserClient(const std::string &token)
        : BmsUserApi(GetBmsAccessKey().toStdString(), GetBmsSignKey().toStdString(),
                     qv::GetHostUrl(qv::HOST_ORGANISATION))
    {
        UpdateToken(token);
    }
};

} // namespace

struct SessionRenewal::Session
{
    int status;
    std::string token;
    qint64 end; // in milliseconds since 1970, like all times of these services; 0 when it is not known
};

SessionRenewal::Session SessionRenewal::describeSession(const std::string &token)
{
    iot::bms::LoginBmsResp response;
    const int status = UserClient(token).LoginBmsByToken({}, response);
    return {status, response.data().user().token(), response.data().user().tokenexpiretime()};
}

SessionRenewal::Session SessionRenewal::renewSession(const std::string &token)
{
    iot::bms::UpdateBmsTokenResp response;
    const int status = UserClient(token).UpdateBmsToken(response);
    return {status, response.data().token(), response.data().expiretime()};
}

void SessionRenewal::start()
{
    // The response to the sign-in does not say when the session ends.
    const RequestGuard guard;
    runAfter(0s, guard, [=] {
        m_sessionEnd = 0;
        send(describeSession, guard);
    });
}

void SessionRenewal::handleRefusal(const QString &token)
{
    whenTokenIsKnown([token] {
        // A request that a pool only starts after the sign-out has no token, and there is no session left to end.
        if (!token.isEmpty() && token == JxHttpData::Instance()->m_orgToken.get())
            emit QvCore::Instance()->signalKickout();
    });
}

void SessionRenewal::whenTokenIsKnown(std::function<void()> task)
{
    const auto unlessOver = [guard = RequestGuard(), task = std::move(task)] {
        if (guard.isWanted())
            task();
    };
    QMetaObject::invokeMethod(qApp, [=] {
        if (m_underWay && m_underWay->isWanted())
            m_waiting.push_back(unlessOver);
        else
            unlessOver();
    });
}

bool SessionRenewal::isSessionOver() const
{
    return m_sessionEnd != 0 && m_sessionEnd <= qv::GetCurrentTimeMs();
}

void SessionRenewal::send(Request request, const RequestGuard &guard)
{
    m_underWay = guard;
    runInBackground([=, token = JxHttpData::Instance()->m_orgToken.get().toStdString()] {
        const Session session = request(token);
        runAfter(0s, guard, [=] { finish(request, session, guard); });
    });
}

void SessionRenewal::finish(Request request, const Session &session, const RequestGuard &guard)
{
    m_underWay.reset();
    if (session.status == 0) {
        m_sessionEnd = session.end;
        replaceToken(session.token, guard);
        const qint64 left = session.end - qv::GetCurrentTimeMs();
        if (left > 0)
            renewAt(session.end - reserveOf(left), guard);
    } else if (!isResponse(session.status)) {
        runAfter(1min, guard, [=] { send(request, guard); });
    }
    for (const auto &task : std::exchange(m_waiting, {})) // last: a task may open a dialog
        task();
}

// Looks at the clock every minute, since timers stand still while the computer sleeps.
void SessionRenewal::renewAt(qint64 time, const RequestGuard &guard)
{
    const milliseconds left(time - qv::GetCurrentTimeMs());
    if (left <= 0ms)
        send(renewSession, guard);
    else
        runAfter(std::min<seconds>(ceil<seconds>(left), 1min), guard, [=] { renewAt(time, guard); });
}

// Everywhere the sign-in has stored the former one.
void SessionRenewal::replaceToken(const std::string &token, const RequestGuard &guard)
{
    JxHttpData *const session = JxHttpData::Instance();
    const QString text = QString::fromStdString(token);
    if (text.isEmpty() || text == session->m_orgToken.get() || !session->keepToken(session->m_orgToken, text, guard))
        return;

    CRestApiInterface *const cloud = CRestApiInterface::Instance();
    cloud->UpdateToken(token);
    qv::SetCurToken(qv::EncryptWithBuiltinKey(token).c_str());
    qv::QvSetBmsUserInfos(token, cloud->GetUserName(), qv::GetDecryptedProductKey());

    Quenby *const bridge = JsBridgeInst();
    QJsonObject data = GetJsonObject(bridge->loginData, "data");
    data["token"] = text;
    bridge->loginData["data"] = data;
    bridge->loginResp = JsonObjectToString(bridge->loginData, QJsonDocument::Compact);
    Log::info("SessionRenewal::replaceToken", "the session has a new token");
    emit tokenReplaced();
}
