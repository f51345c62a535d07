#pragma once

#include <QObject>

// The `type` of QvGrpc::signalShowAlarm.
enum PushedAlarm { PushedEbike, PushedThrownObject, PushedFamilyCare, PushedFace };

// A pushed alarm that pops up over the window. Its types are numbered differently.
class PushPopupMsg : public QObject
{
    Q_OBJECT

public:
    enum Type { Face, ThrownObject, EbikeInElevator, FamilyCare };

    explicit PushPopupMsg(int type) : type(type) {}

    const int type;
    qint64 time = 0; // in milliseconds since 1970
    QString macId;
    QString macName;
    QString orgName;
    QString imageUrl;  // not for faces
    QString extraText; // the period of a family-care alarm
};
