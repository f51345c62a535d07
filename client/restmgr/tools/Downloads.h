#pragma once

#include "restmgr/tools/HttpExchange.h"

// Downloads and slow requests. They wait in a nested event loop.

// Returns an empty array when the download takes more than 5 seconds or has more than 256 MB. Follows up to five
// redirects, which are logged under the caller's name.
QByteArray download(const QString &url, const char *caller);

// The same with the reason for a failure; a time-out gives neither an error nor a body. A file of more than `maxBytes`
// is cut off and counts as cancelled.
HttpResponse downloadWithStatus(const QString &url, const char *caller, qint64 maxBytes);

// Sends a form that is answered with a file, which may take its time: 30 seconds without any data end it.
HttpResponse postForFile(QNetworkRequest request, const QByteArray &form);

// Uploads a form with files in it. However long that takes, only 10 seconds without progress end it.
HttpResponse postMultipart(QNetworkRequest request, QHttpMultiPart &form);
