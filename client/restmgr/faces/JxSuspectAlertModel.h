#pragma once

#include "records/PushPopupMsg.h"

#include <QJsonObject>
#include <QPixmap>

// A face that a camera saw and a face library knows.
class JxSuspectAlertModel : public PushPopupMsg
{
    Q_OBJECT

public:
    JxSuspectAlertModel() : PushPopupMsg(Face) {}

    void parseJson(const QJsonObject &alarm);

    QString id;
    QString libType; // "suspect" or "white"
    QString picUrl;
    QString typeId;
    QString typeName;
    QString suspectPicUrl;
    QString suspectName;
    double similarity = 0;   // 1 is the same face
    QString healthCode;      // of a pushed health-code alarm
    bool isSelected = false; // in the list of records

    // What the camera saw, and the picture in the library, with the sizes of their files. The list that shows
    // the record loads them: until then they are null, as without a picture.
    QPixmap picture;
    qint64 pictureSize = 0;
    QPixmap suspectPicture;
    qint64 suspectPictureSize = 0;
};
