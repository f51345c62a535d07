#pragma once

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QVariantMap>

// Members of JSON objects as the services write them: a number may come as text. What is missing or of another kind
// gives an empty value, 0 or false.
QString GetJsonString(const QJsonObject &object, const QString &key);
int GetJsonInt(const QJsonObject &object, const QString &key); // 0 for a number with a fraction
qint64 GetJsonInt64(const QJsonObject &object, const QString &key);
double GetJsonDouble(const QJsonObject &object, const QString &key);
bool GetJsonBool(const QJsonObject &object, const QString &key); // of texts only "true", "True" and "TRUE" are true
QJsonObject GetJsonObject(const QJsonObject &object, const QString &key);
QJsonArray GetJsonArray(const QJsonObject &object, const QString &key);

QJsonObject JsonObjectFromString(const QString &text); // empty when the text holds no JSON object
QString JsonObjectToString(const QJsonObject &object, QJsonDocument::JsonFormat format);
QByteArray JsonFromVariantMap(const QVariantMap &map, QJsonDocument::JsonFormat format);
