#include "restmgr/tools/Downloads.h"

#include "cloudapi/transport/ReplyText.h"

#include <Tervain/Logger.h>

#include <QNetworkReply>
#include <QSslConfiguration>

namespace {

constexpr int longestThumbnail = 5000; // milliseconds
constexpr int longestStall = 10000;    // milliseconds
constexpr int maxRedirects = 5;
constexpr qint64 largestFile = 256 << 20;

HttpResponse wholeResponse(QNetworkReply &reply, qint64 maxBytes)
{
    limitResponse(reply, maxBytes);
    waitForReply(reply, QDeadlineTimer::Forever);
    // Waiting may end early, as when the program does. What is there by then is a part of the file.
    const int error = reply.isFinished() ? reply.error() : QNetworkReply::OperationCanceledError;
    return {error, reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(),
            error == QNetworkReply::NoError ? reply.readAll() : QByteArray()};
}

HttpResponse get(const QString &url, const char *caller, qint64 maxBytes, QDeadlineTimer end)
{
    QNetworkAccessManager manager; // its destructor aborts a request that has timed out
    QUrl place(url);
    for (int redirects = 0; redirects <= maxRedirects && !end.hasExpired(); ++redirects) {
        if (place.scheme() != "http" && place.scheme() != "https") // a "file:" URL would read a local file
            return {QNetworkReply::ProtocolUnknownError, 0, {}};
        QNetworkRequest request(place);
        request.setSslConfiguration(trustedAuthorities());
        request.setTransferTimeout(); // 30 seconds
        QNetworkReply *const reply = manager.get(request);
        limitResponse(*reply, maxBytes);
        waitForReply(*reply, end);
        if (reply->bytesAvailable() > maxBytes)
            return {QNetworkReply::OperationCanceledError, 0, {}};
        const int status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
        if (reply->isFinished() && reply->error() == QNetworkReply::NoError && status == 200)
            return {QNetworkReply::NoError, status, reply->readAll()};
        const QUrl next = reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
        if (next.isEmpty())
            return {reply->error(), status, {}};
        Log::info(caller, "statusCode is {}", status);
        place = place.resolved(next);
    }
    return {};
}

} // namespace

QByteArray download(const QString &url, const char *caller)
{
    return get(url, caller, largestFile, QDeadlineTimer::Forever).body;
}

HttpResponse downloadWithStatus(const QString &url, const char *caller, qint64 maxBytes)
{
    return get(url, caller, maxBytes, QDeadlineTimer(longestThumbnail));
}

HttpResponse postForFile(QNetworkRequest request, const QByteArray &form)
{
    request.setSslConfiguration(trustedAuthorities());
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
    request.setTransferTimeout(); // 30 seconds
    QNetworkAccessManager manager;
    return wholeResponse(*manager.post(request, form), largestFile);
}

HttpResponse postMultipart(QNetworkRequest request, QHttpMultiPart &form)
{
    request.setSslConfiguration(trustedAuthorities());
    request.setTransferTimeout(longestStall);
    QNetworkAccessManager manager;
    return wholeResponse(*manager.post(request, &form), qv::maxReplySize);
}
