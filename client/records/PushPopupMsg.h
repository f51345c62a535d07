#pragma once

#include <QObject>

// A message that pops up over the window: something that a camera has noticed.
class PushPopupMsg : public QObject
{
    Q_OBJECT

public:
    explicit PushPopupMsg(int type) : type(type) {}

    const int type;  // 0 is a face
    qint64 time = 0; // in milliseconds since 1970
    QString macId;
    QString macName;
    QString orgName;
};
