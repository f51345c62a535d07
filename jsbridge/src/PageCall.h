#pragma once

#include <PlatformWebView/EngineBinding.h>
#include <Quenby/Quenby.h>

#include <QJsonDocument>

// What the callbacks share: reading a call's arguments, and emitting after the call.

inline EngineBinding engine;

inline Quenby &bridgeOf(void *bridge)
{
    return *static_cast<Quenby *>(bridge);
}

// Empty when the text is not a JSON object.
inline QJsonObject parseObject(const QString &text)
{
    return QJsonDocument::fromJson(text.toUtf8()).object();
}

// "undefined" for a missing argument.
inline QString textArgument(JsExecStateInfo *call, int index = 0)
{
    return engine.jsToString(call, engine.jsArg(call, index));
}

inline QJsonObject objectArgument(JsExecStateInfo *call)
{
    return parseObject(textArgument(call));
}

// Empty when the member is missing or not a string.
inline QString memberArgument(JsExecStateInfo *call, const char *name)
{
    return objectArgument(call).value(name).toString();
}

// Returns the value for the page.
template <class Signal, class... Arguments>
jsValue emitLater(void *bridge, Signal signal, Arguments... arguments)
{
    Quenby *sender = &bridgeOf(bridge);
    QMetaObject::invokeMethod(
        sender, [=]() mutable { (sender->*signal)(arguments...); }, Qt::QueuedConnection);
    return 0;
}
