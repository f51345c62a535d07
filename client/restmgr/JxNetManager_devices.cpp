#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/JxDeviceAbilitySet.h"
#include "records/JxDeviceConfig.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/DeviceCompletion.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/JxResponse.h"

#include <Tervain/Logger.h>

// Cameras of the second device family: state, settings, abilities, live images.

namespace {

constexpr int maxStatesPerRequest = 100; // a longer URL may be refused

// Fills the caller's record, and a new one that the session keeps. The id is a copy: the caller's may change while the
// request waits.
template <typename Record>
int fetchRecord(const QString &path, const QString macId, Record *record, QMap<QString, std::shared_ptr<Record>> &kept)
{
    if (macId.isEmpty())
        return -1;
    JxHttpData *const session = JxHttpData::Instance();
    const RequestGuard guard;
    const JxResponse response(JxNetManager::Get, path, {{"macId", macId}}, macId, JxResponse::Number);
    if (response.codeOfData() != 0)
        return response.codeOfData();
    record->fromJson(response.data());
    const auto copy = std::make_shared<Record>();
    copy->fromJson(response.data());
    const QMutexLocker lock(&session->m_mutex);
    if (guard.isWanted())
        kept[macId] = copy;
    return 0;
}

// Kitchen detection is available when the camera has it built in or the service was bought.
void noteKitchenService(DeviceInfo &device, bool isBought)
{
    device.kitchenServiceEnabled = device.getKitchenAbility().kitchenDetection || isBought;
}

// The organisation service hands the tokens out. A request that is refused for an expired one renews it.
bool findDeviceToken(const QString &macId)
{
    QString ignored;
    return !DeviceMgr::Instance()->GetDevice(macId)->jwtoken.isEmpty() ||
           JxNetManager::Instance()->refreshDeviceJwToken(macId, ignored) == 0;
}

} // namespace

int JxNetManager::fetchDevicesStatusByRegion(const QStringList &macIds, QJsonObject &out)
{
    if (macIds.isEmpty())
        return -1;
    QMap<QString, QStringList> regions; // by the URL of their service
    for (const QString &macId : macIds)
        regions[DeviceMgr::Instance()->GetDevice(macId)->dcsUrl].prepend(macId);
    const bool areAllKnown = regions.remove({}) == 0; // the others may belong to different regions

    int result = areAllKnown ? 0 : -1;
    const RequestGuard guard;
    for (const QStringList &devices : qAsConst(regions)) {
        const int regionResult = guard.isWanted() ? fetchRegionStatus(devices, out) : -1;
        if (result == 0)
            result = regionResult;
    }
    return result;
}

int JxNetManager::fetchRegionStatus(QStringList macIds, QJsonObject &out)
{
    const RequestGuard guard;
    int tries = qMin(macIds.size(), maxTokenTries);
    while (!findDeviceToken(macIds.first()) && --tries > 0 && guard.isWanted())
        macIds.append(macIds.takeFirst());

    int result = 0;
    for (int first = 0; first < macIds.size(); first += maxStatesPerRequest) {
        QStringList part = macIds.mid(first, maxStatesPerRequest);
        if (first > 0)
            part.prepend(macIds.first()); // whose token the request gets
        QJsonObject status;
        const int partResult = guard.isWanted() ? fetchDeviceStatusMulti(part, status) : -1;
        if (!guard.isWanted()) // the user has changed meanwhile
            return -1;
        if (result == 0)
            result = partResult;
        for (auto device = status.begin(); device != status.end(); ++device)
            out[device.key()] = device.value();
    }
    return result;
}

int JxNetManager::fetchDeviceStatusMulti(const QStringList &macIds, QJsonObject &out)
{
    if (macIds.isEmpty())
        return -1;
    const JxResponse response(Get, "dcs/device/getDeviceStatusMulti",
                              {{"macIds", '[' + macIds.join(',') + ']'}, {"macId", macIds.first()}}, macIds.first(),
                              JxResponse::Number);
    if (response.codeOfData() == 0)
        out = response.data();
    return response.codeOfData();
}

int JxNetManager::getDeviceConfigInfo(const QString &macId, JxDeviceConfig *config)
{
    return fetchRecord("dcs/device/getConfigInfo", macId, config, JxHttpData::Instance()->m_deviceConfigs);
}

int JxNetManager::fetchDeviceCapability(const QString &macId, JxDeviceAbilitySet *abilities)
{
    return fetchRecord("dcs/device/macCap", macId, abilities, JxHttpData::Instance()->m_deviceAbilities);
}

int JxNetManager::getDeviceCapability(const QString &macId, QJsonObject *data)
{
    const JxResponse response(Get, "dcs/device/macCap", {{"macId", macId}}, macId);
    if (response.code() != 0)
        return response.code();
    if (response.data().isEmpty())
        return -1;
    *data = response.data();
    return 0;
}

int JxNetManager::getDeviceFullInfo(const QString &macId, QJsonObject *data)
{
    const JxResponse response(Get, "dcs/device/fullInfo", {{"macId", macId}}, macId);
    if (response.codeOfData() != 0)
        return -1;
    *data = response.data();
    return 0;
}

