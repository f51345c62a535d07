#pragma once

#include "restmgr/RequestGuard.h"

#include <QString>

// Packs log files and crash dumps into ZIP archives in the user's data folder, and uploads them. For worker threads.
namespace logarchives {

// Uploads each log file and dump as an archive of its own, and attaches their URLs to a feedback record. Stops when
// the session of `guard` ends: nothing is sent in the name of the next user.
void uploadForFeedback(int feedbackId, const RequestGuard &guard);

// After a crash: packs the dumps and all logs into one archive and puts it into the object storage. An archive that
// could not be uploaded is kept for the next call, unless newer ones take up 100 MB.
void uploadCrashReports(const QString &userName);

} // namespace logarchives
