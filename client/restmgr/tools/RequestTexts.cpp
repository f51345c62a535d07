/*
 * Builds the texts that go into signed requests: an unescaped query, an MD5 digest and an HMAC
 * signature made in two steps.
 */
#include "restmgr/tools/RequestTexts.h"

#include "cloudapi/text/Crypto.h"
#include "cloudapi/text/Encoding.h"

#include <Gorrin/libGorrin.h>

#include <QStringList>

QByteArray BuildQueryString(const QVariantMap &params)
{
    QStringList pairs;
    for (auto param = params.begin(); param != params.end(); ++param)
        pairs.append(param.key() + '=' + param.value().toString());
    return pairs.join('&').toUtf8();
}

QString Md5Hex(const QString &text)
{
    return Gorrin::libGorrin::MD5(text);
}

QString SignContent(const QString &accessKey, const QString &time, const QString &path, const QString &secret,
                    const QByteArray &content)
{
    // This first HMAC goes into the second one together with the SHA-256 of the content, so that
    // the signature depends on access key, time, path, secret and content alike. Only the final
    // result is written in hexadecimal.
    const std::string key = qv::HmacSha256((accessKey + '|' + time + '|' + path).toStdString(), secret.toStdString());
    return QString::fromStdString(qv::HexLower(qv::HmacSha256(key, qv::Sha256(content.toStdString()))));
}
