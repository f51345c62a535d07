#include "restmgr/tools/RequestTexts.h"

#include <Gorrin/libGorrin.h>

#include <QStringList>

QByteArray BuildQueryString(const QVariantMap &params)
{
    QStringList pairs;
    for (auto param = params.begin(); param != params.end(); ++param)
        pairs.append(param.key() + '=' + param.value().toString());
    return pairs.join('&').toUtf8();
}

QByteArray VariantMapToFormBytes(const QVariantMap &params)
{
    return BuildQueryString(params);
}

QString Md5Hex(const QString &text)
{
    return Gorrin::libGorrin::MD5(text);
}
