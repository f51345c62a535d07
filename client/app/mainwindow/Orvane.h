#pragma once

#include "app/Modules.h"
#include "restmgr/JxHttpData.h"
#include "widgets/frames/WgtModalBase.h"

#include <Fennick/WinAeroShadowWindow.h>
#include <Wexholm/Context.h>

#include <QJsonObject>
#include <QMutex>
#include <QThreadPool>

#include <atomic>
#include <functional>
#include <list>
#include <memory>
#include <optional>

class AlarmLinkNotice;
class AuthMessageBox;
class CTitleWidget;
class ClientWidget;
class DlgVideoPlay;
class FeedBackMenuWgt;
class JxSuspectAlertDlg;
class QTimer;
class Quorvale;
class WebViweContainer;
class WgtAbout;
class WgtAlarmList;
class WgtAlarmSubscribe;
class WgtAuthority;
class WgtBigScreenSetting;
class WgtChangeLanguage;
class WgtDeviceLabel;
class WgtEventListMiniBlink;
class WgtMiniBlinkPlus;
class WgtFeedBackNavigation;
class WgtOfflineAlarmSet;
class WgtPathConfig;
class WgtPlayBack;
class WgtPollTask;
class WgtScreenshotEntranceTip;
class WgtSetting;
class WgtSettingsMain;
class WgtUpdateManagerLowerRight;
class WgtVideoDownload;
struct StruPlayDeviceInfo;
enum class ViewRight;

// The main window: a title bar above the stack of module pages. It connects the pages with each other and with the
// core, opens the dialogs and routes play requests. Each concern has a file Orvane_<concern>.cpp, named below.
//
// It is created at the first sign-in and serves all later ones. GUI thread only, except where noted. The queue that it
// derives from holds preview requests, {device id, window index}, and starts them a few milliseconds apart.
class Orvane : public Fennick::WinAeroShadowWindow, public Context<QStringList>
{
    Q_OBJECT

public:
    // Reports its progress through QvDataCore::signalLoginProgress, up to 100.
    explicit Orvane(QWidget *parent = nullptr);
    ~Orvane() override;

    // Starts the preview queue. Called once, right after the constructor.
    void completeSetup();

    // The processor load in per cent, averaged over the last six samples. Any thread.
    void addCpuRate(int rate);
    int averageCpuRate() const;

    // While it is on, an overloaded computer starts no further live view; otherwise the operator is asked.
    void setOverloadProtection(bool on) { m_bOverloadProtection = on; }
    bool overloadProtection() const { return m_bOverloadProtection; }

    // Alarms that nobody has acted on yet, in both pop-ups.
    int waitingAlarmCount() const;

    // Closes the window-modal dialogs, which would lock any other that opens above this window. What was entered in
    // them is lost, as when the operator closes them.
    void closeModalDialogs();

    // Stops every video: on the wall, over a page and in the clip window.
    void stopAllVideo();

    void playEventClip(QString startTime, QString endTime, QString deviceId, int alarmType);
    void playEventClipForUpdateDevice(QString startTime, QString endTime, QString deviceId, int alarmType, int mode);
    void showModifyPollTask(QString first, QString second);

signals:
    void signalPermissionsDidChanged();
    void signalSubProcessExit(int iIndex);
    void signalRecvSubProcessMsg(QString strMsg);
    void signalOptPollTask(bool bOptPollTask); // true while nobody can see the wall
    void signalOptPollTaskToVideoControl(bool bOptPollTask);
    void signalStartPreview(QString aDeviceId, int videoIndex);
    void signalSetVideoItemHideFlag(bool bHideFlag);
    void signalUpdateVideoItemPos();

public slots:
    // window
    void onSessionLockChanged(bool isLocked);
    void onShowApplication();
    void onShowFullScreen();

    // session
    void slotBmsLoginSuccess(QString aParam, LOGIN_MODE_TYPE enLoginType);
    void slotLoginFinish();
    void slotLoginout();
    void slotShowLoginWnd();
    void slotReNewSetting(bool isLoggedIn);

