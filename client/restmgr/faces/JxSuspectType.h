#pragma once

#include "records/JsonValues.h"

#include <QObject>

// A kind of people in a face library, as the organisation has named it.
class JxSuspectType : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    void parseJson(const QJsonObject &type)
    {
        typeId = GetJsonInt(type, "typeId");
        typeName = GetJsonString(type, "typeName");
        orgId = GetJsonString(type, "orgId");
    }

    int typeId = 0;
    QString typeName;
    QString orgId;
};
