#include "restmgr/tools/Downloads.h"

#include <Deployment/Deployment.h>
#include <Tervain/Logger.h>

#include <QEventLoop>
#include <QNetworkReply>
#include <QSslConfiguration>
#include <QTimer>

namespace {

constexpr int longestDownload = 5000; // milliseconds
constexpr int mostRedirects = 5;

QSslConfiguration trust()
{
    QSslConfiguration trusted = QSslConfiguration::defaultConfiguration();
    const std::string certificate = deployment::extraCertificateFile();
    if (!certificate.empty())
        trusted.addCaCertificates(QString::fromStdString(certificate));
    return trusted;
}

void waitFor(const QNetworkReply &reply, int milliseconds)
{
    QEventLoop loop;
    QObject::connect(&reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    if (milliseconds > 0)
        QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    if (!reply.isFinished())
        loop.exec();
}

} // namespace

QByteArray download(const QString &url)
{
    QNetworkRequest request(url);
    if (request.url().scheme() != "http" && request.url().scheme() != "https") // "file:" would be one of this machine
        return {};
    request.setSslConfiguration(trust());
    request.setMaximumRedirectsAllowed(mostRedirects);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::UserVerifiedRedirectPolicy);
    QNetworkAccessManager manager; // its end cuts off what has taken too long
    QNetworkReply *const reply = manager.get(request);
    QObject::connect(reply, &QNetworkReply::redirected, reply, [reply] {
        Log::info("download", "statusCode is 302");
        emit reply->redirectAllowed();
    });
    waitFor(*reply, longestDownload);
    const bool isThere = reply->isFinished() && reply->error() == QNetworkReply::NoError &&
                         reply->attribute(QNetworkRequest::HttpStatusCodeAttribute) == 200;
    return isThere ? reply->readAll() : QByteArray();
}

HttpAnswer postForFile(QNetworkRequest request, const QByteArray &form)
{
    request.setSslConfiguration(trust());
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
    request.setTransferTimeout(); // the 30 seconds
    QNetworkAccessManager manager;
    QNetworkReply *const reply = manager.post(request, form);
    waitFor(*reply, 0);
    return {reply->error(), reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), reply->readAll()};
}
