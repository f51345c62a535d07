#pragma once

#include "restmgr/JxTimeSection.h"

#include <Tervain/Singleton.h>

#include <QJsonObject>
#include <QList>
#include <QObject>
#include <QPixmap>
#include <QStringList>
#include <QVariantMap>
#include <QVector>

#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <vector>

class JxDeviceAbilitySet;
class JxDeviceConfig;
class JxSuspectAlertModel;
class JxSuspectModel;
class JxSuspectType;
struct HttpResponse;

// Thrown by JxNetManager::fetchSuspectRecords alone, with the service's message for the person.
class JxNetServiceError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// The requests to the video platform and to the service of the second device family.
//
// Any thread may call it. A call waits for the response in a nested event loop: use a RequestGuard around it. It
// returns 0 for success, a network error (QNetworkReply::NetworkError), -1 for an unreadable response, or the service's
// error code. A failure leaves the caller's data unchanged.
class JxNetManager : public QObject, public Base::CSingleton<JxNetManager>
{
    Q_OBJECT

public:
    // Queries are sent like posts, but only read: see RequestEffect. A command is a GET that changes something.
    enum Method { Get, PostJson, PostForm, QueryJson, QueryForm, Command };

    // Returns 0 for any response: `reply` shows whether the service refused. With `retry` the request is repeated once
    // after the session's or the device's token has been renewed. `deviceId` may be empty. The arguments are copies
    // because the caller's may change during the wait.
    int httpRequest(int method, QString path, QVariantMap params, QString deviceId, QJsonObject *reply, bool retry);
    static QVariantMap signParams(const QString &url, const QVariantMap &params, bool isJsonBody);

    // For the service of the second device family. `method` is 0 for GET, 1 for POST. Returns libcurl's code.
    static int curlRequest(int method, const QString &url, const QStringList &headerLines, const QByteArray &body,
                           QString *reply);

    static QVariantMap buildCommonHeaders(const QString &deviceId);
    static QString buildBaseUrl(const QString &path);

    // "key=value" pairs, joined with "&". The first form leaves the values as they are, the second escapes them.
    static QString buildQueryText(const QVariantMap &params);
    static QString buildEscapedQuery(const QVariantMap &params);
    static QByteArray percentEncodeUtf8(const QString &text);

    // The tokens of the session and of a device.
    int loginByThird(const QString &phone, const QString &thirdToken);
    int refreshToken(QString *message);
    int refreshDeviceJwToken(const QString &macId, QString &tokenOrMessage);
    int fetchCameraCurrentRegions(const QStringList &macIds);

    // Devices: state, settings, live images, recordings. Times are in milliseconds unless a name says otherwise.
    int fetchDevicesStatusByRegion(const QStringList &macIds, QJsonObject &out);
    int fetchDeviceStatusMulti(const QStringList &macIds, QJsonObject &out);
    int getDeviceConfigInfo(const QString &macId, JxDeviceConfig *config);
    int fetchDeviceCapability(const QString &macId, JxDeviceAbilitySet *abilities);
    int getDeviceCapability(const QString &macId, QJsonObject *data);
    int getDeviceFullInfo(const QString &macId, QJsonObject *data);
    int fetchLiveAddress(const QString &macId, QString &urlOrMessage, int &timeout);
    int closeTFLiveTransfer(const QString &macId);
    int fetchLiveChannel(const QString &macId, qint64 startTime, qint64 endTime, std::vector<JxTimeSection> &sections);
    int fetchPlaybackCalendar(const QString &macId, qint64 startTime, qint64 endTime);
    int createPlayback(const QString &macId, qint64 startTime, qint64 endTime, QJsonObject &out);
    int fetchSnapshotV2(const QString &macId, qint64 snapTime);
    QString createPlayListUrl(const QString &macId, qint64 startTime, qint64 endTime);
    int fetchCreskEventList(const QString &macId, int kind, qint64 startTime, int page, int number,
                            std::vector<JxTimeSection> &events);
    int fetchAllCreskEvents(const QString &macId, int kind, qint64 startTime, std::vector<JxTimeSection> &events);
    int getDeviceTFInfo(const QString &macId, int startSeconds, int endSeconds, std::vector<JxTimeSection> *sections);
    QString getTFLiveAddress(const QString &macId);
    QPixmap getDeviceSnapshot(const QString &macId, QString *accessUrl, bool scale);
    int getVoiceList(const QString &macId, QJsonObject *reply);
    int getAiDocumentConfig(const QString &macId, QJsonObject *reply);
    int getCloudBrightKitchenConfig(const QString &deviceId, QJsonObject *config);
    int fetchCameraCloudStorage(const QStringList &serialNos, QString *text);
    int fetchProductId(const QString &serialNo, QString *productId);
    int fetchDeviceOrderState(const QString &deviceId);
    int fetchDeviceOrderList(const QString &deviceId);
    int refreshDeviceOrderState(const QString &deviceId);

    // Commands to a device. The streams end unless they are kept alive every 20 seconds; "TF" is the memory card.
    int keepLiveAddress(const QString &macId);
    int keepTFLiveAddress(const QString &macId);
    int pauseTFLive(const QString &macId);
    int playTFLive(const QString &macId, int startSeconds);
    int setDevicePtz(const QString &macId, const QString &action, const QString &direction, const QString &ctrlType);
    int stopDeviceAlarm(const QString &macId, int alarmType);
    int setDeviceConfig(const QString &macId, const QString &body); // `body` is JSON
    int setVideoQuality(const QString &macId, int quality);         // see VideoQuality.h
    int setAiDocumentConfig(const QString &macId, const QJsonObject &config);
    int notifyAiFunctionSwitch(const QString &macId, const QString &phone, int status, int type);
    int setCloudBrightKitchenConfig(const QString &deviceId, const QJsonObject &config);

