#pragma once

#include <QObject>

// Asks the deployment's time server for the current time, with one SNTP exchange.
class webTimeGetter : public QObject
{
public:
    using QObject::QObject;

    // Seconds since 1970 in UTC, or -1 without a usable response. Takes up to ten seconds: not for the GUI thread.
    qint64 getWebTime();
};