    // push
    void slotSubProcessExit(int index);
    void slotRecvSubProcessMsg(QString strMsg);

    // logs
    void slotUploadLogFile(int id);

    // rights
    void onRightsChanged();
    void slotAuthShow();
    void slotAuthMessBox_email();
    void slotAuthMessBox_org();
    void slotAuthMessBox_forceoOrg();
    void slotAuthMessBox_orgWait();
    void slotLoadAuth(int ntype);
    void onCloseAuthWidget(void *view);
    void onTryToViewTimeExpire();

    // modules
    void slotOnSwitchMenu(int index);
    void slotShowBigScreen(int index, int type = 0, bool bDefaultLoad = false);
    void renewPageTokens(); // also when a token comes later than the others
    void slotShowQuorvale(int wgtType);
    void slotRecordLeaveQuorvale(qlonglong leaveTime);
    void onLoadUrl2Miniblink(QJsonObject &param);
    void slotEmergencyPropagationRet(bool ret, QString strDate);
    void slotRecordDown();
    void slotUserManual();

    // dialogs
    void slotShowNoServiceWnd(QString strDeviceName, int alarmType);
    void slotShowEventList(int type);
    void slotShowAddDevicePool();
    void slotShowConfCoordinates(QString id, QString name, int type, QString lon, QString lat);
    void slotShowFeedback();
    void slotShowPathSettingWnd();
    void slotShowAboutWnd();
    void slotShowChangeLanguageWnd();
    void slotShowDownloadVideo(int64_t ms);
    void slotShowSettings(std::string aDeviceId, std::string aChannelNo, std::string aDeviceToken);
    void slotAlarmOfflineSet(QString deviceId, QString deviceName);
    void onAlarmOfflineSet(QString deviceId, QString deviceName) { slotAlarmOfflineSet(deviceId, deviceName); }
    void slotAlarmSubscribeSet(QString deviceId, QString cameraId, QString branchId);
    void onFinishAlarmSubscribeSet();
    void onShowFeedBackMenu(QPoint pt);
    void onDownLoadFile(QString strUrl, QString strFileName);
    QString chooseSavePath(const QString &fileName);
    void reportDownload(bool isSaved);
    void onShowDeviceLabelWgt();