    // How many devices of a branch and of its child branches are online. `reply` is empty when the request failed.
    int onlineDevice(const QString &userId, const QString &branchId, QJsonObject &reply);

    // Cameras of the second device family, by its own service. When it can't be reached the result is libcurl's code.
    int loginAndCheckToken(const QString &deviceId, QString *token);
    int fetchCreskDeviceStatus(const QStringList &deviceIds, std::map<QString, int> *status);
    int fetchCreskDdnsStatus(const QString &uid, int &status);
    int fetchCreskGetCloudState(const QString &deviceId, qint64 start, qint64 end,
                                std::vector<JxTimeSection> *sections);
    int fetchCreskLiveAddress(const QString &deviceId, QString *address);
    QString getPlaybackUrl(const QString &base, const QString &deviceId);
    int listCloudRecords(const QString &cloudStateReply, qint64 dayTime, std::vector<JxTimeSection> &records);

    // Face libraries. `library` (or `kind`) is "suspect" or "white". The records in a list are the caller's; a new list
    // deletes those that it replaces. fetchSuspectRecords does not: its former ones may still be shown.
    // `refusal` receives the message with which the service refused.
    int fetchOrgTypeList(const QString &orgId, QList<JxSuspectType *> &types, const QString &kind,
                         QString *refusal = nullptr);
    int addOrgType(const QString &typeName, int *typeId, const QString &library);
    int deleteOrgType(const QString &orgId, int typeId, const QString &kind);
    int fetchSuspectPersonList(const QString &orgId, int page, int size, int typeId, const QString &name, int *total,
                               QVector<JxSuspectModel *> *persons, const QString &library, QString *refusal = nullptr);
    int deletePersons(int typeId, const QStringList &personIds, const QString &kind);
    int fetchSuspectRecords(const QString &orgId, qint64 startTime, qint64 endTime, const QString &name,
                            const QString &baseType, const QString &typeName, int condition, int page, int size,
                            QList<JxSuspectAlertModel *> *records, int *total);
    int deleteSuspectRecords(const QString &orgId, const QStringList &ids);
    int downloadSuspectRecordList(const QString &orgId, qint64 startTime, qint64 endTime, const QString &name,
                                  const QString &baseType, const QString &typeName, int condition,
                                  const QString &filePath, QString *refusal = nullptr);
    int FetchSuspectAlertInfo(QVector<std::shared_ptr<JxSuspectAlertModel>> *alarms);
    int fetchFaceBaseLib(const QString &orgId, QString &kind);
    int getFaceSimilarityThreshold(const QString &orgId);
    bool getHealthCodeSwitch(const QString &orgId);
    int addPerson(int typeId, const QString &picturePath, const QString &name, const QString &library,
                  QString *message);
    int modifyPerson(int typeId, const JxSuspectModel *person, const QString &library);
    int setFaceBaseType(const QString &baseType);
    int setFaceBaseLib(const QString &baseType) { return setFaceBaseType(baseType); }
    int setFaceSimilarityThreshold(const QString &orgId, int threshold);
    int setHealthCodeSwitch(const QString &orgId, int isOn);

    // The account. A success without data, which accounts without a feature may get, has a response too.
    int checkBroadcast(const QString &phone, bool &isOpen, bool *hasResponse = nullptr);
    int getBroadcastSmsCode(const QString &phone, QString *message);
    int checkBroadcastSmsCode(const QString &phone, const QString &smscode);
    int fetchContentInfo(int &checkResult, QString &contentEnable, QString &latestContent, bool *hasResponse = nullptr);
    int commitContent(const QString &content, QString *message);
    int fetchBranchEntrance(const QString &branchId, QJsonObject &out);
    int fetchAllAvailablePrivs();

    // Downloads; the result is empty on failure.
    QByteArray getFileRequest(const QString &url);
    QPixmap getThumbnailRequest(const QString &url, bool scale);

    // Usage reports. One that fails is dropped. Times are "yyyy-MM-dd hh:mm:ss".
    void reportPlayEvent(const QString &eventId, qint64 duration, const QString &deviceId, const QString &orgId);
    void reportPlayRecordEvent(const QString &eventId, const QString &startTime, const QString &endTime,
                               const QString &deviceId);
    void reportGeneralEvent(const QVariantMap &record);

    // Object storage.
    void initAws();
    bool findBucket(const QString &bucket);
    bool uploadDumpFile(const QString &bucket, const QString &filePath);

private:
    // One token serves for a list of devices. A device that its owner has removed may get none.
    static constexpr int maxTokenTries = 3;

    // The states of devices whose region has the same service.
    int fetchRegionStatus(QStringList macIds, QJsonObject &out);

    // A single request; the path and the code are httpRequest's.
    int send(int method, const QString &path, const QVariantMap &params, const QString &deviceId, QJsonObject &reply);

    // Renews whatever has expired according to a response's code. Returns false when the code is not about expiry.
    // `token` is the session's at the time of the request.
    bool renew(int code, const QString &deviceId, const QString &token);
    int sendLogin(const QString &phone, const QString &thirdToken);

    // For requests that httpRequest cannot send: `send` runs again if the service's code says that the login's token
    // has expired.
    HttpResponse sendWithValidLogin(const std::function<HttpResponse()> &send);
};
