#include "records/JsonValues.h"

#include <cmath>

QString GetJsonString(const QJsonObject &object, const QString &key)
{
    return object.value(key).toString(QStringLiteral(""));
}

int GetJsonInt(const QJsonObject &object, const QString &key)
{
    const QJsonValue value = object.value(key);
    return value.isString() ? value.toString().toInt() : value.toInt();
}

qint64 GetJsonInt64(const QJsonObject &object, const QString &key)
{
    bool isWhole = false; // a double would not hold all digits of a large id
    const qint64 whole = object.value(key).toString().toLongLong(&isWhole);
    return isWhole ? whole : QString::number(GetJsonDouble(object, key), 'f', 0).toLongLong();
}

double GetJsonDouble(const QJsonObject &object, const QString &key)
{
    const QJsonValue value = object.value(key);
    return value.isString() ? value.toString().toDouble() : value.toDouble();
}

bool GetJsonBool(const QJsonObject &object, const QString &key)
{
    const QJsonValue value = object.value(key);
    if (value.isString()) {
        const QString text = value.toString();
        return text == QLatin1String("true") || text == QLatin1String("True") || text == QLatin1String("TRUE");
    }
    const double number = value.toDouble();
    return value.toBool() || (number != 0 && number == std::trunc(number));
}

QJsonObject GetJsonObject(const QJsonObject &object, const QString &key)
{
    return object.value(key).toObject();
}

QJsonArray GetJsonArray(const QJsonObject &object, const QString &key)
{
    return object.value(key).toArray();
}

QJsonObject JsonObjectFromString(const QString &text)
{
    return QJsonDocument::fromJson(text.toUtf8()).object();
}

QString JsonObjectToString(const QJsonObject &object, QJsonDocument::JsonFormat format)
{
    return QString::fromUtf8(QJsonDocument(object).toJson(format));
}

QByteArray JsonFromVariantMap(const QVariantMap &map, QJsonDocument::JsonFormat format)
{
    return QJsonDocument::fromVariant(map).toJson(format);
}
