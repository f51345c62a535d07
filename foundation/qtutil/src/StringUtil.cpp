#include <Gorrin/StringUtil.h>

#include <QDataStream>
#include <QDate>
#include <QDir>
#include <QRegularExpression>
#include <QTextBoundaryFinder>

#include <algorithm>
#include <cmath>

namespace Gorrin {

namespace {

int characterLength(const QString &text, int position)
{
    return text.at(position).isHighSurrogate() ? 2 : 1;
}

// The first line has at least one character, and one less than would fit by their single widths: side by side they
// may be wider.
int firstLineLength(const QFontMetrics &metrics, const QString &text, int maxWidth)
{
    const int shortest = characterLength(text, 0);
    int end = 0, width = 0;
    for (int position = 0; position < text.size();) {
        const int length = characterLength(text, position);
        width += metrics.horizontalAdvance(text.mid(position, length));
        if (width >= maxWidth)
            break;
        end = position;
        position += length;
    }
    return std::max(end, shortest);
}

qint64 secondsAtStartOf(const QDate &day)
{
    return day.startOfDay().toSecsSinceEpoch();
}

} // namespace

int StringUtil::getInt(const QJsonObject &object, QString key)
{
    const QJsonValue value = object.value(key);
    return value.isString() ? value.toString().toInt() : value.toInt();
}

qint64 StringUtil::getLongData(const QJsonObject &object, QString key)
{
    bool isInteger = false; // a double would lose digits of a large id
    const qint64 integer = object.value(key).toString().toLongLong(&isInteger);
    return isInteger ? integer : QString::number(getDouble(object, key), 'f', 0).toLongLong();
}

double StringUtil::getDouble(const QJsonObject &object, QString key)
{
    const QJsonValue value = object.value(key);
    return value.isString() ? value.toString().toDouble() : value.toDouble();
}

bool StringUtil::getBool(const QJsonObject &object, QString key)
{
    const QJsonValue value = object.value(key);
    if (value.isString())
        return QStringList{"true", "True", "TRUE"}.contains(value.toString());
    const double number = value.toDouble();
    return value.toBool() || (number != 0 && number == std::trunc(number));
}

QString StringUtil::getString(const QJsonObject &object, QString key)
{
    return object.value(key).toString();
}

QJsonArray StringUtil::getArray(const QJsonObject &object, QString key)
{
    return object.value(key).toArray();
}

QJsonObject StringUtil::getObject(const QJsonObject &object, QString key)
{
    return object.value(key).toObject();
}

QString StringUtil::ConvertJsonToQString(const QJsonObject &object, QJsonDocument::JsonFormat format)
{
    return QString::fromUtf8(QJsonDocument(object).toJson(format));
}

QJsonObject StringUtil::ConvertQStringToJson(QString text)
{
    const QByteArray upToNul = text.toUtf8().constData();
    return QJsonDocument::fromJson(upToNul).object();
}

QByteArray StringUtil::ConvertQVariantToArray(const QVariantMap &map)
{
    return QJsonDocument(QJsonObject::fromVariantMap(map)).toJson();
}

void StringUtil::stringRemoveSpecialCharacters(QString &text)
{
    static const QRegularExpression special(R"([/\\:*?()|<>"])");
    text.remove(special);
}

bool StringUtil::isStringHasSpecialCharacters(const QString &text)
{
    static const QRegularExpression special(R"([:*?()|<>"])");
    return text.contains(special);
}

QString StringUtil::cutToBytes(const QString &text, int limit)
{
    QTextBoundaryFinder characters(QTextBoundaryFinder::Grapheme, text);
    characters.toEnd();
    int length = text.size();
    while (length > 0 && text.leftRef(length).toUtf8().size() > limit)
        length = characters.toPreviousBoundary();
    return text.left(length);
}

QString StringUtil::spliteText(const QFontMetrics &metrics, const QString &text, int width)
{
    QString lines;
    QString rest = text;
    while (metrics.horizontalAdvance(rest) > width) {
        const int length = firstLineLength(metrics, rest, width);
        if (length >= rest.size())
            break;
        lines += rest.left(length) + '\n';
        rest.remove(0, length);
    }
    return lines + rest;
}

QByteArray StringUtil::imageToBase64(QString file)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << QPixmap(file);
    return bytes.toBase64();
}

QPixmap StringUtil::base64ToImage(QString text)
{
    QDataStream stream(QByteArray::fromBase64(text.toLocal8Bit()));
    QPixmap image;
    stream >> image;
    return image;
}

QString StringUtil::desktopPath()
{
    return QDir::homePath() + "/Desktop";
}

qint64 StringUtil::todayZeroSecsSinceEpoch()
{
    return secondsAtStartOf(QDate::currentDate());
}

qint64 StringUtil::tomorrowZeroSecsSinceEpoch()
{
    return secondsAtStartOf(QDate::currentDate().addDays(1));
}

qint64 StringUtil::currentMonthZeroSecsSinceEpoch()
{
    const QDate today = QDate::currentDate();
    return secondsAtStartOf(today.addDays(1 - today.day()));
}

} // namespace Gorrin
