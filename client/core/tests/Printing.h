/*
 * Overloads of PrintTo that turn Qt strings and JSON values into readable text.
 */
#pragma once

#include <QJsonArray>
#include <QJsonDocument>
#include <QString>

#include <ostream>

// GoogleTest shows these in its messages.

inline void PrintTo(const QString &text, std::ostream *stream)
{
    *stream << '"' << text.toStdString() << '"';
}

// QJsonDocument takes no bare value, hence the array: 5 prints as [5].
inline void PrintTo(const QJsonValue &value, std::ostream *stream)
{
    *stream << QJsonDocument(QJsonArray{value}).toJson(QJsonDocument::Compact).constData();
}
