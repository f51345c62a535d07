#pragma once

#include "player/ZdrMp4Download.h"
#include "records/RecordDownInfo.h"

#include <QStringList>

class DeviceInfo;
class DownloadCredentials;
class RequestGuard;

// The download tasks of the signed-in user in the local database.

struct StoredTasks
{
    struct Unfinished
    {
        TaskInfo task;
        int family = 0;
        bool hasFailed = false;
    };

    std::vector<RecordDownInfo> completed;
    std::vector<Unfinished> unfinished;
    bool isComplete = true; // false when the service did not provide all that a task needs
};

bool storeTask(const TaskInfo &task, const DeviceInfo &device);
void storeTaskStatus(const QString &taskName, int status);
QStringList storedTaskNames();

// Empty unless the task is completed.
QString folderOfCompletedTask(const QString &taskName);

// Whether the task is completed, but its files are not where `folder`, that of a new task, would be: the operator has
// chosen another place since, or somebody has deleted or moved them.
bool isCompletedElsewhere(const QString &taskName, const QString &folder);

// Whether a task of another device has this folder or one of these names.
bool isUsedByOtherDevice(const QString &deviceId, const QString &folder, const QStringList &taskNames);

// Blocks for the requests that renew the credentials of unfinished tasks, and leaves out those without any. The files
// in `busyFolders` are not read, since a download may be running there.
StoredTasks loadStoredTasks(const QStringList &busyFolders, DownloadCredentials &credentials,
                            const RequestGuard &guard);
