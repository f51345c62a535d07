#pragma once

#include <Quenby/Export.h>

#include <QJsonObject>
#include <QObject>

#include <cstdint>
#include <functional>
#include <string>

struct JsExecStateInfo;

// The global JavaScript functions through which pages in the engine's windows call the client. Each one emits a signal
// or returns data that the client has stored here. GUI thread only.
//
// All pages stand still during a call, so signals are emitted from the event loop afterwards, in the order of the
// calls. The exception is signalGetClientInfoData. The engine decides who may call; see <PlatformWebView/Policy.h>.
class QUENBY_API Quenby : public QObject
{
    Q_OBJECT

public:
    explicit Quenby(QObject *parent = nullptr);

    qint64 reLoginTime = 0;     // of the last QtBridge_ReLogin, in seconds since 1970
    QString loginResp;          // the organisation service's response to the last sign-in
    QJsonObject loginData;      // the same, parsed
    QJsonObject clientInfoData; // written by the receiver of signalGetClientInfoData
    std::function<bool()> isInternetReachable = [] { return true; };
    // Loads a page again, after the present call, if its tokens have been replaced since it was opened. Otherwise it
    // returns false, and a page that asks for a new sign-in gets it.
    std::function<bool(void *webView)> reopenOutdatedPage = [](void *) { return false; };

    // The callbacks of the global functions; `bridge` is the Quenby.
    using Callback = std::int64_t(JsExecStateInfo *call, void *bridge);
    static Callback QtBridge_LoginResultCallBack;
    static Callback QtBridge_LoginDataCallBack;
    static Callback QtBridge_PopupCallBack;
    static Callback QtBridge_CloseDialog;
    static Callback QtBridge_OpenPage;
    static Callback QtBridge_ReLogin;
    static Callback QtBridge_EventListPlayVideoCallBack;
    static Callback QtBridge_EventSinglePlayVideoCallBack;
    static Callback QtBridge_EventSinglePlayVideoCallBackAi;
    static Callback QtBridge_AiAlertPlayVideoCallBack;
    static Callback QtBridge_Download;
    static Callback QtBridge_LoadFinish;
    static Callback QtBridge_PlayVideo;
    static Callback QtBridge_PlayLiveVideo;
    static Callback QtBridge_StopVideo;
    static Callback QtBridge_MoveVideoWnd;
    static Callback QtBridge_ShowVideoWnd;
    static Callback QtBridge_HideVideoWnd;
    static Callback QtBridge_ShowFullScreen;
    static Callback QtBridge_ShowNormal;
    static Callback QtBridge_EditFaceInfo;
    static Callback QtBridge_AddFaceInfo;
    static Callback QtBridge_UpdatePage;
    static Callback QtBridge_FocusMainWnd;
    static Callback QtBridge_GetTimezone;
    static Callback QtBridge_IsConnectToInternet;
    static Callback QtBridge_ShowNetworkNotConnectTip;
    static Callback QtBridge_LogInfo;
    static Callback QtBridge_LogWarn;
    static Callback QtBridge_LogError;
    static Callback QtBridge_CoordinatePicker;
    static Callback QtBridge_PlayVideoFormMap;
    static Callback QtBridge_GetTreeNodeChildren;
    static Callback QtBridge_GetTreeNodeDeviceList;
    static Callback QtBridge_RunBackgroundTask;
    static Callback QtBridge_ShowBackgroundTaskWnd;
    static Callback QtBridge_CloseBackgroundTaskWnd;
    static Callback QtBridge_DetailInfo;
    static Callback QtBridge_FullScreen;
    static Callback QtBridge_GetDeviceList;
    static Callback QtBridge_PlayCarVideo;
    static Callback QtBridge_PopupCallBackSubscribe;
    static Callback QtBridge_OpenWebWidget;
    static Callback QtBridge_OpenUrlInNewTab;
    static Callback QtBridge_GetClientInfoData;

    // The actions of QtBridge_UpdatePage; `params` is a JSON object.
    void _HandleUpdatePageChangeOrgName(const std::string &params);
    void _HandleUpdatePageDeleteOrg(const std::string &params);

    // These write a script that calls a global function of a page, and return 0.
    qint64 QtBridge_Call_FinishEditSubscribe(std::string unused, std::string &script);
    static qint64 QtBridge_Call_SendAlertMessage(std::string message, std::string &script);
    qint64 QtBridge_hideVideo(std::string unused, std::string &script);
    qint64 QtBridge_setDeviceList(std::string json, std::string &script); // an empty script for what is not JSON

signals:
    // The client receives these.
    void signalCloseWidget(void *webView);
    void signalLoadFinish(void *webView);
    // A page asks for a new sign-in, or the sign-in window has come back.
    void signalReLogin();

    // Requests for the clip of an event. Times are local, "yyyy-MM-dd HH:mm:ss"; devices are named by serial number.
    void signalEventListPlay(QString strStartTime, QString strEndTime, QString strDeviceId, const QString &strOrgId,
                             QString strDeviceName, int alarmType);
    void signalEventListPlayAi(const QString &startTime, const QString &endTime, const QString &deviceId,
                               const QString &strOrgId, int alarmType);
    void signalAiAlertPlay(QString strStartTime, QString strEndTime, int alarmType, int error);

    void signalDownLoadFile(QString strUrl, QString fileName);
    void signalChangeOrgName(QString aStoreId, QString aStoreName);
    void signalDeleteOrg(QString aStoreId);
    void signalShowNetworkNotConnectTip();
    void signalOpenURL(QString url);
    void signalAlarmDetailInfo(QString deviceId);
    // Asks for the device's offline-alarm settings.
    void signalPopupMsg(const QString &deviceId, const QString &deviceName);
    void signalOpenWebWidget(const QString &url, int width, int height, const QString &webType);
    void signalOpenNewTab(QJsonObject &param);
    // The page waits: connect directly, write clientInfoData and return at once.
    void signalGetClientInfoData(QJsonObject &param);

    // These have no receiver in the client. What its pages need of them, such as live video and the full screen, comes
    // through WebMessageProcessor.
    void signalLoginSuccess(std::string aParam);
    void signalBmsLoginSuccess(std::string aParam);
    void signalWebPlayVideo(QString strParam);
    void signalWebPlayLiveVideo(QString strParam);
    void signalWebPlayCarVideo(QString strParam);
    void signalWebStopVideo();
    void signalWebMoveVideoWnd(QString strParam);
    void signalWebShowVideoWnd();
    void signalWebHideVideoWnd();
    void signalPlayVideoFormMap(QString deviceId);
    void signalShowFullScreen();
    void signalShowNormal();
    void signalFocusMainWnd();
    void signalEditFaceInfo(QString strParam);
    void signalCoordinatePicker(QString strParam);
    void signalJsReflushNodeChildren(std::string storeId);
    void signalGetDeviceList(QString brandId);
    void signalAlarmSubscribeMsg(const QString &deviceId, const QString &deviceName, const int &isRootDevice);
};

// The process-wide instance.
QUENBY_API Quenby *JsBridgeInst();
