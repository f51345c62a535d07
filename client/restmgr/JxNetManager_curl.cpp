#include "cloudapi/transport/HttpHandle.h"
#include "cloudapi/transport/ReplyText.h"
#include "globals/LogExcerpt.h"
#include "restmgr/JxNetManager.h"

#include <Secrets/Mask.h>

#include <QDebug>

namespace {

constexpr long longestWait = 5; // seconds

} // namespace

int JxNetManager::curlRequest(int method, const QString &url, const QStringList &headerLines, const QByteArray &body,
                              QString *reply)
{
    const bool isPost = method == 1 && !body.isEmpty();
    qv::HttpHandle handle(url.toStdString());
    for (const QString &line : headerLines)
        handle.addHeader(line.toStdString());
    if (isPost)
        handle.setBody(body.constData(), std::size_t(body.size()));
    std::string text;
    handle.set(CURLOPT_WRITEFUNCTION, qv::AppendToReply);
    handle.set(CURLOPT_WRITEDATA, &text);
    handle.set(CURLOPT_CONNECTTIMEOUT, longestWait);
    handle.set(CURLOPT_TIMEOUT, longestWait);
    const CURLcode result = PerformRequest(handle.get(), isPost ? MayChange : OnlyReads);
    if (result != CURLE_OK) {
        qDebug() << "JxNetResponse error: " << result << curl_easy_strerror(result);
        return result;
    }
    qDebug() << "JxNetResponse: " << secrets::mask(logExcerpt(text)).c_str();
    *reply = QString::fromStdString(text);
    return 0;
}