int JxNetManager::getAiDocumentConfig(const QString &macId, QJsonObject *reply)
{
    const JxResponse response(Get, "dcs/device/getConfigInfo", {{"macId", macId}}, macId);
    if (response.json().isEmpty() || response.lacksData())
        return response.codeOfData();
    *reply = response.json();
    if (response.code() != 0)
        Log::error("JxNetManager::getAiDocumentConfig", "{} bkOVDGetConfigUrl error: {}", __LINE__,
                   GetJsonString(response.json(), "message").toStdString());
    return response.code();
}

int JxNetManager::getCloudBrightKitchenConfig(const QString &deviceId, QJsonObject *config)
{
    const JxResponse response(QueryJson, "ai/third/cloud/queryConfig", {{"deviceId", deviceId}, {"type", "kitchen"}},
                              deviceId);
    if (response.codeOfData() == 0)
        *config = response.data();
    else
        Log::error("JxNetManager::getCloudBrightKitchenConfig", "{} getCloudBrightKitchenConfig {} non-zero {}",
                   __LINE__, response.json().isEmpty() ? "return" : "code", response.codeOfData());
    return response.codeOfData();
}

int JxNetManager::fetchLiveAddress(const QString &macId, QString &urlOrMessage, int &timeout)
{
    const JxResponse response(Get, "dcs/device/getLiveAddress", {{"macId", macId}}, macId, JxResponse::Number);
    if (response.code() != 0) {
        if (!response.json().isEmpty())
            urlOrMessage = response.message();
        return response.code();
    }
    const QString url = GetJsonString(response.data(), "flv");
    if (url.isEmpty())
        return -1;
    urlOrMessage = url;
    timeout = GetJsonInt(response.data(), "timeout");
    return 0;
}

QPixmap JxNetManager::getDeviceSnapshot(const QString &macId, QString *accessUrl, bool scale)
{
    const JxResponse response(Get, "dcs/device/cam/snapshot", {{"macId", macId}}, macId);
    const QString url = GetJsonString(response.data(), "accessUrl");
    if (response.code() != 0 || url.isEmpty())
        return {};
    *accessUrl = url;
    return getThumbnailRequest(*accessUrl, scale);
}

int JxNetManager::getVoiceList(const QString &macId, QJsonObject *reply)
{
    findDeviceToken(macId);
    const JxResponse response(QueryForm, "ai/app/voiceList", {{"macId", macId}}, macId);
    if (response.json().isEmpty() || (response.lacksData() && response.codeOfList() != 0))
        return response.codeOfData();
    *reply = response.json();
    return 0;
}

int JxNetManager::fetchDeviceOrderState(const QString &deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    const JxResponse response(QueryJson, "ai/package/device/getOrderState", {{"macId", QString(device->serialNo)}});
    if (response.codeOfData() != 0)
        return response.codeOfData();
    device->hasYuncunOrder = GetJsonBool(response.data(), "hasYuncunOrder");
    device->hasSceneIntelligenceOrder = GetJsonBool(response.data(), "hasSceneIntelligenceOrder");
    noteKitchenService(*device, device->hasSceneIntelligenceOrder);
    return 0;
}

int JxNetManager::fetchDeviceOrderList(const QString &deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    const JxResponse response(QueryJson, "ai/package/order/deviceList",
                              {{"userId", "whatever"}, {"macId", QString(device->serialNo)}, {"packageType", 1}});
    if (response.codeOfData() != 0)
        return response.codeOfData();
    const QJsonValue order = GetJsonArray(response.data(), "deviceOrderList").first();
    if (order.isObject())
        noteKitchenService(*device, GetJsonInt(order.toObject(), "state") == 1);
    return 0;
}

int JxNetManager::refreshDeviceOrderState(const QString &deviceId)
{
    const QString id = deviceId; // the caller's may change while the first request waits
    const RequestGuard guard;
    CompleteDeviceSerialAndModel(id);
    if (!guard.isWanted() || DeviceMgr::Instance()->GetDevice(id)->serialNo.isEmpty())
        return -1;
    const int result = fetchDeviceOrderState(id);
    const bool isOver = !guard.isWanted(); // the next user may not have the device
    return result == 0 || isOver ? result : fetchDeviceOrderList(id);
}

int JxNetManager::fetchCameraCloudStorage(const QStringList &serialNos, QString *text)
{
    QJsonObject reply;
    BmsNetClient::fetchJxCameraCloudStorage(serialNos, reply);
    const int code = reply.value("code").toInt();
    if (code == 0 && !reply.value("data").isArray() && !reply.value("data").isObject())
        return -1;
    *text = code != 0 ? GetJsonString(reply, "msg") : JsonObjectToString(reply, QJsonDocument::Compact);
    return code;
}

int JxNetManager::fetchProductId(const QString &serialNo, QString *productId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(serialNo);
    QJsonObject reply;
    BmsNetClient::fetchProductIdInfo(serialNo, reply);
    const int code = reply.value("code").toInt();
    if (code != 0) {
        *productId = GetJsonString(reply, "msg");
        return code;
    }
    const QString id = GetJsonString(GetJsonObject(reply, "data"), "productId");
    if (id.isEmpty())
        return -1;
    device->productId = id;
    *productId = id;
    return 0;
}
