#pragma once

#include <QObject>

// Asks the deployment's time server for the current time, with one SNTP exchange.
class webTimeGetter : public QObject
{
public:
    using QObject::QObject;

    // Seconds since 1970 in UTC, or -1 without a usable response. Takes up to a second, and handles events
    // while the server's name is looked up.
    qint64 getWebTime();
};
