// The functions that open, close or change a window of the client.

#include <Quenby/Quenby.h>

#include "PageCall.h"

#include <QJsonDocument>

namespace {

// Pages pass some strings through JSON.stringify.
QString withoutQuotes(const QString &text)
{
    // Cuts the first and the last character without looking at them, so the text must really be
    // quoted. Escapes inside are not decoded: "a\nb" keeps its backslash and its n.
    return text.size() < 2 ? QString() : text.mid(1, text.size() - 2);
}

} // namespace

jsValue Quenby::QtBridge_LoadFinish(JsExecStateInfo *call, void *bridge)
{
    // The web view tells the receiver which of the open pages has called.
    return emitLater(bridge, &Quenby::signalLoadFinish, engine.jsGetWebView(call));
}

jsValue Quenby::QtBridge_CloseDialog(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalCloseWidget, engine.jsGetWebView(call));
}

jsValue Quenby::QtBridge_ShowFullScreen(JsExecStateInfo *, void *bridge)
{
    return emitLater(bridge, &Quenby::signalShowFullScreen);
}

jsValue Quenby::QtBridge_FullScreen(JsExecStateInfo *, void *bridge)
{
    // Emits the same signal as QtBridge_ShowFullScreen, so a change to one name has to be made for
    // the other too.
    return emitLater(bridge, &Quenby::signalShowFullScreen);
}

jsValue Quenby::QtBridge_ShowNormal(JsExecStateInfo *, void *bridge)
{
    return emitLater(bridge, &Quenby::signalShowNormal);
}

jsValue Quenby::QtBridge_FocusMainWnd(JsExecStateInfo *, void *bridge)
{
    return emitLater(bridge, &Quenby::signalFocusMainWnd);
}

jsValue Quenby::QtBridge_OpenPage(JsExecStateInfo *call, void *bridge)
{
    // Parsed here to tell a text that is no JSON object from an object without a url: the first
    // emits nothing, the second emits an empty address.
    const QJsonDocument request = QJsonDocument::fromJson(textArgument(call).toUtf8());
    return request.isObject() ? emitLater(bridge, &Quenby::signalOpenURL, request["url"].toString()) : 0;
}

jsValue Quenby::QtBridge_OpenWebWidget(JsExecStateInfo *call, void *bridge)
{
    const QJsonObject request = objectArgument(call);
    // Missing members do not stop the signal: texts arrive empty and sizes as 0, so the receiver
    // has to cope with both.
    return emitLater(bridge, &Quenby::signalOpenWebWidget, request["url"].toString(), request["width"].toInt(),
                     request["height"].toInt(), request["webType"].toString());
}

jsValue Quenby::QtBridge_OpenUrlInNewTab(JsExecStateInfo *call, void *bridge)
{
    // The whole object goes on, so members that a page adds reach the receiver without a change
    // here.
    return emitLater(bridge, &Quenby::signalOpenNewTab, objectArgument(call));
}

jsValue Quenby::QtBridge_Download(JsExecStateInfo *call, void *bridge)
{
    const QString fileName = textArgument(call, 1);
    // An undefined JavaScript value reads as the text "undefined", which would otherwise become
    // the name of the file. Only the first argument loses its quotes; the file name is used as it
    // comes.
    return emitLater(bridge, &Quenby::signalDownLoadFile, withoutQuotes(textArgument(call)),
                     fileName == "undefined" ? QString() : fileName);
}

jsValue Quenby::QtBridge_PopupCallBack(JsExecStateInfo *call, void *bridge)
{
    // The second text is looked up at each call, so it follows the translation that is installed
    // at that moment.
    return emitLater(bridge, &Quenby::signalPopupMsg, withoutQuotes(textArgument(call)), Quenby::tr("告警设置"));
}

jsValue Quenby::QtBridge_PopupCallBackSubscribe(JsExecStateInfo *call, void *bridge)
{
    const QJsonObject device = objectArgument(call);
    // The id is a number in this request and goes on as text: 42 becomes "42". An id sent as a
    // string would read as 0.
    return emitLater(bridge, &Quenby::signalAlarmSubscribeMsg, QString::number(device["deviceId"].toInt()),
                     device["deviceName"].toString(), -1);
}

jsValue Quenby::QtBridge_DetailInfo(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalAlarmDetailInfo, memberArgument(call, "deviceId"));
}

jsValue Quenby::QtBridge_EditFaceInfo(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalEditFaceInfo, textArgument(call));
}

jsValue Quenby::QtBridge_AddFaceInfo(JsExecStateInfo *, void *bridge)
{
    // Shares the signal of QtBridge_EditFaceInfo; the empty text is all that sets adding apart
    // from editing.
    return emitLater(bridge, &Quenby::signalEditFaceInfo, QString());
}

jsValue Quenby::QtBridge_CoordinatePicker(JsExecStateInfo *call, void *bridge)
{
    return emitLater(bridge, &Quenby::signalCoordinatePicker, textArgument(call));
}

// Pages call the following functions, but the client has no use for them.

jsValue Quenby::QtBridge_EventSinglePlayVideoCallBack(JsExecStateInfo *, void *)
{
    // Unlike the variant ending in Ai, this neither reads the event nor emits a signal.
    return 0;
}

// What a page logs here, or through the next two functions, is dropped.
jsValue Quenby::QtBridge_LogInfo(JsExecStateInfo *, void *)
{
    return 0;
}

jsValue Quenby::QtBridge_LogWarn(JsExecStateInfo *, void *)
{
    return 0;
}

jsValue Quenby::QtBridge_LogError(JsExecStateInfo *, void *)
{
    return 0;
}

// The page gets 0 and not a list, so it must not depend on the result.
jsValue Quenby::QtBridge_GetTreeNodeDeviceList(JsExecStateInfo *, void *)
{
    return 0;
}

// This function and the two after it keep no state, so a page may call them in any order.
jsValue Quenby::QtBridge_RunBackgroundTask(JsExecStateInfo *, void *)
{
    return 0;
}

jsValue Quenby::QtBridge_ShowBackgroundTaskWnd(JsExecStateInfo *, void *)
{
    return 0;
}

jsValue Quenby::QtBridge_CloseBackgroundTaskWnd(JsExecStateInfo *, void *)
{
    return 0;
}
