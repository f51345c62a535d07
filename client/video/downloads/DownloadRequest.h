#pragma once

#include <QString>

// Whether the signed-in user may download recordings; if not, tells them so. GUI thread only.
bool checkDownloadRight();

// Asks the download page for a recording of any camera, in milliseconds since the epoch; without a folder it goes to
// the usual one. Returns whether a task was created. The page reports its own failures. GUI thread only.
bool requestDownload(const QString &deviceId, qint64 start, qint64 end, const QString &folder = {});
