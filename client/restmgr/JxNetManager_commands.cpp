#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "records/VideoQuality.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/JxResponse.h"

#include <Tervain/Logger.h>

#include <QDebug>

// Commands to cameras of the second device family: keep-alive, memory-card playback, PTZ, configuration.

namespace {

int sendCardCommand(const QString &path, const QString &macId, QVariantMap params = {})
{
    params["macId"] = macId;
    params["userId"] = int(JxPermissionsManager::Instance()->userId);
    return JxResponse(JxNetManager::PostForm, path, params, macId, JxResponse::Number).code();
}

// Forms go out without percent-encoding, so the characters that mean something in a form become JSON escapes.
QString escapeForForm(const QString &json)
{
    QString escaped;
    bool isInString = false, isAfterBackslash = false;
    for (const QChar c : json) {
        if (c == '"' && !isAfterBackslash)
            isInString = !isInString;
        isAfterBackslash = c == '\\' && !isAfterBackslash;
        if (c != '&' && c != '+' && c != '%')
            escaped += c;
        else if (isInString) // outside a string it is the optional sign of an exponent
            escaped += QString::asprintf("\\u%04x", c.unicode());
    }
    return escaped;
}

JxResponse sendConfig(const QString &macId, const QString &json)
{
    return {JxNetManager::PostForm, "dcs/device/setConfig", {{"macId", macId}, {"body", escapeForForm(json)}}, macId};
}

// The service's refusal is logged and becomes -1; a failed transfer keeps its status.
int resultOf(const JxResponse &response, const char *function, const char *operation)
{
    if (response.code() == 0 || response.json().isEmpty())
        return response.code();
    Log::error(function, "{} {} error: {}", __LINE__, operation,
               GetJsonString(response.json(), "message").toStdString());
    return -1;
}

} // namespace

int JxNetManager::keepLiveAddress(const QString &macId)
{
    const QString path = "dcs/device/keepLiveAddress";
    qDebug() << __LINE__ << "JxNetManager::keepLiveAddress" << macId << "KeepLive begin" << path;
    return JxResponse(PostForm, path, {{"macId", macId}}, macId, JxResponse::Number).code();
}

int JxNetManager::keepTFLiveAddress(const QString &macId)
{
    return sendCardCommand("dcs/device/keepTFLiveAddress", macId);
}

int JxNetManager::pauseTFLive(const QString &macId)
{
    return sendCardCommand("dcs/device/pauseTFLive", macId);
}

int JxNetManager::playTFLive(const QString &macId, int startSeconds)
{
    return sendCardCommand("dcs/device/playTFLive", macId, {{"startTime", startSeconds}});
}

int JxNetManager::setDevicePtz(const QString &macId, const QString &action, const QString &direction,
                               const QString &ctrlType)
{
    const JxResponse response(Command, "dcs/device/ptzControl",
                              {{"macId", macId}, {"action", action}, {"direction", direction}, {"ctrlType", ctrlType}},
                              macId);
    return resultOf(response, "JxNetManager::setDevicePtz", "setDevicePtz");
}

int JxNetManager::stopDeviceAlarm(const QString &macId, int alarmType)
{
    return JxResponse(PostForm, "dcs/device/stopAlarm", {{"macId", macId}, {"alarmType", alarmType}}, macId).code();
}

int JxNetManager::setDeviceConfig(const QString &macId, const QString &body)
{
    return macId.isEmpty() ? -1 : sendConfig(macId, body).code();
}

int JxNetManager::setVideoQuality(const QString &macId, int quality)
{
    const QString name = videoQualityNames().value(quality);
    if (name.isEmpty())
        return -1;
    return setDeviceConfig(macId, R"({"channels":{"0":{"video_encoding":{"quality":")" + name + R"("}}}})");
}

int JxNetManager::setAiDocumentConfig(const QString &macId, const QJsonObject &config)
{
    return resultOf(sendConfig(macId, JsonObjectToString(config, QJsonDocument::Compact)),
                    "JxNetManager::setAiDocumentConfig", "bkOVDSetConfigUrl");
}

int JxNetManager::notifyAiFunctionSwitch(const QString &macId, const QString &phone, int status, int type)
{
    const JxResponse response(PostForm, "ai/app/notifyAISwitch",
                              {{"macId", macId}, {"phone", phone}, {"status", status}, {"type", type}}, macId);
    if (response.code() != 0 && !response.json().isEmpty())
        Log::error("JxNetManager::notifyAiFunctionSwitch", "{} bkFuncSwitchUrl error: {}", __LINE__,
                   response.message().toStdString());
    return response.code();
}

int JxNetManager::setCloudBrightKitchenConfig(const QString &deviceId, const QJsonObject &config)
{
    const JxResponse response(PostJson, "ai/third/cloud/updateConfig",
                              {{"deviceId", deviceId}, {"type", "kitchen"}, {"config", config}}, deviceId);
    if (response.code() != 0)
        Log::error("JxNetManager::setCloudBrightKitchenConfig", "{} setCloudBrightKitchenConfig {} non-zero {}",
                   __LINE__, response.json().isEmpty() ? "return" : "code", response.code());
    return response.code();
}
