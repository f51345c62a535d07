#include "restmgr/tools/Pictures.h"

#include <Gorrin/StringUtil.h>

QPixmap PixmapFromBase64(const QString &base64)
{
    return Gorrin::StringUtil::base64ToImage(base64);
}

QString ImageFileToBase64(const QString &filePath)
{
    return QString::fromLatin1(Gorrin::StringUtil::imageToBase64(filePath));
}

QString WrapTextToWidth(const QFontMetrics &metrics, const QString &text, int maxWidth)
{
    return Gorrin::StringUtil::spliteText(metrics, text, maxWidth);
}
