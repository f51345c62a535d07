#include "records/JsonValues.h"

#include <Gorrin/StringUtil.h>

using Gorrin::StringUtil;

QString GetJsonString(const QJsonObject &object, const QString &key)
{
    const QString value = StringUtil::getString(object, key);
    return value.isNull() ? QStringLiteral("") : value; // a null string would be sent on as a JSON null
}

int GetJsonInt(const QJsonObject &object, const QString &key)
{
    return StringUtil::getInt(object, key);
}

qint64 GetJsonInt64(const QJsonObject &object, const QString &key)
{
    return StringUtil::getLongData(object, key);
}

double GetJsonDouble(const QJsonObject &object, const QString &key)
{
    return StringUtil::getDouble(object, key);
}

bool GetJsonBool(const QJsonObject &object, const QString &key)
{
    return StringUtil::getBool(object, key);
}

QJsonObject GetJsonObject(const QJsonObject &object, const QString &key)
{
    return StringUtil::getObject(object, key);
}

QJsonArray GetJsonArray(const QJsonObject &object, const QString &key)
{
    return StringUtil::getArray(object, key);
}

QJsonObject JsonObjectFromString(const QString &text)
{
    return StringUtil::ConvertQStringToJson(text);
}

QString JsonObjectToString(const QJsonObject &object, QJsonDocument::JsonFormat format)
{
    return StringUtil::ConvertJsonToQString(object, format);
}

QByteArray JsonFromVariantMap(const QVariantMap &map, QJsonDocument::JsonFormat format)
{
    return QJsonDocument::fromVariant(map).toJson(format);
}
