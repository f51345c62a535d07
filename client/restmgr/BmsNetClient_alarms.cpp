#include "restmgr/BmsAnswer.h"

#include <Tervain/Logger.h>

// Alarms: offline-alarm settings, subscriptions, and the alarm list.

void BmsNetClient::addAlarm(const QJsonObject &request, QJsonObject &reply)
{
    const BmsAnswer answer(PostJson, "api/v1/offalarm/addAlarm", request.toVariantMap());
    if (answer.code() != 0)
        Log::info("BmsNetClient::addAlarm", "addAlarm error: {}", answer.message());
    answer.copyTo(reply);
}

void BmsNetClient::updateAlarm(const QJsonObject &params, QJsonObject &reply)
{
    const BmsAnswer answer(PostJson, "api/v1/offalarm/updateAlarm", params.toVariantMap());
    if (answer.code() != 0)
        Log::info("BmsNetClient::updateAlarm", "updateAlarm error: {}", answer.message());
    answer.copyTo(reply);
}

void BmsNetClient::alarmDetail(const QString &mac, QJsonObject &reply)
{
    const BmsAnswer answer(PostJson, "api/v1/offalarm/alarmDetail", {{"mac", mac}});
    if (answer.code() != 0)
        Log::info("BmsNetClient::alarmDetail", "alarmDetail error: {}", answer.message());
    answer.copyTo(reply);
}

void BmsNetClient::alarmIsShow(QJsonObject &reply)
{
    const BmsAnswer answer(Get, "api/v1/offalarm/alarmIsShow");
    if (answer.code() != 0)
        Log::info("BmsNetClient::alarmIsShow", "alarmIsShow error: {}", answer.message());
    answer.copyTo(reply);
}

void BmsNetClient::getAlarmTypeList(QJsonObject &reply)
{
    BmsAnswer(Get, "api/v1/alarm/getAlarmTypeList").copyTo(reply);
}

void BmsNetClient::alarmSubscribe(const QJsonObject &request, QJsonObject &reply)
{
    BmsAnswer(PostJson, "api/v1/alarm/subscribe", request.toVariantMap()).copyTo(reply);
}

void BmsNetClient::cancelAlarmSubscribe(const QJsonObject &request, QJsonObject &reply)
{
    BmsAnswer(PostJson, "api/v1/alarm/cancelSubscribe", request.toVariantMap()).copyTo(reply);
}

void BmsNetClient::getDeviceSubscribeInfo(const QJsonObject &request, QJsonObject &reply)
{
    BmsAnswer(PostJson, "api/v1/alarm/getDeviceSubscribeInfo", request.toVariantMap()).copyTo(reply);
}

void BmsNetClient::getSubscribeList(const QJsonObject &request, QJsonObject &reply)
{
    BmsAnswer(PostJson, "api/v1/alarm/getSubscribeList", request.toVariantMap()).copyTo(reply);
}

void BmsNetClient::fetchJxAlarmList(const QVariantMap &params, QJsonObject &reply)
{
    BmsAnswer(PostJson, "api/v1/alarm/jx/alarmList", params).copyTo(reply);
}
