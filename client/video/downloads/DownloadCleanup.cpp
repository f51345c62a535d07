#include "DownloadCleanup.h"

#include <QDir>

namespace {

void removeFiles(const QString &folder, const std::function<bool(const QString &name)> &isWanted)
{
    if (!QDir::isAbsolutePath(folder))
        return;
    QDir dir(folder);
    for (const QString &name : dir.entryList(QDir::Files | QDir::Hidden)) {
        if (isWanted(name))
            dir.remove(name);
    }
}

} // namespace

QString workingFilePrefix(qint64 startTime, qint64 endTime, const QString &deviceId)
{
    return QString("+%1+%2+%3+").arg(QString::number(startTime), QString::number(endTime), deviceId);
}

void removeWorkingFiles(const RecordDownInfo &task)
{
    // Found by name, because reading the folder's task files would disturb a download that runs in it.
    const QString prefix = workingFilePrefix(task.startTime, task.endTime, task.deviceId);
    removeFiles(task.dirPath, [&](const QString &name) { return name.startsWith(prefix); });
}

bool removeTaskFiles(const RecordDownInfo &task, const QStringList &results)
{
    if (!QDir::isAbsolutePath(task.dirPath) || task.taskName.isEmpty())
        return false;
    QStringList names;
    for (const QString &file : results)
        names << QFileInfo(file).fileName();
    removeWorkingFiles(task);
    removeFiles(task.dirPath, [&](const QString &name) {
        return names.isEmpty() ? name.startsWith(task.taskName) : names.contains(name);
    });
    return QDir().rmdir(task.dirPath) || !QFileInfo::exists(task.dirPath);
}
