#pragma once

#include <QJsonObject>
#include <QObject>

// PLACEHOLDER: turns the messages of an embedded page into signals, and posts messages to the page.
class WebMessageProcessor : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    enum Notification { HideVideo = 4, FinishEditSubscribe = 6 };
    void notifyWeb(int /*notification*/) {}

signals:
    void signalShowFullScreen();
    void signalWebPlayVideo(const QString &deviceId);
    void signalWebPlayLiveVideo(const QString &deviceId);
    void signalEventListPlay(QString startTime, QString endTime, QString deviceId, QString strOrgId, QString deviceName,
                             int alarmType);
    void signalDownLoadFile(QString url, QString fileName);
    void signalShowNetworkNotConnectTip();
    void signalPopupMsg(QString deviceId, QString deviceName);
    void signalLoadUrl2Miniblink(QJsonObject &param);
    void signalOpenPage(QString url);
    void signalAlarmSubscribeSet(QString deviceId, QString cameraId, QString branchId);
    void signalCloseWidget();
    void signalCoordinatePicker(QString coordinateInfo);
    void signalUploadLog(int id);
    void signalEmapPlayLiveVideo(QString deviceId);
};
