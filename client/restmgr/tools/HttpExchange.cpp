#include "restmgr/tools/HttpExchange.h"

#include <Brannock/AbortableRequests.h>

#include <QEventLoop>
#include <QLocale>
#include <QNetworkReply>
#include <QTimer>
#include <QUrl>

namespace {

constexpr int longestWait = 10000; // milliseconds
constexpr int checkInterval = 100;

struct Received
{
    QByteArray bytes;
    const qint64 most;
};

std::size_t append(char *data, std::size_t, std::size_t size, void *user)
{
    auto &received = *static_cast<Received *>(user);
    if (received.bytes.size() + qint64(size) > received.most)
        return 0; // ends the transfer with CURLE_WRITE_ERROR
    received.bytes.append(data, int(size));
    return size;
}

QNetworkReply::NetworkError errorOf(CURLcode result, long status)
{
    switch (result) {
    case CURLE_OK:
        return status < 400   ? QNetworkReply::NoError
               : status < 500 ? QNetworkReply::UnknownContentError
                              : QNetworkReply::UnknownServerError;
    case CURLE_COULDNT_RESOLVE_HOST:
        return QNetworkReply::HostNotFoundError;
    case CURLE_COULDNT_CONNECT:
        return QNetworkReply::ConnectionRefusedError;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_CONNECT_ERROR:
        return QNetworkReply::SslHandshakeFailedError;
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_RECV_ERROR:
    case CURLE_SEND_ERROR:
        return QNetworkReply::RemoteHostClosedError;
    case CURLE_ABORTED_BY_CALLBACK:
    case CURLE_FILESIZE_EXCEEDED:
    case CURLE_OPERATION_TIMEDOUT:
    case CURLE_WRITE_ERROR:
        return QNetworkReply::OperationCanceledError;
    case CURLE_UNSUPPORTED_PROTOCOL:
        return QNetworkReply::ProtocolUnknownError;
    default:
        return QNetworkReply::UnknownNetworkError;
    }
}

} // namespace

HttpResponse sendAndWait(const QByteArray &method, const QString &url, const QVariantMap &headers,
                         const QByteArray &body, RequestEffect effect)
{
    HttpExchange exchange(url, headers);
    if (method == "POST" || method == "PUT")
        exchange.setBody(body.data(), std::size_t(body.size()));
    exchange.set(CURLOPT_CUSTOMREQUEST, method.data());
    HttpExchange::Limits limits;
    limits.end = QDeadlineTimer(longestWait);
    return exchange.send(effect, limits).value_or(HttpResponse());
}

HttpExchange::HttpExchange(const QString &url, const QVariantMap &headers)
    : HttpHandle(QUrl(url).toEncoded(QUrl::RemoveFragment).toStdString())
{
    set(CURLOPT_PROTOCOLS_STR, "http,https"); // a "file:" URL would read a local file
    set(CURLOPT_PATH_AS_IS, 1L);
    set(CURLOPT_ACCEPT_ENCODING, "gzip, deflate");
    set(CURLOPT_USERAGENT, "Mozilla/5.0"); // some servers refuse clients without one
    addHeader("Accept-Language: " + QLocale::system().bcp47Name().toStdString() + ",en,*");
    for (auto header = headers.begin(); header != headers.end(); ++header)
        addHeader((header.key() + ": " + header.value().toString()).toStdString());
}

std::optional<HttpResponse> HttpExchange::send(RequestEffect effect, const Limits &limits)
{
    Received received{{}, limits.bytes};
    set(CURLOPT_WRITEFUNCTION, append);
    set(CURLOPT_WRITEDATA, &received);
    set(CURLOPT_MAXFILESIZE_LARGE, curl_off_t(limits.bytes));
    set(CURLOPT_TIMEOUT, 0L);
    set(CURLOPT_CONNECTTIMEOUT, limits.silence);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, limits.silence);

    const auto isOver = [end = limits.end, sent = AbortableRequests::Clock::now()] {
        return end.hasExpired() || AbortableRequests::areUnwanted(sent);
    };
    if (isOver())
        return std::nullopt;
    QEventLoop loop;
    QTimer check;
    QObject::connect(&check, &QTimer::timeout, &loop, [&] {
        if (isOver())
            loop.quit();
    });
    check.start(checkInterval);
    bool hasEnded = false; // the loop also ends with its thread
    const auto endLoop = [&] {
        hasEnded = true;
        loop.quit();
    };
    RunningRequest request(get(), effect, [&] { QMetaObject::invokeMethod(&loop, endLoop, Qt::QueuedConnection); });
    loop.exec();
    const CURLcode result = request.end();
    if (!hasEnded)
        return std::nullopt;

    long status = 0;
    curl_easy_getinfo(get(), CURLINFO_RESPONSE_CODE, &status);
    return HttpResponse{errorOf(result, status), int(status), result == CURLE_OK ? received.bytes : QByteArray()};
}
