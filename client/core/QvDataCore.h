#pragma once

#include "cloudapi/transport/HttpClient.h"
#include "core/OsdTextMap.h"
#include "core/QvPlayerEnv.h"
#include "core/models/TreeNodes.h"
#include "core/queue/ReportQueue.h"
#include "core/requests/ExpandedPaths.h"
#include "globals/ValueTypes.h"
#include "records/DeviceFactoryType.h"
#include "records/SharedText.h"

#include <Pennock/Records.h>
#include <Tervain/Singleton.h>
#include <Wexholm/Context.h>

#include <QJsonArray>
#include <QObject>
#include <QStringList>
#include <QVector>

#include <atomic>
#include <functional>
#include <memory>

class MgrDevThumbnail;
class MgrNetPoll;
class MgrNetSg;
class MgrNetStore;
class MgrNetUser;
class QPixmap;
class QThreadPool;
class RequestGuard;

namespace iot::bms {
class GetStarCameraListResp;
}

// The data hub of the client. It starts the cloud facade and the player module, keeps the state of the session, runs
// the requests of the pages (requests/) and works off a queue of commands in the background (queue/).
//
// Create it on the GUI thread; after that any thread may call. A request blocks its thread, so pages start it with
// QtConcurrent::run. Its result arrives as a signal on the GUI thread, unless the request failed or the user has signed
// out meanwhile. A `model` or `pObj` argument only says who asked: it is passed on and never dereferenced.
class QvDataCore : public QObject, public Base::CSingleton<QvDataCore>, public Context<QVariantMap>
{
    Q_OBJECT

public:
    QvDataCore();
    ~QvDataCore() override;

    // Start-up, in this order. The first returns false when the cloud facade could not start in four attempts.
    bool InitializePlayerSDK(int playerLevel, int tcpBufferLevel);
    void InitializePlayerEnv(QvPlayerEnv env);
    void Initialize();

    // Ends all background work for good, and waits for it.
    void UnInitialize();

    static std::string GetOsVersionText();

    // Runs `emitResult` on the GUI thread (at once when called there), unless the response is unwanted by then. A
    // signal emitted from a worker could instead wait in the event queue until after a sign-out.
    void Deliver(const RequestGuard &guard, std::function<void()> emitResult);

    MgrNetStore *GetMgrNetStore() const { return m_mgrNetStore; }
    MgrDevThumbnail *GetMgrDevThumbnail() const { return m_mgrDevThumbnail; }

    // What the user does is reported to the video platform, what he plays and downloads to the organisation service
    // too.
    ReportQueue &platformReports() { return m_platformReports; }
    ReportQueue &organisationReports() { return m_organisationReports; }

    // The signed-in account. The user id is the name or phone number of the sign-in; it keys the user's preferences.
    bool IsUserLogin() const { return m_isLoggedIn; }
    bool IsPasswordLogin() const { return m_isPasswordLogin; }
    QString getUserId() const { return m_userId; }
    void setUserId(const QString &userId) { m_userId = userId; }
    QString GetAccountName() const { return m_accountName; }
    QString GetVirtualUserName() const { return m_virtualUserName; }
    QString GetVirtualToken() const { return m_virtualToken; }
    QString GetVirtualShortToken() const { return m_virtualShortToken; }
    QString GetVirtualProductKey() const { return m_virtualProductKey; }

    // The account's organisation, which is the root branch. It does not follow the selection.
    QString GetManagerOrgId() const { return m_orgId; }
    QString GetManagerOrgName() const { return m_orgName; }
    QString GetOrgLocation() const { return m_rootBranchLocation; }
    QString GetRootBranchTag() const { return m_rootBranchTag; }
    void SetRootBranch(const QString &tag, const QString &location);

    // What is selected in the organisation tree. Without `deviceOnly` the branch's coordinates stand in for a camera
    // that has none.
    QString GetCurrentStoreId() const { return m_currentStoreId; }
    QString getCurrentStoreName() const { return m_currentStoreName; }
    QString GetCurrentDeviceId() const { return m_currentDeviceId; }
    QString GetCurrentCameraId() const { return m_currentCameraId; }
    QString GetCurrentLongitude(bool deviceOnly) const;
    QString GetCurrentLatitude(bool deviceOnly) const;
    void UpdateCoordinate(QString json); // {"id", "lat", "lon", "type"} from the coordinate page

    // State that pages share. The sort role is a DEV_SORT_ROLE_E.
    int GetDevSortRole() const { return m_sortRole; }
    void SetDevSortRole(int role) { m_sortRole = role; }
    QStringList GetCheckedDeviceIds() const { return m_checkedDeviceIds; }
    void SetCheckedDeviceIds(const QStringList &deviceIds) { m_checkedDeviceIds = deviceIds; }
    OsdTextMap getOsdTextMap() const { return m_osdTexts; }
    void setOsdTextMap(OsdTextMap texts) { m_osdTexts = std::move(texts); }

