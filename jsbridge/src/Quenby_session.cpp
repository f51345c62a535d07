// The functions that concern the session and the client's environment.

#include <Quenby/Quenby.h>

#include "PageCall.h"

#include <Brannock/QvCityConfig.h>

#include <QDateTime>
#include <QJsonDocument>

namespace {

// Limits the gap between two calls of one burst, not the length of the burst.
constexpr qint64 reLoginPauseSeconds = 10;

// The page gets compact JSON as a string, which it has to parse itself.
jsValue jsonResult(JsExecStateInfo *call, const QJsonObject &object)
{
    return engine.jsString(call, QJsonDocument(object).toJson(QJsonDocument::Compact).constData());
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
    // Emitted directly and not through emitLater, so that a directly connected slot can update
    // clientInfoData before the next line reads it.
    emit bridgeOf(bridge).signalGetClientInfoData(request);
    return jsonResult(call, bridgeOf(bridge).clientInfoData);
}

// A page with an expired token calls this after each of its requests; only the first call of such a burst counts.
jsValue Quenby::QtBridge_ReLogin(JsExecStateInfo *call, void *bridge)
{
    // This return leaves reLoginTime as it was, so the call does not use up the login of a later
    // one.
    if (bridgeOf(bridge).reopenOutdatedPage(engine.jsGetWebView(call)))
        return 0;
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    // A call that is ignored moves the time too, so a burst lasts until ten seconds pass without a
    // call. After a quiet spell, calls at 100, 108 and 116 s emit once, at 100.
    const qint64 pause = now - std::exchange(bridgeOf(bridge).reLoginTime, now);
    // A negative pause does not tell how long ago the last call was, so it counts as the start of
    // a burst.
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
