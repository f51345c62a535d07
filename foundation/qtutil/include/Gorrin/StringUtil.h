#pragma once

#include <Gorrin/Export.h>

#include <QByteArray>
#include <QFontMetrics>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QPixmap>
#include <QString>
#include <QVariantMap>

namespace Gorrin {

// Lenient readers of JSON objects whose senders disagree about types, and small string operations.
class GORRIN_API StringUtil
{
public:
    // A missing key, or a value that cannot be read as the wanted type, gives 0, false or an empty value.
    static int getInt(const QJsonObject &object, QString key);
    static qint64 getLongData(const QJsonObject &object, QString key);
    static double getDouble(const QJsonObject &object, QString key);
    static bool getBool(const QJsonObject &object, QString key);
    static QString getString(const QJsonObject &object, QString key);
    static QJsonArray getArray(const QJsonObject &object, QString key);
    static QJsonObject getObject(const QJsonObject &object, QString key);

    static QString ConvertJsonToQString(const QJsonObject &object, QJsonDocument::JsonFormat format);
    static QJsonObject ConvertQStringToJson(QString text);
    static QByteArray ConvertQVariantToArray(const QVariantMap &map);

    // Characters that file names must not hold.
    static void stringRemoveSpecialCharacters(QString &text);
    static bool isStringHasSpecialCharacters(const QString &text);

    // As many whole characters as fit into `limit` bytes of UTF-8.
    static QString cutToBytes(const QString &text, int limit);

    // Breaks the string into lines that are no wider than `width` pixels.
    static QString spliteText(const QFontMetrics &metrics, const QString &text, int width);

    static QByteArray imageToBase64(QString file);
    static QPixmap base64ToImage(QString text);
    static QString desktopPath();

    // Local midnights, in seconds since the epoch.
    static qint64 todayZeroSecsSinceEpoch();
    static qint64 tomorrowZeroSecsSinceEpoch();
    static qint64 currentMonthZeroSecsSinceEpoch();
};

} // namespace Gorrin
