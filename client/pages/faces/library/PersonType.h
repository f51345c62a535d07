#pragma once

#include <QMetaType>
#include <QString>

// A person type by value, for dialogs and tasks that may outlast the page's JxSuspectType records.
struct PersonType
{
    static constexpr int customId = -1; // the service does not know the type yet

    int typeId = customId;
    QString typeName;
    QString orgId;
};

Q_DECLARE_METATYPE(PersonType)