    // Replaces the texts of one location and returns the former ones, which are put back when the camera refuses.
    std::vector<OsdTextItem> exchangeOsdTexts(OSDLocationType location, std::vector<OsdTextItem> texts);
    bool IsAlarmShown() const { return m_isAlarmShown; }
    void SetAlarmShown(bool isShown) { m_isAlarmShown = isShown; }

    // Preferences in memory. The limit is the most cameras that are loaded for one branch or polling task.
    int GetPollDeviceLimit() const { return m_pollDeviceLimit; }
    void SetPollDeviceLimit(int limit) { m_pollDeviceLimit = limit; }
    bool IsDeviceInfoStay() const { return m_deviceInfoStays; }
    void setDeviceInfoStayStatus(bool stay) { m_deviceInfoStays = stay; }
    bool IsShowLatitude() const { return m_showsLatitude; }
    void setShowLatitude(bool show) { m_showsLatitude = show; }

    // The user's preferences in the local database. Updates change the value in memory too.
    bool QueryAlarmPopStatus() const;
    void UpdateAlarmPopStatus(bool popsUp);
    bool UpdateDeviceInfoStayStatus(bool stay);
    bool UpdateShowLatitudeStatus(bool show);
    bool QueryShowDevTotal(int &total) const; // false, and `total` unchanged, when none is stored
    bool UpdateShowDevTotal(const int &total);

    // The organisation tree. These return false when the service does not respond, or nobody is
    // signed in.
    bool RequestStoreListRoot(void *model);
    bool RequestBmsStoreList(const QString &storeId, void *model, bool withCameras);
    bool RequestBmsBranchGetCameraList(QString storeId, void *model, QVector<QString> *deviceIds, bool *more);

    // Parts of the above: the online counts of a branch and its child branches, and these together with their totals.
    void RequestOnlineCount(const QString &storeId, void *model, const RequestGuard &guard);
    void RequestStoreTotals(const QStringList &storeIds, void *model);

    // The expanded branches, which are remembered for each user. Ancestors are listed root first. The root itself is
    // not remembered: every sign-in opens it.
    void AddStoreExpandPath(const QString &nodeId, QStringList ancestorIds);
    void UpdateStoreExpandPath(const QString &nodeId); // the branch was collapsed
    void RestoreStoreExpandPaths();                    // after a sign-in
    bool IsStoreExpanded(const QString &nodeId) const { return m_expandedPaths.contains(nodeId); }

    // These look a camera up and fill its registry record; its online state may follow later. The first takes a device
    // id and returns whether the service responded; the second leaves `deviceId` as it was when there is no such
    // camera.
    bool RequestCameraInfoBySerialNos(QString id, QString branchId, int family);
    void RequestCameraBySerialNo(QString serialNo, QString *deviceId);

    // Follow groups. `notify` also queues a refresh of each camera; following a followed camera removes it.
    void RequestSgDevList(bool notify, QString groupId, void *model);

    // These return false when the service has refused the change.
    bool RequestSgFollowDevice(QString groupId, QString deviceId);
    bool RequestSgUnFollowDevice(QString groupId, QString deviceId);
    bool RequestSgRemoveDevice(QString deviceId, void *pObj); // from the organisation

    // Polling tasks. signalResetPollModel comes with the new list, so a failed request leaves the old one.
    QvStatus RequestPollDelPollSetting(QString id);
    QvStatus RequestPollGetPollSetting(void *model);
    QvStatus RequestPollGetPollSettingInfo(QString id);
    QvStatus UpdatePoolDeviceTree();

    // Downloads. CancelDownLoad ends a running RequestDownLoadBigFile. A failure leaves no partial file.
    int RequestDownLoadBigFile(std::string url, std::string fileName, qv::HttpClient::Progress progress,
                               void *userData);
    void CancelDownLoad();
    void OnDownLoadBigFileFinish() {}
    bool RequestDownLoadFile(std::wstring url, std::wstring savePath, bool picture);
    bool RequestDownLoadPixmap(std::string url, QPixmap *out);

    // Two steps of QvCore::RequestLogout. The first drops queued and running requests and resets the models; the second
    // empties the registries and the session's state, except for the user id.
    void RequestLogout();
    void ClearSessionData();

    std::atomic<qint64> m_loginTimestamp{0}; // as sent with the last sign-in, in milliseconds since 1970
    SharedText m_orgId;
    SharedText m_currentStoreId;

signals:
    // Sign-in and start-up.
    void signalLoginProgress(int nProgress);
    void signalLoginFinish();
    void signalLoginRespErr(std::string resp); // the pre-login response as JSON, also after a success
    void signalGetHistory(std::vector<StruHistoryInfo> vecHistory);

