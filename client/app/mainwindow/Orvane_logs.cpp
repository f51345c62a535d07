// Starts the uploads of logs and crash reports.

#include "app/mainwindow/Orvane.h"

#include "app/mainwindow/LogArchives.h"
#include "restmgr/JxNetManager.h"

#include <QtConcurrentRun>

#include <mutex>

void Orvane::slotUploadLogFile(int id)
{
    if (m_bUploadingLog->exchange(true))
        return;
    QtConcurrent::run([id, guard = RequestGuard(), isUploading = m_bUploadingLog] {
        logarchives::uploadForFeedback(id, guard);
        *isUploading = false;
    });
}

void Orvane::uploadCrashReports()
{
    static std::once_flag storageInitialised;
    std::call_once(storageInitialised, [] { JxNetManager::Instance()->initAws(); });
    QtConcurrent::run(logarchives::uploadCrashReports, QString(JxHttpData::Instance()->m_phone));
}
