// The link to the relay program, which holds the connection to the push service, and the messages that it forwards.

#include "app/mainwindow/Orvane.h"

#include "app/RelayProgram.h"
#include "app/SharedActions.h"
#include "app/mainwindow/notices/AlarmLinkNotice.h"
#include "core/QvDataCore.h"
#include "core/queue/Commands.h"
#include "core/queue/UserEvents.h"
#include "records/JsonValues.h"
#include "records/PushPopupMsg.h"
#include "restmgr/SessionRenewal.h"

#include <Brannock/QvLocalConfig.h>
#include <Gorrin/TimeText.h>
#include <PlatformPush/QvGrpc.h>
#include <Tervain/Logger.h>
#include <Tervain/Paths.h>
#include <Wexholm/IPC.h>

#include <QDateTime>
#include <QTimer>

#include <algorithm>
#include <optional>

namespace {

constexpr int longestText = 8192; // enough for a signed URL

// A relay program that cannot run is started ever less often: each attempt adds to the log, whose size is limited.
int restartDelayMs(int failedStarts)
{
    return std::min(1000 << std::min(failedStarts, 6), 60'000);
}

// An alarm that has a pop-up. Its fields are strings, except for those that the service may also send as numbers.
struct AlarmKind
{
    PushedAlarm type;
    QStringList fields;
    QStringList numberFields = {};
};

// A new kind also needs a PushedAlarm, its pop-up in JxSuspectAlertDlg, and a name for web pages in
// WgtAppStore::onSuspectAlert.
std::optional<AlarmKind> alarmKindOf(const QString &code)
{
    const QStringList pictureFields{"eventTime", "imageUrl", "macId", "macName"};
    const QStringList faceFields{"orgName",  "picUrl", "macId",         "macName",
                                 "typeName", "typeId", "suspectPicUrl", "suspectName"};
    if (code == "ELEVATOR_ELECRIC_CAR_ALARM")
        return AlarmKind{PushedEbike, pictureFields};
    if (code == "HIGH_THROW_ALARM")
        return AlarmKind{PushedThrownObject, pictureFields};
    if (code == "FAMILY_CARE_ALARM")
        return AlarmKind{PushedFamilyCare, {"eventTime", "macId", "macName", "period", "orgName"}};
    if (code == "FACE_DETECT_ALARM")
        return AlarmKind{PushedFace, faceFields, {"libType", "eventTime", "similarity"}};
    if (code == "HEALTH_CODE_ALARM")
        return AlarmKind{PushedFace, faceFields, {"libType", "eventTime", "similarity", "healthCode"}};
    return std::nullopt;
}

QMap<QString, QString> readAlarm(const AlarmKind &kind, const QJsonObject &details)
{
    QMap<QString, QString> alarm;
    for (const QString &field : kind.fields)
        alarm[field] = details[field].toString();
    for (const QString &field : kind.numberFields) {
        const QJsonValue value = details[field];
        alarm[field] = value.isDouble() ? QString::number(value.toDouble(), 'f', QLocale::FloatingPointShortest)
                                        : value.toVariant().toString();
    }
    return alarm;
}

// Heartbeats come every 20 seconds, so one a day falls within 10 seconds of eight o'clock.
bool isDailyHeartbeat()
{
    return qAbs(QTime::currentTime().msecsTo(QTime(8, 0))) <= 10000;
}

void reportActivity()
{
    const QString now = Gorrin::timeText(QDateTime::currentMSecsSinceEpoch());
    Log::info("Orvane::parseRecvGrpcMsg", "pc_active, {}", now.toStdString());
    QVariantMap record = commands::generalRecordEvent("pc_active", JxHttpData::Instance()->m_phone, 0, {});
    record["time"] = now;
    QvDataCore::Instance()->PushContext(record, false);
}

void lookForUpdate()
{
    if (const auto update = fetchAvailableUpdate())
        emit QvDataCore::Instance()->signalUpdateCheckFinish(!update->isEmpty());
}

void NotifyMsgCallback(void *window, const char *message, int clientIndex)
{
    // Any program of the user can connect and claim to be the relay program.
    if (clientIndex == g_relayIndex)
        emit static_cast<Orvane *>(window)->signalRecvSubProcessMsg(QString::fromUtf8(message));
}

void NotifyTimeoutCallback(void *window, int clientIndex)
{
    Log::info("NotifyTimeoutCallback", "NotifyTimeoutCallback, {}", clientIndex);
    emit static_cast<Orvane *>(window)->signalSubProcessExit(clientIndex);
}

} // namespace

void Orvane::openRelayLink()
{
    IPC::IPC_Init(IPC::IPC_MODULE_HOST, Base::GetTargetSuffixName(), 0);
    IPC::IPC_SetMsgCallback(NotifyMsgCallback, this);
    IPC::IPC_SetTimeoutCallback(NotifyTimeoutCallback, this);
}

void Orvane::closeRelayLink()
{
    IPC::IPC_SetMsgCallback(nullptr, nullptr);
    IPC::IPC_SetTimeoutCallback(nullptr, nullptr);
    IPC::IPC_StopProcess(g_relayProgram, g_relayIndex);
}

void Orvane::startAdminHelper()
{
    const QJsonObject argument{{"processName", QString::fromStdString(Base::GetTargetSuffixName())},
                               {"processId", g_relayIndex},
                               {"online", localConfigInstance()->IsOnlinePlatForm()},
                               {"userName", QString(JxHttpData::Instance()->m_phone)}};
    IPC::IPC_StartProcess(g_relayProgram, JsonObjectToString(argument, QJsonDocument::Compact).toStdString(),
                          g_relayIndex);
}

// The token goes in a message, since any program can read the start arguments.
void Orvane::logInAtPushService()
{
    QString message;
    IPC::IPC_GetSendMsg(message, g_relayIndex, "grpc_login", JxHttpData::Instance()->m_orgToken.get().toUtf8());
    IPC::IPC_SendMsg(message.toUtf8(), g_relayIndex);
}

// A deliberate stop is reported in the same way as a crash.
void Orvane::slotSubProcessExit(int index)
{
    if (index != g_relayIndex || !m_bLoggedIn || JxHttpData::Instance()->m_loginMode != LOGIN_MODE_BMS)
        return;
    m_pAlarmLinkNotice->reportLost();
    QTimer::singleShot(restartDelayMs(m_failedRelayStarts++), this, [this, guard = RequestGuard()] {
        if (guard.isWanted())
            startAdminHelper();
    });
}

void Orvane::slotRecvSubProcessMsg(QString strMsg)
{
    int clientId = 0;
    QString type;
    QString content;
    IPC::IPC_ParseSendMsg(strMsg.toUtf8().constData(), clientId, type, content);
    // Not the content: it may hold session tokens.
    Log::info("Orvane::slotRecvSubProcessMsg", "client {}, {}", clientId, type.toStdString());
    if (clientId == g_relayIndex && m_bLoggedIn)
        parseRecvGrpcMsg(type, JsonObjectFromString(content));
}

void Orvane::parseRecvGrpcMsg(const QString &type, const QJsonObject &content)
{
    QvGrpc *push = Base::CSingleton<QvGrpc>::Instance();
    if (type == "grpc_loginsucess") {
        emit push->signalloginSucess();
    } else if (type == "grpc_loginfailure") {
        emit push->signalloginFailure(0);
    } else if (type == "ipc_heartbeat") {
        if (isDailyHeartbeat()) {
            reportActivity();
            lookForUpdate();
        }
    } else if (type == "grpc_ready") {
        m_failedRelayStarts = 0;
        logInAtPushService();
    } else if (type == "grpc_new_msg") {
        onPushedMessage(content);
    }
}

void Orvane::onPushedMessage(const QJsonObject &content)
{
    const QString code = content["code"].toString();
    Log::info("Orvane::parseRecvGrpcMsg", "The device received a new message, {}", code.toStdString());
    QJsonObject details = JsonObjectFromString(content["extendInfo"].toString());
    if (details.isEmpty())
        details = content["extendInfo"].toObject();
    for (QJsonValueRef value : details) { // a pop-up would take seconds to lay out a name of a megabyte
        if (value.toString().size() > longestText)
            value = value.toString().left(longestText);
    }

    QvGrpc *push = Base::CSingleton<QvGrpc>::Instance();
    if (code == "K1") {
        // "tokens" lists the sessions that have to end; without it all do.
        JxHttpData *const session = JxHttpData::Instance();
        SessionRenewal::Instance()->whenTokenIsKnown([=, tokens = content["tokens"]] {
            if (!tokens.isString() || tokens.toString().contains(QString(session->m_orgToken)))
                emit push->signaluserDidKicked();
        });
    } else if (code == "K2") {
        emit push->signalKickPassModify();
    } else if (code == "K3") {
        emit push->signalKickoutByDeleted();
    } else if (code == "K4") {
        refreshRights();
    } else if (code == "NOTIFY_OSD_SET") {
        if (details.contains("deviceId"))
            emit push->signalcameraOSDInfoChanged(details["deviceId"].toString());
    } else if (code == "NOTIFY_DEVICE_ALARM" || code == "ONE_CLICK_ALARM") {
        if (QvDataCore::Instance()->QueryAlarmPopStatus())
            emit push->signalDeviceAlarm(details);
    } else if (const auto kind = alarmKindOf(code)) {
        if (code != "HIGH_THROW_ALARM" || details.value("type") != "PARABOLIC")
            emit push->signalShowAlarm(readAlarm(*kind, details), kind->type);
    }
}
