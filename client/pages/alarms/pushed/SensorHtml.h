#pragma once

#include <QCoreApplication>
#include <QJsonArray>

// The details of a sensor as rich text. Everything that comes from the service is escaped.
class SensorHtml
{
    Q_DECLARE_TR_FUNCTIONS(FireAlarmInfos)

public:
    // 0 is a fault, 1 normal, anything else unknown.
    static QString protection(int status);
    static QString voltage(int status);

    static QString contacts(const QJsonArray &people);
    static QString history(const QJsonArray &alarms); // newest first
    static QString missingHistory();                  // it could not be fetched
};
