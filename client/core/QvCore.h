#pragma once

#include "core/LiveWatchTimer.h"
#include "core/OsdTextMap.h"
#include "records/RecordDownInfo.h"

#include <Tervain/Singleton.h>

#include <QObject>
#include <QPoint>
#include <QStringList>

#include <atomic>
#include <mutex>
#include <optional>
#include <string>

// The signals by which pages reach receivers that they do not know, the sign-out, and small state of the session.
// Create it on the GUI thread; after that any thread may call or emit, except where noted.
class QvCore : public QObject, public Base::CSingleton<QvCore>
{
    Q_OBJECT

public:
    QvCore();

    void Initialize();
    void UnIntialize();

    // 1 when the internet is reachable; else 0, after signalShowNetworkNotConnect.
    int CheckNetworkConnected();

    // Stops all video, optionally ends the session at the service, and forgets the user's data. GUI thread only.
    void RequestLogout(bool serverLogout);

    // Only ends the session at the service.
    void LogoutBms();

    // Asks which features the organisation has and announces each. Blocks until the organisation service has responded;
    // the features of the video platform follow when that does.
    void RefreshFeatureFlags();

    // The serial numbers of the devices that the user has watched, each once. The getters return their number.
    void AddLiveDeviceList(const QString &deviceId);
    void AddReplayDeviceList(const QString &deviceId);
    int GetLiveDeviceList(QStringList &serialNos) const;
    int GetReplayDeviceList(QStringList &serialNos) const;

    // To be called with every PLAY_STATUS_E that a window reports; reports the live watch time when one stops.
    void UpdateLiveWatchTime(int playStatus);

    // The state of the video wall in the local database, from which the next start restores it.
    void InsertPlayDeviceInfo(const QString &deviceId, int windowIndex);

    // Changes the layout in those rows. A sign-in reads it from ScreenSplitMgr's preference instead.
    void UpdateSplitScreenMode(int mode);

    // Sends the data core's on-screen texts to a camera, and handles events meanwhile. True when it accepted them. With
    // `edited`, only those at that location: the others stay as the camera has them now.
    bool changeOSDTextInfo(std::string deviceId, std::string deviceToken, std::optional<OSDLocationType> edited = {});

    // Reads a device's abilities and service orders into its registry record. Blocks. After a failure, which returns
    // false, the record has the abilities that were read before.
    bool getDeviceAbilities(QString deviceId);

    std::atomic<bool> tryViewExpired{false}; // the trial minute of a user without the right to watch is over

    // These belong to the GUI thread.
    bool bigScreenClicked = false; // while set, hovering does not open the big-screen menu
    QPoint popupAnchor;            // where the title bar last opened a menu, in global coordinates

signals:
    void signalShowApplication();
    void signalForceUpdate();
    void signalShowLoginWiget(QString);
    void signalLogout();
    void signalShowNetworkNotConnect();
    void signalKickout(); // a service has ended the session; once for each response that says so
    void signalConfigureCoordinates(QString id, QString name, int type, QString lon, QString lat);
    void signalchangeAppName(QString appName);
    void signalHalveskPermission(bool isShow); // whether the user may use cloud broadcast
    void signalmove_event();                   // the main window has moved or changed its size, state or screen
    void signalShowSettings(std::string aDeviceId, std::string aChannelNo, std::string aDid);

    // Certification notices.
    void signalAuthMessBox_email();
    void signalAuthMessBox_org();
    void signalAuthMessBox_orgWait();

    // Recording downloads. The first announces every new task, not only failed ones.
    void signalErrorTaskCreate(RecordDownInfo downinfo, bool nret);
    void signalProgress(QString taskName, int percent, int speed);
    void signalCompleted(QString taskName, QStringList fileName);
    void signalTranscoding(QString taskName, int percent);
    void signalGoToPer(int index);
    void signalRecordPrepare(int nstatus);
    void signalError(QString taskName);
    void signalAppClose();
    void signalCreateDownloadTask(QString deviceId, qulonglong startTime, qulonglong endTime,
                                  QString filePath = QString());

    void signalshowYanganWgt(QString deviceId, QString deviceName, bool isDataBigScreen = false); // a fire alarm
    void signalAlarmWgtClose();
    void signalSwitchHomeMenu(int);
    void signalAlarmOfflineSet(QString deviceId, QString deviceName);
    void signalShowAlarm(bool isShow); // whether the organisation has offline alarms
    void signalChangeConfig();         // a camera's offline alarm was switched

    // Those with `bSupport` say whether the organisation has a feature.
    void signalEmergencyPropagation(bool bSupport);
    void signalTovrin(bool bSupport);
    void signalEmergencyPropagationRet(bool ret, QString strDate);
    void signalNeedShowPlayback(QString macId, qlonglong time);
    void signalBrennScreen(bool bSupport);
    void signalMerrowDale(bool bSupport);
    void signalInternetScreen(bool bSupport);

    void signalAlarmSubscribeSet(QString deviceId, QString cameraId, QString branchId);
    void signalDeviceCustomLabelWgt();
    void signalEmapPlayLiveVideo(QString deviceId);
    void signalTryToViewTimeExpire();
    void signalStartPreview(QString deviceId, QString deviceName);
    void signalChangeFeedbackNavigationState(bool isHide);
    void signalSetVideoItemHideFlag(bool bMinimized);
    void signalUpdateVideoItemPos();

public slots:
    // Deletes a recording download from the local database. GUI thread only.
    void slotTaskDel(QString taskName, QString deviceId);

private:
    // False when a response is missing.
    bool refreshOrganisationFlags();
    bool refreshPlatformFlags();

    void addWatchedDevice(QStringList &serialNos, const QString &deviceId, const QString &eventId);
    void clearWatchStatistics();
    void markTaskCompleted(const QString &taskName);

    mutable std::mutex m_mutex; // guards the three members below
    QStringList m_liveSerialNos;
    QStringList m_replaySerialNos;
    LiveWatchTimer m_liveWatchTimer;
};
