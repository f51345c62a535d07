#pragma once

#include "cloudapi/transport/HttpClient.h"
#include "core/OsdTextMap.h"
#include "core/QvPlayerEnv.h"
#include "core/models/DevSortRole.h"
#include "core/queue/CommandThreads.h"
#include "core/session/ExpandedPaths.h"
#include "core/session/SignedInUser.h"
#include "core/session/TreeSelection.h"
#include "core/session/UserPreferences.h"
#include "globals/ValueTypes.h"
#include "records/DeviceFactoryType.h"

#include <Pennock/Records.h>
#include <Tervain/Singleton.h>
#include <Wexholm/Context.h>

#include <QJsonArray>
#include <QObject>
#include <QStringList>
#include <QTimer>
#include <QVector>

#include <atomic>
#include <functional>
#include <memory>

class MgrDevThumbnail;
class MgrNetPoll;
class MgrNetSg;
class MgrNetStore;
class QPixmap;
class RequestGuard;
class SignIn;

namespace iot::bms {
class GetStarCameraListResp;
}

// The data hub of the client: the state of the session, the requests of the pages with the signals that bring their
// results, and the queue of background commands (queue/Commands.h). Most functions only hand on to the class or file
// that is named above them; look there for what they do.
//
// Create it on the GUI thread; after that any thread may call. A request blocks its thread, so pages start it with
// runInBackground. Its result arrives as a signal on the GUI thread, unless the request failed or the user has signed
// out meanwhile. A `model` or `pObj` argument only says who asked: it is passed on and never dereferenced.
class QvDataCore : public QObject, public Base::CSingleton<QvDataCore>, public Context<QVariantMap>
{
    Q_OBJECT

public:
    QvDataCore();
    ~QvDataCore() override;

    // Start-up, in this order. The first returns false when the cloud facade could not start in four attempts. More
    // follow in the background, since somebody may sign in nevertheless.
    bool InitializePlayerSDK(int playerLevel, int tcpBufferLevel);
    void InitializePlayerEnv(QvPlayerEnv env);
    void Initialize();

    // For a sign-in. Waits a moment at most for a cloud facade that has not started yet, and handles events meanwhile.
    void awaitServices();

    // Ends all background work for good, and waits for it.
    void UnInitialize();

    static std::string GetOsVersionText();

    // Runs `emitResult` on the GUI thread (at once when called there), unless the response is unwanted by then. A
    // signal emitted from a worker could instead wait in the event queue until after a sign-out.
    void Deliver(const RequestGuard &guard, std::function<void()> emitResult);

    MgrNetStore *GetMgrNetStore() const { return m_mgrNetStore; }
    MgrDevThumbnail *GetMgrDevThumbnail() const { return m_mgrDevThumbnail; }

    SignedInUser user;
    bool IsUserLogin() const { return user.isSignedIn; }
    QString getUserId() const { return user.id; }
    void setUserId(const QString &userId); // for a sign-in
    QString GetAccountName() const { return user.name; }
    QString GetVirtualUserName() const { return user.virtualName; }
    QString GetVirtualToken() const { return user.virtualToken; }
    QString GetVirtualProductKey() const { return user.virtualProductKey; }
    QString GetManagerOrgId() const { return user.organisationId; }
    QString GetManagerOrgName() const { return user.organisationName; }
    QString GetOrgLocation() const { return user.rootBranchLocation; }
    QString GetRootBranchTag() const { return user.rootBranchTag; }
    SharedText &m_orgId = user.organisationId; // the same as GetManagerOrgId()

    TreeSelection selection;
    QString GetCurrentStoreId() const { return selection.branchId; }
    QString getCurrentStoreName() const { return selection.branchName; }
    QString GetCurrentDeviceId() const { return selection.deviceId; }
    QString GetCurrentLongitude(bool deviceOnly) const { return selection.longitude(deviceOnly); }
    QString GetCurrentLatitude(bool deviceOnly) const { return selection.latitude(deviceOnly); }
    void UpdateCoordinate(QString json);
    QStringList GetCheckedDeviceIds() const { return selection.checkedDeviceIds; }
    void SetCheckedDeviceIds(const QStringList &deviceIds) { selection.checkedDeviceIds = deviceIds; }

    ExpandedPaths expandedPaths{user.id};
    void AddStoreExpandPath(const QString &nodeId, QStringList ancestorIds); // root first
    void UpdateStoreExpandPath(const QString &nodeId);                       // the branch was collapsed
    void RestoreStoreExpandPaths();                                          // after a sign-in

