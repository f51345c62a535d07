#pragma once

#include <QJsonObject>
#include <QObject>
#include <QStringList>
#include <QVector>

#include <memory>

// What a camera of the second device family is set to, as its service describes it. The records are filled once and
// then only read.

class JxImageConfig : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &image);

    bool horflip = false;
    bool verflip = false;
};

class JxVideoEncoding : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &encoding);

    // Of `quality`, see VideoQuality.h. An unknown one counts as "hd".
    int qualityCode() const;

    bool encrypt = false;
    int fps = 0;
    int width = 0;
    int gop = 0;
    int bitrate = 0;
    QString encoder;
    QString quality; // "ld", "sd" or "hd"
    int height = 0;
};

class JxAudioEncoding : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &encoding);

    int samplePerFrame = 0;
    int sampleRate = 0;
    int channel = 0;
    int bitrate = 0;
    int bitsPerSample = 0;
    QString encoder;
};

class JxAlarmConfig : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &alarm);

    int sensitivity = 0;
    bool on = false;
};

// Null are those that the camera doesn't have.
class JxAlarms : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &alarms);

    std::unique_ptr<JxAlarmConfig> voice;
    std::unique_ptr<JxAlarmConfig> motion;
    std::unique_ptr<JxAlarmConfig> cry;
    std::unique_ptr<JxAlarmConfig> body;
};

// When the camera switches itself on and off.
class JxSwitchSchedule : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &schedule);

    QString startTime;
    QString shutdownTime;
    bool on = false;
    QStringList repeat;
};

class JxAutoReboot : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &reboot);

    QString lastReboot;
    QString start;
    QString end;
    qint64 cycle = 0;
    bool on = false;
};

class JxDeviceChannel : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &channel);

    QString channelKey;
    int audioOutVolume = 0;
    std::unique_ptr<JxImageConfig> image;
    bool trace = false;
    std::unique_ptr<JxVideoEncoding> videoEncoding;
    std::unique_ptr<JxAudioEncoding> audioEncoding;
    std::unique_ptr<JxAlarms> alarms;
    std::unique_ptr<JxSwitchSchedule> switchSchedule;
    bool on = false;
};

class JxDeviceConfig : public QObject
{
    Q_OBJECT

public:
    void fromJson(const QJsonObject &config);

    std::vector<std::unique_ptr<JxDeviceChannel>> channels;
    std::unique_ptr<JxAutoReboot> autoReboot;
    int tz = 0;
    int logLevel = 0;
    bool led = false;
};
