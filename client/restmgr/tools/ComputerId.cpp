#include "restmgr/tools/ComputerId.h"

#include <PlatformOs/Folders.h>

#include <QDir>
#include <QUuid>

namespace {

QString readOrMakeId()
{
    const QString file = QDir::homePath() + "/.computerId";
    std::string content;
    const bool isRead = os::readFile(file.toStdString(), content);
    const QString known = QString::fromStdString(content).trimmed();
    if (!known.isEmpty())
        return known;
    const QString id = NewComputerId();
    if (isRead || !QFile::exists(file))
        os::replaceFile(file.toStdString(), id.toStdString());
    return id;
}

} // namespace

QString GetComputerId()
{
    // It stays the same while the client runs, even if it can't be saved.
    static const QString id = readOrMakeId();
    return id;
}

QString NewComputerId()
{
    return QUuid::createUuid().toString(QUuid::Id128);
}
