#pragma once

#include <QJsonObject>
#include <QObject>
#include <QStringList>

// What a camera of the second device family can do, as its service describes it. Filled once and then only read.
class JxDeviceAbilitySet : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &abilities);

    // The known entries of `videoQuality` in their order, see VideoQuality.h.
    QList<int> videoQualityCodes() const;

    bool alarmBody = false;
    bool alarmCross = false;
    bool alarmCry = false;
    bool alarmFace = false;
    bool alarmIo = false;
    bool alarmMotion = false;
    bool alarmVoice = false;

    bool audioOut = false;
    bool autoReboot = false;
    bool battery = false;
    bool cloudRecord = false;
    bool firmwareDownloadHttps = false;
    bool ivrs = false;
    bool led = false;
    bool lodUploadHttps = false;
    QString mediaProtocol;
    bool picUploadHttps = false;
    bool ptz = false;
    bool switchSupported = false;
    bool trace = false;
    bool videoEncrypt = false;
    QStringList videoQuality; // "ld", "sd", "hd", "fhd"
    bool voiceOut = false;
};
