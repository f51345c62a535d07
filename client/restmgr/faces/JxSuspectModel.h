#pragma once

#include <QJsonObject>
#include <QObject>
#include <QPixmap>

// A person in a face library.
class JxSuspectModel : public QObject
{
    Q_OBJECT

public:
    void parseJson(const QJsonObject &person);

    QString personId;
    QString name;
    QString picUrl;
    QString orgId;
    double time = 0;
    QPixmap picture; // null without one, and until the list that shows the person has loaded it
    qint64 pictureSize = 0;
    QString phone;
    QString idNumber;
};
