#pragma once

#include "records/RecordDownInfo.h"

#include <QStringList>

// The tasks of one request share a folder, so these delete single files. The task's download must have stopped. They
// do nothing in a folder that is not an absolute path.

// What the names of a download's working files begin with.
QString workingFilePrefix(qint64 startTime, qint64 endTime, const QString &deviceId);

// The raw data and task files of an own-family download, and the unfinished video of the second family.
void removeWorkingFiles(const RecordDownInfo &task);

// Also the MP4 files: `results` if the task has reported any, otherwise those named after it. Removes the folder if
// that leaves it empty, and returns whether the folder is gone.
bool removeTaskFiles(const RecordDownInfo &task, const QStringList &results);
