// The functions that concern the session and the client's environment.

#include <Quenby/Quenby.h>

#include "PageCall.h"

#include <Brannock/QvCityConfig.h>

#include <QDateTime>
#include <QJsonDocument>
#include <QUrlQuery>
#include <QWidget>

namespace {

constexpr qint64 reLoginPauseSeconds = 10;

jsValue jsonResult(JsExecStateInfo *call, const QJsonObject &object)
{
    return engine.jsString(call, QJsonDocument(object).toJson(QJsonDocument::Compact).constData());
}

// The page's URL with the session's present token. Empty when the page already has that one, or none.
QByteArray urlWithNewToken(wkeWebView view, const Quenby &bridge)
{
    const QString name = "bmsToken", token = bridge.loginData["data"].toObject()["token"].toString();
    QUrl url(engine.wkeGetURL(view));
    QUrlQuery query(url);
    const QString former = query.queryItemValue(name, QUrl::FullyDecoded);
    if (token.isEmpty() || former.isEmpty() || former == token)
        return {};
    query.removeQueryItem(name);
    query.addQueryItem(name, QUrl::toPercentEncoding(token));
    url.setQuery(query);
    return url.toEncoded();
}

} // namespace

jsValue Quenby::QtBridge_LoginResultCallBack(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalBmsLoginSuccess, textArgument(call).toStdString());
}

jsValue Quenby::QtBridge_LoginDataCallBack(JsExecStateInfo *call, void *bridge)
{
    return jsonResult(call, bridgeOf(bridge).loginData);
}

jsValue Quenby::QtBridge_GetClientInfoData(JsExecStateInfo *call, void *bridge)
{
    QJsonObject request = objectArgument(call);
    emit bridgeOf(bridge).signalGetClientInfoData(request);
    return jsonResult(call, bridgeOf(bridge).clientInfoData);
}

// A page with an expired token calls this after each of its requests; only the first call of such a burst counts.
jsValue Quenby::QtBridge_ReLogin(JsExecStateInfo *call, void *bridge)
{
    // The session may have been renewed since the page was opened. Then only the page has to begin anew.
    const wkeWebView view = engine.jsGetWebView(call);
    if (!urlWithNewToken(view, bridgeOf(bridge)).isEmpty()) {
        const auto reopen = [view, bridge] {
            if (const QByteArray url = urlWithNewToken(view, bridgeOf(bridge)); !url.isEmpty())
                engine.wkeLoadURL(view, url.constData());
        };
        QMetaObject::invokeMethod(engine.wkeGetWindowHandle(view), reopen, Qt::QueuedConnection);
        return 0;
    }
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    const qint64 pause = now - std::exchange(bridgeOf(bridge).reLoginTime, now);
    const bool wasClockSetBack = pause < 0;
    return pause >= reLoginPauseSeconds || wasClockSetBack ? emitLater(bridge, &Quenby::signalReLogin) : 0;
}

jsValue Quenby::QtBridge_GetTimezone(JsExecStateInfo *call, void *)
{
    return engine.jsString(call, CurAddDeviceCityValue());
}

jsValue Quenby::QtBridge_IsConnectToInternet(JsExecStateInfo *, void *bridge)
{
    return engine.jsInt(bridgeOf(bridge).isInternetReachable() ? 1 : 0);
}

jsValue Quenby::QtBridge_ShowNetworkNotConnectTip(JsExecStateInfo *, void *bridge)
{
    return emitLater(bridge, &Quenby::signalShowNetworkNotConnectTip);
}
