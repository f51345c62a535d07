#pragma once

#include <QDateTime>
#include <QDeadlineTimer>
#include <QMetaType>
#include <QString>

class AbstractRecordDownController;

// One download of a cloud recording.
struct RecordDownInfo
{
    // The local database stores these numbers.
    enum Status { Failed = 0, Waiting = 1, Paused = 2, Downloading = 4, Transcoding = 8, Completed = 10 };

    bool stopped = true; // not meant to run: paused, failed or completed
    bool finished = false;
    bool checked = false;    // the check box of its row
    bool isDiskFull = false; // when it failed
    int percent = 0;
    int transcodePercent = 0;
    int speed = 0; // bytes per second; 0 only when nothing has arrived for some seconds
    int status = Failed;
    int productType = 0;  // the device family; only downloads of family 0 can be paused
    qint64 startTime = 0; // of the recording, in milliseconds since 1970
    qint64 endTime = 0;
    QString deviceId;
    QString deviceName;
    QString taskName; // identifies the task
    QString dirPath;
    QString token;
    QString cloudDid;
    QString completeTime;                               // "yyyy-MM-dd hh:mm:ss"
    QDeadlineTimer uploadWait;                          // until then the cloud may lack its end, or not respond
    QDeadlineTimer dataWait;                            // until then it is normal that nothing arrives
    QDateTime runStartTime;                             // for the estimate of the remaining time
    AbstractRecordDownController *controller = nullptr; // not owned
};
Q_DECLARE_METATYPE(RecordDownInfo)