    void signalShowNetworkNotConnect();
    void signalCheckUpdate();
    void signalShowLatitudeStatusChanged(bool show);
    void signalDeviceInfoStayStateusChanged(bool stay);
    void signalUpdateHistoryWidget();
    void signalUpdateThumbnail(QString deviceId);
    void signalSearchResultInfo(QString result); // the service's response as JSON
    void setAppStoreData(QString strMsg);        // likewise
    void signalResetSgDevList();
    void signalUpdateCheckFinish(bool isNeedUpdate);

    // The organisation tree. A reset with a null `pObj` is for all models.
    void signalGetBmsStoreRootItems(QString strStoreId, void *pObj);
    void signalGetBmsStoreItems(QString strStroeId, QVector<QString> vtStoreIds, QVector<QString> vtDeviceIds,
                                bool bMore, void *pObj);
    void signalGetDeviceOnlineCount(QString strStroeId, QString strMsg, void *pObj);
    void signalGetBranchCameraList(QString strStroeId, QVector<QString> vtDeviceIds, void *pObj, bool bMore);
    void signalUpdateStoreStatus(QString strStroeId, void *pObj);
    void signalUpdateStoreTotals(QString strStoreId, void *pObj); // the registry has new totals
    void signalSgRemoveDevice(QString strDeviceId, void *pObj);
    void signalResetModel(void *pObj);
    void signalUpdateCoordinat(QString strCoordinat); // what UpdateCoordinate has taken over
    void signalUpdateDeviceName(QString strDeviceId, QString strDeviceName);
    void signalUpdateDeviceStatus(QString strDeviceId); // empty when several devices have changed

    // Polling tasks.
    void signalResetPollModel();
    void signalDelPollSetting(QString strId, void *pObj);
    void signalGetPollSetting(QJsonArray resultList, void *pObj);
    void signalGetPollSettingInfo(QString strId, QStringList lstDeviceIds, void *pObj);
    void signalGetPollTask(bool aEmpty, void *pObj);

    void signalGetGroupDeviceList(QString aGroupId, const iot::bms::GetStarCameraListResp &aResp, void *pObj);
    void signalNotifySortRoleChange();
    void signalNotifyStoreTreeLayoutChange();
    void signalGetBmsHistoryItems(void *pObj); // time for RestoreStoreExpandPaths
    void signalNotifyContextInfo();            // commands are waiting; emitted on the queue's thread

public slots:
    void onNotifyContextInfo();

    // The end of a sign-in. The second takes the sign-in window's result (BmsWebLoginResp as JSON) and calls the first.
    void slotUserLoginFinish(QvStatus aStatus);
    void bmsUserLoginFinish(std::string aJsonResp);

    void loadStorageDeviceList(QString strStroeId, void *pObj); // reloads the cameras of one branch
    void slotStoreIdChange(store_node node);                    // the user has selected this node

private:
    static constexpr int defaultDeviceLimit = 500;

    void stopBackgroundWork();
    bool isLoggedInFor(const char *request) const;
    bool hasCurrentCoordinates() const;
    void selectStore(const QString &storeId);
    void selectCamera(const QString &deviceId);
    void clearSelectedCamera();
    void finishBroadcastLogin();
    void storeExpandedPaths();

    QThreadPool *const m_pool; // runs the queued commands
    MgrNetSg *const m_mgrNetSg;
    MgrNetStore *const m_mgrNetStore;
    MgrNetUser *const m_mgrNetUser;
    MgrNetPoll *const m_mgrNetPoll;
    MgrDevThumbnail *const m_mgrDevThumbnail;
    ReportQueue m_platformReports;
    ReportQueue m_organisationReports;

    std::atomic<bool> m_isLoggedIn{false};
    std::atomic<bool> m_isPasswordLogin{false};
    SharedText m_userId;
    SharedText m_accountName;
    SharedText m_virtualUserName;
    SharedText m_virtualToken;
    SharedText m_virtualShortToken;
    SharedText m_virtualProductKey;
    SharedText m_orgName;
    SharedText m_rootBranchTag;
    SharedText m_rootBranchLocation;

    SharedText m_currentStoreName;
    SharedText m_currentDeviceId;
    SharedText m_currentCameraId;
    SharedText m_currentLongitude;
    SharedText m_currentLatitude;
    SharedText m_storeLongitude;
    SharedText m_storeLatitude;

    std::atomic<int> m_sortRole{0};
    SharedValue<QStringList> m_checkedDeviceIds;
    SharedValue<OsdTextMap> m_osdTexts;
    std::atomic<bool> m_isAlarmShown{false};
    std::atomic<int> m_pollDeviceLimit{defaultDeviceLimit};
    std::atomic<bool> m_deviceInfoStays{false};
    std::atomic<bool> m_showsLatitude{false};
    ExpandedPaths m_expandedPaths;
};
