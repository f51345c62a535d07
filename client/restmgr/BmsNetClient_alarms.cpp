#include "restmgr/BmsResponse.h"

#include <Tervain/Logger.h>

// Alarms: offline-alarm settings, subscriptions, and the alarm list.

void BmsNetClient::addAlarm(const QJsonObject &request, QJsonObject &reply)
{
    const BmsResponse response(PostJson, "api/v1/offalarm/addAlarm", request.toVariantMap());
    if (response.code() != 0)
        Log::info("BmsNetClient::addAlarm", "addAlarm error: {}", response.message());
    response.copyTo(reply);
}

void BmsNetClient::updateAlarm(const QJsonObject &params, QJsonObject &reply)
{
    const BmsResponse response(PostJson, "api/v1/offalarm/updateAlarm", params.toVariantMap());
    if (response.code() != 0)
        Log::info("BmsNetClient::updateAlarm", "updateAlarm error: {}", response.message());
    response.copyTo(reply);
}

void BmsNetClient::alarmDetail(const QString &mac, QJsonObject &reply)
{
    const BmsResponse response(QueryJson, "api/v1/offalarm/alarmDetail", {{"mac", mac}});
    if (response.code() != 0)
        Log::info("BmsNetClient::alarmDetail", "alarmDetail error: {}", response.message());
    response.copyTo(reply);
}

void BmsNetClient::alarmIsShow(QJsonObject &reply)
{
    const BmsResponse response(Get, "api/v1/offalarm/alarmIsShow");
    if (response.code() != 0)
        Log::info("BmsNetClient::alarmIsShow", "alarmIsShow error: {}", response.message());
    response.copyTo(reply);
}

void BmsNetClient::getAlarmTypeList(QJsonObject &reply)
{
    BmsResponse(Get, "api/v1/alarm/getAlarmTypeList").copyTo(reply);
}

void BmsNetClient::alarmSubscribe(const QJsonObject &request, QJsonObject &reply)
{
    BmsResponse(PostJson, "api/v1/alarm/subscribe", request.toVariantMap()).copyTo(reply);
}

void BmsNetClient::cancelAlarmSubscribe(const QJsonObject &request, QJsonObject &reply)
{
    BmsResponse(PostJson, "api/v1/alarm/cancelSubscribe", request.toVariantMap()).copyTo(reply);
}

void BmsNetClient::getDeviceSubscribeInfo(const QJsonObject &request, QJsonObject &reply)
{
    BmsResponse(QueryJson, "api/v1/alarm/getDeviceSubscribeInfo", request.toVariantMap()).copyTo(reply);
}

void BmsNetClient::getSubscribeList(const QJsonObject &request, QJsonObject &reply)
{
    BmsResponse(QueryJson, "api/v1/alarm/getSubscribeList", request.toVariantMap()).copyTo(reply);
}

void BmsNetClient::fetchJxAlarmList(const QVariantMap &params, QJsonObject &reply)
{
    BmsResponse(QueryJson, "api/v1/alarm/jx/alarmList", params).copyTo(reply);
}
