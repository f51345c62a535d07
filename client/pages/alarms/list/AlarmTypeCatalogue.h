#pragma once

#include <QVariant>
#include <QVector>

// The alarm types by which a camera's alarms can be filtered, with "AllEvents" first.
class AlarmTypeCatalogue
{
public:
    struct Item
    {
        QString text;
        QVariant value; // own family: the event type code; second family: the service's names, joined by commas
    };

    // Empty for a device of no known camera family. Without the types that the service says which cameras of the own
    // family have.
    static QVector<Item> known(const QString &deviceId);

    // All of them, in the same order. For the own family it blocks for two requests; types whose request has failed are
    // left out.
    static QVector<Item> of(const QString &deviceId);
};
