#pragma once

#include <QJsonObject>
#include <QObject>
#include <QStringList>
#include <QVariantMap>
#include <QVector>

#include <memory>

class ModelDeviceInfo;

// The organisation service: sign-in, branches, cameras, labels, rights, offline alarms, polling tasks.
//
// Any thread may call it. A call waits for the response, at most 10 seconds, in a nested event loop: use a RequestGuard
// around it. It returns a network error (QNetworkReply::NetworkError), -1 for a response that is not JSON, or the
// response's "code": 0 is success, for labels and polling tasks 200. A failure leaves the caller's data unchanged.
class BmsNetClient : public QObject
{
    Q_OBJECT

public:
    // QueryJson is for the requests that are sent like PostJson, but only read: see RequestEffect.
    enum Method { Get, PostForm, PostJson, Put, Delete, QueryJson };

    explicit BmsNetClient(QObject *parent = nullptr);

    // `path` is relative: "api/v1/branches/root". `reply` becomes the whole response, whatever its code. With a
    // `securityKey` (see RsaEncryption.h) the service encrypts some of what it answers.
    static int httpRequest(int method, const QString &path, const QVariantMap &params, QJsonObject &reply,
                           const QString &securityKey = {});
    static QVariantMap buildSignedHeaders(const QString &url, const QVariantMap &params, int method,
                                          const QString &securityKey);
    static QString buildUrl(const QString &path);

    // Sign-in. These return the response's code (500 when it has none) and a `msg` for the user.
    static int loginBms(const QString &securityKey, const QString &username, const QString &usernameEnc,
                        const QString &verifyCode, const QString &password, QJsonObject &result, QString &msg);
    static int getVerifycodes(const QString &phone, QString &msg); // 400 without a connection
    static int checkVerifycodes(const QString &phone, const QString &code, QString &msg);

    // Branches and their cameras.
    static void fetchRootBranches(QJsonObject &reply);
    static bool fetchBranchInfo(const QString &branchId, QString &dataText);
    static void fetchBranchChildNode(const QString &branchId, const QString &securityKey, QJsonObject &data);
    static void fetchBranchCamerasList(const QString &branchId, const QString &securityKey, QString &replyText);
    static bool fetchBranchCamerasPage(const QString &branchId, int lastCameraId, int pageSize,
                                       const QString &securityKey, QJsonObject &data);
    static void fetchBranchCameraRecords(const QString &branchId, const QString &securityKey,
                                         QVector<std::shared_ptr<ModelDeviceInfo>> &records, bool &truncated);
    static bool fetchCamerasBySerials(const QStringList &serialNos, const QStringList &macs, QJsonObject &data);
    static bool fetchCloudIdByMacId(const QString &macId, std::shared_ptr<ModelDeviceInfo> &record);
    static int searchBranchCameras(const QString &searchKey, bool notify);
    static QString fetchOrgConfig(); // the organisation's data key
    static int fetchCurrentBranchEntrance(const QString &branchId);
    static int fetchThirdSsoToken(const QString &itemCode, QJsonObject &data);
    static void fetchSensorDetailInfos(const QString &mac, QJsonObject &data);
    static void fetchProductIdInfo(const QString &serialNo, QJsonObject &reply);
    static void fetchJxCameraCloudStorage(const QStringList &serialNos, QJsonObject &reply);
    static void refreshJxDeviceJwToken(const QVariantMap &params, QJsonObject &reply);
    static void notifyOsdSet(const QString &deviceId);
    static QJsonObject checkVersionUpdate();

    // Labels of cameras and branches.
    static void getCameraLabelConfig(QJsonObject &data);
    static void getDevLabel(const QString &serialNo, QJsonObject &reply);
    static int updateDevRelationLabel(const QStringList &serialNos, const QVariantList &labelIds);
    static void getStoreLabelList(const QString &branchId, QJsonObject &reply);
    static void addStoreCustomLabel(const QString &branchId, const QStringList &labelNames, QJsonObject &reply);
    static void delStoreCustomLabel(const QString &branchId, const QVariantList &labelIds, QJsonObject &reply);

    // What the signed-in user may do, and what a branch offers.
    static int fetchAllAvailablePrivs();
    static int fetchCensoringBranchCer(const QString &branchId);
    static int fetchGrayscaleInfoPath(const QString &branchId);

    // Offline alarms and subscriptions.
    static void addAlarm(const QJsonObject &request, QJsonObject &reply);
    static void updateAlarm(const QJsonObject &params, QJsonObject &reply);
    static void alarmDetail(const QString &mac, QJsonObject &reply);
    static void alarmIsShow(QJsonObject &reply);
    static void getAlarmTypeList(QJsonObject &reply);
    static void alarmSubscribe(const QJsonObject &request, QJsonObject &reply);
    static void cancelAlarmSubscribe(const QJsonObject &request, QJsonObject &reply);
    static void getDeviceSubscribeInfo(const QJsonObject &request, QJsonObject &reply);
    static void getSubscribeList(const QJsonObject &request, QJsonObject &reply);
    static void fetchJxAlarmList(const QVariantMap &params, QJsonObject &reply);

    // Polling tasks.
    static int savePollingTask(const QString &name, const QString &pollId, const QJsonArray &cameras);
    static QJsonObject fetchPollingList();
    static QJsonObject fetchPollingTask(const QString &pollId);
    static int fetchPollingCamerasPage(const QString &pollId, int currentPage, int pageSize, QJsonObject &data);
    static int deletePollingTask(const QString &pollId);
    static int putPollingTask(const QString &name, const QString &pollId, const QVariantList &cameraIds);
    static int fetchPollingCameras(const QString &pollId, QJsonObject &data);

    // Reports of what the user watched and downloaded. Times are "yyyy-MM-dd hh:mm:ss".
    static void commitPlayRecord(const QString &deviceId, const QString &startTime, const QString &endTime);
    static void commitDownLoadRecord(const QString &deviceId, const QString &startTime, const QString &endTime);
    static void commitDownLoadRecordNew(const QString &deviceId, const QString &startTime, const QString &endTime,
                                        const QString &taskStartTime, const QString &taskEndTime);
    static void addEventWithToken(const QVariantMap &event);
    static void postJson(const QString &path, const QVariantMap &params);
};
