/*
 * Puts the library's free functions in front of one long-lived object per process: a manager in a
 * host, a socket in a child. Initialising creates it on the calling thread. Sends are passed to
 * that thread as calls, while start and stop commands go into the manager's own queue. The
 * callback setters write into the one structure that both kinds of object refer to, so a callback
 * may also be set after initialising.
 */
#include <Wexholm/IPC.h>

#include "Callbacks.h"
#include "Intervals.h"
#include "IpcHostPorc.h"
#include "IpcPorcMgr.h"

#include <Gorrin/StringUtil.h>
#include <Tervain/Logger.h>

#include <QCoreApplication>

namespace IPC {

namespace {

// Set once on the thread of IPC_Init, and never destroyed: a thread may still send when the program ends.
Callbacks callbacks;
IpcPorcMgr *manager = nullptr; // in a host
IpcHostPorc *host = nullptr;   // in a child

// Callers may be on any thread, the sockets belong to one.
template <typename Side>
void sendFrom(Side *side, const QByteArray &message, int clientIndex)
{
    // The lambda holds its own copy of the message, so the caller's buffer may go as soon as this
    // returns. On the thread of `side` the call runs at once; from another thread it is queued and
    // needs a running event loop there.
    QMetaObject::invokeMethod(side, [=] { side->OnSendMsg(message, clientIndex); });
}

} // namespace

void initialise(IPC_MODULE_E role, const QString &name, int id, const Intervals &intervals)
{
    // A second call changes nothing, whatever its role: a process is either a host or a child.
    if (manager || host)
        return;
    Log::info("IPC::IPC_Init", "IPC_Init: {}, {}", name.toStdString(), static_cast<int>(role));
    if (role == IPC_MODULE_HOST) {
        manager = new IpcPorcMgr(name, callbacks, intervals);
        // Notifications wake up the event loop, which goes with the application object.
        qAddPostRoutine([] { manager->StopNotify(); });
    } else {
        host = new IpcHostPorc(name, id, callbacks, intervals.heartbeat);
    }
}

void IPC_Init(IPC_MODULE_E role, std::string name, int id)
{
    initialise(role, QString::fromStdString(name), id, Intervals());
}

// The manager or socket stays until the process ends.
void IPC_UnInit() {}

void IPC_SetMsgCallback(void (*callback)(void *user, const char *message, int clientIndex), void *user)
{
    callbacks.message = callback;
    callbacks.messageUser = user;
}

void IPC_SetTimeoutCallback(void (*callback)(void *user, int clientIndex), void *user)
{
    callbacks.timeout = callback;
    callbacks.timeoutUser = user;
}

void IPC_SendMsg(const char *message, int clientIndex)
{
    // Before initialisation neither pointer is set and the message is dropped. The text counts up
    // to its first null byte.
    if (manager)
        sendFrom(manager, message, clientIndex);
    else if (host)
        sendFrom(host, message, clientIndex);
}

void IPC_GetSendMsg(QString &out, int clientId, const char *type, const char *content)
{
    const QJsonObject message{
        {"client_id", clientId}, {"type", QString::fromUtf8(type)}, {"content", QString::fromUtf8(content)}};
    out = Gorrin::StringUtil::ConvertJsonToQString(message, QJsonDocument::Compact);
}

void IPC_ParseSendMsg(const char *message, int &clientId, QString &type, QString &content)
{
    // Text that is no JSON object, or an empty one, leaves the caller's three values as they were.
    const QJsonObject object = QJsonDocument::fromJson(message).object();
    if (object.isEmpty())
        return;
    if (const QJsonValue value = object.value("client_id"); !value.isNull())
        clientId = value.toInt();
    if (const QJsonValue value = object.value("type"); !value.isNull())
        type = value.toString();
    if (const QJsonValue value = object.value("content"); !value.isNull()) {
        // The content may be a nested object instead of a text. toObject() is empty for a text,
        // which is then taken as it is; an object with members comes back as indented JSON.
        const QJsonObject inner = value.toObject();
        content = inner.isEmpty() ? value.toString()
                                  : Gorrin::StringUtil::ConvertJsonToQString(inner, QJsonDocument::Indented);
    }
}

void IPC_StartProcess(std::string program, std::string argument, int index)
{
    // The command is only queued. onNotifyContextInfo reads it later by these same keys, so both
    // places must change together. In a child nothing happens.
    if (manager) {
        manager->PushContext({{"type", "startSubProc"},
                              {"subPorcessName", QString::fromStdString(program)},
                              {"args", QString::fromStdString(argument)},
                              {"iIndex", index}},
                             false);
    }
}

void IPC_StopProcess(std::string program, int index)
{
    // The manager picks the child by the index alone; the program name only shows up in its log.
    if (manager) {
        manager->PushContext(
            {{"type", "stopSubProc"}, {"subPorcessName", QString::fromStdString(program)}, {"iIndex", index}}, false);
    }
}

} // namespace IPC
