/*
 * Turns images into Base64 texts and back, and breaks texts into lines by their width in pixels.
 */
#include "restmgr/tools/Pictures.h"

#include "globals/OutsideImage.h"

#include <Gorrin/StringUtil.h>

#include <QBuffer>

QPixmap PixmapFromBase64(const QString &base64)
{
    QBuffer image;
    // An input that decodes to four bytes or fewer leaves the buffer empty.
    image.setData(QByteArray::fromBase64(base64.toLatin1()).mid(sizeof(qint32))); // after QDataStream's mark
    return QPixmap::fromImage(outsideImage::read(image));
}

QString ImageFileToBase64(const QString &filePath)
{
    return QString::fromLatin1(Gorrin::StringUtil::imageToBase64(filePath));
}

QString WrapTextToWidth(const QFontMetrics &metrics, const QString &text, int maxWidth)
{
    return Gorrin::StringUtil::spliteText(metrics, text, maxWidth);
}
