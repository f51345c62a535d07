#pragma once

#include <QVariantMap>

// "a=x y&b=2": the pairs in the order of their keys, in UTF-8 and without any escaping, as the services sign them.
QByteArray BuildQueryString(const QVariantMap &params);

// Of the string's Latin-1 characters, in 32 lower-case digits.
QString Md5Hex(const QString &text);

// The HMAC-SHA256 signature that the organisation service and the partners' services expect, in lower-case hexadecimal.
QString SignContent(const QString &accessKey, const QString &time, const QString &path, const QString &secret,
                    const QByteArray &content);
