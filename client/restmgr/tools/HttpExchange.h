#pragma once

#include <QDeadlineTimer>
#include <QNetworkAccessManager>
#include <QNetworkRequest>
#include <QVariantMap>

struct HttpResponse
{
    int error = 0;   // QNetworkReply::NetworkError; an HTTP status of 400 and above is one, too
    int status = 0;  // of HTTP; 0 when no response has begun
    QByteArray body; // empty when truncated or too long
};

// Sends a GET, POST, PUT or DELETE over verified TLS and waits for the response, 10 seconds at most. The thread's other
// events are handled meanwhile. A response of more than 64 MB counts as cancelled.
HttpResponse sendAndWait(QNetworkAccessManager::Operation operation, QNetworkRequest request,
                         const QByteArray &body = {});

// Returns when the reply is finished, when the time is up, or when nobody needs the response any more (see
// AbortableRequests). The thread's other events are handled meanwhile.
void waitForReply(const QNetworkReply &reply, QDeadlineTimer end);

// Cancels the request when its response turns out to be longer.
void limitResponse(QNetworkReply &reply, qint64 maxBytes);

// The certificate CAs of the system, and that of the deployment.
const QSslConfiguration &trustedAuthorities();

// Each entry as a header, an empty one too.
void setHeaders(QNetworkRequest &request, const QVariantMap &headers);
