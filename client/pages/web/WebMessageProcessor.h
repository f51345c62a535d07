#pragma once

#include <QJsonObject>
#include <QObject>

// The client's end of the conversation with a page in a WebViweContainer. Messages are JSON objects with "name",
// "param" and "from"; an incoming one becomes a signal or gets a reply. GUI thread only.
class WebMessageProcessor : public QObject
{
    Q_OBJECT

public:
    // The messages to the page.
    enum Notification {
        LoginDataCallBack,
        SetDeviceList,
        StoreKitchenAlarm,
        SetBmsParamsBrightKitchen,
        HideVideo,
        FinishEditAlarm,
        FinishEditSubscribe,
        SetUploadClientLogUrl,
        GetClientInfoData
    };

    using QObject::QObject;

    // Drops what it does not know. The web view passes on only what the sender may ask for.
    void processMessage(const QString &text);

    // "param" is an empty object, or the text as a string.
    void notifyWeb(int notification);
    void notifyWebText(int notification, const QString &text);

    // "param" is a string that holds the object.
    static void buildMessage(const QString &name, const QString &from, const QJsonObject &param, QString &message);

    // Writes the branch's cameras with their coordinates and online states. Blocks; any thread.
    static void fetchDeviceList(const QString &branchId, QString &json);

signals:
    void signalCloseWidget();
    void signalShowFullScreen();
    void signalEmapPlayLiveVideo(QString aDeviceId);
    void signalWebPlayVideo(QString aDeviceId);
    void signalWebPlayLiveVideo(QString aDeviceId);
    void signalEventListPlay(QString startTime, QString endTime, QString deviceId, QString strOrgId, QString deviceName,
                             int alarmType);
    void signalDownLoadFile(QString strUrl, QString fileName);
    void signalCoordinatePicker(QString coordinateInfo);
    void signalShowNetworkNotConnectTip();
    void signalPopupMsg(QString deviceId, QString deviceName);
    void signalOpenPage(QString url);
    void signalPostMessageToWeb(QString clientNotifyWebMseeage);
    void signalAlarmSubscribeSet(QString deviceId, QString cameraId, QString branchId);
    void signalUploadLog(int id);
    void signalOpenNewTab(QJsonObject &param);
    void signalGetClientInfoData(QJsonObject &param);
    void signalLoadUrl2Miniblink(QJsonObject &param);
    void signalOpenWebWidget(QString url, int width, int height, QString webType);

private:
    void post(int notification, const QJsonValue &param, QJsonObject message = {});
    void replyDeviceList(const QString &branchId);
    void replyClientParameters();

    const QString m_from = "bmsPc";
};
