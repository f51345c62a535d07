#include "restmgr/tools/Downloads.h"

#include <Tervain/Logger.h>

#include <QNetworkReply>

#include <memory>

namespace {

constexpr long longestStall = 10; // seconds
constexpr int maxRedirects = 5;
constexpr qint64 largestFile = 256 << 20;

const HttpResponse cancelled = {QNetworkReply::OperationCanceledError, 0, {}};

HttpResponse get(const QString &url, const char *caller, const HttpExchange::Limits &limits)
{
    HttpExchange exchange(url);
    exchange.set(CURLOPT_COOKIEFILE, ""); // a redirect may depend on the cookies of the one before
    for (int redirects = 0; redirects <= maxRedirects; ++redirects) {
        const std::optional<HttpResponse> response = exchange.send(OnlyReads, limits);
        if (!response)
            return {};
        const char *next = nullptr;
        curl_easy_getinfo(exchange.get(), CURLINFO_REDIRECT_URL, &next);
        if (!next)
            return {response->error, response->status, response->status == 200 ? response->body : QByteArray()};
        Log::info(caller, "statusCode is {}", response->status);
        exchange.set(CURLOPT_URL, next);
    }
    return {};
}

} // namespace

QByteArray download(const QString &url, const char *caller)
{
    HttpExchange::Limits limits;
    limits.bytes = largestFile;
    return get(url, caller, limits).body;
}

HttpResponse downloadWithStatus(const QString &url, const char *caller, qint64 maxBytes, std::chrono::seconds longest)
{
    HttpExchange::Limits limits;
    limits.bytes = maxBytes;
    limits.end = QDeadlineTimer(longest);
    return get(url, caller, limits);
}

HttpResponse postForFile(const QString &url, const QVariantMap &headers, const QByteArray &form)
{
    HttpExchange exchange(url, headers);
    exchange.setBody(form.data(), std::size_t(form.size()));
    HttpExchange::Limits limits;
    limits.bytes = largestFile;
    return exchange.send(OnlyReads, limits).value_or(cancelled);
}

HttpResponse postMultipart(const QString &url, const QVariantMap &headers, const std::vector<FormPart> &form)
{
    HttpExchange exchange(url, headers);
    const std::unique_ptr<curl_mime, decltype(&curl_mime_free)> mime(curl_mime_init(exchange.get()), curl_mime_free);
    for (const FormPart &described : form) {
        curl_mimepart *const part = curl_mime_addpart(mime.get());
        curl_mime_name(part, described.name.toUtf8().constData());
        curl_mime_type(part, described.type.constData());
        curl_mime_data(part, described.value.constData(), std::size_t(described.value.size()));
        if (!described.fileName.isEmpty())
            curl_mime_filename(part, described.fileName.toUtf8().constData());
    }
    exchange.set(CURLOPT_MIMEPOST, mime.get());
    exchange.set(CURLOPT_MIME_OPTIONS, long(CURLMIMEOPT_FORMESCAPE)); // file names are escaped as browsers do it
    HttpExchange::Limits limits;
    limits.silence = longestStall;
    return exchange.send(MayChange, limits).value_or(cancelled);
}
