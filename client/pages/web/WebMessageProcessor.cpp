#include "pages/web/WebMessageProcessor.h"

#include "cloudapi/facade/TokenStore.h"
#include "core/QvDataCore.h"
#include "core/managers/MgrNetStore.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/ModelDeviceInfo.h"
#include "records/TextCipher.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/tools/ComputerId.h"
#include "restmgr/tools/RsaEncryption.h"

#include <Deployment/Deployment.h>
#include <Quenby/Quenby.h>

#include <QFutureWatcher>
#include <QMap>
#include <QtConcurrentRun>

namespace {

constexpr int maxCameras = 700;

enum class Request {
    CloseDialog,
    FullScreen,
    UpdateOrgName,
    PlayVideo,
    PlayLiveVideo,
    PlayVideoFormMap,
    EventListPlayVideoCallBack,
    DownloadFile,
    UpdateCoordinate,
    ShowNetworkNotConnectTip,
    PopupCallBack,
    OpenPage,
    UploadClientLog,
    OpenUrlInNewTab,
    GetClientInfoData,
    LoadUrl2Miniblink,
    OpenWebWidget,
    LoginDataCallBack,
    GetDeviceList,
    PopupCallBackSubscribe,
    GetBmsParamsBrightKitchen,
    Unknown
};

const QMap<Request, QString> g_webMessageCodes = {
    {Request::CloseDialog, "QtBridge_CloseDialog"},
    {Request::FullScreen, "QtBridge_FullScreen"},
    {Request::UpdateOrgName, "QtBridge_UpdateOrgName"},
    {Request::PlayVideo, "QtBridge_PlayVideo"},
    {Request::PlayLiveVideo, "QtBridge_PlayLiveVideo"},
    {Request::PlayVideoFormMap, "QtBridge_PlayVideoFormMap"},
    {Request::EventListPlayVideoCallBack, "QtBridge_EventListPlayVideoCallBack"},
    {Request::DownloadFile, "QtBridge_DownloadFile"},
    {Request::UpdateCoordinate, "QtBridge_UpdateCoordinate"},
    {Request::ShowNetworkNotConnectTip, "QtBridge_ShowNetworkNotConnectTip"},
    {Request::PopupCallBack, "QtBridge_PopupCallBack"},
    {Request::OpenPage, "QtBridge_OpenPage"},
    {Request::UploadClientLog, "QtBridge_UploadClientLog"},
    {Request::OpenUrlInNewTab, "QtBridge_OpenUrlInNewTab"},
    {Request::GetClientInfoData, "QtBridge_GetClientInfoData"},
    {Request::LoadUrl2Miniblink, "QtBridge_LoadUrl2Miniblink"},
    {Request::OpenWebWidget, "QtBridge_OpenWebWidget"},
    {Request::LoginDataCallBack, "QtBridge_LoginDataCallBack"},
    {Request::GetDeviceList, "QtBridge_GetDeviceList"},
    {Request::PopupCallBackSubscribe, "QtBridge_PopupCallBackSubscribe"},
    {Request::GetBmsParamsBrightKitchen, "QtBridge_GetBmsParamsBrightKitchen"},
};

const QMap<int, QString> g_webCallNames = {
    {WebMessageProcessor::LoginDataCallBack, "QtBridge_Call_LoginDataCallBack"},
    {WebMessageProcessor::SetDeviceList, "QtBridge_Call_SetDeviceList"},
    {WebMessageProcessor::StoreKitchenAlarm, "QtBridge_Call_StoreKitchenAlarm"},
    {WebMessageProcessor::SetBmsParamsBrightKitchen, "QtBridge_Call_SetBmsParamsBrightKitchen"},
    {WebMessageProcessor::HideVideo, "QtBridge_Call_HideVideo"},
    {WebMessageProcessor::FinishEditAlarm, "QtBridge_Call_FinishEditAlarm"},
    {WebMessageProcessor::FinishEditSubscribe, "QtBridge_Call_FinishEditSubscribe"},
    {WebMessageProcessor::SetUploadClientLogUrl, "QtBridge_Call_SetUploadClientLogUrl"},
    {WebMessageProcessor::GetClientInfoData, "QtBridge_Call_GetClientInfoData"},
};

QString compact(const QJsonObject &object)
{
    return JsonObjectToString(object, QJsonDocument::Compact);
}

QJsonObject describeCamera(const ModelDeviceInfo &camera, const QString &key)
{
    const bool isEncrypted = !camera.latitudeEnc.isEmpty() || !camera.longitudeEnc.isEmpty();
    const auto decrypt = [&](const QString &text) {
        return aesCbcDecryptText(text.toStdString(), key.toStdString()).toDouble();
    };
    return {{"latitude", isEncrypted ? decrypt(camera.latitudeEnc) : camera.latitude},
            {"longitude", isEncrypted ? decrypt(camera.longitudeEnc) : camera.longitude},
            {"mac", camera.mac},
            {"onlineStatus", DeviceMgr::Instance()->GetDevice(camera.mac)->isOnline() ? 1 : 0},
            {"type", camera.type},
            {"isSouth", camera.isSouth}};
}

} // namespace

