#include "restmgr/tools/HttpExchange.h"

#include "cloudapi/transport/ReplyText.h"

#include <Brannock/AbortableRequests.h>
#include <Deployment/Deployment.h>

#include <QEventLoop>
#include <QNetworkReply>
#include <QSslConfiguration>
#include <QTimer>

namespace {

constexpr int longestWait = 10000; // milliseconds
constexpr int checkInterval = 100;

QNetworkReply *send(QNetworkAccessManager &manager, QNetworkAccessManager::Operation operation,
                    const QNetworkRequest &request, const QByteArray &body)
{
    switch (operation) {
    case QNetworkAccessManager::PostOperation:
        return manager.post(request, body);
    case QNetworkAccessManager::PutOperation:
        return manager.put(request, body);
    case QNetworkAccessManager::DeleteOperation:
        return manager.deleteResource(request);
    default:
        return manager.get(request);
    }
}

} // namespace

const QSslConfiguration &trustedAuthorities()
{
    static const QSslConfiguration configuration = [] {
        QSslConfiguration trusted = QSslConfiguration::defaultConfiguration();
        const std::string certificate = deployment::extraCertificateFile();
        if (!certificate.empty())
            trusted.addCaCertificates(QString::fromStdString(certificate));
        return trusted;
    }();
    return configuration;
}

HttpResponse sendAndWait(QNetworkAccessManager::Operation operation, QNetworkRequest request, const QByteArray &body)
{
    request.setSslConfiguration(trustedAuthorities());
    QNetworkAccessManager manager; // its destructor aborts a request that is still running
    QNetworkReply *const reply = send(manager, operation, request, body);
    limitResponse(*reply, qv::maxReplySize);
    waitForReply(*reply, QDeadlineTimer(longestWait));
    return {reply->error(), reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(),
            reply->isFinished() && reply->error() != QNetworkReply::OperationCanceledError
                ? reply->readAll()
                : QByteArray()}; // a truncated body could be mistaken for a valid one
}

void waitForReply(const QNetworkReply &reply, QDeadlineTimer end)
{
    const auto isOver = [end, sent = AbortableRequests::Clock::now()] {
        return end.hasExpired() || AbortableRequests::areUnwanted(sent);
    };
    QEventLoop loop;
    QObject::connect(&reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    QTimer check;
    QObject::connect(&check, &QTimer::timeout, &loop, [&] {
        if (isOver())
            loop.quit();
    });
    check.start(checkInterval);
    if (!reply.isFinished() && !isOver())
        loop.exec();
}

void limitResponse(QNetworkReply &reply, qint64 maxBytes)
{
    const auto check = [&reply, maxBytes](qint64 announced) {
        if (std::max(announced, reply.bytesAvailable()) > maxBytes)
            reply.abort();
    };
    QObject::connect(&reply, &QNetworkReply::downloadProgress, &reply, [=](qint64, qint64 total) { check(total); });
    // A compressed response announces less than it unpacks to.
    QObject::connect(&reply, &QNetworkReply::readyRead, &reply, [=] { check(0); });
}

void setHeaders(QNetworkRequest &request, const QVariantMap &headers)
{
    for (auto header = headers.begin(); header != headers.end(); ++header) {
        const QByteArray value = header.value().toString().toUtf8();
        request.setRawHeader(header.key().toUtf8(), value.isNull() ? QByteArray("") : value); // null would remove it
    }
}
