#pragma once

#include "restmgr/tools/HttpExchange.h"

#include <chrono>
#include <vector>

// Downloads and slow requests. They wait in a nested event loop.

// For a file that the operator saves, which may take its time: returns an empty array after 30 seconds without any
// data, or when it has more than 256 MB. Follows up to five redirects, which are logged under the caller's name.
QByteArray download(const QString &url, const char *caller);

// For thumbnails: returns after `longest`, and gives the reason for a failure; a time-out has neither an error nor a
// body. A file of more than `maxBytes` is cut off and counts as cancelled.
HttpResponse downloadWithStatus(const QString &url, const char *caller, qint64 maxBytes,
                                std::chrono::seconds longest = std::chrono::seconds(5));

// Sends a form that is answered with a file, which may take its time: 30 seconds without any data end it.
HttpResponse postForFile(const QString &url, const QVariantMap &headers, const QByteArray &form);

struct FormPart
{
    QString name;
    QByteArray type; // "image/jpeg"
    QByteArray value;
    QString fileName; // as the service gets it; only for files
};

// Uploads a form with files in it. However long that takes, only 10 seconds without progress end it.
HttpResponse postMultipart(const QString &url, const QVariantMap &headers, const std::vector<FormPart> &form);
