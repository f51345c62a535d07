#include "cloudapi/transport/ReplyText.h"
#include "globals/LogExcerpt.h"
#include "restmgr/JxNetManager.h"

#include <Brannock/CurlConnection.h>

#include <Secrets/Mask.h>

#include <QDebug>

#include <memory>

namespace {

constexpr long longestWait = 5; // seconds

// libcurl leaves out a header without a value unless it is written in this way.
QByteArray headerFor(const QString &line)
{
    const int colon = line.indexOf(':');
    const bool hasValue = !line.mid(colon + 1).trimmed().isEmpty();
    return (colon < 0 || hasValue ? line : line.left(colon) + ';').toUtf8();
}

} // namespace

int JxNetManager::curlRequest(int method, const QString &url, const QStringList &headerLines, const QByteArray &body,
                              QString *reply)
{
    std::uint16_t isPooled = 0;
    CURL *const handle = InvokeCurlConnection(isPooled);
    if (!handle)
        return CURLE_FAILED_INIT;
    curl_slist *headers = nullptr;
    for (const QString &line : headerLines)
        headers = curl_slist_append(headers, headerFor(line).constData());
    std::string text;
    curl_easy_setopt(handle, CURLOPT_URL, url.toUtf8().constData());
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers);
    if (method == 1 && !body.isEmpty()) {
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE, static_cast<long>(body.size()));
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, body.constData());
    }
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, qv::AppendToReply);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &text);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, longestWait);
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, longestWait);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    const CURLcode result = PerformRequest(handle);
    RevokeCurlConnection(handle, isPooled);
    curl_slist_free_all(headers);

    if (result != CURLE_OK) {
        qDebug() << "JxNetResponse error: " << result << curl_easy_strerror(result);
        return result;
    }
    qDebug() << "JxNetResponse: " << secrets::mask(logExcerpt(text)).c_str();
    *reply = QString::fromStdString(text);
    return 0;
}
