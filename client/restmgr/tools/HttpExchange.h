#pragma once

#include "cloudapi/transport/HttpHandle.h"
#include "cloudapi/transport/ReplyText.h"

#include <QDeadlineTimer>
#include <QVariantMap>

#include <optional>

struct HttpResponse
{
    int error = 0;   // QNetworkReply::NetworkError; an HTTP status of 400 and above is one, too
    int status = 0;  // of HTTP; 0 when no response has begun
    QByteArray body; // empty when truncated or too long
};

constexpr char jsonContentType[] = "application/json;charset=utf-8";

// Sends a "GET", "POST", "PUT" or "DELETE" and waits for the response, 10 seconds at most. The thread's other events
// are handled meanwhile. A response of more than 64 MB counts as cancelled. A GET should be sent with OnlyReads.
HttpResponse sendAndWait(const QByteArray &method, const QString &url, const QVariantMap &headers = {},
                         const QByteArray &body = {}, RequestEffect effect = MayChange);

// A request with other limits. Only http and https URLs are allowed.
class HttpExchange : public qv::HttpHandle
{
public:
    struct Limits
    {
        qint64 bytes = qv::maxReplySize; // a longer response counts as cancelled
        QDeadlineTimer end = QDeadlineTimer::Forever;
        long silence = 30; // seconds without any data, after which it counts as cancelled
    };

    // A GET, until a body is set. Empty headers are sent, too.
    explicit HttpExchange(const QString &url, const QVariantMap &headers = {});

    // Waits as sendAndWait does. Nothing when the time is up, or when nobody needs the response any more (see
    // AbortableRequests).
    std::optional<HttpResponse> send(RequestEffect effect, const Limits &limits);
};