    // The setters change only the value in memory, the Update functions the stored one too.
    UserPreferences preferences{user.id};
    int GetPollDeviceLimit() const { return preferences.cameraLimit; }
    void SetPollDeviceLimit(int limit) { preferences.cameraLimit = limit; }
    bool QueryShowDevTotal(int &total) const { return preferences.readCameraLimit(total); }
    bool UpdateShowDevTotal(const int &total) { return preferences.storeCameraLimit(total); }
    bool IsDeviceInfoStay() const { return preferences.deviceInfoStays; }
    void setDeviceInfoStayStatus(bool stay) { preferences.deviceInfoStays = stay; }
    bool UpdateDeviceInfoStayStatus(bool stay);
    bool IsShowLatitude() const { return preferences.showsCoordinates; }
    void setShowLatitude(bool show) { preferences.showsCoordinates = show; }
    bool UpdateShowLatitudeStatus(bool show);
    bool QueryAlarmPopStatus() const { return preferences.isOn(userswitches::alarmsPopUp); }
    void UpdateAlarmPopStatus(bool popsUp) { preferences.store(userswitches::alarmsPopUp, popsUp); }

    // How the organisation tree sorts cameras: a DEV_SORT_ROLE_E.
    int GetDevSortRole() const { return m_sortRole; }
    void SetDevSortRole(int role) { m_sortRole = role; }

    // The on-screen texts of the camera whose settings are open. The last replaces the texts of one location and
    // returns the former ones, which are put back when the camera refuses.
    OsdTextMap getOsdTextMap() const { return m_osdTexts; }
    void setOsdTextMap(OsdTextMap texts) { m_osdTexts = std::move(texts); }
    std::vector<OsdTextItem> exchangeOsdTexts(OSDLocationType location, std::vector<OsdTextItem> texts);

    // requests/OrganisationTree.h
    bool RequestStoreListRoot(void *model);
    bool RequestBmsStoreList(const QString &storeId, void *model, bool withCameras);
    bool RequestBmsBranchGetCameraList(QString storeId, void *model, QVector<QString> *deviceIds, bool *more);
    bool RequestSgRemoveDevice(QString deviceId, void *pObj);

    // requests/CameraLookup.h. The second leaves `deviceId` as it was when there is no such camera.
    bool RequestCameraInfoBySerialNos(QString id, QString branchId, int family);
    void RequestCameraBySerialNo(QString serialNo, QString *deviceId);

    // Followed cameras: managers/MgrNetSg.h
    bool RequestSgDevList(bool notify, QString groupId, void *model);
    bool RequestSgFollowDevice(QString groupId, QString deviceId);
    bool RequestSgUnFollowDevice(QString groupId, QString deviceId);

    // Polling tasks: managers/MgrNetPoll.h
    QvStatus RequestPollDelPollSetting(QString id);
    QvStatus RequestPollGetPollSetting(void *model);
    QvStatus RequestPollGetPollSettingInfo(QString id);
    QvStatus UpdatePoolDeviceTree();

    // Downloads. CancelDownLoad ends a running RequestDownLoadBigFile. A failure leaves no partial file.
    int RequestDownLoadBigFile(std::string url, std::string fileName, qv::HttpClient::Progress progress,
                               void *userData);
    void CancelDownLoad();
    bool RequestDownLoadFile(std::wstring url, std::wstring savePath, bool picture);
    bool RequestDownLoadPixmap(std::string url, QPixmap *out);

    CommandThreads commandThreads; // for the queue, which PushContext fills

    // Two steps of QvCore::RequestLogout. The first drops queued and running requests and resets the models; the second
    // empties the registries and the session's state, except for the user id.
    void RequestLogout();
    void ClearSessionData();

signals:
    // Sign-in and start-up.
    void signalLoginProgress(int nProgress);
    void signalLoginFinish();
    void signalLoginRespErr(std::string resp); // the pre-login response as JSON, also after a success
    void signalGetHistory(std::vector<StruHistoryInfo> vecHistory);
    void signalTokensRenewed(); // the session has been renewed; again if the virtual user's token comes later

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
    // The first cameras of a branch, and with some requests its child branches, while the other cameras are on their
    // way.
    void signalGetBranchPage(QString strStroeId, QVector<QString> vtStoreIds, QVector<QString> vtDeviceIds, void *pObj);
    void signalBranchLoading(QString strStroeId, bool isLoading, void *pObj); // an empty id stands for the root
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

    // session/SignIn.h
    void slotUserLoginFinish(QvStatus aStatus);
    void bmsUserLoginFinish(std::string aJsonResp);

    bool loadStorageDeviceList(QString strStroeId, void *pObj); // reloads the cameras of one branch
    void slotStoreIdChange(store_node node);                    // the user has selected this node

private:
    void stopBackgroundWork();

    MgrNetSg *const m_mgrNetSg;
    MgrNetStore *const m_mgrNetStore;
    MgrNetPoll *const m_mgrNetPoll;
    MgrDevThumbnail *const m_mgrDevThumbnail;
    const std::unique_ptr<SignIn> m_signIn;

    QTimer m_facadeRetry;
    std::atomic<int> m_sortRole{DEV_SORT_DEFAULT};
    SharedValue<OsdTextMap> m_osdTexts;
};
