#pragma once

#include <Wexholm/Export.h>

#include <QString>

#include <string>

// Messages between a host program and the child programs that it starts and supervises, over local sockets.
//
// The thread that calls IPC_Init must run an event loop and receives both callbacks. A slow callback, or one with a
// nested event loop, delays the following messages. A hung peer blocks nobody: it is disconnected when megabytes are
// queued for it and it has read nothing for a second.
namespace IPC {

enum IPC_MODULE_E {
    IPC_MODULE_HOST = 0,
    IPC_MODULE_CHILD = 1,
};

// Call it once in a process; later calls do nothing. `name` is the host's program file, in a child as well. Hosts that
// one user runs at the same time need different names: a second one with the same name takes over the connections.
// `id` is the index under which the host started this child.
WEXHOLM_API void IPC_Init(IPC_MODULE_E role, std::string name, int id);

// Does nothing: connections and children last until the process ends.
WEXHOLM_API void IPC_UnInit();

// `message` is the JSON string of each message that arrives, heartbeats too, and valid during the call only. In the
// host, `clientIndex` is -1 unless the message comes from the child that it names.
WEXHOLM_API void IPC_SetMsgCallback(void (*callback)(void *user, const char *message, int clientIndex), void *user);

// A child could not be started or has not connected within 30 seconds, has ended, was stopped or has sent no heartbeat
// for 30 seconds; or this child has lost its host.
WEXHOLM_API void IPC_SetTimeoutCallback(void (*callback)(void *user, int clientIndex), void *user);

// Sends a JSON string to a child, or as a child to the host. On any thread.
WEXHOLM_API void IPC_SendMsg(const char *message, int clientIndex);

// Makes and reads the messages {"client_id":0,"content":"...","type":"..."}. Reading a string that is no JSON object
// leaves the outputs as they were; `content` that is an object comes as its text.
WEXHOLM_API void IPC_GetSendMsg(QString &out, int clientId, const char *type, const char *content);
WEXHOLM_API void IPC_ParseSendMsg(const char *message, int &clientId, QString &type, QString &content);

// For the host, on any thread; both return at once. A program without a folder lies beside the host's.
// A child under the same index is replaced.
WEXHOLM_API void IPC_StartProcess(std::string program, std::string argument, int index);
WEXHOLM_API void IPC_StopProcess(std::string program, int index);

} // namespace IPC
