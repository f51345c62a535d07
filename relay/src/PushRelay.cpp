/*
 * Relays between the push client and another process, which it reaches over IPC. The constructor
 * connects both directions, starts the link and then announces grpc_ready. From the other process
 * come requests to log in or out; back go the login results and the push messages that pass the
 * checks in forward().
 */
#include "PushRelay.h"

#include <Deployment/Deployment.h>
#include <PlatformPush/QvGrpc.h>
#include <Tervain/Logger.h>
#include <Tervain/Singleton.h>
#include <Wexholm/IPC.h>

#include <QJsonDocument>

namespace {

constexpr int largestMessage = 1024 * 1024;

QvGrpc *pushClient()
{
    return Base::CSingleton<QvGrpc>::GetInstance();
}

} // namespace

PushRelay::PushRelay(int clientIndex, QString userName, bool isProduction)
    : m_clientIndex(clientIndex), m_userName(std::move(userName))
{
    // The callback gets the relay as a plain pointer, so the relay must live as long as client
    // messages can arrive.
    IPC::IPC_SetMsgCallback(
        [](void *relay, const char *message, int) { static_cast<PushRelay *>(relay)->handleClientMessage(message); },
        this);

    // The signals are connected before GrpcInit(), so that none is missed once the link starts.
    connect(pushClient(), &QvGrpc::signalloginSucess, this, [this] { send("grpc_loginsucess"); });
    connect(pushClient(), &QvGrpc::signalloginFailure, this, [this] { send("grpc_loginfailure"); });
    connect(pushClient(), &QvGrpc::signalNewMessage, this, &PushRelay::forward);
    const std::string address = deployment::text(isProduction ? "push.production" : "push.staging");
    // The address is captured by value, since the handler outlives the constructor.
    connect(pushClient(), &QvGrpc::failureExplained, this, [address](const QString &reason) {
        Log::warn("PushRelay::PushRelay", "no link to {}: {}", address, reason.toStdString());
    });
    pushClient()->GrpcInit(QString::fromStdString(address), QString::fromStdString(deployment::extraCertificateFile()));
    send("grpc_ready");
}

void PushRelay::handleClientMessage(const char *message)
{
    int clientId = 0;
    QString type, content;
    IPC::IPC_ParseSendMsg(message, clientId, type, content);
    Log::info("PushRelay::handleClientMessage", "received {}", type.toStdString());
    // Other types are logged above and otherwise ignored.
    if (type == QLatin1String("grpc_loginout"))
        pushClient()->Logout();
    else if (type == QLatin1String("grpc_login"))
        pushClient()->Login(m_userName, content);
}

// The message itself is never logged: a kick-out carries valid tokens.
void PushRelay::forward(const QByteArray &message)
{
    // The conversion ends at a NUL and replaces invalid UTF-8, so the round trip finds both.
    if (message.size() > largestMessage || QString::fromUtf8(message).toUtf8() != message) {
        Log::warn("PushRelay::forward", "dropped an invalid message of {} bytes", message.size());
        return;
    }
    // A message that is not a JSON object, or has no text as its code, gives an empty code here
    // and is still forwarded.
    const QString code = QJsonDocument::fromJson(message).object().value("code").toString();
    Log::info("PushRelay::forward", "code {}, {} bytes", code.left(40).toStdString(), message.size());
    send("grpc_new_msg", message);
}

void PushRelay::send(const char *type, const QByteArray &content)
{
    // Only bare states are logged here; forward() has already logged the code and size of a
    // message.
    if (content.isEmpty())
        Log::info("PushRelay::send", "{}", type);
    QString message;
    // The content is passed without its length and so ends at the first NUL, which is why
    // forward() drops messages that contain one.
    IPC::IPC_GetSendMsg(message, m_clientIndex, type, content.constData());
    IPC::IPC_SendMsg(message.toUtf8().constData(), m_clientIndex);
}