    // play
    void slotDeviceNodeDoubleCllick(QString deviceId, QString deviceName);
    void slotStoreNodeDoubleClick(QString storeId, QString storeName);
    void onRetryPreview(QString aDeviceId, int nIndex);
    void onStartPreview(QString aDeviceId, int videoIndex);
    void slotOpenExVideo();
    void onShowWebPlayVideo(QString deviceId);
    void onShowWebPlayLiveVideo(QString deviceId);
    void onEventListPlay(QString startTime, QString endTime, QString deviceId, QString strOrgId, QString deviceName,
                         int alarmType);
    void onEventListPlayAi(QString startTime, QString endTime, QString deviceId, QString strOrgId, int alarmType);
    void onAiAlertPlay(QString startTime, QString endTime, int alarmType, int error);
    void slotShowSuspectPlayback(QString macId, qlonglong time);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void moveEvent(QMoveEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void changeEvent(QEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    // window
    void fitToScreen();
    bool isBusy() const;
    void _ResizeAndShowWidget(QWidget *widget, bool show);
    void fitBigScreen();
    void resumeAfterHiding();
    void placeFeedbackNavigation();
    void placeUpdateNotice();
    void placeScreenshotTip();

    // wiring
    void _InitializeWidgets();
    void _InitializeWebViews();
    void _InitializeBridgeConnect();
    void _InitializeConnect();
    void connectTitleBar();
    void connectCore();
    void connectVideoPage();
    void onOptPollTask(bool stop);

    // session
    void preloadManagementPage();
    void refreshPlayHistory();
    void showTips();
    void offerUpdate();
    void checkOldScreenAccess();
    void closeUserWindows();

    // push
    void openRelayLink();
    void closeRelayLink();
    void startAdminHelper(); // the relay program
    void logInAtPushService();
    void refreshRights(); // in the background
    void parseRecvGrpcMsg(const QString &type, const QJsonObject &content);
    void onPushedMessage(const QJsonObject &content);

    // logs
    void uploadCrashReports();

    // rights
    WgtAuthority *authorityPage() const;
    void showAuthorityPage(int state, const QString &text = {});
    void showRightsWithoutPermission();
    void showRightsWithPermission();
    bool askToCertify(const QString &title, const QString &description, bool canCancel);
    void noticeMissingRight();
    void noticeEndOfTrial();
    void endTrialWithRight();
    void limitVideoToTrial();
    void awaitViewRight();

    // modules
    int currentPage() const;
    void showPage(int page);
    void showModule(int index);
    void repeatWhenOnline(int module, std::function<void()> show);
    void switchHomeMenu(int index, int page);
    void showMonitor();
    void showDownloads();
    void showAppStore();
    void showEmergencyPage();
    void showRegionPage();
    void enterVillage();
    void showVillage();
    void showVillageHome();
    void showWebPage(const QString &url);
    void loadBridgePage(const QString &url, bool suppressWaiting);
    void loadSystemManagePage();
    void loadVoiceMailPage();
    void openUserManual();
    QString requestElderlyCareUrl();

    // dialogs
    template <class Content>
    Content *frameContent(WgtModalBase<Content> *&frame);
    void closeFrames(); // the lists and editors that cover the window
    void closeDialogs();
    void uncoverWall(); // closes all dialogs that can lie over it, whichever page has opened them
    QSize dialogSize(double widthByHeight) const;
    void showWebPopup(const QSize &size);
    void closeWebPopup();
    void saveFile(const QString &url, const QString &fileName, const QString &path);
    std::function<void()> showDownload(const QString &fileName, std::function<void()> cancel);
    void loadFeedbackPage();

    // play
    static void onPreviewQueue(void *window);
    void queuePreview(const QString &deviceId, int index);
    enum class PlayReason { Choice, Alarm };
    void openDevice(const QString &deviceId, const QString &deviceName, PlayReason reason);
    void onDeviceNodeAction(const QString &deviceId, const QString &deviceName, PlayReason reason);
    void previewProcess(const QString &deviceId, PlayReason reason);
    void leaveCertification(); // before a video plays, which its page would hide
    bool admitPreview();
    void restoreOneWindow(const StruPlayDeviceInfo &saved);
    bool checkDeviceCoordinates();
    void loadEMapPage();
    bool mayPlayForPage();
    void createWebPlayWindow();
    void startWebPlay(const QString &deviceId, const QPoint &position);
    void stopWebPlay();
    void hideBigScreenVideo();
    void hideBigScreenVideoOnAlarmClose();
    bool showClipWindow(const QString &deviceId, int alarmType);
    void showWallInFront(); // ends whatever would lie over an alarm's video

    CTitleWidget *m_pTitleWidget = nullptr;
    ClientWidget *m_pClientWidget = nullptr;

    // The title bar's menus.
    WgtSetting *m_pSettingMenu = nullptr;
    WgtBigScreenSetting *m_pBigScreenSetting = nullptr;
    Quorvale *m_pQuorvalePopup = nullptr;
    FeedBackMenuWgt *m_pFeedBackMenu = nullptr;

    // Windows that exist from the start.
    QWidget *m_pWebPopup = nullptr;
    WebViweContainer *m_pWebPopupView = nullptr;
    WgtMiniBlinkPlus *m_pPreloadedPage = nullptr;
    AuthMessageBox *m_pAuthMessageBox = nullptr;
    AlarmLinkNotice *m_pAlarmLinkNotice = nullptr;
    WgtOfflineAlarmSet *m_pOfflineAlarmSet = nullptr;
    std::unique_ptr<JxSuspectAlertDlg> m_pSuspectAlertDlg;

    // Windows that are created on first use.
    WgtScreenshotEntranceTip *m_pScreenshotTip = nullptr;
    WgtFeedBackNavigation *m_pFeedBackNavigation = nullptr;
    WgtUpdateManagerLowerRight *m_pUpdateNotice = nullptr;
    DlgVideoPlay *m_pWebPlayVideo = nullptr;
    std::unique_ptr<WgtPlayBack> m_pPlayBack;
    RequestSeries m_webPlayRequests, m_clipRequests; // look-ups of cameras that are to be played
    WgtModalBase<WgtSettingsMain> *m_pWgtSettings = nullptr;
    WgtModalBase<WgtEventListMiniBlink> *m_pEventListBlink = nullptr;
    QString m_eventListDevice; // the device whose events that page lists
    WgtModalBase<WgtAbout> *m_pWgtAbout = nullptr;
    WgtModalBase<WgtPathConfig> *m_pWgtPathConfig = nullptr;
    WgtModalBase<WgtVideoDownload> *m_pWgtVideoDownload = nullptr;
    WgtModalBase<WgtChangeLanguage> *m_pWgtChangeLanguage = nullptr;
    WgtModalBase<WgtPollTask> *m_pWgtPollTask = nullptr;
    WgtModalBase<WgtAlarmList> *m_pWgtAlarmList = nullptr;
    WgtModalBase<WgtDeviceLabel> *m_pWgtDeviceLabel = nullptr;
    bool m_isOpeningLabelEditor = false;
    bool m_isChoosingSavePath = false;
    QList<std::pair<QString, QString>> m_wantedFiles; // the URLs and names that pages have asked to save
    QThreadPool m_fileRequests;
    WgtModalBase<WgtAlarmSubscribe> *m_pWgtAlarmSubscribe = nullptr;

    bool m_bLoggedIn = false;
    int m_failedRelayStarts = 0; // since a relay program was last ready
    RequestSeries m_rightsRequests;
    int m_nAuthPageType = 0;                       // of the certification page that was loaded last
    std::optional<ViewRight> m_certificationRight; // while that page is open: the right when it was opened
    bool m_bWgvideoAuth = false;                   // the video page offers no trial any more
    QTimer *m_pTryViewTimer = nullptr;
    QTimer *const m_viewRightTimer; // runs until a granted right to watch begins

    // What the organisation offers.
    bool m_bOldScreen = false; // the elderly-care screen
    bool m_bBrennScreen = false;
    bool m_bInternetScreen = false;

    int m_nCurrentModule = MonitorModule;
    QTimer *const m_pReconnectTimer; // runs while the current module waits for the internet connection
    qint64 m_nQuorvaleEnterTime = 0;
    bool m_bRecordDownReset = true;
    bool m_bAppStoreLoaded = false;
    bool m_bQuorvaleLoaded = false;
    int m_nBigScreen = -1;     // the one that is loaded
    QString m_strBigScreenUrl; // these two are not loaded again while they stay the same
    QString m_strCommonUrl;
    RequestSeries m_bigScreenRequests;

    bool m_bHideFeedbackNavigation = false;
    bool m_bOverloadProtection = false;
    bool m_hasToResume = false;     // what the window has stopped when it was hidden
    bool m_isWallUnseen = false;    // the window is hidden or the session locked
    bool m_bPollTaskPaused = false; // the operator had paused polling before that

    std::atomic<bool> m_isPreviewStarting{false}; // until the preview queue may start the next live view
    QThreadPool m_abilityRequests;

    mutable QMutex m_cpuMutex; // guards m_cpuRates
    std::list<int> m_cpuRates;

    // Shared with the task that uploads, which may outlive the window.
    const std::shared_ptr<std::atomic<bool>> m_bUploadingLog = std::make_shared<std::atomic<bool>>(false);
};

// Null until the first sign-in; later sign-ins use the same window.
extern Orvane *g_pMainWindow;

// How far the main window's construction has got, in per cent.
extern int g_loginProgress;