void WebMessageProcessor::processMessage(const QString &text)
{
    const QJsonObject message = JsonObjectFromString(text);
    const Request request = g_webMessageCodes.key(GetJsonString(message, "name"), Request::Unknown);
    QJsonObject param = GetJsonObject(message, "param");
    const auto string = [&](const char *key) { return GetJsonString(param, key); };
    const auto integer = [&](const char *key) { return GetJsonInt(param, key); };

    switch (request) {
    case Request::CloseDialog:
        return emit signalCloseWidget();
    case Request::FullScreen:
        return emit signalShowFullScreen();
    case Request::PlayVideo:
        return emit signalWebPlayVideo(string("deviceId"));
    case Request::PlayLiveVideo:
        return emit signalWebPlayLiveVideo(string("deviceId"));
    case Request::PlayVideoFormMap:
        return emit signalEmapPlayLiveVideo(string("deviceId"));
    case Request::EventListPlayVideoCallBack:
        return emit signalEventListPlay(string("startTime"), string("endTime"), string("deviceId"), string("orgId"),
                                        string("deviceName"), integer("alarmType"));
    case Request::DownloadFile:
        return emit signalDownLoadFile(string("url"), string("strFileName"));
    case Request::UpdateCoordinate:
        return emit signalCoordinatePicker(compact(param));
    case Request::ShowNetworkNotConnectTip:
        return emit signalShowNetworkNotConnectTip();
    case Request::PopupCallBack:
        return emit signalPopupMsg(string("deviceId"), string("deviceName"));
    case Request::OpenPage:
        return emit signalOpenPage(string("url"));
    case Request::UploadClientLog:
        if (GetJsonBool(param, "upload"))
            emit signalUploadLog(integer("id"));
        return;
    case Request::OpenUrlInNewTab:
        return emit signalOpenNewTab(param);
    case Request::GetClientInfoData:
        return emit signalGetClientInfoData(param);
    case Request::LoadUrl2Miniblink:
        return emit signalLoadUrl2Miniblink(param);
    case Request::OpenWebWidget:
        return emit signalOpenWebWidget(string("url"), integer("width"), integer("height"), string("webType"));
    case Request::LoginDataCallBack:
        return post(LoginDataCallBack, JsBridgeInst()->loginData, message);
    case Request::GetDeviceList:
        return replyDeviceList(string("branchId"));
    case Request::PopupCallBackSubscribe:
        return emit signalAlarmSubscribeSet(string("mac"), QString::number(integer("cameraId")),
                                            string("cameraBranchId"));
    case Request::GetBmsParamsBrightKitchen:
        return replyClientParameters();
    case Request::UpdateOrgName:
    case Request::Unknown:
        return;
    }
}

void WebMessageProcessor::notifyWeb(int notification)
{
    post(notification, QJsonObject());
}

void WebMessageProcessor::notifyWebText(int notification, const QString &text)
{
    post(notification, text);
}

void WebMessageProcessor::post(int notification, const QJsonValue &param, QJsonObject message)
{
    message["name"] = g_webCallNames.value(notification);
    message["from"] = m_from;
    message["param"] = param;
    emit signalPostMessageToWeb(compact(message));
}

void WebMessageProcessor::buildMessage(const QString &name, const QString &from, const QJsonObject &param,
                                       QString &message)
{
    message = compact({{"name", name}, {"from", from}, {"param", JsonObjectToString(param, QJsonDocument::Indented)}});
}

void WebMessageProcessor::replyClientParameters()
{
    const JxHttpData *session = JxHttpData::Instance();
    const QJsonObject parameters{{"token", QString(session->m_orgToken)},
                                 {"anfangToken", QString(session->m_authorizationToken)},
                                 {"branchId", QvDataCore::Instance()->GetCurrentStoreId()},
                                 {"virtualToken", qv::GetCurVirtualToken()},
                                 {"computerId", GetComputerId()},
                                 {"appName", deployment::text("partner.adminAppKey").c_str()}};
    QString message;
    buildMessage(g_webCallNames[SetBmsParamsBrightKitchen], m_from, parameters, message);
    emit signalPostMessageToWeb(message);
}

// The task does not know the processor, and the watcher ends with it.
void WebMessageProcessor::replyDeviceList(const QString &branchId)
{
    auto *task = new QFutureWatcher<QString>(this);
    connect(task, &QFutureWatcherBase::finished, this, [this, task, guard = RequestGuard()] {
        task->deleteLater();
        if (guard.isWanted())
            post(SetDeviceList, JsonObjectFromString(task->result()));
    });
    task->setFuture(QtConcurrent::run([branchId] {
        QString json;
        fetchDeviceList(branchId, json);
        return json;
    }));
}

void WebMessageProcessor::fetchDeviceList(const QString &branchId, QString &json)
{
    const RequestGuard guard;
    SharedText &dataKey = JxHttpData::Instance()->m_dataKey;
    if (dataKey.isEmpty()) {
        const QString fetched = BmsNetClient::fetchOrgConfig();
        guard.ifWanted([&] { dataKey = fetched; });
    }
    const QString key = generateRandomKey16();
    const std::string sealedKey = RsaEncryptByPublicKey(key.toStdString(), QString(dataKey).toStdString());
    QString response;
    BmsNetClient::fetchBranchCamerasList(branchId, QString::fromStdString(sealedKey), response);

    QVector<std::shared_ptr<ModelDeviceInfo>> cameras;
    for (const QJsonValue item : GetJsonArray(GetJsonObject(JsonObjectFromString(response), "data"), "resultList")) {
        if (cameras.size() == maxCameras || !guard.isWanted())
            break;
        cameras << std::make_shared<ModelDeviceInfo>();
        cameras.last()->fromJson(item.toObject());
    }
    QvDataCore::Instance()->GetMgrNetStore()->UpdateCameraStatusInfo(cameras, branchId, key);

    QJsonArray list;
    for (const auto &camera : cameras)
        list << describeCamera(*camera, key);
    json = compact({{"resultList", list}, {"branchId", branchId}});
}
