#include "restmgr/tools/Pictures.h"

#include <QDataStream>

#include <algorithm>

namespace {

int characterLength(const QString &text, int place)
{
    return text.at(place).isHighSurrogate() ? 2 : 1;
}

// The first line has one character less than would fit by their widths, as together they may be wider.
int endOfLine(const QFontMetrics &metrics, const QString &text, int maxWidth)
{
    const int shortest = characterLength(text, 0);
    int end = 0, width = 0;
    for (int place = 0; place < text.size();) {
        const int length = characterLength(text, place);
        width += metrics.horizontalAdvance(text.mid(place, length));
        if (width >= maxWidth)
            return std::max(end, shortest);
        end = place;
        place += length;
    }
    return shortest;
}

} // namespace

QPixmap PixmapFromBase64(const QString &base64)
{
    QDataStream stream(QByteArray::fromBase64(base64.toUtf8()));
    QPixmap picture;
    stream >> picture;
    return picture;
}

QString ImageFileToBase64(const QString &filePath)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << QPixmap(filePath);
    return QString::fromLatin1(bytes.toBase64());
}

QString WrapTextToWidth(const QFontMetrics &metrics, const QString &text, int maxWidth)
{
    QString lines, rest = text;
    while (metrics.horizontalAdvance(rest) > maxWidth) {
        const int end = endOfLine(metrics, rest, maxWidth);
        if (end >= rest.size())
            break;
        lines += rest.left(end) + '\n';
        rest.remove(0, end);
    }
    return lines + rest;
}
